#include "output/plot/JobCurves.h"

#include <cmath>
#include <cstdlib>
#include <map>

namespace output {

namespace {

void Flatten(std::span<const TCMXPoint> nodes, const FlatRule& rule, Polyline& points) {
  if (nodes.empty()) return;
  points.push_back(nodes[0]);
  for (; nodes.size() > 3; nodes = nodes.subspan(3)) {
    const bool straight = nodes[1] == nodes[0] && nodes[2] == nodes[3];
    if (!straight) {
      SubdivideCubic(nodes[0], nodes[1], nodes[2], nodes[3], rule,
                     [&](TCMXPoint point) { points.push_back(point); });
    }
    points.push_back(nodes[3]);
  }
}

double LengthOf(const Polyline& points) {
  double length = 0;
  for (std::size_t i = 1; i < points.size(); ++i) {
    length += MillimetresBetween(points[i - 1], points[i]);
  }
  return length;
}

// The line runs through the origin and `way`. When these are one point, the distance is from that.
double DistanceFromLine(TNodeSimple point, TNodeSimple way) {
  const double length = Distance({}, way);
  return length > 0 ? std::abs(Cross(way, point)) / length : Distance({}, point);
}

// Lines through the origin that surely pass near all points so far, by their slope against an axis
// near which the points lie. It spares a long run the test of all its points at every step.
class Sleeve {
 public:
  Sleeve(TNodeSimple axis, double reach)
      : axis_(axis == TNodeSimple{} ? TNodeSimple{1, 0} : axis * (1 / Distance({}, axis))),
        reach_(reach * kSafely) {}

  void Add(TNodeSimple point) {
    const double along = Dot(axis_, point), across = Cross(axis_, point);
    if (along == 0) return;
    const double one = (across - reach_) / along, other = (across + reach_) / along;
    least_ = std::max(least_, std::min(one, other));
    most_ = std::min(most_, std::max(one, other));
  }
  bool Holds(TNodeSimple way) const {
    const double slope = Cross(axis_, way) / Dot(axis_, way);
    return least_ < slope && slope < most_;
  }

 private:
  static constexpr double kSafely = 0.999999;  // leaves what rounding decides to the full test
  TNodeSimple axis_;
  double reach_;
  double least_ = -HUGE_VAL, most_ = HUGE_VAL;
};

// The last point of the straight run that begins at `first`. The last point but one ends every run.
std::size_t EndOfRun(const Polyline& points, std::size_t first, double reach) {
  const auto arm = [&](std::size_t i) {
    return Millimetres(TCMXPoint{points[i].X - points[first].X, points[i].Y - points[first].Y});
  };
  const auto allNear = [&](std::size_t last, TNodeSimple way) {
    for (std::size_t i = first + 1; i <= last; ++i) {
      if (DistanceFromLine(arm(i), way) > reach) return false;
    }
    return true;
  };
  const TNodeSimple axis = arm(first + 1);
  Sleeve sleeve(axis, reach);
  std::size_t last = first + 1;
  for (; last + 2 < points.size(); ++last) {
    const TNodeSimple next = arm(last + 1);
    if (DistanceFromLine(next, axis) > reach) break;
    sleeve.Add(arm(last));
    if (!sleeve.Holds(next) && !allNear(last, next)) break;
  }
  return last;
}

constexpr JobUnits kNear = 1000;  // points of duplicates lie less than this apart

bool AreNear(TNodeSimple p, TNodeSimple q) { return SquaredDistance(p, q) <= kNear * kNear - 1; }

bool EndsAtStart(const Polyline& points) {
  return points.size() > 2 && AreNear(InJobUnits(points.front()), InJobUnits(points.back()));
}

// The course of a closed curve. Its places are shares of the way round, counted from its start.
class Ring {
 public:
  explicit Ring(const Polyline& points) : ways_{0} {
    for (const TCMXPoint point : points) points_.push_back(InJobUnits(point));
    for (std::size_t i = 1; i < points_.size(); ++i)
      ways_.push_back(ways_.back() + Distance(points_[i - 1], points_[i]));
  }

  // Wherever the other one starts, and whichever way round it runs.
  bool Repeats(const Ring& other) const {
    for (std::size_t i = 1; i < other.points_.size(); ++i) {
      const TNodeSimple from = other.points_[i - 1], to = other.points_[i];
      const auto [squaredDistance, fraction] = NearestTo(points_[0], from, to);
      if (squaredDistance > kNear * kNear) continue;
      const double start = std::lerp(other.ways_[i - 1], other.ways_[i], fraction) / other.Length();
      for (const int turn : {1, -1}) {
        if (LiesOn(other, start, turn) && other.LiesOn(*this, -turn * start, turn)) return true;
      }
    }
    return false;
  }

 private:
  double Length() const { return ways_.back(); }

  TNodeSimple At(double share) const {
    const double way = (share - std::floor(share)) * Length();
    const auto next = std::upper_bound(ways_.begin() + 1, ways_.end() - 1, way) - ways_.begin();
    const double length = ways_[next] - ways_[next - 1];
    const double part = length > 0 ? (way - ways_[next - 1]) / length : 0;
    return points_[next - 1] + (points_[next] - points_[next - 1]) * part;
  }

  bool LiesOn(const Ring& other, double start, int turn) const {
    for (std::size_t i = 0; i < points_.size(); ++i) {
      if (!AreNear(points_[i], other.At(start + turn * ways_[i] / Length()))) return false;
    }
    return true;
  }

