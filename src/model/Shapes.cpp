// Moving and scaling shapes, and what a list of shapes does with all of them.
#include <algorithm>

#include "model/Containment.h"
#include "model/ShapesClass.h"

namespace {

// Scales all nodes about a fixed point.
void Scale(TZelkOneCurve& curve, TNodeSimple fixed, double kx, double ky) {
  for (TZelkOnePath& path : curve.Path) {
    path.Transform([&](TNodeSimple node) {
      return TNodeSimple{fixed.X + (node.X - fixed.X) * kx, fixed.Y + (node.Y - fixed.Y) * ky};
    });
    path.ApproximatePath();
  }
}

constexpr double kNoExtent = 1e-5;

std::vector<const TZelkOnePath*> PathsOf(std::span<const TZelkOneShape> shapes) {
  std::vector<const TZelkOnePath*> paths;
  for (const TZelkOneShape& shape : shapes) {
    for (const TZelkOnePath& path : shape.Curve.Path) paths.push_back(&path);
  }
  return paths;
}

// Reverses outer contours that run counter-clockwise, and holes that run clockwise.
void FixDirectionsAmong(std::span<TZelkOneShape> shapes) {
  const std::vector<int> depth = NestingDepth(PathsOf(shapes));
  auto around = depth.begin();
  for (TZelkOneShape& shape : shapes) {
    for (TZelkOnePath& path : shape.Curve.Path) {
      const bool hole = *around++ % 2 == 1;
      const double area = path.Area();
      if (hole ? area > 0 : area < 0) path.ReverseDirection();
    }
  }
}

}  // namespace

void TZelkOneShape::ApproximateShape(int depth, double tolerance) {
  Curve.ApproximateCurve(depth, tolerance);
}

void TZelkOneShape::Move(double dx, double dy) {
  for (TZelkOnePath& path : Curve.Path) path.Move(dx, dy);
}

void TZelkOneShape::Flip(TNodeSimple about, int direction) {
  for (TZelkOnePath& path : Curve.Path) path.Flip(about, direction);
}

void TZelkOneShape::Rotate(TNodeSimple centre, double alpha) {
  for (TZelkOnePath& path : Curve.Path) path.Rotate(centre, alpha);
}

void TZelkOneShape::SetPosition(TNodeSimple position, int referencePoint) {
  const TRectDbl box = BoundBox();
  if (box.IsEmpty()) return;
  const TNodeSimple corner{box.Left, box.Bottom};
  const TNodeSimple way = position - (referencePoint == 9 ? box.Centre() : corner);
  Move(way.X, way.Y);
}

void TZelkOneShape::SetWidth(double width, TNodeSimple fixed, bool proportional) {
  const double old = Width();
  if (old < kNoExtent) return;
  Scale(Curve, fixed, width / old, proportional ? width / old : 1);
}

void TZelkOneShape::SetHeight(double height, TNodeSimple fixed, bool proportional) {
  const double old = Height();
  if (old < kNoExtent) return;
  Scale(Curve, fixed, proportional ? height / old : 1, height / old);
}

void TZelkOneShape::SetSize(double width, double height, TNodeSimple fixed) {
  SetWidth(width, fixed, false);
  SetHeight(height, fixed, false);
}

void TZelkOneShape::ColorSet(int fill, int outline, double width) {
  Color.Fill = fill;
  Color.Outline = outline;
  Color.Width = width;
}

TRectDbl TZelkShapes::BoundBox() const {
  TRectDbl box = TRectDbl::Empty();
  for (const TZelkOneShape& shape : Shape) box.Grow(shape.BoundBox());
  return box;
}

void TZelkShapes::AddShape(TZelkOneShape shape) {
  const auto untyped = [](const TZelkOnePath& path) { return path.Closed() && path.Type_ == 0; };
  if (std::ranges::any_of(shape.Curve.Path, untyped)) shape.Curve.TypePaths();
  shape.BoundBox();  // This flattens it, so that threads can share the list.
  Shape.push_back(std::move(shape));
}

void TZelkShapes::AddShapeFromPath(TZelkOnePath path) {
  TZelkOneShape shape;
  shape.Color = path.Color;
  shape.AddPath(std::move(path));
  shape.ApproximateShape();
  AddShape(std::move(shape));
}

void TZelkShapes::AddShapeLine(TNodeSimple start, TNodeSimple end) {
  TZelkOneShape shape;
  shape.Curve.AddPathLine(start, end);
  AddShape(std::move(shape));
}

void TZelkShapes::AddShapeRectangle(const TRectDbl& box) {
  TZelkOneShape shape;
  shape.Curve.AddPathRectangle({box.Left, box.Bottom}, {box.Right, box.Top});
  AddShape(std::move(shape));
}

void TZelkShapes::AddShapeCircle(TNodeSimple centre, double radius) {
  TZelkOneShape shape;
  shape.Curve.AddPathCircle(centre, radius);
  AddShape(std::move(shape));
}

void TZelkShapes::ApproximateShapes(int depth, double tolerance) {
  for (TZelkOneShape& shape : Shape) shape.ApproximateShape(depth, tolerance);
}

void TZelkShapes::FixDirections(bool checkInsideAllShapes) {
  if (checkInsideAllShapes) {
    FixDirectionsAmong(Shape);
  } else {
    for (TZelkOneShape& shape : Shape) FixDirectionsAmong({&shape, 1});
  }
  ApproximateShapes();
}

void TZelkShapes::CalculateParentCount() {
  ApproximateShapes();
  const std::vector<int> depth = NestingDepth(PathsOf(Shape));
  auto around = depth.begin();
  for (TZelkOneShape& shape : Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) path.ParentCount = *around++;
  }
}

TZelkOnePath PathThrough(std::span<const TNodeSimple> nodes) {
  TZelkOneCurve curve;
  curve.AddPolyLineFromNodesArray(nodes);
  return std::move(curve.Path.front());
}

TZelkOneShape Outlined(TZelkOneCurve curve, int color, double width) {
  TZelkOneShape shape;
  shape.Curve = std::move(curve);
  shape.ColorSet(-1, color, width);
  return shape;
}

bool AllPathsClosed(const TZelkShapes& shapes) {
  return std::ranges::all_of(shapes.Shape, [](const TZelkOneShape& shape) {
    return std::ranges::all_of(shape.Curve.Path, &TZelkOnePath::Closed);
  });
}
