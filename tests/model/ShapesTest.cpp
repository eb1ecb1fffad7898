#include <gtest/gtest.h>

#include "base/Random.h"
#include "model/Color.h"
#include "model/ShapesClass.h"

namespace {

TZelkOnePath Square(double size, TNodeSimple centre = {}, bool clockwise = false) {
  TZelkOnePath path = TZelkOnePath::CreatePathRectangle(
      {centre.X - size / 2, centre.Y + size / 2, centre.X + size / 2, centre.Y - size / 2});
  if (clockwise) path.ReverseDirection();
  return path;
}

}  // namespace

TEST(Shapes, OuterContoursAndHolesAreTold) {
  TZelkOneCurve curve;
  for (const double size : {100, 60, 20}) curve.AddPath(Square(size));
  curve.AddPathLine({-1, 0}, {1, 0});
  curve.ApproximateCurve();
  EXPECT_EQ(curve.Path[0].Type_, 1);
  EXPECT_EQ(curve.Path[1].Type_, -1);
  EXPECT_EQ(curve.Path[2].Type_, 1);
  EXPECT_EQ(curve.Path[3].Type_, 0);
  EXPECT_TRUE(curve.IsPointInsideCurve({40, 0}));
  EXPECT_FALSE(curve.IsPointInsideCurve({20, 0}));
}

TEST(Shapes, DirectionsFollowTheDepth) {
  TZelkShapes shapes;
  TZelkOneShape ring;
  ring.AddPath(Square(100));
  ring.AddPath(Square(60, {}, true));
  shapes.AddShape(ring);
  shapes.AddShapeFromPath(Square(20));
  shapes.FixDirections(false);
  EXPECT_GT(shapes.Shape[0].Curve.Path[0].Area(), 0);
  EXPECT_LT(shapes.Shape[0].Curve.Path[1].Area(), 0);
  EXPECT_GT(shapes.Shape[1].Curve.Path[0].Area(), 0);

  shapes.Shape[1].Move(40, 0);  // between the ring's outlines: a hole, when all count
  shapes.FixDirections(true);
  EXPECT_LT(shapes.Shape[1].Curve.Path[0].Area(), 0);
}

TEST(Shapes, PathsThatTouchOrOverlapAreTyped) {
  TZelkOnePath turned = TZelkOnePath::CreatePathCircle({0, 0}, 100);
  turned.Rotate({0, 0}, 40);  // Once it is flattened, it is a little narrower.
  const TNodeSimple nearlyAsWide[] = {{0, 0}, {0, 50}, {99.999, 0}, {0, 0}};
  const struct {
    TZelkOnePath first, second;
    int type;  // of the first
  } cases[] = {{Square(10, {5, 5}), Square(20, {10, 10}), -1},
               {Square(10, {5, 5}), Square(10, {15, 5}), 1},
               {TZelkOnePath::CreatePathCircle({10, 10}, 10), Square(20, {10, 10}), -1},
               {TZelkOnePath::CreatePathCircle({0, 0}, 300),
                TZelkOnePath::CreatePathCircle({550, 0}, 300), 1},
               {PathThrough(nearlyAsWide), turned, -1}};
  for (const auto& [first, second, type] : cases) {
    TZelkOneCurve curve;
    curve.AddPath(first);
    curve.AddPath(second);
    curve.ApproximateCurve();
    EXPECT_EQ(curve.Path[0].Type_, type);
    EXPECT_EQ(curve.Path[1].Type_, 1);
  }
}

