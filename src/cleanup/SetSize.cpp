#include "cleanup/SetSize.h"

#include <algorithm>

#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/LineWidths.h"

namespace cleanup {

namespace {

ShapeSize ExtremeOf(const std::vector<ShapeSize>& sizes, bool largest) {
  ShapeSize extreme = sizes.front();
  for (const auto [width, height] : sizes) {
    extreme.width = largest ? std::max(extreme.width, width) : std::min(extreme.width, width);
    extreme.height = largest ? std::max(extreme.height, height) : std::min(extreme.height, height);
  }
  return extreme;
}

// Lines have no ratio: only their length can be set, and it is set alone.
ShapeSize InRatio(ShapeSize old, ShapeSize target, Sides sides) {
  constexpr double kThin = 0.01;
  const bool isLine = old.width <= kThin || old.height <= kThin;
  if (sides == Sides::kWidth && old.width > kThin)
    return {target.width, isLine ? old.height : old.height * target.width / old.width};
  if (sides == Sides::kHeight && old.height > kThin)
    return {isLine ? old.width : old.width * target.height / old.height, target.height};
  return old;
}

// The outlines of single shapes stay as they are, since these may be parts that must be alike.
void Resize(const IVGShape& shape, ShapeSize size) {
  const TRectDbl before = shape.Box();
  shape.SetSize(size.width, size.height);
  const IVGShapeRange group({shape});
  if (shape.Type() == VGShapeType::Group && HoldPicture(group))
    ScaleOutlines(group, GrowthOf(before, shape.Box()));
}

}  // namespace

std::vector<ShapeSize> NewSizes(const std::vector<ShapeSize>& sizes, const SizeRule& rule,
                                Sides sides) {
  ShapeSize target = rule.given;
  if (rule.source == SizeSource::kLargest || rule.source == SizeSource::kSmallest)
    target = ExtremeOf(sizes, rule.source == SizeSource::kLargest);

  std::vector<ShapeSize> changed;
  for (const ShapeSize old : sizes) {
    if (rule.source == SizeSource::kOwn)
      target = {old.width + rule.growth.width, old.height + rule.growth.height};
    if (rule.lockRatio && sides != Sides::kBoth)
      changed.push_back(InRatio(old, target, sides));
    else
      changed.push_back({sides == Sides::kHeight ? old.width : target.width,
                         sides == Sides::kWidth ? old.height : target.height});
  }
  return changed;
}

void SetSelectionSize(const SizeRule& rule, Sides sides, VGReferencePoint fixed) {
  if (!GetHostState().HasSelection) return;
  const DocumentJob job(UndoName(41), {.referencePoint = fixed});
  const IVGShapeRange shapes = ActiveDocument().Selection();
  std::vector<ShapeSize> sizes;
  for (const IVGShape& shape : shapes) sizes.push_back({shape.Box().Width(), shape.Box().Height()});
  const std::vector<ShapeSize> changed = NewSizes(sizes, rule, sides);
  for (int i = 0; i < shapes.Count(); ++i) Resize(shapes.Shape(i + 1), changed[i]);
}

}  // namespace cleanup
