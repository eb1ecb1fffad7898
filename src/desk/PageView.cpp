#include "desk/PageView.h"

#include <QApplication>
#include <QMouseEvent>
#include <QWheelEvent>
#include <ranges>
#include <unordered_set>

#include "bridge/DocumentJob.h"
#include "desk/InMillimetres.h"
#include "drawing/Paint.h"
#include "drawing/binding/Desk.h"

namespace {

const QColor kAccent(0x1a, 0x73, 0xe8);
const QColor kGuideline(0x00, 0x9e, 0xb3);
constexpr double kLeastScale = 0.001;
constexpr double kMostScale = 2000;  // half a micron a pixel
constexpr int kMostOutlineNodes = 5000;
constexpr double kMarginOfPage = 24;

TRectDbl Around(TNodeSimple point, double distance) {
  return Widened(MakeRect(point, point), distance);
}

// Small corners round the selection: a whole frame would look like one more shape.
QPainterPath CornersOf(const QRectF& box) {
  const double arm = 8;
  QPainterPath corners;
  for (const auto& [corner, x, y] : {std::tuple(box.topLeft(), 1, 1),
                                     {box.topRight(), -1, 1},
                                     {box.bottomLeft(), 1, -1},
                                     {box.bottomRight(), -1, -1}}) {
    corners.moveTo(corner + QPointF(x * arm, 0));
    corners.lineTo(corner);
    corners.lineTo(corner + QPointF(0, y * arm));
  }
  return corners;
}

bool AnySelected(const CurveRef& nodes) {
  return nodes && std::ranges::any_of(nodes->paths, [](const CurvePath& path) {
           return std::ranges::any_of(path.nodes, &CurveNode::selected);
         });
}

}  // namespace

PageView::PageView(QWidget* parent) : QWidget(parent), painter_([this] { update(); }) {
  setObjectName("PageView");
  setMouseTracking(true);
  setFocusPolicy(Qt::StrongFocus);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMinimumSize(320, 240);
  ReadColors();
}

// ---- What is shown -----------------------------------------------------------------------------

void PageView::ReadColors() {
  const bool dark = palette().color(QPalette::Window).lightness() < 128;
  // Thin black lines beside the page must be seen in a dark window too.
  painter_.SetColors(
      dark ? PageColors{Qt::white, QColor(0x80, 0x84, 0x88), QColor(0x40, 0x42, 0x45)}
           : PageColors{Qt::white, QColor(0xe4, 0xe6, 0xe9), QColor(0xa8, 0xac, 0xb2)});
}

void PageView::ShowDrawing() {
  const InMillimetres unit;
  const IVGPage page = ActiveDocument().ActivePage();
  const std::uint64_t revision = desk::Revision();
  if (revision == revision_ && page.Id() == page_) return;
  const bool otherPage = page.Id() != page_;
  const auto changed = otherPage ? std::nullopt : desk::ChangedSince(revision_);
  const std::vector<ShapeId> ids = changed.value_or(std::vector<ShapeId>());
  const bool sawChange = SeesChangeBesideSelection(ids);  // of what is gone now
  const auto former = painter_.SharedShapes();
  const bool shapesChanged = (!changed || !changed->empty()) &&
                             painter_.Show(desk::PaintingOrder(page), page.Box(), changed);
  revision_ = revision;
  page_ = page.Id();
  guidelines_ = ActiveDocument().Guidelines();
  const TRectDbl before = selection_.box;
  ReadSelection();
  if (pointer_ == Pointer::kShapes) LeaveNodes();  // Undo may have brought them back.
  // A key may have selected other shapes while these are being moved.
  if (gesture_.kind == Gesture::kMove) gesture_ = {};
  keyOffset_ = {};
  if (otherPage) ShowPageAndShapes();
  if (shapesChanged)
    KeepSelectionInSight(before, *former, sawChange || SeesChangeBesideSelection(ids));
  update();
  if (onDrawingShown) onDrawingShown();
}