TEST(Shapes, DepthAgreesWithTestingEveryPathAgainstEveryOther) {
  SeedRandom(2);
  TZelkShapes shapes;
  for (int i = 0; i < 300; ++i) {
    const double size = 1 + Random() * Random() * 100;
    const TNodeSimple centre{Random() * 100, Random() * 100};
    if (i % 3 == 0) {
      shapes.AddShapeFromPath(TZelkOnePath::CreatePathCircle(centre, size / 2));
    } else {
      shapes.AddShapeFromPath(Square(size, centre));
    }
  }
  shapes.CalculateParentCount();
  int deepest = 0;
  for (const TZelkOneShape& shape : shapes.Shape) {
    const TZelkOnePath& path = shape.Curve.Path.front();
    int around = 0;
    for (const TZelkOneShape& other : shapes.Shape) {
      const TRectDbl box = path.BoundBox();
      const TRectDbl room = Widened(other.BoundBox(), 0.05 + (box.Width() + box.Height()) / 200);
      TRectDbl both = room;
      both.Grow(box);
      around += both == room &&  // Shapes that only overlap are no holes.
                other.Curve.Path.front().IsPointInsidePath(path.Segment.front().StartNode);
    }
    EXPECT_EQ(path.ParentCount, around);
    deepest = std::max(deepest, around);
  }
  EXPECT_GT(deepest, 5);
}

TEST(Shapes, PlaceAndSize) {
  TZelkOneShape shape;
  shape.Curve.AddPathRectangle({0, 0}, {10, 5});
  shape.SetWidth(20, {0, 0}, false);
  EXPECT_EQ(shape.BoundBox(), (TRectDbl{0, 5, 20, 0}));
  shape.SetHeight(10, {0, 0}, true);
  EXPECT_EQ(shape.BoundBox(), (TRectDbl{0, 10, 40, 0}));
  shape.SetPosition({0, 0}, 9);
  EXPECT_EQ(shape.BoundBox(), (TRectDbl{-20, 5, 20, -5}));
  shape.SetPosition({1, 1}, 1);
  EXPECT_EQ(shape.BoundBox(), (TRectDbl{1, 11, 41, 1}));

  TZelkOneShape line;
  line.Curve.AddPathLine({0, 0}, {10, 0});
  line.SetSize(20, 7, {0, 0});  // no height to scale
  EXPECT_EQ(line.BoundBox(), (TRectDbl{0, 0, 20, 0}));
}

TEST(Shapes, PathsFromNodes) {
  TZelkOneCurve curve;
  const TNodeSimple nodes[] = {{0, 0}, {0, 0}, {2, 0}, {2, 0}, {2, 1}, {1, 2}, {0, 2}};
  curve.AddPathFromNodesArray({nodes, 5});
  curve.AddPolyLineFromNodesArray({nodes, 1});
  EXPECT_FALSE(curve.HasPath());
  curve.AddPathFromNodesArray(nodes, 10);
  ASSERT_EQ(curve.PathCount(), 1);
  EXPECT_EQ(curve.Path[0].Segment[0].Type_, 0);
  EXPECT_EQ(curve.Path[0].Segment[1].Type_, 1);
  EXPECT_EQ(curve.Path[0].ArrayOfNodes(5), (TNodeSimple{10, 20}));
  EXPECT_EQ(curve.Path[0].ArrayOfNodes(6), (TNodeSimple{0, 20}));
}

TEST(Shapes, StrokeFont) {
  TZelkOneCurve curve;
  curve.AddPathText("A\xC3\xA4\n b", 18, 100,
                    50);  // the letter with dots and the break are not drawn
  ASSERT_EQ(curve.PathCount(), 4);
  EXPECT_EQ(curve.Path[0].Segment[0].StartNode, (TNodeSimple{102, 50}));
  EXPECT_EQ(curve.Path[2].BoundBox(), (TRectDbl{126, 68, 126, 50}));  // after 7 + 5 units of 2 mm
  TZelkOneCurve low;
  low.AddPathText("g", 9, 0, 0);
  EXPECT_EQ(low.BoundBox(), (TRectDbl{1, 6, 5, -3}));
}

TEST(Color, PreviewColors) {
  TShapeColor color;
  EXPECT_EQ(PreviewColor(color), (Rgb{0, 0, 0}));
  color.Outline = PackColor({10, 20, 30});
  EXPECT_EQ(PreviewColor(color), (Rgb{10, 20, 30}));
  EXPECT_EQ(PreviewColor(color, ColorRule::kFill), (Rgb{0, 0, 0}));
  color.Fill = PackColor({255, 255, 0});
  EXPECT_EQ(PreviewColor(color), (Rgb{224, 224, 0}));
}
