/*
 * Times the trimming, contouring, welding and extruding of outlines, and the making of the
 * outlines themselves. The input is built ahead of each timing loop from letters, a star or a
 * computed ring, so that the loop holds little more than the call being measured. DoNotOptimize
 * keeps the compiler from dropping results that nobody reads. Where a benchmark runs at several
 * sizes, its argument comes in through state.range(0).
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <vector>

#include "curves/Areas.h"
#include "curves/Contours.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/Extrude.h"
#include "drawing/Outlines.h"

namespace {

CurveData Letter(const char* letter) { return TextOutline({letter, "DejaVu Serif", 200}); }

CurveData Moved(const CurveData& curve, double x, double y) {
  // The first four numbers are the identity, so nothing turns or grows and only the shift by x and
  // y is left.
  return Mapped(curve, {1, 0, 0, 1, x, y});
}

void TrimOneLetter(benchmark::State& state) {
  const CurveData letter = Letter("R"), cutter = Moved(Letter("S"), 10, 5);
  for (auto _ : state) {
    benchmark::DoNotOptimize(Trimmed(letter, std::vector<const CurveData*>{&cutter}));
  }
}
BENCHMARK(TrimOneLetter)->Unit(benchmark::kMicrosecond);

void ContourOneLetter(benchmark::State& state) {
  const CurveData letter = Letter("R");
  // DenseRange(0, 2) passes 0, 1 and 2, which are cast straight to VGCorner, so the range has to
  // follow any change to that enum.
  const auto corner = static_cast<VGCorner>(state.range(0));
  for (auto _ : state) {
    benchmark::DoNotOptimize(ContoursOf(letter, VGSide::Outside, 5, corner));
  }
}
BENCHMARK(ContourOneLetter)->DenseRange(0, 2)->Unit(benchmark::kMicrosecond);

// In rows, each over its neighbours.
void WeldLetters(benchmark::State& state) {
  const CurveData letter = Letter("R");
  std::vector<CurveData> letters;
  for (int i = 0; i < state.range(0); ++i) {
    // Forty letters to a row, 40 apart both ways, in whole numbers: i = 85 gives column 5 and row
    // 2, so x = 200 and y = 80.
    letters.push_back(Moved(letter, i % 40 * 40, i / 40 * 40));
  }
  // Holds pointers into letters, so it is filled only once that vector is complete; a later
  // push_back could move the curves and leave the pointers dangling.
  std::vector<const CurveData*> areas;
  for (const CurveData& one : letters) areas.push_back(&one);
  for (auto _ : state) benchmark::DoNotOptimize(Welded(areas));
  // Complexity() fits the growth of the time against this number, so it must be the count of
  // letters welded.
  state.SetComplexityN(state.range(0));
}
BENCHMARK(WeldLetters)->Arg(10)->Arg(100)->Arg(1000)->Complexity()->Unit(benchmark::kMillisecond);

// One row in which every letter overlaps the next, so that all become one area.
void WeldOneRow(benchmark::State& state) {
  const CurveData letter = Letter("R");
  std::vector<CurveData> letters;
  for (int i = 0; i < state.range(0); ++i) letters.push_back(Moved(letter, i * 30, 0));
  std::vector<const CurveData*> areas;
  for (const CurveData& one : letters) areas.push_back(&one);
  for (auto _ : state) benchmark::DoNotOptimize(Welded(areas));
}
BENCHMARK(WeldOneRow)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);

// Each of its 100 lines crosses nearly all the others. The argument is the offset in mm.
void ContourOfAStar(benchmark::State& state) {
  CurveData star;
  AddSubPath(star, {100, 0});
  // Each corner lies 0.49 of a turn, or 176.4 degrees, after the last, so each line runs almost
  // through the centre. A hundred such steps make exactly 49 turns, which is why the closing line
  // is as long as the others.
  for (int i = 1; i < 100; ++i)
    AppendLine(star, 0, RotatePoint({}, {100, 0}, i * 0.49 * 6.2831853));
  SetClosed(star, 0, true);
  const auto offset = static_cast<double>(state.range(0));
  for (auto _ : state) {
    benchmark::DoNotOptimize(ContoursOf(star, VGSide::Outside, offset, VGCorner::Round));
  }
}
BENCHMARK(ContourOfAStar)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

void ContourInSteps(benchmark::State& state) {
  const CurveData letter = Letter("R");
  const int steps = static_cast<int>(state.range(0));
  for (auto _ : state) {
    benchmark::DoNotOptimize(ContoursOf(letter, VGSide::Outside, 1, VGCorner::Round, steps));
  }
  state.SetComplexityN(steps);
}
BENCHMARK(ContourInSteps)->Arg(1)->Arg(10)->Arg(100)->Complexity()->Unit(benchmark::kMillisecond);

// Traced pictures have very many short edges.
void ContourOfATrace(benchmark::State& state) {
  const int count = static_cast<int>(state.range(0));
  CurveData trace;
  AddSubPath(trace, {});
  for (int i = 0; i < count; ++i) {
    // Five waves of 10 on a radius of 50, plus 0, 0.03 or 0.06 in turn as the roughness of a
    // trace. The shift by 50 to the left puts the point for i = 0 at the origin, where the path
    // begins.
    const double angle = 6.2831853 * i / count,
                 radius = 50 + 10 * std::sin(5 * angle) + i % 3 * 0.03;
    AppendLine(trace, 0, {radius * std::cos(angle) - 50, radius * std::sin(angle)});
  }
  SetClosed(trace, 0, true);
  for (auto _ : state) {
    benchmark::DoNotOptimize(ContoursOf(trace, VGSide::Inside, 5, VGCorner::Round));
  }
  state.SetComplexityN(count);
}
BENCHMARK(ContourOfATrace)
    ->Arg(100)
    ->Arg(1000)
    ->Arg(10000)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);

// A line of 105 letters whose solids run into each other. The argument 1 asks for perspective.
void ExtrudeText(benchmark::State& state) {
  std::string line;
  for (int i = 0; i < 7; ++i) line += "Hamburgefonstiv";
  const CurveData text = TextOutline({line, "DejaVu Serif", 200});
  // Lies 500 along y from the middle of the text, and is used only by the run with perspective.
  const TNodeSimple vanishingPoint = BoxOf(text).Centre() + TNodeSimple{0, 500};
  for (auto _ : state) {
    benchmark::DoNotOptimize(state.range(0) ? ExtrudedInPerspective(text, vanishingPoint, 0.2)
                                            : ExtrudedInParallel(text, {30, 20}));
  }
}
BENCHMARK(ExtrudeText)->DenseRange(0, 1)->Unit(benchmark::kMillisecond);

void OutlineOfText(benchmark::State& state) {
  // Grows by whole pieces of 16 characters, the \r included, so the arguments 16 and 1600 give
  // exactly 1 and 100 pieces, and the N set below is the true length.
  std::string text;
  while (static_cast<int>(text.size()) < state.range(0)) text += "Hamburgefonstiv\r";
  for (auto _ : state) benchmark::DoNotOptimize(TextOutline({text, "DejaVu Serif", 20}));
  state.SetComplexityN(state.range(0));
}
BENCHMARK(OutlineOfText)->Arg(16)->Arg(1600)->Complexity()->Unit(benchmark::kMillisecond);

}  // namespace
