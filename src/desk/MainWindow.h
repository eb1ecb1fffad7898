// The desk's window: a small drawing program round the plug-in.
#pragma once

#include <QAction>
#include <QLabel>
#include <QMainWindow>
#include <QSessionManager>
#include <QTabBar>
#include <QToolBar>
#include <filesystem>

#include "desk/PageView.h"
#include "desk/StrayClicks.h"

void TurnToPage(int number);  // counted from 1, as a click on its tab does

class MainWindow : public QMainWindow {
 public:
  MainWindow();
  ~MainWindow() override;

  void OpenFile(const std::filesystem::path& file);  // tells what went wrong
  PageView& View() { return *view_; }

  // Brings everything in line with the drawing; by itself the window does so when it waits for
  // input.
  void Refresh();

  std::function<void()> onClosed;  // the user has closed it

  // Asks about changes before the session ends, which then closes the window without a question.
  bool MayEndSession();
  bool eventFilter(QObject* object, QEvent* event) override;

 protected:
  void closeEvent(QCloseEvent* event) override;

 private:
  QAction* AddAction(QMenu* menu, const QString& text, const QList<QKeySequence>& keys,
                     const std::function<void()>& work,
                     const QIcon& icon = {});  // with one it stands on the tool bar too
  void MakeFileMenu();
  void MakeEditMenu();
  void AddPointers(QMenu* menu);
  void MakeArrangeMenu();
  void MakeViewMenu();
  void MakeZelkMenu();
  void MakeStatusBar();

  template <class Answer>
  Answer AskFor(Answer (PageView::*wait)());  // for a tool

  void NewDrawing();
  void AskAndOpen();
  bool Save();    // false: the user thought better of it
  bool SaveAs();  // as Save
  bool SaveTo(const std::filesystem::path& file);
  bool MayLoseChanges();  // after asking
  void EndSession(QSessionManager& session);

  void SelectAll();
  void DeleteSelection();
  void EditSelectedText();
  void ShowTitle();
  void ShowSteps();
  void ShowPages();
  void ShowSelection();

  const StrayClicks strayClicks_;
  PageView* view_;
  QTabBar* pages_;
  QToolBar* toolBar_;
  QLabel* mouse_;
  QLabel* selectionText_;
  QLabel* zoom_;
  QAction* undo_ = nullptr;
  QAction* redo_ = nullptr;
  QAction* save_ = nullptr;
  QAction* delete_ = nullptr;
  QAction* editText_ = nullptr;
  QAction* removeGuidelines_ = nullptr;
  std::vector<QAction*> arrange_;  // in the order of ArrangeCommands
  QAction* shapes_ = nullptr;
  QAction* nodes_ = nullptr;
  QAction* zoomToSelection_ = nullptr;
  std::filesystem::path file_;  // empty: not saved yet
  bool closesAfterWait_ = false;
  std::optional<std::uint64_t> mayEndWith_;  // the drawing's revision of which the user said so
  bool sessionEnds_ = false;
};
