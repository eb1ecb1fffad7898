// The jobs 4 to 6 of docs/jobs.md, from an empty settings folder to what the workshop gets.
#include <gtest/gtest.h>

#include <set>

#include "Examples.h"
#include "curves/Areas.h"
#include "curves/CurveMeasure.h"
#include "desk/Steps.h"
#include "output/MachineFiles.h"
#include "output/Outlines.h"
#include "variable/Scanner.h"

namespace {

using output::Strokes;
using Texts = std::multiset<std::string>;

// The values are the colour numbers that follow group code 62 in the exported DXF.
enum class DxfColor { kBlack = 0, kRed = 1 };

// Picks the polylines of one colour out of the DXF text and hands them to ReadDxf as a shorter
// file. Each find starts one character past the last hit, so the loop moves on and ends when
// nothing more is found.
Strokes LinesIn(const std::string& dxf, DxfColor color) {
  const std::string start =
      "POLYLINE\r\n8\r\n0\r\n62\r\n" + std::to_string(static_cast<int>(color));
  std::string chosen;
  // The carriage return after the number keeps colour 1 from also matching 10 or 11. The search
  // starts at the word POLYLINE, so the group code 0 in front of it is put back by hand.
  for (auto at = dxf.find(start + '\r'); at != dxf.npos; at = dxf.find(start + '\r', at + 1))
    chosen += "0 " + dxf.substr(at, dxf.find("SEQEND", at) - at) + "SEQEND ";
  return output::ReadDxf(chosen, 1);
}

// The boxes of the closed lines that have this size.
std::vector<TRectDbl> PartsOfSize(const Strokes& lines, double width, double height) {
  std::vector<TRectDbl> parts;
  for (const TNodeSimpleArr& line : lines) {
    const TRectDbl box = output::PathThrough(line).BoundBox();
    // Width and height count in this order: a part of 90 by 50 that lies turned, as 50 by 90, is
    // not found.
    const double error = Distance({box.Width(), box.Height()}, {width, height});
    if (line.front() == line.back() && error < 0.01) parts.push_back(box);
  }
  return parts;
}

// Wants the parts inside the sheet and at least the gap away from each other, within the
// tolerances.
void ExpectOnSheet(const std::vector<TRectDbl>& parts, double width, double height, double gap) {
  constexpr double kMargin = 0.11;  // The export keeps a tenth away from its origin.
  for (const TRectDbl& a : parts) {
    EXPECT_GE(std::min(a.Left, a.Bottom), 0);
    EXPECT_LE(std::max(a.Right - width, a.Top - height), kMargin);
    for (const TRectDbl& b : parts) {
      // Both loops run over the same vector, so stopping at the part itself checks each pair once.
      if (&a == &b) break;
      // Two boxes are apart when one of the four sides leaves room. With one from 0 to 10 and the
      // other from 15 to 25 in X, the largest difference is at least 5; for boxes that overlap it
      // is negative.
      EXPECT_GT(std::max({a.Left - b.Right, b.Left - a.Right, a.Bottom - b.Top, b.Bottom - a.Top}),
                gap - 0.01);
    }
  }
}

std::vector<IVGShape> OfType(const IVGShapeRange& shapes, VGShapeType type) {
  std::vector<IVGShape> found;
  for (const IVGShape& shape : shapes.AllShapes()) {
    if (shape.Type() == type) found.push_back(shape);
  }
  return found;
}

// A multiset, so the order of the shapes does not matter but a text that comes twice counts twice.
Texts TextsIn(const IVGShapeRange& shapes) {
  Texts texts;
  for (const IVGShape& text : OfType(shapes, VGShapeType::Text)) texts.insert(text.Text());
  return texts;
}

CurveData OutlinesIn(const IVGShapeRange& shapes) {
  CurveData outlines;
  for (const IVGShape& shape : shapes.AllShapes()) {
    // A group is passed over because its members are listed as shapes too.
    if (shape.Type() == VGShapeType::Group) continue;
    const CurveRef curve = shape.DisplayCurve().Data();
    outlines.paths.insert(outlines.paths.end(), curve->paths.begin(), curve->paths.end());
  }
  return outlines;
}

class SignJobs : public testing::Test {
 protected:
  void Do(const std::string& steps) { PerformSteps(run, steps); }

  // As a frame does that is dragged over the page.
  void SelectWithin(const TRectDbl& frame) {
    run.Do([&] {
      IVGShapeRange within;
      for (const IVGShape& shape : ActiveDocument().ActiveLayer().Shapes()) {
        // The centre of the box decides, so a shape that sticks out of the frame is still taken
        // when its middle lies inside.
        if (PointInRect(shape.Box().Centre(), frame)) within.Add(shape);
      }
      within.Select();
    });
  }

  // Nothing may have gone wrong up to here.
  std::string ExportedDxf() {
    // The answer is given before Export asks for the name. ColorsCB is set for the sake of
    // LinesIn, which tells the lines apart by their colour.
    run.Answer(ProductPath("C:/Zelk/job.dxf").string());
    Do("--tool 46 --set ColorsCB=1 --set TolARC=0.01 --press Export");
    for (const std::string& message : run.Messages())
      EXPECT_TRUE(message.starts_with("open:") || message.starts_with("save:")) << message;
    return ScratchFolder::Read("C:/Zelk/job.dxf");
  }

