// Where the lines that run beside two segments at the distance of the radius cross, there lies the
// centre of the arc. Both segments are cut back to the points beside it.
#include "cad/corners/Fillet.h"

#include <algorithm>
#include <optional>

#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "cad/Common.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "model/Containment.h"

namespace cad {

namespace {

// A segment with its two offset lines.
struct TSegToSmooth {
  Bezier Orig, Left, Right;
  double Length = 0;   // of the control polygon, before any fillet cut it
  int PointCount = 2;  // into which the offset lines are flattened
};

// A handle may lie on its node. Then the next control point gives the direction there.
TNodeSimple GuideOf(TNodeSimple node, TNodeSimple handle, TNodeSimple otherHandle,
                    TNodeSimple otherNode) {
  if (Distance(node, handle) > kSameNode) return handle;
  return Distance(node, otherHandle) > kSameNode ? otherHandle : otherNode;
}
double StartAngle(const Bezier& curve) {
  return DirectionAngle(curve.start,
                        GuideOf(curve.start, curve.control1, curve.control2, curve.end));
}
double EndAngle(const Bezier& curve) {
  return DirectionAngle(GuideOf(curve.end, curve.control2, curve.control1, curve.start), curve.end);
}

// The lines run through `a` and `b` in the given directions. Only parallel ones have no crossing.
std::optional<TNodeSimple> IntersectLines(TNodeSimple a, TNodeSimple wayA, TNodeSimple b,
                                          TNodeSimple wayB) {
  constexpr double kLeastSine = 1e-12;
  const double cross = Cross(wayA, wayB);
  if (cross * cross <= kLeastSine * kLeastSine * Dot(wayA, wayA) * Dot(wayB, wayB))
    return std::nullopt;
  return a + wayA * (Cross(b - a, wayB) / cross);
}

// Moves each leg of the control polygon to its left by the distance.
Bezier OffsetOf(const Bezier& curve, double distance) {
  constexpr double kLeastBend = Radians(5);
  const auto aside = [&](double angle) { return Towards(angle + Radians(90)) * distance; };
  const double start = StartAngle(curve), end = EndAngle(curve);
  Bezier offset{curve.start + aside(start), curve.control1 + aside(start),
                curve.control2 + aside(end), curve.end + aside(end)};
  if (curve.line || Distance(curve.control1, curve.control2) <= kSameNode) return offset;
  const double middle = DirectionAngle(curve.control1, curve.control2);
  const auto meetMiddleLeg = [&](TNodeSimple& control, double angle) {
    if (std::abs(AngleTurn(angle, middle)) <= kLeastBend) return;
    control =
        IntersectLines(control, Towards(angle), curve.control1 + aside(middle), Towards(middle))
            .value_or(control);
  };
  meetMiddleLeg(offset.control1, start);
  meetMiddleLeg(offset.control2, end);
  return offset;
}

int PointCountOf(const TSegToSmooth& segment, double radius) {
  constexpr double kMostPoints = 33;
  if (segment.Orig.line) return 2;
  return static_cast<int>(std::clamp(segment.Length / radius, 2.0, kMostPoints));
}

TSegToSmooth ComputeOffsets(const Bezier& curve, double radius) {
  TSegToSmooth segment{curve, OffsetOf(curve, radius), OffsetOf(curve, -radius),
                       ControlPolygonLength(curve)};
  segment.PointCount = PointCountOf(segment, radius);
  return segment;
}

// The part of the length goes by the parameter. Beside a node with its handle on it, a curve is
// much shorter than that.
double EatenLength(const TSegToSmooth& segment, double from, double to) {
  const Bezier& curve = segment.Orig;
  const bool slow = from == 0 ? Distance(curve.start, curve.control1) <= kSameNode
                              : Distance(curve.control2, curve.end) <= kSameNode;
  return slow ? ControlPolygonLength(PartOf(curve, from, to)) : segment.Length * (to - from);
}

void TrimSegment(TSegToSmooth& segment, double from, double to) {
  for (Bezier* curve : {&segment.Orig, &segment.Left, &segment.Right})
    *curve = PartOf(*curve, from, to);
}

TNodeSimpleArr FlattenSegment(const TSegToSmooth& segment, bool leftSide) {
  TNodeSimpleArr points;
  for (int i = 0; i < segment.PointCount; ++i) {
    const double parameter = i / (segment.PointCount - 1.0);
    points.push_back(PointOf(leftSide ? segment.Left : segment.Right, parameter));
  }
  return points;
}

// The parameter of a point on one piece of a polyline, or nothing when the point lies beyond it.
std::optional<double> ParameterOn(const TNodeSimpleArr& line, int piece, TNodeSimple point) {
  constexpr double kMargin = 0.01;       // mm
  constexpr double kLeastPart = 0.0001;  // of a piece, which stays on either side of the cut
  const TNodeSimple start = line[piece], end = line[piece + 1];
  if (!PointInRect(point, Widened(MakeRect(start, end), kMargin))) return std::nullopt;
  const double part = Distance(start, point) / Distance(start, end);
  return (piece + std::clamp(part, kLeastPart, 1 - kLeastPart)) / (std::ssize(line) - 1.0);
}

struct Crossing {
  TNodeSimple centre;
  double before = 0, after = 0;  // parameters on the two segments
};

// Finds the crossing that lies nearest to the corner.
std::optional<Crossing> IntersectOffsetPolylines(const TSegToSmooth& before,
                                                 const TSegToSmooth& after, bool leftSide) {
  const TNodeSimpleArr p = FlattenSegment(before, leftSide), q = FlattenSegment(after, leftSide);
  for (int i = before.PointCount - 2; i >= 0; --i) {
    for (int j = 0; j + 1 < after.PointCount; ++j) {
      const auto centre = IntersectLines(p[i], p[i + 1] - p[i], q[j], q[j + 1] - q[j]);
      const auto onBefore = centre ? ParameterOn(p, i, *centre) : std::nullopt;
      const auto onAfter = onBefore ? ParameterOn(q, j, *centre) : std::nullopt;
      if (onAfter) return Crossing{*centre, *onBefore, *onAfter};
    }
  }
  return std::nullopt;
}

// The arc's handles go on in the directions of the two segments, so it is tangent to both. They are
// never longer than the chord: where the tangents are almost parallel, their crossing is arbitrary.
Bezier ArcBetween(const Bezier& before, const Bezier& after) {
  const TNodeSimple a = before.end, b = after.start;
  const TNodeSimple arriving = DirectionOf(before, 1), leaving = DirectionOf(after, 0);
  const double halfAngleSine = Distance({}, arriving + leaving) / 2;
  const auto corner = IntersectLines(a, arriving, b, leaving);
  const double span = corner ? 2 * Distance(b, *corner) * halfAngleSine : Distance(a, b);
  const double handle = std::min(span / (1 + 2 * halfAngleSine), Distance(a, b));
  return {a, a + arriving * handle, b - leaving * handle, b};
}

// Walks along one path. The corner in question lies between the last of the passed segments and
// the next of those ahead.
class PathRounder {
 public:
  PathRounder(const CurvePath& path, const TZelkOnePath& flat, const FilletSettings& settings)
      : path_(path), outline_(flat), hole_(flat.Type_ < 0), settings_(settings) {
    for (int i = 0; i < path.SegmentCount(); ++i)
      ahead_.push_back(ComputeOffsets(SegmentOf(path, i), settings.radius));
    if (path.closed) MoveSeam();
    for (const TSegToSmooth& segment : ahead_) length_ += segment.Length;
  }

