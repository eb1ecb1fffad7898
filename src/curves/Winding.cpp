#include "curves/Winding.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>

#include "curves/Clipping.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/FlatPaths.h"
#include "curves/IndexedPath.h"
#include "curves/PolygonClipper.h"

namespace {

struct Loop {
  TRectDbl box;
  double area = 0;    // positive counter-clockwise
  TNodeSimple point;  // tells what the path lies in
  int winding = 0;    // of the other paths around it
  int depth = 0;      // how many they are
  int parent = -1;    // the smallest one around it that turns the other way

  int Turn() const { return area > 0 ? 1 : -1; }
  bool IsHole() const { return parent >= 0 && winding + Turn() == 0; }
};

double AreaOf(const CurvePath& path) {
  double area = 0;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    area += AreaSweptBy(SegmentOf(path, i), path.nodes[0].position);
  }
  return area;
}

TNodeSimple PointInside(const CurvePath& path, double area, const TRectDbl& box) {
  constexpr double kDepth = 1e-4;  // in sizes of the path
  int longest = 0;
  double most = -1;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    const double length = Distance(segment.start, segment.end);
    if (length > most) longest = i;
    most = std::max(most, length);
  }
  if (most < 0) return path.nodes[0].position;
  const Bezier segment = SegmentOf(path, longest);
  const double depth = kDepth * std::max(box.Width(), box.Height()) * (area > 0 ? 1 : -1);
  return PointOf(segment, 0.5) + LeftOf(DirectionOf(segment, 0.5)) * depth;
}

class Windings {
 public:
  // Only with `mayTouch` is a hole known that touches its outline where it begins. Whether any path
  // lies in another one is known as soon as one does.
  Windings(const CurveData& curve, std::int64_t& work, bool mayTouch = false, bool seeksOne = false)
      : paths_(curve.paths), work_(work), mayTouch_(mayTouch), seeksOne_(seeksOne) {
    loops_.reserve(paths_.size());
    for (const CurvePath& path : paths_) {
      const TRectDbl box = BoxOf(path);
      const double area = AreaOf(path);
      loops_.push_back(
          {box, area, mayTouch ? PointInside(path, area, box) : path.nodes[0].position});
    }
    NestAll();
  }

  // Tells whether filling by winding gives another area than filling even-odd.
  bool Matter() {
    const auto isTwiceInside = [](const Loop& loop) {
      const int winding = loop.winding + loop.Turn();
      return winding != 0 && winding % 2 == 0;
    };
    if (std::any_of(loops_.begin(), loops_.end(), isTwiceInside)) return work_ > 0;
    return Cross();
  }

  bool AreNested() const {
    return std::ranges::any_of(loops_, [](const Loop& loop) { return loop.depth > 0; });
  }

  // Tells whether paths cross that turn the same way.
  bool Cross() {
    return std::ranges::any_of(near_, [&](const Pair& pair) {
      if (!pair.areBeside) return false;
      const CurvePath &a = paths_[pair.a], &b = paths_[pair.b];
      work_ -= static_cast<std::int64_t>(a.nodes.size() * b.nodes.size());
      return work_ > 0 && CrossingsOf(a, b).size() > 1;
    });
  }

  // Tells of each path whether it is a hole when the curve is filled even-odd.
  std::vector<bool> Holes() const {
    std::vector<bool> holes;
    for (const Loop& loop : loops_) holes.push_back(loop.depth % 2 == 1);
    return holes;
  }

  // Holes stay with the path that they are cut out of.
  std::vector<CurveData> Curves() const {
    std::vector<CurveData> curves;
    std::vector<std::size_t> curveOf(paths_.size());
    for (std::size_t i = 0; i < paths_.size(); ++i) {
      if (loops_[i].IsHole()) continue;
      curveOf[i] = curves.size();
      curves.push_back({{paths_[i]}});
    }
    for (std::size_t i = 0; i < paths_.size(); ++i) {
      if (!loops_[i].IsHole()) continue;
      const auto parent = static_cast<std::size_t>(loops_[i].parent);
      curves[curveOf[parent]].paths.push_back(paths_[i]);
    }
    return curves;
  }

