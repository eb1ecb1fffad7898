// Rivet holes at the corners, the small plates that are riveted over a corner, and the openings by
// which a facade cassette hangs. Plates lie in the waste beside their corner. A step whose sizes
// don't fit adds a refusal to the pattern and nothing else.
#pragma once

#include <optional>

#include "cassette/methods/Pattern.h"

namespace cassette {

// Holes in the second pass.
void AddHolesClassic(Pattern& pattern);
void AddHolesHoleOnEdge(Pattern& pattern);
void AddHolesHoleOnEdgeX(Pattern& pattern);
void AddHolesHoleOnEdgeV2(Pattern& pattern);
bool HasAllFlanges(const CassetteParameters& p);
void RefuseUnequalFirstPass(Pattern& pattern);

// Holes in the first pass.
void AddHolesOverlapClassic(Pattern& pattern);
void AddHolesOverlap(Pattern& pattern);
void AddHolesFirstPass(Pattern& pattern);
std::optional<TZelkOneShape> OverlapHoles(Pattern& pattern);  // without the openings

// The boxes of the two openings in the top flange, with their middles at the height `y`.
TRectDbl LeftOpening(const CassetteParameters& p, double y);
TRectDbl RightOpening(const CassetteParameters& p, double y, bool slot);

}  // namespace cassette
