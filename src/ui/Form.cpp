#include "ui/Form.h"

#include <QButtonGroup>
#include <QEventLoop>
#include <QMainWindow>
#include <QTabBar>

#include "base/IniFile.h"
#include "ui/FormLook.h"
#include "ui/PresetList.h"
#include "ui/Preview.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/TypedChoice.h"

namespace {

bool TakesValue(const QWidget* control) {
  const auto* button = qobject_cast<const QAbstractButton*>(control);
  return TakesInput(control) &&
         (!button || button->isCheckable() || qobject_cast<const ColorField*>(control));
}

// Whoever changes it; see TForm::On for what only the user does.
void OnValue(QWidget* control, TForm& form, void (TForm::*handler)()) {
  if (auto* number = qobject_cast<TZelkSpinEdit*>(control))
    QObject::connect(number, &TZelkSpinEdit::ValueChanged, &form, handler);
  else if (auto* color = qobject_cast<ColorField*>(control))
    QObject::connect(color, &ColorField::ValueChanged, &form, handler);
  else if (auto* memo = qobject_cast<QPlainTextEdit*>(control))
    QObject::connect(memo, &QPlainTextEdit::textChanged, &form, handler);
  else if (auto* button = qobject_cast<QAbstractButton*>(control))
    QObject::connect(button, &QAbstractButton::toggled, &form, handler);
  else if (auto* list = qobject_cast<QComboBox*>(control))
    QObject::connect(list, &QComboBox::currentIndexChanged, &form, handler);
  else if (auto* text = qobject_cast<QLineEdit*>(control))
    QObject::connect(text, &QLineEdit::textChanged, &form, handler);
}

// Pages of a tab control are shown and hidden with their tab.
void SetShown(QWidget* control, bool shown) {
  QWidget* stack = control->parentWidget();
  auto* tabs = stack ? qobject_cast<QTabWidget*>(stack->parentWidget()) : nullptr;
  if (tabs && tabs->indexOf(control) >= 0)
    tabs->setTabVisible(tabs->indexOf(control), shown);
  else
    control->setVisible(shown);
}

// The second half of a double click presses no button, or a tool would do its work twice.
QObject* OnlyFirstHalf() {
  class Filter : public QObject {
   public:
    bool eventFilter(QObject* button, QEvent* event) override {
      return event->type() == QEvent::MouseButtonDblClick &&
             !static_cast<QAbstractButton*>(button)->isCheckable();
    }
  };
  static Filter filter;
  return &filter;
}

// After a number, Enter presses Apply, OK or nothing: not whatever button comes first.
void LetEnterConfirm(const QDialogButtonBox& bottom, bool enterApplies) {
  const auto buttons = bottom.findChildren<QPushButton*>();
  const bool confirms =
      enterApplies && std::any_of(buttons.begin(), buttons.end(), [&](QPushButton* button) {
        return bottom.buttonRole(button) == QDialogButtonBox::AcceptRole;
      });
  for (QPushButton* button : buttons) button->setAutoDefault(confirms);
}

}  // namespace

void Guarded(const std::function<void()>& handler) {
  try {
    handler();
  } catch (const std::exception& error) {
    ShowError(error.what());
  }
}

QWidget* FindMainWindow() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (qobject_cast<QMainWindow*>(window) && window->isVisible()) return window;
  }
  return nullptr;
}

QWidget* FrontOwner() {
  if (QWidget* modal = QApplication::activeModalWidget()) return modal;
  QWidget* active = QApplication::activeWindow();
  return active && active->windowType() != Qt::Tool ? active : FindMainWindow();
}

