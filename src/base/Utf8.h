// Text as characters instead of bytes.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Takes the next character off the front; none when the bytes there are no valid UTF-8.
std::optional<char32_t> TakeCharacter(std::string_view& text);
void AppendUtf8(std::string& text, char32_t character);

// Without the blanks and control characters at both ends.
std::string_view Trim(std::string_view text);

// What stands between the separators: one part more than there are of them.
std::vector<std::string> SplitText(std::string_view text, char separator);

// Names of sections, keys, files, units: the same in any letter case, of any language.
bool SameName(std::string_view a, std::string_view b);
std::string FoldCase(std::string_view text);  // equal for equal names; also orders them
