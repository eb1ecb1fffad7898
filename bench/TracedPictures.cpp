// What the tools that offset, cut and follow outlines make of a traced picture of 3 x 2 m, and of a
// tenth of it, and its file. Ten times the nodes should take about ten times as long.
#include <benchmark/benchmark.h>

#include "TracedPicture.h"
#include "bridge/Selection.h"
#include "drawing/binding/HostTest.h"
#include "drawing/files/Files.h"
#include "effects/Shadows.h"
#include "letters/acrylic/LiquidAcrylic.h"
#include "letters/strips/ThickStrips.h"
#include "lighting/led/Layout.h"
#include "nesting/current/Nesting2021.h"
#include "output/gcode/GCodeJob.h"

namespace {

IVGShape SelectedPicture(const benchmark::State& state) {
  HostTest::NewDocument();
  const IVGShape picture = ActiveDocument().ActiveLayer().CreateCurve(
      IVGCurve::Create(TracedPicture(static_cast<int>(state.range(0)))));
  IVGShapeRange({picture}).Select();
  return picture;
}

TZelkShapes ShapesOfPicture(const benchmark::State& state) {
  TZelkShapes shapes;
  AddShapeFromCDR(shapes, SelectedPicture(state));
  shapes.FixDirections(true);
  return shapes;
}

template <class Work>
void MeasureOnTrace(benchmark::State& state, const Work& work) {
  Progress unseen;
  for (auto _ : state) work(unseen);
  state.SetComplexityN(state.range(0));
}

template <class Settings>
void TracedShadow(benchmark::State& state) {
  const IVGShape picture = SelectedPicture(state);
  MeasureOnTrace(state, [&](Progress&) {
    effects::CastShadow(picture, Settings{});
    ActiveDocument().Undo();
  });
}

void TracedGCode(benchmark::State& state) {
  const output::GCodeSource source = output::SourceOf(ShapesOfPicture(state));
  const output::TOneJob job{.Depth = 6, .ContourMethod = output::CutSide::kOutside};
  const output::GCodePlan plan = output::CheckGCodeParameters({.GCodeJobs = {job}}, 0, {0});
  MeasureOnTrace(state, [&](Progress& unseen) { output::GenerateGCode(source, plan, unseen); });
}

void TracedEdgeRoll(benchmark::State& state) {
  TZelkShapes shapes = ShapesOfPicture(state);
  letters::OrientEdgeRollPaths(shapes);
  letters::MarkEdgeRollBendNodes(shapes, 30);
  MeasureOnTrace(state, [&](Progress&) { letters::RunEdgeRollWithThickness(shapes, {}); });
}

void TracedAcrylic(benchmark::State& state) {
  const TZelkShapes pieces = letters::PrepareAcrylicShapes(ShapesOfPicture(state), 0).shapes;
  MeasureOnTrace(state, [&](Progress& unseen) {
    letters::AcrylicContours(pieces, {}, unseen);
    letters::AcrylicHolesIn(pieces, {}, unseen);
  });
}

void TracedLedFill(benchmark::State& state) {
  SelectedPicture(state);
  const lighting::Letters letters = lighting::SelectedLetters();
  MeasureOnTrace(state, [&](Progress& unseen) {
    lighting::RunLEDFill(letters, {.LEDWidth = 5, .LEDHeight = 5}, {.FillDX = 20, .FillDY = 20},
                         unseen);
  });
}

void TracedNesting(benchmark::State& state) {
  nesting::Nesting start = nesting::StartNesting(ShapesOfPicture(state));
  start.job.NestParams = nesting::ParametersFrom({.Media_Width = 4000, .Media_Height = 4000}, 1);
  MeasureOnTrace(state, [&](Progress& unseen) {
    nesting::Nesting nesting = start;
    nesting::ApplyNesting(nesting, unseen);
  });
}

// Its paths are straight here, since rounded ones may cross themselves, and then saving needs to
// know no more.
void TracedFile(benchmark::State& state) {
  CurveData picture = TracedPicture(static_cast<int>(state.range(0)));
  for (CurvePath& path : picture.paths)
    for (CurveNode& node : path.nodes) node.segment = VGSegmentType::Line;
  HostTest::NewDocument();
  ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(picture)));
  const std::string file = WriteSvg(OpenDrawing());
  MeasureOnTrace(state,
                 [&](Progress&) { benchmark::DoNotOptimize(WriteSvg(*ReadSvg(file).drawing)); });
}

void TraceSizes(benchmark::internal::Benchmark* job) {
  job->Arg(5000)->Arg(50000)->Complexity()->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
}
BENCHMARK(TracedShadow<effects::WallShadow>)->Apply(TraceSizes);
BENCHMARK(TracedShadow<effects::Extrusion>)->Apply(TraceSizes);
BENCHMARK(TracedGCode)->Apply(TraceSizes);
BENCHMARK(TracedEdgeRoll)->Apply(TraceSizes);
BENCHMARK(TracedAcrylic)->Apply(TraceSizes);
BENCHMARK(TracedLedFill)->Apply(TraceSizes);
BENCHMARK(TracedNesting)->Apply(TraceSizes);
BENCHMARK(TracedFile)->Apply(TraceSizes);

}  // namespace
