#include "ui/PopupMenu.h"

#include "ui/Form.h"
#include "ui/Text.h"

PopupMenu::PopupMenu(TForm& form) : QMenu(&form), form_(form) {}

QAction* PopupMenu::Item(const char* name, std::string_view caption, std::function<void()> choose) {
  QAction* item = addAction(Caption(caption));
  item->setObjectName(name);
  connect(item, &QAction::triggered, this, [this, choose = std::move(choose)] {
    if (form_.Busy()) return;
    const QPointer<TForm> form = &form_;  // the item may close its window
    form_.Handle(choose);
    if (form) form->ApplyRules();
  });
  return item;
}

QAction* PopupMenu::Tick(const char* name, std::string_view caption, std::function<bool()> on,
                         std::function<void()> choose) {
  QAction* item = Item(name, caption, std::move(choose));
  item->setCheckable(true);
  OnOpening([item, on = std::move(on)] { item->setChecked(on()); });
  return item;
}

PopupMenu* PopupMenu::Menu(std::string_view caption) {
  auto* menu = new PopupMenu(form_);
  menu->setTitle(Caption(caption));
  menu->setParent(this, menu->windowFlags());
  addMenu(menu);
  return menu;
}

void PopupMenu::OnOpening(std::function<void()> prepare) {
  connect(this, &QMenu::aboutToShow, this, [prepare = std::move(prepare)] { Guarded(prepare); });
}

void PopupMenu::OpenAtMouse() { popup(QCursor::pos()); }
