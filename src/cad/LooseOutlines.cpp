#include "cad/LooseOutlines.h"

#include <algorithm>

#include "curves/FlatPaths.h"
#include "curves/PolygonClipper.h"
#include "model/Containment.h"
#include "model/Sides.h"

namespace cad {

namespace {

constexpr double kPen = 0.4;  // mm; lines that end nearer to each other meet
constexpr double kGap = 0.6;  // mm; a line that ends this near to its start is an outline

using Paths = std::vector<TZelkOnePath>;

std::vector<Side> SidesOf(const Paths& lines) {
  std::vector<Side> sides;
  for (const TZelkOnePath& line : lines) {
    const Sides own(line);
    for (int i = 0; i < own.Count(); ++i) sides.push_back(own[i]);
    const Side gap{line.Segment.back().EndNode, line.Segment.front().StartNode};
    if (Distance(gap.from, gap.to) < std::min(kGap, line.Length() / 5)) sides.push_back(gap);
  }
  std::erase_if(sides, [](const Side& side) { return side.from == side.to; });
  return sides;
}

// The outermost edges of what the lines enclose, if a pen draws them.
Paths EdgesAround(const Paths& lines) {
  const std::vector<Side> sides = SidesOf(lines);
  if (sides.empty()) return {};
  const Grid grid(Sides(sides).Box());
  Polygons strokes{{}, ClipperLib::pftNonZero};
  for (const Side& side : sides) {
    const TNodeSimple along = DirectionOf(side) * (kPen / 2), across = LeftOf(along);
    strokes.rings.push_back({grid.At(side.from - along - across), grid.At(side.to + along - across),
                             grid.At(side.to + along + across),
                             grid.At(side.from - along + across)});
  }
  ClipperLib::Paths edges = Clipped(ClipperLib::ctUnion, strokes);
  std::erase_if(edges, [&](const ClipperLib::Path& edge) { return grid.AreaOf(edge) < 0; });
  Paths outermost;
  for (const ClipperLib::Path& edge :
       Clipped(ClipperLib::ctUnion, {edges, ClipperLib::pftNonZero})) {
    TNodeSimpleArr nodes{grid.PointAt(edge.back())};
    for (const ClipperLib::IntPoint& place : edge) nodes.push_back(grid.PointAt(place));
    outermost.push_back(PathThrough(nodes));
  }
  std::erase_if(outermost, [](const TZelkOnePath& edge) {  // Some lines enclose nothing.
    return std::abs(edge.Area()) < kPen * edge.Length();
  });
  return outermost;
}

void RemoveLinesAt(const Paths& outlines, Paths& lines) {
  const Sides edges(outlines);
  const auto gap = [](const auto& a, const auto& b) { return GapBetween(a, b); };
  std::erase_if(lines, [&](const TZelkOnePath& line) {
    return Sides(line).LeastOfPairs(edges, kGap, gap, gap) < kGap;
  });
}

bool AnyTouches(const Paths& outlines, Paths paths) {
  const std::size_t count = paths.size();
  RemoveLinesAt(outlines, paths);
  return paths.size() < count;
}

// Folds, hatching and centre lines end alone, or beside others that run like them. The lines of an
// outline meet at their ends.
Paths WithoutLooseEnds(Paths lines) {
  struct End {
    TNodeSimple place, way;  // out of the line
  };
  std::vector<End> ends;  // two for each line
  std::vector<TRectDbl> boxes;
  for (const TZelkOnePath& line : lines) {
    ends.push_back({line.Segment.front().StartNode, Towards(line.PlaceAt(0).direction) * -1});
    ends.push_back({line.Segment.back().EndNode, Towards(line.PlaceAt(line.Length()).direction)});
  }
  const TNodeSimple reach{kPen / 2, kPen / 2};
  for (const End& end : ends) boxes.push_back(MakeRect(end.place - reach, end.place + reach));
  std::vector<bool> meets(ends.size());
  for (const std::vector<int>& joint : Neighbourhoods(boxes, kSameNode)) {
    const bool turns = std::ranges::any_of(
        joint, [&](int end) { return Dot(ends[joint[0]].way, ends[end].way) < 0.999; });
    for (const int end : joint) meets[end] = turns;
  }
  std::size_t i = 0;
  std::erase_if(lines, [&](const TZelkOnePath&) {
    i += 2;
    return !meets[i - 2] || !meets[i - 1];
  });
  return lines;
}

// Dimensions and long folds may enclose more than the plate whose lines meet at their ends.
Paths PlatesOf(const Paths& lines) {
  Paths plates = EdgesAround(lines), joined = EdgesAround(WithoutLooseEnds(lines));
  RemoveLinesAt(joined, plates);
  std::ranges::move(joined, std::back_inserter(plates));
  return plates;
}

// Tells for each path whether it begins within one of the outlines.
std::vector<bool> AreWithin(const Paths& outlines, const Paths& paths) {
  std::vector<const TZelkOnePath*> all;
  for (const TZelkOnePath& outline : outlines) all.push_back(&outline);
  for (const TZelkOnePath& path : paths) all.push_back(&path);
  std::vector<bool> within;
  for (const std::vector<std::size_t>& around : PathsAround(all))
    within.push_back(
        std::ranges::any_of(around, [&](std::size_t i) { return i < outlines.size(); }));
  within.erase(within.begin(), within.begin() + std::ssize(outlines));
  return within;
}

// A closed path in a plate of loose lines is a hole, and doesn't touch the outline. Any other is a
// plate itself, but for letters and arrowheads.
bool HavePlate(Paths closed, const Paths& loops) {
  const auto size = [](const TZelkOnePath& path) { return path.Width() + path.Height(); };
  double largest = 0;
  for (const TZelkOnePath& loop : loops) largest = std::max(largest, size(loop));
  std::erase_if(closed, [&](const TZelkOnePath& path) { return size(path) < largest / 10; });
  return AnyTouches(loops, closed) || std::ranges::count(AreWithin(loops, closed), false) > 0;
}

}  // namespace

std::vector<TZelkOnePath> WithOutlinesClosed(std::vector<TZelkOnePath> paths) {
  std::erase_if(paths, [](const TZelkOnePath& path) { return path.Segment.empty(); });
  const auto open = std::ranges::stable_partition(paths, &TZelkOnePath::Closed);
  Paths lines(open.begin(), open.end());
  paths.erase(open.begin(), open.end());
  // A closed plate is engraved or bent along the lines on it.
  const std::vector<bool> isOnPlate = AreWithin(paths, lines);
  std::size_t i = 0;
  std::erase_if(lines, [&](const TZelkOnePath&) { return isOnPlate[i++]; });
  Paths loops = PlatesOf(lines);
  if (HavePlate(paths, loops)) return paths;  // The lines beside it are its dimensions.
  // From outside to inside. What touches an outline is no hole in it.
  for (; !loops.empty(); loops = EdgesAround(lines)) {
    RemoveLinesAt(loops, lines);
    lines = WithoutLooseEnds(std::move(lines));
    std::ranges::move(loops, std::back_inserter(paths));
  }
  return paths;
}

}  // namespace cad