  // Tells whether a path crosses or touches another one. An outline and a hole with nothing else
  // near it run twice round nothing, wherever they lie, so they don't count.
  bool Meet() {
    std::vector<int> neighbours(paths_.size());
    for (const Pair& pair : near_) {
      ++neighbours[pair.a];
      ++neighbours[pair.b];
    }
    bool meet = false;
    for (const auto& [a, b, areBeside] : near_) {
      const bool areAlone = std::min(neighbours[a], neighbours[b]) == 1;
      if (areAlone && loops_[a].Turn() != loops_[b].Turn()) continue;
      meet = Meet(Indexed(a), Indexed(b)) || meet;
    }
    return meet;
  }

 private:
  struct Pair {  // of closed paths whose boxes overlap
    int a, b;
    bool areBeside;  // neither lies in the other one, and they turn the same way
  };

  const IndexedPath& Indexed(int path) {
    index_.resize(paths_.size());
    if (!index_[path]) index_[path].emplace(paths_[path]);
    return *index_[path];
  }

  bool Meet(const IndexedPath& path, const IndexedPath& other) {
    constexpr int kLook = 10, kCrossing = 100;
    constexpr double kNode = 0.001;  // mm
    bool meet = false;
    for (const int segment : path.SegmentsNear(other.Box())) {
      const Bezier edge = SegmentOf(path.Path(), segment);
      for (const int beside : other.SegmentsNear(HullOf(edge))) {
        if (work_ <= 0) return meet;
        const Bezier across = SegmentOf(other.Path(), beside);
        const std::vector<TNodeSimple> places = CrossingsOf(edge, across);
        work_ -= kLook;
        meet = meet || !places.empty();
        const auto isNode = [&](TNodeSimple place) {
          return std::ranges::any_of(std::array{edge.start, edge.end, across.start, across.end},
                                     [&](TNodeSimple end) { return Distance(place, end) < kNode; });
        };
        // The clipper has to resolve each of them, and takes ever longer for one more.
        if (!std::ranges::all_of(places, isNode)) work_ -= kCrossing + crossings_++ / 4;
      }
    }
    return meet;
  }

  // Finds out what lies in what.
  void NestAll() {
    std::vector<int> order;
    for (int i = 0; i < static_cast<int>(paths_.size()); ++i) {
      if (paths_[i].closed) order.push_back(i);
    }
    std::sort(order.begin(), order.end(),
              [&](int a, int b) { return loops_[a].box.Left < loops_[b].box.Left; });
    for (auto a = order.begin(); a != order.end(); ++a) {
      for (auto b = a + 1; b != order.end() && loops_[*b].box.Left < loops_[*a].box.Right; ++b) {
        if (--work_ <= 0) return;
        if (!RectsOverlap(loops_[*a].box, loops_[*b].box)) continue;
        work_ -= static_cast<std::int64_t>(paths_[*a].nodes.size() + paths_[*b].nodes.size());
        const bool nested = Nest(*a, *b) || Nest(*b, *a);
        if (nested && seeksOne_) return;
        near_.push_back({*a, *b, !nested && loops_[*a].Turn() == loops_[*b].Turn()});
      }
    }
  }

  bool Nest(int inner, int outer) {
    Loop& loop = loops_[inner];
    const Loop& around = loops_[outer];
    // A point just inside an outline may lie in a hole that touches it there.
    if (mayTouch_ && std::abs(loop.area) > std::abs(around.area)) return false;
    constexpr std::size_t kLong = 100;  // and may have many holes
    const VGPlace place = paths_[outer].nodes.size() > kLong
                              ? Indexed(outer).PlaceOf(loop.point, 0)
                              : PlaceOf(paths_[outer], loop.point, 0);
    if (place != VGPlace::Inside) return false;
    loop.winding += around.Turn();
    ++loop.depth;
    if (around.Turn() != loop.Turn() &&
        (loop.parent < 0 || std::abs(around.area) < std::abs(loops_[loop.parent].area))) {
      loop.parent = outer;
    }
    return true;
  }

