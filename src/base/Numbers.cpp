#include "base/Numbers.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "base/Utf8.h"

namespace {

char users_separator = '.';

// The whole text as a number, or nothing.
template <class Number, class... Form>
std::optional<Number> Parse(const std::string& text, Form... form) {
  Number number{};
  const char* end = text.data() + text.size();
  const auto result = std::from_chars(text.data(), end, number, form...);
  return result.ec == std::errc() && result.ptr == end ? std::optional(number) : std::nullopt;
}

}  // namespace

char DecimalSeparator() { return users_separator; }
void SetDecimalSeparator(char separator) { users_separator = separator; }

std::string GeneralText(double value, int digits, char separator) {
  if (value == 0 || !std::isfinite(value)) return value == 0 ? "0" : "";
  std::array<char, 64> buffer;
  const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), std::abs(value),
                                 std::chars_format::scientific, std::clamp(digits, 1, 17) - 1);
  const std::string_view scientific(buffer.data(), end.ptr);
  const std::size_t mark = scientific.find('e');
  std::string text(scientific.substr(0, mark));
  std::erase(text, '.');
  text.erase(text.find_last_not_of('0') + 1);
  const int exponent = std::stoi(std::string(scientific.substr(mark + 1)));
  const int count = static_cast<int>(text.size());

  const bool plain = exponent >= -5 && exponent < digits;
  if (plain && exponent < 0) text.insert(0, static_cast<std::size_t>(-exponent), '0');
  if (plain && exponent >= count) text.append(static_cast<std::size_t>(exponent + 1 - count), '0');
  const std::size_t whole = plain && exponent > 0 ? static_cast<std::size_t>(exponent) + 1 : 1;
  if (text.size() > whole) text.insert(whole, 1, separator);
  if (!plain) text += "E" + std::to_string(exponent);
  return value < 0 ? "-" + text : text;
}

std::string FixedText(double value, int decimals, char separator) {
  if (!std::isfinite(value)) return "";
  // 1.005 lies a hair below itself as a double, yet the user expects 1.01.
  constexpr double kAHairMore = 1 + 1e-15;
  std::array<char, 512> buffer;
  const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value * kAHairMore,
                                 std::chars_format::fixed, std::clamp(decimals, 0, 100));
  std::string text(buffer.data(), end.ptr);
  if (text.front() == '-' && text.find_first_of("123456789") == std::string::npos) text.erase(0, 1);
  std::replace(text.begin(), text.end(), '.', separator);
  return text;
}

std::optional<double> ReadNumber(std::string_view given) {
  std::string text(Trim(given));
  std::replace(text.begin(), text.end(), ',', '.');
  if (text.find_first_not_of("0123456789.-+eE") != std::string::npos) return std::nullopt;
  return Parse<double>(text);
}

std::optional<int> ReadInteger(std::string_view given) {
  const std::string text(Trim(given));
  if (!text.starts_with("0x") && !text.starts_with("0X")) return Parse<int>(text);
  const auto bits = Parse<unsigned>(text.substr(2), 16);
  return bits ? std::optional(static_cast<int>(*bits)) : std::nullopt;
}

bool LooksGrouped(std::string_view given, char decimal) {
  constexpr std::size_t kGroup = 3;
  constexpr std::string_view kDigits = "0123456789";
  std::string_view text = Trim(given);
  if (text.starts_with('-')) text.remove_prefix(1);
  const std::size_t mark = text.find_first_not_of(kDigits);
  if (mark == 0 || mark > kGroup || text.front() == '0') return false;
  if (text[mark] != (decimal == '.' ? ',' : '.')) return false;
  text.remove_prefix(mark + 1);
  return std::min(text.find_first_not_of(kDigits), text.size()) == kGroup;
}
