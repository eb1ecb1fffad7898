#include "desk/Controls.h"

#include <QtTest/qtestkeyboard.h>
#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QAbstractSpinBox>
#include <QAction>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QKeySequence>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QMenu>
#include <QMetaEnum>
#include <QPlainTextEdit>
#include <QPointer>
#include <QRadioButton>
#include <QTabWidget>
#include <QTextEdit>

#include "desk/Cells.h"
#include "desk/FrontWindow.h"
#include "desk/Mouse.h"
#include "ui/Preview.h"
#include "ui/UnattendedStep.h"

namespace {

[[noreturn]] void RefuseStep(const QString& reason) { throw StepError(reason.toStdString()); }

QString WithoutMnemonic(QString caption) {
  static const QString mark = "\u0001";
  return caption.replace("&&", mark).remove('&').replace(mark, "&");
}

bool SameText(const QString& a, const QString& b) {
  return QString::compare(a.trimmed(), b.trimmed(), Qt::CaseInsensitive) == 0;
}

// ---- Kinds of controls -------------------------------------------------------------------------

// A control as the user sees it. The widget may be the part that does the work, such as the edit
// inside a numeric control; the name is then that of the whole.
struct Control {
  enum Kind {
    kNone,
    kEdit,
    kMemo,
    kList,
    kItems,
    kTabs,
    kTick,
    kRadio,
    kButton,
    kSlider,
    kLabel,
    kTable,
    kPreview
  };
  Kind kind = kNone;
  QWidget* widget = nullptr;
};

const char* const kKindNames[] = {"",      "edit",   "text",   "choice", "list",  "tabs",   "check",
                                  "radio", "button", "slider", "label",  "table", "preview"};

QLineEdit* EditInside(QWidget* whole) {
  if (whole->objectName().isEmpty()) return nullptr;
  const auto edits = whole->findChildren<QLineEdit*>(QString(), Qt::FindDirectChildrenOnly);
  const bool nameless = edits.size() == 1 && (edits[0]->objectName().isEmpty() ||
                                              edits[0]->objectName().startsWith("qt_"));
  return nameless ? edits[0] : nullptr;
}

Control ControlOf(QWidget* widget) {
  if (qobject_cast<QComboBox*>(widget)) return {Control::kList, widget};
  if (dynamic_cast<TZelkPreviewImage*>(widget)) return {Control::kPreview, widget};
  if (auto* edit = EditInside(widget)) return {Control::kEdit, edit};
  if (qobject_cast<QLineEdit*>(widget)) return {Control::kEdit, widget};
  if (qobject_cast<QPlainTextEdit*>(widget) || qobject_cast<QTextEdit*>(widget)) {
    return {Control::kMemo, widget};
  }
  if (qobject_cast<QListView*>(widget)) return {Control::kItems, widget};
  if (qobject_cast<QAbstractItemView*>(widget)) return {Control::kTable, widget};
  if (auto* tabs = qobject_cast<QTabWidget*>(widget)) return {Control::kTabs, tabs->tabBar()};
  if (qobject_cast<QTabBar*>(widget)) return {Control::kTabs, widget};
  if (qobject_cast<QRadioButton*>(widget)) return {Control::kRadio, widget};
  if (auto* button = qobject_cast<QAbstractButton*>(widget)) {
    return {button->isCheckable() ? Control::kTick : Control::kButton, widget};
  }
  if (auto* group = qobject_cast<QGroupBox*>(widget); group && group->isCheckable()) {
    return {Control::kTick, widget};
  }
  if (qobject_cast<QAbstractSlider*>(widget)) return {Control::kSlider, widget};
  if (qobject_cast<QLabel*>(widget)) return {Control::kLabel, widget};
  return {};
}

// Parts of Qt's own controls have names that begin with "qt_".
bool IsInnerPart(const QWidget* widget) {
  if (widget->objectName().startsWith("qt_")) return true;
  const QWidget* parent = widget->parentWidget();
  return qobject_cast<const QComboBox*>(parent) || qobject_cast<const QTabBar*>(parent) ||
         qobject_cast<const QAbstractSpinBox*>(parent) || qobject_cast<const QTabWidget*>(parent);
}

QString CaptionOf(QWidget* widget) {
  if (auto* button = qobject_cast<QAbstractButton*>(widget)) {
    return WithoutMnemonic(button->text().isEmpty() ? button->toolTip().section('\n', 0, 0)
                                                    : button->text());
  }
  if (auto* group = qobject_cast<QGroupBox*>(widget)) return WithoutMnemonic(group->title());
  if (!widget->window()) return {};
  for (const QLabel* label : widget->window()->findChildren<QLabel*>()) {
    if (label->buddy() == widget) return WithoutMnemonic(label->text());
  }
  return {};
}

std::vector<QWidget*> WidgetsOf(QWidget& window) {
  std::vector<QWidget*> widgets;
  for (QWidget* widget : window.findChildren<QWidget*>()) {
    if (widget->window() == &window && !IsInnerPart(widget)) widgets.push_back(widget);
  }
  return widgets;
}

// The first match that the user sees; else a hidden one, so that the message can say so.
template <class Matches>
QWidget* FindWidget(QWidget& window, Matches matches) {
  QWidget* hidden = nullptr;
  for (QWidget* widget : WidgetsOf(window)) {
    if (ControlOf(widget).kind == Control::kNone || !matches(widget)) continue;
    if (widget->isVisible()) return widget;
    if (!hidden) hidden = widget;
  }
  return hidden;
}

QWidget* FindWidget(QWidget& window, const QString& name) {
  if (QWidget* named = FindWidget(window, [&](QWidget* w) { return w->objectName() == name; })) {
    return named;
  }
  return FindWidget(window, [&](QWidget* w) {
    return SameText(w->objectName(), name) || SameText(CaptionOf(w), name);
  });
}

Control NeedControl(QWidget& window, const QString& name) {
  QWidget* widget = FindWidget(window, name);
  if (!widget)
    RefuseStep("There is no control \"" + name + "\" in \"" + window.windowTitle() + "\".");
  return ControlOf(widget);
}

void NeedUsable(const QWidget* widget, const QString& name) {
  if (!widget->isVisible()) RefuseStep("\"" + name + "\" is hidden.");
  if (!widget->isEnabled()) RefuseStep("\"" + name + "\" is disabled.");
}

// ---- Values ------------------------------------------------------------------------------------

// "#2" is the second item; else the text decides, in any letter case when none fits exactly.
int FindItem(const QStringList& items, const QString& wanted) {
  if (wanted.startsWith('#')) {
    bool isNumber = false;
    const int number = wanted.mid(1).toInt(&isNumber);
    if (isNumber && number >= 1 && number <= items.size()) return number - 1;
  }
  if (const auto exact = items.indexOf(wanted); exact >= 0) return static_cast<int>(exact);
  for (int i = 0; i < items.size(); ++i) {
    if (SameText(items[i], wanted)) return i;
  }
  RefuseStep("There is no \"" + wanted + "\" among: " + items.join(", "));
}

bool ReadTick(const QString& value) {
  if (value != "0" && value != "1") RefuseStep("A check box takes 1 or 0, not \"" + value + "\".");
  return value == "1";
}

void Type(QWidget* control, const QString& text) {
  for (const QChar letter : text) {
    const bool plain = letter.unicode() < 128;
    const auto key = plain ? static_cast<Qt::Key>(letter.toUpper().unicode()) : Qt::Key_unknown;
    QTest::sendKeyEvent(QTest::Click, control, key, QString(letter), Qt::NoModifier);
  }
}

void SetEdit(QLineEdit* edit, const QString& text) {
  if (edit->isReadOnly()) RefuseStep("The text can't be changed.");
  // The control round the edit may have its own mind about keys.
  QWidget* whole = edit->focusProxy() ? edit->focusProxy() : edit;
  whole->setFocus(Qt::MouseFocusReason);
  edit->selectAll();
  if (text.isEmpty()) QTest::keyClick(whole, Qt::Key_Delete);
  Type(whole, text);
  whole->clearFocus();  // leaving it is what makes it final
}

void SetMemo(QWidget* memo, const QString& text) {
  memo->setFocus(Qt::MouseFocusReason);
  if (auto* plain = qobject_cast<QPlainTextEdit*>(memo)) {
    plain->selectAll();
    plain->insertPlainText(text);
  } else if (auto* rich = qobject_cast<QTextEdit*>(memo)) {
    rich->selectAll();
    rich->insertPlainText(text);
  }
  memo->clearFocus();
}

QStringList ItemsOf(const QComboBox& list) {
  QStringList items;
  for (int i = 0; i < list.count(); ++i) items << list.itemText(i);
  return items;
}

void SetList(QComboBox* list, const QString& value) {
  const QStringList items = ItemsOf(*list);
  if (list->isEditable() && !value.startsWith('#') && !items.contains(value)) {
    SetEdit(list->lineEdit(), value);
    return;
  }
  const int index = FindItem(items, value);
  list->setFocus(Qt::MouseFocusReason);
  list->setCurrentIndex(index);
  Q_EMIT list->activated(index);  // this is how a list tells that the user chose
  Q_EMIT list->textActivated(list->itemText(index));
}

void SetItems(QAbstractItemView* view, const QString& value) {
  QStringList items;
  for (const std::string& row : RowTexts(*view))
    items << QString::fromStdString(row).section('\t', 0, 0);
  ClickOnCell(*view, CellAt(*view, FindItem(items, value) + 1, 1));
}

void SetTabs(QTabBar* tabs, const QString& value) {
  QStringList captions;
  for (int i = 0; i < tabs->count(); ++i) captions << WithoutMnemonic(tabs->tabText(i));
  const int index = FindItem(captions, value);
  if (!tabs->isTabVisible(index) || !tabs->isTabEnabled(index)) {
    RefuseStep("The tab \"" + value + "\" can't be chosen.");
  }
  tabs->setCurrentIndex(index);
}

void Click(QWidget* widget) {
  if (widget->focusPolicy() & Qt::ClickFocus) widget->setFocus(Qt::MouseFocusReason);
  auto* button = qobject_cast<QAbstractButton*>(widget);
  if (!button) return;
  const UnattendedStep step(button->isCheckable() ? UnattendedStep::kTicks
                                                  : UnattendedStep::kPressesButton);
  button->click();
}

void SetTick(QWidget* widget, bool on) {
  if (auto* group = qobject_cast<QGroupBox*>(widget)) {
    if (group->isChecked() == on) return;
    group->setChecked(on);
    Q_EMIT group->clicked(on);
    return;
  }
  auto* button = qobject_cast<QAbstractButton*>(widget);
  if (button->isChecked() != on) Click(button);
  if (button->isChecked() != on) RefuseStep("It can't be switched " + QString(on ? "on." : "off."));
}

void SetSlider(QAbstractSlider* slider, const QString& value) {
  bool isNumber = false;
  const int position = value.toInt(&isNumber);
  if (!isNumber || position < slider->minimum() || position > slider->maximum()) {
    RefuseStep(QString("It takes a whole number from %1 to %2.")
                   .arg(slider->minimum())
                   .arg(slider->maximum()));
  }
  slider->setValue(position);
}

void SetValue(const Control& control, const QString& name, const QString& value) {
  const UnattendedStep step(UnattendedStep::kSetsValue);
  QWidget* widget = control.widget;
  switch (control.kind) {
    case Control::kEdit:
      return SetEdit(qobject_cast<QLineEdit*>(widget), value);
    case Control::kMemo:
      return SetMemo(widget, value);
    case Control::kList:
      return SetList(qobject_cast<QComboBox*>(widget), value);
    case Control::kItems:
    case Control::kTable:
      return SetItems(qobject_cast<QAbstractItemView*>(widget), value);
    case Control::kTabs:
      return SetTabs(qobject_cast<QTabBar*>(widget), value);
    case Control::kTick:
    case Control::kRadio:
      return SetTick(widget, ReadTick(value));
    case Control::kSlider:
      return SetSlider(qobject_cast<QAbstractSlider*>(widget), value);
    case Control::kButton:
    case Control::kLabel:
    case Control::kPreview:
    case Control::kNone:
      RefuseStep("\"" + name + "\" has no value that can be changed.");
  }
}

QAbstractItemView& NeedView(QWidget& window, const QString& name) {
  auto* view = qobject_cast<QAbstractItemView*>(NeedControl(window, name).widget);
  if (!view) RefuseStep("\"" + name + "\" is no list or table.");
  return *view;
}

// Ticks the cell's check box with Space, or fills the editor that the table opens for it.
void SetCell(QAbstractItemView& view, const QPersistentModelIndex& cell, const QString& value) {
  view.setFocus(Qt::MouseFocusReason);
  view.setCurrentIndex(cell);
  if (const QVariant tick = cell.data(Qt::CheckStateRole); tick.isValid()) {
    if ((tick.toInt() == Qt::Checked) != ReadTick(value)) QTest::keyClick(&view, Qt::Key_Space);
    return;
  }
  if ((cell.flags() & Qt::ItemIsEditable) && view.editTriggers() && !view.indexWidget(cell)) {
    view.edit(cell);
  }
  const QPointer<QWidget> editor = view.indexWidget(cell);
  if (!editor) RefuseStep("The cell can't be changed.");
  SetValue(ControlOf(editor), "The cell", value);
  if (!editor || view.indexWidget(cell) != editor) return;  // leaving it has closed it
  QAbstractItemDelegate* delegate = view.itemDelegateForIndex(cell);
  Q_EMIT delegate->commitData(editor);
  if (editor && view.indexWidget(cell) == editor) Q_EMIT delegate->closeEditor(editor);
}

QString ValueOf(const Control& control) {
  QWidget* widget = control.widget;
  switch (control.kind) {
    case Control::kEdit:
      return qobject_cast<QLineEdit*>(widget)->text();
    case Control::kMemo:
      if (auto* plain = qobject_cast<QPlainTextEdit*>(widget)) return plain->toPlainText();
      return qobject_cast<QTextEdit*>(widget)->toPlainText();
    case Control::kList:
      return qobject_cast<QComboBox*>(widget)->currentText();
    case Control::kItems:
      return CellText(qobject_cast<QAbstractItemView*>(widget)->currentIndex());
    case Control::kTable:
      return QString("%1 rows").arg(ShownRowCount(*qobject_cast<QAbstractItemView*>(widget)));
    case Control::kPreview:
      return QString("%1 shapes").arg(static_cast<TZelkPreviewImage*>(widget)->ShownCount());
    case Control::kTabs: {
      const auto* tabs = qobject_cast<QTabBar*>(widget);
      return WithoutMnemonic(tabs->tabText(tabs->currentIndex()));
    }
    case Control::kTick:
    case Control::kRadio: {
      const auto* button = qobject_cast<QAbstractButton*>(widget);
      const bool on = button ? button->isChecked() : qobject_cast<QGroupBox*>(widget)->isChecked();
      return on ? "1" : "0";
    }
    case Control::kButton:
      return CaptionOf(widget);
    case Control::kSlider:
      return QString::number(qobject_cast<QAbstractSlider*>(widget)->value());
    case Control::kLabel:
      return qobject_cast<QLabel*>(widget)->text();
    case Control::kNone:
      break;
  }
  return {};
}

// ---- Menus -------------------------------------------------------------------------------------

// The menus from the outermost to the one that holds the item.
struct MenuItem {
  std::vector<QMenu*> path;
  QAction* action = nullptr;
};

template <class Matches>
bool FindIn(QMenu* menu, const Matches& matches, MenuItem& item) {
  item.path.push_back(menu);
  Q_EMIT menu->aboutToShow();  // menus fill and enable their items when they open
  for (QAction* action : menu->actions()) {
    if (action->isSeparator() || !action->isVisible()) continue;
    if (matches(*action)) {
      item.action = action;
      return true;
    }
    if (action->menu() && FindIn(action->menu(), matches, item)) return true;
  }
  item.path.pop_back();
  return false;
}

// A name counts before a caption, and of the items with one caption an enabled one comes first.
MenuItem FindMenuItem(const QList<QMenu*>& menus, const QString& name) {
  const auto captioned = [&](const QAction& action) {
    return SameText(WithoutMnemonic(action.text()), name) || SameText(action.objectName(), name);
  };
  const std::function<bool(const QAction&)> tests[] = {
      [&](const QAction& action) { return action.objectName() == name; },
      [&](const QAction& action) { return captioned(action) && action.isEnabled(); }, captioned};
  MenuItem item;
  for (const auto& matches : tests) {
    for (QMenu* menu : menus) {
      if (FindIn(menu, matches, item)) return item;
    }
  }
  return item;
}

void NeedEnabled(const QAction* action, const QString& name) {
  if (!action->isEnabled()) RefuseStep("\"" + name + "\" is disabled.");
}

void ChooseInOpenMenu(QMenu* menu, const QString& name) {
  const MenuItem item = FindMenuItem({menu}, name);
  if (!item.action) RefuseStep("There is no menu item \"" + name + "\".");
  NeedEnabled(item.action, name);
  for (std::size_t i = 1; i < item.path.size(); ++i) {
    item.path[i - 1]->setActiveAction(item.path[i]->menuAction());
  }
  item.path.back()->setActiveAction(item.action);
  QTest::keyClick(item.path.back(), Qt::Key_Return);
}

QList<QMenu*> ClosedMenusOf(QWidget& window) {
  QList<QMenu*> menus;
  for (QMenu* menu : window.findChildren<QMenu*>()) {
    const auto* outer = qobject_cast<QMenu*>(menu->parentWidget());
    if (!outer || !outer->actions().contains(menu->menuAction())) menus << menu;
  }
  return menus;
}

}  // namespace

