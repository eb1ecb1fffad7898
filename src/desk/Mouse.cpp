#include "desk/Mouse.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QPointer>
#include <QScopeGuard>

void UseMouseOn(QWidget& widget, QPointF at, QPointF to, const MouseUse& use) {
  const QPointer<QWidget> target = &widget;  // a click may close the window
  const Qt::MouseButton button = use.right ? Qt::RightButton : Qt::LeftButton;
  const Qt::KeyboardModifiers keys = use.ctrl ? Qt::ControlModifier : Qt::NoModifier;
  const auto send = [&](QEvent::Type type, QPointF place, Qt::MouseButtons held) {
    if (!target) return;
    const Qt::MouseButton changed = type == QEvent::MouseMove ? Qt::NoButton : button;
    QMouseEvent event(type, place, target->mapToGlobal(place), changed, held, keys);
    QApplication::sendEvent(target, &event);
  };

  send(QEvent::MouseMove, at, Qt::NoButton);
  if (use.onlyMove) {
    if (use.dragTo) send(QEvent::MouseMove, to, Qt::NoButton);
    return;
  }
  send(QEvent::MouseButtonPress, at, button);
  if (use.twice) {
    send(QEvent::MouseButtonRelease, at, Qt::NoButton);
    send(QEvent::MouseButtonDblClick, at, button);
  }
  // A hand may slip in a click. Steps that drag mean it, however short the way is.
  const auto restore = qScopeGuard([distance = QApplication::startDragDistance()] {
    QApplication::setStartDragDistance(distance);
  });
  if (use.dragTo) {
    QApplication::setStartDragDistance(1);
    send(QEvent::MouseMove, (at + to) / 2, button);
    send(QEvent::MouseMove, to, button);
  }
  send(QEvent::MouseButtonRelease, to, Qt::NoButton);
  if (use.right && !use.dragTo && target && !QApplication::activePopupWidget()) {
    QContextMenuEvent event(QContextMenuEvent::Mouse, at.toPoint(),
                            target->mapToGlobal(at).toPoint(), keys);
    QApplication::sendEvent(target, &event);
  }
}
