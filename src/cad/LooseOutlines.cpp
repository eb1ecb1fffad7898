#include "cad/LooseOutlines.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "curves/FlatPaths.h"
#include "curves/PolygonClipper.h"
#include "model/Containment.h"
#include "model/Sides.h"

namespace cad {

namespace {

constexpr double kTouching = 0.2;   // mm
constexpr double kWidestGap = 1.1;  // mm; some draw gaps of 1 mm, or of 4 pixels

using Paths = std::vector<TZelkOnePath>;

TNodeSimple EndOf(const TZelkOnePath& line, int end) {
  return end == 0 ? line.Segment.front().StartNode : line.Segment.back().EndNode;
}

TNodeSimple WayFrom(const TZelkOnePath& line, int end) {  // into the line
  return Towards(line.PlaceAt(end * line.Length()).direction) * (end == 0 ? 1 : -1);
}

// Whether the gap between the two may be a bridge that holds a part in its sheet. It is in line
// with what it interrupts, unlike the mouth of a U.
bool IsBridge(const TZelkOnePath& before, const TZelkOnePath& after) {
  constexpr double kLongest = 12;  // mm
  const Side gap{EndOf(before, 1), EndOf(after, 0)};
  if (gap.from == gap.to) return true;
  if (Distance(gap.from, gap.to) > kLongest) return false;
  const TNodeSimple way = DirectionOf(gap);
  return std::max(-Dot(way, WayFrom(before, 1)), Dot(way, WayFrom(after, 0))) > 0.4;
}

// Joins the pieces of outlines with bridges. They follow each other.
Paths WithoutBridges(const Paths& pieces) {
  Paths paths;
  for (std::size_t first = 0, next = 1; first < pieces.size(); first = next++) {
    TZelkOnePath whole = pieces[first];
    double gaps = 0;
    const auto gapTo = [&](const TZelkOnePath& path) {
      return Distance(EndOf(whole, 1), EndOf(path, 0));
    };
    for (; next < pieces.size(); ++next) {
      const double gap = gapTo(pieces[next]);
      if (!IsBridge(whole, pieces[next]) || (IsBridge(whole, whole) && gap >= gapTo(whole))) break;
      gaps += gap;
      const TNodeSimple ends[] = {EndOf(whole, 1), EndOf(pieces[next], 0)};
      if (gap > 0) whole.AddSegment(PathThrough(ends).Segment[0]);
      for (const TZelkOneSegment& segment : pieces[next].Segment) whole.AddSegment(segment);
    }
    gaps += gapTo(whole);
    if (gaps > kWidestGap && 6 * gaps < whole.Length() && IsBridge(whole, whole)) {
      whole.ClosePath();
      paths.push_back(std::move(whole));
    } else {
      paths.insert(paths.end(), pieces.begin() + first, pieces.begin() + next);
    }
  }
  return paths;
}

// What lies near the end of a line: another line, or its own other end.
struct Joint {
  int line = 0;
  Side bridge = {};
  bool goesOn = true;  // Folds and engravings end in the midst of others, or nowhere.

  double Gap() const { return Distance(bridge.from, bridge.to); }
};

struct Line {
  explicit Line(const TZelkOnePath& path) : path(path), sides(path) {}

  bool LiesOn(const Sides& edge) const {  // Folds only end there, or run across.
    return edge.NearestPlace(path.PlaceAt(path.Length() / 2).position, kTouching).has_value();
  }
  bool Touches(const Sides& others) const {
    const auto gap = [](const auto& a, const auto& b) { return GapBetween(a, b); };
    return sides.LeastOfPairs(others, kTouching, gap, gap) < kTouching;
  }

