#include "output/gcode/Compensation.h"

#include <map>
#include <mutex>
#include <utility>

#include "curves/Contours.h"
#include "curves/ModelData.h"
#include "model/Containment.h"
#include "model/Sides.h"
#include "output/gcode/Program.h"
#include "output/gcode/Slots.h"

namespace output {

namespace {

// Flattenings and contours stray a little. Parts that lie exactly one cutter apart must still pass.
constexpr double kSlack = 0.04;  // mm
constexpr int kFineDepth = 8;

bool AreNearerThan(double distance, const Sides& a, const Sides& b) {
  const auto gap = [](const auto& one, const auto& other) { return GapBetween(one, other); };
  return distance > 0 && a.LeastOfPairs(b, distance, gap, gap) < distance;
}

// One drawn path and what the cutter makes of it.
struct Cut {
  const TZelkOnePath* drawn = nullptr;  // Outer contours run clockwise, holes the other way.
  int shape = 0;
  std::size_t crowd = 0;  // the first of the cuts with which it is made, or else itself
  std::vector<TZelkOnePath> toolPaths = {};  // The first cut of a crowd holds those of all.
  std::vector<std::size_t> harmed = {};      // other crowds, into whose lines the cutter would go
  bool hole = false;
  bool bad = false;
};
using Crowd = std::vector<std::size_t>;  // cuts that harm each other, directly or through others

// The closed paths of the drawing, numbered like their cuts.
class DrawnLines {
 public:
  explicit DrawnLines(const std::vector<Cut>& cuts)
      : cuts_(cuts), tree_(BoxesOf(cuts)), sides_(cuts.size()), made_(cuts.size()) {}

  bool Enclose(TNodeSimple point) const {
    bool odd = false;
    tree_.Visit(MakeRect(point, point), 0,
                [&](std::size_t i) { odd ^= cuts_[i].drawn->IsPointInsidePath(point); });
    return odd;
  }

  std::vector<std::size_t> HarmedBy(const Cut& cut, double radius) const {
    std::vector<std::size_t> harmed;
    if (!cut.drawn->Closed()) return harmed;
    for (const TZelkOnePath& path : cut.toolPaths) {
      std::optional<Sides> centre;
      tree_.Visit(path.BoundBox(), radius, [&](std::size_t other) {
        if (cuts_[other].crowd == cut.crowd) return;
        if (!centre) centre.emplace(path);
        if (AreNearerThan(radius - kSlack, *centre, SidesOf(other)))
          harmed.push_back(cuts_[other].crowd);
      });
    }
    return harmed;
  }

 private:
  static std::vector<TRectDbl> BoxesOf(const std::vector<Cut>& cuts) {
    std::vector<TRectDbl> boxes;
    for (const Cut& cut : cuts)
      boxes.push_back(cut.drawn->Closed() ? cut.drawn->BoundBox() : TRectDbl::Empty());
    return boxes;
  }

  // Most lines of a sheet have no cutter near them but their own, and are never asked for.
  const Sides& SidesOf(std::size_t i) const {
    std::call_once(made_[i], [&] { sides_[i] = Sides(*cuts_[i].drawn); });
    return sides_[i];
  }

  const std::vector<Cut>& cuts_;
  ScatteredBoxes tree_;
  mutable std::vector<Sides> sides_;
  mutable std::vector<std::once_flag> made_;
};

bool RunsAlong(const TZelkOnePath& path, const TZelkOnePath& other) {
  constexpr int kProbes = 61;  // A prime keeps out of step with the symmetry of a shape.
  for (int i = 0; i < kProbes; ++i) {
    if (other.DistanceToPoint(path.PlaceAt(path.Length() * i / kProbes).position) > kSlack)
      return false;
  }
  return true;
}

// A closed path that was drawn twice would turn the holes in it into parts, so the later one goes.
// Where a part fills the opening of another one exactly, both their lines go: on neither side of
// them lies the edge of what is drawn. Returns those that went.
BadPaths RemoveDuplicates(TZelkShapes& shapes) {
  struct Line {
    TZelkOnePath* path;
    const TZelkOneShape* shape;
    bool gone = false;
  };
  std::vector<Line> lines;
  std::vector<TRectDbl> corners;  // Copies are looked for among paths whose boxes share one.
  for (TZelkOneShape& shape : shapes.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) {
      if (!path.Closed()) continue;
      lines.push_back({&path, &shape});
      const TNodeSimple corner{path.BoundBox().Left, path.BoundBox().Bottom};
      corners.push_back(MakeRect(corner, corner));
    }
  }
  const ScatteredBoxes tree(corners);
  BadPaths gone;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    Line& first = lines[i];
    if (first.gone) continue;
    tree.Visit(corners[i], kSlack, [&](std::size_t other) {
      Line& later = lines[other];
      if (other <= i || later.gone) return;
      if (!RunsAlong(*later.path, *first.path) || !RunsAlong(*first.path, *later.path)) return;
      later.gone = true;
      first.gone |= later.shape != first.shape && later.path->Type_ != first.path->Type_;
    });
    gone.fillOpening |= first.gone;
  }
  for (const Line& line : lines) {
    if (!line.gone) continue;
    *line.path = {};
    ++gone.count;
  }
  for (TZelkOneShape& shape : shapes.Shape)
    std::erase_if(shape.Curve.Path, [](const TZelkOnePath& path) { return path.Segment.empty(); });
  return gone;
}

