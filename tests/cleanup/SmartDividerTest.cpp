#include "cleanup/SmartDivider.h"

#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using SmartDivider = CleanupTest;

TEST_F(SmartDivider, GivesEachHoleToTheNarrowestContourAroundIt) {
  const std::string outer = BoxText(0, 0, 100, 100), hole = BoxText(10, 10, 90, 90),
                    island = BoxText(20, 20, 80, 80), inner = BoxText(30, 30, 70, 70),
                    line = "M 40 40 L 45 45 ";
  Texts pieces;
  for (const CurveData& piece : DividedCurve(CurveOf(hole + inner + outer + line + island), unseen))
    pieces.push_back(TextOf(piece) + " ");
  EXPECT_EQ(pieces, (Texts{line, island + inner, outer + hole}));
}

TEST_F(SmartDivider, HolesStayHolesWhereOutlinesTouch) {
  const std::string square = BoxText(0, 0, 20, 20), next = BoxText(20, 0, 40, 20),
                    holes = BoxText(5, 5, 15, 15) + BoxText(25, 5, 35, 15);
  const struct {
    std::string curve;
    std::vector<double> areas;
  } cases[] = {{square + next + holes, {300, 300}},
               {next + holes + square, {300, 300}},
               {"M 0 10 L 10 5 L 10 15 Z " + square, {350}},
               {BoxText(0, 5, 20, 15) + square, {200}},
               {"M 0 10 L 10 0 L 20 10 L 10 20 Z " + square, {200}},
               {square + square + BoxText(-50, -20, 0, 0), {400, 400, 1000}}};
  for (const auto& [curve, wanted] : cases) {
    std::vector<double> areas;
    for (const CurveData& piece : DividedCurve(CurveOf(curve), unseen)) {
      areas.push_back(0);
      for (const CurvePath& path : piece.paths)
        areas.back() += (&path == &piece.paths[0] ? 1 : -1) * std::abs(ModelOf(path).Area());
    }
    EXPECT_EQ(areas, wanted) << curve;
  }
}

TEST_F(SmartDivider, PiecesOfLettersCoverTheOriginal) {
  const CurveData letters = Letters();
  const std::vector<CurveData> pieces = DividedCurve(letters, unseen);
  EXPECT_EQ(pieces.size(), 9u);
  double area = 0;
  for (const CurveData& piece : pieces) area += AreaOf(piece);
  EXPECT_NEAR(area, AreaOf(letters), 1e-6);
}

TEST_F(SmartDivider, AsksUntilItGetsAnAnswer) {
  Draw(BoxText(10, 10, 20, 20) + BoxText(30, 10, 50, 20), "word");
  Perform("--answer Cancel --tool 15");
  EXPECT_EQ(Curves().size(), 1u);
  Perform("--answer Yes --tool 15 --undo 1 --tool 15");
  EXPECT_EQ(Curves().size(), 2u);
  EXPECT_EQ(run.Messages(), Texts(2, "information: Save fill and outline color?"));
}

TEST_F(SmartDivider, PutsThePiecesWhereTheWordLayAndStylesThem) {
  for (const bool saveColors : {true, false}) {
    run.Do(HostTest::NewDocument);
    DrawRectangle("ground", 0, 0, 100, 100);
    Draw(BoxText(10, 10, 20, 20) + BoxText(30, 10, 50, 20), "word");
    With("word", [](IVGShape word) {
      word.Fill().SetColor(IVGColor::Rgb(1, 2, 3));
      word.SetTransparency(70);
    });
    DrawRectangle("badge", 5, 5, 15, 15);
    With("badge", [](IVGShape badge) { badge.RemoveFromSelection(); });
    run.Do([&] {
      ActiveDocument().Selection().Group();
      SplitCompoundCurves(saveColors, unseen);
      const IVGShapeRange shapes = ActiveDocument().ActiveLayer().Shapes();
      ASSERT_EQ(shapes.Count(), 4);
      EXPECT_EQ(shapes.Shape(1).Name(), "badge");
      EXPECT_EQ(shapes.Shape(4).Box().Width(), 100);
      const IVGShape piece = shapes.Shape(2);
      EXPECT_EQ(piece.Fill().Color().Hex(), saveColors ? "#010203" : "#969696");
      EXPECT_EQ(piece.Outline().Type() == VGOutlineType::Plain, saveColors);
      EXPECT_EQ(piece.Transparency(), saveColors ? 70 : 0);
    });
  }
}

}  // namespace

}  // namespace cleanup
