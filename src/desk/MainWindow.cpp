#include "desk/MainWindow.h"

#include <QAbstractEventDispatcher>
#include <QActionGroup>
#include <QCloseEvent>
#include <QElapsedTimer>
#include <QMenuBar>
#include <QStatusBar>
#include <QToolButton>

#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Units.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "desk/Arrange.h"
#include "desk/DeskForms.h"
#include "desk/Icons.h"
#include "desk/InMillimetres.h"
#include "desk/PlugIn.h"
#include "drawing/binding/Desk.h"
#include "ui/Form.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace fs = std::filesystem;

namespace {

constexpr char kReadable[] = "Drawings (*.svg, *.cdr, *.cmx)|*.svg;*.cdr;*.cmx";
constexpr char kWritable[] = "SVG drawings (*.svg)|*.svg";

QString Fixed(double value) { return FromUtf8(FixedText(value, 2)); }

QLabel* AddText(QStatusBar* bar, const char* name, int stretch = 0) {
  auto* label = new QLabel;
  label->setObjectName(name);
  label->setContentsMargins(6, 0, 6, 0);
  stretch > 0 ? bar->addWidget(label, stretch) : bar->addPermanentWidget(label);
  return label;
}

// "Undo Move", or "Undo" when there is nothing to undo.
void ShowStep(QAction* action, const QString& verb, const std::optional<std::string>& step) {
  const QString text = step ? verb + ' ' + FromUtf8(*step) : verb;
  action->setText(text);
  action->setEnabled(step.has_value());
  const QString key = action->shortcut().toString(QKeySequence::NativeText);
  action->setToolTip(text + " (" + key + ')');
}

bool IsOneText(const IVGShapeRange& selection) {
  return selection.Count() == 1 && selection.Shape(1).Type() == VGShapeType::Text;
}

QString MarkOf(const IVGShape& shape) {
  const auto mark = shape.Type() == VGShapeType::Text ? shape.TextSelection() : std::nullopt;
  if (!mark) return {};
  return QString(", characters %1 to %2 marked").arg(mark->start + 1).arg(mark->end);
}

// A tool is at work also between two steps, such as taking back its last result and making the next
// one. But a window that it has opened over its busy one waits for the user.
bool IsToolAtWork() {
  if (DocumentJob::IsOpen()) return true;
  const auto isBusy = [](const QWidget* window) {
    const auto* form = qobject_cast<const TForm*>(window);
    return form && form->Busy();
  };
  const QWidget* front = QApplication::activeModalWidget();
  while (front && !qobject_cast<const TForm*>(front)) front = front->parentWidget();
  return front ? isBusy(front) : std::ranges::any_of(QApplication::topLevelWidgets(), isBusy);
}

QString Description(const IVGShape& shape) {
  const std::string name = shape.Name();
  return FromUtf8((name.empty() ? "1 shape" : name) + " on " + shape.Layer().Name()) +
         MarkOf(shape);
}

}  // namespace

void TurnToPage(int number) {
  const IVGPage page = ActiveDocument().Pages()(number);
  if (page == ActiveDocument().ActivePage()) return;
  ActiveDocument().ClearSelection();  // nobody should move or delete what isn't in sight
  page.Activate();
}

