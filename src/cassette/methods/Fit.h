// A look at what was drawn: whether holes and mounts lie in the material, and whether the flanges
// have room beside each other.
#pragma once

#include "cassette/methods/Pattern.h"

namespace cassette {

inline constexpr const char* kHolesRefused = "Cannot place holes with this parameters.";
inline constexpr const char* kMountsRefused = "Cannot place mounts with this parameters.";

// Every cut must lie wholly in the blank beside the face, or in a plate beside the blank. Cuts must
// not meet, but two at the same place are one.
bool HasRoomFor(const Pattern& pattern, const TZelkOneShape& cuts);
bool KeepsClearOfCuts(const Pattern& pattern, const TZelkOneShape& cuts);  // of the earlier ones

// Returns the holes or mounts of those sides that have a flange. When they have no room, the shape
// is empty and the pattern gets the refusal.
TZelkOneShape WithRoom(Pattern& pattern, TZelkOneShape cuts, const char* refusal);

// Whether closed paths go round a place twice or the wrong way, or pinch off a piece. Slits without
// width do no harm.
bool CrossesItself(const TZelkOneCurve& curve);
void CheckOutline(Pattern& pattern);  // adds a refusal

}  // namespace cassette
