#include "cad/CenterOfMass.h"

#include "cad/CadTest.h"
#include "curves/ModelData.h"

namespace cad {

namespace {

TZelkShapes ShapesOf(const Texts& curves) {
  TZelkShapes shapes;
  for (const std::string& curve : curves)
    shapes.Shape.emplace_back().Curve = ModelOf(CurveOf(curve));
  return shapes;
}

TNodeSimpleArr CentersOf(const TZelkShapes& shapes, const CenterOfMassSettings& settings = {}) {
  Progress unseen;
  return CentersOfMass(shapes, settings, unseen);
}

TEST(CenterOfMass, EveryMethodFindsTheBalance) {
  const std::pair<std::string, TNodeSimple> cases[] = {
      {kLetterL, {38.75, 38.75}},
      {"M 0 0 L 0 100 L 40 100 L 40 40 L 100 40 L 100 0 Z", {38.75, 38.75}},  // the other way round
      {kSquare + kHole, {51.4835, 51.4835}},
      {"M 0 0 L 90 60 L 90 0 L 0 30 Z", {58, 74.0 / 3}},  // Two triangles meet at a crossing.
      // A plate and its window, joined by a line that is run through twice.
      {"M 0 0 L 94 0 L 94 12 L 80 12 L 21 12 L 21 68 L 80 68 L 80 12 L 94 12 L 94 76 L 0 76 Z",
       {43.988542, 36.279167}},
  };
  using enum MassMethod;
  for (const auto& [curve, centre] : cases) {
    for (const MassMethod method : {kHigh, kMiddle, kLow, kBitmap}) {
      SCOPED_TRACE(curve);
      const TNodeSimpleArr found = CentersOf(ShapesOf({curve}), {.method = method});
      ASSERT_EQ(found.size(), 1u);
      ExpectNear(found[0], centre, method == kBitmap ? 0.1 : 0.001);
    }
  }
}

TEST(CenterOfMass, MovesAndTurnsWithItsShape) {
  TZelkShapes shapes = ShapesOf({"M 0 0 C 30 -60 90 -20 100 0 L 50 80 C 30 60 -40 40 0 0 Z" +
                                 std::string(" M 40 0 L 60 0 L 50 30 Z")});
  const TNodeSimple before = CentersOf(shapes).at(0);
  shapes.Shape[0].Rotate({7, 9}, 2);
  shapes.Shape[0].Move(-3000, 500);
  ExpectNear(CentersOf(shapes).at(0), RotatePoint({7, 9}, before, 2) + TNodeSimple{-3000, 500},
             0.005);
}

TEST(CenterOfMass, ShapesCountByTheirAreaAndOpenLinesNot) {
  const std::string bendLine = "M 30 0 L 30 100";
  const TZelkShapes shapes = ShapesOf(
      {kSquare + " " + bendLine, "M 0 0 L 500 500", "M 200 0 L 250 0 L 250 50 L 200 50 Z"});
  for (const MassMethod method : {MassMethod::kHigh, MassMethod::kBitmap}) {
    EXPECT_EQ(CentersOf(shapes, {.method = method}).size(), 2u);
    ExpectNear(CentersOf(shapes, {.method = method, .together = true}).at(0), {85, 45},
               method == MassMethod::kBitmap ? 0.1 : 1e-6);
    EXPECT_TRUE(CentersOf(ShapesOf({bendLine}), {.method = method, .together = true}).empty());
  }
  TZelkShapes face = ShapesOf({"M 0 0 L 0 100 L 100 100 L 100 0 " + bendLine});
  face.Shape[0].Curve.Path[0].Solid = 1;  // Its fill goes on behind the gap of the outline.
  ExpectNear(CentersOf(face, {.method = MassMethod::kBitmap}).at(0), {50, 50}, 0.1);
}

TEST(CenterOfMass, APlateCountsHoweverItIsDrawn) {
  const std::string hole = " M 10 10 L 10 40 M 10 40 L 40 40 M 10 10 L 40 10 M 40 40 L 40 10";
  const std::string lines = "M 0 0 L 100 0 M 0 100 L 0 0 M 0 100 L 100 100 M 100 0 L 100 100";
  const std::string folds = " M 50 -9 L 50 109 M 0 60 L 100 60 M 70 0 L 70 100 M 5 80 L 95 80";
  std::string hatching;
  for (int i = 0; i < 60; ++i) hatching += " M 60 " + std::to_string(5 + i / 5.0) + " l 35 0";
  const std::string dimension = " M 0 100 L 0 120 M 100 100 L 100 120 M 0 115 L 100 115";
  const std::string cases[] = {
      lines + hole + folds + hatching + dimension,
      lines + hole + " M 0 0 L 10 10 M 40 40 L 100 100",  // It joins the hole to the corners.
      "M 0.3 0 L 100 0 L 100 100 L 0 100 L 0 0.4" + hole,
      "M 0 -9 L 0 109 M 100 -9 L 100 109 M -9 0 L 109 0 M -9 100 L 109 100" + hole,
  };
  for (const std::string& drawn : cases) {
    SCOPED_TRACE(drawn);
    const TNodeSimpleArr found = CentersOf(ShapesOf({drawn}), {.method = MassMethod::kBitmap});
    ASSERT_EQ(found.size(), 1u);
    ExpectNear(found[0], {52.4725, 52.4725}, 0.1);
  }
}

TEST(CenterOfMass, FoldsOfATrayAreNoHole) {
  const std::string cross =
      "M 30 0 L 60 0 L 60 30 L 100 30 L 100 60 L 60 60 L 60 90 L 30 90 L 30 60 "
      "L 0 60 L 0 30 L 30 30 ";
  const TNodeSimple centre = CentersOf(ShapesOf({cross + "Z"})).at(0);
  for (const char* folds : {"M 30 30 L 60 30 M 60 30 L 60 60 M 60 60 L 30 60 M 30 60 L 30 30",
                            "M 32 30 L 58 30 M 60 32 L 60 58 M 58 60 L 32 60 M 30 58 L 30 32"}) {
    for (const char* end : {"Z ", "L 30 0.2 "})
      ExpectNear(CentersOf(ShapesOf({cross + end + folds}), {.method = MassMethod::kBitmap}).at(0),
                 centre, 0.1);
  }
}

TEST(CenterOfMass, EngravedLoopsAreNoHoles) {
  TZelkShapes shapes = ShapesOf({kSquare, "M 10 10 L 10 40 M 10 40 L 40 40 M 40 40 L 10 10"});
  for (TZelkOnePath& path : shapes.Shape[1].Curve.Path) path.Color.Outline = 255;
  ExpectNear(CentersOf(shapes, {.method = MassMethod::kBitmap, .together = true}).at(0), {50, 50},
             0.1);
}

TEST(CenterOfMass, LinesOnAClosedPlateOrBesideItCountForNothing) {
  std::string hatching;
  for (int i = 0; i < 60; ++i) {
    const std::string at = std::to_string(5 + i / 2.0);
    hatching += i % 2 ? " M 60 " + at + " L 95 " + at : " M 95 " + at + " L 60 " + at;
  }
  const std::string table =
      " M 5 60 L 45 60 M 5 80 L 45 80 M 5 60 L 5 80 M 25 60 L 25 80 M 45 60 L 45 80";
  const std::string titleBlock = " M 120 0 L 150 0 M 150 0 L 150 9 M 150 9 L 120 9 M 120 9 L 120 0";
  const std::string dimensions =  // They surround the plate.
      " M 0 0 L 0 120 M 100 0 L 100 120 M -20 115 L 120 115 M 0 0 L 120 0 M 0 100 L 120 100 "
      "M 115 -20 L 115 120";
  for (const std::string& drawn : {hatching, table, table + titleBlock, table + dimensions}) {
    SCOPED_TRACE(drawn);
    ExpectNear(CentersOf(ShapesOf({kSquare + drawn}), {.method = MassMethod::kBitmap}).at(0),
               {50, 50}, 0.1);
  }
}

}  // namespace

}  // namespace cad
