// Every Apply builds the whole pattern, and should not take longer than one frame.
#include <benchmark/benchmark.h>

#include "cassette/current/Cassette2018.h"
#include "desk/ToolRun.h"

namespace cassette::current {
namespace {

// With everything that the method can add.
void CassetteMethod(benchmark::State& state) {
  CassetteParameters p = CassetteSampleParameters(static_cast<Method>(state.range(0)));
  p.D1Locks = p.D2Locks = p.AddLegend = p.N2PE = p.N2PEH = p.N2PH = true;
  for (auto _ : state) benchmark::DoNotOptimize(BuildCassette(p).CassetteShapes.BoundBox());
}
BENCHMARK(CassetteMethod)
    ->DenseRange(0, std::size(kMethodNames) - 1)
    ->Unit(benchmark::kMillisecond);

// A traced logo: a wavy ring, read and unfolded.
void CassetteCustomFace(benchmark::State& state) {
  const auto edges = static_cast<int>(state.range(0));
  TNodeSimpleArr nodes;
  for (int i = 0; i <= edges; ++i) {
    const double angle = Radians(360.0 * (i % edges) / edges);
    nodes.push_back(Towards(angle) * (5000 + 200 * std::sin(40 * angle)));
  }
  TZelkShapes selection;
  selection.Shape.emplace_back().Curve.AddPolyLineFromNodesArray(nodes);
  CassetteParameters p = CassetteSampleParameters(Method::kCustomShape);
  p.CustomThirdPass = 10;
  for (auto _ : state) {
    CustomShape shape = *CustomShape::From(selection);
    benchmark::DoNotOptimize(BuildCassette(p, shape).CassetteShapes.BoundBox());
  }
}
BENCHMARK(CassetteCustomFace)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);

// From the press of the button until the window is painted.
void CassetteApply(benchmark::State& state) {
  ToolRun run;
  run.Tool(24);
  run.Set("Method", "Facade with mounts");
  run.Set("NMethod", "Screw holes");
  run.Set("PageControl1", "Locks");
  run.Set("D1Locks", "1");
  for (auto _ : state) run.Press("ButtonApply");
  run.Press("ButtonCancel");
}
BENCHMARK(CassetteApply)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace cassette::current
