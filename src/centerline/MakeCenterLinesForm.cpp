// The centre-line tool has no settings: its only window shows that the work goes on.
#include "bridge/HostState.h"
#include "centerline/MakeCenterLines.h"
#include "ui/WaitForm.h"

namespace centerline {

void StartMakeCenterLine(int) {
  if (!RequireSelection()) return;
  RunStoppable("Make center line", MakeCenterLines);
}

}  // namespace centerline
