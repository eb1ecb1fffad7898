#include "nesting/Windows.h"

#include <gtest/gtest.h>

#include "Examples.h"
#include "bridge/Selection.h"
#include "ui/Preview.h"

namespace nesting {

void OpenLetters(ToolRun& run) {
  run.Open(Example("letters-to-cut.svg"));
  run.Select("all");
}

void DrawBoxes(ToolRun& run, const std::vector<TNodeSimple>& sizes) {
  run.Do([&] {
    double x = 0;
    for (const TNodeSimple size : sizes) {
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      layer.CreateRectangle(x, size.Y, x + size.X, 0).ConvertToCurves();
      layer.Shapes().Shape(1).SetName("box" + std::to_string(layer.Shapes().Count()));
      x += size.X + 10;
    }
  });
  run.Select("all");
}

std::map<std::string, TRectDbl> Boxes(ToolRun& run) {
  std::map<std::string, TRectDbl> boxes;
  run.Do([&] {
    for (const IVGShape& shape : ActiveDocument().SelectableShapes().AllShapes())
      boxes[shape.Name()] = shape.Box();
  });
  return boxes;
}

namespace {

std::vector<std::vector<TNodeSimpleArr>> NodesInPicture(const char* name) {
  const std::vector<PreviewShape>& shapes = Find<TZelkPreviewImage>(name).Shapes;
  std::vector<std::vector<TNodeSimpleArr>> nodes;
  for (const PreviewShape& shape : std::span(shapes).last(ActiveDocument().Selection().Count())) {
    nodes.emplace_back();
    for (const PreviewPath& path : shape.Path) nodes.back().push_back(path.Nodes);
  }
  return nodes;
}

double FarthestApart(const TNodeSimpleArr& a, const TNodeSimpleArr& b) {
  double farthest = a.size() == b.size() ? 0 : kNothing;
  for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i)
    farthest = std::max(farthest, Distance(a[i], b[i]));
  return farthest;
}

void ExpectInDrawing(const std::vector<std::vector<TNodeSimpleArr>>& picture) {
  const IVGShapeRange shapes = ActiveDocument().Selection();
  ASSERT_EQ(picture.size(), static_cast<std::size_t>(shapes.Count()));
  for (int i = 0; i < shapes.Count(); ++i) {
    const TZelkOneCurve curve = CreateCurveFromShape(shapes.Shape(i + 1));
    for (int path = 0; path < curve.PathCount(); ++path) {
      const TNodeSimpleArr drawn = PathForPreview(curve.Path[path], {}).Nodes;
      const TNodeSimpleArr backwards(drawn.rbegin(), drawn.rend());
      ASSERT_LT(std::min(FarthestApart(drawn, picture[i][path]),
                         FarthestApart(backwards, picture[i][path])),
                0.001);
    }
  }
}

}  // namespace

void ExpectOkToWriteThePicture(ToolRun& run, const char* picture, double distance) {
  std::vector<std::vector<TNodeSimpleArr>> nodes;
  run.Do([&] { nodes = NodesInPicture(picture); });
  run.Press("OK");
  run.Do([&] {
    ExpectInDrawing(nodes);
    EXPECT_GT(LeastGap(OutlinesOfDrawing()), distance - (distance < 1 ? 0.01 : 0));
  });
}

std::vector<DrawnOutline> OutlinesOfDrawing() {
  std::vector<DrawnOutline> outlines;
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    DrawnOutline& outline =
        outlines.emplace_back(DrawnOutline{CreateCurveFromShape(shape), {}, {}});
    outline.curve.ApproximateCurve(10, 1e-5);
    outline.box = outline.curve.BoundBox();
    for (const TZelkOnePath& path : outline.curve.Path)
      for (const TZelkOneSegment& segment : path.Segment)
        for (const TNodeSimple& point : segment.ApproxNode()) outline.points.push_back(point);
  }
  return outlines;
}

double LeastGap(const std::vector<DrawnOutline>& outlines) {
  double least = kNothing;
  for (const DrawnOutline& a : outlines) {
    for (const DrawnOutline& b : outlines) {
      if (&a == &b || !RectsOverlap(a.box, b.box, 10)) continue;
      for (const TNodeSimple& point : a.points)
        least = std::min(
            least, b.curve.DistanceToPoint(point) * (b.curve.IsPointInsideCurve(point) ? -1 : 1));
    }
  }
  return least;
}

}  // namespace nesting
