/*
 * Checks the way from curves to DXF and HPGL text at three levels: the fitting of arcs on bare
 * segments, the writers on models built by hand, and the whole export window on an example
 * drawing. The window tests queue a file name, perform the steps of a user and read the written
 * file back with ReadDxf. Its polylines are then compared, in the same order and in millimetres,
 * with outlines taken from the selection before the export.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "Examples.h"
#include "ScratchFolder.h"
#include "base/Numbers.h"
#include "base/Utf8.h"
#include "curves/CurveMeasure.h"
#include "desk/Steps.h"
#include "model/Color.h"
#include "output/MachineFiles.h"
#include "output/Outlines.h"
#include "output/export/ArcFit.h"
#include "output/export/Writers.h"

namespace output {

namespace {

using Texts = std::vector<std::string>;

// Flattening has to come first, as it fills Pline with the points that the fitting then joins by
// ArcLine. Both stay in the result, so a test can compare their sizes.
TData Fitted(const std::vector<TSegment>& segments, const ExportSettings& settings) {
  TData model{{{"Cut", {{.Seg = segments}}}}};
  Progress unseen;
  FlattenDxfCurves(model, settings, unseen);
  FitDxfArcs(model, settings, unseen);
  return model;
}

std::string OnOneLine(std::string text) {
  std::erase(text, '\r');
  std::ranges::replace(text, '\n', ' ');
  return text;
}

// The handles are 0.552284 of the radius long, so this is nearly a quarter of a circle of radius
// 50 round the origin, counterclockwise from (50, 0).
const TSegment kQuarter{{50, 0}, {50, 27.6142}, {27.6142, 50}, {0, 50}, true};

TEST(ArcFit, ArcsOfAQuarterCircleFollowEachOtherWithoutAKink) {
  const TData model = Fitted({kQuarter}, {.DxfOrigin = ExportOrigin::kAsInDocument});
  const TSubPath& path = model.Shape[0].Sbp[0];
  EXPECT_LT(path.ArcLine.size(), path.Pline[0].Node.size() / 10);
  TNodeSimple at = kQuarter.p1;
  double normal = 0;
  for (const TOneArcLine& arc : path.ArcLine) {
    EXPECT_EQ(arc.p1, at);
    at = arc.p2;
    if (arc.b == 0 && at == kQuarter.p4) break;  // A last pair of points may be left over.
    // The direction from the centre to the start of an arc must be that at the end of the arc
    // before it, or the tangent would jump. It begins at 0 because the quarter starts straight to
    // the right of its centre.
    EXPECT_NEAR(VectorAngle(arc.c, arc.p1), normal, 1e-9);
    normal += arc.da;
  }
  EXPECT_EQ(at, kQuarter.p4);
}

TEST(ArcFit, ARoundEndIsOneArcOnItsOwnSide) {
  // The handles are 4/3 of the radius of 2 long, which makes a half circle to the right. Going up
  // on that side is counterclockwise, so the bulge is tan(180 / 4 degrees) = +1; the wrong side
  // would give -1.
  const TSegment end{{30, 10}, {32.6667, 10}, {32.6667, 14}, {30, 14}, true};
  const TData model =
      Fitted({end}, {.DxfOrigin = ExportOrigin::kAsInDocument, .DxfArcTolerance = 0.1});
  const TArcLines& arcs = model.Shape[0].Sbp[0].ArcLine;
  ASSERT_EQ(arcs.size(), 1u);
  EXPECT_NEAR(arcs[0].b, 1, 1e-9);
}

TEST(ArcFit, LinesOnlyJoinsAllPointsAndTheOriginKeepsAMargin) {
  const TData model = Fitted({kQuarter}, {.DxfLinesOnly = true, .DxfArcTolerance = 0.002});
  const TSubPath& path = model.Shape[0].Sbp[0];
  EXPECT_EQ(path.ArcLine.size(), path.Pline[0].Node.size() - 1);
  EXPECT_EQ(std::ranges::count(path.ArcLine, 0.0, &TOneArcLine::b), std::ssize(path.ArcLine));
  // The quarter touches both axes, at its start with Y and at its end with X. With the default
  // origin neither of them ends up at 0.
  EXPECT_NEAR(path.ArcLine.front().p1.Y, 0.102, 1e-12);
  EXPECT_NEAR(path.ArcLine.back().p2.X, 0.102, 1e-12);
}

TEST(ExportWriters, WriteEveryGroupWithAPointWhateverTheLocale) {
  const TArcLines elements{{{0.049, -0.049}, {12.5, 0}},
                           {{12.5, 0}, {12.5, 10}, 1, {12.5, 5}, std::numbers::pi},
                           {{12.5, 10}, {2, 10}, 1e-9, {7, -1e9}, 4e-9}};
  const TData model{{{"Süd", {{.Seg = {}, .ArcLine = elements, .Closed = true, .Color = 255}}},
                     {"Empty", {{}}},
                     {"Süd", {}}}};
  // The separator is shared by the whole process. All texts are made while it is a comma, and it
  // is set back before the first check, so that later tests don't inherit it.
  SetDecimalSeparator(',');
  const std::string dxf = DxfText(model, {.DxfByLayer = true, .DxfWithColors = true});
  const std::string plain = OnOneLine(DxfText(model, {})), hpgl = HpglText(model);
  SetDecimalSeparator('.');
  // The ü is one Latin-1 byte in the file. It is written in octal because a hexadecimal escape
  // would swallow the d after it. The second layer of the same name adds no second entry to the
  // table.
  EXPECT_EQ(OnOneLine(dxf),
            "0 SECTION 2 HEADER 9 $ACADVER 1 AC1009 9 $INSUNITS 70 4 0 ENDSEC "
            "0 SECTION 2 TABLES 0 TABLE 2 LAYER 70 3 0 LAYER 2 S\374d 70 64 62 7 6 CONTINUOUS "
            "0 LAYER 2 Empty 70 64 62 7 6 CONTINUOUS 0 ENDTAB 0 ENDSEC 0 SECTION 2 ENTITIES "
            "0 POLYLINE 8 S\374d 62 1 66 1 39 0 70 1 0 VERTEX 8 0 10 0.049 20 -0.049 "
            "0 VERTEX 8 0 10 12.5 20 0 42 1 0 VERTEX 8 0 10 12.5 20 10 42 1E-9 "
            "0 VERTEX 8 0 10 2 20 10 0 SEQEND "
            "0 POLYLINE 8 Empty 62 0 66 1 39 0 70 0 0 SEQEND 0 ENDSEC 0 EOF ");
  EXPECT_NE(plain.find("70 1 0 LAYER 2 Zelk_DXF_layer 70 0 62 1 6 CONTINUOUS 0 ENDTAB"),
            plain.npos);
  EXPECT_NE(plain.find("0 POLYLINE 8 0 66 1 "), plain.npos);
  // A unit is 1/40 mm, and fractions are cut off towards zero: 0.049 * 40 = 1.96 becomes 1. The
  // half circle becomes an AA about (12.5, 5) * 40, while the arc of 4e-9 radians becomes a plain
  // PD to its end.
  EXPECT_EQ(hpgl,
            "IN;\r\nPU 1,-1;PD;\r\nPD 500,0;\r\nAA 500,200,180,1;\r\nPD 80,400;\r\n"
            "PD 80,400;PU;\r\n");
}

TEST(ExportWriters, GiveLayersNamesThatReadersTake) {
  const TData model{{{"Cut/Engrave", {}},
                     {"Рез", {}},
                     {"Паз", {}},
                     {"Cut_Engrave", {}},
                     {"cut_engrave", {}},
                     {"Cut_Engrave_2", {}},
                     {"", {}}}};
  std::string names = OnOneLine(DxfText(model, {.DxfByLayer = true}));
  // Names that are fit already keep their place, so Cut/Engrave finds Cut_Engrave and
  // Cut_Engrave_2 taken and gets 3. Case doesn't tell names apart, so cut_engrave gets 4. The
  // blanks and the 70 around each name make sure that all of it is matched.
  for (const char* expected : {"2 Cut_Engrave_3 70", "2 ___ 70", "2 ____2 70", "2 Cut_Engrave 70",
                               "2 cut_engrave_4 70", "2 Cut_Engrave_2 70", "2 _ 70"}) {
    const std::size_t at = names.find(expected);
    ASSERT_NE(at, names.npos) << expected;
    // What comes before the match is dropped, so the names must also follow in the order of the
    // layers.
    names.erase(0, at);
  }
}

TEST(ExportWriters, FindTheNearestColorNumber) {
  const std::pair<Rgb, int> cases[] = {
      {{0, 0, 0}, 0},        {{255, 0, 0}, 1},       {{255, 255, 255}, 7},
      {{189, 126, 126}, 13}, {{255, 127, 0}, 30},    {{0, 129, 0}, 94},
      {{0, 127, 255}, 150},  {{255, 170, 191}, 241}, {{192, 190, 190}, 254}};
  for (const auto& [color, number] : cases) EXPECT_EQ(NearestAciColor(PackColor(color)), number);
}

class DxfExport : public testing::Test {
 protected:
  DxfExport() {
    run.Open(Example("letters-to-cut.svg"));
    run.Select("disc,8,R");
  }
  // The answer has to be queued before the button is pressed. It has no ending, since the export
  // adds the one that suits the chosen language. Settings stay for the next call in the same test.
  std::string Export(const std::string& steps, const std::string& ending = ".dxf") {
    run.Answer(ProductPath("C:/Zelk/out").string());
    PerformSteps(run, "--tool 46 " + steps + " --press Button2");
    return ScratchFolder::Read("C:/Zelk/out" + ending);
  }
  ToolRun run;
};

TEST_F(DxfExport, LettersKeepWithinTheToleranceInBothUnits) {
  const TZelkOneCurve letters = SelectedOutlines(run);
  const Texts before = run.Shapes();
  const std::pair<const char*, double> cases[] = {
      {"--set Aligning=#1 --set TolARC=0.05", 1},
      {"--set ExpUnits=inch", kInch},
      {"--set ExpUnits=mm --set VLinesOnly=1 --set TolLine=0.05", 1}};
  for (const auto& [steps, unit] : cases) {
    SCOPED_TRACE(steps);
    const std::vector<TNodeSimpleArr> lines = ReadDxf(Export(steps), unit);
    ASSERT_EQ(lines.size(), letters.Path.size());
    for (std::size_t i = 0; i < lines.size(); ++i) {
      EXPECT_EQ(lines[i].front(), lines[i].back());
      // The distances alone would also pass for a polyline that covers just a part of its letter.
      EXPECT_NEAR(PathThrough(lines[i]).Length() / letters.Path[i].Length(), 1, 0.03);
      for (const TNodeSimple point : lines[i])
        ASSERT_LT(letters.Path[i].DistanceToPoint(point), 0.05);
    }
  }
  EXPECT_EQ(run.Shapes(), before);
  EXPECT_TRUE(run.Steps().empty());
}

TEST_F(DxfExport, HpglIsInPlotterUnitsAlsoWhenInchesAreChosen) {
  const std::string millimetres = Export("--set CMDLanguage=#2", ".plt");
  // This makes sure that there are arcs in the file, so the comparison below covers their centres
  // too. The second export still writes HPGL because the language is kept from the first.
  EXPECT_NE(millimetres.find("\r\nAA "), std::string::npos);
  EXPECT_EQ(Export("--set ExpUnits=inch", ".plt"), millimetres);
}

TEST_F(DxfExport, ReadsShapesThatAreNoCurvesOnTheirLayers) {
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActivePage().EnsureLayer("Cut Line 2");
    IVGShapeRange({layer.CreateRectangle(0, 0, 10, 10), layer.CreateEllipse(30, 0, 5)}).Select();
    IVGShapeRange({ActiveDocument().Selection().Group()}).Select();
  });
  const Texts before = run.Shapes();
  const std::string file = Export("--set LayerCB=1");
  EXPECT_EQ(ReadDxf(file, 1).size(), 2u);
  EXPECT_NE(OnOneLine(file).find("POLYLINE 8 Cut_Line_2 "), file.npos);
  EXPECT_EQ(run.Shapes(), before);
}

TEST_F(DxfExport, WarnsOfABitmapInAGroup) {
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape picture = layer.CreateEllipse(30, 0, 5).ConvertToBitmap(72);
    IVGShapeRange({IVGShapeRange({layer.CreateRectangle(0, 0, 10, 10), picture}).Group()}).Select();
  });
  EXPECT_EQ(ReadDxf(Export(""), 1).size(), 1u);
  EXPECT_TRUE(run.Messages().back().starts_with("warning: Bitmaps"));
}

TEST_F(DxfExport, KeepsTheOrderOfAnOptimizedRoute) {
  PerformSteps(run, "--select R --tool 52 --set FSequenceCB=Child-parent --press OK");
  for (const char* ungroup : {"", "--do Ungroup"}) {
    PerformSteps(run, ungroup);
    const std::vector<TNodeSimpleArr> lines = ReadDxf(Export("--set TolARC=0.05"), 1);
    ASSERT_GE(lines.size(), 2u);
    // The hole must come before the outline round it, both as tool 52 leaves the shapes and after
    // ungrouping.
    EXPECT_TRUE(PathThrough(lines[1]).IsPointInsidePath(lines[0].front())) << ungroup;
  }
}

TEST_F(DxfExport, TellsOfAFileThatCannotBeWrittenAndStaysOpen) {
  // A folder in the place of the file makes the writing fail whatever the rights of the user are.
  std::filesystem::create_directories(ProductPath("C:/Zelk/out.dxf"));
  run.Answer(ProductPath("C:/Zelk/out.dxf").string());
  PerformSteps(run, "--tool 46 --set Simulation=1 --press Button2");
  EXPECT_TRUE(run.Messages().back().starts_with("error: The file can't be written:"));
  EXPECT_EQ(run.Window(), "Zelk - DXF export");
  PerformSteps(run, "--answer Cancel --press Button2");
  EXPECT_EQ(run.Window(), "");
}

TEST_F(DxfExport, SimulationFollowsTheExport) {
  Export("--set Simulation=1");
  EXPECT_EQ(run.Window(), "Zelk");
  EXPECT_EQ(run.Get("Image1"), "3 shapes");
  PerformSteps(run, "--mouse Image1=10,10,double --key Escape");
  EXPECT_EQ(run.Window(), "");
}

}  // namespace

}  // namespace output
