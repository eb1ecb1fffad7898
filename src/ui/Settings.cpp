#include "ui/Settings.h"

#include <QAbstractItemView>
#include <QPlainTextEdit>
#include <QScreen>

#include "base/IniFile.h"
#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/Rounding.h"
#include "base/TypeName.h"
#include "ui/ColorField.h"
#include "ui/NumberEdit.h"
#include "ui/Text.h"

namespace {

constexpr const char* kStored = "stored";
constexpr const char* kNoItem = "noItem";
constexpr const char* kByHand = "byHand";
constexpr const char* kReplaced = "replaced";

std::string FileOf(const QWidget& window, std::string_view name) {
  return SettingsFile(TypeName(typeid(window)) + "/" + std::string(name));
}

// Read once for each product folder: painting asks for it all the time.
int& ScaleFactor() {
  static std::filesystem::path home;
  static int factor = 100;
  if (home != ProductPath("C:/Zelk")) {
    home = ProductPath("C:/Zelk");
    factor = std::clamp(ReadSetting(CommonSettings, "Position", "FormScaleFactor", 100), 100, 200);
  }
  return factor;
}

void Save(const QWidget* control, const std::string& key, IniFile& file, std::string_view section) {
  const auto set = [&](std::string_view value) { file.Set(section, key, value); };
  if (const auto* number = qobject_cast<const TZelkSpinEdit*>(control)) {
    set(GeneralText(number->Value()));
  } else if (const auto* text = qobject_cast<const QLineEdit*>(control)) {
    set(text->text().toStdString());
  } else if (const auto* list = qobject_cast<const QComboBox*>(control)) {
    set(std::to_string(list->currentIndex()));
  } else if (const auto* color = qobject_cast<const ColorField*>(control)) {
    set(std::to_string(color->Value()));
  } else if (const auto* button = qobject_cast<const QAbstractButton*>(control)) {
    if (button->isCheckable()) set(button->isChecked() ? "1" : "0");
  }
}

void Load(QWidget* control, const std::string& value) {
  if (auto* number = qobject_cast<TZelkSpinEdit*>(control)) {
    number->SetValue(ReadNumber(value).value_or(number->Value()));
  } else if (auto* text = qobject_cast<QLineEdit*>(control)) {
    text->setText(FromUtf8(value));
  } else if (auto* list = qobject_cast<QComboBox*>(control)) {
    int index = ReadInteger(value).value_or(list->currentIndex());
    if (index < 0) index = list->property(kNoItem).toInt();
    list->setCurrentIndex(std::min(index, list->count() - 1));
  } else if (auto* color = qobject_cast<ColorField*>(control)) {
    color->SetValue(ReadInteger(value).value_or(color->Value()));
  } else if (auto* button = qobject_cast<QAbstractButton*>(control)) {
    if (button->isCheckable()) button->setChecked(ReadInteger(value).value_or(button->isChecked()));
  }
}

// The typed state is kept, since an older version may have stored another one beside it.
void SaveLoadByHand(QAbstractButton* button, int action, const std::string& key, IniFile& file,
                    std::string_view section) {
  const bool ticked = button->isChecked();
  const std::string typed = ticked ? "1" : "0";
  if (!(action & kSave))
    return SetTickedByHand(button, ticked != (file.Get(section, key) == typed));
  file.Erase(section, key);
  if (ticked != TickedByHand(button)) file.Set(section, key, typed);
}

void SaveLoadReplaced(QComboBox* list, int action, const std::string& key, IniFile& file,
                      std::string_view section) {
  if (!(action & kSave)) {
    const auto item = ReadInteger(file.Get(section, key).value_or(""));
    const bool isThere = item && *item >= 0 && *item < list->count();
    return SetReplacedItem(list, isThere ? item : std::nullopt);
  }
  file.Erase(section, key);
  if (const auto item = ReplacedItem(list)) file.Set(section, key, std::to_string(*item));
}

// The control itself comes last.
std::vector<QWidget*> StoredControls(QWidget& control, int action = 0) {
  std::vector<QWidget*> controls = NamedControls(control);
  std::erase_if(controls, [&](const QWidget* candidate) {
    return candidate->property(kStored) == false ||
           ((action & kSkipLists) && qobject_cast<const QComboBox*>(candidate));
  });
  if (!control.objectName().isEmpty()) controls.push_back(&control);
  return controls;
}

}  // namespace

std::string SettingsFile(std::string_view name) { return "C:/Zelk/Zelk/ini/" + std::string(name); }

int ReadSetting(std::string_view file, std::string_view section, std::string_view key,
                int otherwise) {
  try {
    return IniReadInteger(file, section, key, otherwise);
  } catch (const std::exception&) {
    return otherwise;
  }
}

std::string SettingsFileOf(const QWidget& window) { return FileOf(window, "config.ini"); }

std::vector<QWidget*> NamedControls(const QWidget& root) {
  std::vector<QWidget*> controls;
  for (QWidget* widget : root.findChildren<QWidget*>()) {
    const QString name = widget->objectName();
    if (!name.isEmpty() && !name.startsWith("qt_")) controls.push_back(widget);
  }
  return controls;
}

