// The rows in which the user sets crop marks, for every window that draws some.
//
//   auto* method = rows.Choice("VMethod", "Type", kCropMethodNames, &marks_.method);
//   AddCropMarkRows(*this, rows, method, marks_, "V");
#pragma once

#include "cutaids/CropMarks.h"
#include "ui/Form.h"

namespace cutaids {

inline const std::vector<std::string> kCropMethodNames{
    "Standard", "Roland", "Mimaki (Suma)", "Standard for c/cutting",
    "Fotoba",   "Print",  "Versa",         "Simple 1"};

// From "Gap" to "Add time", each enabled for the methods that use it. The names of the controls
// begin with `prefix`. Returns the outline width, which needs more decimals than the other lengths.
TZelkSpinEdit* AddCropMarkRows(TForm& form, Rows rows, QComboBox* method, CropMarkSettings& marks,
                               const std::string& prefix = {});

}  // namespace cutaids
