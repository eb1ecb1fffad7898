// Splits curves into outlines, runs the engine on each, and brings its lines back to millimetres.
#include "centerline/CenterLine.h"

#include <algorithm>
#include <atomic>

#include "base/Parallel.h"
#include "centerline/engine/Run.h"
#include "model/Containment.h"
#include "model/Flatten.h"

namespace centerline {

namespace {

// An outer contour with its holes.
struct Outline {
  std::size_t curve = 0;  // which of the curves it is a part of
  TZelkOneCurve paths;
  TZelkOneCurve lines = {};
};

void AddOutlines(TZelkOneCurve curve, std::size_t index, std::vector<Outline>& outlines) {
  curve.ApproximateCurve();
  for (const ContourGroup& group : GroupHoles(curve.Path).groups) {
    outlines.push_back({index, CurveOfGroup(curve.Path, group)});
  }
}

TZelkOneCurve InMillimetres(const Run& run) {
  const auto placed = [&](Cell cell) {
    const TNodeSimple units{(cell.col - kMargin) / run.RasterScale,
                            (cell.row - kMargin) / run.RasterScale};
    return TNodeSimple{units.X / GridNode::kUnits, units.Y / GridNode::kUnits} +
           Millimetres(run.RasterOrigin);
  };
  TZelkOneCurve lines;
  for (const std::vector<TSeg>& chain : run.OutputCurve) {
    TZelkOnePath path;
    for (const TSeg& segment : chain) {
      path.AddSegment(TZelkOneSegment::MakeCurve(placed(segment.start), placed(segment.control1),
                                                 placed(segment.control2), placed(segment.end)));
    }
    lines.AddPath(std::move(path));
  }
  return lines;
}

// `goOn` is asked before each step of the engine.
TZelkOneCurve LinesOf(const TZelkOneCurve& outline, const std::function<bool()>& goOn) {
  Run run = CenterLineInit(outline);
  for (int step = 0; step < kStepCount; ++step) {
    if (!goOn() || !CenterLineStep(run, static_cast<Step>(step))) return {};
  }
  return InMillimetres(run);
}

void FindLines(std::vector<Outline>& outlines, Progress& progress) {
  std::atomic<std::size_t> next = 0, done = 0;
  std::atomic<bool> stopped = false;
  const auto work = [&](int thread) {
    const auto goOn = [&] {
      const double share = static_cast<double>(done) / static_cast<double>(outlines.size());
      if (thread == 0 && !progress.Step(share)) stopped = true;
      return !stopped;
    };
    for (std::size_t i = next++; i < outlines.size() && !stopped; i = next++) {
      outlines[i].lines = LinesOf(outlines[i].paths, goOn);
      ++done;
    }
  };
  if (outlines.size() > 1) {
    OnAllCores(work);
  } else {
    work(0);
  }
}

}  // namespace

TZelkOneCurve CenterLineOfCurve(const TZelkOneCurve& curve) {
  Progress unseen;
  return std::move(CenterLinesOfCurves({&curve, 1}, unseen).front());
}

std::vector<TZelkOneCurve> CenterLinesOfCurves(std::span<const TZelkOneCurve> curves,
                                               Progress& progress) {
  std::vector<Outline> outlines;
  for (std::size_t i = 0; i < curves.size() && progress.Step(0); ++i)
    AddOutlines(curves[i], i, outlines);
  FindLines(outlines, progress);

  std::vector<TZelkOneCurve> results(curves.size());
  if (progress.Stopped()) return results;
  for (Outline& outline : outlines) {
    for (TZelkOnePath& path : outline.lines.Path) results[outline.curve].AddPath(std::move(path));
  }
  for (TZelkOneCurve& result : results) result.ApproximateCurve();
  return results;
}

}  // namespace centerline
