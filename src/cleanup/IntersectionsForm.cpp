#include "bridge/HostState.h"
#include "cleanup/Intersections.h"
#include "cleanup/StoppableForm.h"

namespace cleanup {

void StartShowIntersection(int) {
  if (RequireSelection()) RunStoppable("Show intersection", FindIntersections);
}

}  // namespace cleanup
