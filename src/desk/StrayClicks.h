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
  struct Press {
    QPointer<QObject> window;  // that it was meant for
    QPointF place;
    quint64 time = 0;  // by the clock that stamps the events
  };
  Press before_, pressed_;  // the last two
  // The screen's own button has closed a window here, of which Qt sees no press.
  QElapsedTimer closed_;
  QPointF place_;
  bool stray_ = false;  // The last press has reached nothing.
};
