// The older eyelets: a band around the selection's box, and eyelets in rows and columns by count.
#pragma once

#include "host/IVGShape.h"

namespace letters::older {

enum class HemMethod { kClassic, kRollOver };  // a frame, or four flaps
enum class HemLines { kNone, kSingle, kDouble };
enum class EyeletObject { kEyelet, kCross, kBoth };

struct EyeletParameters2014 {
  HemMethod method = HemMethod::kClassic;
  bool inside = false;
  double band = 100;
  HemLines lines = HemLines::kNone;
  double gap = 50;  // from the banner's outer edge
  int columns = 2, rows = 2;
  EyeletObject object = EyeletObject::kEyelet;
  double diameter = 20;
  double crossSize = 20;
  int color = 0;  // packed
};

// The width and height from which the window finds counts for distances. With a classic band
// inside, the eyelets are spread over two band widths more than this.
TNodeSimple CountedSpan(const TRectDbl& artwork, const EyeletParameters2014& parameters);

TNodeSimpleArr EyeletPlaces(const TRectDbl& artwork, const EyeletParameters2014& parameters);

// Draws one group in one undo step, and selects it together with the shapes.
void GenerateEyelets2014(const IVGShapeRange& shapes, const EyeletParameters2014& parameters);

}  // namespace letters::older
