// The tools of this trade, by number.
#include "shell/Tools.h"

namespace centerline {

void StartMakeCenterLine(int subIndex);  // MakeCenterLinesForm.cpp

static const ToolList tools{{14, StartMakeCenterLine}};

}  // namespace centerline
