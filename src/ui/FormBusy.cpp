// A window while its long work runs, and how the user reaches the drawing meanwhile.
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

int drawing_reached = 0;  // by how many ReachDrawing

// Passes only what the user does in one window and the boxes over it.
class OnlyInputFor : public QObject {
 public:
  explicit OnlyInputFor(const QWidget& window) : window_(window) { qApp->installEventFilter(this); }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (drawing_reached > 0) return false;
    switch (event->type()) {
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonDblClick:
      case QEvent::Wheel:
      case QEvent::KeyPress:
      case QEvent::Shortcut:
      case QEvent::Close:
        break;
      default:
        return false;
    }
    if (!object->isWidgetType()) return event->type() == QEvent::Shortcut;  // of a menu
    const auto* widget = static_cast<const QWidget*>(object);
    while (widget && widget != &window_) widget = widget->parentWidget();
    return !widget;
  }

 private:
  const QWidget& window_;
};

}  // namespace

// Everything but the stop button is off, until the work has returned in whatever way.
class TForm::BusyState {
 public:
  BusyState(TForm& form, QPushButton* stop) : form_(form), filter_(form), stop_(stop) {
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
    pressed_ = connect(stop, &QPushButton::clicked, &form, &TForm::AskToStop);
  }

  ~BusyState() {
    if (stop_) {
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

 private:
  TForm& form_;
  OnlyInputFor filter_;
  QPointer<QWidget> focus_ = form_.focusWidget();
  std::vector<QPointer<QWidget>> off_;
  QPushButton* stop_;
  bool hidden_ = false;
  QString caption_;
  QMetaObject::Connection pressed_;
};

void TForm::AskToStop() { stopAsked_ = stopAsked_ || Stopping(); }

void TForm::RunBusy(const std::function<void(Progress&)>& work, QPushButton* stop) {
  if (busy_) return;
  const BusyState state(*this, stop);
  Progress progress([this, stop](int percent) {
    if (bar_) bar_->setValue(percent);
    QCoreApplication::processEvents();
    return !stop || !stopAsked_;
  });
  work(progress);
}

ReachDrawing::ReachDrawing(bool hideWindows) {
  ++drawing_reached;
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (window->isVisible() && window->isModal()) windows_.emplace_back(window);
  }
  for (QWidget* window : windows_) {
    window->hide();
    window->setWindowModality(Qt::NonModal);
    window->setVisible(!hideWindows);
  }
}

ReachDrawing::~ReachDrawing() {
  --drawing_reached;
  for (QWidget* window : windows_) {
    if (!window) continue;
    window->hide();
    window->setWindowModality(Qt::ApplicationModal);
    window->show();
  }
}
