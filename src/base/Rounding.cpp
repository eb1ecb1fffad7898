#include "base/Rounding.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

std::int64_t Saturate(double whole) {
  constexpr double kLimit = 9223372036854775808.0;  // 2^63
  if (std::isnan(whole)) return 0;
  if (whole >= kLimit) return std::numeric_limits<std::int64_t>::max();
  if (whole < -kLimit) return std::numeric_limits<std::int64_t>::min();
  return static_cast<std::int64_t>(whole);
}

}  // namespace

std::int64_t Round(double value) { return Saturate(std::nearbyint(value)); }

std::int64_t Trunc(double value, double slack) {
  return Saturate(std::trunc(value < 0 ? value - slack : value + slack));
}

std::int64_t TimesIn(double length, double step) {
  return Saturate(std::floor(std::max(length + kFitting, 0.0) / step));
}

std::int64_t PiecesOf(double length, double longest) {
  return Saturate(std::ceil(std::max(length - kFitting, 0.0) / longest));
}
