#include "shell/Tools.h"

namespace lighting {

void StartLed(int subIndex);   // led/LedForm.cpp
void StartNeon(int subIndex);  // neon/NeonForm.cpp

static const ToolList tools{{11, StartLed}, {12, StartNeon}};

}  // namespace lighting
