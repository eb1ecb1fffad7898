// A large sheet of stickers, the weeding lines of a page of text, and bridges on many letters.
#include <benchmark/benchmark.h>

#include "bridge/Selection.h"
#include "cutaids/Bridges.h"
#include "cutaids/ContourCutting.h"
#include "cutaids/weeding/AutoWeeding.h"
#include "drawing/binding/HostTest.h"

namespace cutaids {

namespace {

IVGShape PageOfText(int lines) {  // Each has 40 letters and 50 paths.
  std::string text;
  for (int i = 0; i < lines; ++i) text += "SIGNS AND BANNERS CUT TODAY OR NEXT WEEK IN VINYL\r";
  HostTest::NewDocument();
  return ActiveDocument().ActiveLayer().CreateText(0, 0, text, "DejaVu Sans", 400);
}

void StickerSheet(benchmark::State& state) {
  for (auto _ : state) {
    // Making the document and the shapes is part of the time here. A new document in each pass
    // keeps the sheets from piling up.
    HostTest::NewDocument();
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    TContourCuttingJob job;
    job.ImageShape =
        IVGShapeRange({layer.CreateEllipse(0, 0, 9), layer.CreateText(-4, -2, "OK")}).Group();
    // The contour has radius 10 around an image of radius 9, which leaves a rim of 1.
    job.ContourShape = IVGShapeRange({layer.CreateEllipse(0, 0, 10)}).Group();
    job.UseCells = job.FillBlock = true;
    // Asks for 100 by 100, that is 10,000 stickers.
    job.Columns = job.Rows = 100;
    Progress unseen;
    LayoutContourCutting(job, unseen);
  }
}
BENCHMARK(StickerSheet)->Unit(benchmark::kMillisecond);

void WeedingLines(benchmark::State& state) {
  TZelkShapes source;
  // The text becomes curves once, ahead of the loop, so only the building of the lines is timed.
  AddShapeFromCDR(source, PageOfText(100));
  for (auto _ : state) {
    benchmark::DoNotOptimize(
        BuildWeedingLines(source, {.WeedGap = 5, .WeedSeparators = Separators::kBoth}));
  }
  // The number of paths that go in, not of the lines that come out, to set the time against the
  // size of the job.
  state.counters["paths"] = source.Shape[0].Curve.PathCount();
}
BENCHMARK(WeedingLines)->Unit(benchmark::kMillisecond);

void BridgesOnLetters(benchmark::State& state) {
  // 25 lines of 40 letters are 1000 letters, fetched before the clock runs.
  const CurveRef letters = PageOfText(25).DisplayCurve().Data();
  for (auto _ : state) benchmark::DoNotOptimize(WithBridges(*letters, {}));
}
BENCHMARK(BridgesOnLetters)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace cutaids
