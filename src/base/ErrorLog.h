// The list of inner failures in the product folder, for those who help users.
#pragma once

#include <string_view>

void WriteErrorLog(std::string_view text);  // one line with date and time; never throws