TForm::TForm(std::string_view title, FormOptions options)
    : Rows(*this, new QWidget(this)), options_(options) {
  const QString product = FromUtf8(ProductCaption);
  setWindowTitle(title.empty() ? product : product + " - " + Translated(title));
  setWindowIcon(ToolIcon(CurrentTool));
  if (options.scales && GetScaleFactor() != 100) {
    QFont larger = font();
    larger.setPointSizeF(QFontInfo(larger).pointSizeF() * GetScaleFactor() / 100);
    setFont(larger);
  }
  buttons_ = new QDialogButtonBox;
  connect(buttons_, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(buttons_, &QDialogButtonBox::rejected, this, &QDialog::reject);
  auto* layout = new QVBoxLayout(this);
  QWidget* rows = *this;
  rows->layout()->setContentsMargins({});
  layout->addWidget(rows, 1);
  layout->addWidget(buttons_);
}

// What a control still tells while the window goes would reach a tool that is gone already.
TForm::~TForm() {
  for (QWidget* control : findChildren<QWidget*>()) control->blockSignals(true);
}

// Not exec(): that ends when the window is hidden, and clicks on the page may hide it.
bool TForm::Run() {
  setModal(true);
  QEventLoop loop;
  connect(this, &QDialog::finished, &loop, &QEventLoop::quit);
  Open(FrontOwner());
  loop.exec();
  return result() == QDialog::Accepted;
}

bool TForm::RunUnattended(const std::function<void()>& work) {
  setModal(true);
  Open(FrontOwner());
  bool worked = false;
  Guarded([&] {
    work();
    worked = true;
  });
  done(worked ? QDialog::Accepted : QDialog::Rejected);
  return result() == QDialog::Accepted;
}

void TForm::ShowBeside() {
  if (!isVisible()) Open(FindMainWindow());
  raise();
  activateWindow();
}

void TForm::Open(QWidget* owner) {
  // A window over its owner stays on top of it; without one, of everything.
  setParent(owner, owner ? windowFlags() : windowFlags() | Qt::WindowStaysOnTopHint);
  Load();
  if (opened_) {
    setAttribute(Qt::WA_Moved, comesBack_);  // else it opens over its owner again
  } else if (options_.keepsPlace) {
    layout()->activate();  // Without a size, it is as large as the rows that these values show.
    RestoreFormPosition(*this, options_.size.isEmpty());
  }
  setResult(QDialog::Rejected);
  // GNOME nails modal dialogs to their owner, and nobody could move them off what they change.
  if (isModal() && qEnvironmentVariable("XDG_CURRENT_DESKTOP").contains("GNOME")) {
    winId();  // The attribute counts only for a window that exists.
    setAttribute(Qt::WA_X11NetWmWindowTypeUtility);
  }
  show();
}

void TForm::Load() {
  if (!prepared_) Prepare();
  if (presets_) return presets_->Open();
  if (options_.saveOn != SaveOn::kNever) Filling([this] { SaveLoadFormSettings(*this, kLoad); });
  ValuesLoaded();
}

void TForm::ValuesLoaded() {
  Filling([this] {
    for (UnitList* units : findChildren<UnitList*>()) units->Apply();
  });
  ApplyRules();
  FollowValues();
  Loaded();
}

void TForm::FollowValues() {
  if (filling_ > 0) return;
  Filling([this] { Guarded([this] { ValuesChanged(); }); });
  ApplyRules();
}

void TForm::ShowVariables() {
  Filling([this] {
    for (const auto& show : variables_) show();
  });
  FollowValues();
}

void TForm::SaveValues() {
  if (presets_)
    presets_->Close();
  else
    SaveLoadFormSettings(*this, kSave);
}

void TForm::Prepare() {
  prepared_ = true;
  ArrangeRows(findChildren<QGridLayout*>(kRowsName));
  GiveKeys(*this, *buttons_);
  LetEnterConfirm(*buttons_, options_.enterApplies);
  if (apply_ && options_.enterApplies) apply_->setDefault(true);
  if (options_.scales && GetScaleFactor() != 100) Enlarge(*this);
  for (QComboBox* list : findChildren<QComboBox*>()) list->installEventFilter(this);
  for (QSlider* slider : findChildren<QSlider*>()) slider->installEventFilter(this);
  for (QAbstractButton* button : findChildren<QAbstractButton*>()) button->installEventFilter(this);
  for (QTabBar* tabs : findChildren<QTabBar*>()) {
    tabs->installEventFilter(this);
    tabs->setUsesScrollButtons(false);  // The last pages would hide behind them.
  }
  for (QLineEdit* text : findChildren<QLineEdit*>()) text->installEventFilter(this);
  for (QWidget* control : findChildren<QWidget*>()) {  // The wheel takes no keyboard along.
    if (control->focusPolicy() == Qt::WheelFocus) control->setFocusPolicy(Qt::StrongFocus);
  }
  for (QWidget* control : NamedControls(*this)) {
    if (control != presets_) OnValue(control, *this, &TForm::FollowValues);
    if (qobject_cast<QAbstractSpinBox*>(control) || qobject_cast<QLineEdit*>(control))
      fields_.emplace_back(control);
  }
  buttons_->setVisible(!buttons_->buttons().isEmpty());
  ApplyRules();
  TakeSize();
}

void TForm::showEvent(QShowEvent* event) {
  if (!event->spontaneous()) TakePlace();
  QDialog::showEvent(event);
  if (focusWidget()) return;
  for (QWidget* field : fields_) {
    if (field && field->isVisible() && field->isEnabled())
      return field->setFocus(Qt::TabFocusReason);
  }
}

// An accidental turn of the wheel over a closed list, a slider or tabs must not change them. Keys
// with Ctrl choose nothing in a list, though it takes them for letters.
bool TForm::eventFilter(QObject* object, QEvent* event) {
  EndTypingAt(object, *event);
  const bool chooses = qobject_cast<QComboBox*>(object) || qobject_cast<QSlider*>(object);
  const bool turns = event->type() == QEvent::Wheel && (chooses || qobject_cast<QTabBar*>(object));
  const bool command = event->type() == QEvent::KeyPress &&
                       static_cast<QKeyEvent*>(event)->modifiers().testFlag(Qt::ControlModifier);
  if (!turns && !(chooses && command)) return QDialog::eventFilter(object, event);
  event->ignore();
  return true;
}

// Buttons with a picture, and the keys of all, leave the keyboard in the field that they use.
void TForm::EndTypingAt(const QObject* object, const QEvent& event) {
  const bool presses = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::Shortcut;
  if (event.type() == QEvent::FocusIn && qobject_cast<const QLineEdit*>(object)) {
    const auto reason = static_cast<const QFocusEvent&>(event).reason();
    if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason) TakeTyped();
  } else if (presses && qobject_cast<const QAbstractButton*>(object)) {
    TakeTyped();
  }
  // A window opens with a text in a field that has the keyboard already, and may write another one.
  auto* text = qobject_cast<const QLineEdit*>(object);
  if (text && text == focusWidget() && !text->isModified()) textBefore_ = text->text();
}

