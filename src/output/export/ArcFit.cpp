#include "output/export/ArcFit.h"

#include <numbers>
#include <optional>
#include <span>

#include "base/Parallel.h"
#include "model/Flatten.h"

namespace output {

namespace {

using std::numbers::pi;

constexpr BarStretch kFlattening{0.4, 0.6}, kFitting{0.6, 0.9};

TPline RunOf(const TSegment& segment, double tolerance) {
  constexpr int kDeepest = 17;
  TPline run{{segment.p1}, DirectionAngle(segment.p1, segment.p2)};
  if (segment.curved) {
    SubdivideCubic(segment.p1, segment.p2, segment.p3, segment.p4,
                   {.depth = kDeepest, .tolerance = tolerance * tolerance},
                   [&](TNodeSimple point) { run.Node.push_back(point); });
  }
  run.Node.push_back(segment.p4);
  return run;
}

// Arcs may swing out beyond the points, so a margin keeps them from negative coordinates.
void MoveToLeftBottom(TData& model, const ExportSettings& settings) {
  constexpr double kMargin = 0.1;
  const double margin =
      settings.InUnit(std::max(settings.DxfLineTolerance, settings.DxfArcTolerance)) + kMargin;
  TRectDbl box = TRectDbl::Empty();
  for (const TShape& shape : model.Shape) {
    for (const TSubPath& path : shape.Sbp) {
      for (const TPline& run : path.Pline) {
        for (const TNodeSimple point : run.Node) box.Grow(point);
      }
    }
  }
  const TNodeSimple origin{box.Left - margin, box.Bottom - margin};
  for (TShape& shape : model.Shape) {
    for (TSubPath& path : shape.Sbp) {
      for (TPline& run : path.Pline) {
        for (TNodeSimple& point : run.Node) point = point - origin;
      }
      for (TSegment& segment : path.Seg) {
        for (TNodeSimple* point : {&segment.p1, &segment.p2, &segment.p3, &segment.p4})
          *point = *point - origin;
      }
    }
  }
}

struct Circle {
  TNodeSimple centre;
  double radius = 0;
  int direction = 0;  // 1 when the points turn to the left, -1 to the right

