// Makes a pattern safe to cut. It was found on whole cells and for three copies a row, so its
// outlines may come too near, or meet those of a copy that the search never saw.
#pragma once

#include "nesting/multiply/Pattern.h"

namespace nesting {

// Lengthens the steps until no two copies of the endless pattern are nearer than the distance. With
// `tight`, no step stays longer than the motif's box and the distance need.
Pattern WithClearance(Pattern pattern, const Motif& motif, double distance, bool tight);

}  // namespace nesting
