// The large jobs of the CAD tools, from the click on OK to the drawing.
#include <benchmark/benchmark.h>

#include "cad/Common.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cad {

namespace {

// Half of its corners point inwards.
void DrawStar(TNodeSimple centre, int corners, double outer, double inner) {
  CurveData star;
  const int path = AddSubPath(star, centre + Towards(0) * outer);
  // Even corners lie on the outer radius and odd ones on the inner. With 20 corners, i = 1 stands
  // at 18 degrees on the inner radius. The count must be even, or the closing line would join two
  // outer corners.
  for (int i = 1; i < corners; ++i)
    AppendLine(star, path,
               centre + Towards(Radians(360.0 * i / corners)) * (i % 2 ? inner : outer));
  SetClosed(star, path, true);
  ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(star)));
}

// Stars of 100 across stand 110 apart, 40 to a row, so they never touch.
void DrawStars(int count) {
  for (int i = 0; i < count; ++i) DrawStar({i % 40 * 110.0, i / 40 * 110.0}, 20, 50, 35);
}

void DrawLetters(int count) {
  constexpr std::string_view kText = "SIGNSANDBANNERSCUTTODAY";
  for (int i = 0; i < count; ++i) {
    const std::string letter(1, kText[i % kText.size()]);
    ActiveDocument().ActiveLayer().CreateText(i % 25 * 150, i / 25 * 150, letter, "", 400);
  }
}

// Each cut line lies under its print.
void DrawStickers(int count) {
  // All cut lines are drawn before the first print, so the two shapes of one sticker are count
  // places apart in the drawing order. The loop variable is a std::string so that the comparison
  // below looks at the text and not at pointers.
  for (const std::string name : {"cut", "print"}) {
    for (int i = 0; i < count; ++i) {
      const double x = i % 100 * 20, y = i / 100 * 20;
      const IVGShape shape = ActiveDocument().ActiveLayer().CreateRectangle(x, y, x + 18, y + 18);
      shape.SetName(name);
      if (name == "print") shape.Fill().SetColor(IVGColor());
    }
  }
}

// The drawing is made and selected once. Each pass then sets up the tool with the clock stopped,
// times the press of OK alone, and undoes the result so that the next pass meets the same drawing.
void CadJob(benchmark::State& state, void (*draw)(), const char* steps) {
  ToolRun run;
  run.Do(draw);
  run.Select("all");
  for (auto _ : state) {
    state.PauseTiming();
    PerformSteps(run, steps);
    state.ResumeTiming();
    run.Press("OK");
    state.PauseTiming();
    // A message means that the job did not go through as meant, so the run is reported as an error
    // instead of a time.
    if (!run.Messages().empty()) state.SkipWithError("The tool has complained.");
    run.Undo();
    state.ResumeTiming();
  }
}

// The lambda captures nothing, which lets it turn into the plain function pointer that CadJob
// takes. So draw can use only constants and names of namespace scope.
#define CAD_JOB(name, draw, steps)       \
  BENCHMARK_CAPTURE(                     \
      CadJob, name, [] { draw; }, steps) \
      ->Unit(benchmark::kMillisecond)    \
      ->MeasureProcessCPUTime()          \
      ->UseRealTime()

// 500 stars of 20 corners make the 10,000 fillets.
CAD_JOB(Fillets10000, DrawStars(500), "--tool 18 --set nnTubeRoundD=2");
CAD_JOB(Fillets10000InOnePath, DrawStar({}, 10000, 20000, 19990), "--tool 18 --set nnTubeRoundD=2");
// Only half of the 10,000 corners point inwards, hence 5000.
CAD_JOB(InnerFillets5000InOnePath, DrawStar({}, 10000, 20000, 19990),
        "--tool 18 --set nnTubeRoundD=2 --set Method=#4");
CAD_JOB(DogBones10000, DrawStars(1000), "--tool 43:22 --set Features=#3 --set FLeafSize2=6");
CAD_JOB(CenterOf20000Points, DrawStar({}, 20000, 2000, 1995), "--tool 43:35");
CAD_JOB(NumbersIn500Letters, DrawLetters(500), "--tool 43:37");
CAD_JOB(GroupedNumbersIn10000Stickers, DrawStickers(10000),
        "--select cut --tool 43:37 --set NumGroup=1");
CAD_JOB(ForceFillet100Letters, DrawLetters(100), "--tool 43:20 --set Radius=2");

}  // namespace

}  // namespace cad
