#include "ui/WaitForm.h"

#include <QDeadlineTimer>
#include <QThread>
#include <QWindow>

#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

// The window must be seen before the work begins: work without progress lets nothing be painted.
void WaitUntilSeen(const QWidget& window) {
  for (const QDeadlineTimer soon(200); !window.windowHandle()->isExposed() && !soon.hasExpired();) {
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    QThread::msleep(1);
  }
  QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

}  // namespace

void RunInWaitForm(const WaitLook& look, const std::function<void(Progress&)>& job) {
  TForm form(look.title, {.saveOn = SaveOn::kNever});
  if (look.bar) {
    form.Bar("ProgressBar1")->setMinimumWidth(Scaled(300));
  } else {
    auto* wait = form.Add("", {}, new QLabel(Translated("Wait...")));
    wait->setAlignment(Qt::AlignCenter);
    wait->setMinimumWidth(Scaled(180));
  }
  QPushButton* stop = look.stop.empty() ? nullptr : form.Action("ButtonStop", look.stop, [] {});
  if (stop) {
    QSizePolicy withRoom = stop->sizePolicy();  // or the window would grow when the work begins
    withRoom.setRetainSizeWhenHidden(true);
    stop->setSizePolicy(withRoom);
    stop->hide();
  }
  form.setModal(true);
  form.Open(FrontOwner());
  WaitUntilSeen(form);
  form.RunBusy(job, stop);
}

bool RunStoppable(std::string_view title, const std::function<void(Progress&)>& job) {
  bool finished = false;
  Guarded([&] {
    RunInWaitForm({.title = title, .bar = true, .stop = "Stop"}, [&](Progress& progress) {
      job(progress);
      finished = !progress.Stopped();
    });
  });
  return finished;
}
