#include "ui/LoadSelection.h"

#include "bridge/HostState.h"
#include "ui/WaitForm.h"

namespace {

bool Load(TZelkShapes& shapes, ReadMode mode, bool leaveConverted) {
  // Without a selection the user is told at once, and no wait window opens.
  if (!GetHostState().HasSelection) return ReadSelection(shapes, mode);
  bool loaded = false;
  RunInWaitForm({.title = "Processing"},
                [&](Progress&) { loaded = ReadSelection(shapes, mode, leaveConverted); });
  return loaded;
}

}  // namespace

bool LoadSelectionWithWaitWindow(TZelkShapes& shapes, bool leaveConverted) {
  return Load(shapes, ReadMode::kDirect, leaveConverted);
}

bool LoadSelectionViaCMXWithWaitWindow(TZelkShapes& shapes) {
  return Load(shapes, ReadMode::kThroughCmx, false);
}
