// A menu of a tool window, opened at the mouse.
#pragma once

#include <QMenu>
#include <functional>
#include <string_view>

class TForm;

class PopupMenu : public QMenu {
  Q_OBJECT
 public:
  explicit PopupMenu(TForm& form);

  QAction* Item(const char* name, std::string_view caption, std::function<void()> choose);
  // Asks before it opens whether the item is ticked.
  QAction* Tick(const char* name, std::string_view caption, std::function<bool()> on,
                std::function<void()> choose);
  PopupMenu* Menu(std::string_view caption);  // opens beside its item

  // Called before it opens: ticks, enables and hides items.
  void OnOpening(std::function<void()> prepare);
  void OpenAtMouse();

 private:
  TForm& form_;
};
