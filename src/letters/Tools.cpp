#include "shell/Tools.h"

namespace letters {

void StartEdgeRoll2021(int subIndex);   // edgeroll/EdgeRoll2021Form.cpp
void StartEyelets2021(int subIndex);    // eyelets/Eyelets2021Form.cpp
void StartLiquidAcrylic(int subIndex);  // acrylic/LiquidAcrylicForm.cpp
namespace older {
void StartEdgeRollPanel(int subIndex);  // edgeroll/EdgeRoll2Form.cpp
void StartEyelets(int subIndex);        // eyelets/Eyelets2014Form.cpp
}  // namespace older

static const ToolList tools{{32, StartEdgeRoll2021, older::StartEdgeRollPanel},
                            {37, StartEyelets2021, older::StartEyelets},
                            {58, StartLiquidAcrylic}};

}  // namespace letters
