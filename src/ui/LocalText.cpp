#include "ui/LocalText.h"

#include <QStringDecoder>
#include <algorithm>

#include "base/TextFile.h"
#include "ui/Text.h"

namespace {

struct CodePage {
  const char* name;
  QLocale::Script script;
  std::string_view languages = {};  // all of that script, when empty
  QStringView letters = {};         // of these languages; code page 1252 has others in their place
};

constexpr CodePage kCodePages[] = {{"windows-1251", QLocale::CyrillicScript},
                                   {"windows-1253", QLocale::GreekScript},
                                   {"windows-1255", QLocale::HebrewScript},
                                   {"windows-1256", QLocale::ArabicScript},
                                   {"windows-874", QLocale::ThaiScript},
                                   {"Shift_JIS", QLocale::JapaneseScript},
                                   {"windows-949", QLocale::KoreanScript},
                                   {"GBK", QLocale::SimplifiedChineseScript},
                                   {"Big5", QLocale::TraditionalChineseScript},
                                   {"windows-1250", QLocale::LatinScript, "pl", u"ąćęłńśźż"},
                                   {"windows-1250", QLocale::LatinScript, "cs", u"čďěňřťů"},
                                   {"windows-1250", QLocale::LatinScript, "sk", u"čďĺľňŕť"},
                                   {"windows-1250", QLocale::LatinScript, "hu", u"őű"},
                                   {"windows-1250", QLocale::LatinScript, "ro", u"ăşţ"},
                                   {"windows-1250", QLocale::LatinScript, "bs hr sl sr", u"ćčđ"},
                                   {"windows-1254", QLocale::LatinScript, "az tr", u"ğışİ"},
                                   {"windows-1257", QLocale::LatinScript, "et", u"šž"},
                                   {"windows-1257", QLocale::LatinScript, "lt", u"ąčęėįšųūž"},
                                   {"windows-1257", QLocale::LatinScript, "lv", u"āčēģīķļņšūž"}};

const CodePage* CodePageOf(const QLocale& locale) {
  const std::string language = locale.name().section('_', 0, 0).toStdString();
  const auto* found = std::ranges::find_if(kCodePages, [&](const CodePage& page) {
    return page.script == locale.script() &&
           (page.languages.empty() || page.languages.find(language) != page.languages.npos);
  });
  return found == std::end(kCodePages) ? nullptr : found;
}

bool IsLatin(QChar letter) { return letter.isLetter() && letter.script() == QChar::Script_Latin; }

// Before a vowel, Polish writes an i in place of these accents: the ń of "Muńoz" is a Spanish ñ.
bool IsNoPolish(QChar letter, QChar next) {
  return QStringView(u"ćńśź").contains(letter.toLower()) &&
         QStringView(u"aeiouyáéíóú").contains(next.toLower());
}

// In a script of its own, a letter beside a Latin one is wrong, as in "Mьller".
bool IsRight(const QString& text, qsizetype place, const CodePage& page) {
  const QChar letter = text[place], next = place + 1 < text.size() ? text[place + 1] : QChar();
  if (page.letters.empty())
    return !IsLatin(letter) && !IsLatin(next) && !(place > 0 && IsLatin(text[place - 1]));
  return (page.letters.contains(letter) || page.letters.contains(letter.toLower())) &&
         !(page.languages == "pl" && IsNoPolish(letter, next));
}

// Of the letters that the code pages read in two ways, more must be right than wrong.
bool IsText(const QString& text, const QString& western, const CodePage& page) {
  int right = 0, wrong = 0;
  for (qsizetype i = 0; i < text.size(); ++i) {
    const bool same = text[i].unicode() < 128 || (i < western.size() && text[i] == western[i]);
    if (!same && text[i].isLetter()) ++(IsRight(text, i, page) ? right : wrong);
  }
  return right > wrong;
}

}  // namespace

std::optional<std::string> DecodeLocalText(std::string_view bytes, const QLocale& locale) {
  const CodePage* page = CodePageOf(locale);
  if (!page) return {};
  QStringDecoder decoder(page->name);
  if (!decoder.isValid()) return {};
  const QString text = decoder(QByteArrayView(bytes.data(), static_cast<qsizetype>(bytes.size())));
  if (decoder.hasError() || !IsText(text, FromUtf8(DecodeText(bytes).text), *page)) return {};
  return text.toStdString();
}
