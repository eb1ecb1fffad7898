#include "drawing/files/svg/Decimal.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int kPlaces = 18;  // behind the point; other programs, too, may read them as an integer
constexpr std::int64_t kOne = 1'000'000'000'000'000'000;

// What people type has at most six decimals. The quotient of two whole numbers is rounded only
// once, so it is the same double that the digits give.
constexpr std::int64_t kMillion = 1'000'000, kMillionth = kOne / kMillion;
constexpr std::int64_t kMostMillions = 1'000'000'000;

}  // namespace

Decimal::Decimal(double value) : Decimal(0, 0) {
  const double millionths = std::round(value * kMillion);
  if (std::abs(value) < kMostMillions && millionths / kMillion == value) {
    const auto count = static_cast<std::int64_t>(millionths);
    whole_ = count / kMillion;
    part_ = count % kMillion * kMillionth;
    return;
  }
  char digits[400];
  const char* end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr;
  std::string_view text(digits, end);
  if (const std::optional<Decimal> number = Take(text)) *this = *number;
}

std::optional<Decimal> Decimal::Take(std::string_view& text) {
  const char *next = text.data(), *end = next + text.size();
  const bool isNegative = next != end && *next == '-';
  if (isNegative) ++next;
  const char* const first = next;
  std::int64_t whole = 0, part = 0;
  for (; next != end && IsDigit(*next); ++next) {
    if (next - first == kPlaces - 1) return {};
    whole = 10 * whole + (*next - '0');
  }
  if (next == first) return {};
  if (next != end && *next == '.') {
    int places = kPlaces;
    for (++next; next != end && IsDigit(*next); ++next) {
      if (places > 0) part = 10 * part + (*next - '0');
      --places;
    }
    for (; places > 0; --places) part *= 10;
  }
  if (next != end && (*next == 'e' || *next == 'E')) return {};
  text.remove_prefix(static_cast<std::size_t>(next - text.data()));
  return isNegative ? Decimal(-whole, -part) : Decimal(whole, part);
}

Decimal operator+(Decimal a, Decimal b) {
  Decimal sum(a.whole_ + b.whole_ + (a.part_ + b.part_) / kOne, (a.part_ + b.part_) % kOne);
  if (sum.whole_ > 0 && sum.part_ < 0) return {sum.whole_ - 1, sum.part_ + kOne};
  if (sum.whole_ < 0 && sum.part_ > 0) return {sum.whole_ + 1, sum.part_ - kOne};
  return sum;
}

char* Decimal::Write(char* digits) const {
  if (whole_ < 0 || part_ < 0) *digits++ = '-';
  digits = std::to_chars(digits, digits + kPlaces, std::abs(whole_)).ptr;
  if (part_ == 0) return digits;
  // The one in front keeps the zeros, and gives its place to the point.
  const std::int64_t part =
      part_ % kMillionth == 0 ? kMillion + std::abs(part_ / kMillionth) : kOne + std::abs(part_);
  char* const end = std::to_chars(digits, digits + kPlaces + 1, part).ptr;
  *digits = '.';
  return std::find_if(std::reverse_iterator(end), std::reverse_iterator(digits),
                      [](char c) { return c != '0'; })
      .base();
}

double Decimal::Value() const {
  if (part_ % kMillionth == 0 && std::abs(whole_) < kMostMillions)
    return static_cast<double>(whole_ * kMillion + part_ / kMillionth) / kMillion;
  char digits[2 * kPlaces + 2];
  double value = 0;
  std::from_chars(digits, Write(digits), value);
  return value;
}

void Decimal::AppendTo(std::string& text) const {
  char digits[2 * kPlaces + 2];
  text.append(digits, Write(digits));
}
