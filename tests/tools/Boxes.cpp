// The usual jobs of the tools in src/boxes.
#include "tools/EveryTool.h"

USUAL_JOBS(Boxes, {.name = "FingerJointBox", .steps = "--tool 53 --press Apply --press OK"},
           {.name = "FingerJointShape",
            .example = "shop-sign.svg",
            .prepare = "--select panel",
            .steps = "--tool 54 --press Apply --press OK"},
           {.name = "DoorPanels", .steps = "--tool 56 --press OK"},
           {.name = "FingerJointSize",
            .prepare = "--tool 53 --press Apply --press OK",
            .steps = "--tool 60 --set NewFingerSize=4 --press OK"});
