// Test bodies run beside the windows; what touches one runs in their thread.
#pragma once

#include <QApplication>
#include <functional>

inline void InWindows(const std::function<void()>& work) {
  QMetaObject::invokeMethod(qApp, work, Qt::BlockingQueuedConnection);
}
