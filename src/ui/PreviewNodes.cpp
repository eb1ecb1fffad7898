/*
 * Finds the path and node nearest to a point in a preview, and paints marks on the nodes in sight.
 * Picking goes in two steps: PickNode chooses a path by the distance to its outline, then FindNode
 * looks only among the nodes of that path, so a nearer node of another path does not count.
 * Painting shares no state with picking.
 */
#include "ui/PreviewNodes.h"

#include <QPainter>

namespace {

constexpr double kReach = 5;  // pixels

// Compares squares, so the reach is squared too: with a reach of 0.5, a node 0.4 away gives 0.16 <
// 0.25 and is hit. A path without segments leaves `node` at -1.
void FindNode(const TZelkOnePath& path, NodePick& pick) {
  double nearest = kNothing * kNothing;
  for (int node = 0; const TZelkOneSegment& segment : path.Segment) {
    const double distance = SquaredDistance(pick.point, segment.StartNode);
    if (distance < nearest) {
      nearest = distance;
      pick.node = node;
    }
    ++node;
  }
  pick.onNode = nearest < pick.reach * pick.reach;
}

}  // namespace

TZelkOnePath& NodePick::PathIn(TZelkShapes& shapes) const {
  return shapes.Shape.at(static_cast<std::size_t>(shape))
      .Curve.Path.at(static_cast<std::size_t>(path));
}

NodePick PickNode(const TZelkPreviewImage& preview, const TZelkShapes& shapes, TNodeSimple point) {
  NodePick pick{.point = point, .reach = kReach / preview.Koeff()};
  const TZelkOnePath* picked = nullptr;
  // Starting at the reach makes it the limit: a path exactly that far away is not picked.
  double nearest = pick.reach;
  for (std::size_t shape = 0; shape < shapes.Shape.size(); ++shape) {
    const std::vector<TZelkOnePath>& paths = shapes.Shape[shape].Curve.Path;
    for (std::size_t path = 0; path < paths.size(); ++path) {
      // Spares the exact distance for far paths. Without the widening, a click just outside an
      // outline would miss it.
      if (!PointInRect(point, Widened(paths[path].BoundBox(), pick.reach))) continue;
      const double distance = paths[path].GetNearestPoint(point).distance;
      if (distance >= nearest) continue;
      nearest = distance;
      picked = &paths[path];
      pick.shape = static_cast<int>(shape);
      pick.path = static_cast<int>(path);
    }
  }
  if (picked) FindNode(*picked, pick);
  return pick;
}

void PaintNodes(QPainter& painter, const TZelkPreviewImage& preview, const TZelkShapes& shapes,
                const NodeMarkRule& mark) {
  const QRectF sight = preview.rect();
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      for (std::size_t node = 0; node < path.Segment.size(); ++node) {
        const TNodeSimple point = path.Segment[node].StartNode;
        if (!sight.contains(preview.ToPixel(point))) continue;
        const NodeMark look = mark ? mark(path, static_cast<int>(node)) : NodeMark{};
        if (look.diameter > 0) preview.DrawMarker(painter, point, look.diameter, look.fill);
      }
    }
  }
}
