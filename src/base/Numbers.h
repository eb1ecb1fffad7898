// Numbers as text: "." for machines and scripts, the user's separator on screen and in settings.
#pragma once

#include <optional>
#include <string>
#include <string_view>

char DecimalSeparator();
void SetDecimalSeparator(char separator);  // ui/ takes it from the user's locale

// The shortest text with up to `digits` significant digits, no trailing zeros.
std::string GeneralText(double value, int digits = 15, char separator = DecimalSeparator());
std::string FixedText(double value, int decimals, char separator = DecimalSeparator());

// Digits, minus and decimal marks of other scripts, such as Persian ones, as "0" to "9", "-", "."
// and ",". All that reads numbers here does it first.
std::string InOurDigits(std::string_view text);

// Takes "," and "." as separator; refuses infinities, hexadecimal and anything left over.
std::optional<double> ReadNumber(std::string_view text);
std::optional<int> ReadInteger(std::string_view text);  // decimal, or hexadecimal after "0x"

// "1,000" or "1,000.5" where the point is the `decimal` separator, and the other way round: nobody
// can tell which number the user means.
bool LooksGrouped(std::string_view text, char decimal = DecimalSeparator());
inline constexpr std::string_view kNoThousands = "Type numbers without a thousands separator.";
