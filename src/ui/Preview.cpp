#include "ui/Preview.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QToolButton>
#include <cmath>

#include "model/Flatten.h"
#include "ui/Form.h"
#include "ui/QtValues.h"
#include "ui/Text.h"

namespace {

constexpr double kLeastScale = 0.001, kMostScale = 1000;  // pixels in a millimetre
constexpr int kMargin = 6;                                // pixels round everything
constexpr int kGrab = 8;                                  // pixels between mouse and outline
constexpr std::size_t kPieceNodes = 3 * 500;

// The offsets of the thin lines that together make one of this width.
std::vector<QPointF> BrushOf(int width) {
  std::vector<QPointF> brush;
  for (double reach = (width - 1) / 2.0; reach > 0; --reach) {
    brush.insert(brush.end(), {{reach, 0}, {-reach, 0}, {0, reach}, {0, -reach}});
  }
  if (width % 2 == 1 || width < 1) brush.push_back({});
  return brush;
}

// From node `first` to node `last`.
void AddSegments(const TNodeSimpleArr& nodes, std::size_t first, std::size_t last,
                 QPainterPath& outline) {
  outline.moveTo(PointOf(nodes[first]));
  for (std::size_t k = first; k + 3 <= last; k += 3) {
    if (nodes[k + 1] == nodes[k] && nodes[k + 2] == nodes[k + 3]) {
      outline.lineTo(PointOf(nodes[k + 3]));
    } else {
      outline.cubicTo(PointOf(nodes[k + 1]), PointOf(nodes[k + 2]), PointOf(nodes[k + 3]));
    }
  }
}

double SquaredDistanceToSegment(TNodeSimple point, const TNodeSimple* nodes) {
  constexpr FlatRule kEightPieces{.depth = 2, .tolerance = -1};
  TNodeSimple before = nodes[0];
  double nearest = kNothing;
  const auto add = [&](TNodeSimple node) {
    nearest = std::min(nearest, NearestTo(point, before, node).squaredDistance);
    before = node;
  };
  if (nodes[1] != nodes[0] || nodes[2] != nodes[3]) {
    SubdivideCubic(nodes[0], nodes[1], nodes[2], nodes[3], kEightPieces, add);
  }
  add(nodes[3]);
  return nearest;
}

QPointer<TZelkPreviewImage> holding;  // the preview in which a shape was last taken

bool CanBeHit(const PreviewShape& shape, bool onlySelectable) {
  return shape.ShapeIndex >= 0 && (shape.Selectable || !onlySelectable);
}

}  // namespace

PreviewPath PathForPreview(const TZelkOnePath& path, PreviewPen pen) {
  if (path.IsParallel()) return PathForPreview(path.Straightened(), pen);
  PreviewPath preview;
  preview.Pen = pen;
  if (path.Segment.empty()) return preview;
  preview.Nodes.reserve(3 * path.Segment.size() + 1);
  preview.Nodes.push_back(path.Segment.front().StartNode);
  for (const TZelkOneSegment& segment : path.Segment) {
    const bool line = segment.Type_ == 0;
    preview.Nodes.push_back(line ? segment.StartNode : segment.StartControlNode);
    preview.Nodes.push_back(line ? segment.EndNode : segment.EndControlNode);
    preview.Nodes.push_back(segment.EndNode);
  }
  return preview;
}

PreviewPath DiscForPreview(TNodeSimple centre, double diameter, Rgb color) {
  PreviewPath disc;
  disc.Nodes = {centre};
  disc.CircleD = diameter;
  disc.Pen.color = color;
  return disc;
}

PenRule PenOfShape(ColorRule rule) {
  return [rule](const TZelkOneShape& shape, const TZelkOnePath&) {
    return PreviewPen{PreviewColor(shape.Color, rule)};
  };
}

TZelkPreviewImage::TZelkPreviewImage(QWidget* parent) : QWidget(parent) {
  setMouseTracking(true);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
  MakeZoomPanel();
}

