// Replacing in texts.
#pragma once

#include <string>
#include <string_view>

namespace variable {

// What has been put in is not searched again. An empty `old` is found nowhere.
inline std::string ReplaceAll(std::string_view text, std::string_view old, std::string_view with) {
  std::string result;
  for (std::size_t at; !old.empty() && (at = text.find(old)) != std::string_view::npos;) {
    result.append(text.substr(0, at)).append(with);
    text.remove_prefix(at + old.size());
  }
  return result.append(text);
}

}  // namespace variable
