#include "shell/ZelkMainForm.h"

#include <QProxyStyle>
#include <QScreen>
#include <QToolButton>

#include "base/IniFile.h"
#include "shell/ZelkLauncher.h"
#include "ui/Form.h"
#include "ui/PopupMenu.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace {

struct Tool {
  const char* name;  // null: a line between groups
  int id;
};

constexpr Tool kLine{nullptr, 0};
constexpr Tool kEffects{"Effects", 31};
constexpr Tool kSettings{"Common plugin settings", 8};

const std::vector<Tool> kMenus[] = {
    {{"Nesting", 0}, {"Rectangle nesting", 10}, {"Multiply", 7}},
    {{"Cut/plot", 1},
     {"Weeding lines", 6},
     {"Separate curve", 34},
     {"Show intersection", 20},
     {"Find duplicates", 21},
     {"Remove duplicate edges", 35},
     kLine,
     {"Create contour cutting", 33},
     {"Create simple cropmarks", 27}},
    {{"Perimeter", 2},
     {"Area", 3},
     {"Cost calculator", 4},
     {"Time calculator", 5},
     {"Volume calculator", 55}},
    {{"LED", 11},
     {"Eyelets", 37},
     {"Neon", 12},
     {"Variables", 50},
     {"Edge roll", 32},
     {"Liquid acrylic", 58},
     {"G-codes", 57},
     {"Scripts", 59}},
    {kEffects, {"Create lines", 25}, {"Create grid", 26}, {"Create draft", 13}},
    {{"Create cassette", 24},
     {"Smart divider", 15},
     {"Create carrier", 38},
     {"Slice shape", 36},
     {"Make center line", 14},
     {"Connect open paths", 17},
     {"Reduce nodes", 28},
     {"Fillet curve", 18},
     kLine,
     {"CAD tools", 43},
     {"DXF export", 46},
     {"Create links", 49},
     {"Reference scale", 48},
     {"Hotwire cutting", 51},
     {"Route optimizer", 52},
     {"Finger joint box", 53},
     {"Finger joint shape", 54},
     {"Finger joint size", 60},
     {"Door panels", 56}},
    {{"Align", 39}, {"Search", 30}, {"Set size", 41}, {"Replace", 47}},
};

// The sub-indices of the effects, in the order of the menu.
constexpr std::pair<const char*, int> kEffectNames[] = {
    {"Fill with circles", 9}, {"Create puzzle", 10}, {"Shadow wall", 1}, {"Shadow floor", 2},
    {"Extrude", 3},           {"Contour", 4},        {"Magic trim", 5},  {"Slice", 6},
    {"Process corners", 7},   {"Random copy", 8},
};

// Later, from the event loop: the menu is closed then, and a tool may even open a new toolbar.
void Call(int tool, int subIndex) {
  QMetaObject::invokeMethod(
      qApp, [=] { DispatchTool(tool, subIndex); }, Qt::QueuedConnection);
}

// Menus show the pictures large enough to be told apart.
class LargeIcons : public QProxyStyle {
 public:
  int pixelMetric(PixelMetric metric, const QStyleOption* option,
                  const QWidget* widget) const override {
    return metric == PM_SmallIconSize ? 24 : QProxyStyle::pixelMetric(metric, option, widget);
  }
};

// Starts the tool that was chosen last from its menu.
class ToolButton : public QToolButton {
 public:
  ToolButton() {
    setAutoRaise(true);
    setPopupMode(MenuButtonPopup);
    setIconSize({32, 32});
    setFixedSize(50, 40);
  }

  void Take(const Tool& tool) {
    tool_ = tool.id;
    setIcon(ToolIcon(tool.id));
    setToolTip(Translated(tool.name));
  }
  void Start() const { Call(tool_, -1); }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (object == menu() && event->type() == QEvent::Show) KeepListBeside();
    return QToolButton::eventFilter(object, event);
  }

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    event->key() == Qt::Key_Down ? showMenu() : QToolButton::keyPressEvent(event);
  }

 private:
  // Qt opens a list that has no room below or above over the button. The click that opens it would
  // choose from it when the hand moves a little.
  void KeepListBeside() {
    const QRect list = menu()->geometry();
    const QRect button = QRect(mapToGlobal(QPoint()), size()).adjusted(0, 1, 0, 0);
    if (!list.intersects(button)) return;  // A list above it only touches its upper edge.
    const int left = button.left() - list.width();
    const bool fits = left >= screen()->availableGeometry().left();
    menu()->move(fits ? left : button.right() + button.width() / 2, list.top());
  }

  int tool_ = 0;
};