void PageView::ReadSelection() {
  selection_ = {};
  const IVGShapeRange selected = ActiveDocument().Selection();
  if (selected.Count() == 0) return;
  selection_.box = selected.Box();
  if (selected.Count() == 1 && selected.Shape(1).Type() == VGShapeType::Curve) {
    selection_.curve = selected.Shape(1).Id();
    selection_.nodes = selected.Shape(1).Curve().Data();
  }
  for (const IVGShape& shape : selected.AllShapes()) selection_.all.insert(shape.Id());
  std::unordered_set<ShapeId> shapes;
  for (const IVGShape& shape : selected) {
    shapes.insert(shape.Id());
    if (shape.Type() != VGShapeType::Group) continue;
    const TRectDbl box = shape.Box();
    selection_.frames.addRect(box.Left, box.Bottom, box.Width(), box.Height());
  }
  int nodes = selection_.frames.elementCount();
  for (const PaintedShape& shape : painter_.Shapes()) {
    if (!selection_.all.contains(shape.id)) continue;
    for (const CurvePath& path : shape.curve->paths) nodes += static_cast<int>(path.nodes.size());
    if (nodes > kMostOutlineNodes) {
      selection_.frames = selection_.shapes = selection_.members = {};
      return;
    }
    (shapes.contains(shape.id) ? selection_.shapes : selection_.members)
        .addPath(PainterPathOf(*shape.curve));
  }
}

QSize PageView::PixelSize() const { return (QSizeF(size()) * devicePixelRatio()).toSize(); }

double PageView::PickDistance() const {
  constexpr double kPixels = 4;
  return kPixels / PixelsPerMillimetre();
}

double PageView::PixelsPerMillimetre() const { return place_.scale / devicePixelRatio(); }

TRectDbl PageView::VisibleArea() const {
  return MakeRect(place_.ToPage({0, 0}), place_.ToPage(Pixel(QPointF(width(), height()))));
}

// A drag goes on from the same point of the page.
void PageView::SetPlace(double scale, QPointF origin) {
  const TNodeSimple start = place_.ToPage(gesture_.start);
  place_.scale = std::clamp(scale, kLeastScale, kMostScale);
  place_.origin = origin.toPoint();
  gesture_.start = place_.ToScreen(start);
  update();
  if (onZoomed) onZoomed();
}

void PageView::ShowBox(const TRectDbl& box) {
  const QSizeF room = QSizeF(PixelSize()) - QSizeF(2, 2) * kMarginOfPage * devicePixelRatio();
  const double scale = std::clamp(std::min(room.width() / std::max(box.Width(), 1.0),
                                           room.height() / std::max(box.Height(), 1.0)),
                                  kLeastScale, kMostScale);
  const QPointF middle(PixelSize().width() / 2.0, PixelSize().height() / 2.0);
  SetPlace(scale, middle + QPointF(-box.Centre().X, box.Centre().Y) * scale);
}

void PageView::ShowWholePage() {
  const InMillimetres unit;
  fitted_ = ActiveDocument().ActivePage().Box();
  ShowBox(*fitted_);
}

// Work may lie beside the page.
void PageView::ShowPageAndShapes() {
  fitted_ = ActiveDocument().ActivePage().Box();
  for (const PaintedShape& shape : painter_.Shapes()) {
    if (shape.clips.empty()) fitted_->Grow(shape.box);
  }
  ShowBox(*fitted_);
}

void PageView::ShowSelection() {
  if (selection_.box.IsEmpty()) return;
  ShowBox(selection_.box);
  fitted_.reset();
}

// Whoever looks only at the inside of a shape, or at its fill, doesn't see it move.
bool PageView::IsInSight(const PaintedShape& shape) const {
  const TRectDbl seen = VisibleArea();
  if (!RectsOverlap(shape.box, seen)) return false;
  const auto isSeen = [&](const CurveNode& node) { return PointInRect(node.position, seen); };
  for (const CurvePath& path : shape.curve->paths)
    if (std::ranges::any_of(path.nodes, isSeen)) return true;  // much quicker than what follows
  const QRectF view(seen.Left, seen.Bottom, seen.Width(), seen.Height());
  const QPainterPath lines = PainterPathOf(*shape.curve);
  return lines.intersects(view) && (shape.picture || !lines.contains(view));
}

bool PageView::SeesChangeBesideSelection(const std::vector<ShapeId>& changed) const {
  return std::ranges::any_of(painter_.Shapes(), [&](const PaintedShape& shape) {
    return std::ranges::binary_search(changed, shape.id) && !selection_.all.contains(shape.id) &&
           IsInSight(shape);
  });
}

