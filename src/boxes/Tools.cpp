#include "shell/Tools.h"

namespace boxes {

void StartFingerJointBox(int subIndex);    // FingerJointForm.cpp
void StartFingerJointShape(int subIndex);  // walls/FingerShapeForm.cpp
void StartDoorPanels(int subIndex);        // DoorPanelForm.cpp
void StartFingerJointSize(int subIndex);   // FingerSizeForm.cpp

static const ToolList tools{{53, StartFingerJointBox},
                            {54, StartFingerJointShape},
                            {56, StartDoorPanels},
                            {60, StartFingerJointSize}};

}  // namespace boxes
