// Lists that users type or paste from a spreadsheet, such as "100 200 2 255 Front door".
#pragma once

#include <string>
#include <string_view>
#include <vector>

// Tabs part the fields of a line. One without any was typed with blanks, which part at most so many
// fields: the last one may hold some.
std::vector<std::string> FieldsOf(std::string_view line, std::size_t most);

// Refuses "1,200": nobody can tell whether 1200 or 1.2 is meant. In a list with "12,5" the comma
// parts the decimals, so that "12,125" is plain there.
void RefuseGrouped(const std::vector<std::string>& numbers);
[[noreturn]] void RefuseNumber(std::string_view number);  // names it