void TZelkPreviewImage::MakeZoomPanel() {
  zoomPanel_ = new QWidget(this);
  auto* buttons = new QHBoxLayout(zoomPanel_);
  buttons->setContentsMargins(0, 0, 0, 0);
  buttons->setSpacing(1);
  const auto add = [&](const char* text, std::string_view tip, std::function<void()> press) {
    auto* button = new QToolButton;
    button->setText(text);
    button->setToolTip(Translated(tip));
    button->setFocusPolicy(Qt::NoFocus);
    connect(button, &QToolButton::clicked, this, std::move(press));
    buttons->addWidget(button);
  };
  add("O", "Show all", [this] { Fit(); });
  add("+", "Zoom in", [this] { Zoom(ZoomStep, QRectF(rect()).center()); });
  add("-", "Zoom out", [this] { Zoom(1 / ZoomStep, QRectF(rect()).center()); });
  auto* corner = new QHBoxLayout(this);
  corner->setContentsMargins(kMargin, kMargin, kMargin, kMargin);
  corner->addWidget(zoomPanel_, 0, Qt::AlignTop | Qt::AlignRight);
  zoomPanel_->hide();
}

void TZelkPreviewImage::enterEvent(QEnterEvent*) { zoomPanel_->show(); }
void TZelkPreviewImage::leaveEvent(QEvent*) { zoomPanel_->hide(); }

void TZelkPreviewImage::Refresh() {
  selected_ = -1;
  prepared_.clear();
  if (fits_) ShowAll();
  dirty_ = rect();
  update();
}

void TZelkPreviewImage::MarkDirty(int shape) {
  const Prepared& ready = Ready(static_cast<std::size_t>(shape));
  dirty_ |= PixelsOf(ready.box, ready.pen);
}

void TZelkPreviewImage::Refresh(int shape) {
  MarkDirty(shape);  // where it was
  prepared_[static_cast<std::size_t>(shape)] = {};
  MarkDirty(shape);
  update();
}

void TZelkPreviewImage::Add(const TZelkShapes& shapes, const PenRule& pen) {
  for (const TZelkOneShape& shape : shapes.Shape) {
    PreviewShape& preview = Shapes.emplace_back();
    preview.Path.reserve(shape.Curve.Path.size());
    for (const TZelkOnePath& path : shape.Curve.Path) {
      preview.Path.push_back(PathForPreview(path, pen(shape, path)));
    }
  }
  Refresh();
}

void TZelkPreviewImage::Show(const TZelkShapes& shapes, const PenRule& pen) {
  fits_ = true;
  Replace(shapes, pen);
}

void TZelkPreviewImage::Replace(const TZelkShapes& shapes, const PenRule& pen) {
  Shapes.clear();
  Add(shapes, pen);
}

// The view.

QPointF TZelkPreviewImage::ToPixel(TNodeSimple point) const {
  return origin_ + QPointF(point.X, -point.Y) * scale_;
}

TNodeSimple TZelkPreviewImage::ToModel(QPointF pixel) const {
  const QPointF way = (pixel - origin_) / scale_;
  return {way.x(), -way.y()};
}

void TZelkPreviewImage::SetView(double scale, QPointF origin) {
  scale_ = scale;
  origin_ = origin;
  dirty_ = rect();
  update();
}

void TZelkPreviewImage::Fit() {
  fits_ = true;
  ShowAll();
}

void TZelkPreviewImage::ShowAll() {
  TRectDbl box = TRectDbl::Empty();
  for (std::size_t i = 0; i < Shapes.size(); ++i) box.Grow(Ready(i).box);
  if (box.IsEmpty()) return;
  const double scale = std::min((width() - 2 * kMargin) / std::max(box.Width(), 1.0),
                                (height() - RoomBelow - 2 * kMargin) / std::max(box.Height(), 1.0));
  const TNodeSimple centre = box.Centre();
  const double fitting = std::clamp(scale, kLeastScale, kMostScale);
  const QRectF room = rect().adjusted(0, 0, 0, -RoomBelow);
  SetView(fitting, room.center() - QPointF(centre.X, -centre.Y) * fitting);
}

void TZelkPreviewImage::Zoom(double factor, QPointF about) {
  const double scale = std::clamp(scale_ * factor, kLeastScale, kMostScale);
  fits_ = false;
  SetView(scale, about + (origin_ - about) * (scale / scale_));
}

