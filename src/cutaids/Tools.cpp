#include "shell/Tools.h"

namespace cutaids {

void StartCreateLines(int subIndex);  // StripsForm.cpp
void StartCreateGrid(int subIndex);   // GridForm.cpp
void StartCropMarks(int subIndex);    // CropMarksForm.cpp

static const ToolList tools{{25, StartCreateLines}, {26, StartCreateGrid}, {27, StartCropMarks}};

}  // namespace cutaids
