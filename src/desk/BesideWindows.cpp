#include "desk/BesideWindows.h"

#include <QAbstractEventDispatcher>
#include <QTemporaryFile>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>

#include "base/Message.h"
#include "desk/ToolRun.h"

namespace {

using Clock = std::chrono::steady_clock;

// What the windows' thread tells the other one.
struct Signs {
  std::mutex mutex;
  std::condition_variable changed;
  bool posted = false;  // work that has not begun
  bool waiting = true;  // for input
  bool ended = false;
  Clock::time_point lastSign;
  Clock::duration patience = std::chrono::minutes(1);
  std::exception_ptr failure;
};

Signs& TheSigns() {
  static Signs signs;
  return signs;
}

void WatchEventLoops() {
  const auto* dispatcher = QAbstractEventDispatcher::instance();
  QObject::connect(dispatcher, &QAbstractEventDispatcher::awake, dispatcher, [] {
    const std::lock_guard lock(TheSigns().mutex);
    TheSigns().lastSign = Clock::now();
  });
  QObject::connect(dispatcher, &QAbstractEventDispatcher::aboutToBlock, dispatcher, [] {
    const std::lock_guard lock(TheSigns().mutex);
    if (TheSigns().posted) return;
    TheSigns().waiting = true;
    TheSigns().changed.notify_all();
  });
}

// What Qt says about a screen or a locale that isn't there is of no use to anybody.
void PassOn(QtMsgType, const QMessageLogContext&, const QString& message) {
  if (message.startsWith("This plugin does not support")) return;
  if (message.startsWith("Detected locale")) return;
  if (message.startsWith("QStandardPaths: XDG_RUNTIME_DIR")) return;
  std::fprintf(stderr, "%s\n", qPrintable(message));
}

// The screen that isn't there is that of a small laptop, on which every window must fit. Qt reads
// its size from a file while the application starts.
GuardedApplication StartWithoutDisplay(int& argc, char** argv) {
  QTemporaryFile screens;
  QByteArray platform = "offscreen";
  if (screens.open() && screens.write(R"({"screens": [{"width": 1366, "height": 768}]})") > 0 &&
      screens.flush()) {
    platform += ":configfile=" + QFile::encodeName(screens.fileName());
  }
  qputenv("QT_QPA_PLATFORM", platform);
  return GuardedApplication(argc, argv);
}

void Quit() {
  {
    const std::lock_guard lock(TheSigns().mutex);
    if (TheSigns().ended) return;
  }
  try {
    InWindowsThread([] { QCoreApplication::quit(); });
  } catch (const std::exception& error) {  // the windows hang: there is no orderly way out
    std::fprintf(stderr, "error: %s\n", error.what());
    std::fflush(nullptr);
    std::_Exit(1);
  }
}

}  // namespace

bool GuardedApplication::notify(QObject* receiver, QEvent* event) {
  try {
    return QApplication::notify(receiver, event);
  } catch (const std::exception& error) {
    ShowError(error.what());
    return true;
  }
}

void FailStep(std::exception_ptr failure) {
  const std::lock_guard lock(TheSigns().mutex);
  if (!TheSigns().failure) TheSigns().failure = std::move(failure);
}

void SetPatience(std::chrono::milliseconds patience) {
  const std::lock_guard lock(TheSigns().mutex);
  TheSigns().patience = patience;
}

void InWindowsThread(const std::function<void()>& work) {
  Signs& signs = TheSigns();
  std::unique_lock lock(signs.mutex);
  if (signs.ended) throw StepError("The program has ended.");
  if (signs.waiting) signs.lastSign = Clock::now();
  signs.waiting = false;
  signs.posted = true;
  lock.unlock();
  // The work is copied: what follows a modal window runs when this call is long over.
  QMetaObject::invokeMethod(
      qApp,
      [work] {
        {
          const std::lock_guard begun(TheSigns().mutex);
          TheSigns().posted = false;
        }
        try {
          work();
        } catch (...) {
          FailStep(std::current_exception());
        }
      },
      Qt::QueuedConnection);
  lock.lock();
  while (!signs.waiting && !signs.ended) {
    if (Clock::now() - signs.lastSign > signs.patience) {
      throw StepError("The windows no longer answer.");
    }
    signs.changed.wait_until(lock, signs.lastSign + signs.patience);
  }
  if (const std::exception_ptr failure = std::exchange(signs.failure, nullptr)) {
    lock.unlock();
    std::rethrow_exception(failure);
  }
}

void FilterQtMessages() { qInstallMessageHandler(PassOn); }

int RunBesideWindows(int argc, char** argv, const std::function<int()>& body) {
  qputenv("QT_NO_GLIB", "1");  // else steps overtake work that is queued before them
  FilterQtMessages();
  const GuardedApplication application = StartWithoutDisplay(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);
  WatchEventLoops();
  int result = 1;
  std::thread driver([&] {
    result = body();
    Quit();
  });
  QApplication::exec();
  {
    const std::lock_guard lock(TheSigns().mutex);
    TheSigns().ended = true;
    TheSigns().changed.notify_all();
  }
  driver.join();
  return result;
}