void TZelkPreviewImage::Pan(QPoint way) {
  fits_ = false;
  origin_ += way;
  const QPointF pixels = QPointF(way) * devicePixelRatio();
  if (pixels == pixels.toPoint() && dirty_.isEmpty()) {
    // The picture moves; only what comes into sight is painted.
    picture_.scroll(pixels.toPoint().x(), pixels.toPoint().y(), picture_.rect());
    dirty_ = QRegion(rect()) - rect().translated(way);
  } else {
    dirty_ = rect();
  }
  update();
}

// Painting.

const TZelkPreviewImage::Prepared& TZelkPreviewImage::Ready(std::size_t shape) const {
  prepared_.resize(Shapes.size());
  Prepared& ready = prepared_[shape];
  if (!ready.pieces.empty()) return ready;
  ready.pieces.reserve(Shapes[shape].Path.size());
  for (std::size_t i = 0; i < Shapes[shape].Path.size(); ++i) {
    const PreviewPath& path = Shapes[shape].Path[i];
    const TNodeSimpleArr& nodes = path.Nodes;
    ready.pen = std::max(ready.pen, path.Pen.width);
    for (std::size_t first = 0; first < nodes.size(); first += kPieceNodes) {
      Piece piece{i, first, std::min(first + kPieceNodes, nodes.size() - 1),
                  MakeRect(nodes[first], nodes[first])};
      if (first == piece.last && first > 0) break;
      for (std::size_t k = first + 1; k <= piece.last; ++k) piece.box.Grow(nodes[k]);
      piece.box = Widened(piece.box, path.CircleD / 2);
      ready.box.Grow(piece.box);
      ready.pieces.push_back(piece);
    }
    if (Shapes[shape].Fill && !nodes.empty()) AddSegments(nodes, 0, nodes.size() - 1, ready.area);
  }
  return ready;
}

QRect TZelkPreviewImage::PixelsOf(const TRectDbl& box, int pen) const {
  if (box.IsEmpty()) return {};
  const QRectF pixels(ToPixel({box.Left, box.Top}), ToPixel({box.Right, box.Bottom}));
  const double reach = pen + 1;
  return (pixels.adjusted(-reach, -reach, reach, reach) & QRectF(rect())).toAlignedRect();
}

void TZelkPreviewImage::UpdatePicture() {
  const QSize size = this->size() * devicePixelRatio();
  if (picture_.size() != size) {
    picture_ = QPixmap(size);
    dirty_ = rect();
  }
  picture_.setDevicePixelRatio(devicePixelRatio());
  if (dirty_.isEmpty()) return;
  QPainter painter(&picture_);
  painter.setRenderHint(QPainter::Antialiasing);
  for (const QRect& area : dirty_) {
    painter.setClipRect(area);
    painter.fillRect(area, Qt::white);
    PaintShapes(painter, area);
  }
  dirty_ = {};
}

void TZelkPreviewImage::PaintShapes(QPainter& painter, const QRect& area) const {
  const QTransform view(scale_, 0, 0, -scale_, origin_.x(), origin_.y());
  for (std::size_t i = 0; i < Shapes.size(); ++i) {
    const Prepared& ready = Ready(i);
    if (!PixelsOf(ready.box, ready.pen).intersects(area)) continue;
    if (!ready.area.isEmpty()) {
      painter.setTransform(view);
      painter.fillPath(ready.area, ColorOf(*Shapes[i].Fill));
      painter.resetTransform();
    }
    for (const Piece& piece : ready.pieces) {
      const PreviewPath& path = Shapes[i].Path[piece.path];
      if (!path.Enabled || !PixelsOf(piece.box, path.Pen.width).intersects(area)) continue;
      if (path.CircleD > 0) {
        const double radius = std::max(path.CircleD * scale_, 1.0) / 2;
        painter.setPen(Qt::black);
        painter.setBrush(ColorOf(path.Pen.color));
        painter.drawEllipse(ToPixel(path.Nodes.front()), radius, radius);
        painter.setBrush(Qt::NoBrush);
      } else {
        // The outline is not kept, since Qt adds some kilobytes to every path that it paints.
        QPainterPath outline;
        AddSegments(path.Nodes, piece.first, piece.last, outline);
        // Lines of one pixel are painted ten times faster than wider ones, which are made of them.
        QPen pen(ColorOf(path.Pen.color), 1);
        pen.setCosmetic(true);
        painter.setPen(pen);
        for (const QPointF& aside : BrushOf(path.Pen.width)) {
          painter.setTransform(view * QTransform::fromTranslate(aside.x(), aside.y()));
          painter.drawPath(outline);
        }
        painter.resetTransform();
      }
    }
  }
}

