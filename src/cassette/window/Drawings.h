// The pictures that tell what the numbers of the cassette windows measure. Each is a real blank,
// drawn by its method with sizes that are easy to see, so a dimension lies where it is cut. One
// millimetre of it is about one pixel.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "cassette/methods/Parameters.h"
#include "model/ShapesClass.h"

namespace cassette {

inline constexpr int kMarkColor = 0x0060E0;  // orange: what the fields beside a picture are about

// The line with the arrows runs beside the two points that it measures, moved by `aside`. When both
// points are the same, there is nothing to measure. The control that holds the length, or else its
// caption, stands with its middle on `place`.
struct Dimension {
  std::string_view control;
  TNodeSimple from, to;
  TNodeSimple aside = {};
  std::optional<TNodeSimple> place = {};
};

struct DimensionDrawing {
  TRectDbl view;
  TZelkShapes shapes;                         // The first one is the outline.
  std::optional<TZelkShapes> rightHalf = {};  // shows another variant
  TRectDbl face = {};
  std::vector<TRectDbl> marked = {};
  std::vector<Dimension> dimensions = {};
};

enum class Generation { kCurrent, kOlder };

DimensionDrawing SizeDrawing();
DimensionDrawing FirstPassDrawing();
DimensionDrawing SecondPassDrawing();
DimensionDrawing CornerAngleDrawing();
DimensionDrawing WallMountDrawing();
DimensionDrawing FacadeMountDrawing(Generation generation);
DimensionDrawing CornerHoleDrawing();
DimensionDrawing NotchDrawing();
DimensionDrawing FirstPassHoleDrawing();
DimensionDrawing EarDrawing();
DimensionDrawing AdditionalFaceDrawing();
DimensionDrawing TCornerDrawing();

// The blank, centred in a square of that side.
DimensionDrawing DrawingOf(TZelkShapes blank, double side);

}  // namespace cassette
