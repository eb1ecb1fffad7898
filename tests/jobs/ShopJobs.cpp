// The first three jobs of docs/jobs.md, from an empty settings folder to the files for the machine.
#include <gtest/gtest.h>

#include <numbers>

#include "Examples.h"
#include "desk/Steps.h"
#include "model/PathWalk.h"
#include "output/MachineFiles.h"
#include "output/Outlines.h"

namespace {

using namespace output;
using Messages = std::vector<std::string>;

// Makes one path per stroke, so the path count of the result is the number of strokes.
TZelkOneCurve CurveThrough(const Strokes& strokes) {
  TZelkOneCurve curve;
  for (const TNodeSimpleArr& stroke : strokes) curve.AddPath(PathThrough(stroke));
  return curve;
}

// Takes the curve by value and changes that copy, so the caller's curve stays as it was. The
// approximation comes after the nodes have moved.
TZelkOneCurve Mapped(TZelkOneCurve curve, const std::function<TNodeSimple(TNodeSimple)>& map) {
  for (TZelkOnePath& path : curve.Path) path.Transform(map);
  curve.ApproximateCurve(8, 1e-5);
  return curve;
}

// Shifts the curve so that the lower left corner of its box lands on the given corner. With a box
// that starts at (30, 40) and the corner (10, 10), the point (35, 60) goes to (15, 30). Curves
// from different origins can be compared after this.
TZelkOneCurve WithCornerAt(TNodeSimple corner, const TZelkOneCurve& curve) {
  const TRectDbl box = curve.BoundBox();
  return Mapped(curve, [&](TNodeSimple p) {
    return p - TNodeSimple{box.Left, box.Bottom} + corner;
  });
}

double LengthOf(const TZelkOneCurve& curve) {
  double length = 0;
  for (const TZelkOnePath& path : curve.Path) length += path.Length();
  return length;
}

// How far the nodes of each lie from the other, at most.
double Deviation(const TZelkOneCurve& a, const TZelkOneCurve& b) {
  double farthest = 0;
  // Measures both ways, since one way can miss a path that the other curve lacks: the nodes of the
  // smaller curve may all lie on the larger one.
  for (const auto& [from, to] : {std::pair{&a, &b}, {&b, &a}}) {
    for (const TZelkOnePath& path : from->Path) {
      for (const TZelkOneSegment& segment : path.Segment)
        farthest = std::max(farthest, to->DistanceToPoint(segment.EndNode));
    }
  }
  return farthest;
}

// Each test drives its own ToolRun, by step strings through Do and Written, and by run.Do where it
// needs the document itself.
class ShopJobs : public testing::Test {
 protected:
  void Do(const std::string& steps) { PerformSteps(run, steps); }

  // Returns the file that the steps ask a name for.
  std::string Written(const std::string& name, const std::string& steps) {
    // The answer has to be in place before the steps run, because they ask for the name on the
    // way. The messages are taken and dropped afterwards, so a test that cares about earlier ones
    // must look at them before it calls Written.
    run.Answer(ProductPath("C:/Zelk/" + name).string());
    Do(steps);
    run.Messages();
    return ScratchFolder::Read("C:/Zelk/" + name);
  }

