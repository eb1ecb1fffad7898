#include "drawing/files/svg/XmlEntities.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "base/HostError.h"

namespace {

// `rest` follows an ampersand. A character given by its number only matters if it is '&' or '%',
// which then begins a reference in its turn.
bool IsReference(std::string_view rest) {
  for (const std::string_view known : {"lt;", "gt;", "amp;", "quot;", "apos;"}) {
    if (rest.starts_with(known)) return false;
  }
  if (!rest.starts_with('#')) return true;
  const bool isHex = rest.starts_with("#x");
  int character = 0;
  std::from_chars(rest.data() + (isHex ? 2 : 1), rest.data() + rest.size(), character,
                  isHex ? 16 : 10);
  return character == '&' || character == '%';
}

int ReferencesIn(std::string_view value) {
  int count = 0;
  for (std::size_t i = 0; i + 1 < value.size(); ++i) {
    const bool isPercentage = std::string_view(" ,;)").find(value[i + 1]) != value.npos;
    count +=
        (value[i] == '%' && !isPercentage) || (value[i] == '&' && IsReference(value.substr(i + 1)));
  }
  return count;
}

}  // namespace

// This looks at the bytes, since some entities are expanded before the reader reports any of them.
void RequireFewNestedEntities(std::string_view document) {
  constexpr int kMostReferences = 16;  // these multiply to a few hundred at most
  std::string narrow;
  if (document.find('\0') != document.npos) {  // in UTF-16 and UTF-32, ASCII is padded with zeros
    std::ranges::remove_copy(document, std::back_inserter(narrow), '\0');
    document = narrow;
  }
  int references = 0;
  for (std::size_t at = 0; (at = document.find("<!ENTITY", at)) != document.npos;) {
    at = document.find_first_of("'\"", at);
    if (at == document.npos) return;
    references +=
        ReferencesIn(document.substr(at + 1, document.find(document[at], at + 1) - at - 1));
    if (references > kMostReferences) {
      throw HostError("The file repeats its entities too often to be opened.");
    }
  }
}