  void AppendTo(CurveData& curve) {
    while (next_ < ahead_.size()) {
      if (!passed_.empty() && IsCorner()) FilletCorner();
      passed_.push_back(ahead_[next_++]);
    }
    if (path_.closed && passed_.front().Orig.line && passed_.back().Orig.line) {
      passed_.back().Orig.end = passed_.front().Orig.end;  // A straight side needs no seam.
      passed_.erase(passed_.begin());
    }
    const int index = AddSubPath(curve, passed_.front().Orig.start);
    for (const TSegToSmooth& segment : passed_) {
      const Bezier& part = segment.Orig;
      part.line ? AppendLine(curve, index, part.end)
                : AppendCurve(curve, index, part.end, part.control1, part.control2);
    }
    SetClosed(curve, index, path_.closed);
  }

 private:
  // The two segments on which an arc is to end, and how much of the path it eats on either side.
  struct Stretch {
    std::size_t before, after;  // indexes into the passed segments and into those ahead
    Crossing crossing;
    double eatenBefore, eatenAfter;
  };

  // A closed path is made to start in the middle of its longest segment, where no corner is.
  void MoveSeam() {
    std::ranges::rotate(ahead_, std::ranges::max_element(ahead_, {}, &TSegToSmooth::Length));
    ahead_.push_back(ahead_.front());
    TrimSegment(ahead_.front(), 0.5, 1);
    TrimSegment(ahead_.back(), 0, 0.5);
    for (TSegToSmooth* half : {&ahead_.front(), &ahead_.back()})
      half->Length = ControlPolygonLength(half->Orig);
  }

