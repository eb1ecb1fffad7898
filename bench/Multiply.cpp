// A sheet of small labels, a fill with a line of text, and the panels of many cabinets.
#include "nesting/multiply/Multiply.h"

#include <benchmark/benchmark.h>

#include "base/Random.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"
#include "nesting/rectangles/Packing.h"

namespace nesting {

namespace {

// Times three ways of filling a sheet: copies set by their boxes, copies set by their true shape,
// and the packing of rectangles of different sizes. The first two work on the selection of a new
// document, made again for each pass because the copies stay in it. The third needs no document
// and packs the same list of boxes in each pass.
void MultiplySimple(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    HostTest::NewDocument();
    ActiveDocument().ActiveLayer().CreateEllipse(0, 0, 4).AddToSelection();
    state.ResumeTiming();
    Progress unseen;
    MultiplyBox({.width = 4000, .height = 2500, .fill = true, .distance = 2}, {}, unseen);
  }
  // Worked out, not counted: a circle 8 wide and a distance of 2 make a step of 10, so 4000 by
  // 2500 holds 400 by 250 copies.
  state.counters["copies"] = 400 * 250;
}
BENCHMARK(MultiplySimple)->Unit(benchmark::kMillisecond)->UseRealTime();

void MultiplyComplex(benchmark::State& state) {
  for (auto _ : state) {
    // Unlike in MultiplySimple, opening the document and setting the text are timed too.
    HostTest::NewDocument();
    ActiveDocument().ActiveLayer().CreateText(0, 0, "Rye", "DejaVu Sans", 200).AddToSelection();
    Progress unseen;
    MultiplyShape({.width = 3050, .height = 1500, .fill = true, .distance = 2}, {}, unseen);
  }
}
BENCHMARK(MultiplyComplex)->Unit(benchmark::kMillisecond)->UseRealTime();

// The argument is the longest side of a box in millimetres.
void RectangleNesting(benchmark::State& state) {
  PackingJob job{3050 * RectNestScale, 1500 * RectNestScale, {}, 500};
  SeedRandom(1);
  const auto side = [&] {
    // For an argument of 300 the random part spans 251 values, which gives sides from 50 to 300.
    // Boxes and sheet are scaled alike.
    return (50 + Random(static_cast<int>(state.range()) - 49)) * RectNestScale;
  };
  double area = 0;
  for (int i = 0; i < 500; ++i) {
    // Braces evaluate the two calls from left to right, so the same seed gives the same widths and
    // heights with each compiler.
    const TSingleShapeData box = job.NestBoxes.emplace_back(TSingleShapeData{side(), side()});
    // The leading 1.0 makes this a product of doubles, which large sides in scaled units cannot
    // overflow.
    area += 1.0 * box.W * box.H;
  }
  for (auto _ : state) {
    Progress unseen;
    const UsedLength length = BestPacking(job, unseen).Length;
    // The share of the used strip that boxes cover. Area and strip are both in squared units, so
    // the scale cancels out.
    state.counters["percent"] = 100 * area / job.SheetWidthUnits / length.top;
  }
}
BENCHMARK(RectangleNesting)
    ->Arg(300)
    ->Arg(600)
    ->Arg(1000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace

}  // namespace nesting
