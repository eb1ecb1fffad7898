#include "shell/Tools.h"

namespace boxes {

void StartFingerJointBox(int subIndex);  // FingerJointForm.cpp

static const ToolList tools{{53, StartFingerJointBox}};

}  // namespace boxes
