// Tables and scripts are read line by line, and a fault in them is told with its line.
#pragma once

#include <stdexcept>
#include <string_view>
#include <vector>

namespace variable {

// Lines end with CR LF, LF or CR. A break at the very end makes no further line.
std::vector<std::string_view> LinesOf(std::string_view text);

// `index` counts from 0; the user reads it from 1. The fault is shown as it stands.
std::runtime_error FaultInLine(std::size_t index, std::string_view fault);

// It throws for a line with a NUL byte, as pictures and spreadsheets have them.
void RequireText(std::string_view line, std::size_t index);

}  // namespace variable