void SetControl(QWidget& window, const QString& name, const QString& value) {
  if (const std::optional<CellName> cell = ReadCellName(name)) {
    QAbstractItemView& view = NeedView(window, cell->control);
    NeedUsable(&view, cell->control);
    return SetCell(view, CellAt(view, cell->row, cell->column), value);
  }
  const Control control = NeedControl(window, name);
  NeedUsable(control.widget, name);
  SetValue(control, name, value);
}

QString ControlValue(QWidget& window, const QString& name) {
  if (const std::optional<CellName> cell = ReadCellName(name)) {
    return CellText(CellAt(NeedView(window, cell->control), cell->row, cell->column));
  }
  return ValueOf(NeedControl(window, name));
}

bool IsTable(QWidget& window, const QString& name) {
  return !ReadCellName(name) && NeedControl(window, name).kind == Control::kTable;
}

std::vector<std::string> TableRows(QWidget& window, const QString& name) {
  return RowTexts(NeedView(window, name));
}

void MouseOnCell(QWidget& window, const QString& name, const MouseUse& use) {
  const std::optional<CellName> cell = ReadCellName(name);
  if (!cell) RefuseStep("A cell is named NAME[ROW,COL].");
  QAbstractItemView& view = NeedView(window, cell->control);
  NeedUsable(&view, cell->control);
  ClickOnCell(view, CellAt(view, cell->row, cell->column), use);
}

