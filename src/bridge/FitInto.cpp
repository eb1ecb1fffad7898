#include "bridge/FitInto.h"

#include <algorithm>

namespace {

// Sizes are given as X for the width and Y for the height.
TNodeSimple FittedSize(TNodeSimple size, TNodeSimple room, FitMode mode) {
  constexpr double kLeastSide = 1e-10;  // A straight line has proportions too.
  const double ratio = std::max(size.Y, kLeastSide) / std::max(size.X, kLeastSide);
  const TNodeSimple byWidth{room.X, room.X * ratio}, byHeight{room.Y / ratio, room.Y};
  switch (mode) {
    case FitMode::kAsIs:
      break;
    case FitMode::kLongestEdge:
      return byWidth.Y > room.Y ? byHeight : byWidth;
    case FitMode::kWidth:
      return byWidth;
    case FitMode::kHeight:
      return byHeight;
    case FitMode::kStretch:
      return room;
    case FitMode::kWidthIfWider:
      return {std::min(size.X, room.X), size.Y};
    case FitMode::kHeightIfHigher:
      return {size.X, std::min(size.Y, room.Y)};
    case FitMode::kEachIfBigger:
      return {std::min(size.X, room.X), std::min(size.Y, room.Y)};
  }
  return size;
}

}  // namespace

TRectDbl FittedBox(TNodeSimple size, const TRectDbl& box, FitMode mode) {
  const TNodeSimple half = FittedSize(size, {box.Width(), box.Height()}, mode) * 0.5;
  return MakeRect(box.Centre() - half, box.Centre() + half);
}

void FitInto(const IVGShape& shape, const TRectDbl& box, FitMode mode) {
  const TRectDbl own = shape.Box();
  const TNodeSimple size{own.Width(), own.Height()};
  const TNodeSimple fitted = FittedSize(size, {box.Width(), box.Height()}, mode);
  if (fitted != size) shape.SetSize(fitted.X, fitted.Y);
  const TNodeSimple way = box.Centre() - shape.Box().Centre();
  shape.Move(way.X, way.Y);
}
