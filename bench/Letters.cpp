// The side walls of twenty letters that are 1 m high.
#include <benchmark/benchmark.h>

#include "bridge/Selection.h"
#include "desk/ToolRun.h"
#include "drawing/binding/HostTest.h"
#include "letters/edgeroll/EdgeRoll2.h"
#include "letters/strips/Face.h"
#include "letters/strips/ThickStrips.h"

namespace letters {

namespace {

// Times the edge roll of one long word in three ways: by calling the computation directly, through
// the tool window, and with the older generation. The word is set as text, selected, and read into
// shapes whose paths are oriented before their bend nodes are marked. EdgeRoll uses the returned
// shapes, while the other two drop them and need only the selection that is left in the document.
TZelkShapes SelectedWord() {
  const IVGShape text =
      ActiveDocument().ActiveLayer().CreateText(0, 0, "SIGNSANDBANNERSTODAY", "DejaVu Sans", 3900);
  text.AddToSelection();
  TZelkShapes word;
  AddShapeFromCDR(word, text);
  OrientEdgeRollPaths(word);
  MarkEdgeRollBendNodes(word, 30);
  return word;
}

void EdgeRoll(benchmark::State& state) {
  HostTest::NewDocument();
  const TZelkShapes word = SelectedWord();
  const TEdgeRollThicknessParameters parameters{
      .UseEdgeMaxLength = true,
      .EdgeMaxLength = static_cast<double>(state.range(0)),
      .FixFace = true};
  for (auto _ : state) {
    const EdgeRollResult result = RunEdgeRollWithThickness(word, parameters);
    state.counters["pieces"] = result.EdgeRollLegendShapes.ShapeCount();
    // With "written" at 0 only the computation is timed; with 1 the face and the walls are drawn
    // as well.
    if (!state.range(1)) continue;
    CreateEdgeRollFace(word, parameters, FaceRule::kMarkedNodes);
    WriteEdgeRoll(result);
    // Two steps back, for the face and for the walls, so that the next pass finds the document as
    // before. The undo is timed too.
    ActiveDocument().Undo(2);
  }
}
BENCHMARK(EdgeRoll)
    ->ArgNames({"limit", "written"})
    ->ArgsProduct({{100, 1000}, {0, 1}})
    ->Unit(benchmark::kMillisecond);

// From the press of "Apply" to the painted preview.
void EdgeRollApply(benchmark::State& state) {
  ToolRun run;
  run.Do([] { SelectedWord(); });
  run.Tool(32);
  run.Set("M1FixFace", "1");
  run.Set("M1UseEdgeMaxLength", "1");
  run.Set("M1EdgeMaxLength", std::to_string(state.range(0)));
  // The window stays open with the same settings, so opening it is not part of the time.
  for (auto _ : state) run.Press("ButtonApply");
  run.Press("ButtonCancel");
}
BENCHMARK(EdgeRollApply)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond)->UseRealTime();

void OlderEdgeRoll(benchmark::State& state) {
  HostTest::NewDocument();
  SelectedWord();
  Progress unseen;
  for (auto _ : state) {
    // No shapes are passed: the word comes from the selection.
    older::ApplyEdgeRoll2({.Features = older::Feature::kFlange}, unseen);
    ActiveDocument().Undo();
  }
}
BENCHMARK(OlderEdgeRoll)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace letters
