// The application without a display, and the second thread that drives it.
#include <QApplication>
#include <thread>

#include "desk/ToolRun.h"

int RunBesideWindows(int argc, char** argv, const std::function<int()>& body) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_NO_GLIB", "1");  // else steps overtake work that is queued before them
  QApplication application(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);
  int result = 1;
  std::thread driver([&] {
    result = body();
    QMetaObject::invokeMethod(&application, &QCoreApplication::quit, Qt::QueuedConnection);
  });
  QApplication::exec();
  driver.join();
  return result;
}