// Whether one of the shapes that the others lack fills the whole view. So whoever looks at letters
// sees the plate below them go and come back, but not move.
bool PageView::SeesFillOfOne(const std::vector<PaintedShape>& shapes,
                             const std::vector<PaintedShape>& others) const {
  const TRectDbl seen = VisibleArea();
  const QRectF view(seen.Left, seen.Bottom, seen.Width(), seen.Height());
  for (const PaintedShape& shape : std::views::reverse(shapes)) {
    const bool isFilled = shape.fill.type != VGFillType::None && !shape.picture;
    if (!isFilled || !PointInRect({seen.Left, seen.Bottom}, shape.box) ||
        !PointInRect({seen.Right, seen.Top}, shape.box) ||
        !PainterPathOf(*shape.curve).contains(view))
      continue;
    if (std::ranges::find(others, shape.id, &PaintedShape::id) == others.end()) return true;
    if (shape.transparency == 0) return false;  // It hides all that lies behind.
  }
  return false;
}

// Nothing changes out of sight, and tools may put their result beside the page. But whoever has
// zoomed in to work at the edge of a large shape stays there, and so does whoever changes a shape
// in its place, or others than the selected ones.
void PageView::KeepSelectionInSight(const TRectDbl& before, const std::vector<PaintedShape>& former,
                                    bool seesOtherChange) {
  const TRectDbl &box = selection_.box, seen = VisibleArea();
  if (box.IsEmpty()) return;
  const bool inPlace = PointInRect(box.Centre(), before) && PointInRect(before.Centre(), box);
  const bool isLarge = box.Width() > seen.Width() || box.Height() > seen.Height();
  const bool isNear = PointInRect(box.Centre(), seen) ||
                      (!fitted_ && (inPlace || (isLarge && RectsOverlap(box, seen))));
  const auto isSeen = [&](const PaintedShape& shape) {
    return selection_.all.contains(shape.id) && IsInSight(shape);
  };
  const std::vector<PaintedShape>& shapes = painter_.Shapes();
  if (isNear && (seesOtherChange || std::ranges::any_of(shapes, isSeen) ||
                 SeesFillOfOne(former, shapes) || SeesFillOfOne(shapes, former)))
    return;
  fitted_ = ActiveDocument().ActivePage().Box();
  fitted_->Grow(box);
  ShowBox(*fitted_);
}

void PageView::ZoomBy(double factor) {
  const double scale = std::clamp(place_.scale * factor, kLeastScale, kMostScale);
  const QPointF middle(PixelSize().width() / 2.0, PixelSize().height() / 2.0);
  fitted_.reset();
  SetPlace(scale, middle + (place_.origin - middle) * (scale / place_.scale));
}

void PageView::resizeEvent(QResizeEvent*) {
  if (fitted_) ShowBox(*fitted_);
}

void PageView::wheelEvent(QWheelEvent* event) {
  const double factor = std::pow(1.2, event->angleDelta().y() / 120.0);
  const double scale = std::clamp(place_.scale * factor, kLeastScale, kMostScale);
  const QPointF mouse = Pixel(event->position());
  fitted_.reset();
  SetPlace(scale, mouse + (place_.origin - mouse) * (scale / place_.scale));
  event->accept();
}

void PageView::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) ReadColors();
  QWidget::changeEvent(event);
}

// ---- Mouse and keys ----------------------------------------------------------------------------

bool PageView::HasNodesSelected() const {
  return pointer_ == Pointer::kNodes && AnySelected(selection_.nodes);
}

// Steps without a person select nodes that nobody needs to see.
void PageView::LeaveNodes() {
  if (isVisible() && AnySelected(selection_.nodes))
    desk::SelectNodes(IVGShape(selection_.curve), {});
}

void PageView::SetPointer(Pointer pointer) {
  if (pointer == pointer_) return;
  LeaveNodes();
  pointer_ = pointer;
  update();
  if (onPointerChanged) onPointerChanged();
}

void PageView::Begin(Gesture::Kind kind, const QMouseEvent& event) {
  const QPointF pixel = Pixel(event.position());
  gesture_ = {kind, pixel, pixel, false, event.modifiers().testFlag(Qt::ShiftModifier)};
  gesture_.twice = event.type() == QEvent::MouseButtonDblClick;
  if (kind == Gesture::kPan) setCursor(Qt::ClosedHandCursor);
}

