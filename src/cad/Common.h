// What several CAD tools share.
#pragma once

#include <string>
#include <string_view>

#include "host/IVGDocument.h"
#include "model/ShapesClass.h"

namespace cad {

// The name of a command's undo step. It is fixed, because other tools may have been started while
// the window of the commands stayed open.
std::string CadStepName();

// Converts the selection inside the job that is open. A failure is thrown.
void ConvertSelection();

// The unit of the rulers, such as "inch". It is empty for millimetres, which need not be named.
std::string_view RulerUnitName();

}  // namespace cad
