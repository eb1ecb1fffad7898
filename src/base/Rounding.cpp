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

double CutToDecimals(double measure, int decimals, double unit) {
  constexpr double kRoundingError = 1e-7;  // 290 mm are 0.29 m, not 0.28
  constexpr double kUntold = 0.001;        // mm
  const double steps = std::pow(10, decimals), grain = std::min(kUntold, unit / steps / 10);
  const double rounded = std::nearbyint(measure / grain) * grain;
  return static_cast<double>(Trunc(rounded / unit * steps, kRoundingError)) / steps;
}

std::int64_t TimesIn(double length, double step) {
  return Saturate(std::floor(std::max(length + kFitting, 0.0) / step));
}

std::int64_t PiecesOf(double length, double longest) {
  return Saturate(std::ceil(std::max(length - kFitting, 0.0) / longest));
}
