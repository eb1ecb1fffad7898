#include "letters/strips/EdgeRoll.h"

#include <algorithm>

#include "bridge/DocumentJob.h"
#include "bridge/Layers.h"
#include "bridge/WriteShapes.h"
#include "model/Corner.h"

namespace letters {

namespace {

int SegmentBefore(const TZelkOnePath& path, int node) {
  return node == 0 && path.Closed() ? path.SegmentCount() - 1 : node - 1;
}

}  // namespace

RollNode MarkAt(const TZelkOnePath& path, int node) {
  const int segment = SegmentBefore(path, node);
  return segment < 0 ? kPlainNode : static_cast<RollNode>(path.Segment[segment].Tag);
}

void SetMark(TZelkOnePath& path, int node, RollNode mark) {
  const int segment = SegmentBefore(path, node);
  if (segment >= 0) path.Segment[segment].Tag = mark;
}

// A text of blanks is read as a dot, which has no side wall.
void OrientEdgeRollPaths(TZelkShapes& shapes) {
  for (TZelkOneShape& shape : shapes.Shape)
    std::erase_if(shape.Curve.Path, [](const TZelkOnePath& path) { return path.Length() == 0; });
  shapes.FixDirections(false);
}

void MarkEdgeRollBendNodes(TZelkShapes& shapes, double degrees) {
  for (TZelkOneShape& shape : shapes.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) {
      for (int node = 1; node <= path.SegmentCount(); ++node) {
        const bool bends = TurnsMoreThan(degrees, AngleAt(path, node, CornerSight::kFlattening));
        SetMark(path, node, bends ? kBendNode : kPlainNode);
      }
    }
  }
}

void SetFirstNode(TZelkOnePath& closedPath, int node) {
  std::vector<TZelkOneSegment> segments = closedPath.Segment;
  std::ranges::rotate(segments, segments.begin() + node);
  closedPath.Segment = std::move(segments);
}

void AddCross(TZelkShapes& problems, TNodeSimple centre, double arm) {
  problems.AddShapeLine(centre - TNodeSimple{arm, arm}, centre + TNodeSimple{arm, arm});
  problems.AddShapeLine(centre + TNodeSimple{arm, -arm}, centre + TNodeSimple{-arm, arm});
}

void AddLines(TZelkShapes& list, TZelkOneCurve lines, int color) {
  if (!lines.HasPath()) return;
  list.Shape.push_back(Outlined(std::move(lines), color, 1));
}

void MoveBy(TZelkOneCurve& curve, TNodeSimple way) {
  for (TZelkOnePath& path : curve.Path) path.Move(way.X, way.Y);
}

Thumbnail::Thumbnail(TZelkOneCurve letter, double size) : picture_(std::move(letter)) {
  const TRectDbl box = picture_.BoundBox();
  corner_ = {box.Left, box.Bottom};
  scale_ = size / std::max({box.Width(), box.Height(), 1.0});
  for (TZelkOnePath& path : picture_.Path)
    path.Transform([this](TNodeSimple point) { return Shrunk(point); });
}

TZelkOneCurve Thumbnail::WithRing(TNodeSimple nodeOfLetter, double radius) const {
  TZelkOneCurve picture = picture_;
  picture.AddPathCircle(Shrunk(nodeOfLetter), radius);
  return picture;
}

void WriteEdgeRoll(const EdgeRollResult& result) {
  const DocumentJob job;
  const auto write = [](std::string_view layerName, const TZelkShapes& list) {
    const ActiveLayer layer(layerName);
    CreateShapeInDocument(list, false);
  };
  write("Zelk_CutLayer32", result.EdgeRollCutShapes);
  write("Zelk_MillLayer32", result.EdgeRollMillShapes);
  write("Zelk_LegendLayer32", result.EdgeRollLegendShapes);
}

}  // namespace letters
