#include "variable/Lines.h"

#include <algorithm>
#include <string>

#include "base/Translate.h"

namespace variable {

std::vector<std::string_view> LinesOf(std::string_view text) {
  std::vector<std::string_view> lines;
  while (!text.empty()) {
    const auto end = std::ranges::find_if(text, [](char c) { return c == '\r' || c == '\n'; });
    lines.emplace_back(text.begin(), end);
    text.remove_prefix(lines.back().size());
    if (!text.empty()) text.remove_prefix(text.starts_with("\r\n") ? 2 : 1);
  }
  return lines;
}

std::runtime_error FaultInLine(std::size_t index, std::string_view fault) {
  return std::runtime_error(TranslateText("Line") + " " + std::to_string(index + 1) + ": " +
                            std::string(fault));
}

void RequireText(std::string_view line, std::size_t index) {
  if (line.find('\0') == std::string_view::npos) return;
  throw FaultInLine(index, TranslateText("This is no text."));
}

}  // namespace variable