  // This is false too when the circle could not be computed and holds a NaN.
  bool Passes(TNodeSimple point, double tolerance) const {
    return std::abs(Distance(point, centre) - radius) <= tolerance;
  }
  // Whether the way round the centre from one point to the other is less than half a turn.
  bool TurnsOn(TNodeSimple from, TNodeSimple to) const {
    return Cross(from - centre, to - centre) * direction > 0;
  }
  // The unit vector to the left of the way round the circle.
  TNodeSimple LeftAt(TNodeSimple point) const { return (centre - point) * (direction / radius); }
};

// Where the perpendicular bisectors of two chords from `shared` meet. Neither chord is vertical.
std::optional<Circle> CircleBySlopes(TNodeSimple first, TNodeSimple shared, TNodeSimple third) {
  const double m1 = (shared.Y - first.Y) / (shared.X - first.X);
  const double m2 = (third.Y - shared.Y) / (third.X - shared.X);
  if (m1 == 0 || m1 == m2) return std::nullopt;
  const double x =
      (m1 * m2 * (first.Y - third.Y) + m2 * (first.X + shared.X) - m1 * (shared.X + third.X)) /
      (2 * (m2 - m1));
  const double y = -(x - (first.X + shared.X) / 2) / m1 + (first.Y + shared.Y) / 2;
  return Circle{{x, y}, Distance(first, {x, y})};
}

// There is no circle when the points lie in line, or when it strays too far from their chords.
std::optional<Circle> CircleThrough3Points(TNodeSimple a, TNodeSimple b, TNodeSimple c,
                                           double tolerance) {
  if (DirectionAngle(a, b) == DirectionAngle(b, c)) return std::nullopt;
  if (a.X == b.X && a.X == c.X) return std::nullopt;
  std::optional<Circle> circle = a.X == b.X   ? CircleBySlopes(a, c, b)
                                 : a.X == c.X ? CircleBySlopes(a, b, c)
                                              : CircleBySlopes(b, a, c);
  if (!circle || !circle->Passes(Midpoint(a, b), tolerance) ||
      !circle->Passes(Midpoint(b, c), tolerance)) {
    return std::nullopt;
  }
  const double toTheRight = SignedDistanceToLine(a, c, b);
  circle->direction = (toTheRight > 0) - (toTheRight < 0);
  return circle;
}

// The circle from `start` to `end` whose centre lies on the line through `start` along `left`.
Circle CircleReaching(TNodeSimple start, TNodeSimple left, TNodeSimple end, int direction) {
  const TNodeSimple chord = end - start, inwards = left * direction;
  const double radius = Dot(chord, chord) / (2 * Dot(chord, inwards));
  return {start + inwards * radius, radius, direction};
}

// Whether the arc from the first point to the last follows them all: they advance round its centre,
// though not all the way, and it passes them and the middles of their chords.
bool Follows(const Circle& circle, std::span<const TNodeSimple> points, double tolerance) {
  constexpr double kFarthestCentre = 1e9;  // From farther away no reader finds the arc again.
  // The radius is negative when the last point lies on the other side.
  if (!(circle.radius > 0 && circle.radius < kFarthestCentre)) return false;
  bool pastHalf = false;
  for (std::size_t i = 1; i < points.size(); ++i) {
    if (!circle.TurnsOn(points[i - 1], points[i])) return false;
    if (!circle.Passes(Midpoint(points[i - 1], points[i]), tolerance)) return false;
    if (!circle.Passes(points[i], tolerance)) return false;
    const bool returning = circle.TurnsOn(points[i], points[0]);
    if (pastHalf && !returning) return false;
    pastHalf = returning;
  }
  return true;
}

// What an arc must continue, as the unit vector to the left of the way on which its start is
// reached.
struct Lead {
  TNodeSimple left;
  bool binds = false;  // After a line the arc is free.
};

// The circle of an arc over the first three points, if they allow one.
std::optional<Circle> FirstCircle(std::span<const TNodeSimple> points, const Lead& lead,
                                  double tolerance) {
  if (points.size() < 3) return std::nullopt;
  auto circle = CircleThrough3Points(points[0], points[1], points[2], tolerance);
  if (circle && lead.binds)
    circle = CircleReaching(points[0], lead.left, points[2], circle->direction);
  return circle && Follows(*circle, points.first(3), tolerance) ? circle : std::nullopt;
}

// The sweep is twice the angle from the tangent at the start to the chord.
TOneArcLine ArcOf(TNodeSimple start, TNodeSimple end, const Circle& circle) {
  const TNodeSimple left = circle.LeftAt(start), chord = end - start;
  const double sweep = 2 * std::atan2(Dot(left, chord), Cross(chord, left));
  return {start, end, std::tan(sweep / 4), circle.centre, sweep};
}

void FitRun(const TPline& run, const ExportSettings& settings, TArcLines& elements) {
  const double tolerance = settings.DxfFitTolerance();
  std::span<const TNodeSimple> rest = run.Node;
  Lead lead{Towards(run.StartAngle + pi / 2), true};
  while (rest.size() > 1) {
    auto circle = settings.DxfLinesOnly ? std::nullopt : FirstCircle(rest, lead, tolerance);
    if (!circle) {
      elements.push_back({rest[0], rest[1]});
      lead.binds = false;
      rest = rest.subspan(1);
      continue;
    }
    const TNodeSimple left = circle->LeftAt(rest[0]);
    std::size_t last = 2;
    for (; last + 1 < rest.size(); ++last) {
      const Circle longer = CircleReaching(rest[0], left, rest[last + 1], circle->direction);
      if (!Follows(longer, rest.first(last + 2), tolerance)) break;
      circle = longer;
    }
    elements.push_back(ArcOf(rest[0], rest[last], *circle));
    lead = {circle->LeftAt(rest[last]), true};
    rest = rest.subspan(last);
  }
}

}  // namespace

bool FlattenDxfCurves(TData& model, const ExportSettings& settings, Progress& progress) {
  const auto flatten = [&](int shape) {
    for (TSubPath& path : model.Shape[shape].Sbp) {
      path.Pline.clear();
      for (const TSegment& segment : path.Seg)
        path.Pline.push_back(RunOf(segment, settings.DxfFitTolerance()));
    }
  };
  if (!ForAll(std::ssize(model.Shape), flatten, progress, kFlattening)) return false;
  if (settings.DxfOrigin == ExportOrigin::kLeftBottom) MoveToLeftBottom(model, settings);
  return true;
}

bool FitDxfArcs(TData& model, const ExportSettings& settings, Progress& progress) {
  const auto fit = [&](int shape) {
    for (TSubPath& path : model.Shape[shape].Sbp) {
      path.ArcLine.clear();
      for (const TPline& run : path.Pline) FitRun(run, settings, path.ArcLine);
    }
  };
  return ForAll(std::ssize(model.Shape), fit, progress, kFitting);
}

}  // namespace output
