#include "desk/FrontWindow.h"

#include <QPointer>
#include <QRegularExpression>
#include <algorithm>
#include <vector>

#include "desk/ToolRun.h"

namespace {

// Qt tells the active window, but not which one comes next when it closes.
class WindowOrder : public QObject {
 public:
  using QObject::QObject;
  using Windows = std::vector<QPointer<QWidget>>;

  Windows byOpening, byUse;  // the latest comes last

  static void PutLast(Windows& windows, QWidget* window) {
    std::erase_if(windows, [&](const auto& known) { return !known || known == window; });
    windows.emplace_back(window);
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() != QEvent::Show && event->type() != QEvent::WindowActivate) return false;
    auto* window = qobject_cast<QWidget*>(object);
    if (!window || !window->isWindow() || window->windowType() == Qt::ToolTip) return false;
    PutLast(byUse, window);
    if (event->type() == QEvent::Show) PutLast(byOpening, window);
    return false;
  }
};

WindowOrder& Order() {
  static auto* order = new WindowOrder(qApp);
  return *order;
}

bool IsOpen(const QWidget* window) { return window && window->isVisible(); }

bool HasCaption(const QWidget& window, const QString& caption) {
  const QString title = window.windowTitle();
  return title.compare(caption, Qt::CaseInsensitive) == 0 ||
         title.compare("Zelk - " + caption, Qt::CaseInsensitive) == 0;
}

}  // namespace

void WatchWindows() { qApp->installEventFilter(&Order()); }

QWidget* FrontWindow() {
  if (QWidget* popup = QApplication::activePopupWidget()) return popup;
  if (QWidget* modal = QApplication::activeModalWidget()) return modal;
  const WindowOrder::Windows& used = Order().byUse;
  const auto last = std::find_if(used.rbegin(), used.rend(), IsOpen);
  return last == used.rend() ? nullptr : last->data();
}

void RaiseWindow(const QString& caption) {
  const QRegularExpressionMatch numbered = QRegularExpression("^(.*)#(\\d+)$").match(caption);
  const QString title = numbered.hasMatch() ? numbered.captured(1) : caption;
  int toGo = numbered.hasMatch() ? numbered.captured(2).toInt() : 1;
  for (QWidget* window : WindowOrder::Windows(Order().byOpening)) {
    if (!IsOpen(window) || !HasCaption(*window, title) || --toGo != 0) continue;
    const QWidget* modal = QApplication::activeModalWidget();
    if (modal && modal != window) {
      throw StepError("\"" + modal->windowTitle().toStdString() + "\" must be closed first.");
    }
    window->raise();
    window->activateWindow();
    return WindowOrder::PutLast(Order().byUse, window);
  }
  throw StepError("No window \"" + caption.toStdString() + "\" is open.");
}