class TZelkMainFm : public TForm {
 public:
  TZelkMainFm();

  void Loaded() override;
  void done(int result) override;

 private:
  ToolButton* AddToolButton(const Tool& tool, PopupMenu* menu);
  void AddItem(PopupMenu* menu, ToolButton* button, const char* caption, const Tool& tool,
               int subIndex = -1);
  void AddEffects(PopupMenu* menu, ToolButton* button);
  PopupMenu* ScaleMenu();

  QHBoxLayout* bar_;
  int buttons_ = 0;
};

TZelkMainFm::TZelkMainFm() : TForm({}, {.saveOn = SaveOn::kNever, .scales = false}) {
  setWindowFlags(Qt::Tool);
  setWindowIcon(ToolIcon(kSettings.id));
  layout()->setContentsMargins({});
  bar_ = new QHBoxLayout(Add("ToolBar1", {}, new QWidget));
  bar_->setContentsMargins({});
  bar_->setSpacing(0);
  for (const std::vector<Tool>& tools : kMenus) {
    auto* menu = new PopupMenu(*this);
    ToolButton* button = AddToolButton(tools.front(), menu);
    for (const Tool& tool : tools) {
      if (!tool.name) {
        menu->addSeparator();
      } else if (tool.id == kEffects.id) {
        AddEffects(menu, button);
      } else {
        AddItem(menu, button, tool.name, tool);
      }
    }
  }
  AddToolButton(kSettings, ScaleMenu());
  auto* style = new LargeIcons;
  style->setParent(this);
  for (QMenu* menu : findChildren<QMenu*>()) menu->setStyle(style);
}

ToolButton* TZelkMainFm::AddToolButton(const Tool& tool, PopupMenu* menu) {
  const QString number = QString::number(++buttons_);
  auto* button = new ToolButton;
  button->setObjectName("ToolButton" + number);
  menu->setObjectName("PopupMenu" + number);
  menu->setToolTipsVisible(true);
  button->setMenu(menu);
  menu->installEventFilter(button);
  button->Take(tool);
  bar_->addWidget(button);
  On(button, [button] { button->Start(); });
  // Qt misses that the mouse leaves meanwhile, and would go on showing the button raised.
  connect(menu, &QMenu::aboutToHide, button,
          [button] { button->setAttribute(Qt::WA_UnderMouse, false); });
  return button;
}

void TZelkMainFm::AddItem(PopupMenu* menu, ToolButton* button, const char* caption,
                          const Tool& tool, int subIndex) {
  QAction* item = menu->Item("", caption, [=] {
    button->Take(tool);
    Call(tool.id, subIndex);
  });
  item->setIcon(ToolIcon(tool.id, subIndex));
}

void TZelkMainFm::AddEffects(PopupMenu* menu, ToolButton* button) {
  PopupMenu* effects = menu->Menu(kEffects.name);
  effects->setIcon(ToolIcon(kEffects.id));
  AddItem(effects, button, "All effects", kEffects);
  effects->addSeparator();
  for (const auto& [name, subIndex] : kEffectNames)
    AddItem(effects, button, name, kEffects, subIndex);
}

PopupMenu* TZelkMainFm::ScaleMenu() {
  auto* menu = new PopupMenu(*this);
  PopupMenu* scales = menu->Menu("Form scale");
  for (const int percent : {100, 125, 150, 200}) {
    scales->Tick(
        "", std::to_string(percent) + "%", [=] { return GetScaleFactor() == percent; },
        [=] { SetScaleFactor(percent); });
  }
  return menu;
}

void TZelkMainFm::Loaded() {
  const QPoint corner(ReadSetting(CommonSettings, "Position", "Left", -1),
                      ReadSetting(CommonSettings, "Position", "Top", -1));
  for (const QScreen* screen : QGuiApplication::screens()) {
    if (screen->geometry().contains({corner, sizeHint()})) PlaceForm(*this, corner);
  }
}

void TZelkMainFm::done(int result) {
  IniWriteInteger(CommonSettings, "Position", "Left", PlaceOf(*this).x());
  IniWriteInteger(CommonSettings, "Position", "Top", PlaceOf(*this).y());
  TForm::done(result);
}

}  // namespace

void OpenToolbar() {
  if (auto* open = FindForm<TZelkMainFm>()) open->close();
  OpenBeside<TZelkMainFm>();
}
