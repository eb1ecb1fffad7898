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
}

QPushButton* EditorPanel::AddOK(const char* name, std::function<void()> take) {
  ok_ = Button(name, "OK", [this, take = std::move(take)] {
    take();
    hide();
    table_->Refresh();
    owner_.FollowValues();
    table_->setFocus();
  });
  table_->setMinimumSize(sizeHint());  // also a table of one row has room for the panel
  return ok_;
}

void EditorPanel::Blocks(const Controls& controls) {
  owner_.EnableWhen(controls, [this] { return isHidden(); });
}

void EditorPanel::Open() {
  TakePlace();
  show();
  raise();
  const std::vector<QWidget*> controls = NamedControls(*this);
  const auto first = std::ranges::find_if(controls, TakesInput);
  if (first != controls.end()) (*first)->setFocus(Qt::TabFocusReason);
  owner_.ApplyRules();
}

void EditorPanel::TakePlace() {
  const QRect table(table_->mapTo(&owner_, QPoint()), table_->size());
  setGeometry(QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, sizeHint(), table));
}

void EditorPanel::keyPressEvent(QKeyEvent* event) {
  const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (ok_ && (enter || (EscapeConfirms && event->key() == Qt::Key_Escape))) return ok_->click();
  QFrame::keyPressEvent(event);
}

bool EditorPanel::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::Resize && !isHidden()) TakePlace();
  return false;
}