  const std::vector<CurvePath>& paths_;
  std::vector<std::optional<IndexedPath>> index_;  // of those that are asked much
  std::vector<Loop> loops_;
  std::vector<Pair> near_;
  std::int64_t& work_;
  std::int64_t crossings_ = 0;  // between nodes
  const bool mayTouch_, seeksOne_;
};

std::vector<TNodeSimple> RoughPolygon(const CurvePath& path) {
  constexpr int kChords = 4;  // for a cubic
  std::vector<TNodeSimple> points;
  points.reserve(kChords * path.nodes.size());
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    for (int step = 0; step < (segment.line ? 1 : kChords); ++step) {
      points.push_back(PointOf(segment, static_cast<double>(step) / kChords));
    }
  }
  return points;
}

// Neighbouring edges that all run the same way, such as to the right and upwards. No two of them
// meet but neighbours.
struct Stretch {
  int first, end;
  TRectDbl box;
};

std::vector<Stretch> StretchesOf(const std::vector<TNodeSimple>& points) {
  constexpr int kLongest = 8;  // Longer ones have too large boxes.
  std::vector<Stretch> stretches;
  int way = 0;
  for (int i = 0; i < std::ssize(points); ++i) {
    const TNodeSimple start = points[i], end = points[i + 1 < std::ssize(points) ? i + 1 : 0];
    const int own = start == end ? 0 : 1 + (end.X < start.X) + 2 * (end.Y < start.Y);
    if (own == 0 || own != way || i - stretches.back().first == kLongest)
      stretches.push_back({i, i, MakeRect(start, start)});
    stretches.back().end = i + 1;
    stretches.back().box.Grow(end);
    way = own;
  }
  return stretches;
}

// Counts the pairs of edges, other than neighbours, that cross, until there are enough. Each pair
// looked at costs work.
int CrossingCount(const std::vector<TNodeSimple>& points, std::int64_t& work,
                  int enough = std::numeric_limits<int>::max()) {
  constexpr int kCrossingCost = 100;  // since the clipper will have to resolve it
  const int count = static_cast<int>(points.size());
  const auto end = [&](int edge) { return points[edge + 1 < count ? edge + 1 : 0]; };
  const auto boxOf = [&](int edge) { return MakeRect(points[edge], end(edge)); };
  int crossings = 0;
  const auto compare = [&](int i, int other) {
    if (other == i + 1 || other - i == count - 1) return;
    const bool cross =
        SegmentIntersection(points[i], end(i), points[other], end(other), 0).has_value();
    crossings += cross;
    work -= cross ? kCrossingCost : 1;
  };
  const std::vector<Stretch> stretches = StretchesOf(points);
  const auto compareAll = [&](const Stretch& stretch, const Stretch& later) {
    for (int i = stretch.first; i < stretch.end; ++i) {
      const TRectDbl box = boxOf(i);
      if (!RectsOverlap(box, later.box)) continue;
      for (int other = later.first; other < later.end; ++other)
        if (RectsOverlap(box, boxOf(other))) compare(i, other);
    }
  };
  std::vector<TRectDbl> boxes;
  boxes.reserve(stretches.size());
  for (const Stretch& stretch : stretches) boxes.push_back(stretch.box);
  constexpr std::size_t kFew = 30;  // not worth a tree
  const BoxTree tree = stretches.size() > kFew ? BoxTree(boxes) : BoxTree();
  for (std::size_t i = 0; i < stretches.size() && work > 0 && crossings < enough; ++i) {
    tree.Visit(boxes[i], 0, [&](std::size_t other) {
      if (other > i) compareAll(stretches[i], stretches[other]);
    });
    for (std::size_t other = i + 1; other < stretches.size() && stretches.size() <= kFew; ++other)
      if (RectsOverlap(boxes[i], boxes[other])) compareAll(stretches[i], stretches[other]);
  }
  return crossings;
}

