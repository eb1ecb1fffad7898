#include "base/Fields.h"

#include <algorithm>
#include <stdexcept>

#include "base/Numbers.h"
#include "base/Translate.h"
#include "base/Utf8.h"

std::vector<std::string> FieldsOf(std::string_view line, std::size_t most) {
  if (line.find('\t') != std::string_view::npos) return SplitText(line, '\t');
  std::vector<std::string> fields;
  std::string_view rest = Trim(line);
  while (fields.size() + 1 < most && !rest.empty()) {
    const std::size_t end = std::min(rest.find(' '), rest.size());
    fields.emplace_back(rest.substr(0, end));
    rest = Trim(rest.substr(end));
  }
  fields.emplace_back(rest);
  return fields;
}

void RefuseGrouped(const std::vector<std::string>& numbers) {
  const auto partsDecimals = [&](char mark, char other) {
    return std::ranges::any_of(numbers, [&](const std::string& number) {
      return number.find(mark) != number.npos && !LooksGrouped(number, other);
    });
  };
  const char own = DecimalSeparator(), other = own == '.' ? ',' : '.';
  const char decimal = !partsDecimals(own, other) && partsDecimals(other, own) ? other : own;
  for (const std::string& number : numbers) {
    if (LooksGrouped(number, decimal)) RefuseNumber(number);
  }
}

void RefuseNumber(std::string_view number) {
  throw std::runtime_error(
      TranslateText("Type") + " \"" + std::string(Trim(number)) + "\" " +
      TranslateText("as a plain number, without a thousands separator or a unit."));
}
