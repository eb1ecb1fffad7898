#include "ui/EditorPanel.h"

#include <QKeyEvent>

#include "ui/Settings.h"

EditorPanel::EditorPanel(TForm& form, const char* name, RowTable* table)
    : QFrame(&form), Rows(form, this), owner_(form), table_(table) {
  setObjectName(name);
  setFrameStyle(QFrame::Box | QFrame::Plain);
  setAutoFillBackground(true);
  hide();
  Blocks(table);
  table->installEventFilter(this);
  form.installEventFilter(this);
}

QPushButton* EditorPanel::AddOK(const char* name, std::function<void()> take) {
  ok_ = Button(name, "OK", [this, take = std::move(take)] {
    take();
    Leave();
  });
  table_->setMinimumSize(sizeHint());  // also a table of one row has room for the panel
  return ok_;
}

void EditorPanel::Blocks(const Controls& controls) {
  owner_.EnableWhen(controls, [this] { return isHidden(); });
}

void EditorPanel::Open() {
  TakePlace();
  for (auto* number : findChildren<TZelkSpinEdit*>()) number->installEventFilter(this);
  show();
  raise();
  const std::vector<QWidget*> controls = NamedControls(*this);
  const auto first = std::ranges::find_if(controls, TakesInput);
  if (first != controls.end()) (*first)->setFocus(Qt::TabFocusReason);
  owner_.ApplyRules();
}

void EditorPanel::Leave() {
  hide();
  table_->Refresh();
  owner_.FollowValues();
  table_->setFocus();
}

void EditorPanel::TakePlace() {
  const QRect table(table_->mapTo(&owner_, QPoint()), table_->size());
  setGeometry(QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, sizeHint(), table));
}

// Keys are taken from the window, because the focus may lie on a button outside the panel. But a
// number would take back what was typed, and an emptied one still does.
bool EditorPanel::eventFilter(QObject* object, QEvent* event) {
  if (isHidden()) return false;
  if (object == table_ && event->type() == QEvent::Resize) TakePlace();
  if (event->type() != QEvent::KeyPress || !ok_) return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  const bool escape = key == Qt::Key_Escape;
  auto* number = qobject_cast<TZelkSpinEdit*>(object);
  if (number && escape && EscapeConfirms && number->Typing() && !number->text().isEmpty()) {
    number->TakeTyped();
    return true;
  }
  if (object != &owner_) return false;
  if (!escape && key != Qt::Key_Return && key != Qt::Key_Enter) return false;
  escape && !EscapeConfirms ? Leave() : ok_->click();
  return true;
}
