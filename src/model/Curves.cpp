// Adding paths to a curve, and telling its outer contours from its holes.
#include <algorithm>

#include "model/Containment.h"
#include "model/ShapesClass.h"

void TZelkOneCurve::AddPathLine(TNodeSimple start, TNodeSimple end) {
  AddPath(TZelkOnePath::CreatePathFromTwoPoints(start, end));
}

void TZelkOneCurve::AddPathRectangle(TNodeSimple corner, TNodeSimple opposite) {
  const TRectDbl box = MakeRect(corner, opposite);
  const TNodeSimple corners[] = {{box.Left, box.Bottom},
                                 {box.Left, box.Top},
                                 {box.Right, box.Top},
                                 {box.Right, box.Bottom},
                                 {box.Left, box.Bottom}};
  AddPolyLineFromNodesArray(corners);
}

void TZelkOneCurve::AddPathCircle(TNodeSimple centre, double radius) {
  AddPath(TZelkOnePath::CreatePathCircle(centre, radius));
}

void TZelkOneCurve::AddPolyLineFromNodesArray(std::span<const TNodeSimple> nodes, double scale) {
  if (nodes.size() < 2) return;
  TZelkOnePath path;
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    TZelkOneSegment line = TZelkOneSegment::MakeLine(nodes[i - 1] * scale, nodes[i] * scale);
    line.StartControlNode = line.StartNode;
    line.EndControlNode = line.EndNode;
    path.AddSegment(std::move(line));
  }
  AddPath(std::move(path));
}

void TZelkOneCurve::AddPathFromNodesArray(std::span<const TNodeSimple> nodes, double scale) {
  if (nodes.size() < 4 || nodes.size() % 3 != 1) return;
  TZelkOnePath path;
  for (std::size_t i = 0; i + 3 < nodes.size(); i += 3) {
    TZelkOneSegment segment;
    segment.StartNode = nodes[i] * scale;
    segment.StartControlNode = nodes[i + 1] * scale;
    segment.EndControlNode = nodes[i + 2] * scale;
    segment.EndNode = nodes[i + 3] * scale;
    const bool straight =
        segment.StartControlNode == segment.StartNode && segment.EndControlNode == segment.EndNode;
    segment.Type_ = straight ? 0 : 1;
    path.AddSegment(std::move(segment));
  }
  AddPath(std::move(path));
}

void TZelkOneCurve::DeletePath(int index) {
  if (index >= 0 && index < PathCount()) Path.erase(Path.begin() + index);
}

void TZelkOneCurve::ApproximateCurve(int depth, double tolerance) {
  for (const TZelkOnePath& path : Path) path.ApproximatePath(depth, tolerance);
  TypePaths();
}

void TZelkOneCurve::TypePaths() {
  std::vector<const TZelkOnePath*> paths;
  for (const TZelkOnePath& path : Path) {
    path.Length();  // This flattens the open paths too.
    paths.push_back(&path);
  }
  const std::vector<int> around = NestingDepth(paths);
  for (std::size_t i = 0; i < Path.size(); ++i) {
    Path[i].Type_ = !Path[i].Closed() ? 0 : around[i] % 2 == 0 ? 1 : -1;
  }
}

TRectDbl TZelkOneCurve::BoundBox() const {
  TRectDbl box = TRectDbl::Empty();
  for (const TZelkOnePath& path : Path) box.Grow(path.BoundBox());
  return box;
}

bool TZelkOneCurve::IsPointInsideCurve(TNodeSimple point) const {
  const auto surrounds = [&](const TZelkOnePath& path) { return path.IsPointInsidePath(point); };
  return std::ranges::count_if(Path, surrounds) % 2 == 1;
}

double TZelkOneCurve::DistanceToPoint(TNodeSimple point) const {
  double nearest = kNothing;
  for (const TZelkOnePath& path : Path) nearest = std::min(nearest, path.DistanceToPoint(point));
  return nearest;
}