  TZelkOnePath path;
  Sides sides;
  std::array<std::vector<Joint>, 2> joints = {};  // at both ends
};

using Lines = std::vector<Line>;
using LineSet = std::vector<bool>;  // by line

struct Pieces {
  std::vector<std::pair<Side, int>> sides;  // with the number of their line
  ScatteredBoxes boxes;
};

Pieces PiecesOf(const Lines& lines) {
  std::vector<std::pair<Side, int>> sides;
  std::vector<TRectDbl> boxes;
  for (int i = 0; i < std::ssize(lines); ++i) {
    for (int k = 0; k < lines[i].sides.Count(); ++k) {
      const Side& side = lines[i].sides[k];
      sides.emplace_back(side, i);
      boxes.push_back(MakeRect(side.from, side.to));
    }
  }
  return {std::move(sides), ScatteredBoxes(boxes)};
}

// An outline that is drawn twice doesn't go on where its copy runs back.
bool GoesOn(const TZelkOnePath& line, int end, const TZelkOnePath& other, const Side& side,
            double reach) {
  const TNodeSimple way = WayFrom(line, end);
  for (const int theirs : {0, 1}) {
    if (Distance(EndOf(line, end), EndOf(other, theirs)) < reach)
      return Dot(way, WayFrom(other, theirs)) < 0.9999;
  }
  return std::abs(Cross(way, DirectionOf(side))) < 0.01;
}

std::vector<Joint> JointsAt(int end, int line, const Lines& lines, const Pieces& pieces) {
  const TZelkOnePath& mine = lines[line].path;
  const TNodeSimple place = EndOf(mine, end);
  std::map<int, Joint> nearest;  // by line
  if (const Side own{place, EndOf(mine, 1 - end)};
      Distance(own.from, own.to) < std::min(kWidestGap, mine.Length() / 5))
    nearest[line] = {line, own};
  pieces.boxes.Visit(MakeRect(place, place), kWidestGap, [&](std::size_t near) {
    const auto& [side, other] = pieces.sides[near];
    if (other == line || side.from == side.to) return;
    const TZelkOnePath& theirs = lines[other].path;
    const double reach = std::min(kWidestGap, std::max(mine.Length(), theirs.Length()) / 5);
    const double part = NearestTo(place, side.from, side.to).fraction;
    const Joint joint{other, {place, Between(side.from, side.to, part)}};
    const auto known = nearest.find(other);
    if (joint.Gap() > reach || (known != nearest.end() && joint.Gap() >= known->second.Gap()))
      return;
    nearest[other] = joint;
    nearest[other].goesOn = GoesOn(mine, end, theirs, side, reach);
  });
  std::vector<Joint> joints;
  for (const auto& [other, joint] : nearest) joints.push_back(joint);
  return joints;
}

// Leaves out the lines that don't go on at both ends.
LineSet GoingOn(const Lines& lines, LineSet chosen) {
  const auto goesOn = [&](const std::vector<Joint>& end) {
    return std::ranges::any_of(
        end, [&](const Joint& joint) { return joint.goesOn && chosen[joint.line]; });
  };
  for (bool changed = true; std::exchange(changed, false);) {
    for (std::size_t i = 0; i < lines.size(); ++i) {
      if (!chosen[i] || std::ranges::all_of(lines[i].joints, goesOn)) continue;
      chosen[i] = false;
      changed = true;
    }
  }
  return chosen;
}

// The edges of what these sides would cover if they were as wide as a hair: counter-clockwise round
// all, and clockwise round the windows between them.
Paths EdgesOf(const std::vector<Side>& sides) {
  constexpr double kHalfWidth = 0.002;  // mm
  TRectDbl box = TRectDbl::Empty();
  for (const Side& side : sides) box.Grow(MakeRect(side.from, side.to));
  const Grid grid(box);
  Polygons strokes{{}, ClipperLib::pftNonZero};
  for (const Side& side : sides) {
    const TNodeSimple along = DirectionOf(side) * kHalfWidth, across = LeftOf(along);
    strokes.rings.push_back({grid.At(side.from - along - across), grid.At(side.to + along - across),
                             grid.At(side.to + along + across),
                             grid.At(side.from - along + across)});
  }
  Paths edges;
  for (const ClipperLib::Path& ring : Clipped(ClipperLib::ctUnion, strokes)) {
    TNodeSimpleArr nodes{grid.PointAt(ring.back())};
    for (const ClipperLib::IntPoint& place : ring) nodes.push_back(grid.PointAt(place));
    edges.push_back(PathThrough(nodes));
  }
  return edges;
}

std::vector<const TZelkOnePath*> AddressesOf(const Paths& paths) {
  std::vector<const TZelkOnePath*> pointers;
  for (const TZelkOnePath& path : paths) pointers.push_back(&path);
  return pointers;
}

struct Outline {
  TZelkOnePath edge;
  TZelkOnePath window;  // one of those within
};

// That of the longest line that lies on it.
TShapeColor ColorOf(const TZelkOnePath& edge, const Lines& lines, const LineSet& chosen) {
  const Sides sides(edge);
  const TZelkOnePath* longest = &edge;
  double length = 0;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const TZelkOnePath& line = lines[i].path;
    if (!chosen[i] || !RectsOverlap(line.BoundBox(), sides.Box()) || line.Length() <= length ||
        !lines[i].LiesOn(sides))
      continue;
    longest = &line;
    length = line.Length();
  }
  return longest->Color;
}

// What can't be reached from outside between the chosen lines.
std::vector<Outline> OutlinesOf(const Lines& lines, const LineSet& chosen) {
  std::vector<Side> sides;
  double widestGap = 0;
  const auto add = [&](const Side& side) {
    if (side.from != side.to) sides.push_back(side);
  };
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (!chosen[i]) continue;
    for (int k = 0; k < lines[i].sides.Count(); ++k) add(lines[i].sides[k]);
    for (const auto& joints : lines[i].joints) {
      double enough = kNothing;  // No gap is closed beyond the nearest line that goes on.
      for (const Joint& joint : joints)
        if (joint.goesOn && chosen[joint.line]) enough = std::min(enough, joint.Gap() + kSamePlace);
      for (const Joint& joint : joints) {
        if (!chosen[joint.line] || joint.Gap() > enough) continue;
        add(joint.bridge);
        widestGap = std::max(widestGap, joint.Gap());
      }
    }
  }
  if (sides.empty()) return {};
  const Paths edges = EdgesOf(sides);
  const auto around = PathsAround(AddressesOf(edges));
  std::map<std::size_t, Outline> outlines;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    // The gaps of hatching are as wide as the windows between its lines.
    const bool isWide = 2 * edges[i].Area() > widestGap * edges[i].Length();
    if (isWide && around[i].size() == 1)
      outlines.try_emplace(around[i][0], edges[around[i][0]], edges[i]);
  }
  std::vector<Outline> found;
  for (auto& [edge, outline] : outlines) {
    outline.edge.Color = ColorOf(outline.edge, lines, chosen);
    found.push_back(std::move(outline));
  }
  return found;
}

