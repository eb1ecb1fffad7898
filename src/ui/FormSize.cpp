// The size of a tool window: as large as its rows ask, and never larger than the screen.
#include <QKeyEvent>
#include <QResizeEvent>
#include <QScreen>
#include <QScrollArea>
#include <QStyle>
#include <QWindow>
#include <ranges>
#include <utility>

#include "ui/Form.h"
#include "ui/Settings.h"

namespace {

// The rest of the screen is for the window's frame.
QSize RoomFor(const QWidget& window) { return window.screen()->availableSize() * 0.95; }

// The lines of notes wrap, so the height depends on the width.
int LeastHeight(const QWidget& part, int width) {
  const QLayout& layout = *part.layout();
  return std::max(layout.totalMinimumSize().height(), layout.totalMinimumHeightForWidth(width));
}

// Takes the place of a part of a window, and asks for as much room as the part does, up to a limit.
class ScrollingPart : public QScrollArea {
 public:
  ScrollingPart(QWidget* part, QSize limit) : limit_(limit) {
    QWidget* focus = part->window()->focusWidget();
    setSizePolicy(part->sizePolicy());
    delete part->parentWidget()->layout()->replaceWidget(part, this);
    const bool hidden = part->isHidden() && part->testAttribute(Qt::WA_WState_ExplicitShowHide);
    setWidget(part);
    part->setHidden(hidden);
    setHidden(hidden);
    setWidgetResizable(true);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    if (focus) focus->setFocus();
    // Nothing may move under the mouse, nor when the window comes back to the front, nor when a
    // control that is turned off passes the keyboard on.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) {
      if (!now || !isAncestorOf(now)) return;
      const bool stays = before && before->window() == window();
      const bool comesBack = std::exchange(last_, now) == now && !stays;
      const bool isPassedOn = before && !before->isEnabled();
      now->installEventFilter(this);
      if (!comesBack && !isPassedOn && QGuiApplication::mouseButtons() == Qt::NoButton)
        ensureWidgetVisible(now);
    });
    for (QWidget* changed = this; !changed->isWindow(); changed = changed->parentWidget())
      changed->updateGeometry();  // else the layouts believe in the former size
  }

  QSize sizeHint() const override { return WithBars(widget()->sizeHint()); }
  QSize minimumSizeHint() const override {
    const QSize least = WithBars(widget()->minimumSizeHint());
    return {least.width(), std::min(least.height(), limit_.height() / 2)};
  }

  bool event(QEvent* event) override {
    if (event->type() == QEvent::LayoutRequest) updateGeometry();
    return QScrollArea::event(event);
  }

  // Qt would scroll back to the widget that the keyboard leaves.
  bool focusNextPrevChild(bool next) override { return QWidget::focusNextPrevChild(next); }

  bool eventFilter(QObject* object, QEvent* event) override {
    // Whoever types into a field that was clicked at the edge wants to see it. Ctrl alone may be
    // held for a click elsewhere.
    const bool isTyped = object == last_ && event->type() == QEvent::KeyPress &&
                         static_cast<QKeyEvent*>(event)->text() > QString(' ');
    if (isTyped && last_->height() < viewport()->height() / 2) ensureWidgetVisible(last_);
    // Rules show and hide the part, and know nothing of what holds it.
    const bool turns =
        event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent;
    if (object == widget() && turns) setHidden(widget()->isHidden());
    return QScrollArea::eventFilter(object, event);
  }

 private:
  QSize WithBars(QSize size) const {
    const int bar = widget()->style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    if (size.width() > limit_.width()) size.rheight() += bar;
    if (size.height() > limit_.height()) size.rwidth() += bar;
    return size.boundedTo(limit_);
  }

  QSize limit_;
  QWidget* last_ = nullptr;  // that had the keyboard
};

// Only the columns that are too high scroll, so a picture beside them stays in sight.
void LetColumnsScroll(const std::vector<QWidget*>& columns, int tooHigh) {
  const auto height = [](const QWidget* part) {
    return LeastHeight(*part, part->sizeHint().width());
  };
  int highest = 0;
  for (const QWidget* column : columns) highest = std::max(highest, height(column));
  for (QWidget* column : columns) {
    if (height(column) > highest - tooHigh)
      new ScrollingPart(column, {QWIDGETSIZE_MAX, highest - tooHigh});
  }
}

}  // namespace