// From now on, undo and Escape in the field that has the keyboard are not for what was typed there.
void TForm::TakeTyped() {
  if (auto* number = qobject_cast<TZelkSpinEdit*>(focusWidget())) number->TakeTyped();
  auto* text = qobject_cast<QLineEdit*>(focusWidget());
  if (!text) return;
  textBefore_ = text->text();
  text->setModified(false);
}

// The first Escape takes back what was typed, and one during a drag is for the drag. Only the next
// one closes the window, with all its results.
bool TForm::EndsOnlyTyping() {
  if (busy_) return false;
  if (QApplication::mouseButtons() != Qt::NoButton) return true;
  auto* text = qobject_cast<QLineEdit*>(focusWidget());
  if (!text || !text->isModified()) return false;
  text->selectAll();
  text->insert(textBefore_);
  text->selectAll();
  TakeTyped();
  return true;
}

// In a window beside the drawing, the drawing's commands keep their keys. Delete is none of them:
// it is pressed for what the window lists.
void TForm::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && EndsOnlyTyping()) return;
  if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) TakeTyped();
  QDialog::keyPressEvent(event);
  const bool command = event->modifiers().testFlag(Qt::ControlModifier) ||
                       (event->key() >= Qt::Key_F1 && event->key() <= Qt::Key_F35);
  const QWidget* drawing =
      command && !event->isAccepted() && !isModal() ? FindMainWindow() : nullptr;
  if (!drawing) return;
  const QKeySequence keys(event->keyCombination());
  for (QAction* action : drawing->findChildren<QAction*>()) {
    if (!action->isEnabled() || !action->shortcuts().contains(keys)) continue;
    event->accept();
    return action->trigger();
  }
}

