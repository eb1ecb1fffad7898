#include "shell/ZelkAboutForm.h"

#include <QPainter>
#include <QSvgRenderer>

#include "base/IniFile.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "base/System.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "shell/Updates.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace fs = std::filesystem;

namespace {

struct Language {
  std::string name;
  fs::path file;
};

std::vector<Language> FindLanguages() {
  std::vector<Language> languages;
  for (const fs::path& file : FilesIn(ProductPath("C:/Zelk/Zelk/ini/Lang"))) {
    if (!SameName(file.extension().string(), ".ini")) continue;
    try {
      const auto name = IniFile::Read(file).Get("Language", "LanguageName");
      if (name && !name->empty()) languages.push_back({*name, file});
    } catch (const std::exception&) {
      // A language that can't be read is left out; the others can still be chosen.
    }
  }
  return languages;
}

void UseLanguage(const Language& language) {
  if (!fs::exists(language.file)) return;
  WriteFileSafely(ProductPath("C:/Zelk/Zelk/ini/Language.ini"), ReadWholeFile(language.file));
  ShowMessage(MessageKind::kInformation,
              TranslateText("User interface language is set to:") + "  " + language.name);
  ReloadLanguageFile();
}

// The items of a list stand for numbers; the first is the default, also for a number that none has.
using Numbers = std::vector<int>;
const Numbers kScales = {100, 125, 150, 200};
const Numbers kPlaces = {0, 1, 2};
const Numbers kFunctionsSets = {7, 6};

int IndexOf(const Numbers& numbers, int number) {
  const auto found = std::find(numbers.begin(), numbers.end(), number);
  return found == numbers.end() ? 0 : static_cast<int>(found - numbers.begin());
}

class Banner : public QWidget {
 public:
  Banner() { setMinimumSize(Scaled(400), Scaled(88)); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), QColor(38, 43, 49));
    QSvgRenderer(QString(":/tools/banner")).render(&painter, {{}, minimumSize()});
    painter.setPen(Qt::gray);
    painter.drawText(rect().adjusted(Scaled(26), 0, 0, -Scaled(3)), Qt::AlignBottom,
                     FromUtf8(PluginVersion));
  }
};

void CheckAsAsked() {
  const auto keys = QGuiApplication::keyboardModifiers();
  const bool anyway = keys.testFlags(Qt::ControlModifier | Qt::ShiftModifier);
  CheckForUpdates(anyway ? UpdateCheck::kOfferAnyway : UpdateCheck::kByUser);
}

class TZelkAboutFm : public TForm {
 public:
  TZelkAboutFm();
  void Keep() const;

 private:
  void AddContacts();

  std::vector<Language> languages_ = FindLanguages();
  QComboBox *FormScaleFactorCB, *FormSizeAndPositionCB, *LanguageNamesCB, *FunctionsSetCB;
};

TZelkAboutFm::TZelkAboutFm() : TForm("About", {.saveOn = SaveOn::kNever}) {
  Add("Image1", {}, new Banner);
  auto common = Group("Common plugin settings", "GroupBox1");
  const auto stored = [](const Numbers& numbers, const char* section, const char* key) {
    return IndexOf(numbers, ReadSetting(CommonSettings, section, key, numbers[0]));
  };
  FormScaleFactorCB =
      common.Choice("FormScaleFactorCB", "Form scale", {"100%", "125%", "150%", "200%"},
                    stored(kScales, "Position", "FormScaleFactor"));
  FormSizeAndPositionCB = common.Choice("FormSizeAndPositionCB", "Remember form size and position",
                                        {"no", "position only", "size and position"},
                                        stored(kPlaces, "Position", "FormSizeAndPosition"));
  LanguageNamesCB = common.Choice("LanguageNamesCB", "User interface language", {"Select to set."});
  for (const Language& language : languages_) LanguageNamesCB->addItem(FromUtf8(language.name));
  FunctionsSetCB = common.Choice("FunctionsSetCB", "Functions set", {"Zelk7", "Zelk6"},
                                 stored(kFunctionsSets, "Main", "FunctionsSet"));
  AddContacts();
  if (HasPublisher()) {
    constexpr auto kLeft = QDialogButtonBox::ResetRole;
    On(AddButton({"UpdatesButton", "Check for updates", kLeft}), CheckAsAsked);
  }
  Buttons(OK.Named("Button1"));
}

// The maker's addresses, as far as the settings name them.
void TZelkAboutFm::AddContacts() {
  const auto setting = [](const char* key) {
    return IniReadString(SettingsFile("TZelkAboutFm/config.ini"), "Contact", key, "");
  };
  Rows row = Row();
  const auto add = [&](const char* name, const std::string& text, const std::string& address) {
    if (text.empty()) return;
    QPushButton* link = row.Button(name, text, [address] { System().openLink(address); });
    link->setFlat(true);
    link->setCursor(Qt::PointingHandCursor);
    QFont font = link->font();
    font.setUnderline(true);
    link->setFont(font);
    QPalette colors = link->palette();
    colors.setColor(QPalette::ButtonText, colors.color(QPalette::Link));
    link->setPalette(colors);
  };
  const bool translated = TranslateText("Nesting") != "Nesting";
  add("Label4", setting("Mail"), "mailto:" + setting("Mail"));
  add("Label5", setting("Site"), setting(translated ? "Site" : "EnglishSite"));
}

void TZelkAboutFm::Keep() const {
  const auto chosen = [](const Numbers& numbers, const QComboBox* list) {
    return numbers[static_cast<std::size_t>(list->currentIndex())];
  };
  SetScaleFactor(chosen(kScales, FormScaleFactorCB));
  IniWriteInteger(CommonSettings, "Position", "FormSizeAndPosition",
                  chosen(kPlaces, FormSizeAndPositionCB));
  IniWriteInteger(CommonSettings, "Main", "FunctionsSet", chosen(kFunctionsSets, FunctionsSetCB));
  if (const int language = LanguageNamesCB->currentIndex(); language > 0)
    UseLanguage(languages_[static_cast<std::size_t>(language - 1)]);
}

}  // namespace

void ShowCommonSettings(int) {
  TZelkAboutFm form;
  form.Run();
  form.Keep();  // whichever way it was closed
}
