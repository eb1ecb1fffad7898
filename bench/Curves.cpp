/*
 * Times the basic work on curves: hit tests, places, lengths, crossings, thinning of nodes,
 * fillets, and moving nodes through the host's own objects. Ring supplies most of the input, a
 * closed wavy outline whose node count sets the size of the job. Functions that return a new
 * result are called on the same curve again and again, while those that edit in place get a fresh
 * copy in each pass.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "curves/Corners.h"
#include "curves/CurveMeasure.h"
#include "curves/ReduceNodes.h"
#include "drawing/Outlines.h"
#include "host/IVGDocument.h"

namespace {

// A wavy ring of cubics.
CurveData Ring(int nodes, double radius, double phase = 0) {
  // Takes fractions of a node, so the control points below come from the same formula as the
  // nodes. For a radius of 500 the twenty waves run between 450 and 550. at(nodes) is a full turn,
  // so the last cubic ends where the path began.
  const auto at = [&](double i) {
    const double angle = 2 * std::numbers::pi * i / nodes;
    const double r = radius * (1 + 0.1 * std::sin(20 * angle + phase));
    return TNodeSimple{r * std::cos(angle), r * std::sin(angle)};
  };
  CurveData curve;
  AddSubPath(curve, at(0));
  for (int i = 0; i < nodes; ++i) {
    AppendCurve(curve, 0, at(i + 1), at(i + 0.33), at(i + 0.67));
  }
  SetClosed(curve, 0, true);
  return curve;
}

void HitOnTenThousandNodes(benchmark::State& state) {
  const CurveData curve = Ring(10000, 500);
  // About 0.14 away from node 7000, well within the distance of 1 given to HitAt, so there is
  // something to hit far along the path.
  const TNodeSimple point = curve.paths[0].nodes[7000].position + TNodeSimple{0.1, 0.1};
  for (auto _ : state) benchmark::DoNotOptimize(HitAt(curve, point, 1));
}
BENCHMARK(HitOnTenThousandNodes)->Unit(benchmark::kMicrosecond);

void PlaceInTenThousandNodes(benchmark::State& state) {
  const CurveData curve = Ring(10000, 500);
  // This point is 112 from the centre, while the outline stays about 450 away or more, so it is
  // deep inside.
  for (auto _ : state) benchmark::DoNotOptimize(PlaceOf(curve, {100, 50}, 0.5));
}
BENCHMARK(PlaceInTenThousandNodes)->Unit(benchmark::kMicrosecond);

void LengthOfTenThousandNodes(benchmark::State& state) {
  const CurveData curve = Ring(10000, 500);
  for (auto _ : state) benchmark::DoNotOptimize(LengthOf(curve));
}
BENCHMARK(LengthOfTenThousandNodes)->Unit(benchmark::kMicrosecond);

void CrossingsOfThousandSegments(benchmark::State& state) {
  // The phase of 1 shifts the waves of the second ring. Two such waves meet twice in each period,
  // so twenty periods give 40 crossings.
  const CurveData a = Ring(1000, 500), b = Ring(1000, 500, 1);
  std::size_t count = 0;
  for (auto _ : state) count = CrossingsOf(a.paths[0], b.paths[0]).size();
  state.counters["crossings"] = static_cast<double>(count);
}
BENCHMARK(CrossingsOfThousandSegments)->Unit(benchmark::kMicrosecond);

// The box of each slanted line holds most of the arc.
void CrossingsOfALongArc(benchmark::State& state) {
  // Close to a quarter circle of radius 3000 about the origin. Each line starts inside it and ends
  // outside, so the counter should show 100.
  const Bezier arc{{3000, 0}, {3000, 1657}, {1657, 3000}, {0, 3000}};
  std::size_t count = 0;
  for (auto _ : state) {
    // Set back in each pass, or the counter would grow with the number of passes.
    count = 0;
    for (int i = 0; i < 100; ++i) {
      count += CrossingsOf(arc, StraightLine({i * 10.0, 0}, {3000, 3000})).size();
    }
  }
  state.counters["crossings"] = static_cast<double>(count);
}
BENCHMARK(CrossingsOfALongArc)->Unit(benchmark::kMillisecond);

void ReduceNodesOfARing(benchmark::State& state) {
  const CurveData ring = Ring(static_cast<int>(state.range(0)), 500);
  CurveData reduced;
  for (auto _ : state) {
    // ReduceNodes edits its argument, so each pass needs the full ring again; the copying is timed
    // too.
    reduced = ring;
    ReduceNodes(reduced, 0.1);
  }
  state.counters["left"] = static_cast<double>(reduced.paths[0].nodes.size());
}
BENCHMARK(ReduceNodesOfARing)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

void FilletOfOneLetter(benchmark::State& state) {
  const CurveData letter = TextOutline({"R", "DejaVu Serif", 200});
  // Ids of all nodes of the letter. The copy made in each pass carries the same ids, so one list
  // serves them all.
  std::vector<std::uint32_t> nodes;
  for (const CurvePath& path : letter.paths) {
    for (const CurveNode& node : path.nodes) nodes.push_back(node.id);
  }
  for (auto _ : state) {
    CurveData curve = letter;
    FilletNodes(curve, nodes, 0.5);
    benchmark::DoNotOptimize(curve);
  }
  state.counters["nodes"] = static_cast<double>(nodes.size());
}
BENCHMARK(FilletOfOneLetter)->Unit(benchmark::kMicrosecond);

// As a tool does that walks along a curve.
void MoveTenThousandNodes(benchmark::State& state) {
  const IVGCurve curve = IVGCurve::Create(Ring(10000, 500));
  for (auto _ : state) {
    for (const IVGNode& node : curve.Nodes()) {
      // The moves add up from pass to pass, so each one is kept very small.
      node.SetPosition(node.Position() + TNodeSimple{0.001, 0});
    }
  }
}
BENCHMARK(MoveTenThousandNodes)->Unit(benchmark::kMicrosecond);

}  // namespace