void TForm::done(int result) {
  if (busy_) return AskToStop();
  TZelkPreviewImage::EndShapeDrag();
  const bool accepted = result == QDialog::Accepted;
  bool agreed = !accepted;
  if (accepted) Handle([&] { agreed = Confirm(); });
  if (!agreed) return;
  if (options_.saveOn == SaveOn::kClose || (options_.saveOn == SaveOn::kOk && accepted))
    SaveValues();
  if (options_.keepsPlace) SaveFormPosition(*this);
  QDialog::done(result);
}

QPushButton* TForm::AddButton(const FormButton& button) {
  auto* added = buttons_->addButton(Caption(button.caption), button.role);
  added->setObjectName(button.name);
  added->installEventFilter(OnlyFirstHalf());
  return added;
}

QPushButton* TForm::Action(const char* name, std::string_view caption,
                           std::function<void()> press) {
  auto* button = buttons_->addButton(Caption(caption), QDialogButtonBox::ActionRole);
  button->setObjectName(name);
  OnPress(button, caption, std::move(press));
  return button;
}

// OK may write what an earlier Apply made, so Enter after a new number must not press it.
void TForm::OnPress(QPushButton* button, std::string_view caption, std::function<void()> press) {
  if (caption == "Apply") apply_ = button;
  On(button, std::move(press));
}

void TForm::PressOften(QAbstractButton* button) { button->removeEventFilter(OnlyFirstHalf()); }

void TForm::Handle(const std::function<void()>& handler) {
  CurrentTool = tool_;
  Guarded(handler);
}

void TForm::On(const Controls& controls, std::function<void()> handler) {
  const auto call = [this, handler] {
    if (filling_ > 0 || !prepared_) return;
    TZelkPreviewImage::EndShapeDrag();
    const QPointer<TForm> alive = this;  // a window beside the drawing may be closed meanwhile
    Handle(handler);
    if (alive) ApplyRules();
  };
  for (QWidget* control : controls.all) {
    if (auto* button = qobject_cast<QAbstractButton*>(control)) {
      button->installEventFilter(OnlyFirstHalf());
      connect(button, &QAbstractButton::clicked, this, [this, call] {
        if (!busy_) call();
      });
    } else if (auto* list = qobject_cast<QComboBox*>(control)) {
      connect(list, &QComboBox::activated, this, call);
    } else if (auto* number = qobject_cast<TZelkSpinEdit*>(control)) {
      connect(number, &TZelkSpinEdit::Changed, this, call);
    } else if (auto* text = qobject_cast<QLineEdit*>(control)) {
      connect(text, &QLineEdit::textChanged, this, call);
    } else if (auto* memo = qobject_cast<QPlainTextEdit*>(control)) {
      connect(memo, &QPlainTextEdit::textChanged, this, call);
    } else if (auto* slider = qobject_cast<QAbstractSlider*>(control)) {
      connect(slider, &QAbstractSlider::valueChanged, this, call);
    } else if (auto* pages = qobject_cast<QTabWidget*>(control)) {
      connect(pages, &QTabWidget::currentChanged, this, call);
    } else {
      for (QWidget* part : NamedControls(*control)) {
        if (TakesValue(part)) On(part, handler);
      }
    }
  }
}

void TForm::Filling(const std::function<void()>& work) {
  ++filling_;
  const auto release = qScopeGuard([this] { --filling_; });
  work();
}

