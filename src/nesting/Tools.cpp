#include "shell/Tools.h"

namespace nesting {

void StartNesting2021(int subIndex);  // Nesting2021Form.cpp
namespace older {
void StartNesting2014(int subIndex);  // Nesting2014Form.cpp
}

static const ToolList tools{{0, StartNesting2021, older::StartNesting2014}};

}  // namespace nesting