bool TakesInput(const QWidget* control) {
  return qobject_cast<const QAbstractButton*>(control) || qobject_cast<const QComboBox*>(control) ||
         qobject_cast<const QAbstractSpinBox*>(control) ||
         qobject_cast<const QLineEdit*>(control) ||
         qobject_cast<const QAbstractItemView*>(control) ||
         qobject_cast<const QPlainTextEdit*>(control) ||
         qobject_cast<const QAbstractSlider*>(control);
}

void SaveLoadFormSettings(QWidget& control, int action, std::string_view file,
                          std::string_view section) {
  try {
    IniFile ini = IniFile::Read(ProductPath(file.empty() ? SettingsFileOf(control) : file));
    if (section.empty()) section = "Form";
    for (QWidget* one : StoredControls(control, action)) {
      const std::string key = one->objectName().toStdString();
      if (action & kSave)
        Save(one, key, ini, section);
      else if (const auto value = ini.Get(section, key))
        Load(one, *value);
      if (one->property(kByHand).isValid())
        SaveLoadByHand(qobject_cast<QAbstractButton*>(one), action, key + "Typed", ini, section);
      if (auto* list = qobject_cast<QComboBox*>(one))
        SaveLoadReplaced(list, action, key + "Replaced", ini, section);
    }
    if (action & kSave) ini.Write();
  } catch (const std::exception&) {
    // The values on the screen stay as they are.
  }
}

SettingsValues ValuesToStore(QWidget& control) {
  IniFile unwritten;
  for (const QWidget* one : StoredControls(control))
    Save(one, one->objectName().toStdString(), unwritten, "Form");
  return unwritten.Entries("Form");
}

void SetStored(QWidget* control, bool stored) { control->setProperty(kStored, stored); }

bool TickedByHand(const QAbstractButton* button) {
  const QVariant byHand = button->property(kByHand);
  return byHand.isValid() ? byHand.toBool() : button->isChecked();
}

void SetTickedByHand(QAbstractButton* button, bool ticked) { button->setProperty(kByHand, ticked); }

std::optional<int> ReplacedItem(const QWidget* list) {
  const QVariant item = list->property(kReplaced);
  return item.isValid() ? std::optional(item.toInt()) : std::nullopt;
}

void SetReplacedItem(QWidget* list, std::optional<int> item) {
  list->setProperty(kReplaced, item ? QVariant(*item) : QVariant());
}

void SetNoItem(QWidget* list, int item) { list->setProperty(kNoItem, item); }

void RestoreFormPosition(QWidget& form, bool positionOnly) {
  const int mode = ReadSetting(CommonSettings, "Position", "FormSizeAndPosition", 0);
  if (mode != 1 && mode != 2) return;
  try {
    const IniFile file = IniFile::Read(ProductPath(FileOf(form, "FormPosition.ini")));
    const auto read = [&](const char* section, const char* key) {
      return ReadInteger(file.Get(section, key).value_or(""));
    };
    const auto left = read("Position", "Left"), top = read("Position", "Top");
    // The screen it stood on may be gone.
    const QScreen* screen = left && top ? QGuiApplication::screenAt({*left, *top}) : nullptr;
    const QRect room = (screen ? screen : form.screen())->availableGeometry();
    if (mode == 2 && !positionOnly) {
      const QSize stored(Scaled(std::clamp(read("Size", "Width").value_or(0), 0, room.width())),
                         Scaled(std::clamp(read("Size", "Height").value_or(0), 0, room.height())));
      form.resize(stored.expandedTo(form.size()).boundedTo(room.size()));
    }
    if (!left || !top) return;
    PlaceForm(
        form,
        {std::clamp(*left, room.left(), std::max(room.left(), room.right() + 1 - form.width())),
         std::clamp(*top, room.top(), std::max(room.top(), room.bottom() + 1 - form.height()))});
  } catch (const std::exception&) {
    // Without a stored place the window opens in the middle.
  }
}

void SaveFormPosition(const QWidget& form) {
  try {
    IniFile file = IniFile::Read(ProductPath(FileOf(form, "FormPosition.ini")));
    const auto set = [&](const char* section, const char* key, int value) {
      file.Set(section, key, std::to_string(value));
    };
    set("Size", "Width", form.width() * 100 / GetScaleFactor());
    set("Size", "Height", form.height() * 100 / GetScaleFactor());
    set("Position", "Left", PlaceOf(form).x());
    set("Position", "Top", PlaceOf(form).y());
    file.Write();
  } catch (const std::exception&) {
    // Then the window opens where it stood before.
  }
}

QPoint PlaceOf(const QWidget& form) { return form.geometry().topLeft(); }
void PlaceForm(QWidget& form, QPoint place) { form.setGeometry({place, form.size()}); }

int GetScaleFactor() { return ScaleFactor(); }

void SetScaleFactor(int percent) {
  ScaleFactor() = percent;
  IniWriteInteger(CommonSettings, "Position", "FormScaleFactor", percent);
}

int Scaled(int pixels) { return static_cast<int>(Round(pixels * GetScaleFactor() / 100.0)); }

int ForLetters(int pixels, const QWidget& widget) {
  constexpr int kUsualHeight = 18;  // of a line, at most
  return std::max(Scaled(pixels), pixels * widget.fontMetrics().lineSpacing() / kUsualHeight);
}