  ToolRun run;
};

TEST_F(ShopJobs, VinylLetteringIsCutOnceAndChargedByTheRoll) {
  const std::string letters = "G,A,R,D,E,N,C,E-2,N-2,T,R-2,E-3";
  run.Open(Example("letters-to-cut.svg"));
  run.Select(letters);
  // Measured before the duplicate is added, as the yardstick for the nested letters.
  const TZelkOneCurve lettering = SelectedOutlines(run);
  // Plants one duplicate in the selection for the next tool to find and report.
  run.Do([] { ActiveDocument().Selection().Shape(1).Duplicate().AddToSelection(); });

  Do("--tool 21 --answer Yes --press OK");
  EXPECT_TRUE(run.Messages().at(0).starts_with("warning: Found duplicates: 1"));
  Do("--tool 0 --set 'Sheet width=600' --set 'Sheet height=3000' --set 'Edge padding=10' "
     "--press Apply --press OK");
  const TZelkOneCurve nested = SelectedOutlines(run);
  // The same number of paths and the same length show that the duplicate is gone and that no
  // letter was resized or lost. Positions are not compared, as nesting moves the letters.
  ASSERT_EQ(nested.PathCount(), lettering.PathCount());
  EXPECT_NEAR(LengthOf(nested), LengthOf(lettering), 0.1);

  Do("--tool 6 --press 'Automatic weeding lines' --set WLA_gap=5 --set WLA_shorter=1 "
     "--set WLA_BB=1 --press 'Apply lines' --press 'Apply result' --press Close");
  const TZelkOneCurve weeding = SelectedOutlines(run);
  EXPECT_GT(weeding.PathCount(), 5);
  // Samples each weeding line in steps of 2 and wants no sample inside a letter.
  for (const TZelkOnePath& line : weeding.Path) {
    for (double along = 0; along < line.Length(); along += 2)
      ASSERT_FALSE(nested.IsPointInsideCurve(line.PlaceAt(along).position));
  }

  Do("--select " + letters + ",weedline --do Group");
  const TZelkOneCurve job = SelectedOutlines(run);
  const TRectDbl box = job.BoundBox();
  EXPECT_LE(box.Width(), 600);
  EXPECT_LT(box.Height(), 1200);
  const TZelkOneCurve cut =
      CurveThrough(DrawnByHp2xx(Written("letters.plt", "--tool 1 --press ButtonPLOT")));
  // A roll cutter has its origin on the right, and X along the roll.
  const auto onTheRoll = [](TNodeSimple p) { return TNodeSimple{p.Y, -p.X}; };
  // The quarter turn puts a job 600 wide at Y from -600 to 0; moving its corner to (0.1, 0.1)
  // brings that to 0.1 up to 600.1, where the plot can be laid over it.
  EXPECT_LT(Deviation(cut, WithCornerAt({0.1, 0.1}, Mapped(job, onTheRoll))), 0.15);
  EXPECT_NEAR(LengthOf(cut), LengthOf(lettering) + LengthOf(weeding), 10);

  Do("--tool 4 --press Options --set ecUnits=M --set PageControl1=Material --set mPrice=4.5 "
     "--set PageControl1=Service --set sPrice=0.8 --set sCalculateAs=Perimeter --press Close "
     "--press Close --tool 4");
  const std::string totals = run.Table("ListBox1").back();
  // Material is charged by the length taken from the roll, whatever the width, and service by the
  // length of the cut; the division turns millimetres into metres. A job 1000 high with 20000 of
  // outline costs 4.5 + 16 = 20.5. The text cut from the table row starts with its tab, which
  // std::stod skips.
  EXPECT_NEAR(std::stod(totals.substr(totals.rfind('\t'))),
              (4.5 * box.Height() + 0.8 * LengthOf(job)) / 1000, 0.02);
  EXPECT_EQ(run.Messages(), Messages{});
}

// Whatever comes next must do the same as when the sticker and its line were grouped by hand.
TEST_F(ShopJobs, AStickerAndItsLiveContourAreOnePart) {
  for (const std::string job : {"--tool 0 --press Apply --press OK", "--tool 7 --press OK",
                                "--tool 31:6 --press Apply --key Escape"}) {
    SCOPED_TRACE(job);
    std::string plots[2];
    TZelkOneCurve results[2];
    // Both rounds open the file afresh and differ only in the regrouping, so any difference in the
    // results comes from the live contour.
    for (const int byHand : {0, 1}) {
      run.Open(Example("one-sticker.svg"));
      Do("--select all --tool 31:4 --set Offset=3 --press Apply --key Escape");
      if (byHand) Do("--do 'Break apart' --do Group");
      // Plotted before the job runs, so the plots compare the sticker as it is and the results
      // compare what the job makes of it.
      plots[byHand] = Written("sticker.plt", "--tool 1 --press ButtonPLOT");
      Do(job + " --select all");
      results[byHand] = SelectedOutlines(run);
    }
    EXPECT_EQ(plots[0], plots[1]);
    EXPECT_NEAR(LengthOf(results[0]), LengthOf(results[1]), 1e-6);
    EXPECT_EQ(results[0].BoundBox(), results[1].BoundBox());
  }
}

TEST_F(ShopJobs, StickersAreCutWhereTheyLieBetweenThePrintedMarks) {
  run.Open(Example("one-sticker.svg"));
  Do("--select all --tool 31:4 --set Offset=3 --press Apply --key Escape --do 'Break apart'");
  // Kept outside the lambda, because the contour is selected again in a later step, when the tool
  // is already open.
  IVGShape contour, artwork;
  run.Do([&] {
    contour = ActiveDocument().Selection().Shape(1);
    artwork = ActiveDocument().Selection().Shape(2);
    // The two assign buttons work on what is selected at that moment, so the artwork is selected
    // alone for the first and the contour for the second.
    IVGShapeRange({artwork}).Select();
  });
  Do("--tool 33 --press ButtonImageAssign");
  run.Do([&] { IVGShapeRange({contour}).Select(); });
  Do("--press ButtonContourAssign --set VBlockWidth=400 --set VBlockHeight=280 --set VBlockFill=1 "
     "--set VBlockDistance=3 --set 'PageControl1=Cropmark type' --set VMethod=Roland --set VGap=5 "
     "--set VMarkWithFilename=1 --press Apply --key Escape");
  // Looked at here because Written drops the messages.
  EXPECT_EQ(run.Messages(), Messages{});
  const std::string plot = Written(
      "stickers.plt",
      "--tool 1 --set PageControl1=Prepress --set 'CropMarkCB=Roland GX' --press ButtonPLOT");

  // The cutter sees only the print: its circles, and the red grounds of the stickers.
  Do("--do Delete --select all");
  TZelkOneCurve circles, grounds;
  for (const TZelkOnePath& path : SelectedOutlines(run).Path) {
    // Sorts the printed outlines by size. A ground is wider than 70; a mark is 10 wide with the
    // area of a circle of radius 5, 25 pi = 78.54, which a square of the same width, with 100,
    // does not have. The area is taken without its sign, so the direction of a path does not
    // matter.
    if (path.Width() > 70) grounds.AddPath(path);
    if (std::abs(path.Width() - 10) < 0.01 && std::abs(std::abs(path.Area()) - 78.54) < 0.1)
      circles.AddPath(path);
  }
  ASSERT_EQ(circles.PathCount(), 4);
  ASSERT_EQ(grounds.PathCount(), 12);
  const TRectDbl marks = circles.BoundBox();
  TNodeSimple between;
  ASSERT_EQ(std::sscanf(plot.substr(plot.find("CROPMARK")).c_str(), "CROPMARK 200,200,%lf,%lf,4",
                        &between.X, &between.Y),
            2);
  // The plot gives the distance between the centres of the marks in units of 1/40 mm. The box
  // reaches half a diameter past the centres on either side, hence the 10: marks with a box 400
  // wide are 390 apart, or 15600 units.
  EXPECT_NEAR(between.X / 40, marks.Width() - 10, 0.05);
  EXPECT_NEAR(between.Y / 40, marks.Height() - 10, 0.05);

  // hp2xx gets just the drawing commands from the first pen-up to the page end, behind an IN of
  // their own.
  const std::size_t start = plot.find("PU");
  const Strokes cuts = DrawnByHp2xx("IN;" + plot.substr(start, plot.find("!PG") - start));
  ASSERT_EQ(cuts.size(), 12u);
  for (const TNodeSimpleArr& cut : cuts) {
    EXPECT_EQ(cut.front(), cut.back());
    // The plot counts from the lower left corner of the marks' box, so that corner is added before
    // measuring. The 3 is the Offset of the contour.
    for (const TNodeSimple point : cut)
      ASSERT_NEAR(grounds.DistanceToPoint(point + TNodeSimple{marks.Left, marks.Bottom}), 3, 0.1);
  }
}

// The ways of the cutter at that depth, in the order of cutting.
TZelkOneCurve CutsAt(double depth, const std::vector<Move>& moves) {
  Strokes cuts;
  for (const Move& move : moves) {
    // Moves that end at another height are passed over, and a move that comes down to this depth
    // opens a new stroke with its end point. A plunge at (0, 0) followed by a cut to (10, 0) gives
    // the stroke (0, 0), (10, 0). The first move that ends at this depth must come from another
    // height, since there is no stroke to add to before that.
    if (move.toZ != -depth) continue;
    if (move.fromZ != -depth) cuts.emplace_back();
    cuts.back().push_back(move.to);
  }
  return CurveThrough(cuts);
}

TEST_F(ShopJobs, TheRouterClearsEveryCornerOfABoxAndHarmsNoPart) {
  // Half of the 6 that is set below both as the Size of the dog-bones and as the tool diameter.
  constexpr double kRadius = 3;
  Do("--tool 53 --set SBWidth=300 --set SBHeight=150 --set SBDepth=200 --set SBFingerWidth=30 "
     "--set FMaterialThickness=9 --press Apply --press OK --do Ungroup --do 'Break apart'");
  int innerCorners = 0;  // A square-cornered outline has four more outer corners than inner ones.
  for (const TZelkOnePath& part : SelectedOutlines(run).Path) {
    int corners = 0;
    for (int i = 0; i < part.SegmentCount(); ++i) {
      const TZelkOneSegment &in = part.Segment[i],
                            &out = part.Segment[(i + 1) % part.SegmentCount()];
      // The cross product of two sides that run on in one line is zero, so a node in the middle of
      // a straight side is no corner. The remainder above pairs the last side with the first.
      corners += std::abs(Cross(in.EndNode - in.StartNode, out.EndNode - out.StartNode)) > 1;
    }
    // With four more outer corners than inner ones, the inner ones are half of what exceeds four:
    // a plain rectangle has (4 - 4) / 2 = 0, an outline with 12 corners has 4.
    innerCorners += (corners - 4) / 2;
  }

  Do("--tool 43:22 --set Features=#3 --set Size=6 --press OK --select all "
     "--tool 0 --set 'Sheet width=800' --set 'Sheet height=600' --set 'Edge padding=10' "
     "--set 'Minimum distance=12' --press Apply --press OK "
     "--tool 52 --set FBestDirection=Nearest --set FSequenceCB=Child-parent "
     "--set FChangeFirstPoint=Nearest --set FLeaveOriginal=0 --press Apply --press OK");
  EXPECT_EQ(run.Messages(), Messages{});
  // The same corner as TableGapX and TableGapY below, so the parts and the G-code share their
  // coordinates.
  const TZelkOneCurve parts = WithCornerAt({10, 10}, SelectedOutlines(run));
  ASSERT_EQ(parts.PathCount(), 6);
  EXPECT_LE(parts.BoundBox().Right, 790);
  EXPECT_LE(parts.BoundBox().Top, 590);

  const std::vector<Move> moves = ReadGCode(
      Written("box.cnc",
              "--tool 57 --set MethodPage=Tools --set ToolD=6 --set 'MethodPage=CNC parameters' "
              "--set TableGapX=10 --set TableGapY=10 --set MethodPage=Main --set JobDepth=9 "
              "--set JobPassCount=3 --set 'JobContourMethod=2D cutting outside' --press Export "
              "--press Close"));
  // A rapid move may not travel within the material; one that stays on its point is let through.
  for (const Move& move : moves)
    ASSERT_FALSE(move.rapid && move.InMaterial() && move.from != move.to);
  // The job goes down in three passes. Taking the full depth alone leaves one way per part instead
  // of three.
  const TZelkOneCurve cuts = CutsAt(9, moves);
  ASSERT_EQ(cuts.PathCount(), 6);
  for (const TZelkOnePath& cut : cuts.Path) {
    // The centre of the cutter stays one radius away from the nearest outline, so it neither cuts
    // into a part nor leaves material on it.
    for (const TNodeSimple point : PolylineOf(cut))
      ASSERT_NEAR(parts.DistanceToPoint(point), kRadius, 0.05);
  }
  // The cutter reaches every point of every outline, also the far ends of the dog-bones.
  int bones = 0;
  for (const TZelkOnePath& part : parts.Path) {
    for (double along = 0; along < part.Length(); along += 2)
      ASSERT_NEAR(cuts.DistanceToPoint(part.PlaceAt(along).position), kRadius, 0.05);
    double arcs = 0;
    // Adds up the segments that are not straight. A dog-bone counts as a half circle of radius 3,
    // about 9.42 long, so arcs of 37.7 in one part make four bones.
    for (const TZelkOneSegment& segment : part.Segment)
      arcs += segment.Type_ == 0 ? 0 : segment.ApproxLength();
    bones += static_cast<int>(std::lround(arcs / (std::numbers::pi * kRadius)));
  }
  EXPECT_EQ(bones, innerCorners);

  // The DXF file holds the same parts, in the order in which the router cuts them.
  const TZelkOneCurve exported = WithCornerAt(
      {10, 10}, CurveThrough(ReadDxf(Written("box.dxf", "--tool 46 --press Export"), 1)));
  ASSERT_EQ(exported.PathCount(), 6);
  for (int i = 0; i < 6; ++i) {
    for (const TNodeSimple point : PolylineOf(exported.Path[i]))
      ASSERT_LT(parts.DistanceToPoint(point), 0.02);
    // Compares the paths index by index, which checks the order too. The cutter's way surrounds
    // its part at an even distance, so both boxes have the same centre.
    EXPECT_LT(Distance(exported.Path[i].BoundBox().Centre(), cuts.Path[i].BoundBox().Centre()),
              0.05);
  }

  // The estimate is for one pass; with a factor for three it is near what the feed rate needs.
  Do("--tool 5 --set FormView=Extended --set etDSK=3 --press Close --tool 5");
  int minutes = 0;
  // The pattern asks for zero hours, so an estimate of an hour or more does not match and fails
  // here.
  ASSERT_EQ(std::sscanf(run.Get("EditTime").c_str(), "0h. %dm.", &minutes), 1);
  // The cuts hold the last of three passes, hence the factor. At 7000 per minute, 14000 of cuts
  // take 3 * 14000 / 7000 = 6 minutes.
  EXPECT_NEAR(minutes, 3 * LengthOf(cuts) / 7000, 2);
}

}  // namespace