// Whether the cutter leaves something standing inside its way.
bool LeavesCore(const TZelkOnePath& way, double radius) {
  // No area is larger than its outline's length times the radius of the largest disc in it.
  if (std::abs(way.Area()) >= (radius + kSlack) * way.Length()) return true;
  return std::ranges::any_of(
      ContoursOf(DataOf(way), VGSide::Inside, radius + kSlack, VGCorner::Round),
      [](const CurveData& contour) { return !contour.paths.empty(); });
}

void CompensateAlone(Cut& cut, const TOneJob& job, double radius) {
  const bool directed = job.PassDirection != CutDirection::kAsDrawn;
  if (!cut.drawn->Closed()) {
    if (directed) cut.toolPaths = {*cut.drawn};
    cut.bad = true;
    return;
  }
  const bool outwards = (job.ContourMethod == CutSide::kOutside) != cut.hole;
  const VGSide side = outwards ? VGSide::Outside : VGSide::Inside;
  for (const CurveData& contour : ContoursOf(DataOf(*cut.drawn), side, radius, VGCorner::Round)) {
    for (const CurvePath& path : contour.paths) cut.toolPaths.push_back(ModelOf(path));
  }
  cut.bad = cut.toolPaths.empty();
  for (TZelkOnePath& path : cut.toolPaths) {
    path.ApproximatePath(kFineDepth);
    if (directed && (path.Area() > 0) == cut.hole) path.ReverseDirection();
    if (job.BridgeCount > 0 && !LeavesCore(path, radius)) path.Tag = kWithoutBridges;
  }
}

// Joins the crowds that harm each other, and returns those that have grown.
std::vector<Crowd> JoinCrowds(std::vector<Cut>& cuts) {
  const auto firstOf = [&](std::size_t i) {
    while (cuts[i].crowd != i) i = cuts[i].crowd = cuts[cuts[i].crowd].crowd;
    return i;
  };
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    for (const std::size_t other : cuts[i].harmed) {
      const std::size_t mine = firstOf(i), theirs = firstOf(other);
      cuts[std::max(mine, theirs)].crowd = std::min(mine, theirs);
    }
  }
  std::map<std::size_t, Crowd> grown;
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    cuts[i].crowd = firstOf(i);
    if (!std::exchange(cuts[i].harmed, {}).empty()) grown.try_emplace(cuts[i].crowd);
  }
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    if (grown.contains(cuts[i].crowd)) grown[cuts[i].crowd].push_back(i);
  }
  std::vector<Crowd> crowds;
  for (auto& [first, crowd] : grown) crowds.push_back(std::move(crowd));
  return crowds;
}

// The cutter follows those edges of a band along all lines of the crowd that lie on its side. The
// contour of their joint area would not do: lines that run together are missing from that area.
void CompensateTogether(std::vector<Cut>& cuts, const Crowd& crowd, const DrawnLines& drawn,
                        CutSide side, double radius) {
  CurveData lines;
  for (const std::size_t i : crowd) {
    for (CurvePath& path : DataOf(*cuts[i].drawn).paths) lines.paths.push_back(std::move(path));
    cuts[i].toolPaths.clear();
    cuts[i].bad = true;
  }
  for (const CurvePath& edge : StrokeArea(lines, 2 * radius, VGCap::Round, VGJoin::Round).paths) {
    if (drawn.Enclose(edge.nodes.front().position) != (side == CutSide::kInside)) continue;
    TZelkOnePath& path = cuts[crowd.front()].toolPaths.emplace_back(ModelOf(edge));
    if (side == CutSide::kOutside) path.ReverseDirection();  // The band lies to an edge's left.
    path.ApproximatePath(kFineDepth);
  }
}