std::vector<std::string> TForm::AskOpen(const char* name, FileQuestion question) {
  question.folder = IniReadString(SettingsFileOf(*this), "Form", name, question.folder);
  const std::vector<std::string> files = AskOpenFiles(question);
  if (!files.empty()) KeepFolder(name, files.front());
  return files;
}

std::optional<std::string> TForm::AskSave(const char* name, FileQuestion question) {
  question.folder = IniReadString(SettingsFileOf(*this), "Form", name, question.folder);
  const auto file = AskSaveFile(question);
  if (file) KeepFolder(name, *file);
  return file;
}

void TForm::KeepFolder(const char* name, const std::filesystem::path& file) {
  IniWriteString(SettingsFileOf(*this), "Form", name, file.parent_path().string());
}

void TForm::AddRule(const Controls& controls, bool shows, std::function<bool()> holds) {
  for (QWidget* control : controls.all) rules_.push_back({control, shows, holds});
}

void TForm::ApplyRules() {
  if (busy_ || !prepared_) return;  // everything is off, or what rules ask may not exist yet
  std::map<std::pair<QWidget*, bool>, bool> states;
  for (const Rule& rule : rules_) {
    bool& state = states.try_emplace({rule.control, rule.shows}, true).first->second;
    state = state && rule.holds();
  }
  // What goes comes first, or the window would grow to hold both of two groups that take turns.
  for (const bool turn : {false, true}) {
    for (const auto& [target, state] : states) {
      if (state != turn) continue;
      if (target.second)
        SetShown(target.first, state);
      else
        target.first->setEnabled(state);
    }
  }
}

std::function<bool()> TForm::Ticked(QAbstractButton* button, bool ticked) {
  connect(button, &QAbstractButton::toggled, this, &TForm::ApplyRules);
  return [=] { return TickedByHand(button) == ticked; };
}

std::function<bool()> TForm::Chosen(QComboBox* list, std::vector<int> items) {
  connect(list, &QComboBox::currentIndexChanged, this, &TForm::ApplyRules);
  return [=] { return std::find(items.begin(), items.end(), list->currentIndex()) != items.end(); };
}

void TForm::EnableWhen(const Controls& controls, QAbstractButton* button, bool ticked) {
  AddRule(controls, false, Ticked(button, ticked));
}

void TForm::EnableWhen(const Controls& controls, QComboBox* list, std::vector<int> items) {
  AddRule(controls, false, Chosen(list, std::move(items)));
}

void TForm::ShowWhen(const Controls& controls, QAbstractButton* button, bool ticked) {
  AddRule(controls, true, Ticked(button, ticked));
}

void TForm::ShowWhen(const Controls& controls, QComboBox* list, std::vector<int> items) {
  AddRule(controls, true, Chosen(list, std::move(items)));
}

void TForm::EnableWhen(const Controls& controls, std::function<bool()> holds) {
  AddRule(controls, false, std::move(holds));
}

void TForm::ShowWhen(const Controls& controls, std::function<bool()> holds) {
  AddRule(controls, true, std::move(holds));
}

void TForm::ChooseWhenTyped(const Controls& numbers, QAbstractButton* button) {
  for (QWidget* number : numbers.all)
    new TypedChoice(qobject_cast<TZelkSpinEdit*>(number), button);  // It goes with the number.
}

void TForm::Exclusive(QCheckBox* one, QCheckBox* other) {
  auto* group = new QButtonGroup(this);
  group->addButton(one);
  group->addButton(other);
}

void TForm::InStep(QComboBox* list, QTabWidget* pages) {
  connect(list, &QComboBox::currentIndexChanged, pages, &QTabWidget::setCurrentIndex);
  connect(pages, &QTabWidget::currentChanged, list, [=, this](int page) {
    if (list->currentIndex() == page) return;
    list->setCurrentIndex(page);
    if (presets_) presets_->PassOver(list);  // Whoever turns a page may only look at it.
  });
}

void ForgetForms() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (qobject_cast<TForm*>(window)) window->deleteLater();
  }
}
