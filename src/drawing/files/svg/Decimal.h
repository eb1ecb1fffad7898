// Lengths as files write them. Sums of decimals are exact where those of doubles are rounded:
// 297 - 12.3 is 284.7, but 297 - 284.7 comes to 12.300000000000011.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

inline bool IsDigit(char c) { return c >= '0' && c <= '9'; }

class Decimal {
 public:
  explicit Decimal(double value);  // 0 where it has more than 17 digits before the point

  // Takes a number off the front of the text. Returns nothing, and leaves the text as it is, where
  // the number begins with a point, has an exponent or is too large.
  static std::optional<Decimal> Take(std::string_view& text);

  friend Decimal operator+(Decimal a, Decimal b);
  friend Decimal operator-(Decimal a, Decimal b) { return a + Decimal(-b.whole_, -b.part_); }

  bool IsZero() const { return whole_ == 0 && part_ == 0; }
  double Value() const;
  void AppendTo(std::string& text) const;

 private:
  Decimal(std::int64_t whole, std::int64_t part) : whole_(whole), part_(part) {}
  char* Write(char* digits) const;

  std::int64_t whole_, part_;  // in units of 1 and 1e-18; neither has the other's opposite sign
};
