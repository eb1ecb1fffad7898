// Puts a route into the drawing: a group with one curve for each path, the first to be cut at the
// back, as machines' programs read it.
#pragma once

#include "output/route/Route.h"

namespace output {

// The group takes the place of the selection, or stands to the right of it. False: the user has
// stopped it. Then, as after an error, the drawing is what it was.
bool WriteRoute(const Route& route, bool leaveOriginal, Progress& progress);

}  // namespace output
