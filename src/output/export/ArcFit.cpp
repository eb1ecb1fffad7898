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
constexpr double kAlmostZero = 1e-10;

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

// What an arc must continue: a point on the normal at its start, and the way in which an arc about
// that point turns.
struct Lead {
  TNodeSimple onNormal;
  int direction = 0;
  bool binds = false;  // After a line the arc is free.
};

// The circle from `start` to `end` whose centre lies on the normal.
Circle TangentCircle(TNodeSimple start, TNodeSimple end, const Lead& lead, int direction) {
  const double aside = SignedDistanceToLine(start, lead.onNormal, end);
  const double chord = Distance(start, end);
  const double cosine = std::sqrt(std::max(1 - aside * aside / (chord * chord), 0.0));
  const double radius = chord / std::max(2 * cosine, kAlmostZero);
  const double angle =
      DirectionAngle(start, lead.onNormal) + (direction == lead.direction ? 0 : pi);
  return {start + Towards(angle) * radius, radius, direction};
}

// The circle that leaves `start` like the given one, and reaches `end`.
Circle CircleReaching(const Circle& circle, TNodeSimple start, TNodeSimple end) {
  const double half = Distance(start, end) / 2;
  const double aside = SignedDistanceToLine(start, circle.centre, end);
  const double along = 4 * half * half - aside * aside;  // squared, along the normal
  const double radius =
      std::sqrt(half * half + aside * aside * half * half / (along == 0 ? kAlmostZero : along));
  return {start + (circle.centre - start) * (radius / circle.radius), radius, circle.direction};
}

// Whether the circle passes the inner points and the middles of all chords.
bool Follows(const Circle& circle, std::span<const TNodeSimple> points, double tolerance) {
  for (std::size_t i = 0; i + 1 < points.size(); ++i) {
    if (i > 0 && !circle.Passes(points[i], tolerance)) return false;
    if (!circle.Passes(Midpoint(points[i], points[i + 1]), tolerance)) return false;
  }
  return true;
}

// The circle of an arc over the first three points, if they allow one.
std::optional<Circle> FirstCircle(std::span<const TNodeSimple> points, const Lead& lead,
                                  double tolerance) {
  if (points.size() < 3) return std::nullopt;
  const auto free = CircleThrough3Points(points[0], points[1], points[2], tolerance);
  if (!free || !lead.binds) return free;
  const Circle tangent = TangentCircle(points[0], points[2], lead, free->direction);
  return tangent.Passes(points[1], tolerance) ? std::optional(tangent) : std::nullopt;
}

TOneArcLine ArcOf(TNodeSimple start, TNodeSimple end, TNodeSimple centre) {
  const double sweep = AngleTurn(DirectionAngle(centre, start), DirectionAngle(centre, end));
  return {start, end, std::tan(sweep / 4), centre, sweep};
}

void FitRun(const TPline& run, const ExportSettings& settings, TArcLines& elements) {
  const double tolerance = settings.DxfFitTolerance();
  const double left = run.StartAngle + pi / 2;
  std::span<const TNodeSimple> rest = run.Node;
  Lead lead{rest[0] + Towards(left), 1, true};
  while (rest.size() > 1) {
    auto circle = settings.DxfLinesOnly ? std::nullopt : FirstCircle(rest, lead, tolerance);
    if (!circle) {
      elements.push_back({rest[0], rest[1]});
      lead.binds = false;
      rest = rest.subspan(1);
      continue;
    }
    std::size_t last = 2;
    for (; last + 1 < rest.size(); ++last) {
      const Circle longer = CircleReaching(*circle, rest[0], rest[last + 1]);
      if (!Follows(longer, rest.first(last + 2), tolerance)) break;
      circle = longer;
    }
    elements.push_back(ArcOf(rest[0], rest[last], circle->centre));
    lead = {circle->centre, circle->direction, true};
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
