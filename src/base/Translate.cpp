#include "base/Translate.h"

#include <map>
#include <optional>

#include "base/IniFile.h"
#include "base/Paths.h"
#include "base/Utf8.h"

namespace {

constexpr std::string_view kFile = "C:/Zelk/Zelk/ini/Language.ini";
constexpr std::string_view kSection = "Language";

struct Language {
  std::filesystem::path home;  // the product folder that it was read for
  IniFile file;
  std::map<std::string, std::string> texts;  // by the English text in one letter case
};

Language ReadLanguage() {
  Language language{ProductPath("C:/Zelk"), {}, {}};
  try {
    language.file = IniFile::Read(ProductPath(kFile));
  } catch (const std::exception&) {
    return language;  // everything stays English
  }
  for (const auto& [english, text] : language.file.Entries(kSection))
    language.texts.emplace(FoldCase(english), text);
  return language;
}

std::optional<Language> language;
bool collect = false;

Language& CurrentLanguage() {
  if (!language || language->home != ProductPath("C:/Zelk")) language = ReadLanguage();
  return *language;
}

void Collect(const std::string& text) {
  if (text.find_first_of("=\r\n") != std::string::npos || text[0] == ';' || text[0] == '[') return;
  CurrentLanguage().texts.emplace(FoldCase(text), text);
  CurrentLanguage().file.Set(kSection, text, text);
  FlushLanguageFile();
}

}  // namespace

std::string TranslateText(std::string_view english) {
  const std::string text(Trim(english));
  if (text.empty()) return text;
  const auto& texts = CurrentLanguage().texts;
  const auto found = texts.find(FoldCase(text));
  if (found != texts.end()) return found->second;
  if (collect) Collect(text);
  return text;
}

void ReloadLanguageFile() { language.reset(); }

void FlushLanguageFile() {
  try {
    CurrentLanguage().file.Write();
  } catch (const std::exception&) {
    // The texts are shown all the same, and writing is tried again with the next new one.
  }
}

void SetCollectMode(bool on) { collect = on; }