MainWindow::MainWindow()
    : view_(new PageView(this)), pages_(new QTabBar), toolBar_(addToolBar("Tools")) {
  setObjectName("MainWindow");
  setWindowTitle("Zelk");
  setWindowIcon(ToolIcon(0));
  auto* middle = new QWidget;
  auto* rows = new QVBoxLayout(middle);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->setSpacing(0);
  rows->addWidget(view_, 1);
  rows->addWidget(pages_);
  setCentralWidget(middle);
  pages_->setObjectName("Pages");
  pages_->setShape(QTabBar::RoundedSouth);
  pages_->setExpanding(false);
  connect(pages_, &QTabBar::tabBarClicked, this, [this](int index) {
    if (index < 0) return;
    view_->LeaveNodes();
    TurnToPage(index + 1);
  });

  toolBar_->setMovable(false);
  toolBar_->setIconSize(QSize(24, 24));
  MakeFileMenu();
  MakeEditMenu();
  MakeArrangeMenu();
  MakeViewMenu();
  MakeZelkMenu();
  MakeStatusBar();
  resize(1100, 760);

  view_->onDrawingShown = [this] {
    ShowTitle();
    ShowSteps();
    ShowPages();
    ShowSelection();
    removeGuidelines_->setEnabled(!ActiveDocument().Guidelines().empty());
  };
  desk::SetHooks({
      .waitForClick = [this] { return AskFor(&PageView::WaitForClick); },
      .waitForDrag = [this] { return AskFor(&PageView::WaitForDrag); },
      // A tool may ask for this at every shape it makes: as often as the eye follows is enough.
      .redraw =
          [this, last = QElapsedTimer()]() mutable {
            if (last.isValid() && last.elapsed() < 50) return;
            Refresh();
            view_->repaint();
            last.start();
          },
      .visibleArea = [this] { return view_->VisibleArea(); },
      .clickReach = [this] { return view_->PickDistance(); },
  });
  connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this,
          &MainWindow::Refresh);
  connect(qApp, &QGuiApplication::commitDataRequest, this, &MainWindow::EndSession);
  qApp->installEventFilter(this);
  if (!IVGApplication().ActiveDocument()) desk::New();  // boxes and grids start from an empty page
  Refresh();
}

MainWindow::~MainWindow() { desk::SetHooks({}); }

// The tool that asks still holds on to its shapes: nothing else may change them meanwhile, and no
// other tool may ask.
template <class Answer>
Answer MainWindow::AskFor(Answer (PageView::*wait)()) {
  if (view_->IsWaiting()) return std::nullopt;
  const ReachDrawing reach;
  const OnlyInputFor page(*view_);
  const auto enable = [this](bool on) {
    for (QWidget* part : {static_cast<QWidget*>(menuBar()), static_cast<QWidget*>(toolBar_),
                          static_cast<QWidget*>(pages_)})
      part->setEnabled(on);
  };
  enable(false);
  const Answer answer = (view_->*wait)();
  enable(true);
  if (std::exchange(closesAfterWait_, false))
    QMetaObject::invokeMethod(this, &QWidget::close, Qt::QueuedConnection);
  return answer;
}

// ---- Commands ----------------------------------------------------------------------------------

QAction* MainWindow::AddAction(QMenu* menu, const QString& text, const QList<QKeySequence>& keys,
                               const std::function<void()>& work, const QIcon& icon) {
  QAction* action = menu->addAction(text, this, [work] { Guarded(work); });
  action->setObjectName(QString(text).remove('&').remove("..."));
  action->setShortcuts(keys);
  action->setIcon(icon);
  if (!icon.isNull()) toolBar_->addAction(action);
  return action;
}

void MainWindow::MakeFileMenu() {
  QMenu* menu = menuBar()->addMenu("&File");
  AddAction(menu, "&New", {QKeySequence::New}, [this] { NewDrawing(); });
  AddAction(
      menu, "&Open...", {QKeySequence::Open}, [this] { AskAndOpen(); }, IconOf(DeskIcon::kOpen));
  save_ = AddAction(
      menu, "&Save", {QKeySequence::Save}, [this] { Save(); }, IconOf(DeskIcon::kSave));
  AddAction(menu, "Save &as...", {QKeySequence("Ctrl+Shift+S")}, [this] { SaveAs(); });
  menu->addSeparator();
  // Ctrl+Q is taken: tools tell the user to press it for converting to curves.
  AddAction(menu, "&Quit", {QKeySequence("Ctrl+Shift+Q")}, [this] { close(); });
}