void AddSlots(std::vector<Cut>& cuts, const Crowd& crowd, const DrawnLines& drawn, CutSide side,
              double radius) {
  Cut& first = cuts[crowd.front()];
  if (!first.drawn->Closed()) return;
  std::vector<const TZelkOnePath*> lines;
  for (const std::size_t i : crowd) lines.push_back(cuts[i].drawn);
  const auto isWaste = [&](TNodeSimple point) {
    return drawn.Enclose(point) == (side == CutSide::kInside);
  };
  std::vector<TZelkOnePath> slots = SlotsBetween(lines, first.toolPaths, radius, isWaste);
  if (crowd.size() > 1) {
    std::ranges::move(slots, std::back_inserter(first.toolPaths));
    return;
  }
  for (TZelkOnePath& slot : slots) {
    slot.Tag = kWithoutBridges;
    first.toolPaths.push_back(std::move(slot));
  }
  first.bad = first.toolPaths.empty();
}

// The way round a crowd is a new one and may harm further lines, which then join the crowd.
bool KeepOffOtherLines(std::vector<Cut>& cuts, const DrawnLines& drawn, CutSide side, double radius,
                       Progress& progress, BarStretch stretch) {
  const auto findHarm = [&](std::size_t i) { cuts[i].harmed = drawn.HarmedBy(cuts[i], radius); };
  if (!ForAll(std::ssize(cuts), findHarm, progress, {stretch.from, stretch.At(0.3)})) return false;
  for (BarStretch round{stretch.At(0.3), stretch.to};; round.from = round.to) {
    const std::vector<Crowd> crowds = JoinCrowds(cuts);
    if (crowds.empty()) return true;
    const auto together = [&](int i) {
      CompensateTogether(cuts, crowds[i], drawn, side, radius);
      findHarm(crowds[i].front());
    };
    if (!ForAll(std::ssize(crowds), together, progress, round)) return false;
  }
}

std::vector<Cut> CutsOf(const TZelkShapes& shapes) {
  std::vector<Cut> cuts;
  std::vector<const TZelkOnePath*> drawn;
  for (int i = 0; i < shapes.ShapeCount(); ++i) {
    for (const TZelkOnePath& path : shapes.Shape[i].Curve.Path) {
      cuts.push_back({&path, i, cuts.size()});
      drawn.push_back(&path);
    }
  }
  // The direction would not tell the side of an eight, whose two areas cancel each other.
  const std::vector<int> depth = NestingDepth(drawn);
  for (std::size_t i = 0; i < cuts.size(); ++i) cuts[i].hole = depth[i] % 2 == 1;
  return cuts;
}

// Puts the ways of the cutter in the place of the drawn lines. Nothing may be cut in a part that is
// already loose. So the way round a crowd has the turn of its last line, and inner ways of the same
// lines come first.
void ReplaceByWays(TZelkShapes& shapes, std::vector<Cut>& cuts, const std::vector<Crowd>& crowds,
                   CutDirection direction) {
  std::vector<TZelkOneShape> result(shapes.Shape.size());
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    if (crowds[cuts[i].crowd].back() != i) continue;
    std::vector<TZelkOnePath>& ways = cuts[cuts[i].crowd].toolPaths;
    std::ranges::stable_sort(ways, {},
                             [](const TZelkOnePath& way) { return std::abs(way.Area()); });
    for (TZelkOnePath& way : ways) {
      if (direction == CutDirection::kCounterclockwise && way.Closed()) way.ReverseDirection();
      result[cuts[i].shape].AddPath(std::move(way));
    }
  }
  std::erase_if(result, [](const TZelkOneShape& shape) { return !shape.Curve.HasPath(); });
  shapes.Shape = std::move(result);
}

}  // namespace

BadPaths CompensateToolRadius(TZelkShapes& shapes, const TOneJob& job, double radius,
                              Progress& progress, BarStretch stretch) {
  BadPaths bad = RemoveDuplicates(shapes);
  shapes.FixDirections(true);
  std::vector<Cut> cuts = CutsOf(shapes);
  const auto alone = [&](int i) {
    cuts[i].drawn->ApproximatePath(kFineDepth);
    CompensateAlone(cuts[i], job, radius);
  };
  const double middle = stretch.At(0.6), late = stretch.At(0.9);
  if (!ForAll(std::ssize(cuts), alone, progress, {stretch.from, middle})) return bad;
  const DrawnLines lines(cuts);
  const CutSide side = job.ContourMethod;
  if (!KeepOffOtherLines(cuts, lines, side, radius, progress, {middle, late})) return bad;
  std::vector<Crowd> crowds(cuts.size());
  for (std::size_t i = 0; i < cuts.size(); ++i) crowds[cuts[i].crowd].push_back(i);
  const auto addSlots = [&](int i) {
    if (!crowds[i].empty()) AddSlots(cuts, crowds[i], lines, side, radius);
  };
  if (!ForAll(std::ssize(cuts), addSlots, progress, {late, stretch.to})) return bad;

  bad.count += static_cast<int>(std::ranges::count(cuts, true, &Cut::bad));
  ReplaceByWays(shapes, cuts, crowds, job.PassDirection);
  return bad;
}

}  // namespace output
