#include <gtest/gtest.h>

#include <functional>

#include "curves/CurveMeasure.h"
#include "drawing/Drawing.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"

namespace {

class ShapeGeometryTest : public testing::Test {
 protected:
  ShapeGeometryTest() {
    ReplaceDrawing(std::make_unique<Drawing>());
    OpenDrawing().referencePoint = VGReferencePoint::BottomLeft;
    layer = IVGLayer(OpenDrawing().ActiveLayer());
  }
  ~ShapeGeometryTest() override { ReplaceDrawing(nullptr); }

  // No two sides alike: it shows every wrong turn.
  IVGShape Triangle() {
    const IVGCurve curve = IVGCurve::Create();
    const IVGSubPath path = curve.AddSubPath(10, 10);
    path.AppendLine(10, 50);
    path.AppendLine(30, 10);
    path.SetClosed(true);
    return layer.CreateCurve(curve);
  }

  IVGLayer layer;
};

std::vector<TNodeSimple> PointsOf(const IVGShape& shape) {
  std::vector<TNodeSimple> points;
  const CurveRef curve = shape.DisplayCurve().Data();
  for (const CurvePath& path : curve->paths) {
    for (const CurveNode& node : path.nodes) {
      points.insert(points.end(), {node.position, node.in, node.out});
    }
  }
  return points;
}

void ExpectNear(TNodeSimple expected, TNodeSimple actual) {
  EXPECT_NEAR(expected.X, actual.X, 1e-9);
  EXPECT_NEAR(expected.Y, actual.Y, 1e-9);
}

void ExpectBox(const TRectDbl& expected, const TRectDbl& actual) {
  ExpectNear({expected.Left, expected.Bottom}, {actual.Left, actual.Bottom});
  ExpectNear({expected.Right, expected.Top}, {actual.Right, actual.Top});
}

TEST_F(ShapeGeometryTest, TheReferencePointIsWhatPositionMeansAndWhatStays) {
  const struct {
    VGReferencePoint point;
    TNodeSimple position;
    TRectDbl halfAsWideTwiceAsHigh;
  } cases[] = {
      {VGReferencePoint::TopRight, {50, 40}, {30, 40, 50, 0}},
      {VGReferencePoint::Top, {30, 40}, {20, 40, 40, 0}},
      {VGReferencePoint::TopLeft, {10, 40}, {10, 40, 30, 0}},
      {VGReferencePoint::Left, {10, 30}, {10, 50, 30, 10}},
      {VGReferencePoint::BottomLeft, {10, 20}, {10, 60, 30, 20}},
      {VGReferencePoint::Bottom, {30, 20}, {20, 60, 40, 20}},
      {VGReferencePoint::BottomRight, {50, 20}, {30, 60, 50, 20}},
      {VGReferencePoint::Right, {50, 30}, {30, 50, 50, 10}},
      {VGReferencePoint::Centre, {30, 30}, {20, 50, 40, 10}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(static_cast<int>(test.point));
    OpenDrawing().referencePoint = test.point;
    const IVGShape shape = layer.CreateRectangle(50, 20, 10, 40);
    EXPECT_EQ(test.position, shape.Position());
    shape.SetSize(20, 40);
    ExpectBox(test.halfAsWideTwiceAsHigh, shape.Box());
    shape.Scale(2, 0.5);
    ExpectBox({10, 40, 50, 20}, shape.Box());
    shape.SetPosition(0.1, -0.7);
    ExpectNear({0.1, -0.7}, shape.Position());
    EXPECT_EQ(VGShapeType::Rectangle, shape.Type());
  }
}

TEST_F(ShapeGeometryTest, MillimetresComeBackBitForBit) {
  const double x = 0.1 + 0.2, y = 1.0 / 3, right = 1e5 / 7, top = 17.1;
  const IVGShape shape = layer.CreateRectangle(right, top, x, y);
  EXPECT_EQ((TRectDbl{x, top, right, y}), shape.Box());
  shape.SetPosition(x, 3.3);
  EXPECT_EQ((TNodeSimple{x, 3.3}), shape.Position());
  EXPECT_EQ(right, shape.Box().Right);

  OpenDrawing().unit = VGUnit::Inch;
  shape.SetPosition(1, 2);
  OpenDrawing().unit = VGUnit::Millimetre;
  ExpectNear({25.4, 50.8}, shape.Position());
}

TEST_F(ShapeGeometryTest, ALineStaysALineAndNothingShrinksToNothing) {
  const IVGShape line = layer.CreateLine(0, 5, 10, 5);
  line.Rotate(30);
  line.Rotate(-30);
  line.SetSize(40, 7);
  ExpectBox({0, 5, 40, 5}, line.Box());

  const IVGShape shape = layer.CreateRectangle(0, 0, 10, 10);
  const std::vector<std::function<void()>> refused = {
      [&] { shape.SetSize(0, 10); },
      [&] { shape.SetSize(10, -1); },
      [&] { shape.Scale(0, 1); },
      [&] { shape.Skew(90); },
      [&] { shape.SetSize(1e-12, 10); },
      [&] { shape.Move(std::nan(""), 0); },
      [&] { shape.Move(1e200, 0); },
      [&] { shape.Scale(1e200, 1); },
      [&] { shape.SetRotationCentre(1e200, 0); },
      [&] { shape.Outline().SetWidth(1e200); },
      [&] { line.Curve().SubPaths()(1).AppendLine(1e200, 0); },
      [&] { layer.CreateLine(0, 0, 1e200, 0); },
      [&] { layer.CreateEllipse(0, 0, 1e200); },
      [&] { layer.CreateText(0, 0, "A", "", 1e200); },
      [&] { layer.CreateLine(3, 3, 3, 3); },
      [&] { layer.CreateRectangle(3, 3, 3, 3); },
      [&] { layer.CreateEllipse(3, 3, 0); },
      [&] { layer.CreateCurve(IVGCurve::Create()); },
      [&] { IVGShape().Move(0, 0); },
      [&] { shape.Curve(); },
  };
  const int shapes = static_cast<int>(OpenDrawing().Children(layer.Id()).size());
  for (const auto& work : refused) EXPECT_THROW(work(), HostError);
  ExpectBox({0, 10, 10, 0}, shape.Box());
  EXPECT_EQ(shapes, static_cast<int>(OpenDrawing().Children(layer.Id()).size()));
}

TEST_F(ShapeGeometryTest, RotationCentreAndAngleTravelAlong) {
  const IVGShape shape = Triangle();
  ExpectNear({20, 30}, shape.RotationCentre());
  const std::vector<TNodeSimple> upright = PointsOf(shape);

  shape.SetRotation(37);
  ExpectNear({20, 30}, shape.RotationCentre());  // no longer the centre of the box
  shape.Rotate(-7);
  EXPECT_DOUBLE_EQ(30, shape.Rotation());
  shape.Move(100, 0);
  ExpectNear({120, 30}, shape.RotationCentre());
  shape.Rotate(90, {120, 0});
  ExpectNear({90, 0}, shape.RotationCentre());
  EXPECT_DOUBLE_EQ(120, shape.Rotation());

  shape.SetRotation(0);
  shape.Move(-70, 30);
  for (std::size_t i = 0; i < upright.size(); ++i) ExpectNear(upright[i], PointsOf(shape)[i]);
  const std::uint64_t step = OpenDrawing().NewestStep();
  shape.SetRotation(0);
  EXPECT_EQ(step, OpenDrawing().NewestStep());

  // In a mirror it turns the other way round.
  OpenDrawing().referencePoint = VGReferencePoint::Centre;
  shape.SetRotation(30);
  shape.Scale(-1, 1);
  EXPECT_DOUBLE_EQ(-30, shape.Rotation());
  shape.SetRotation(0);
  ExpectBox({10, 50, 30, 10}, shape.Box());
  ExpectNear({30, 10}, PointsOf(shape)[0]);
}

TEST_F(ShapeGeometryTest, AGroupMovesAsOneAndEachMemberOnce) {
  const IVGShape left = layer.CreateRectangle(0, 0, 10, 10);
  const IVGShape right = layer.CreateText(30, 0, "T");
  const IVGShape inner = IVGShapeRange({right}).Group();
  const IVGShape group = IVGShapeRange({left, inner}).Group();
  const TRectDbl letter = right.Box();

  // The range names the group, its members and one of them twice.
  IVGShapeRange all = IVGShapeRange({group}).AllShapes();
  all.Add(right);
  ASSERT_EQ(5, all.Count());
  all.Move(100, 0);
  ExpectBox({100, 10, 110, 0}, left.Box());
  ExpectBox({letter.Left + 100, letter.Top, letter.Right + 100, letter.Bottom}, right.Box());

  group.Move(-100, 0);
  group.SetSize(2 * letter.Right, letter.Top);  // as wide again, about the lower left corner
  ExpectBox({0, 10 * letter.Top / std::max(10.0, letter.Top), 20, 0}, left.Box());
  EXPECT_EQ(VGShapeType::Text, right.Type());

  group.SetRotation(90);
  const TNodeSimple centre = group.RotationCentre();
  EXPECT_EQ(90, right.Rotation());
  group.SetRotation(0);
  ExpectNear(centre, group.Box().Centre());
  ExpectNear({0, 0}, {left.Box().Left, left.Box().Bottom});
}

TEST_F(ShapeGeometryTest, TextIsOneCurveOfClosedContours) {
  const IVGShape text = layer.CreateText(10, 20, "O\rI", "No such font", 72);
  EXPECT_EQ(VGFillType::Uniform, text.Fill().Type());
  EXPECT_EQ(VGOutlineType::None, text.Outline().Type());
  const CurveRef curve = text.DisplayCurve().Data();
  ASSERT_EQ(3u, curve->paths.size());
  for (const CurvePath& path : curve->paths) {
    EXPECT_TRUE(path.closed);
    EXPECT_NE(path.nodes.front().position, path.nodes.back().position);
  }
  TRectDbl o = BoxOf(curve->paths[0]);
  o.Grow(BoxOf(curve->paths[1]));
  const TRectDbl i = BoxOf(curve->paths[2]);
  EXPECT_NEAR(0.75 * 25.4, o.Height(), 1);
  EXPECT_NEAR(20, o.Bottom, 1);
  EXPECT_NEAR(20 - 1.2 * 25.4, i.Bottom, 1e-9);
  EXPECT_NEAR(10, i.Left, 4);
  for (const CurveNode& node : curve->paths[0].nodes) {
    EXPECT_EQ(VGNodeType::Smooth, node.type);
  }
  for (const CurveNode& node : curve->paths[2].nodes) EXPECT_EQ(VGNodeType::Cusp, node.type);

  HostTest::FixedFont(true);
  ExpectBox({5, 7 * 25.4 / 72, 5 + 18 * 25.4 / 72, 0},
            layer.CreateText(5, 0, "\u00c5 1", "", 10).Box());
  HostTest::FixedFont(false);

  const IVGShape blank = layer.CreateText(3, 4, "");
  blank.ConvertToCurves();
  blank.Move(1, 1);
  EXPECT_EQ((TNodeSimple{4, 5}), blank.Position());
}

TEST_F(ShapeGeometryTest, RoundRectanglesAndEllipses) {
  const struct {
    IVGShape shape;
    std::size_t nodes;
    TNodeSimple first, second;
    double length;
  } cases[] = {
      {layer.CreateRectangle(0, 0, 30, 20), 4, {0, 0}, {0, 20}, 100},
      {layer.CreateRectangle(0, 0, 30, 20, 50), 8, {0, 5}, {0, 15}, 60 + 31.42},
      {layer.CreateRectangle(0, 0, 30, 20, 100), 6, {0, 10}, {10, 20}, 20 + 62.83},
      {layer.CreateRectangle(0, 0, 20, 20, 100), 4, {0, 10}, {10, 20}, 62.83},
      {layer.CreateRectangle(0, 0, 30, 0), 2, {0, 0}, {30, 0}, 60},
      {layer.CreateEllipse(0, 0, 10), 4, {10, 0}, {0, -10}, 62.83},
  };
  for (const auto& test : cases) {
    test.shape.ConvertToCurves();
    const CurvePath path = test.shape.Curve().Data()->paths.at(0);
    EXPECT_TRUE(path.closed);
    ASSERT_EQ(test.nodes, path.nodes.size());
    ExpectNear(test.first, path.nodes[0].position);
    ExpectNear(test.second, path.nodes[1].position);
    EXPECT_NEAR(test.length, LengthOf(path), 0.03);
  }
}

TEST_F(ShapeGeometryTest, CombineAndBreakApart) {
  const IVGShape back = layer.CreateRectangle(0, 0, 10, 10);
  const IVGShape letter = layer.CreateText(20, 0, "O");
  const IVGShape front = layer.CreateEllipse(50, 50, 5);
  letter.SetName("letter");
  letter.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  IVGShapeRange({front, letter, back}).Select();

  const IVGShape whole = IVGShapeRange({letter, back}).Combine();
  EXPECT_EQ(letter, whole);
  EXPECT_EQ(VGShapeType::Curve, whole.Type());
  EXPECT_EQ(3u, whole.Curve().Data()->paths.size());
  EXPECT_THROW(back.Box(), HostError);

  const IVGShapeRange pieces = whole.BreakApart();
  ASSERT_EQ(3, pieces.Count());
  EXPECT_EQ(whole, pieces.Shape(1));
  ExpectBox({0, 10, 10, 0}, pieces.Shape(3).Box());
  EXPECT_EQ("letter", pieces.Shape(3).Name());
  EXPECT_EQ(IVGColor::Rgb(255, 0, 0), pieces.Shape(3).Fill().Color());
  const std::vector<ShapeId> stacked = {pieces.Shape(3).Id(), pieces.Shape(2).Id(), whole.Id(),
                                        front.Id()};
  EXPECT_EQ(stacked, OpenDrawing().Children(layer.Id()));
  const std::vector<ShapeId> selected(stacked.rbegin(), stacked.rend());
  EXPECT_EQ(selected, OpenDrawing().Selection());

  // A group in the first place gives its place and look.
  const IVGShape joined = IVGShapeRange({IVGShapeRange({whole, front}).Group()}).Combine();
  EXPECT_EQ(VGShapeType::Curve, joined.Type());
  EXPECT_EQ(2u, joined.Curve().Data()->paths.size());
  EXPECT_EQ(joined.Id(), OpenDrawing().Children(layer.Id()).back());
}

TEST_F(ShapeGeometryTest, EachOperationIsOneStepAndUndone) {
  const IVGShape text = layer.CreateText(10, 10, "Oi");
  const IVGShape group = IVGShapeRange({text, Triangle()}).Group();
  const std::pair<const char*, std::function<void()>> operations[] = {
      {"SetPosition", [&] { group.SetPosition(7, 7); }},
      {"SetSize", [&] { group.SetSize(7, 7); }},
      {"Move", [&] { group.Move(7, 7); }},
      {"Rotate", [&] { group.Rotate(7); }},
      {"Scale", [&] { group.Scale(7, 7); }},
      {"Skew", [&] { group.Skew(7); }},
      {"SetRotation", [&] { group.SetRotation(7); }},
      {"ConvertToCurves", [&] { group.ConvertToCurves(); }},
      {"SetCurve", [&] { text.SetCurve(Triangle().Curve()); }},
      {"BreakApart", [&] { text.BreakApart(); }},
      {"Combine", [&] { IVGShapeRange({group}).Combine(); }},
      {"fill", [&] { group.Fill().SetColor(IVGColor::Rgb(1, 2, 3)); }},
      {"outline", [&] { group.Outline().SetWidth(3); }},
  };
  const std::vector<TNodeSimple> points = PointsOf(group);
  for (const auto& [name, work] : operations) {
    SCOPED_TRACE(name);
    const std::uint64_t before = OpenDrawing().NewestStep();
    OpenDrawing().BeginGroup("once");
    OpenDrawing().EndGroup();
    work();
    while (OpenDrawing().Steps()[0].name != "once") OpenDrawing().Undo(1);
    OpenDrawing().Undo(1);
    EXPECT_EQ(before, OpenDrawing().NewestStep());
    EXPECT_EQ(points, PointsOf(group));
    EXPECT_EQ(VGShapeType::Text, text.Type());
    EXPECT_EQ(0, group.Rotation());
    EXPECT_EQ(VGFillType::Other, group.Fill().Type());
  }
}

}  // namespace
