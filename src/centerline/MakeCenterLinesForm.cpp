// The centre-line tool has no settings: its only window shows that the work goes on.
#include "bridge/HostState.h"
#include "centerline/MakeCenterLines.h"
#include "ui/Form.h"
#include "ui/WaitForm.h"

namespace centerline {

void StartMakeCenterLine(int) {
  if (!RequireSelection()) return;
  const WaitLook look{.title = "Make center line", .bar = true, .stop = "Stop"};
  Guarded([&] { RunInWaitForm(look, MakeCenterLines); });
}

}  // namespace centerline
