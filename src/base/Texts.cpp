#include "base/Texts.h"

#include "base/Translate.h"

std::string TranslateLines(std::initializer_list<std::string_view> english) {
  std::string text;
  for (const std::string_view line : english) {
    if (!text.empty()) text += '\r';
    text += TranslateText(line);
  }
  return text;
}
