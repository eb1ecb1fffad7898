#include "shell/Tools.h"

namespace costing {

void StartPerimeter(int subIndex);  // PerimeterForm.cpp
void StartArea(int subIndex);       // AreaForm.cpp

static const ToolList tools{{2, StartPerimeter}, {3, StartArea}};

}  // namespace costing
