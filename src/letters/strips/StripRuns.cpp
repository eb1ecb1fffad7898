#include "letters/strips/StripRuns.h"

#include <numbers>

#include "base/Rounding.h"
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

// Whether a flattened outline turns left or right at the tip of such a needle is chance.
bool IsHairpin(double angle) { return std::abs(angle) < Radians(20); }

double LeafOf(double angle, double radius) {
  return TurnsBack(angle) ? 0 : radius / std::tan(std::abs(angle) / 2);
}

double HalfArcOf(double angle, double radius) { return radius * (pi - std::abs(angle)) / 2; }

// The neutral line is shorter than the outline by the turn to the right times its depth. Measured
// this way and not along its parallel, it stays finite where the outline turns back.
double GainAtTurn(double angle, double offset) {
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

// The two ends of a strip are not bent.
void MeasureRun(const TZelkOnePath& path, TSegmentsOrderOne& run, bool bentStart, bool bentEnd,
                const Parameters& parameters) {
  const double neutral = parameters.MaterialWidth * parameters.MaterialBendKerf;
  const auto turn = [&](TNodeSimple node, double angle) {
    run.Length2 += GainAtTurn(angle, neutral);
    if (IsHairpin(angle)) run.Hairpins.push_back(node);
  };
  for (int i = run.StartSegment; i <= run.EndSegment; ++i) {
    const TZelkOneSegment& segment = path.Segment[i];
    const auto line = segment.ApproxNode();
    run.Length2 += segment.ApproxLength();
    for (std::size_t node = 1; node + 1 < line.size(); ++node)
      turn(line[node], AngleBetween(line[node - 1], line[node], line[node + 1]));
    if (i == run.StartSegment) continue;
    const double angle = AngleOf(path, i);
    turn(segment.StartNode, angle);
    if (!parameters.SharpEdge && !IsHairpin(angle))
      run.Length2 += 2 * (HalfArcOf(angle, neutral) - LeafOf(angle, neutral));
  }
  if (parameters.SharpEdge) return;

  const auto bend = [&](int node, double& leaf, double& halfArc) {
    const double angle = AngleOf(path, node);
    run.CanBend &= !TurnsBack(angle);
    leaf = LeafOf(angle, parameters.RadiusAt(angle));
    halfArc = HalfArcOf(angle, parameters.ArcRadiusAt(angle));
  };
  if (bentStart) bend(run.StartSegment, run.LeafStart, run.BendStart);
  if (bentEnd) bend(run.EndSegment + 1, run.LeafEnd, run.BendEnd);
}

// Whether the run is long enough for its bends, less the allowance at the strip's end. Two bends
// may meet, but a strip must have a length.
bool HasRoom(const TSegmentsOrderOne& run, double allowance) {
  constexpr double kRoundingError = 1e-6;
  const double leaves = run.LeafStart + run.LeafEnd;
  return run.CanBend && run.Length() >= leaves &&
         run.Length2 + allowance - leaves > -kRoundingError &&
         run.Length() + allowance > kRoundingError;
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
  return ObtuseAllowance(angle, thickness) +
         ObtuseAllowance(AngleOf(path, run.StartSegment), thickness);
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
                              EdgeRollResult& result) {
  TSegmentsOrder runs = SplitIntoRuns(path, firstSegment, splitAtBends);
  for (TSegmentsOrderOne& run : runs)
    MeasureRun(path, run, &run != &runs.front(), &run != &runs.back(), parameters);
  if (!parameters.SharpEdge) FixStripBends(path, runs, parameters, result);
  const double allowance = EndAllowance(path, runs.back(), parameters);
  for (const TSegmentsOrderOne& run : runs) {
    for (const TNodeSimple hairpin : run.Hairpins)
      AddCross(result.EdgeRollProblemShapes, hairpin, parameters.Depth / 4);
    if (HasRoom(run, &run == &runs.back() ? std::min(allowance, 0.0) : 0)) continue;
    AddCross(result.EdgeRollProblemShapes, path.Segment[run.StartSegment].GetPointPosition(0.5),
             parameters.Depth / 4);
  }
  runs.back().Length2 += allowance;
  return runs;
}

StripSections MeasureStripSections(const TSegmentsOrder& runs, const Parameters& parameters) {
  StripSections strip;
  for (const TSegmentsOrderOne& run : runs) strip.TotalLength += run.Length();
  if (!parameters.UseEdgeMaxLength) return strip;

  const std::vector<Zone> zones = BendZones(runs, parameters.MaterialWidth);
  auto zone = zones.begin();
  for (double start = 0; !Fits(strip.TotalLength - start, parameters.EdgeMaxLength);) {
    double cut = start + parameters.EdgeMaxLength;
    while (zone != zones.end() && zone->to < cut) ++zone;
    if (zone != zones.end() && zone->from < cut) cut = zone->from > start ? zone->from : zone->to;
    if (Fits(strip.TotalLength, cut)) break;
    strip.CutPositions.push_back(cut);
    start = cut;
  }
  return strip;
}

}  // namespace letters