void PageView::mousePressEvent(QMouseEvent* event) {
  answered_ = false;
  if (gesture_.kind != Gesture::kNone && event->buttons() != event->button()) return;
  if (event->button() == Qt::MiddleButton) return Begin(Gesture::kPan, *event);
  if (event->button() != Qt::LeftButton) return;
  if (question_) return Begin(Gesture::kClick, *event);
  PressOnPage(*event);
}

void PageView::PressOnPage(const QMouseEvent& event) {
  const bool add = event.modifiers().testFlag(Qt::ShiftModifier);
  if (pointer_ == Pointer::kNodes && selection_.nodes) return Begin(Gesture::kFrame, event);
  const TNodeSimple point = place_.ToPage(Pixel(event.position()));
  const IVGShape shape = desk::ShapeAt(point, PickDistance());
  if (!shape) return Begin(Gesture::kFrame, event);
  if (add) {
    if (event.type() == QEvent::MouseButtonDblClick) return;  // it would take back its first half
    if (shape.Selected()) {
      shape.RemoveFromSelection();
    } else {
      shape.AddToSelection();
    }
  } else if (!shape.Selected()) {
    IVGShapeRange({shape}).Select();
  }
  ShowDrawing();
  if (!add) Begin(Gesture::kMove, event);
}

void PageView::mouseMoveEvent(QMouseEvent* event) {
  const QPointF pixel = Pixel(event->position());
  if (onMouseMoved) onMouseMoved(place_.ToPage(pixel));
  if (gesture_.kind == Gesture::kNone) return;
  if (event->buttons() == Qt::NoButton) {  // A window that opened meanwhile has taken the release.
    gesture_ = {};
    return update();
  }
  if (gesture_.kind == Gesture::kPan) {
    fitted_.reset();
    SetPlace(place_.scale, place_.origin + (pixel - gesture_.now));
  }
  gesture_.now = pixel;
  if ((pixel - gesture_.start).manhattanLength() >
      QApplication::startDragDistance() * devicePixelRatio()) {
    gesture_.moved = true;
  }
  update();
}

void PageView::mouseReleaseEvent(QMouseEvent* event) {
  const bool pans = gesture_.kind == Gesture::kPan;
  if (event->button() != (pans ? Qt::MiddleButton : Qt::LeftButton)) return;
  const bool selects = gesture_.kind == Gesture::kFrame || gesture_.kind == Gesture::kMove;
  if (selects && gesture_.twice && !gesture_.moved) {
    EndGesture();
    return OpenSelected();
  }
  if (gesture_.kind == Gesture::kClick) AnswerQuestion();
  if (gesture_.kind == Gesture::kFrame) EndFrame();
  const TNodeSimple offset = PageOffset();
  EndGesture();
  MoveSelection(offset);
}

void PageView::EndGesture() {
  if (gesture_.kind == Gesture::kPan) setCursor(question_ ? Qt::CrossCursor : Qt::ArrowCursor);
  gesture_ = {};
  update();
}

void PageView::mouseDoubleClickEvent(QMouseEvent* event) {
  if (answered_) return;   // The first half was for a tool, which would do its work twice.
  mousePressEvent(event);  // It may also be a click and a quick drag.
}

// Shows the text or the nodes of what a double click has selected.
void PageView::OpenSelected() {
  if (HasNodesSelected()) return;  // the first half has chosen one of them
  const IVGShapeRange selected = ActiveDocument().Selection();
  const bool onText = selected.Count() == 1 && selected.Shape(1).Type() == VGShapeType::Text;
  if (onText && onTextChosen) return onTextChosen();
  SetPointer(pointer_ == Pointer::kShapes && selection_.nodes ? Pointer::kNodes : Pointer::kShapes);
}

TNodeSimple PageView::PageOffset() const {
  TNodeSimple offset = keyOffset_;
  if (gesture_.kind == Gesture::kMove && gesture_.moved) {
    const QPointF way = (gesture_.now - gesture_.start) / place_.scale;
    offset = offset + TNodeSimple{way.x(), -way.y()};
  }
  return offset;
}

