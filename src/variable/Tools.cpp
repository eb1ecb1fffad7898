#include "shell/Tools.h"

namespace variable {

void StartVariables(int subIndex);  // merge/VariablesForm.cpp
void StartScripts(int subIndex);    // scripts/ScriptsForm.cpp

static const ToolList tools{{50, StartVariables}, {59, StartScripts}};

}  // namespace variable