void TForm::TakeSize() {
  const QSize room = RoomFor(*this);
  QSize size = options_.size;
  if (options_.scales) size = {ForLetters(size.width(), *this), ForLetters(size.height(), *this)};
  const int leastWidth = layout()->totalMinimumSize().width();
  const int width = size.isEmpty() ? layout()->totalSizeHint().width() : size.width();
  const int tooHigh = LeastHeight(*this, std::max(width, leastWidth)) - room.height();
  if (tooHigh > 0) LetColumnsScroll(columns_, tooHigh);
  KeepWithinScreen();
  if (size.isEmpty()) {
    size = layout()->totalSizeHint();
    if (size.boundedTo(room) == size) return layout()->setSizeConstraint(QLayout::SetFixedSize);
  }
  if (tooHigh > 0) size.setHeight(room.height());
  size = size.expandedTo(layout()->totalMinimumSize());
  const int withNotes = layout()->totalHeightForWidth(size.width());
  resize(size.expandedTo({0, withNotes}).boundedTo(room));
}

// When nothing else helps, all rows scroll together. The bottom buttons stay in sight.
void TForm::KeepWithinScreen() {
  QWidget* rows = *this;
  if (rows->parentWidget() != this) return;
  const QSize room = RoomFor(*this);
  const bool fixed = layout()->sizeConstraint() == QLayout::SetFixedSize;
  const QSize needed = fixed ? layout()->totalSizeHint() : layout()->totalMinimumSize();
  if (needed.boundedTo(room) == needed) return;
  QMargins around = layout()->contentsMargins();
  if (!buttons_->isHidden())
    around += QMargins(0, 0, 0, layout()->spacing() + buttons_->sizeHint().height());
  new ScrollingPart(rows, room.shrunkBy(around));
  if (fixed) rows->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Minimum);  // tables stay whole
  if (!isVisible()) return;
  layout()->activate();
  resize(size().boundedTo(room));  // it has grown already
}

// Openbox loses the place of a window that changes its size just after it has appeared. So before
// that, all parts that the values have changed get their room, from the inside to the outside.
void TForm::TakePlace() {
  const bool moved = testAttribute(Qt::WA_Moved);
  const auto parts = findChildren<QWidget*>();
  for (QWidget* part : parts | std::views::reverse)
    QCoreApplication::sendPostedEvents(part, QEvent::LayoutRequest);
  QCoreApplication::sendPostedEvents(this, QEvent::LayoutRequest);
  setAttribute(Qt::WA_Moved, moved);  // It may have grown over the edge of the screen.
  if (std::exchange(opened_, true)) return;
  // Its place was found for another size, which may have kept it off the edge of the screen.
  if (options_.keepsPlace) RestoreFormPosition(*this, options_.size.isEmpty());
  comesBack_ = testAttribute(Qt::WA_Moved);
}

// Rows come and go while a window is open, and it grows with them.
bool TForm::event(QEvent* event) {
  if (event->type() == QEvent::LayoutRequest && isVisible()) KeepWithinScreen();
  if (event->type() == QEvent::Move && event->spontaneous()) {
    // GNOME moves a window that it hides up by its title.
    if (isHidden() && testAttribute(Qt::WA_Moved))
      PlaceForm(*this, static_cast<QMoveEvent*>(event)->oldPos());
    // Until a window is on the screen, it is the desktop that places it, and not the user.
    if (!isHidden() && windowHandle()->isExposed()) setAttribute(Qt::WA_Moved, comesBack_ = true);
  }
  return QDialog::event(event);
}

// A window that grows by itself must not push its buttons over the edge of the screen.
void TForm::resizeEvent(QResizeEvent* event) {
  QDialog::resizeEvent(event);
  if (!isVisible() || layout()->sizeConstraint() != QLayout::SetFixedSize) return;
  const QRect room = screen()->availableGeometry();
  const QRect frame = frameGeometry();
  const QPoint over = frame.bottomRight() - room.bottomRight();
  if (over.x() <= 0 && over.y() <= 0) return;
  move(std::max(room.left(), frame.left() - std::max(over.x(), 0)),
       std::max(room.top(), frame.top() - std::max(over.y(), 0)));
}
