#include "shell/Tools.h"

namespace nesting {

void StartNesting2021(int subIndex);  // Nesting2021Form.cpp
void StartMultiply(int subIndex);     // MultiplyForm.cpp
void RunRectNesting(int subIndex);    // RectNestingForm.cpp
namespace older {
void StartNesting2014(int subIndex);  // Nesting2014Form.cpp
}

static const ToolList tools{
    {0, StartNesting2021, older::StartNesting2014}, {7, StartMultiply}, {10, RunRectNesting}};

}  // namespace nesting