void MouseInPreview(QWidget& window, const QString& name, TNodeSimple at, const MouseUse& use) {
  auto* preview = dynamic_cast<TZelkPreviewImage*>(NeedControl(window, name).widget);
  if (!preview) RefuseStep("\"" + name + "\" is no preview.");
  NeedUsable(preview, name);
  UseMouseOn(*preview, preview->ToPixel(at), preview->ToPixel(use.dragTo.value_or(at)), use);
}

void PressControl(QWidget& window, const QString& name) {
  if (auto* menu = qobject_cast<QMenu*>(&window)) return ChooseInOpenMenu(menu, name);
  const auto isButton = [](QWidget* w) { return qobject_cast<QAbstractButton*>(w) != nullptr; };
  QWidget* button =
      FindWidget(window, [&](QWidget* w) { return isButton(w) && w->objectName() == name; });
  if (!button) {
    if (QAction* item = FindMenuItem(ClosedMenusOf(window), name).action) {
      NeedEnabled(item, name);
      return item->trigger();
    }
    button =
        FindWidget(window, [&](QWidget* w) { return isButton(w) && SameText(CaptionOf(w), name); });
  }
  if (!button)
    RefuseStep("There is no button \"" + name + "\" in \"" + window.windowTitle() + "\".");
  NeedUsable(button, name);
  Click(button);
}

