// The blank of a cassette whose face or profile the user has drawn.
#pragma once

#include "cassette/current/CustomShape.h"
#include "cassette/methods/Pattern.h"

namespace cassette::current {

// The plain rectangle takes the size of the face, and concave corners lose their joint.
void BuildCustomShapeCassette(Pattern& pattern, CustomShape& shape);

}  // namespace cassette::current