// Drawn curves are full of tiny loops, which are not worth changing a curve for.
constexpr double kLeastShare = 0.002;  // of the area of a path

ClipperLib::Path RingOf(const CurvePath& path, const Grid& grid) {
  ClipperLib::Path ring;
  for (const TNodeSimple point : RoughPolygon(path)) ring.push_back(grid.At(point));
  return ring;
}

enum class Rounds { Once, Twice, BothWays };  // as in an eight

Rounds RoundsOf(const CurvePath& path, std::int64_t& work) {
  if (!path.closed || path.nodes.size() < 2) return Rounds::Once;
  const std::vector<TNodeSimple> points = RoughPolygon(path);
  if (points.size() < 4 || CrossingCount(points, work) == 0 || work <= 0) return Rounds::Once;
  const ClipperLib::Path ring = RingOf(path, Grid(BoxOf(path)));
  const auto areaBy = [&](ClipperLib::PolyFillType fill) {
    double area = 0;
    for (const ClipperLib::Path& part : Clipped(ClipperLib::ctUnion, {{ring}, fill}))
      area += ClipperLib::Area(part);
    return area;
  };
  const double least = areaBy(ClipperLib::pftNonZero) * (1 - kLeastShare);
  if (areaBy(ClipperLib::pftEvenOdd) < least) return Rounds::Twice;
  return std::abs(ClipperLib::Area(ring)) < least ? Rounds::BothWays : Rounds::Once;
}

// Tells whether the curves, each filled even-odd, show what all their paths fill by winding.
bool ShowWoundArea(std::span<const CurveData> curves) {
  std::vector<std::pair<double, TRectDbl>> outlines;  // by their area
  TRectDbl all = TRectDbl::Empty();
  for (const CurveData& curve : curves) {
    for (const CurvePath& path : curve.paths) {
      if (path.closed) outlines.emplace_back(std::abs(AreaOf(path)), BoxOf(path));
      all.Grow(BoxOf(path));
    }
  }
  std::ranges::sort(outlines, {}, &std::pair<double, TRectDbl>::first);
  const Grid grid(all);
  Polygons wound{{}, ClipperLib::pftNonZero}, shown{{}, ClipperLib::pftNonZero};
  for (const CurveData& curve : curves) {
    Polygons one;
    for (const CurvePath& path : curve.paths)
      if (path.closed) one.rings.push_back(RingOf(path, grid));
    std::ranges::move(Clipped(ClipperLib::ctUnion, one), std::back_inserter(shown.rings));
    std::ranges::move(one.rings, std::back_inserter(wound.rings));
  }
  const auto matters = [&](const ClipperLib::Path& ring) {
    constexpr double kSpeck = 1e-6;  // of the whole
    const double area = grid.AreaOf(ring);
    if (area < kSpeck * all.Width() * all.Height()) return false;
    TRectDbl box = TRectDbl::Empty();
    for (const ClipperLib::IntPoint place : ring) {
      const TNodeSimple point = grid.PointAt(place);
      box.Grow(MakeRect(point, point));
    }
    const auto around = std::ranges::find_if(outlines, [&](const auto& outline) {
      return outline.first >= area && RectsOverlap(outline.second, box);
    });
    return around == outlines.end() || area > kLeastShare * around->first;
  };
  return std::ranges::none_of(Clipped(ClipperLib::ctXor, wound, shown), matters);
}

}  // namespace