void MainWindow::MakeEditMenu() {
  QMenu* menu = menuBar()->addMenu("&Edit");
  toolBar_->addSeparator();
  undo_ = AddAction(
      menu, "Undo", {QKeySequence("Ctrl+Z")}, [] { desk::Undo(); }, IconOf(DeskIcon::kUndo));
  redo_ = AddAction(
      menu, "Redo", {QKeySequence("Ctrl+Shift+Z"), QKeySequence("Ctrl+Y")}, [] { desk::Redo(); },
      IconOf(DeskIcon::kRedo));
  menu->addSeparator();
  delete_ = AddAction(menu, "&Delete", {QKeySequence::Delete, QKeySequence("Backspace")},
                      [this] { DeleteSelection(); });
  AddAction(menu, "Select &all", {QKeySequence::SelectAll}, [this] { SelectAll(); });
  editText_ = AddAction(menu, "Edit &text...", {QKeySequence("Ctrl+Shift+T")},
                        [this] { EditSelectedText(); });
  view_->onTextChosen = [this] { editText_->trigger(); };
  menu->addSeparator();
  AddPointers(menu);
}

void MainWindow::MakeArrangeMenu() {
  QMenu* menu = menuBar()->addMenu("&Arrange");
  for (const ArrangeCommand& command : ArrangeCommands()) {
    arrange_.push_back(AddAction(menu, command.caption, {QKeySequence(command.key)},
                                 [&command] { command.Perform(); }));
  }
  menu->addSeparator();
  AddAction(menu, "Guide&lines...", {}, EditGuidelines);
  removeGuidelines_ = AddAction(menu, "&Remove guidelines", {}, [] { desk::SetGuidelines({}); });
}

void MainWindow::AddPointers(QMenu* menu) {
  toolBar_->addSeparator();
  shapes_ = AddAction(
      menu, "Select s&hapes", {QKeySequence("F9")},
      [this] { view_->SetPointer(PageView::Pointer::kShapes); }, IconOf(DeskIcon::kShapes));
  nodes_ = AddAction(
      menu, "Select n&odes", {QKeySequence("F10")},
      [this] { view_->SetPointer(PageView::Pointer::kNodes); }, IconOf(DeskIcon::kNodes));
  auto* pointers = new QActionGroup(this);
  for (QAction* pointer : {shapes_, nodes_}) {
    pointer->setCheckable(true);
    pointers->addAction(pointer);
  }
  shapes_->setChecked(true);
  view_->onPointerChanged = [this] {
    const bool shapes = view_->CurrentPointer() == PageView::Pointer::kShapes;
    (shapes ? shapes_ : nodes_)->setChecked(true);
  };
}

void MainWindow::MakeViewMenu() {
  QMenu* menu = menuBar()->addMenu("&View");
  toolBar_->addSeparator();
  AddAction(
      menu, "Zoom &in", {QKeySequence("Ctrl++"), QKeySequence("Ctrl+="), QKeySequence("+")},
      [this] { view_->ZoomBy(1.5); }, IconOf(DeskIcon::kZoomIn));
  AddAction(
      menu, "Zoom &out", {QKeySequence("Ctrl+-"), QKeySequence("-")},
      [this] { view_->ZoomBy(1 / 1.5); }, IconOf(DeskIcon::kZoomOut));
  AddAction(
      menu, "Whole &page", {QKeySequence("Ctrl+0"), QKeySequence("F4")},
      [this] { view_->ShowWholePage(); }, IconOf(DeskIcon::kPage));
  zoomToSelection_ =
      AddAction(menu, "&Selection", {QKeySequence("Shift+F4")}, [this] { view_->ShowSelection(); });
}

void MainWindow::MakeZelkMenu() {
  QMenu* menu = menuBar()->addMenu("&Zelk");
  toolBar_->addSeparator();
  QAction* tools = AddAction(
      menu, "&Toolbar", {QKeySequence("F2")}, [] { StartTool(-1); }, ToolIcon(0));
  tools->setIconText("Zelk");
  auto* button = qobject_cast<QToolButton*>(toolBar_->widgetForAction(tools));
  button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
}

