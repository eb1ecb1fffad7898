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
      before_ = std::exchange(pressed_, MeantWindow(window, *click()));
      const QPointF way = click()->globalPosition() - place_;
      return stray_ = closed_.isValid() &&
                      closed_.elapsed() < QApplication::doubleClickInterval() &&
                      way.manhattanLength() < QApplication::startDragDistance();
    }
    case QEvent::MouseButtonDblClick:
      return stray_ = before_ != MeantWindow(window, *click());
    case QEvent::MouseButtonRelease:  // alone, it would count as a click in a preview
      return std::exchange(stray_, false);
    default:
      return false;
  }
}