bool HasHolesOrCrossings(const CurveData& curve, std::int64_t& work) {
  std::optional<Windings> windings;
  if (curve.paths.size() > 1) windings.emplace(curve, work, /*mayTouch=*/true, /*seeksOne=*/true);
  if (windings && windings->AreNested()) return true;
  const auto crossesItself = [&](const CurvePath& path) {
    return path.nodes.size() > 3 && CrossingCount(RoughPolygon(path), work, 1) > 0;
  };
  return std::ranges::any_of(curve.paths, crossesItself) || (windings && windings->Cross()) ||
         work <= 0;
}

bool TurnAlike(const CurveData& curve) {
  const bool turnsLeft = AreaOf(curve.paths[0]) > 0;
  return std::ranges::all_of(curve.paths, [&](const CurvePath& path) {
    return path.closed && (AreaOf(path) > 0) == turnsLeft;
  });
}

std::vector<bool> HolesOf(const CurveData& curve, std::int64_t& work) {
  return Windings(curve, work, /*mayTouch=*/true).Holes();
}

void ReversePaths(CurveData& curve, const std::vector<bool>& holes, bool areHoles) {
  for (std::size_t i = 0; i < holes.size(); ++i)
    if (holes[i] == areHoles) ReversePath(curve, static_cast<int>(i));
}

CurveData AreaByWinding(const CurveData& curve) {
  std::vector<OwnedPath> closed;
  CurveData area;
  for (const CurvePath& path : curve.paths) {
    path.closed ? closed.push_back({&path}) : AppendPath(area, path);
  }
  for (Boundary& boundary : BoundariesOf(closed, Cover::NonZero))
    AppendPath(area, std::move(boundary.path));
  return area;
}

std::optional<CurveData> WithoutSelfOverlaps(const CurveData& curve, std::int64_t& work) {
  const auto overlaps = [&](const CurvePath& path) {
    return RoundsOf(path, work) == Rounds::Twice;
  };
  if (std::ranges::none_of(curve.paths, overlaps)) return std::nullopt;
  CurveData area = AreaByWinding(curve);
  if (area.paths.empty()) return std::nullopt;
  return area;
}

bool RunsThroughItsFill(const CurveData& curve, std::int64_t& work) {
  return Windings(curve, work).Meet() && !FillsWoundArea(curve, work);
}

bool FillsWoundArea(const CurveData& curve, std::int64_t work) {
  return work <= 0 || ShowWoundArea({&curve, 1});
}

std::vector<CurveData> FilledByWinding(CurveData curve, std::int64_t& work) {
  std::vector<CurveData> whole(1);
  CurveData& all = whole[0] = std::move(curve);
  bool arePlain = true;
  const auto runsTwice = [&](const CurvePath& path) {
    const Rounds rounds = RoundsOf(path, work);
    arePlain = arePlain && rounds == Rounds::Once;
    return rounds == Rounds::Twice;
  };
  if (std::ranges::none_of(all.paths, runsTwice)) {
    if (all.paths.size() < 2) return whole;
    Windings windings(all, work);
    const bool matter = windings.Matter();
    if (matter && arePlain && TurnAlike(all)) return windings.Curves();
    const bool meet = windings.Meet();
    if (matter) {
      std::vector<CurveData> apart = windings.Curves();
      if (work <= 0 || ShowWoundArea(apart)) return apart;
    }
    if (work <= 0 || (arePlain && !matter && !meet) || ShowWoundArea(whole)) return whole;
  }
  CurveData area = AreaByWinding(all);
  if (!area.paths.empty()) all = std::move(area);
  return whole;
}

// Green's integral over a cubic, written with its control points.
double AreaSweptBy(const Bezier& segment, TNodeSimple centre) {
  const TNodeSimple a = segment.start - centre, b = segment.control1 - centre;
  const TNodeSimple c = segment.control2 - centre, d = segment.end - centre;
  const double outer = Cross(a, b) + Cross(c, d), inner = Cross(a, c) + Cross(b, c) + Cross(b, d);
  return (6 * outer + 3 * inner + Cross(a, d)) / 20;
}
