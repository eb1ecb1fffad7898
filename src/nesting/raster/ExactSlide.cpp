#include "nesting/raster/ExactSlide.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/Watch.h"

namespace nesting {

namespace {

// A smaller gap counts as none. The limit lies above the rounding errors of single precision.
constexpr double kTouching = 0.001;

// A shape's exact place on its sheet.
struct FinePlace {
  const FineOutline& shape;
  float x;
  float y;
};

// As the slide sees it: a shape moves towards smaller Y, and X lies across.
TNodeSimple Seen(SlideDirection direction, TNodeSimple point) {
  switch (direction) {
    case SlideDirection::kLeft:
      return {point.Y, point.X};
    case SlideDirection::kRight:
      return {point.Y, -point.X};
    default:
      return point;
  }
}

TRectDbl Seen(SlideDirection direction, const TRectDbl& box) {
  return MakeRect(Seen(direction, TNodeSimple{box.Left, box.Bottom}),
                  Seen(direction, TNodeSimple{box.Right, box.Top}));
}

// A side of a placed shape, in single precision.
Side Seen(SlideDirection direction, const Side& side, const FinePlace& place) {
  const auto seen = [&](TNodeSimple point) {
    return Seen(direction, TNodeSimple{static_cast<float>(point.X + place.x),
                                       static_cast<float>(point.Y + place.y)});
  };
  return {seen(side.from), seen(side.to)};
}

// How far the point lies ahead of the side; none when it passes by.
std::optional<double> PointGap(SlideDirection direction, TNodeSimple point, Side side) {
  auto& [start, end] = side;
  if (start.X > end.X) std::swap(start, end);
  if (point.X < start.X || point.X > end.X) return std::nullopt;
  double y = std::abs(point.Y - start.Y) < std::abs(point.Y - end.Y) ? start.Y : end.Y;
  if (start.X != end.X)
    y = static_cast<float>(start.Y + (point.X - start.X) / (end.X - start.X) * (end.Y - start.Y));
  const double gap = point.Y - y;
  return std::abs(gap) < kTouching && direction != SlideDirection::kLeft ? 0 : gap;
}

double SideGap(SlideDirection direction, const Side& moving, const Side& fixed) {
  double nearest = kNothing;
  const auto [left, right] = std::minmax(moving.from.X, moving.to.X);
  const auto [fixedLeft, fixedRight] = std::minmax(fixed.from.X, fixed.to.X);
  if (left >= fixedRight || fixedLeft >= right) return nearest;
  for (const TNodeSimple point : {moving.from, moving.to})
    if (const auto gap = PointGap(direction, point, fixed); gap && *gap >= 0)
      nearest = std::min(nearest, *gap);
  for (const TNodeSimple point : {fixed.from, fixed.to})
    if (const auto gap = PointGap(direction, point, moving); gap && *gap <= 0)
      nearest = std::min(nearest, -*gap);
  return nearest;
}

void AddSides(const TNestNodeArr& line, double angle, std::vector<Side>& sides) {
  const auto turned = [&](TNestNode node) {
    return TNodeSimple{node.q * std::cos(node.a + angle), node.q * std::sin(node.a + angle)};
  };
  TNodeSimple before;
  for (std::size_t i = 0; i < line.size(); ++i) {
    const TNodeSimple point = turned(line[i]);
    if (i > 0) sides.push_back({before, point});
    before = point;
  }
}

// How far the shape's outline can move before it leaves the sheet.
double TravelToEdge(SlideDirection direction, const FinePlace& moving, int sheetWidth) {
  const TRectDbl box = moving.shape.outline.Box();
  const Side corners = Seen(direction, Side{{box.Left, box.Bottom}, {box.Right, box.Top}}, moving);
  const double edge = direction == SlideDirection::kRight ? -sheetWidth : 0;
  return std::min(corners.from.Y, corners.to.Y) - edge;
}

// How far the shape can move before its contour meets the other's outline; `nearest` when that is
// less.
double TravelTo(SlideDirection direction, const FinePlace& moving, const FinePlace& fixed,
                double nearest) {
  const TNodeSimple apart =
      Seen(direction, TNodeSimple{1.0 * moving.x - fixed.x, 1.0 * moving.y - fixed.y});
  const auto atLeast = [&](const TRectDbl& mine, const TRectDbl& theirs) {
    const TRectDbl a = Seen(direction, mine), b = Seen(direction, theirs);
    const bool passes = a.Left + apart.X > b.Right + kTouching ||
                        b.Left > a.Right + apart.X + kTouching ||
                        b.Bottom > a.Top + apart.Y + kTouching;
    return passes ? kNothing : a.Bottom + apart.Y - b.Top - kTouching;
  };
  return moving.shape.contour.LeastOfPairs(
      fixed.shape.outline, nearest, atLeast, [&](const Side& mine, const Side& theirs) {
        return SideGap(direction, Seen(direction, mine, moving), Seen(direction, theirs, fixed));
      });
}

void SlideShape(SlideDirection direction, const FineOutline& shape,
                const std::vector<FinePlace>& others, int sheetWidth, TNestPlacedShape& place) {
  constexpr double kApart = 0.001;  // keeps the next slide from catching on what lies below
  const FinePlace moving{shape, place.RealX, place.RealY};
  double travel = TravelToEdge(direction, moving, sheetWidth);
  for (const FinePlace& other : others) travel = TravelTo(direction, moving, other, travel);
  switch (direction) {
    case SlideDirection::kLeft:
      place.RealX = static_cast<float>(place.RealX - travel);
      break;
    case SlideDirection::kRight:
      place.RealX = static_cast<float>(place.RealX + travel);
      break;
    case SlideDirection::kDown:
      place.RealY = static_cast<float>(place.RealY - travel + kApart);
      break;
  }
}

}  // namespace

FineOutline::FineOutline(const TNShape& shape, double angle) {
  std::vector<Side> sides, moved;
  for (const TNestSbpOneRec& path : shape.Sbp) {
    GoOn();
    AddSides(path.HighResNode, angle, sides);
    for (const TNestNodeArr& line : path.HighResContour) AddSides(line, angle, moved);
  }
  outline = Sides(std::move(sides));
  contour = Sides(std::move(moved));
}

FineOutlines::FineOutlines(const NestingJob& job) : job_(job) {
  for (const auto& shape : job.NestShapes) outlines_.emplace_back(shape->AnglesSRR.size());
}

const FineOutline& FineOutlines::Of(int shape, const TNestPlacedShape& place) const {
  return outlines_[shape][place.AngC].Get(
      [&] { return FineOutline(*job_.NestShapes[shape], place.a); });
}

void SlideToZeroDistance(const FineOutlines& outlines, Layout& layout, int shape,
                         std::initializer_list<SlideDirection> directions) {
  TNestPlacedShape& place = layout.Place[shape];
  std::vector<FinePlace> others;
  for (int i = 0; i < static_cast<int>(layout.Place.size()); ++i) {
    const TNestPlacedShape& other = layout.Place[i];
    if (other.sheetNo == place.sheetNo && other.placed && i != shape)
      others.push_back({outlines.Of(i, other), other.RealX, other.RealY});
  }
  place.RealX = static_cast<float>(place.x);
  place.RealY = static_cast<float>(place.y);
  const int sheetWidth = layout.Sheets[place.sheetNo].NP.Media_W;
  for (const SlideDirection direction : directions)
    SlideShape(direction, outlines.Of(shape, place), others, sheetWidth, place);
  place.x = RoundCell(place.RealX);
  place.y = RoundCell(place.RealY);
}

}  // namespace nesting
