// What the preview of a route is made of.
#pragma once

#include "output/route/Route.h"
#include "ui/Preview.h"

namespace output {

// The ways between the paths, each with an arrowhead where it arrives.
PreviewShape TravelLayer(const Route& route, RouteOrigin origin);
PreviewShape ShapeLayer(const TZelkOneShape& shape, bool picked);
PreviewShape SearchLineLayer(const TZelkOnePath& line);

}  // namespace output
