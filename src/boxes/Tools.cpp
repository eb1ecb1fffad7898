#include "shell/Tools.h"

void StartFingerJointBox(int subIndex);  // FingerJointForm.cpp

static const ToolList tools{{53, StartFingerJointBox}};
