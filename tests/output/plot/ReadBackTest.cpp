// Another program reads the plot file, and a drag knife that follows it must cut the drawing.
#include "CutPlot.h"
#include "bridge/Selection.h"
#include "output/MachineFiles.h"

namespace output {

namespace {

// The way of a tip that is dragged behind the carriage, and lands pointing as it was lifted.
Strokes CutByDragKnife(const Strokes& carriage, double offset) {
  constexpr double kStep = 0.02;
  // A unit vector from the tip towards the carriage. It is declared outside the loop, so a stroke
  // starts with the direction in which the one before it ended.
  TNodeSimple blade{0, 1};
  Strokes cuts;
  for (const TNodeSimpleArr& stroke : carriage) {
    TNodeSimpleArr& tip = cuts.emplace_back(1, stroke[0] - blade * offset);
    for (std::size_t i = 1; i < stroke.size(); ++i) {
      // A way of 0.05 gives 2.5, so 3 steps. Two equal points give 0 steps, and the inner loop,
      // which divides by this number, does not run.
      const double steps = std::ceil(Distance(stroke[i - 1], stroke[i]) / kStep);
      for (int step = 1; step <= steps; ++step) {
        const TNodeSimple axis = Between(stroke[i - 1], stroke[i], step / steps);
        // The tip is pulled straight towards the new axis and then set exactly offset behind it.
        // With an offset of 0 the old tip is the old axis, so the cut is the carriage's own way.
        blade = (axis - tip.back()) * (1 / Distance(axis, tip.back()));
        tip.push_back(axis - blade * offset);
      }
    }
  }
  return cuts;
}

// By how much the cut strays from the outline, or misses one of its nodes.
double Deviation(const TNodeSimpleArr& cut, const TZelkOnePath& outline) {
  constexpr std::size_t kSettling = 25;  // steps in which the knife turns into the line
  double farthest = 0;
  for (std::size_t i = kSettling; i < cut.size(); i += 5) {
    farthest = std::max(farthest, outline.DistanceToPoint(cut[i]));
  }
  // The check in the other direction: each node needs a point of the cut near it. Without this a
  // cut that stops halfway along the outline would pass.
  for (const TZelkOneSegment& segment : outline.Segment) {
    const auto away = [&](TNodeSimple point) { return Distance(point, segment.EndNode); };
    farthest = std::max(farthest, away(std::ranges::min(cut, {}, away)));
  }
  return farthest;
}

struct Job {
  const char* name;
  bool turned = false, mirror = false;
  int wide = 100, high = 100;  // percent
  double knife = 0, overcut = 0;
  const char* more = "";  // for the plotter's section
  // PrintToStringParamName takes the test's name from here, so names must be unique and made of
  // letters, digits or underscores.
  friend void PrintTo(const Job& job, std::ostream* out) { *out << job.name; }
};

class ReadBack : public CutPlot, public testing::WithParamInterface<Job> {
 protected:
  // The paths of the drawing, where they belong in the plotter's axes.
  std::vector<TZelkOnePath> Expected(const Job& job) {
    TZelkShapes shapes;
    run.Do([&] { ReadSelection(shapes); });
    const TRectDbl box = shapes.BoundBox();
    const auto place = [&](TNodeSimple point) {
      // Swapping the axes alone would give a mirror image, so a turned drawing counts X from the
      // right. With mirror as well the two cancel, and X counts from the left.
      const bool fromTheRight = job.mirror != job.turned;
      const double x = (fromTheRight ? box.Right - point.X : point.X - box.Left) * job.wide / 100;
      // 30 and 7 are the PositionDX and PositionDY that the test sets. Without a knife the margin
      // is 0.1, so the corner from which X and Y count lands at (30.1, 7.1) before the axes are
      // swapped.
      const double y = (point.Y - box.Bottom) * job.high / 100, margin = job.knife + 0.1;
      const TNodeSimple placed{x + 30 + margin, y + 7 + margin};
      return job.turned ? TNodeSimple{placed.Y, placed.X} : placed;
    };
    std::vector<TZelkOnePath> paths = shapes.Shape.at(0).Curve.Path;
    for (TZelkOnePath& path : paths) {
      for (int i = 0; i < path.SegmentCount(); ++i) path.Segment[i].Transform(place);
      path.ApproximatePath(8, 1e-6);
    }
    return paths;
  }
};

TEST_P(ReadBack, TheKnifeCutsEveryOutlineAndNothingElse) {
  const Job& job = GetParam();
  run.Do([] { ActiveDocument().ActiveLayer().CreateText(-40, 90, "R&4", "DejaVu Sans", 150); });
  Write(kPlottersFile, "[Cutter]\nRotateAxis=" + std::to_string(job.turned) +
                           "\nKnifeOffset=" + std::to_string(job.knife) + "\n" + job.more);
  Do("--select all --tool 1 --set PageControl1=Layout --set PositionDX=30 --set PositionDY=7 "
     "--set SizeScaleLock=0");
  run.Set("SizeWScale", std::to_string(job.wide));
  run.Set("SizeHScale", std::to_string(job.high));
  Do("--set PageControl1=Prepress --set CloseCurve=1 --set ChangeFirstPointCombo=#2");
  run.Set("CloseCurveVal", std::to_string(job.overcut));
  run.Set("Mirror", std::to_string(job.mirror));
  run.Press("ButtonPLOT");

  const std::vector<TZelkOnePath> outlines = Expected(job);
  const Strokes cuts = CutByDragKnife(DrawnByHp2xx(sent.at(0)), job.knife);
  ASSERT_EQ(cuts.size(), outlines.size());
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    EXPECT_LT(Deviation(cuts[i], outlines[i]), job.knife > 0 ? 0.15 : 0.07) << "outline " << i;
    // The carriage runs past the start by the overcut, so the ends of a cut lie about that far
    // apart, and meet where it is 0.
    EXPECT_NEAR(Distance(cuts[i].front(), cuts[i].back()), job.overcut, 0.25) << "outline " << i;
  }
}

// The last job is filled by position: turned, mirror, wide, high, knife, overcut. A new field
// between these in Job would shift its values.
const Job kJobs[] = {
    {.name = "Plain"},
    {.name = "Turned", .turned = true, .more = "OneComandPerCurve=1\nHPGLDEV=,"},
    {.name = "MirroredAndScaled", .mirror = true, .wide = 150, .high = 60},
    {.name = "WithKnifeOffset", .knife = 0.5},
    {"AllTogether", true, true, 80, 120, 0.25, 2},
};
INSTANTIATE_TEST_SUITE_P(CutPlot, ReadBack, testing::ValuesIn(kJobs),
                         testing::PrintToStringParamName());

}  // namespace

}  // namespace output
