// The nodes of shapes in a preview: their marks, and which of them the user clicks.
//
//   preview->SetOverlay([this](QPainter& painter) { PaintNodes(painter, *preview, shapes_); });
//   preview->OnClick = [this](const PreviewMouse& mouse) {
//     picked_ = PickNode(*preview, shapes_, mouse.point);
//     if (picked_.onNode) menu->OpenAtMouse();
//   };
//   preview->OnDoubleClick = [this](const PreviewMouse& mouse) {
//     if (const NodePick pick = PickNode(*preview, shapes_, mouse.point))
//       pick.PathIn(shapes_).AddPoint(pick.point);
//   };
//
// The preview tells clicks from panning, and the end of a double click is no click. A node is the
// start of a segment.
#pragma once

#include "ui/Preview.h"

struct NodePick {
  int shape = -1;  // none: no outline passes near
  int path = -1;
  int node = -1;        // the nearest one of that path, however far away
  bool onNode = false;  // it lies within reach
  TNodeSimple point;    // where the mouse was
  double reach = 0;     // five pixels, in millimetres

  explicit operator bool() const { return shape >= 0; }
  TZelkOnePath& PathIn(TZelkShapes& shapes) const;
};

// The path that passes nearest, within five pixels at any zoom; of equally near ones the first.
NodePick PickNode(const TZelkPreviewImage& preview, const TZelkShapes& shapes, TNodeSimple point);

struct NodeMark {
  int diameter = 3;  // pixels; 0: the node gets no mark
  QColor fill = Qt::white;
};
using NodeMarkRule = std::function<NodeMark(const TZelkOnePath& path, int node)>;

// For an overlay. Only the nodes in sight are asked for and painted.
void PaintNodes(QPainter& painter, const TZelkPreviewImage& preview, const TZelkShapes& shapes,
                const NodeMarkRule& mark = {});
