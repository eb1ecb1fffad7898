#include "shell/Tools.h"

namespace nesting {

void StartNesting2021(int subIndex);  // Nesting2021Form.cpp

static const ToolList tools{{0, StartNesting2021}};

}  // namespace nesting
