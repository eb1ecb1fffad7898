#include "drawing/Paint.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>

#include "curves/CurveMeasure.h"
#include "drawing/Pictures.h"

namespace {

QPointF PointOf(TNodeSimple point) { return {point.X, point.Y}; }
QColor ColorOf(const IVGColor& color) { return {color.Red(), color.Green(), color.Blue()}; }

QPen PenOf(const OutlineStyle& outline, double pixelsPerMillimetre) {
  if (outline.type == VGOutlineType::None) return Qt::NoPen;
  QPen pen(ColorOf(outline.color), outline.width);
  if (outline.width * pixelsPerMillimetre < 1) {  // thin lines stay visible
    pen.setCosmetic(true);
    pen.setWidthF(1);
    return pen;
  }
  pen.setCapStyle(outline.cap == VGCap::Round ? Qt::RoundCap : Qt::FlatCap);
  pen.setJoinStyle(outline.join == VGJoin::Round ? Qt::RoundJoin : Qt::SvgMiterJoin);
  pen.setMiterLimit(kMitreLimit);
  return pen;
}

// Brings the picture's pixels, y down, into the frame that starts at its lower left corner and runs
// clockwise.
void PaintPicture(QPainter& painter, const QImage& image, const CurveData& frame) {
  if (image.isNull() || frame.paths.empty() || frame.paths[0].nodes.size() != 4) return;
  const std::vector<CurveNode>& corners = frame.paths[0].nodes;
  const QPointF upperLeft = PointOf(corners[1].position);
  const QPointF right = (PointOf(corners[2].position) - upperLeft) / image.width();
  const QPointF down = (PointOf(corners[0].position) - upperLeft) / image.height();
  painter.save();
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.setTransform(
      QTransform(right.x(), right.y(), down.x(), down.y(), upperLeft.x(), upperLeft.y()), true);
  painter.drawImage(0, 0, image);
  painter.restore();
}

void CollectPainted(const Drawing& drawing, ShapeId parent, std::vector<ShapeId>& painted) {
  for (ShapeId id = drawing.Links(parent).back; id != kNoShape; id = drawing.Links(id).inFront) {
    const ObjectState& state = drawing.State(id);
    if (state.curve) {
      painted.push_back(id);
    } else if (state.kind != ObjectKind::kLayer || state.visible) {
      CollectPainted(drawing, id, painted);
    }
  }
}

}  // namespace

QPainterPath PainterPathOf(const CurveData& curve) {
  QPainterPath result;
  for (const CurvePath& path : curve.paths) {
    if (path.nodes.empty()) continue;
    result.moveTo(PointOf(path.nodes[0].position));
    for (int i = 0; i < path.SegmentCount(); ++i) {
      const Bezier segment = SegmentOf(path, i);
      if (segment.line) {
        result.lineTo(PointOf(segment.end));
      } else {
        result.cubicTo(PointOf(segment.control1), PointOf(segment.control2), PointOf(segment.end));
      }
    }
    if (path.closed) result.closeSubpath();
  }
  return result;
}

void PaintShape(QPainter& painter, const PaintedShape& shape) {
  if (!shape.curve) return;
  if (shape.picture) PaintPicture(painter, UnpackedPicture(shape.picture), *shape.curve);
  const QTransform view = painter.combinedTransform();
  const double pixelsPerMillimetre = std::hypot(view.m11(), view.m12());
  painter.setPen(PenOf(shape.outline, pixelsPerMillimetre));
  const bool filled = shape.fill.type != VGFillType::None && !shape.picture;
  painter.setBrush(filled ? QBrush(ColorOf(shape.fill.color)) : QBrush(Qt::NoBrush));
  painter.drawPath(PainterPathOf(*shape.curve));
}

std::vector<PaintedShape> PaintingOrder(const Drawing& drawing, ShapeId page) {
  std::vector<ShapeId> shapes;
  CollectPainted(drawing, page, shapes);
  std::vector<PaintedShape> painted;
  painted.reserve(shapes.size());
  for (const ShapeId id : shapes) {
    const ObjectState& state = drawing.State(id);
    painted.push_back({id, state.curve, state.fill, state.outline, {}, drawing.BoxOf(id)});
    if (const auto* picture = std::get_if<PictureSource>(state.source.get())) {
      painted.back().picture = std::shared_ptr<const std::string>(state.source, &picture->bytes);
    }
  }
  return painted;
}
