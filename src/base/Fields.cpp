#include "base/Fields.h"

#include <algorithm>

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
