// A window while its long work runs, and how the user reaches the drawing meanwhile.
#include <QElapsedTimer>
#include <QKeyEvent>
#include <limits>

#include "base/Watch.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

// When a key or the mouse was pressed last, by the clock that stamps the events: long work lets its
// window take them late.
class LastPress : public QObject {
 public:
  static LastPress& Get() {
    static auto* last = new LastPress;
    return *last;
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    const bool press = event->type() == QEvent::MouseButtonPress ||
                       event->type() == QEvent::ShortcutOverride;  // comes before every key
    if (!press || !object->isWindowType()) return false;
    time_ = static_cast<QInputEvent*>(event)->timestamp();
    since_.start();
    return false;
  }
  quint64 Time() const { return time_; }
  quint64 Now() const { return since_.isValid() ? time_ + since_.elapsed() : time_; }

 private:
  quint64 time_ = std::numeric_limits<quint32>::max();  // milliseconds; none yet: later than any
  QElapsedTimer since_;
};

void WatchPresses() { qApp->installEventFilter(&LastPress::Get()); }
Q_COREAPP_STARTUP_FUNCTION(WatchPresses)

OnlyInputFor* newest = nullptr;

std::vector<QPointer<QWidget>> ModalWindows() {
  std::vector<QPointer<QWidget>> windows;
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (window->isVisible() && window->isModal()) windows.emplace_back(window);
  }
  return windows;
}

bool IsInput(const QEvent& event) {
  switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
    case QEvent::KeyPress:
    case QEvent::Shortcut:
    case QEvent::Close:
      return true;
    default:
      return false;
  }
}

}  // namespace

OnlyInputFor::OnlyInputFor(QWidget& part)
    : part_(part), outer_(std::exchange(newest, this)), modalBefore_(ModalWindows()) {
  qApp->installEventFilter(this);
}

OnlyInputFor::~OnlyInputFor() { newest = outer_; }

bool OnlyInputFor::IsFree(const QWidget& widget) const {
  const QWidget* modal = QApplication::activeModalWidget();
  if (modal && std::ranges::find(modalBefore_, modal) == modalBefore_.end()) return true;
  const QWidget* around = &widget;
  while (around && around != &part_) around = around->parentWidget();
  return around != nullptr;
}

bool OnlyInputFor::eventFilter(QObject* object, QEvent* event) {
  if (newest != this || !IsInput(*event)) return false;
  if (!object->isWidgetType()) return event->type() == QEvent::Shortcut;  // of a menu
  const auto* widget = static_cast<const QWidget*>(object);
  // The window asks for itself whether it may close.
  if (event->type() == QEvent::Close && widget == part_.window()) return false;
  const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
  // Enter that is still held from OK must not press the button that now reads "Stop.".
  const bool held = key && key->isAutoRepeat() && key->text() == "\r";
  if (IsFree(*widget) && !held) return false;
  if (key && key->key() == Qt::Key_Escape) QCoreApplication::sendEvent(&part_, event);
  event->setAccepted(event->type() != QEvent::Close);  // an accepted one closes the window
  return true;
}

// Everything but the stop button is off, until the work has returned in whatever way.
class TForm::BusyState : public OnlyInputFor {
 public:
  BusyState(TForm& form, QPushButton* stop) : OnlyInputFor(form), form_(form), stop_(stop) {
    form.busy_ = true;
    form.stopAsked_ = false;
    for (QWidget* control : NamedControls(form)) {
      if (control == stop || !TakesInput(control) || !control->isEnabledTo(control->parentWidget()))
        continue;
      off_.emplace_back(control);
      control->setEnabled(false);
    }
    if (!stop) return;
    hidden_ = stop->isHidden();
    caption_ = stop->text();
    if (!hidden_) stop->setText(Caption("Stop."));
    stop->show();
    stop->repaint();  // The work may let nothing be painted for a while.
    BeginFirstSecond();
    pressed_ = connect(stop, &QPushButton::clicked, &form, [this] {
      form_.AskToStop();
      BeginFirstSecond();  // Where that has only skipped a search, the next press stops the work.
    });
  }

  ~BusyState() override {
    if (stop_) {
      QCoreApplication::processEvents();  // A second press of Stop must not start the work again.
      disconnect(pressed_);
      stop_->setText(caption_);
      stop_->setHidden(hidden_);
    }
    for (QWidget* control : off_) {
      if (control) control->setEnabled(true);
    }
    if (focus_) focus_->setFocus();
    if (form_.bar_) form_.bar_->reset();
    form_.busy_ = false;
    form_.ApplyRules();
  }

  // Presses that come later were made later, whatever their clock tells.
  void TookPresses() {
    if (since_.isValid() && since_.hasExpired(1000)) firstSecondEnds_ = 0;
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    return IsHasty(object, *event) || OnlyInputFor::eventFilter(object, event);
  }

 private:
  void BeginFirstSecond() {
    firstSecondEnds_ = LastPress::Get().Now() + 1000;
    since_.start();
  }

  // Whoever presses a button again, since nothing seems to happen, does not mean the "Stop." that
  // stands there by now.
  bool IsHasty(const QObject* object, const QEvent& event) const {
    if (LastPress::Get().Time() >= firstSecondEnds_) return false;
    switch (event.type()) {
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonDblClick:
      case QEvent::Shortcut:
        return object == stop_;
      case QEvent::KeyPress:  // Enter may reach the button through the window.
        return (object == stop_ || object == &form_) &&
               static_cast<const QKeyEvent&>(event).key() != Qt::Key_Escape;
      default:
        return false;
    }
  }

  TForm& form_;
  QPointer<QWidget> focus_ = form_.focusWidget();
  std::vector<QPointer<QWidget>> off_;
  QPushButton* stop_;
  quint64 firstSecondEnds_ = 0;  // by the clock of the presses; 0: it is over
  QElapsedTimer since_;          // it began
  bool hidden_ = false;
  QString caption_;
  QMetaObject::Connection pressed_;
};

void TForm::AskToStop() { stopAsked_ = stopAsked_ || Stopping(); }

bool TForm::RunBusy(const std::function<void(Progress&)>& work, QPushButton* stop) {
  if (busy_) return false;
  BusyState state(*this, stop);
  bool told = false;  // Work whose Progress says stop ends by itself, and may keep a part.
  const auto goesOn = [&] {
    const Watch::Scope off(nullptr);  // What gets painted now is not the work.
    QCoreApplication::processEvents();
    state.TookPresses();
    return !stop || !stopAsked_;
  };
  Progress progress([&](int percent) {
    if (bar_) bar_->setValue(percent);
    told = !goesOn();
    return !told;
  });
  const Watch watch([&] { return told || goesOn(); });
  try {
    work(progress);
    return !progress.Stopped();
  } catch (const WorkStopped&) {
    return false;  // It leaves nothing, as if it had been told.
  }
}

ReachDrawing::ReachDrawing(bool hideWindows) : windows_(ModalWindows()) {
  for (QWidget* window : windows_) {
    window->hide();
    window->setWindowModality(Qt::NonModal);
    window->setVisible(!hideWindows);
  }
}

ReachDrawing::~ReachDrawing() {
  for (QWidget* window : windows_) {
    if (!window) continue;
    window->hide();
    window->setWindowModality(Qt::ApplicationModal);
    window->show();
  }
}
