#include "bridge/HostState.h"
#include "cleanup/Intersections.h"
#include "ui/WaitForm.h"

namespace cleanup {

void StartShowIntersection(int) {
  if (RequireSelection()) RunStoppable("Show intersection", FindIntersections);
}

}  // namespace cleanup
