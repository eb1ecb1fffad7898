#include "base/Numbers.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "base/Utf8.h"

namespace {

char users_separator = '.';

// The zeros of other scripts. Their other digits follow them.
constexpr std::u32string_view kZeros =
    U"\u0660\u06F0\u07C0\u0966\u09E6\u0A66\u0AE6\u0B66\u0BE6\u0C66\u0CE6\u0D66\u0DE6\u0E50\u0ED0"
    U"\u0F20\u1040\u1090\u17E0\u1810\u1946\u19D0\u1A80\u1A90\u1B50\u1BB0\u1C40\u1C50\uA620\uA8D0"
    U"\uA900\uA9D0\uA9F0\uAA50\uABF0\uFF10";

char32_t OurSignFor(char32_t sign) {
  if (sign == U'\u2212' || sign == U'\uFF0D') return '-';
  if (sign == U'\uFF0E') return '.';  // of full width
  if (sign == U'\u060C') return ',';  // the Arabic comma
  // Arabic has a mark for decimals, and one for thousands.
  if (sign == U'\u066B') return users_separator == '.' ? '.' : ',';
  if (sign == U'\u066C') return users_separator == '.' ? ',' : '.';
  const auto isOf = [sign](char32_t zero) { return sign >= zero && sign < zero + 10; };
  const auto zero = std::ranges::find_if(kZeros, isOf);
  return zero == kZeros.end() ? sign : '0' + (sign - *zero);
}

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

std::string InOurDigits(std::string_view text) {
  if (std::ranges::all_of(text, [](unsigned char byte) { return byte < 0x80; }))
    return std::string(text);
  std::string ours;
  while (!text.empty()) {
    if (const auto sign = TakeCharacter(text)) {
      AppendUtf8(ours, OurSignFor(*sign));
    } else {
      ours += text.front();
      text.remove_prefix(1);
    }
  }
  return ours;
}

std::optional<double> ReadNumber(std::string_view given) {
  std::string text = InOurDigits(Trim(given));
  std::replace(text.begin(), text.end(), ',', '.');
  if (text.find_first_not_of("0123456789.-+eE") != std::string::npos) return std::nullopt;
  return Parse<double>(text);
}

std::optional<int> ReadInteger(std::string_view given) {
  const std::string text = InOurDigits(Trim(given));
  if (!text.starts_with("0x") && !text.starts_with("0X")) return Parse<int>(text);
  const auto bits = Parse<unsigned>(text.substr(2), 16);
  return bits ? std::optional(static_cast<int>(*bits)) : std::nullopt;
}

bool LooksGrouped(std::string_view given, char decimal) {
  constexpr std::size_t kGroup = 3;
  constexpr std::string_view kDigits = "0123456789";
  const std::string ours = InOurDigits(Trim(given));
  std::string_view text = ours;
  if (text.starts_with('-')) text.remove_prefix(1);
  const std::size_t mark = text.find_first_not_of(kDigits);
  if (mark == 0 || mark > kGroup || text.front() == '0') return false;
  if (text[mark] != (decimal == '.' ? ',' : '.')) return false;
  text.remove_prefix(mark + 1);
  return std::min(text.find_first_not_of(kDigits), text.size()) == kGroup;
}