  ToolRun run;
};

TEST_F(SignJobs, LitLetterGetsItsWallModulesAndDrawing) {
  run.Open(Example("channel-letter.svg"));
  Do("--select R --tool 32 --set M1CreateFace=1 --press OK");
  CurveData face;
  run.Do([&] {
    const IVGShapeRange drawn = ActiveDocument().ActiveLayer().Shapes();
    face = OutlinesIn(IVGShapeRange({drawn.Shape(1)}));
    const CurveData outside = OutlinesIn(IVGShapeRange({drawn.Shape(2), drawn.Shape(3)}));
    // The face lies 4 inside the letter on each side, so of 600 it keeps 592.
    EXPECT_NEAR(BoxOf(face).Height(), 600 - 2 * 4, 0.01);
    const CurveData strips =
        OutlinesIn(ActiveDocument().ActivePage().EnsureLayer("Zelk_CutLayer32").Shapes());
    // Two strips, each 90 high, have four ends between them. Taking 4 * 90 off their outlines
    // leaves every long side twice: strips of 1000 and 500 have outlines of 2180 + 1180 = 3360,
    // and (3360 - 360) / 2 = 1500.
    ASSERT_EQ(strips.paths.size(), 2u);
    // The wall keeps its length half way between the letter's outline and the face.
    const double wall = (LengthOf(strips) - 4 * 90) / 2;
    EXPECT_NEAR(wall, (LengthOf(outside) + LengthOf(face)) / 2, 1);
  });

  Do("--select R --tool 11 --press 'Show catalog' --press ButtonAddLED --set LWidth=40 "
     "--set LHeight=12 --set LRn=1 --set LPower=0.72 --set LPrice=0.45 --press Close "
     "--set FunctionPageControl=Fill --set 'FLF_MethodCB=Island fill' --set FLF_dx=30 "
     "--set FLF_dy=45 --set FLF_gap=30 --press FLF_CreateLEDs");
  int count = 0;
  run.Do([&] {
    for (const IVGShape& module : ActiveDocument().Selection()) {
      const CurveData outline = OutlinesIn(IVGShapeRange({module}));
      // Trimming a module by the face must leave nothing of it.
      EXPECT_TRUE(Trimmed(outline, std::array{&std::as_const(face)}).paths.empty());
      ++count;
    }
  });
  EXPECT_GT(count, 30);
  run.Press("ButtonCostCalculator");
  std::istringstream totals(run.Get("Label2"));
  // The label lists the number of modules, their power and their price in this order, and the last
  // two factors are the LPower and LPrice set above. Forty modules give 40, 28.8 and 18. A missing
  // number leaves the total at 0, which fails too.
  for (const double each : {1.0, 0.72, 0.45}) {
    double total = 0;
    totals >> total;
    EXPECT_NEAR(total, count * each, 0.005);
  }
  run.Press("OK");
  run.CloseWindows();

  SelectWithin({.Left = 0, .Top = 1500, .Right = 700, .Bottom = 750});
  Do("--tool 13 --set Bottom=30 --set Height=200 --set 'Use blank=1' --answer '" +
     Example("a4-frame.svg") + "' --press Browse --set DPI=72 --press OK");
  run.Do([] {
    EXPECT_EQ(ActiveDocument().ActivePage().Index(), 2);
    const IVGShapeRange sheet = ActiveDocument().ActiveLayer().Shapes();
    for (const char* text : {"M1:4", "485.45 mm", "600 mm", "Customer"})
      EXPECT_TRUE(TextsIn(sheet).contains(text)) << text;
    // At the scale of 1:4, a letter 600 high is 150 high on the sheet.
    EXPECT_NEAR(OfType(sheet, VGShapeType::Bitmap).at(0).Box().Height(), 600 / 4.0, 0.5);
  });
}

TEST_F(SignJobs, FacadeCassettesReachTheRouterNestedAndNumbered) {
  // Three cassettes 1100 wide and four 500 wide are nested on one sheet and then numbered, which
  // makes the seven texts below.
  Do("--tool 24 --set 'Method=Facade with mounts' --set PW=1100 --set PH=600 --set PV=30 "
     "--press PSetButton --set ZV=20 --press ZSetButton --set AddLegend=1 --press OK "
     "--tool 7 --set emMW=5000 --set emCC=3 --set emFixAngle=1 --set emPreserveLayers=1 --press OK "
     "--tool 24 --set PW=500 --press OK --tool 7 --set emCC=4 --press OK "
     "--select all --tool 10 --set enUnits=mm --set Media_Width=3050 --set Media_Height=1500 "
     "--set BinFixAngle=1 --set Media_OutLine=1 --press OK "
     "--tool 43:37 --set NumPrefix=N --set NumFontSize=200 --set NumGroup=1 --press OK");
  run.Do([] {
    EXPECT_EQ(TextsIn(ActiveDocument().Selection()),
              (Texts{"N1", "N2", "N3", "N4", "N5", "N6", "N7"}));
  });

  const std::string dxf = ExportedDxf();
  const Strokes cuts = LinesIn(dxf, DxfColor::kBlack), grooves = LinesIn(dxf, DxfColor::kRed);
  // The folds add 30 on each side in the width, and 30 + 20 at the top and the bottom: 1160 by
  // 700. The narrow ones come to 560 by 700.
  std::vector<TRectDbl> blanks = PartsOfSize(cuts, 1100 + 2 * 30, 600 + 2 * (30 + 20));
  EXPECT_EQ(blanks.size(), 3u);
  for (const TRectDbl& narrow : PartsOfSize(cuts, 500 + 2 * 30, 700)) blanks.push_back(narrow);
  ASSERT_EQ(blanks.size(), 7u);
  ExpectOnSheet(blanks, 3050, 1500, 10);
  // The outline of the sheet may not turn up among the grooves.
  EXPECT_TRUE(PartsOfSize(grooves, 3050, 1500).empty());
  for (const TRectDbl& blank : blanks) {
    const auto inFace = [&](const TNodeSimpleArr& line) {
      // One more than the 50 of the folds, so lines on the edge of the face stay out. A blank of
      // 1160 by 700 at the origin leaves 51 to 1109 by 51 to 649.
      return PointInRect(line.front(), Widened(blank, -51));
    };
    // A number such as N1 has two characters and so at least two outlines.
    EXPECT_GE(std::ranges::count_if(cuts, inFace), 2) << "The number is missing.";
    // Starts empty and grows by each groove that begins on this blank. The grooves of a wide blank
    // must span 1160 - 60 = 1100 by 700 - 40 = 660.
    TRectDbl grooved = TRectDbl::Empty();
    for (const TNodeSimpleArr& line : grooves) {
      if (PointInRect(line.front(), blank)) grooved.Grow(output::PathThrough(line).BoundBox());
    }
    EXPECT_NEAR(grooved.Width(), blank.Width() - 2 * 30, 0.01);
    EXPECT_NEAR(grooved.Height(), blank.Height() - 2 * 20, 0.01);
  }
}

TEST_F(SignJobs, NamePlatesScanAfterMultiplyingAndSaving) {
  run.Open(Example("name-plate.svg"));
  Do("--tool 50 --answer '" + Example("name-plates.csv") + "' --press ButtonOpenBase");
  // Ties each part of the template to a column of the table. The room is bound to a stretch of its
  // text, not to the whole shape: in "Room 102", 5 to 8 counted from 0 is the number.
  for (const std::string pair :
       {"--select name --set ColumnList=Name",
        "--select none --text room=5,8 --set ColumnList=Room", "--select code --set ColumnList=Web",
        "--select barcode --set ColumnList=Inventory"})
    Do(pair + " --press ButtonAssignShape");
  Do("--press ButtonResizeForm --set PageControl1=Barcode --set BarVector=Vector "
     "--select all --press Apply");
  run.CloseWindows();
  run.Do([] {
    EXPECT_EQ(ActiveDocument().Selection().Count(), 0) << "The template is not in sight.";
  });

  run.Page(1);
  SelectWithin({.Left = 0, .Top = 297, .Right = 210, .Bottom = 0});
  Do("--tool 7 --set emMW=600 --set emCC=3 --set emDist=5 --set emFixAngle=1 --press OK");
  // Thirty plates are ten in three copies each, as emCC asks.
  const std::vector<TRectDbl> plates = PartsOfSize(LinesIn(ExportedDxf(), DxfColor::kRed), 90, 50);
  EXPECT_EQ(plates.size(), 30u);
  ExpectOnSheet(plates, 600, 300, 5);

  // Saving and opening again makes the scan below read what the file holds, not what was still in
  // memory.
  run.Save(ProductPath("C:/Zelk/plates.svg"));
  run.Open(ProductPath("C:/Zelk/plates.svg"));
  run.Page(1);
  run.Do([] {
    Texts scanned;
    // OfType returns a finished list, so the duplicates made in the loop are not visited
    // themselves.
    for (const IVGShape& text : OfType(ActiveDocument().SelectableShapes(), VGShapeType::Text)) {
      if (text.Text() != "Bruno Müller") continue;
      const IVGShape plate = text.ParentGroup();
      EXPECT_TRUE(TextsIn(IVGShapeRange({plate})).contains("Room 102"));
      // The scan gets a copy of the plate that is moved out onto the layer, while the plate stays
      // in its place.
      const IVGShape loose = plate.Duplicate();
      loose.MoveToLayer(plate.Layer());
      std::istringstream codes(variable::Scanned(loose));
      for (std::string code; codes >> code;) scanned.insert(code);
    }
    // One scan per copy of the plate, so each code must come exactly three times.
    EXPECT_EQ(scanned.count("https://example.com/staff/mueller"), 3u);
    EXPECT_EQ(scanned.count("2000000001029"), 3u);
  });
}

}  // namespace
