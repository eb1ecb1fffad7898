#include "bridge/LineWidths.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

// Cut lines have up to 0.1 mm, which is 0.38 pixels where a file rounds it. A laser would also cut
// other lines that become as thin. So widths below kThinnest are pressed into the room above
// kCutLine, and a line that grows again gets its old width. The broader cut lines that tools draw,
// up to 1 mm, may grow like printed ones, since a cutter follows their middle.
constexpr double kCutLine = 0.1006, kThinnest = 0.1009;  // mm

double PressedWidth(double width) {
  return width < kThinnest ? kCutLine + width / kThinnest * (kThinnest - kCutLine) : width;
}

double TrueWidth(double pressed) {
  return pressed < kThinnest ? (pressed - kCutLine) / (kThinnest - kCutLine) * kThinnest : pressed;
}

bool IsInLiveContour(IVGShape part) {
  for (IVGShape group = part.ParentGroup(); group; group = part.ParentGroup()) {
    if (group.Effect() == part) return true;
    part = group;
  }
  return false;
}

bool IsFilled(const IVGShape& part) {
  const VGShapeType type = part.Type();
  if (type == VGShapeType::Bitmap) return true;
  if (type == VGShapeType::Group || part.Fill().Type() == VGFillType::None) return false;
  return type != VGShapeType::Text || part.Outline().Type() != VGOutlineType::None;
}

bool IsForMachine(const IVGShape& part) {
  return part.Outline().Width() <= kCutLine || part.Name().starts_with(kTubeMarker) ||
         IsInLiveContour(part);
}

}  // namespace

bool HoldPicture(const IVGShapeRange& shapes) {
  return std::ranges::any_of(shapes.AllShapes(), [](const IVGShape& part) {
    return IsFilled(part) && !IsInLiveContour(part);
  });
}

double GrowthOf(const TRectDbl& before, const TRectDbl& after) {
  constexpr double kFlat = 0.01;  // mm; the area of a line tells nothing
  const auto [shortest, longest] = std::minmax({before.Width(), before.Height()});
  const auto [shortestNow, longestNow] = std::minmax({after.Width(), after.Height()});
  if (std::min(shortest, shortestNow) > kFlat)
    return std::sqrt(shortestNow / shortest * longestNow / longest);
  return longest > 0 ? longestNow / longest : 1;
}

void ScaleOutlines(const IVGShapeRange& shapes, double growth) {
  std::set<ShapeId> met;  // A member may be selected beside its group.
  for (const IVGShape& part : shapes.AllShapes()) {
    if (part.Type() == VGShapeType::Group || IsForMachine(part)) continue;
    if (!met.insert(part.Id()).second) continue;
    IVGOutline outline = part.Outline();
    outline.SetWidth(PressedWidth(TrueWidth(outline.Width()) * growth));
  }
}
