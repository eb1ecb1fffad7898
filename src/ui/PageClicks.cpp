#include "ui/PageClicks.h"

#include <QScopeGuard>

#include "ui/Form.h"

void WorkOnPage(TForm& form, const std::function<void()>& work, WindowMeanwhile window) {
  const auto reach = [&] {
    const bool shown = form.isVisible();
    if (shown) form.move(form.pos());  // a window that was never moved would come back centred
    const auto comeBack = qScopeGuard([&] {
      if (!shown) return;
      form.show();
      form.activateWindow();
    });
    const ReachDrawing drawing(window == WindowMeanwhile::kHidden);
    if (window == WindowMeanwhile::kHidden) form.hide();
    work();
  };
  if (form.Busy()) return reach();
  form.RunBusy([&](Progress&) { reach(); });
}