  TNodeSimpleArr points_;     // in job units
  std::vector<double> ways_;  // to each of them
};

// A curve as it is shown, where equal ones have equally many points, and its true course: a large
// disc is shown some tenths of a millimetre too small.
struct Traced {
  const TCMXOneRecord* shown;
  TCMXOneRecord course;
};

Traced Trace(const TCMXOneRecord& record) {
  constexpr double kSquare = 0.005 * 0.005;
  Traced curve{&record, {.Node = record.Node}};
  FlattenJobCurves({&curve.course, 1}, 4, kSquare);
  return curve;
}

bool AreDuplicates(const Traced& a, const Traced& b) {
  const TCMXRect &one = a.course.PointRect, &other = b.course.PointRect;
  const JobUnits sides = std::abs(one.Left - other.Left) + std::abs(one.Right - other.Right) +
                         std::abs(one.Bottom - other.Bottom) + std::abs(one.Top - other.Top);
  if (sides >= 4 * (kNear - 1)) return false;
  if (std::ranges::equal(a.shown->Point, b.shown->Point, AreNear, InJobUnits, InJobUnits))
    return true;
  // In a tiny letter, the outline of a counter lies as near to that of the letter. Discs that
  // differ in their nodes differ by up to a thousandth of their size.
  const JobUnits larger =
      std::abs(one.Width() - other.Width()) + std::abs(one.Height() - other.Height());
  return larger < kNear / 5 + (one.Width() + one.Height()) / 1000 && EndsAtStart(a.course.Point) &&
         EndsAtStart(b.course.Point) && Ring(a.course.Point).Repeats(Ring(b.course.Point));
}

// Curves by the square of a grid in which their boxes have a corner.
using Cell = std::pair<JobUnits, JobUnits>;
using Corners = std::multimap<Cell, Traced>;

Cell CellOf(const Traced& curve) {
  const TCMXRect& box = curve.course.PointRect;
  return {box.Left / kNear, box.Bottom / kNear};
}

bool HasDuplicate(const Traced& curve, const Corners& others) {
  const auto [x, y] = CellOf(curve);
  for (const JobUnits column : {x - 1, x, x + 1}) {
    const Cell last{column, y + 1};
    for (auto other = others.lower_bound({column, y - 1});
         other != others.end() && other->first <= last; ++other) {
      if (AreDuplicates(curve, other->second)) return true;
    }
  }
  return false;
}

}  // namespace

void FlattenJobCurves(std::span<TCMXOneRecord> records, int depth, double tolerance,
                      bool withLength) {
  const FlatRule rule{.depth = depth,
                      .tolerance = tolerance,
                      .evenTolerance = tolerance * kMillimetre * kMillimetre};
  Polyline points;
  for (TCMXOneRecord& record : records) {
    points.clear();
    Flatten(record.Node, rule, points);
    record.Point = points;
    record.Length = withLength ? LengthOf(points) : 0;
  }
  UpdatePointRects(records);
}

void UpdatePointRects(std::span<TCMXOneRecord> records) {
  for (TCMXOneRecord& record : records) {
    TCMXRect box;
    for (const TCMXPoint point : record.Point) box.Grow(point);
    record.PointRect = box;
  }
}

void SimplifyJobCurve(Polyline& points, double tolerance) {
  if (points.size() < 3) return;
  const double reach = tolerance / 2;
  Polyline kept{points[0]};
  for (std::size_t first = 0; first + 2 < points.size();) {
    const std::size_t last = EndOfRun(points, first, reach);
    const TNodeSimple from = Millimetres(points[first]), to = Millimetres(points[last]);
    for (std::size_t i = first + 1; i < last; ++i) {  // a tip beyond the ends of the run stays
      const double off = std::sqrt(NearestTo(Millimetres(points[i]), from, to).squaredDistance);
      if (off >= reach) kept.push_back(points[i]);
    }
    kept.push_back(points[last]);
    first = last;
  }
  kept.push_back(points.back());
  points = std::move(kept);
}

bool MarkDuplicateRecords(TCMXRecords& records, bool check) {
  Corners later;
  bool found = false;
  for (auto record = records.rbegin(); record != records.rend(); ++record) {
    record->SbpIsDuplicate = false;
    if (!check || record->Point.empty()) continue;
    Traced curve = Trace(*record);
    record->SbpIsDuplicate = HasDuplicate(curve, later);
    found = found || record->SbpIsDuplicate;
    const Cell cell = CellOf(curve);
    later.emplace(cell, std::move(curve));
  }
  return found;
}

TCMXColorOrder GroupJobByColor(const TCMXRecords& records) {
  TCMXColorOrder groups;
  std::map<int, std::size_t> groupOfColor;
  for (int i = 0; i < std::ssize(records); ++i) {
    const int color = records[i].Color();
    const auto [found, isNew] = groupOfColor.try_emplace(color, groups.size());
    if (isNew) groups.push_back({.Color = color});
    groups[found->second].Shape.push_back(i);
    groups[found->second].Rect.Grow(records[i].PointRect);
  }
  return groups;
}

bool PrepareForDisplay(PlotJob& job, bool showDuplicates) {
  constexpr int kDepth = 4;  // without a tolerance, equal curves get equally many points
  FlattenJobCurves(job.PlotRecords, kDepth, 0);
  job.PlotColorOrder = GroupJobByColor(job.PlotRecords);
  return MarkDuplicateRecords(job.PlotRecords, showDuplicates);
}

}  // namespace output