void PressKey(const QString& name) {
  QStringList parts = name.split('+');
  Qt::KeyboardModifiers modifiers;
  while (parts.size() > 1) {
    const QString modifier = parts.takeFirst();
    if (SameText(modifier, "Ctrl"))
      modifiers |= Qt::ControlModifier;
    else if (SameText(modifier, "Shift"))
      modifiers |= Qt::ShiftModifier;
    else if (SameText(modifier, "Alt"))
      modifiers |= Qt::AltModifier;
    else
      RefuseStep("There is no key \"" + name + "\".");
  }
  bool known = false;
  const QByteArray key = "Key_" + parts[0].toLatin1();
  const int code = QMetaEnum::fromType<Qt::Key>().keyToValue(key, &known);
  if (!known) RefuseStep("There is no key \"" + name + "\".");
  QWidget* window = FrontWindow();
  QWidget* target = window->focusWidget() ? window->focusWidget() : window;
  QTest::keyClick(target, static_cast<Qt::Key>(code), modifiers);
}

std::vector<std::string> ListControls(QWidget& window) {
  std::vector<std::string> lines;
  const auto add = [&](const QString& name, const char* kind, const QString& value,
                       const char* state) {
    lines.push_back(QStringList{name, kind, value, state}.join('\t').toStdString());
  };
  if (auto* menu = qobject_cast<QMenu*>(&window)) {
    for (const QAction* action : menu->actions()) {
      if (action->isSeparator() || !action->isVisible()) continue;
      const QString text = WithoutMnemonic(action->text());
      add(action->objectName().isEmpty() ? text : action->objectName(), "item",
          action->isCheckable() ? (action->isChecked() ? "1" : "0") : text,
          action->isEnabled() ? "enabled" : "disabled");
    }
  }
  for (QWidget* widget : WidgetsOf(window)) {
    const Control control = ControlOf(widget);
    const QString name = widget->objectName().isEmpty() ? CaptionOf(widget) : widget->objectName();
    if (control.kind == Control::kNone || name.isEmpty()) continue;
    add(name, kKindNames[control.kind], ValueOf(control),
        !widget->isVisible()  ? "hidden"
        : widget->isEnabled() ? "enabled"
                              : "disabled");
  }
  return lines;
}