TRectDbl PageView::GestureFrame() const {
  return MakeRect(place_.ToPage(gesture_.start), place_.ToPage(gesture_.now));
}

void PageView::EndFrame() {
  const TRectDbl frame = GestureFrame();
  if (pointer_ == Pointer::kNodes && selection_.nodes) {
    SelectNodesIn(gesture_.moved ? frame : Around(place_.ToPage(gesture_.start), PickDistance()),
                  gesture_.adds);
    return;
  }
  IVGShapeRange shapes = gesture_.moved ? desk::ShapesInside(frame) : IVGShapeRange();
  if (gesture_.adds) {
    IVGShapeRange all = ActiveDocument().Selection();
    all.Add(shapes);
    shapes = std::move(all);
  }
  shapes.Select();
  ShowDrawing();
}

// With `add`, nodes inside change their state, as with Shift on shapes.
void PageView::SelectNodesIn(const TRectDbl& frame, bool add) {
  std::vector<int> selected;
  bool hit = false;
  int number = 0;
  for (const CurvePath& path : selection_.nodes->paths) {
    for (const CurveNode& node : path.nodes) {
      ++number;
      const bool inside = PointInRect(node.position, frame);
      hit = hit || inside;
      if (add ? node.selected != inside : inside) selected.push_back(number);
    }
  }
  if (!hit && !gesture_.moved && !add) {  // a click beside the curve leaves it
    SetPointer(Pointer::kShapes);
    IVGShapeRange().Select();
  } else {
    desk::SelectNodes(IVGShape(selection_.curve), selected);
  }
  ShowDrawing();
}

void PageView::MoveSelection(TNodeSimple offset) {
  if (offset == TNodeSimple{}) return;
  {
    const DocumentJob job("Move", {.referencePoint = {}});
    ActiveDocument().Selection().Move(offset.X, offset.Y);
  }
  ShowDrawing();
}

void PageView::keyPressEvent(QKeyEvent* event) {
  const double step = event->modifiers().testFlag(Qt::ShiftModifier)     ? 10
                      : event->modifiers().testFlag(Qt::ControlModifier) ? 0.1
                                                                         : 1;
  TNodeSimple way;
  switch (event->key()) {
    case Qt::Key_Left:
      way.X = -step;
      break;
    case Qt::Key_Right:
      way.X = step;
      break;
    case Qt::Key_Up:
      way.Y = step;
      break;
    case Qt::Key_Down:
      way.Y = -step;
      break;
    case Qt::Key_Escape:
      if (gesture_.kind != Gesture::kNone) {
        EndGesture();
      } else if (question_) {
        EndWaiting();
      } else if (pointer_ == Pointer::kNodes) {
        SetPointer(Pointer::kShapes);
      } else {
        ActiveDocument().ClearSelection();
        ShowDrawing();
      }
      return update();
    default:
      return QWidget::keyPressEvent(event);
  }
  if (selection_.box.IsEmpty() || question_ || HasNodesSelected()) return;
  keyOffset_ = keyOffset_ + way;  // a key held down is one step, made when it is let go
  update();
}

void PageView::keyReleaseEvent(QKeyEvent* event) {
  if (event->isAutoRepeat() || keyOffset_ == TNodeSimple{}) return QWidget::keyReleaseEvent(event);
  MoveSelection(std::exchange(keyOffset_, {}));
}

void PageView::focusOutEvent(QFocusEvent*) { MoveSelection(std::exchange(keyOffset_, {})); }

// ---- Clicks for tools --------------------------------------------------------------------------

std::optional<TRectDbl> PageView::Ask(bool drag) {
  Question question;
  question.drag = drag;
  question.hint =
      drag ? "Drag a frame in the drawing. Escape ends." : "Click in the drawing. Escape ends.";
  question_ = &question;
  gesture_ = {};
  setCursor(Qt::CrossCursor);
  window()->activateWindow();
  setFocus();
  update();
  if (onHint) onHint(question.hint);
  question.loop.exec();
  if (onHint) onHint({});
  question_ = nullptr;
  gesture_ = {};
  unsetCursor();
  update();
  return question.answer;
}

void PageView::AnswerQuestion() {
  if (question_->drag && !gesture_.moved) return;  // a click that slipped is no frame
  const TNodeSimple point = place_.ToPage(gesture_.moved ? gesture_.now : gesture_.start);
  question_->answer = question_->drag ? GestureFrame() : Around(point, 0);
  answered_ = true;
  question_->loop.quit();
}

