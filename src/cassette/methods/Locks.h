// The corner locks, which hold a folded cassette together without rivets.
#pragma once

#include "cassette/methods/Pattern.h"

namespace cassette {

enum class Pass { kFirst, kSecond };

// Comes before the blank, and gives the pattern its lock when the user wants one in that pass. A
// lock needs flanges of equal width; when it is refused for that, rivet holes may take its place.
void MakeLockPath(Pattern& pattern, Pass pass);

}  // namespace cassette
