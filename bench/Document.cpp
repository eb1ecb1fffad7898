// What a drawing of 1,000 to 100,000 shapes costs: it should feel the same.
#include <benchmark/benchmark.h>

#include "drawing/binding/Desk.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"

namespace {

void WriteRectangles(std::int64_t count) {
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  for (std::int64_t i = 0; i < count; ++i) {
    // 300 to a row, 10 apart and 8 wide, so a gap of 2 stays between them: i = 605 lies at (50,
    // 20).
    const double x = static_cast<double>(i % 300) * 10, y = static_cast<double>(i / 300) * 10;
    layer.CreateRectangle(x, y, x + 8, y + 8);
  }
}

IVGShapeRange NewDrawing(const benchmark::State& state) {
  HostTest::NewDocument();
  // One group makes the whole drawing a single undo step, however many shapes it has.
  ActiveDocument().BeginUndoGroup("Write");
  WriteRectangles(state.range(0));
  ActiveDocument().EndUndoGroup();
  return ActiveDocument().SelectableShapes();
}

// One undo step of a tool; taking it back is not measured.
template <class Work>
void MeasureStep(benchmark::State& state, const Work& work) {
  // The group binds all changes of the work into one step, so the single Undo below brings back
  // the drawing for the next pass. The work has to keep its changes to this document, as nothing
  // else is taken back.
  const IVGDocument document = ActiveDocument();
  for (auto _ : state) {
    document.BeginUndoGroup("Work");
    work();
    document.EndUndoGroup();
    state.PauseTiming();
    document.Undo();
    state.ResumeTiming();
  }
}

void SelectAll(benchmark::State& state) {
  NewDrawing(state);
  for (auto _ : state) {
    ActiveDocument().SelectableShapes().Select();
    benchmark::DoNotOptimize(ActiveDocument().Selection().Count());
  }
}

void DuplicateAll(benchmark::State& state) {
  const IVGShapeRange shapes = NewDrawing(state);
  MeasureStep(state, [&] { shapes.Duplicate(); });
}

void MoveOneAndUndo(benchmark::State& state) {
  // A shape from the middle: number 500 of 1000.
  const IVGShape shape = NewDrawing(state).Shape(static_cast<int>(state.range(0) / 2));
  ActiveDocument().SelectableShapes().Select();
  for (auto _ : state) {
    // Outside any group, the move is a step of its own, which the Undo takes back. Both are timed.
    shape.Move(1, 1);
    ActiveDocument().Undo();
  }
}

void WriteAndUndo(benchmark::State& state) {
  HostTest::NewDocument();
  for (auto _ : state) {
    ActiveDocument().BeginUndoGroup("Write");
    WriteRectangles(state.range(0));
    ActiveDocument().EndUndoGroup();
    // Leaves the document empty again, so each pass writes the same number of shapes. Here the
    // undo is part of the time.
    ActiveDocument().Undo();
  }
}

void DeleteAll(benchmark::State& state) {
  const IVGShapeRange shapes = NewDrawing(state);
  shapes.Select();
  MeasureStep(state, [&] { shapes.Delete(); });
}

void DeleteOneByOne(benchmark::State& state) {
  const IVGShapeRange shapes = NewDrawing(state);
  shapes.Select();
  // The shapes go one at a time but inside one group, so a single Undo brings them all back.
  MeasureStep(state, [&] {
    for (const IVGShape& shape : shapes) shape.Delete();
  });
}

void DeleteInStepsOfTheirOwn(benchmark::State& state) {
  const IVGShapeRange shapes = NewDrawing(state);
  shapes.Select();
  for (auto _ : state) {
    for (const IVGShape& shape : shapes) shape.Delete();
    // No group is open here, so each Delete is its own step and as many steps must be undone as
    // there are shapes. The next pass deletes through the same range, which therefore has to stay
    // valid through deletion and undo.
    ActiveDocument().Undo(shapes.Count());
  }
}

void GroupAndUngroupAll(benchmark::State& state) {
  const IVGShapeRange shapes = NewDrawing(state);
  shapes.Select();
  MeasureStep(state, [&] { shapes.Group().Ungroup(); });
}

// What the desk does after a change.
void MoveOneAndShow(benchmark::State& state) {
  const IVGShape shape = NewDrawing(state).Shape(1);
  for (auto _ : state) {
    shape.Move(1, 1);
    benchmark::DoNotOptimize(desk::PaintingOrder(ActiveDocument().ActivePage()));
  }
}

void PickByClick(benchmark::State& state) {
  NewDrawing(state);
  // The point (4, 4) is the centre of the first rectangle, which reaches from 0 to 8.
  for (auto _ : state) benchmark::DoNotOptimize(desk::ShapeAt({4, 4}, 0.1));
}

// Given to Apply by all the benchmarks below, so they share the same sizes and unit. The argument
// is the number of shapes, read as state.range(0).
void Sizes(benchmark::internal::Benchmark* benchmark) {
  benchmark->Arg(1000)->Arg(10000)->Arg(100000)->Unit(benchmark::kMicrosecond);
}
BENCHMARK(SelectAll)->Apply(Sizes);
BENCHMARK(DuplicateAll)->Apply(Sizes);
BENCHMARK(MoveOneAndUndo)->Apply(Sizes);
BENCHMARK(WriteAndUndo)->Apply(Sizes);
BENCHMARK(DeleteAll)->Apply(Sizes);
BENCHMARK(DeleteOneByOne)->Apply(Sizes);
BENCHMARK(DeleteInStepsOfTheirOwn)->Apply(Sizes);
BENCHMARK(GroupAndUngroupAll)->Apply(Sizes);
BENCHMARK(MoveOneAndShow)->Apply(Sizes);
BENCHMARK(PickByClick)->Apply(Sizes);

}  // namespace