void MainWindow::MakeStatusBar() {
  statusBar()->setSizeGripEnabled(false);
  selectionText_ = AddText(statusBar(), "Selection", 1);
  mouse_ = AddText(statusBar(), "Mouse");
  zoom_ = AddText(statusBar(), "Zoom");
  view_->onHint = [this](const QString& hint) { statusBar()->showMessage(hint); };
  view_->onMouseMoved = [this](TNodeSimple point) {
    mouse_->setText(Fixed(point.X) + "  " + Fixed(point.Y) + " mm");
  };
  view_->onZoomed = [this] {
    const double inTrueSize = view_->PixelsPerMillimetre() * kInch / view_->logicalDpiX();
    zoom_->setText(QString::number(inTrueSize * 100, 'f', inTrueSize < 0.1 ? 1 : 0) + " %");
  };
}

// ---- Files -------------------------------------------------------------------------------------

void MainWindow::NewDrawing() {
  if (!MayLoseChanges()) return;
  desk::New();
  file_.clear();
}

void MainWindow::AskAndOpen() {
  if (!MayLoseChanges()) return;
  const auto files =
      AskOpenFiles({.title = "Open", .filter = kReadable, .folder = file_.parent_path().string()});
  if (!files.empty()) OpenFile(files.front());
}

void MainWindow::OpenFile(const fs::path& file) {
  try {
    const std::string leftOut = desk::Open(file);
    file_ = file;
    Refresh();
    if (!leftOut.empty()) ShowMessage(MessageKind::kWarning, leftOut);
  } catch (const std::exception& error) {
    ShowError(error.what());
  }
}

bool MainWindow::Save() {
  if (desk::MaySaveOver(file_)) return SaveTo(file_);
  if (desk::IsChangedByOthers(file_)) {
    ShowMessage(MessageKind::kWarning, "Somebody else has changed " + file_.filename().string() +
                                           " meanwhile: save your drawing under another name.");
  }
  return SaveAs();
}

bool MainWindow::SaveAs() {
  fs::path name = file_.empty() ? fs::path("Drawing.svg") : file_.stem() += ".svg";
  // What was saved under such a name comes back from drawing programs, again and again.
  const bool isBack = file_.string().ends_with("-zelk.svg") && !desk::IsChangedByOthers(file_);
  if (!isBack && !desk::MaySaveOver(file_.parent_path() / name)) name = name.stem() += "-zelk.svg";
  const auto chosen = AskSaveFile({.title = "Save",
                                   .filter = kWritable,
                                   .folder = file_.parent_path().string(),
                                   .name = name.string()});
  if (!chosen) return false;
  fs::path file = *chosen;
  if (!SameName(file.extension().string(), ".svg")) {
    file += ".svg";  // Only steps without a person leave it out.
    if (fs::exists(file) && !AgreesToReplace(file.filename().string())) return false;
  }
  return SaveTo(file);
}

bool MainWindow::SaveTo(const fs::path& file) {
  try {
    desk::Save(file);
  } catch (const std::exception& error) {
    ShowError(error.what());
    return false;
  }
  file_ = file;
  ShowTitle();
  return true;
}

bool MainWindow::MayLoseChanges() {
  if (!desk::Unsaved()) return true;
  const std::string name = file_.empty() ? "the new drawing" : file_.filename().string();
  switch (ShowMessage(MessageKind::kQuestion, "Save the changes to " + name + "?",
                      Buttons::kYesNoCancel)) {
    case Answer::kYes:
      return Save();
    case Answer::kNo:
      return true;
    default:
      return false;
  }
}

void MainWindow::closeEvent(QCloseEvent* event) {
  if (view_->IsWaiting()) {  // the tool first ends its step, which belongs to the changes
    closesAfterWait_ = true;
    view_->EndWaiting();
    event->ignore();
  } else if ((sessionEnds_ && mayEndWith_ == desk::Revision()) || MayLoseChanges()) {
    event->accept();
    if (onClosed) onClosed();
  } else {
    event->ignore();
  }
}

