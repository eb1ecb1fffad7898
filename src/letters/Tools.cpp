#include "shell/Tools.h"

namespace letters {

void StartEyelets2021(int subIndex);    // eyelets/Eyelets2021Form.cpp
void StartLiquidAcrylic(int subIndex);  // acrylic/LiquidAcrylicForm.cpp
namespace older {
void StartEyelets(int subIndex);  // eyelets/Eyelets2014Form.cpp
}

static const ToolList tools{{37, StartEyelets2021, older::StartEyelets}, {58, StartLiquidAcrylic}};

}  // namespace letters