std::optional<TNodeSimple> PageView::WaitForClick() {
  const std::optional<TRectDbl> answer = Ask(false);
  if (!answer) return std::nullopt;
  return TNodeSimple{answer->Left, answer->Top};
}

std::optional<TRectDbl> PageView::WaitForDrag() { return Ask(true); }

void PageView::EndWaiting() {
  if (question_) question_->loop.quit();
}

// A window that is only made small comes back.
void PageView::hideEvent(QHideEvent* event) {
  if (!event->spontaneous()) EndWaiting();
}

// ---- Painting ----------------------------------------------------------------------------------

void PageView::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.scale(1 / devicePixelRatio(), 1 / devicePixelRatio());
  painter_.Paint(painter, place_, PixelSize());
  PaintGuidelines(painter);
  painter.setRenderHint(QPainter::Antialiasing);
  PaintSelection(painter);
  PaintNodes(painter);
  const bool frame = gesture_.kind == Gesture::kFrame || (question_ && question_->drag);
  if (frame && gesture_.moved) {
    painter.setPen(QPen(kAccent, devicePixelRatio()));
    painter.setBrush(QColor(kAccent.red(), kAccent.green(), kAccent.blue(), 32));
    painter.drawRect(QRectF(gesture_.start, gesture_.now).normalized());
  }
  PaintHint(painter);
}

void PageView::PaintGuidelines(QPainter& painter) const {
  const QRectF seen{QPointF(), QSizeF(PixelSize())};
  painter.setPen(QPen(kGuideline, devicePixelRatio(), Qt::DashLine));
  for (const VGGuideline& guideline : guidelines_) {
    const QPointF at = place_.ToScreen(TNodeSimple{guideline.position, guideline.position});
    const QLineF line = guideline.vertical ? QLineF(at.x(), 0, at.x(), seen.height())
                                           : QLineF(0, at.y(), seen.width(), at.y());
    if (seen.contains(line.center())) painter.drawLine(line);
  }
}

void PageView::PaintSelection(QPainter& painter) const {
  if (selection_.box.IsEmpty()) return;
  const TNodeSimple offset = PageOffset();
  QPen pen(kAccent, devicePixelRatio());
  pen.setCosmetic(true);
  painter.setPen(pen);
  painter.setBrush(Qt::NoBrush);
  painter.save();
  painter.translate(place_.ToScreen(offset));
  painter.scale(place_.scale, -place_.scale);
  painter.drawPath(selection_.frames);
  painter.drawPath(selection_.shapes);
  if (offset != TNodeSimple{}) painter.drawPath(selection_.members);
  painter.restore();
  if (pointer_ == Pointer::kNodes && selection_.nodes) return;
  const QRectF box =
      place_.ToScreen(selection_.box).translated(offset.X * place_.scale, -offset.Y * place_.scale);
  const double gap = 5 * devicePixelRatio();
  painter.drawPath(CornersOf(box.adjusted(-gap, -gap, gap, gap)));
}

void PageView::PaintNodes(QPainter& painter) const {
  if (pointer_ != Pointer::kNodes || !selection_.nodes) return;
  const QRectF seen{QPointF(), QSizeF(PixelSize())};
  const double half = 3.5 * devicePixelRatio();
  painter.setPen(QPen(kAccent, devicePixelRatio()));
  for (const CurvePath& path : selection_.nodes->paths) {
    for (const CurveNode& node : path.nodes) {
      const QPointF centre = place_.ToScreen(node.position);
      if (!seen.contains(centre)) continue;
      painter.setBrush(node.selected ? kAccent : QColor(Qt::white));
      painter.drawRect(QRectF(centre - QPointF(half, half), centre + QPointF(half, half)));
    }
  }
}

void PageView::PaintHint(QPainter& painter) const {
  if (!question_) return;
  painter.save();
  painter.resetTransform();
  const QRect strip(0, 0, width(), fontMetrics().height() + 12);
  painter.fillRect(strip, kAccent);
  painter.setPen(Qt::white);
  painter.drawText(strip, Qt::AlignCenter, question_->hint);
  painter.restore();
}
