// Sizing a text, a picture or a code for the box that it is to fill.
#pragma once

#include "host/IVGShape.h"

// The order is that of the list "Fit artistic text".
enum class FitMode {
  kAsIs,
  kLongestEdge,  // as large as fits, in its proportions
  kWidth,        // in its proportions
  kHeight,       // in its proportions
  kStretch,      // to both sides of the box
  kWidthIfWider,
  kHeightIfHigher,
  kEachIfBigger  // These three squeeze a side that is too long, and leave the other one alone.
};

// Where something of this width (X) and height (Y) would lie after FitInto.
TRectDbl FittedBox(TNodeSimple size, const TRectDbl& box, FitMode mode);

// The shape ends centred on the box, whatever the document's reference point.
void FitInto(const IVGShape& shape, const TRectDbl& box, FitMode mode);