// Desktops wait for this answer, but not for one to a question at closing. While a tool works the
// session stays, as the window does.
void MainWindow::EndSession(QSessionManager& session) {
  if (!desk::Unsaved() && !IsToolAtWork()) return;
  if (!session.allowsInteraction() || MayEndSession()) return;
  session.cancel();
  if (view_->IsWaiting()) close();  // after the step of the tool that waits, which can't end here
}

bool MainWindow::MayEndSession() {
  if (IsToolAtWork() || !MayLoseChanges()) return false;
  mayEndWith_ = desk::Revision();
  return true;
}

bool MainWindow::eventFilter(QObject* object, QEvent* event) {
  if (event->type() == QEvent::Quit) sessionEnds_ = true;  // No other program has kept it.
  return QMainWindow::eventFilter(object, event);
}

// ---- Editing -----------------------------------------------------------------------------------

void MainWindow::SelectAll() {
  view_->LeaveNodes();
  desk::ShapesInside({-kNothing, kNothing, kNothing, -kNothing}).Select();
}

void MainWindow::DeleteSelection() {
  if (view_->HasNodesSelected()) return;  // it was meant for these, and not for the whole curve
  const DocumentJob job("Delete");
  ActiveDocument().Selection().Delete();
}

void MainWindow::EditSelectedText() {
  EditText(ActiveDocument().Selection().Shape(1));
  ShowSelection();  // marking characters is no change of the drawing, which would call this
}

// ---- What the window tells ---------------------------------------------------------------------

void MainWindow::Refresh() {
  const auto application = HostApplication();
  if (!application || !application->ActiveDocument() || application->Optimization()) return;
  view_->ShowDrawing();
}

void MainWindow::ShowTitle() {
  const QString name = file_.empty() ? "New drawing" : FromUtf8(file_.filename().string());
  setWindowTitle(name + "[*] - Zelk");
  setWindowModified(desk::Unsaved());
}

void MainWindow::ShowSteps() {
  ShowStep(undo_, "Undo", desk::UndoStep());
  ShowStep(redo_, "Redo", desk::RedoStep());
}

void MainWindow::ShowPages() {
  const VGList<IVGPage> pages = ActiveDocument().Pages();
  const int count = pages.Count();
  while (pages_->count() > count) pages_->removeTab(count);
  while (pages_->count() < count) pages_->addTab({});
  for (int i = 0; i < count; ++i) {
    const QString number = QString::number(i + 1), name = FromUtf8(pages(i + 1).Name());
    const QString text = name.isEmpty() ? "Page " + number : number + ": " + name;
    if (pages_->tabText(i) != text) pages_->setTabText(i, text);
  }
  pages_->setVisible(count > 1);
  pages_->setCurrentIndex(ActiveDocument().ActivePage().Index() - 1);
}

void MainWindow::ShowSelection() {
  const IVGShapeRange selected = ActiveDocument().Selection();
  const int count = selected.Count();
  delete_->setEnabled(count > 0);
  editText_->setEnabled(IsOneText(selected));
  for (std::size_t i = 0; i < arrange_.size(); ++i) {
    arrange_[i]->setEnabled(ArrangeCommands()[i].isPossible(selected));
  }
  zoomToSelection_->setEnabled(count > 0);
  // Commands take only what lies on the open page, so the rest must not go unnoticed.
  const int elsewhere = ActiveDocument().SelectionOnAllPages().Count() - count;
  const QString others =
      elsewhere > 0 ? QString("    %1 more on other pages").arg(elsewhere) : QString();
  if (count == 0) return selectionText_->setText("Nothing selected" + others);
  const TRectDbl& box = view_->SelectionBox();
  selectionText_->setText(
      (count == 1 ? Description(selected.Shape(1)) : QString::number(count) + " shapes") +
      "    Left " + Fixed(box.Left) + "   Bottom " + Fixed(box.Bottom) + "   Width " +
      Fixed(box.Width()) + "   Height " + Fixed(box.Height()) + " mm" + others);
}
