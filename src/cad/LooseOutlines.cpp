#include "cad/LooseOutlines.h"

#include <algorithm>
#include <optional>
#include <set>

#include "curves/FlatPaths.h"
#include "curves/PolygonClipper.h"
#include "model/Containment.h"
#include "model/Sides.h"

namespace cad {

namespace {

constexpr double kGap = 0.6;     // mm; lines that end this near to each other are meant to meet
constexpr double kHair = 0.004;  // mm

using Paths = std::vector<TZelkOnePath>;

struct End {
  TNodeSimple place;
  TNodeSimple way;  // out of the line
};

End EndOf(const TZelkOnePath& line, int end) {  // 0 or 1
  const TNodeSimple way = Towards(line.PlaceAt(end * line.Length()).direction);
  return end == 0 ? End{line.Segment.front().StartNode, way * -1}
                  : End{line.Segment.back().EndNode, way};
}

// The length of the gap, if it may be a bridge that holds a part in its sheet. It leads on, unlike
// the mouth of a U. Folds that end short of each other do so at a corner of their plate.
double BridgeLength(const End& from, const End& to, const Sides& drawn) {
  constexpr double kLongest = 12;  // mm
  const double gap = Distance(from.place, to.place);
  if (gap < kSameNode || gap > kLongest) return kNothing;
  const TNodeSimple way = (to.place - from.place) * (1 / gap);
  const bool leadsOn = std::max(Dot(way, from.way), -Dot(way, to.way)) > 0.4;
  const TNodeSimple corner =
      Between(from.place, to.place, 0.5) + (from.way + to.way) * (0.35 * gap);
  return leadsOn && !drawn.NearestPlace(corner, 0.19 * gap) ? gap : kNothing;
}

// The pieces of an outline with bridges follow each other.
Paths BridgesBetween(const Paths& lines, const Sides& drawn) {
  Paths bridges;
  for (std::size_t first = 0, i = 0; i < lines.size(); ++i) {
    const End end = EndOf(lines[i], 1), start = EndOf(lines[first], 0);
    const End next = i + 1 < lines.size() ? EndOf(lines[i + 1], 0) : start;
    const double toStart = BridgeLength(end, start, drawn);
    const double toNext = BridgeLength(end, next, drawn);
    if (std::min(toStart, toNext) < kNothing)
      bridges.push_back(TZelkOnePath::CreatePathFromTwoPoints(
          end.place, toNext < toStart ? next.place : start.place));
    if (toNext >= toStart) first = i + 1;
  }
  return bridges;
}

void AddSidesOf(const TZelkOnePath& line, std::vector<Side>& sides) {
  const Sides own(line);
  for (int i = 0; i < own.Count(); ++i)
    if (own[i].from != own[i].to) sides.push_back(own[i]);
}

// The sides of the lines that meet others at both ends. Lines to bend or to engrave along end in
// the midst of others, beside lines that run like them, or nowhere.
std::vector<Side> SidesOfOutlines(const Paths& lines) {
  std::vector<End> ends;  // two for each line
  std::vector<TRectDbl> boxes;
  for (const TZelkOnePath& line : lines) {
    for (const int end : {0, 1}) {
      ends.push_back(EndOf(line, end));
      const double reach = std::min(kGap, line.Length() / 5) / 2;
      const TNodeSimple place = ends.back().place, corner{reach, reach};
      boxes.push_back(MakeRect(place - corner, place + corner));
    }
  }
  const std::vector<std::vector<int>> joints = Neighbourhoods(boxes, kSameNode);
  std::vector<std::size_t> jointOf(ends.size());
  std::set<std::size_t> changed;
  for (std::size_t joint = 0; joint < joints.size(); ++joint) {
    for (const int end : joints[joint]) jointOf[end] = joint;
    changed.insert(joint);
  }

  std::vector<bool> stays(lines.size(), true);
  const auto isLeft = [&](int end) { return stays[end / 2]; };
  const auto goesOn = [&](const std::vector<int>& joint) {
    const auto one = std::ranges::find_if(joint, isLeft);
    return std::any_of(one, joint.end(), [&](int end) {
      return isLeft(end) && Dot(ends[*one].way, ends[end].way) < 0.999;
    });
  };
  while (!changed.empty()) {
    for (const std::size_t joint : std::exchange(changed, {})) {
      if (goesOn(joints[joint])) continue;
      for (const int end : joints[joint])
        if (isLeft(end)) changed.insert(jointOf[end ^ 1]);
      for (const int end : joints[joint]) stays[end / 2] = false;
    }
  }

  std::vector<Side> sides;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (!stays[i]) continue;
    AddSidesOf(lines[i], sides);
    for (const std::size_t end : {2 * i, 2 * i + 1}) {
      const Side gap{ends[end].place, ends[joints[jointOf[end]].front()].place};
      if (gap.from != gap.to) sides.push_back(gap);
    }
  }
  return sides;
}

// The outermost edges of what these sides would cover if they were as wide as a hair.
Paths EdgesAround(const std::vector<Side>& sides) {
  if (sides.empty()) return {};
  TRectDbl box = TRectDbl::Empty();
  for (const Side& side : sides) box.Grow(MakeRect(side.from, side.to));
  const Grid grid(box);
  Polygons strokes{{}, ClipperLib::pftNonZero};
  for (const Side& side : sides) {
    const TNodeSimple along = DirectionOf(side) * (kHair / 2), across = LeftOf(along);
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
  return outermost;
}

void RemoveLinesAt(const Paths& outlines, Paths& lines) {
  const Sides edges(outlines);
  const auto gap = [](const auto& a, const auto& b) { return GapBetween(a, b); };
  std::erase_if(lines, [&](const TZelkOnePath& line) {
    return Sides(line).LeastOfPairs(edges, kGap, gap, gap) < kGap;
  });
}

int LineColor(const TZelkOnePath& path) { return std::max(0, path.Color.Outline); }

TShapeColor ColorOf(const TZelkOnePath& outline, const Paths& lines) {
  const Sides edge(outline);
  const auto runsAlong = [&](const TZelkOnePath& line) {  // Folds only end at it.
    return RectsOverlap(line.BoundBox(), edge.Box()) &&
           edge.NearestPlace(line.PlaceAt(line.Length() / 2).position, kGap);
  };
  const auto line = std::ranges::find_if(lines, runsAlong);
  return line == lines.end() ? outline.Color : line->Color;
}

// Finds for each path the line colour of the plate in which it lies, if any.
std::vector<std::optional<int>> PlateColors(const Paths& paths, const Paths& outlines) {
  std::vector<const TZelkOnePath*> all;
  for (const Paths* some : {&outlines, &paths})
    for (const TZelkOnePath& path : *some) all.push_back(&path);
  std::vector<std::vector<std::size_t>> around = PathsAround(all);
  std::vector<std::optional<int>> colors(paths.size());
  for (std::size_t i = 0; i < paths.size(); ++i) {
    std::vector<std::size_t>& plates = around[outlines.size() + i];
    std::erase_if(plates, [&](std::size_t path) { return path >= outlines.size(); });
    const auto size = [&](std::size_t path) { return all[path]->Width() + all[path]->Height(); };
    if (plates.size() % 2 == 1) colors[i] = LineColor(*all[std::ranges::min(plates, {}, size)]);
  }
  return colors;
}

// The lines of a plate may run on beyond its corners. Those that lie in a plate are engraved there.
Paths FramesOf(const Paths& lines, const Paths& outlines) {
  const std::vector<std::optional<int>> plates = PlateColors(lines, outlines);
  std::vector<Side> sides;
  for (std::size_t i = 0; i < lines.size(); ++i)
    if (!plates[i]) AddSidesOf(lines[i], sides);
  Paths frames = EdgesAround(sides);
  std::erase_if(frames, [](const TZelkOnePath& frame) {  // Some lines enclose nothing.
    return std::abs(frame.Area()) < kHair * frame.Length();
  });
  return frames;
}

}  // namespace

std::vector<TZelkOnePath> WithOutlinesClosed(std::vector<TZelkOnePath> paths) {
  std::erase_if(paths, [](const TZelkOnePath& path) { return path.Segment.empty(); });
  const auto open = std::ranges::stable_partition(paths, &TZelkOnePath::Closed);
  Paths lines(open.begin(), open.end());
  std::ranges::move(BridgesBetween(lines, Sides(paths)), std::back_inserter(lines));
  paths.erase(open.begin(), open.end());
  // From outside to inside: what touches an outline that is known is no hole in it.
  RemoveLinesAt(paths, lines);
  Paths loops;
  while (!(loops = EdgesAround(SidesOfOutlines(lines))).empty()) {
    for (TZelkOnePath& loop : loops) loop.Color = ColorOf(loop, lines);
    RemoveLinesAt(loops, lines);
    const std::vector<std::optional<int>> plates = PlateColors(loops, paths);
    for (std::size_t i = 0; i < loops.size(); ++i) {  // Those in another colour are engraved.
      if (plates[i].value_or(LineColor(loops[i])) == LineColor(loops[i]))
        paths.push_back(std::move(loops[i]));
    }
  }
  std::ranges::move(FramesOf(lines, paths), std::back_inserter(paths));
  return paths;
}

}  // namespace cad
