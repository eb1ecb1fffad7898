#include "shell/Tools.h"

void StartNesting2021(int subIndex);  // Nesting2021Form.cpp

static const ToolList tools{{0, StartNesting2021}};