void TZelkPreviewImage::PaintBounds(QPainter& painter) const {
  constexpr double kAside = 5;  // millimetres
  constexpr int kSide = 5;      // pixels
  for (std::size_t i = 0; i < Shapes.size(); ++i) {
    if (!Shapes[i].Selected || Ready(i).box.IsEmpty()) continue;
    const TRectDbl box = Widened(Ready(i).box, kAside);
    const TNodeSimple centre = box.Centre();
    for (const double x : {box.Left, centre.X, box.Right}) {
      for (const double y : {box.Bottom, centre.Y, box.Top}) {
        if (TNodeSimple{x, y} == centre) continue;
        QRectF marker(0, 0, kSide, kSide);
        marker.moveCenter(ToPixel({x, y}));
        painter.fillRect(marker, Qt::black);
      }
    }
  }
}

void TZelkPreviewImage::paintEvent(QPaintEvent*) {
  UpdatePicture();
  QPainter painter(this);
  painter.drawPixmap(0, 0, picture_);
  if (DrawBounds) PaintBounds(painter);
  if (overlay_) {
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    overlay_(painter);
    painter.restore();
  }
  painter.setPen(palette().color(QPalette::Mid));
  painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void TZelkPreviewImage::resizeEvent(QResizeEvent*) {
  if (fits_) ShowAll();
}

void TZelkPreviewImage::SetOverlay(std::function<void(QPainter&)> overlay) {
  overlay_ = std::move(overlay);
  update();
}

void TZelkPreviewImage::DrawMarker(QPainter& painter, TNodeSimple point, int diameter,
                                   const QColor& fill) const {
  painter.setPen(Qt::black);
  painter.setBrush(fill);
  painter.drawEllipse(ToPixel(point), diameter / 2.0, diameter / 2.0);
}

// The mouse.

PreviewHit TZelkPreviewImage::ShapeAt(TNodeSimple point, double pixels, bool onlySelectable) const {
  const double tolerance = pixels / scale_;
  return SelectByOutline ? OutlineAt(point, tolerance, onlySelectable)
                         : BoxAt(point, tolerance, onlySelectable);
}

PreviewHit TZelkPreviewImage::OutlineAt(TNodeSimple point, double tolerance,
                                        bool onlySelectable) const {
  PreviewHit hit;
  double nearest = tolerance * tolerance;
  for (std::size_t i = 0; i < Shapes.size(); ++i) {
    if (!CanBeHit(Shapes[i], onlySelectable)) continue;
    const Prepared& ready = Ready(i);
    if (PointInRect(point, ready.box) && ready.area.contains(PointOf(point))) {
      nearest = 0;  // the shape in front wins
      hit = {static_cast<int>(i), 0};
    }
    for (const Piece& piece : ready.pieces) {
      if (!PointInRect(point, Widened(piece.box, tolerance))) continue;
      const TNodeSimpleArr& nodes = Shapes[i].Path[piece.path].Nodes;
      for (std::size_t k = piece.first; k + 3 <= piece.last; k += 3) {
        TRectDbl hull = MakeRect(nodes[k], nodes[k + 1]);
        hull.Grow(MakeRect(nodes[k + 2], nodes[k + 3]));
        if (!PointInRect(point, Widened(hull, tolerance))) continue;
        const double distance = SquaredDistanceToSegment(point, &nodes[k]);
        if (distance >= nearest) continue;
        nearest = distance;
        hit = {static_cast<int>(i), static_cast<int>(piece.path)};
      }
    }
  }
  return hit;
}

PreviewHit TZelkPreviewImage::BoxAt(TNodeSimple point, double tolerance,
                                    bool onlySelectable) const {
  PreviewHit hit;
  double nearest = kNothing * kNothing;
  for (std::size_t i = 0; i < Shapes.size(); ++i) {
    if (!CanBeHit(Shapes[i], onlySelectable)) continue;
    if (!PointInRect(point, Widened(Ready(i).box, tolerance))) continue;
    for (std::size_t path = 0; path < Shapes[i].Path.size(); ++path) {
      const TNodeSimpleArr& nodes = Shapes[i].Path[path].Nodes;
      for (std::size_t k = 0; k < nodes.size(); k += 3) {
        const double distance = SquaredDistance(point, nodes[k]);
        if (distance >= nearest) continue;
        nearest = distance;
        hit = {static_cast<int>(i), static_cast<int>(path)};
      }
    }
  }
  return hit;
}

void TZelkPreviewImage::TakeShapeAt(TNodeSimple point) {
  selected_ = ShapeAt(point, kGrab, true).shape;
  for (PreviewShape& shape : Shapes) shape.Selected = false;
  if (selected_ >= 0) Shapes[static_cast<std::size_t>(selected_)].Selected = true;
  holding = this;
  if (DrawBounds) update();
}

void TZelkPreviewImage::LetGo() {
  if (selected_ < 0) return;
  if (OnRelease) Guarded([this] { OnRelease({mousePoint_, Qt::LeftButton, {}}); });
  selected_ = -1;
}

void TZelkPreviewImage::EndShapeDrag() {
  if (holding) holding->LetGo();
}

void TZelkPreviewImage::MoveSelected(TNodeSimple way) {
  for (PreviewPath& path : Shapes[static_cast<std::size_t>(selected_)].Path) {
    for (TNodeSimple& node : path.Nodes) node = node + way;
  }
  Refresh(selected_);
}

void TZelkPreviewImage::Tell(const std::function<void(const PreviewMouse&)>& handler,
                             const QMouseEvent& event) {
  if (!handler) return;
  Guarded([&] { handler({mousePoint_, event.button(), event.modifiers()}); });
}

void TZelkPreviewImage::wheelEvent(QWheelEvent* event) {
  constexpr double kNotch = 120;
  Zoom(std::pow(ZoomStep, event->angleDelta().y() / kNotch), event->position());
}

void TZelkPreviewImage::CancelDrag() {
  cancelled_ = true;
  if (panning_ && moved_) Pan(pressed_.toPoint() - last_);
  panning_ = false;
  selected_ = -1;
  unsetCursor();
  if (OnCancel) Guarded(OnCancel);
}

// While a button is held here, Escape is for the drag, whichever control has the keyboard. Only the
// first one: where a message has opened meanwhile, the release never comes.
bool TZelkPreviewImage::eventFilter(QObject* object, QEvent* event) {
  if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape)
    return QWidget::eventFilter(object, event);
  qApp->removeEventFilter(this);
  CancelDrag();
  return true;
}