  // The plain difference of the directions decides, so a slight turn across the direction 0 counts
  // as a corner too. Rounding errors at a smooth node must not.
  bool IsCorner() const {
    constexpr double kLeastThreshold = 0.26, kSmooth = 0.001;  // radians
    const double threshold =
        std::max(Radians(std::abs(180.0 - settings_.threshAngle)), kLeastThreshold);
    const double arriving = EndAngle(passed_.back().Orig), leaving = StartAngle(ahead_[next_].Orig);
    return std::abs(arriving - leaving) > threshold &&
           std::abs(AngleTurn(arriving, leaving)) > kSmooth;
  }

  std::optional<Stretch> FindStretch(double reach) const {
    const bool left = StartAngle(ahead_[next_].Orig) > EndAngle(passed_.back().Orig);
    double eatenBefore = 0;
    for (std::size_t i = passed_.size(); i-- > 0 && eatenBefore <= reach;) {
      double eatenAfter = 0;
      for (std::size_t k = next_; k < ahead_.size() && eatenAfter <= reach; ++k) {
        auto crossing = IntersectOffsetPolylines(passed_[i], ahead_[k], left);
        if (!crossing) crossing = IntersectOffsetPolylines(passed_[i], ahead_[k], !left);
        if (crossing) {
          return Stretch{i, k, *crossing,
                         eatenBefore + EatenLength(passed_[i], crossing->before, 1),
                         eatenAfter + EatenLength(ahead_[k], 0, crossing->after)};
        }
        if (!settings_.force) return std::nullopt;
        eatenAfter += ahead_[k].Length;
      }
      eatenBefore += passed_[i].Length;
    }
    return std::nullopt;
  }

  bool MethodAccepts(const Stretch& stretch) {
    using enum FilletMethod;
    const FilletMethod method = settings_.method;
    if (method == kAll) return true;
    const bool inner = method == kInsideOfPath || method == kInside;
    const bool swapped = hole_ && (method == kInside || method == kOutside);
    const auto isWanted = [&](bool inside) {
      return (path_.closed && inside) == (inner == swapped);
    };
    const TNodeSimple centre = stretch.crossing.centre;
    if (!isWanted(outline_.Contains(centre))) return false;
    if (!outline_.Probed(centre, kFitting).OnPath()) return true;
    // In material as wide as the radius, the centre lies on the opposite edge, or a hair beside it.
    // Then the middle of the arc must lie on the wanted side, too.
    const TNodeSimple chord =
        Between(PointOf(passed_[stretch.before].Orig, stretch.crossing.before),
                PointOf(ahead_[stretch.after].Orig, stretch.crossing.after), 0.5);
    const double part = settings_.radius / Distance(centre, chord);
    return isWanted(outline_.Contains(Between(centre, chord, part)));
  }

  void FilletCorner() {
    const double reach = std::min(settings_.radius * settings_.factor, length_ / 2);
    const std::optional<Stretch> stretch = FindStretch(reach);
    if (!stretch || std::max(stretch->eatenBefore, stretch->eatenAfter) > reach) return;
    if (!MethodAccepts(*stretch)) return;
    for (; passed_.size() > stretch->before + 1; passed_.pop_back())
      length_ -= passed_.back().Length;
    for (; next_ < stretch->after; ++next_) length_ -= ahead_[next_].Length;

    TSegToSmooth &before = passed_.back(), &after = ahead_[next_];
    TrimSegment(before, 0, stretch->crossing.before);
    TrimSegment(after, stretch->crossing.after, 1);
    before.Orig.line = after.Orig.line = false;
    passed_.push_back(ComputeOffsets(ArcBetween(before.Orig, after.Orig), settings_.radius));
    length_ += passed_.back().Length;
  }

  const CurvePath& path_;
  IndexedOutline outline_;
  const bool hole_;
  const FilletSettings& settings_;
  std::vector<TSegToSmooth> passed_, ahead_;
  std::size_t next_ = 0;
  double length_ = 0;
};

}  // namespace

CurveData FilletShape(const CurveData& curve, const FilletSettings& settings) {
  if (settings.radius <= 0) return curve;
  TZelkOneCurve flat = ModelOf(curve);
  if (settings.method != FilletMethod::kAll) {
    // The centre of a small arc must lie on the same side of the flattening as of the curve.
    constexpr int kFineDepth = 9;
    flat.ApproximateCurve(kFineDepth);
  }
  CurveData rounded;
  for (std::size_t i = 0; i < curve.paths.size(); ++i)
    PathRounder(curve.paths[i], flat.Path[i], settings).AppendTo(rounded);
  return rounded;
}

void FilletSelection(const FilletSettings& settings) {
  if (!RequireSelection() || !RequireNoGroups({texts::kUngroupAndConvert}) || !RequireCurves())
    return;
  const DocumentJob job;
  for (const IVGShape& shape : ActiveDocument().Selection())
    shape.SetCurve(IVGCurve::Create(FilletShape(shape.Curve().View(), settings)));
}

}  // namespace cad
