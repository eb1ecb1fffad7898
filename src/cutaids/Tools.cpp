#include "shell/Tools.h"

void StartCreateLines(int subIndex);  // LapshaForm.cpp
void StartCreateGrid(int subIndex);   // GridForm.cpp

static const ToolList tools{{25, StartCreateLines}, {26, StartCreateGrid}};
