#include "cassette/window/DimensionView.h"

#include <QAbstractSpinBox>
#include <QEvent>
#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <cassert>

#include "cassette/methods/Pattern.h"
#include "ui/QtValues.h"
#include "ui/Text.h"

namespace cassette {
namespace {

// Lengths are in the millimetres of the picture.
constexpr double kLineHeight = 15;  // of the letters
constexpr double kFieldWidth = 78;
constexpr double kArrowLength = 6;
constexpr double kArrowWidth = 2;  // to either side
constexpr int kTint = 60;          // the opacity of marked areas, of 255
constexpr int kFaceTint = 20;

QPainterPath LinesOf(const TZelkOneShape& shape) {
  QPainterPath lines;
  for (const TZelkOnePath& path : shape.Curve.Path) {
    lines.moveTo(PointOf(path.Segment.front().StartNode));
    for (const TZelkOneSegment& segment : path.Segment) {
      for (const TNodeSimple node : segment.ApproxNode()) lines.lineTo(PointOf(node));
    }
  }
  return lines;
}

// Between ends that lie too near, the arrows point inwards from outside.
void PaintArrows(QPainter& painter, TNodeSimple from, TNodeSimple to) {
  const double length = Distance(from, to);
  const bool outside = length < 2.5 * kArrowLength;
  for (const auto& [tip, other] : {std::pair{from, to}, {to, from}}) {
    const TNodeSimple back = (other - tip) * ((outside ? -1 : 1) / length);
    const TNodeSimple base = tip + back * kArrowLength;
    const TNodeSimple side = LeftOf(back) * kArrowWidth;
    QPainterPath head;
    head.addPolygon(QPolygonF({PointOf(tip), PointOf(base + side), PointOf(base - side)}));
    painter.fillPath(head, painter.pen().color());
  }
  painter.drawLine(PointOf(from), PointOf(to));
}

}  // namespace

DimensionView::DimensionView(DimensionDrawing drawing) : drawing_(std::move(drawing)) {
  drawing_.shapes.ApproximateShapes();
}

void DimensionView::Take(QWidget* control, std::string_view hint) {
  control->setParent(this);
  control->setToolTip(Translated(hint));
  Link(control);
}

void DimensionView::Link(QWidget* control, std::string_view caption) {
  const std::string name = control->objectName().toStdString();
  const auto found = std::ranges::find(drawing_.dimensions, name, &Dimension::control);
  assert(found != drawing_.dimensions.end());
  entries_.push_back({*found, control, Translated(caption)});
  control->installEventFilter(this);
}

double DimensionView::Scale() const { return fontMetrics().height() / kLineHeight; }

QSize DimensionView::sizeHint() const { return (RectOf(drawing_.view).size() * Scale()).toSize(); }

QTransform DimensionView::ToPixels() const {
  const TNodeSimple centre = drawing_.view.Centre();
  return QTransform::fromTranslate(width() / 2.0, height() / 2.0)
      .scale(Scale(), -Scale())
      .translate(-centre.X, -centre.Y);
}

void DimensionView::resizeEvent(QResizeEvent*) {
  for (const auto& [dimension, control, caption] : entries_) {
    if (control->parentWidget() != this) continue;
    QRect place({}, control->sizeHint());
    if (qobject_cast<QAbstractSpinBox*>(control)) place.setWidth(qRound(kFieldWidth * Scale()));
    place.moveCenter(ToPixels().map(PointOf(*dimension.place)).toPoint());
    place.moveLeft(std::max(0, std::min(place.left(), width() - place.width())));
    control->setGeometry(place);
  }
}

bool DimensionView::eventFilter(QObject* object, QEvent* event) {
  const QEvent::Type type = event->type();
  if (type == QEvent::FocusIn || type == QEvent::FocusOut || type == QEvent::EnabledChange)
    update();
  return QWidget::eventFilter(object, event);
}

void DimensionView::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setTransform(ToPixels());
  const QRectF view = RectOf(drawing_.view);
  const double half = drawing_.rightHalf ? std::round(view.width() / 2) : 0;
  painter.setClipRect(view.adjusted(0, 0, -half, 0));
  PaintBlank(painter, drawing_.shapes);
  if (drawing_.rightHalf) {
    painter.setClipRect(view.adjusted(view.width() - half, 0, 0, 0));
    PaintBlank(painter, *drawing_.rightHalf);
  }
  painter.setClipping(false);
  for (const Entry& entry : entries_) PaintDimension(painter, entry);
}

// Where a fold lies on the outline, the outline is seen.
void DimensionView::PaintBlank(QPainter& painter, const TZelkShapes& shapes) const {
  const QPainterPath outline = LinesOf(shapes.Shape.front());
  const QColor text = palette().color(QPalette::Active, QPalette::Text);
  QColor face = text;
  face.setAlpha(kFaceTint);
  painter.fillPath(outline, palette().color(QPalette::Active, QPalette::Base));
  painter.fillRect(RectOf(drawing_.face), face);
  for (const TRectDbl& box : drawing_.marked) {
    QPainterPath area;
    area.addRect(RectOf(box));
    painter.fillPath(area.intersected(outline), ColorOf(kMarkColor, kTint));
  }
  for (const TZelkOneShape& shape : shapes.Shape) {
    const int color = shape.Color.Outline;
    painter.strokePath(LinesOf(shape), QPen(color == kCutColor ? text : ColorOf(color), 1));
  }
  painter.strokePath(outline, QPen(text, 1));
}

void DimensionView::PaintDimension(QPainter& painter, const Entry& entry) const {
  const auto& [name, from, to, aside, place] = entry.dimension;
  const bool focused = entry.control->hasFocus();
  QColor color = focused ? ColorOf(kMarkColor) : kDimensionColor;
  if (!entry.control->isEnabled()) color = palette().color(QPalette::Disabled, QPalette::Text);
  if (from != to) {
    painter.setPen(QPen(color, 0.5));
    painter.drawLine(PointOf(from), PointOf(from + aside));
    painter.drawLine(PointOf(to), PointOf(to + aside));
    painter.setPen(QPen(color, 1, Qt::DotLine));
    if (entry.control->parentWidget() == this) {
      painter.drawLine(PointOf(Between(from, to, 0.5) + aside), PointOf(*place));
    }
    painter.setPen(QPen(color, focused ? 2 : 1, Qt::SolidLine, Qt::FlatCap));
    PaintArrows(painter, from + aside, to + aside);
  }
  if (!place || entry.caption.isEmpty()) return;
  const QPointF middle = ToPixels().map(PointOf(*place));
  painter.save();
  painter.resetTransform();
  painter.setPen(color);
  painter.drawText(QRectF(middle, QSizeF(0, 0)), Qt::AlignCenter | Qt::TextDontClip, entry.caption);
  painter.restore();
}

}  // namespace cassette
