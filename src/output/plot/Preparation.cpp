#include "output/plot/Preparation.h"

#include <cmath>
#include <numbers>

namespace output {

namespace {

using std::numbers::pi;

bool IsClosed(const Polyline& points) {
  return points.size() > 1 && points.front() == points.back();
}

// The point that lies `part` of `whole` along the way from one point to the other.
TCMXPoint PointAlong(TCMXPoint from, TCMXPoint to, double part, double whole) {
  const TNodeSimple start = InJobUnits(from), way = InJobUnits(to) - start;
  return {Trunc(start.X + way.X * part / whole), Trunc(start.Y + way.Y * part / whole)};
}

// Lets a closed polyline start at the first of its points that has the least cost(index).
void StartAtLeast(Polyline& points, auto cost) {
  std::size_t best = 0;
  double least = cost(0);
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const double here = cost(i);
    if (here >= least) continue;
    least = here;
    best = i;
  }
  std::rotate(points.begin(), points.begin() + best, points.end() - 1);
  points.back() = points.front();
}

// A cut that starts and ends on a straight stretch closes more cleanly than one in a corner.
void StartInsideFirstSegment(Polyline& points) {
  constexpr double kFarthest = 5 * kMillimetre;
  const double length = Distance(InJobUnits(points[0]), InJobUnits(points[1]));
  if (length <= kMillimetre) return;
  const double whole = length + 1;
  points[0] = PointAlong(points[0], points[1], std::min(whole / 2, kFarthest), whole);
  points.push_back(points[0]);
}

// A drag knife that is put down pointing the right way need not swivel in the material.
void StartByAngle(PlotRun& run) {
  const TParameters& parameters = run.PlotParameters;
  double knife = parameters.RotateAxis ? 0 : pi / 2;
  for (TCMXOneRecord& record : run.PlotOrder) {
    Polyline& points = record.Point;
    if (IsClosed(points)) {
      StartAtLeast(points, [&](std::size_t i) {
        return std::abs(AngleTurn(knife, SegmentAngle(points[i], points[i + 1])));
      });
      StartInsideFirstSegment(points);
    }
    if (parameters.ChangeFirstPointAngleCombo != FirstAngle::kAuto) {
      knife = parameters.ChangeFirstPointAngleCombo == FirstAngle::k0 ? 0 : pi / 2;
    } else if (points.size() > 1) {
      knife = SegmentAngle(points[points.size() - 2], points.back());
    }
  }
}

void StartByDistance(PlotRun& run) {
  TNodeSimple knife;
  for (TCMXOneRecord& record : run.PlotOrder) {
    Polyline& points = record.Point;
    if (IsClosed(points)) {
      StartAtLeast(points,
                   [&](std::size_t i) { return SquaredDistance(knife, InJobUnits(points[i])); });
    }
    if (!points.empty()) knife = InJobUnits(points.back());
  }
}

// Goes over the beginning again, at most once round. A point near the goal ends it early.
void Retrace(Polyline& points, double overcut) {
  constexpr double kNearEnough = 1.1;
  const std::size_t segments = points.size() - 1;
  double done = 0;
  for (std::size_t i = 0; i < segments && done * kNearEnough <= overcut; ++i) {
    const TCMXPoint from = points[i], to = points[i + 1];
    const double length = MillimetresBetween(from, to);
    points.push_back(done + length >= overcut ? PointAlong(from, to, overcut - done, length) : to);
    done += length;
  }
}

}  // namespace

double SegmentAngle(TCMXPoint from, TCMXPoint to) {
  return VectorAngle(InJobUnits(from), InJobUnits(to));
}

JobUnits SegmentLength(TCMXPoint from, TCMXPoint to) {
  return Trunc(MillimetresBetween(from, to) * kMillimetre);
}

double CurveQualityVal(CurveQuality quality) {
  constexpr double kMillimetres[] = {0.025, 0.05, 0.1, 0.5, 1};
  return kMillimetres[static_cast<int>(quality)];
}

TCMXRecords PrepareJobOrder(const PlotJob& job) {
  const std::vector<int> indexes = EnabledRecords(job.PlotColorOrder);
  TCMXRecords order;
  order.reserve(indexes.size());
  for (const int index : indexes) order.push_back({.Node = job.PlotRecords[index].Node});
  return order;
}

void MeasureJobBox(PlotRun& run) {
  constexpr double kSquareMetre = 1e6;  // in square millimetres
  TCMXRect& box = run.PlotJobBox;
  for (const TCMXOneRecord& record : run.PlotOrder) box.Grow(record.PointRect);
  run.PlotJobArea = InMillimetres(box.Width()) * InMillimetres(box.Height()) / kSquareMetre;
}

void ScaleJob(PlotRun& run) {
  const JobTransform& transform = run.PlotJobTransform;
  const auto scaled = [&](JobUnits x, JobUnits y) {
    return TCMXPoint{Trunc(static_cast<double>(x) * transform.WidthScale / 100),
                     Trunc(static_cast<double>(y) * transform.HeightScale / 100)};
  };
  const TCMXRect box = run.PlotJobBox;
  for (TCMXOneRecord& record : run.PlotOrder) {
    for (TCMXPoint& point : record.Point) {
      const JobUnits x = run.PlotParameters.Mirror ? box.Right - point.X : point.X - box.Left;
      point = scaled(x, point.Y - box.Bottom);
    }
  }
  const TCMXPoint size = scaled(box.Width(), box.Height());
  run.PlotJobBox = {.Left = 0, .Right = size.X, .Bottom = 0, .Top = size.Y};
}

void PositionJob(PlotRun& run) {
  // From printed marks the cutter measures by itself, so there the knife gets no room.
  const bool fromMarks = run.PlotParameters.CropMark == CropMarks::kRolandGx;
  const double room = fromMarks ? 0 : run.PlotParameters.KnifeOffset;
  const JobUnits margin = Trunc(room * kMillimetre) + kMillimetre / 10;
  const JobUnits dx = run.PlotJobTransform.OffsetX + margin;
  const JobUnits dy = run.PlotJobTransform.OffsetY + margin;
  const bool turned = run.PlotParameters.RotateAxis;
  TCMXRect& box = run.PlotJobBox;
  for (TCMXOneRecord& record : run.PlotOrder) {
    for (TCMXPoint& point : record.Point) {
      point = turned ? TCMXPoint{point.Y + dy, box.Right - point.X + dx}
                     : TCMXPoint{point.X + dx, point.Y + dy};
    }
  }
  box.Right += dx;
  box.Top += dy;
  if (turned) std::swap(box.Right, box.Top);
}

void ChooseStartPoints(PlotRun& run) {
  if (run.PlotParameters.ChangeFirstPointCombo == FirstPoint::kByAngle) StartByAngle(run);
  if (run.PlotParameters.ChangeFirstPointCombo == FirstPoint::kByDistance) StartByDistance(run);
}

void AddOvercut(PlotRun& run) {
  const TParameters& parameters = run.PlotParameters;
  const bool wanted = parameters.CloseCurve && parameters.CloseCurveVal > 0;
  if (!wanted || run.PlotJobTransform.PassCount > 1) return;  // a second pass closes the first
  for (TCMXOneRecord& record : run.PlotOrder) {
    if (IsClosed(record.Point)) Retrace(record.Point, parameters.CloseCurveVal);
  }
}

}  // namespace output