int CutColor(const TZelkOnePath& path) { return std::max(0, path.Color.Outline); }

// Where an outline lies in a plate, it is a hole, unless it touches the edge, as folds do, or is
// engraved in another colour.
enum class Standing { kOutside, kInPlate, kOnFolds };
Standing StandingOf(const Outline& outline, const Paths& closed,
                    std::vector<IndexedOutline>& indexed) {
  const TZelkOnePath* innermost = nullptr;
  int around = 0;
  bool touches = false;
  for (std::size_t i = 0; i < closed.size(); ++i) {
    const TZelkOnePath& path = closed[i];
    if (!RectsOverlap(path.BoundBox(), outline.window.BoundBox(), kTouching)) continue;
    bool inside = false;
    for (const TZelkOneSegment& side : outline.window.Segment) {
      for (const double part : {0.0, 0.5}) {
        const InsideProbe probe =
            indexed[i].Probed(Between(side.StartNode, side.EndNode, part), kTouching);
        inside |= probe.Inside();
        touches |= probe.OnPath();
      }
    }
    if (!inside) continue;
    ++around;
    if (!innermost || path.Width() + path.Height() < innermost->Width() + innermost->Height())
      innermost = &path;
  }
  if (around % 2 == 0) return Standing::kOutside;
  return touches || CutColor(*innermost) != CutColor(outline.edge) ? Standing::kOnFolds
                                                                   : Standing::kInPlate;
}

LineSet InPlates(const Lines& lines, const Paths& outlines) {
  std::vector<const TZelkOnePath*> paths = AddressesOf(outlines);
  for (const Line& line : lines) paths.push_back(&line.path);
  const auto around = PathsAround(paths);
  LineSet inside;
  for (std::size_t i = outlines.size(); i < around.size(); ++i)
    inside.push_back(around[i].size() % 2 == 1);
  return inside;
}

}  // namespace

std::vector<TZelkOnePath> WithOutlinesClosed(std::vector<TZelkOnePath> paths) {
  std::erase_if(paths, [](const TZelkOnePath& path) { return path.Segment.empty(); });
  const auto open = std::ranges::stable_partition(paths, &TZelkOnePath::Closed);
  const Paths joined = WithoutBridges({open.begin(), open.end()});
  Lines lines(joined.begin(), joined.end());
  paths.erase(open.begin(), open.end());
  if (lines.empty()) return paths;
  const Pieces pieces = PiecesOf(lines);
  for (int i = 0; i < std::ssize(lines); ++i)
    for (const int end : {0, 1}) lines[i].joints[end] = JointsAt(end, i, lines, pieces);

  LineSet rest(lines.size(), true);
  const auto keepClearOf = [&](const Paths& outlines) {
    const Sides sides(outlines);
    for (std::size_t i = 0; i < lines.size(); ++i) rest[i] = rest[i] && !lines[i].Touches(sides);
  };
  // Takes the outermost outlines, and leaves the lines that lie clear of them. Returns whether
  // there were any.
  const auto take = [&](const LineSet& chosen, Standing deepest) {
    std::vector<IndexedOutline> indexed(paths.begin(), paths.end());
    Paths edges, folds;
    for (const Outline& outline : OutlinesOf(lines, chosen))
      (StandingOf(outline, paths, indexed) <= deepest ? edges : folds).push_back(outline.edge);
    const auto before = std::ranges::count(rest, true);
    keepClearOf(edges);
    const Sides folded(folds);
    for (std::size_t i = 0; i < lines.size(); ++i)
      rest[i] = rest[i] && !(chosen[i] && lines[i].LiesOn(folded));
    std::ranges::move(edges, std::back_inserter(paths));
    return std::ranges::count(rest, true) < before;
  };
  while (take(GoingOn(lines, rest), Standing::kInPlate)) {
  }
  // The lines of a plate may also run on beyond its corners.
  keepClearOf(paths);
  const std::vector<bool> engraved = InPlates(lines, paths);
  for (std::size_t i = 0; i < lines.size(); ++i) rest[i] = rest[i] && !engraved[i];
  take(rest, Standing::kOutside);
  return paths;
}

}  // namespace cad
