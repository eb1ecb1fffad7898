#include "variable/scripts/Calculator.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <utility>

#include "base/Numbers.h"
#include "base/Utf8.h"

namespace variable {

namespace {

constexpr const char* kInvalid = "Invalid expression";
constexpr const char* kUnmatched = "Closing parenthesis not found";
constexpr const char* kByZero = "Division by zero";
constexpr const char* kOutOfRange = "The result is out of range";

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// The sign in 1e-3 belongs to the number.
bool SignsExponent(std::string_view token, std::string_view rest) {
  return rest.size() > 1 && (rest[0] == '-' || rest[0] == '+') && IsDigit(rest[1]) &&
         (token.ends_with('e') || token.ends_with('E')) &&
         ReadNumber(token.substr(0, token.size() - 1));
}

int PriorityOf(std::string_view token) {  // 0: it is no operator
  if (token == "+" || token == "-") return 1;
  if (token == "*" || token == "/" || token == "mod") return 2;
  return token == "^" ? 3 : 0;
}

double Remainder(double left, double right) {
  left = std::nearbyint(left);
  right = std::nearbyint(right);
  if (std::max(std::abs(left), std::abs(right)) > std::numeric_limits<std::int32_t>::max()) {
    throw ECalc(kOutOfRange);
  }
  if (right == 0) throw ECalc(kByZero);
  return std::fmod(left, right);
}

double Applied(std::string_view operation, double left, double right) {
  if (operation == "+") return left + right;
  if (operation == "-") return left - right;
  if (operation == "*") return left * right;
  if (operation == "mod") return Remainder(left, right);
  if (operation == "^") return std::pow(left, right);
  if (right == 0) throw ECalc(kByZero);
  return left / right;
}

// The shunting yard: an operator is applied when one of no higher priority follows it.
class Evaluation {
 public:
  void Take(std::string_view token) {
    if (wantsOperand_) return TakeOperand(token);
    const int priority = PriorityOf(token);
    if (priority == 0 && token != ")") throw ECalc(kInvalid);
    ApplyDownTo(std::max(priority, 1));
    if (priority == 0) {
      if (Operators.empty()) throw ECalc(kUnmatched);
      return Operators.pop_back();
    }
    Operators.push_back(token);
    wantsOperand_ = true;
    afterFactor_ = priority > 1;
  }

  double Result() {
    if (wantsOperand_) throw ECalc(kInvalid);
    ApplyDownTo(1);
    if (!Operators.empty()) throw ECalc(kUnmatched);
    return Results.back();
  }

 private:
  void TakeOperand(std::string_view token) {
    const bool isSign = PriorityOf(token) == 1;
    const bool afterSign = std::exchange(afterSign_, isSign);
    if (token == "(") return Operators.push_back(token);
    if (isSign && !afterSign && !afterFactor_) {
      Results.push_back(0);
      return Operators.push_back(token);
    }
    if (PriorityOf(token) > 0 || token == ")") throw ECalc(kInvalid);
    Results.push_back(ReadNumber(token).value_or(0));
    wantsOperand_ = false;
  }

  void ApplyDownTo(int priority) {
    for (; !Operators.empty() && PriorityOf(Operators.back()) >= priority; Operators.pop_back()) {
      const double right = Results.back();
      Results.pop_back();
      Results.back() = Applied(Operators.back(), Results.back(), right);
      if (!std::isfinite(Results.back())) throw ECalc(kOutOfRange);
    }
  }

  std::vector<std::string_view> Operators;
  std::vector<double> Results;
  bool wantsOperand_ = true;
  // No sign may follow another one, nor * / mod ^, not even behind a parenthesis.
  bool afterSign_ = false;
  bool afterFactor_ = false;
};

}  // namespace

TCalculator::TCalculator(std::string_view expression) {
  std::string token;
  const auto endToken = [&] {
    if (!token.empty()) FTokens.push_back(FoldCase(std::exchange(token, {})));
  };
  for (; !expression.empty(); expression.remove_prefix(1)) {
    const char c = expression.front();
    if (IsDigit(c) || IsLetter(c) || c == '.' || SignsExponent(token, expression)) {
      token += c;
    } else if (kOperatorCharacters.find(c) != std::string_view::npos) {
      endToken();
      FTokens.emplace_back(1, c);
    } else if (c != ' ' && c != '\t' && c != '\r' && c != '\n') {
      std::string message = "Invalid symbol in expression: ";
      AppendUtf8(message, TakeCharacter(expression).value_or(U'?'));
      throw ECalc(message);
    }
  }
  endToken();
}

void TCalculator::SetVariable(std::string_view name, double value) {
  if (!TrySetVariable(name, value)) throw ECalc("Variable \"" + FoldCase(name) + "\" not found.");
}

bool TCalculator::TrySetVariable(std::string_view name, double value) {
  const auto token = std::ranges::find(FTokens, FoldCase(name));
  if (token == FTokens.end()) return false;
  *token = GeneralText(value, 15, '.');
  return true;
}

bool TCalculator::HasWord() const {
  return std::ranges::any_of(FTokens, [](const std::string& token) {
    return PriorityOf(token) == 0 && token != "(" && token != ")" && !ReadNumber(token);
  });
}

double TCalculator::Calculate() const {
  Evaluation evaluation;
  for (const std::string& token : FTokens) evaluation.Take(token);
  return evaluation.Result();
}

}  // namespace variable
