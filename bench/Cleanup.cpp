// The clean-up tools on the large drawings that customers bring.
#include <benchmark/benchmark.h>

#include <numbers>

#include "base/Message.h"
#include "cleanup/DuplicateCurves.h"
#include "cleanup/DuplicateEdges.h"
#include "cleanup/Intersections.h"
#include "cleanup/SmartDivider.h"
#include "cleanup/search/Search.h"
#include "cleanup/slice/Slice.h"
#include "curves/CurveEdit.h"
#include "curves/ModelData.h"
#include "drawing/binding/HostTest.h"

namespace cleanup {

namespace {

// The division is done in whole numbers before the factor 10.0 applies: index 85 in 50 columns is
// column 35 of row 1, at (350, 10).
TNodeSimple GridPlace(int index, int columns) {
  return {index % columns * 10.0, index / columns * 10.0};
}

CurveData Circle(TNodeSimple centre, double radius) {
  return DataOf(TZelkOnePath::CreatePathCircle(centre, radius));
}

// Times the work on a new drawing of the given curves, all selected. Questions get the answer Yes.
void Measure(benchmark::State& state, int count, const std::function<CurveData(int)>& curve,
             const std::function<void(Progress&)>& work) {
  // Kept so that the automatic Yes ends with this benchmark and does not answer for the ones after
  // it.
  const Questioner before = CurrentQuestioner();
  CurrentQuestioner().message = [](auto...) { return Answer::kYes; };
  for (auto _ : state) {
    state.PauseTiming();
    // The work changes the drawing, so each pass gets a fresh one, built and selected while the
    // clock stands still.
    HostTest::NewDocument();
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    for (int i = 0; i < count; ++i) layer.CreateCurve(IVGCurve::Create(curve(i)));
    layer.Shapes().Select();
    state.ResumeTiming();
    Progress unseen;
    work(unseen);
  }
  // Counts what the last pass left on the layer, which shows whether the work did anything.
  state.counters["shapes"] = ActiveDocument().ActiveLayer().Shapes().Count();
  CurrentQuestioner() = before;
}

// One path of 20,000 cubics, which runs round a ring in a thousand loops.
CurveData Loops(int) {
  // Takes fractions of a step as well, for the control points. The large circle is run through
  // once and the small one a thousand times, so a loop has 20 cubics. It moves on by about 6.3
  // along the ring, less than its width of 10, so neighbouring loops cross.
  const auto point = [](double i) {
    const double turn = i / 20000 * 2 * std::numbers::pi;
    return RotatePoint({}, {1000, 0}, turn) + RotatePoint({}, {5, 0}, turn * 1000);
  };
  CurveData curve;
  AddSubPath(curve, point(0));
  for (int i = 1; i <= 20000; ++i)
    AppendCurve(curve, 0, point(i), point(i - 0.67), point(i - 0.33));
  return curve;
}

void CleanupCrossings(benchmark::State& state) { Measure(state, 1, Loops, FindIntersections); }
BENCHMARK(CleanupCrossings)->Unit(benchmark::kMillisecond);

void CleanupDuplicates(benchmark::State& state) {
  // Only 40,000 places exist, so the last 10,000 circles repeat the first ones: circle 40,003 lies
  // exactly on circle 3. Circles at different places, of radius 4 and 10 apart, do not touch.
  Measure(
      state, 50000, [](int i) { return Circle(GridPlace(i % 40000, 200), 4); },
      [&](Progress& progress) { FindDuplicates({.eachPath = state.range(0) == 1}, progress); });
}
BENCHMARK(CleanupDuplicates)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void CleanupDuplicateEdges(benchmark::State& state) {
  const auto tile = [](int i) {
    // Starts as a rectangle without size at its grid place and is widened by 5. Places are 10
    // apart, so neighbouring tiles meet along a whole side, and these are the duplicate edges.
    return DataOf(TZelkOnePath::CreatePathRectangle(
        Widened(MakeRect(GridPlace(i, 80), GridPlace(i, 80)), 5)));
  };
  Measure(state, 6250, tile, [](Progress& progress) { RemoveDuplicateEdges({}, progress); });
}
BENCHMARK(CleanupDuplicateEdges)->Unit(benchmark::kMillisecond);

// With 1, the hole of each ring is a copy of its outer contour.
void CleanupDivider(benchmark::State& state) {
  const double hole = state.range(0) == 1 ? 4 : 2;
  const auto rings = [&](int) {
    CurveData curve;
    // Both circles of a pair share the centre i / 2, the even one being the hole, so 5000 circles
    // make 2500 rings in a single curve.
    for (int i = 0; i < 5000; ++i)
      AppendCurveData(curve, Circle(GridPlace(i / 2, 50), i % 2 == 0 ? hole : 4));
    return curve;
  };
  Measure(state, 1, rings, [](Progress& progress) { SplitCompoundCurves(true, progress); });
}
BENCHMARK(CleanupDivider)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// The master is a circle that holds most of the others.
void CleanupSearch(benchmark::State& state) {
  // The last of the 100,000 shapes is the large circle. The others fill a square about 3160 wide,
  // of which it covers some 70 per cent.
  const auto circle = [](int i) {
    return i == 99999 ? Circle({1500, 1500}, 1500) : Circle(GridPlace(i, 316), 4);
  };
  Measure(state, 100000, circle, [&](Progress& progress) {
    // RunSearch takes its master from the selection, so the selection made by Measure is first cut
    // down to one shape.
    IVGShapeRange({ActiveDocument().Selection().Shape(1)}).Select();
    RunSearch(static_cast<SearchMode>(state.range(0)), SearchMaster::OfSelectedShape(), {},
              progress);
  });
}
BENCHMARK(CleanupSearch)->Arg(0)->Arg(3)->Arg(4)->Unit(benchmark::kMillisecond);

void CleanupSlices(benchmark::State& state) {
  Measure(
      state, 5000, [](int i) { return Circle(GridPlace(i, 71), 4); },
      [](Progress& progress) {
        // The grid is about 710 wide, so a slice is about 35 wide while circles stand 10 apart,
        // and many cuts go through circles.
        SliceSelection({.overlap = 0, .columnCount = 20, .rowCount = 20}, progress);
      });
}
BENCHMARK(CleanupSlices)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace cleanup
