// The value of an expression of numbers, + - * / mod ^ and parentheses. All operators associate to
// the left. Blanks are dropped, so `mod` needs parentheses beside it, and a word counts as 0.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace variable {

class ECalc : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

inline constexpr std::string_view kOperatorCharacters = "()*+-/^";

// Whatever is wrong with the expression is thrown as ECalc.
class TCalculator {
 public:
  explicit TCalculator(std::string_view expression);

  // These replace the first token of that name, in any letter case.
  void SetVariable(std::string_view name, double value);
  bool TrySetVariable(std::string_view name, double value);

  bool HasWord() const;  // not only numbers and operators
  double Calculate() const;

 private:
  std::vector<std::string> FTokens;  // in lower case
};

}  // namespace variable
