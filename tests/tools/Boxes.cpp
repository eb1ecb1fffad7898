// The usual jobs of the tools in src/boxes.
#include "tools/EveryTool.h"

USUAL_JOBS(Boxes, {.name = "FingerJointBox", .steps = "--tool 53 --press Apply --press OK"});
