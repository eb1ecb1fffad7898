#include "letters/strips/StripRuns.h"

#include <numbers>

#include "letters/strips/EdgeRoll.h"
#include "model/Corner.h"

namespace letters {

namespace {

using std::numbers::pi;
using Parameters = TEdgeRollThicknessParameters;

double AngleOf(const TZelkOnePath& path, int node) {
  return AngleAt(path, node, CornerSight::kFlattening);
}

// No circle fits where the path turns back on itself: its leaf would be endless.
bool TurnsBack(double angle) { return std::abs(angle) < 1e-3; }

double LeafOf(double angle, double radius) {
  return TurnsBack(angle) ? 0 : radius / std::tan(std::abs(angle) / 2);
}

double HalfArcOf(double angle, double radius) { return radius * (pi - std::abs(angle)) / 2; }

double NeutralLength(const TZelkOneSegment& segment, double offset) {
  if (segment.Type_ == 0) return segment.ApproxLength();
  TZelkOnePath alone;
  alone.AddSegment(segment);
  return alone.GetParallelPath(offset, false).Length();
}

// Segments are measured one by one, which misses the turn between them. Where a curve is drawn as
// many short lines, these slight turns are all that makes the neutral line shorter or longer.
double GainAtSlightTurn(double angle, double offset) {
  constexpr double kSlight = 15;  // degrees
  if (TurnsMoreThan(kSlight, angle)) return 0;
  return (angle > 0 ? -2 : 2) * HalfArcOf(angle, offset);
}

TSegmentsOrder SplitIntoRuns(const TZelkOnePath& path, int first, bool splitAtBends) {
  TSegmentsOrder runs;
  for (int segment = first; segment < path.SegmentCount(); ++segment) {
    const RollNode mark = MarkAt(path, segment + 1);
    if (mark == kPlainNode && segment + 1 < path.SegmentCount()) continue;
    runs.push_back({first, segment});
    first = segment + 1;
    if (splitAtBends || mark == kCutNode) break;
  }
  return runs;
}

// Returns whether the run has room for its bends. The two ends of a strip are not bent.
bool MeasureRun(const TZelkOnePath& path, TSegmentsOrderOne& run, bool bentStart, bool bentEnd,
                const Parameters& parameters) {
  const double neutral = parameters.MaterialWidth * parameters.MaterialBendKerf;
  for (int segment = run.StartSegment; segment <= run.EndSegment; ++segment) {
    run.Length2 += NeutralLength(path.Segment[segment], neutral);
    if (segment > run.StartSegment)
      run.Length2 += GainAtSlightTurn(AngleOf(path, segment), neutral);
  }
  if (parameters.SharpEdge) return true;

  bool turnsBack = false;
  const auto angleAt = [&](int node) {
    const double angle = AngleOf(path, node);
    turnsBack |= TurnsBack(angle);
    return angle;
  };
  for (int node = run.StartSegment + 1; node <= run.EndSegment; ++node) {
    const double angle = angleAt(node);
    run.Length2 += 2 * (HalfArcOf(angle, neutral) - LeafOf(angle, neutral));
  }
  const auto bend = [&](int node, double& leaf, double& halfArc) {
    const double angle = angleAt(node);
    leaf = LeafOf(angle, parameters.RadiusAt(angle));
    halfArc = HalfArcOf(angle, parameters.ArcRadiusAt(angle));
  };
  if (bentStart) bend(run.StartSegment, run.LeafStart, run.BendStart);
  if (bentEnd) bend(run.EndSegment + 1, run.LeafEnd, run.BendEnd);
  return !turnsBack && run.Length() - run.LeafStart - run.LeafEnd >= 0;
}

void AddCross(TZelkShapes& problems, TNodeSimple centre, double arm) {
  problems.AddShapeLine(centre - TNodeSimple{arm, arm}, centre + TNodeSimple{arm, arm});
  problems.AddShapeLine(centre + TNodeSimple{arm, -arm}, centre + TNodeSimple{-arm, arm});
}

double ObtuseAllowance(double angle, double thickness) {
  return angle > pi / 2 && angle < pi ? thickness * std::min(1.0, std::tan(angle - pi / 2)) : 0;
}

// What the strip that ends with this run gains there; a loss is negative.
double EndAllowance(const TZelkOnePath& path, const TSegmentsOrderOne& run,
                    const Parameters& parameters) {
  const int count = path.SegmentCount();
  const bool openEnd = !path.Closed() && run.EndSegment == count - 1;
  if (openEnd || parameters.ExtendNodes == StripEnd::kYes) return 0;
  const double thickness = parameters.MaterialWidth, angle = AngleOf(path, run.EndSegment + 1);
  if (parameters.ExtendNodes == StripEnd::kNo) {
    const double room = thickness / std::max(1.0, std::tan(std::abs(angle) / 2));
    return angle > 0 ? -room : room;
  }
  double allowance = ObtuseAllowance(angle, thickness);
  if (path.Closed() || run.StartSegment > 0) {
    // For a run of one straight segment this is the angle at its start.
    const auto before = path.Segment[(run.StartSegment + count - 1) % count].ApproxNode().last(2);
    const auto end = path.Segment[run.EndSegment].ApproxNode().last(2);
    allowance += ObtuseAllowance(AngleBetween(before[0], end[0], end[1]), thickness);
  }
  return allowance;
}

struct Zone {
  double from, to;
};

// A bend claims a third of each straight stretch beside it, up to the thickness. The zones of bends
// that have no room between them become one.
std::vector<Zone> BendZones(const TSegmentsOrder& runs, double thickness) {
  const auto margin = [&](const TSegmentsOrderOne& run) {
    return std::clamp((run.Length() - run.BendStart - run.BendEnd) / 3, 0.0, thickness);
  };
  std::vector<Zone> zones;
  double middle = 0;
  for (std::size_t i = 1; i < runs.size(); ++i) {
    const TSegmentsOrderOne &before = runs[i - 1], &after = runs[i];
    middle += before.Length();
    Zone zone{middle - before.BendEnd - margin(before), middle + after.BendStart + margin(after)};
    for (; !zones.empty() && zone.from < zones.back().to; zones.pop_back())
      zone = {std::min(zone.from, zones.back().from), std::max(zone.to, zones.back().to)};
    zones.push_back(zone);
  }
  return zones;
}

}  // namespace

TSegmentsOrder BuildStripRuns(const TZelkOnePath& path, int firstSegment,
                              const Parameters& parameters, bool splitAtBends,
                              TZelkShapes& problems) {
  TSegmentsOrder runs = SplitIntoRuns(path, firstSegment, splitAtBends);
  for (TSegmentsOrderOne& run : runs) {
    if (MeasureRun(path, run, &run != &runs.front(), &run != &runs.back(), parameters)) continue;
    AddCross(problems, path.Segment[run.StartSegment].GetPointPosition(0.5), parameters.Depth / 4);
  }
  runs.back().Length2 += EndAllowance(path, runs.back(), parameters);
  return runs;
}

StripSections MeasureStripSections(const TSegmentsOrder& runs, const Parameters& parameters) {
  constexpr double kCrumb = 1e-6;  // mm; rounding must not leave a piece of its own
  StripSections strip;
  for (const TSegmentsOrderOne& run : runs) strip.TotalLength += run.Length();
  if (!parameters.UseEdgeMaxLength) return strip;

  const std::vector<Zone> zones = BendZones(runs, parameters.MaterialWidth);
  auto zone = zones.begin();
  for (double start = 0; strip.TotalLength - start > parameters.EdgeMaxLength + kCrumb;) {
    double cut = start + parameters.EdgeMaxLength;
    while (zone != zones.end() && zone->to < cut) ++zone;
    if (zone != zones.end() && zone->from < cut) cut = zone->from > start ? zone->from : zone->to;
    if (cut > strip.TotalLength - kCrumb) break;
    strip.CutPositions.push_back(cut);
    start = cut;
  }
  return strip;
}

}  // namespace letters
