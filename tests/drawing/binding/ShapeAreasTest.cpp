#include <gtest/gtest.h>

#include <functional>

#include "curves/CurveText.h"
#include "drawing/DrawingText.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"

namespace {

class ShapeAreasTest : public testing::Test {
 protected:
  ShapeAreasTest() {
    ReplaceDrawing(std::make_unique<Drawing>());
    layer = IVGLayer(OpenDrawing().ActiveLayer());
  }
  ~ShapeAreasTest() override { ReplaceDrawing(nullptr); }

  IVGShape Square(double left, double bottom, double side, const IVGColor& color = {}) {
    const IVGShape square = layer.CreateRectangle(left, bottom, left + side, bottom + side);
    square.Fill().SetColor(color);
    return square;
  }
  // Front to back, without what the drawing held before.
  std::vector<IVGShape> OnLayer() {
    const IVGShapeRange shapes = layer.Shapes();
    return {shapes.begin(), shapes.end()};
  }

  IVGLayer layer;
  const IVGColor red = IVGColor::Rgb(255, 0, 0), blue = IVGColor::Rgb(0, 0, 255);
};

std::string TextOf(const IVGShape& shape) { return TextOf(*shape.Curve().Data()); }

TEST_F(ShapeAreasTest, ACutShapeKeepsItsLookAndPlace) {
  const IVGShape back = Square(0, 0, 100, red);
  back.SetName("back");
  const IVGShape front = Square(50, 50, 100, blue);
  const IVGShape cutter = Square(50, 0, 100);
  for (const VGKeep keep : {VGKeep::Both, VGKeep::Other, VGKeep::None}) {
    OpenDrawing().BeginGroup("cut");
    const IVGShape rest = back.Trim(cutter, keep).value();
    EXPECT_EQ(TextOf(rest), "M 0 0 L 0 100 L 50 100 L 50 0 Z");
    EXPECT_EQ(rest.Name(), "back");
    EXPECT_EQ(rest.Fill().Color(), red);
    std::vector<IVGShape> expected{cutter, front, back, rest};
    if (keep != VGKeep::Both) std::erase(expected, back);
    if (keep == VGKeep::None) std::erase(expected, cutter);
    EXPECT_EQ(OnLayer(), expected);
    OpenDrawing().CancelGroup();
  }
  EXPECT_FALSE(back.Trim(back.Duplicate(), VGKeep::None));
  EXPECT_EQ(OnLayer(), (std::vector{cutter, front})) << "also when nothing is left";
}

TEST_F(ShapeAreasTest, MembersOfGroupsAreCutByThemselves) {
  const IVGShape first = Square(0, 0, 40, red), second = Square(60, 0, 40, blue);
  const IVGShape group = IVGShapeRange({first, second}).Group();
  const IVGShape area = layer.CreateRectangle(-10, -10, 80, 50);
  const IVGShape both = group.Intersect(area, VGKeep::Both).value();
  ASSERT_EQ(both.Members().Count(), 2);
  EXPECT_EQ(TextOf(both.Members().Shape(1)), "M 60 0 L 60 40 L 80 40 L 80 0 Z");
  EXPECT_EQ(both.Members().Shape(1).Fill().Color(), blue);
  EXPECT_EQ(TextOf(both.Members().Shape(2)), "M 0 0 L 0 40 L 40 40 L 40 0 Z");

  const IVGShape one = group.Trim(Square(-10, -10, 65), VGKeep::None).value();
  EXPECT_EQ(TextOf(one), "M 60 0 L 60 40 L 100 40 L 100 0 Z");

  std::vector<IVGShape> discs;
  for (const double radius : {10, 20, 30}) discs.push_back(layer.CreateEllipse(0, 0, radius));
  const IVGShape quarters =
      IVGShapeRange(discs).Group().Intersect(Square(0, 0, 100), VGKeep::None).value();
  EXPECT_EQ(quarters.Members().Count(), 3);
  for (const IVGShape& quarter : quarters.Members()) {
    EXPECT_EQ(quarter.Curve().Data()->paths.at(0).nodes.size(), 3u);
  }
}

TEST_F(ShapeAreasTest, WeldJoinsAllMembersIntoOneCurve) {
  const IVGShape first = Square(0, 0, 40, red), second = Square(40, 0, 40, blue);
  const IVGShape third = Square(80, 0, 40);
  const IVGShape whole =
      IVGShapeRange({IVGShapeRange({first, second}).Group(), third}).Weld(VGKeep::None);
  EXPECT_EQ(TextOf(whole), "M 120 40 L 120 0 L 0 0 L 0 40 Z");
}

TEST_F(ShapeAreasTest, ContoursAreNewShapesInFront) {
  const IVGShape source = Square(0, 0, 89.98, red);
  Square(200, 0, 1);
  const IVGShape one = source.Contour(VGSide::Inside, 10, VGCorner::Square).value();
  EXPECT_EQ(one.Type(), VGShapeType::Curve);
  EXPECT_EQ(one.Fill().Type(), VGFillType::None);
  EXPECT_EQ(OnLayer().front(), one);
  const IVGShape steps = source.Contour(VGSide::Inside, 10, VGCorner::Square, 100).value();
  ASSERT_EQ(steps.Members().Count(), 4);
  EXPECT_NEAR(steps.Members().Shape(1).Box().Width(), 69.98, 1e-9) << "the nearest first";
  EXPECT_FALSE(source.Contour(VGSide::Inside, 45, VGCorner::Round));
  EXPECT_FALSE(layer.CreateLine(0, 0, 9, 9).Contour(VGSide::Outside, 1, VGCorner::Round));

  OpenDrawing().unit = VGUnit::Inch;
  const IVGShape wide = source.Contour(VGSide::Outside, 1, VGCorner::Square).value();
  OpenDrawing().unit = VGUnit::Millimetre;
  EXPECT_NEAR(wide.Box().Width(), 89.98 + 2 * 25.4, 1e-9);

  const IVGShape pair = IVGShapeRange({Square(0, 200, 40), Square(30, 200, 40)}).Group();
  EXPECT_EQ(TextOf(pair.Contour(VGSide::Inside, 5, VGCorner::Square).value()),
            "M 65 235 L 65 205 L 5 205 L 5 235 Z");
}

TEST_F(ShapeAreasTest, AnOutlineBecomesAFilledShape) {
  const IVGShape line = layer.CreateLine(0, 0, 100, 0);
  line.SetName("tube");
  line.Outline().SetWidth(20);
  line.Outline().SetColor(red);
  line.OutlineToShape();
  EXPECT_EQ(TextOf(line), "M 0 -10 L 100 -10 L 100 10 L 0 10 Z");
  EXPECT_EQ(line.Name(), "tube");
  EXPECT_EQ(line.Fill().Color(), red);
  EXPECT_EQ(line.Outline().Type(), VGOutlineType::None);
  EXPECT_THROW(line.OutlineToShape(), HostError);
}

TEST_F(ShapeAreasTest, EachIsOneStepThatCanBeRefused) {
  const IVGShape a = Square(0, 0, 40, red), b = Square(20, 20, 40, blue);
  const IVGShape group = IVGShapeRange({a, b}).Group();
  const IVGShape cutter = Square(10, 10, 40);
  group.AddToSelection();
  const std::pair<const char*, std::function<void()>> operations[] = {
      {"Trim", [&] { group.Trim(cutter, VGKeep::None); }},
      {"Intersect", [&] { group.Intersect(cutter, VGKeep::None); }},
      {"Weld",
       [&] {
         IVGShapeRange({group, cutter}).Weld(VGKeep::None);
       }},
      {"Contour", [&] { group.Contour(VGSide::Outside, 2, VGCorner::Round, 3); }},
      {"OutlineToShape", [&] { group.OutlineToShape(); }},
  };
  const std::string before = DrawingText();
  for (const auto& [name, work] : operations) {
    HostTest::Fail(name);
    EXPECT_THROW(work(), HostError) << name;
    EXPECT_EQ(DrawingText(), before) << name;
    work();
    EXPECT_EQ(HostTest::Steps()[0], name);
    EXPECT_NE(DrawingText(), before) << name;
    OpenDrawing().Undo(1);
    EXPECT_EQ(DrawingText(), before) << name;
  }
}

}  // namespace
