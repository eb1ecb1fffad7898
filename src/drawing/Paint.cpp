#include "drawing/Paint.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <algorithm>

#include "curves/CurveMeasure.h"
#include "drawing/LongCurves.h"
#include "drawing/Paragraphs.h"
#include "drawing/Pictures.h"
#include "drawing/PrintedLines.h"

namespace {

QColor ColorOf(const IVGColor& color) { return {color.Red(), color.Green(), color.Blue()}; }

QPen PenOf(const OutlineStyle& outline, double pixelsPerMillimetre) {
  if (outline.type == VGOutlineType::None) return Qt::NoPen;
  QPen pen(ColorOf(outline.color), outline.width);
  if (outline.width * pixelsPerMillimetre < 1) {  // thin lines stay visible
    pen.setCosmetic(true);
    pen.setWidthF(1);
    return pen;
  }
  constexpr Qt::PenCapStyle kCaps[] = {Qt::FlatCap, Qt::RoundCap, Qt::SquareCap};
  constexpr Qt::PenJoinStyle kJoins[] = {Qt::SvgMiterJoin, Qt::RoundJoin, Qt::BevelJoin};
  pen.setCapStyle(kCaps[static_cast<int>(outline.cap)]);
  pen.setJoinStyle(kJoins[static_cast<int>(outline.join)]);
  pen.setMiterLimit(outline.mitreLimit);
  return pen;
}

// Qt looks at four pixels for each that it paints, so thin lines get lost in a picture that is
// shown at less than about 1 / sqrt(2) of its size.
int HalvingsFor(const QTransform& view) {
  const double scale =
      std::max(std::hypot(view.m11(), view.m12()), std::hypot(view.m21(), view.m22()));
  return static_cast<int>(std::lround(std::clamp(-std::log2(scale), 0.0, 15.0)));
}

// Brings the picture's pixels, y down, into the frame that starts at its lower left corner and runs
// clockwise.
void PaintPicture(QPainter& painter, const std::shared_ptr<const std::string>& picture,
                  const CurveData& frame) {
  const std::optional<PictureSize> size = SizeOfPicture(*picture);
  if (!size || frame.paths.empty() || frame.paths[0].nodes.size() != 4) return;
  const std::vector<CurveNode>& corners = frame.paths[0].nodes;
  const QPointF upperLeft = PointOf(corners[1].position);
  const QPointF right = (PointOf(corners[2].position) - upperLeft) / size->width;
  const QPointF down = (PointOf(corners[0].position) - upperLeft) / size->height;
  painter.save();
  painter.setTransform(
      QTransform(right.x(), right.y(), down.x(), down.y(), upperLeft.x(), upperLeft.y()), true);
  const bool enlarged = std::abs(painter.combinedTransform().determinant()) > 1;
  painter.setRenderHint(QPainter::SmoothPixmapTransform, !(enlarged && IsShownSharp(*size)));
  painter.drawImage(QRectF(0, 0, size->width, size->height),
                    UnpackedPicture(picture, HalvingsFor(painter.combinedTransform())));
  painter.restore();
}

void PaintArrowheads(QPainter& painter, const CurveData& curve, const OutlineStyle& outline) {
  painter.setPen(Qt::NoPen);
  painter.setBrush(ColorOf(outline.color));
  for (const auto& [tip, left, right] : ArrowheadsOf(curve, outline))
    painter.drawPolygon(QPolygonF{PointOf(tip), PointOf(left), PointOf(right)});
}

PaintedShape PaintedShapeOf(const Drawing& drawing, ShapeId id) {
  const ObjectState& state = drawing.State(id);
  PaintedShape shape{id, state.curve, state.fill, state.outline, {}, drawing.BoxOf(id), 0, {}};
  shape.transparency = state.transparency;
  if (const auto* picture = std::get_if<PictureSource>(state.source.get())) {
    shape.picture = std::shared_ptr<const std::string>(state.source, &picture->bytes);
  }
  if (ParagraphOf(state)) shape.box.Grow(BoxOf(*state.curve));  // it may overflow its frame
  return shape;
}

void CollectPainted(const Drawing& drawing, ShapeId id, std::vector<PaintedShape>& painted) {
  const ObjectState& state = drawing.State(id);
  if (state.kind == ObjectKind::kLayer && !state.visible) return;
  if (!state.curve) {
    for (const ShapeId child : drawing.Children(id)) CollectPainted(drawing, child, painted);
    return;
  }
  painted.push_back(PaintedShapeOf(drawing, id));
  const std::size_t firstInside = painted.size();
  for (const ShapeId inside : drawing.ContentsOf(id)) CollectPainted(drawing, inside, painted);
  for (std::size_t i = firstInside; i < painted.size(); ++i)
    painted[i].clips.push_back(state.curve);
}

// The part of the page that the painter's device shows, with room for outlines that reach into it.
TRectDbl AreaInSight(const QPainter& painter, const OutlineStyle& outline) {
  constexpr int kMargin = 4;  // pixels
  const QRect pixels = painter.window().adjusted(-kMargin, -kMargin, kMargin, kMargin);
  const QRectF area = painter.worldTransform().inverted().mapRect(QRectF(pixels));
  return Widened({area.left(), area.bottom(), area.right(), area.top()}, 2 * ReachOf(outline));
}

void AddPath(QPainterPath& whole, const CurvePath& path) {
  if (path.nodes.empty()) return;
  whole.moveTo(PointOf(path.nodes[0].position));
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    if (segment.line) {
      whole.lineTo(PointOf(segment.end));
    } else {
      whole.cubicTo(PointOf(segment.control1), PointOf(segment.control2), PointOf(segment.end));
    }
  }
  if (path.closed) whole.closeSubpath();
}

