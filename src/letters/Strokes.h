// The strokes that a letter is drawn with.
#pragma once

#include <vector>

#include "host/IVGShape.h"
#include "model/ShapesClass.h"

namespace letters {

enum class Strokes { kApart, kJoined, kCrossing };

// Strokes that overlap get one outline round all of them, so that no side wall crosses another one.
// Strokes of two colours stay, and so do outlines that only touch, or lie in each other. A line
// without a fill along the edge of a filled letter is its outline, and goes. `kCrossing` tells that
// outlines still cross: in one filled curve, whose overlaps are holes, or since they are too many.
// A fill also closes the gaps of its outlines.
Strokes JoinStrokes(TZelkOneShape& letter);

// For tools that don't read a group as one shape: the curves in the drawing that change when the
// strokes of the letter, or of the letters in a group, are joined in the same way. Those that
// others take in are left without paths. Gaps stay.
struct RedrawnCurve {
  IVGShape shape;
  TZelkOneCurve curve;
};
std::vector<RedrawnCurve> CurvesWithJoinedStrokes(const IVGShape& letter);

inline constexpr const char* kOutlinesCross =
    "Some outlines cross each other, and so do their strips: weld the shapes first.";

}  // namespace letters
