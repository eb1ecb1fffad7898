#include "ui/LoadSelection.h"

#include "bridge/HostState.h"
#include "ui/WaitForm.h"

namespace {

bool Load(TZelkShapes& shapes, ReadMode mode, bool leaveConverted, ReadPages pages) {
  // Without a selection the user is told at once, and no wait window opens.
  if (!GetHostState().HasSelection) return ReadSelection(shapes, mode);
  bool loaded = false;
  RunInWaitForm({.title = "Processing"},
                [&](Progress&) { loaded = ReadSelection(shapes, mode, leaveConverted, pages); });
  return loaded;
}

}  // namespace

bool LoadSelectionWithWaitWindow(TZelkShapes& shapes, bool leaveConverted, ReadPages pages) {
  return Load(shapes, ReadMode::kDirect, leaveConverted, pages);
}

bool LoadSelectionViaCMXWithWaitWindow(TZelkShapes& shapes, ReadPages pages) {
  return Load(shapes, ReadMode::kThroughCmx, false, pages);
}