// Qt looks for each edge among all others in its row of pixels. So bars and letters that stand side
// by side are filled one after the other.
void FillCurve(QPainter& painter, const CurveData& curve, double pixel) {
  std::vector<std::pair<TRectDbl, const CurvePath*>> paths;
  for (const CurvePath& path : curve.paths) paths.emplace_back(BoxOf(path), &path);
  std::ranges::sort(paths, {}, [](const auto& one) { return one.first.Left; });
  QPainterPath near;  // Paths that are no more than two pixels apart might share one.
  double right = -kNothing;
  for (const auto& [box, path] : paths) {
    if (box.Left > right + 2 * pixel) {
      painter.drawPath(near);
      near.clear();
    }
    AddPath(near, *path);
    right = std::max(right, box.Right);
  }
  painter.drawPath(near);
}

void PaintCurve(QPainter& painter, const PaintedShape& shape, const QPen& pen,
                const QBrush& brush) {
  constexpr std::size_t kManyNodes = 100;
  const auto nodesOf = [](const CurveData& curve) {
    std::size_t count = 0;
    for (const CurvePath& path : curve.paths) count += path.nodes.size();
    return count;
  };
  const double pixels = std::max(shape.box.Width(), shape.box.Height()) *
                        std::sqrt(std::abs(painter.worldTransform().determinant()));
  const bool isLarge = pixels > 2 * std::max(painter.window().width(), painter.window().height());
  const CurveData cropped =
      isLarge ? CroppedTo(*shape.curve, AreaInSight(painter, shape.outline)) : CurveData();
  const CurveData& curve = isLarge ? cropped : *shape.curve;
  const bool inPieces = pen.style() != Qt::NoPen && !pen.isCosmetic() && painter.opacity() == 1 &&
                        nodesOf(curve) > kManyNodes;
  painter.setPen(inPieces ? QPen(Qt::NoPen) : pen);
  painter.setBrush(brush);
  if (painter.pen().style() == Qt::NoPen) {
    FillCurve(painter, curve, std::max(shape.box.Width(), shape.box.Height()) / pixels);
  } else {
    painter.drawPath(PainterPathOf(curve));
  }
  if (inPieces) StrokeInPieces(painter, curve, pen);
}

void PaintSolid(QPainter& painter, const PaintedShape& shape) {
  if (shape.picture) PaintPicture(painter, shape.picture, *shape.curve);
  const QTransform view = painter.combinedTransform();
  const double pixelsPerMillimetre = std::hypot(view.m11(), view.m12());
  const bool filled = shape.fill.type != VGFillType::None && !shape.picture;
  PaintCurve(painter, shape, PenOf(shape.outline, pixelsPerMillimetre),
             filled ? QBrush(ColorOf(shape.fill.color)) : QBrush(Qt::NoBrush));
  if (shape.outline.type != VGOutlineType::None &&
      (shape.outline.startArrow || shape.outline.endArrow)) {
    PaintArrowheads(painter, *shape.curve, shape.outline);
  }
}

}  // namespace

QPainterPath PainterPathOf(const CurveData& curve) {
  QPainterPath result;
  for (const CurvePath& path : curve.paths) AddPath(result, path);
  return result;
}

void PaintShape(QPainter& painter, const PaintedShape& shape) {
  if (!shape.curve) return;
  if (shape.transparency == 0 && shape.clips.empty()) return PaintSolid(painter, shape);
  painter.save();
  painter.setOpacity(1 - shape.transparency / 100);
  for (const CurveRef& clip : shape.clips)
    painter.setClipPath(PainterPathOf(*clip), Qt::IntersectClip);
  PaintSolid(painter, shape);
  painter.restore();
}

std::vector<PaintedShape> PaintingOrder(const Drawing& drawing, ShapeId top) {
  std::vector<PaintedShape> painted;
  CollectPainted(drawing, top, painted);
  return painted;
}
