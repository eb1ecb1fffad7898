// Export, G-code and route of a sheet full of small parts.
#include <benchmark/benchmark.h>

#include <random>

#include "output/export/ArcFit.h"
#include "output/export/Writers.h"
#include "output/gcode/GCodeJob.h"
#include "output/route/Route.h"

namespace output {

namespace {

// Discs of 10 to 16 mm that lie loosely in rows, in no order.
TZelkShapes Discs(int count) {
  // A fixed seed gives the same discs in the same order in each run.
  std::mt19937 random(1);
  std::uniform_real_distribution<double> some(0, 3);
  TZelkShapes shapes;
  // Columns and rows are 24 apart, 150 discs to a row. Shifts of up to 3 bring two centres no
  // closer than 21, and two radii add up to at most 16, so at least 5 stay free between discs.
  for (int i = 0; i < count; ++i)
    shapes.AddShapeCircle({i % 150 * 24 + some(random), i / 150 * 24 + some(random)},
                          5 + some(random));
  // In rows the discs would already form a fair route; the shuffle leaves that work to the
  // sorting.
  std::ranges::shuffle(shapes.Shape, random);
  return shapes;
}

void DxfOf20000Curves(benchmark::State& state) {
  TData source;
  // The loop binds to a member of the returned object, which keeps the whole object alive until
  // the loop ends.
  for (const TZelkOneShape& shape : Discs(20000).Shape) {
    // Each disc becomes a shape of its own with one subpath. Only the first path of a disc is
    // taken, as a circle has no other.
    TSubPath& path = source.Shape.emplace_back().Sbp.emplace_back();
    for (const TZelkOneSegment& one : shape.Curve.Path.front().Segment)
      path.Seg.push_back(
          {one.StartNode, one.StartControlNode, one.EndControlNode, one.EndNode, true});
  }
  Progress unseen;
  for (auto _ : state) {
    // Flattening and arc fitting change the model in place, so each pass needs a fresh copy. The
    // copying is timed with them.
    TData model = source;
    FlattenDxfCurves(model, {}, unseen);
    FitDxfArcs(model, {}, unseen);
    state.counters["bytes"] = static_cast<double>(DxfText(model, {}).size());
  }
}
// CPU time is counted over all threads of the process, not just the one that runs the loop.
BENCHMARK(DxfOf20000Curves)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

// The argument is the side on which the cutter runs.
void GCodeOf20000Curves(benchmark::State& state) {
  const GCodeSource source = SourceOf(Discs(20000));
  const TOneJob job{.Depth = 6,
                    .ContourMethod = static_cast<CutSide>(state.range(0)),
                    .Sorting = CutOrder::kChildParent};
  // Source and plan are made once, so only the generation of the program is timed.
  const GCodePlan plan = CheckGCodeParameters({.GCodeJobs = {job}}, 0, {0});
  Progress unseen;
  for (auto _ : state)
    state.counters["lines"] = GenerateGCode(source, plan, unseen)->ProgramLines.Count();
}
BENCHMARK(GCodeOf20000Curves)
    ->DenseRange(0, 1)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

// The "travel" counter shows how good the route is beside how long it took: a faster search that
// gives a longer way is seen at once. Measuring the way is part of the time.
void RouteThrough10000Paths(benchmark::State& state, RouteOptions options) {
  const TZelkShapes discs = Discs(10000);
  Progress unseen;
  for (auto _ : state)
    state.counters["travel"] =
        TravelOf(*OptimizeRoute(discs, options, {}, unseen), options.FOrigin);
}
BENCHMARK_CAPTURE(RouteThrough10000Paths, Improved, {.FBestDirection = RouteSearch::kNearest})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RouteThrough10000Paths, ChildrenFirst,
                  RouteOptions{.FSequenceCB = RouteSequence::kChildParent,
                               .FChangeFirstPoint = FirstNode::kNearest})
    ->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace output
