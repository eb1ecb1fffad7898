// Keeps the second half of a double click from what it was not meant for.
#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPointF>
#include <QPointer>

// A click may close its window, or open another one over it. Then the second half of a double click
// would select, cut or answer whatever lies under the mouse by now: it reaches nothing.
class StrayClicks : public QObject {
 public:
  StrayClicks();

  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  QPointer<QObject> before_, pressed_;  // the windows that got the last two presses
  // The screen's own button has closed a window here, of which Qt sees no press.
  QElapsedTimer closed_;
  QPointF place_;
  bool stray_ = false;  // The last press has reached nothing.
};
