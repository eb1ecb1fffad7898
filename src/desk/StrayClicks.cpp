#include "desk/StrayClicks.h"

#include <QApplication>
#include <QMouseEvent>

StrayClicks::StrayClicks() { qApp->installEventFilter(this); }

bool StrayClicks::eventFilter(QObject* object, QEvent* event) {
  if (!object->isWindowType()) return false;
  if (event->type() == QEvent::Close && event->spontaneous()) {
    closed_.start();
    place_ = QCursor::pos();
  }
  if (event->type() == QEvent::MouseButtonPress) {
    before_ = std::exchange(pressed_, object);
    const QPointF way = static_cast<QMouseEvent*>(event)->globalPosition() - place_;
    return closed_.isValid() && closed_.elapsed() < QApplication::doubleClickInterval() &&
           way.manhattanLength() < QApplication::startDragDistance();
  }
  return event->type() == QEvent::MouseButtonDblClick && before_ != object;
}