void TZelkPreviewImage::mousePressEvent(QMouseEvent* event) {
  qApp->installEventFilter(this);
  pressed_ = event->position();
  last_ = pressed_.toPoint();
  mousePoint_ = ToModel(event->position());
  moved_ = cancelled_ = false;
  selected_ = -1;
  const bool free = !(event->modifiers() & Qt::ControlModifier);
  if (free && event->button() == Qt::LeftButton) TakeShapeAt(mousePoint_);
  panning_ = free && selected_ < 0;
  Tell(OnPress, *event);
}

void TZelkPreviewImage::mouseMoveEvent(QMouseEvent* event) {
  if (cancelled_) return;
  const QPoint now = event->position().toPoint();
  if (event->buttons() &&
      (event->position() - pressed_).manhattanLength() >= QApplication::startDragDistance())
    moved_ = true;
  if (event->buttons() && moved_) {
    const TNodeSimple from = ToModel(last_);
    if (selected_ >= 0) {
      MoveSelected(ToModel(now) - from);
    } else if (panning_) {
      setCursor(Qt::ClosedHandCursor);
      Pan(now - last_);
    }
    last_ = now;
  }
  mousePoint_ = ToModel(event->position());
  Tell(OnMove, *event);
}

void TZelkPreviewImage::mouseReleaseEvent(QMouseEvent* event) {
  qApp->removeEventFilter(this);
  if (std::exchange(cancelled_, false)) return;
  panning_ = false;
  unsetCursor();
  Tell(OnRelease, *event);
  selected_ = -1;
  if (moved_) return;
  mousePoint_ = ToModel(pressed_);
  Tell(OnClick, *event);
}

void TZelkPreviewImage::mouseDoubleClickEvent(QMouseEvent* event) {
  moved_ = true;  // its release is no click
  panning_ = false;
  Tell(OnDoubleClick, *event);
}
