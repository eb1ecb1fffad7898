#include "desk/StrayClicks.h"

#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

namespace {

// An open menu or list also gets the clicks beside it, which are meant for what lies there.
QWindow* MeantWindow(QWindow* window, const QMouseEvent& click) {
  const bool beside = !QRectF(QPointF(), window->size()).contains(click.position());
  return beside && window->type() == Qt::Popup ? window->transientParent() : window;
}

bool IsFinger(const QMouseEvent& click) {
  return click.device()->type() == QInputDevice::DeviceType::TouchScreen;
}

// Whether a click may be the second half of a double click that began there. A finger's second tap
// lies up to 20 pixels aside, and Qt takes it for one only at the very same place.
bool IsNear(const QMouseEvent& click, QPointF place) {
  constexpr int kFinger = 20;
  const QPointF way = click.globalPosition() - place;
  return IsFinger(click) ? std::max(std::abs(way.x()), std::abs(way.y())) <= kFinger
                         : way.manhattanLength() < QApplication::startDragDistance();
}

}  // namespace

StrayClicks::StrayClicks() { qApp->installEventFilter(this); }

bool StrayClicks::eventFilter(QObject* object, QEvent* event) {
  if (!object->isWindowType()) return false;
  auto* const window = static_cast<QWindow*>(object);
  const auto click = [event] { return static_cast<QMouseEvent*>(event); };
  switch (event->type()) {
    case QEvent::Close:
      // Only where a window lay can a click be meant for it. A tip closes by a click for others.
      if (window->type() == Qt::ToolTip || !window->frameGeometry().contains(QCursor::pos()))
        return false;
      closed_.start();
      place_ = QCursor::pos();
      return false;
    case QEvent::MouseButtonPress: {
      before_ = std::exchange(pressed_, {MeantWindow(window, *click()), click()->globalPosition(),
                                         click()->timestamp()});
      const quint64 soon = QApplication::doubleClickInterval();
      const bool isSecondTap = IsFinger(*click()) && before_.window != pressed_.window &&
                               pressed_.time - before_.time < soon &&
                               IsNear(*click(), before_.place);
      return stray_ = isSecondTap ||
                      (closed_.isValid() && !closed_.hasExpired(soon) && IsNear(*click(), place_));
    }
    case QEvent::MouseButtonDblClick:
      return stray_ = before_.window != MeantWindow(window, *click());
    case QEvent::MouseButtonRelease:  // alone, it would count as a click in a preview
      return std::exchange(stray_, false);
    default:
      return false;
  }
}
