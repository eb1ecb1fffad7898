#include "cleanup/Align.h"

#include <algorithm>

#include "base/Rounding.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"

namespace cleanup {

namespace {

double CentreFor(Stand stand, double low, double high, double size) {
  const double centres[] = {low - size / 2,  low,  low + size / 2, (low + high) / 2,
                            high - size / 2, high, high + size / 2};
  return centres[static_cast<int>(stand)];
}

// A shape as seen along the direction of the distribution.
struct Span {
  IVGShape shape;
  double low, size, outline;
};

}  // namespace

Alignment AlignmentOf(int tag) {
  using enum Stand;
  constexpr Stand kAround[] = {kOutsideLow, kInsideLow, kCentre, kInsideHigh, kOutsideHigh};
  constexpr Stand kOnEdges[] = {kOnLowEdge, kCentre, kOnHighEdge};
  if (tag <= 25) return {kAround[(tag - 1) % 5], kAround[4 - (tag - 1) / 5]};
  const int place = tag < 30 ? tag - 26 : tag - 25;  // The middle of the nine places has no tag.
  return {kOnEdges[place % 3], kOnEdges[2 - place / 3]};
}

void AlignToReference(int tag) {
  if (!RequireSelection({.least = 2, .most = 2, .text = texts::kSelectTwoShapes})) return;
  const IVGShapeRange shapes = ActiveDocument().Selection();
  const TRectDbl fixed = shapes.Shape(1).Box(), moved = shapes.Shape(2).Box();
  const auto [x, y] = AlignmentOf(tag);
  shapes.Shape(2).Move(CentreFor(x, fixed.Left, fixed.Right, moved.Width()) - moved.Centre().X,
                       CentreFor(y, fixed.Bottom, fixed.Top, moved.Height()) - moved.Centre().Y);
}

void DistributeSelection(const Distribution& distribution, Direction direction) {
  if (GetHostState().SelectionCount < 2) return;
  const DocumentJob job(UndoName(39));
  const bool across = direction == Direction::kHorizontal;
  std::vector<Span> spans;
  double position = kNothing, sum = 0;
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    const TRectDbl box = shape.Box();
    spans.push_back({shape, across ? box.Left : box.Bottom, across ? box.Width() : box.Height(),
                     distribution.withOutline ? shape.Outline().Width() : 0});
    position = std::min(position, spans.back().low);
    sum += spans.back().size + spans.back().outline;
  }
  if (!distribution.orderBySelection)
    std::ranges::stable_sort(spans, {}, [](const Span& span) { return span.low + span.size / 2; });

  double gap = distribution.distance;
  if (distribution.useLength) {
    if (!Fits(sum, distribution.length))
      ShowError(TranslateText("Shapes does not fit sheet size:"));
    gap = (distribution.length - sum) / static_cast<double>(spans.size() - 1);
  }
  for (const Span& span : spans) {
    const double way = position + span.outline / 2 - span.low;
    span.shape.Move(across ? way : 0, across ? 0 : way);
    position += span.outline + gap + span.size;
  }
}

}  // namespace cleanup
