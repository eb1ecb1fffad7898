#include "variable/scripts/Script.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Fields.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "bridge/HostState.h"
#include "curves/CurveData.h"
#include "variable/Lines.h"
#include "variable/ReplaceAll.h"
#include "variable/scripts/Calculator.h"

namespace variable {

namespace {

constexpr std::string_view kOption = "<option>", kColorSet = "<colorset>", kPath = "<path>",
                           kCircle = "<circle>", kEnd = "<end>";

bool IsIgnored(std::string_view line) { return line.size() < 2; }
bool IsHeader(std::string_view line) { return !IsIgnored(line) && line.front() == '<'; }
bool IsOutline(std::string_view section) { return section == kPath || section == kCircle; }
bool Draws(std::string_view section) { return IsOutline(section) || section == kColorSet; }

// What takes the place of the option's name. Its value may be a sum, also of other options. `steps`
// counts their names, because options that name each other would never come to an end.
std::string NumberFor(const TOption& option, const ScriptOptions& options, int& steps) {
  constexpr int kMostSteps = 1000;
  std::string sum, word;
  const auto endWord = [&] {
    const auto named = std::ranges::find_if(
        options, [&](const TOption& other) { return SameName(other.Name, word); });
    const bool isName = !word.empty() && named != options.end() && ++steps < kMostSteps;
    sum += isName ? NumberFor(*named, options, steps) : word;
    word.clear();
  };
  for (const char c : option.Value) {
    const bool isOperator = kOperatorCharacters.find(c) != std::string_view::npos;
    if (isOperator) endWord();
    if (c != ' ') (isOperator ? sum : word) += c;
  }
  endWord();
  try {
    const TCalculator calculator(sum);
    if (calculator.HasWord()) throw ECalc("");
    const double result = calculator.Calculate();
    const std::string number = GeneralText(result, 15, '.');
    return result < 0 ? "(0" + number + ")" : number;  // no sign may follow an operator
  } catch (const ECalc&) {
    throw std::runtime_error('"' + option.Value + "\" " +
                             TranslateText("is no number: change the value of") + ' ' +
                             (option.Caption.empty() ? option.Name : option.Caption) + '.');
  }
}

std::string Substituted(std::string_view expression, const ScriptOptions& options) {
  constexpr std::size_t kLongest = 10'000;
  std::string text = " ";
  for (const char c : FoldCase(Trim(expression))) {
    if (kOperatorCharacters.find(c) != std::string_view::npos) {
      text += {' ', c, ' '};
    } else if (c != ' ') {
      text += c;
    }
  }
  text += ' ';
  int steps = 0;
  for (const TOption& option : options) {
    const std::string name = FoldCase(option.Name);
    if (name.empty() || text.find(name) == text.npos) continue;
    const bool fits = option.Value.size() <= kLongest;
    if (fits) text = ReplaceAll(text, name, NumberFor(option, options, steps));
    if (!fits || text.size() > kLongest) throw ECalc("The expression is too long");
  }
  std::erase(text, ' ');
  return text;
}

int ColorOf(double value) { return ReadInteger(GeneralText(value)).value_or(0); }

class ShapeBuilder {
 public:
  ShapeBuilder(const ScriptOptions& options, const LengthUnit& unit)
      : options_(options), unit_(unit) {
    color_.Outline = 0;
    color_.Width = 1;
  }

  void Read(std::string_view line) {
    if (IsIgnored(line)) return;
    if (IsHeader(line)) return BeginSection(line);
    if (!Draws(section_)) return;
    const std::vector<double> values = EvaluateScriptLine(line, options_);
    if (section_ == kPath) return AddPoint(values);
    if (values.size() != 3) return;
    if (section_ == kCircle) {
      path_ = TZelkOnePath::CreatePathCircle(PointAt(values, 0), ScriptValueToMM(values[2]));
    } else {
      color_.Fill = ColorOf(values[0]);
      color_.Outline = ColorOf(values[1]);
      color_.Width = ScriptValueToMM(values[2]);
    }
  }

  TZelkShapes Take() { return std::move(shapes_); }

 private:
  double ScriptValueToMM(double value) const {
    const double millimetres = value * unit_.millimetres;
    if (std::abs(millimetres) > kFarthest) throw ECalc("The result is out of range");
    return millimetres;
  }

  TNodeSimple PointAt(const std::vector<double>& values, std::size_t first) const {
    return {ScriptValueToMM(values[first]), ScriptValueToMM(values[first + 1])};
  }

  void BeginSection(std::string_view header) {
    path_.Color = color_;
    if (path_.Length() > 0) shapes_.AddShapeFromPath(path_);
    path_ = {};
    start_.reset();
    last_ = {};
    section_ = header;
  }

  // Two values are a line and six a curve. One more makes them count from the last point.
  void AddPoint(const std::vector<double>& values) {
    constexpr double kRoundingError = 1e-9;  // Steps that add up to nothing must close the path.
    const std::size_t points = values.size() / 2;
    if (points != 1 && points != 3) return;
    const TNodeSimple origin = values.size() % 2 == 1 ? last_ : TNodeSimple{};
    const auto point = [&](std::size_t index) { return origin + PointAt(values, 2 * index); };
    TNodeSimple end = point(points - 1);
    if (start_) {
      if (Distance(end, *start_) < kRoundingError) end = *start_;
      path_.AddSegment(points == 1 ? TZelkOneSegment::MakeLine(last_, end)
                                   : TZelkOneSegment::MakeCurve(last_, point(0), point(1), end));
    } else {
      start_ = end;
    }
    last_ = end;
  }

  const ScriptOptions& options_;
  const LengthUnit& unit_;
  std::string_view section_;
  TShapeColor color_;
  TZelkOnePath path_;
  std::optional<TNodeSimple> start_;
  TNodeSimple last_;
  TZelkShapes shapes_;
};

struct TableLine {
  TZelkShapes shapes;
  int copies;
};

// The values of a line and, last, its number of copies, which is 0 where a value is missing.
std::pair<std::vector<std::string>, int> TableFields(std::string_view line, std::size_t options) {
  std::vector<std::string> fields = FieldsOf(line, options + 1);
  const int copies = fields.size() == options + 1 ? ReadInteger(fields.back()).value_or(0) : 0;
  return {std::move(fields), copies};
}

TZelkShapes LaidOut(const std::vector<TableLine>& lines) {
  constexpr double kGap = 100, kRowLength = 30000;
  TZelkShapes all;
  TNodeSimple next, farthest;
  for (const auto& [shapes, copies] : lines) {
    const TRectDbl box = shapes.BoundBox();
    for (int copy = 0; copy < copies; ++copy) {
      for (const TZelkOneShape& shape : shapes.Shape) {
        all.Shape.emplace_back(shape).Move(next.X - box.Left, next.Y - box.Bottom);
      }
      farthest = {std::max(farthest.X, next.X + box.Width()),
                  std::max(farthest.Y, next.Y + box.Height())};
      next.X += box.Width() + kGap;
      if (next.X > kRowLength) next = {0, farthest.Y + kGap};
    }
  }
  for (TZelkOneShape& shape : all.Shape) shape.Move(-farthest.X / 2, -farthest.Y / 2);
  return all;
}

std::string Information(std::string_view name) {
  return "<information>\n  name=" + std::string(name) + "\n";
}

std::string MMToScriptValue(double millimetres, const LengthUnit& unit) {
  return FixedText(millimetres / unit.millimetres, 4, '.');
}

std::string SectionsOf(const TZelkOnePath& path, const LengthUnit& unit) {
  const auto point = [&](TNodeSimple node) {
    return MMToScriptValue(node.X, unit) + " , " + MMToScriptValue(node.Y, unit);
  };
  std::string text = "<colorset>\n  " + std::to_string(path.Color.Fill) + " , " +
                     std::to_string(path.Color.Outline) + " , " + MMToScriptValue(1, unit) +
                     "\n<path>\n  " + point(path.ArrayOfNodes(0)) + "\n";
  for (const TZelkOneSegment& segment : path.Segment) {
    text += "  ";
    if (segment.Type_ != 0) {
      text += point(segment.StartControlNode) + " , " + point(segment.EndControlNode) + " , ";
    }
    text += point(segment.EndNode) + "\n";
  }
  return text;
}

}  // namespace

std::string WithPoints(std::string_view value) { return ReplaceAll(InOurDigits(value), ",", "."); }

std::string ScriptName(std::string_view script, std::string_view otherwise) {
  const std::vector<std::string_view> lines = LinesOf(script);
  const auto parts = SplitText(lines.size() > 1 ? Trim(lines[1]) : "", '=');
  return parts.size() == 2 ? parts[1] : std::string(otherwise);
}

ScriptOptions ParseScriptOptions(std::string_view script) {
  ScriptOptions options;
  TOption option;  // What a section leaves out stays as the one before it had it.
  bool inOption = false;
  for (const std::string_view untrimmed : LinesOf(script)) {
    const std::string_view line = Trim(untrimmed);
    if (IsHeader(line)) {
      if (std::exchange(inOption, line == kOption)) options.push_back(option);
    } else if (const auto parts = SplitText(line, '='); inOption && parts.size() == 2) {
      if (parts[0] == "name") option.Name = parts[1];
      if (parts[0] == "caption") option.Caption = parts[1];
      if (parts[0] == "value") option.Value = WithPoints(parts[1]);
    }
  }
  return options;
}

std::vector<double> EvaluateScriptLine(std::string_view line, const ScriptOptions& options) {
  std::vector<double> values;
  for (const std::string& expression : SplitText(line, ',')) {
    const double value = TCalculator(Substituted(expression, options)).Calculate();
    // With 15 digits, 0.1 + 0.2 is the same as 0.3.
    values.push_back(ReadNumber(GeneralText(value)).value_or(value));
  }
  return values;
}

TZelkShapes BuildScriptShapes(std::string_view script, const ScriptOptions& options,
                              const LengthUnit& unit) {
  ShapeBuilder builder(options, unit);
  const std::vector<std::string_view> lines = LinesOf(script);
  for (std::size_t index = 0; index < lines.size(); ++index) {
    RequireText(lines[index], index);
    try {
      builder.Read(Trim(lines[index]));
    } catch (const ECalc& fault) {
      throw FaultInLine(index, fault.what());
    }
  }
  return builder.Take();
}

void RequirePlainValues(std::string_view table, std::size_t options) {
  std::vector<std::string> all;
  for (const std::string_view line : LinesOf(table)) {
    const auto [values, copies] = TableFields(line, options);
    if (copies > 0) all.insert(all.end(), values.begin(), values.end() - 1);
  }
  RefuseGrouped(all);
}

std::optional<TZelkShapes> BuildScriptTable(std::string_view script, ScriptOptions options,
                                            std::string_view table, const LengthUnit& unit) {
  constexpr std::int64_t kMostShapes = 1'000'000;
  std::vector<TableLine> lines;
  std::int64_t count = 0;
  for (const std::string_view line : LinesOf(table)) {
    const auto [fields, copies] = TableFields(WithPoints(line), options.size());
    if (copies < 1) continue;
    for (std::size_t i = 0; i < options.size(); ++i) options[i].Value = fields[i];
    TZelkShapes shapes = BuildScriptShapes(script, options, unit);
    count += std::int64_t{copies} * shapes.ShapeCount();
    if (count > kMostShapes) Refuse("The table asks for too many copies.");
    if (shapes.ShapeCount() > 0) lines.push_back({std::move(shapes), copies});
  }
  if (!AgreesToCount(count)) return std::nullopt;
  return LaidOut(lines);
}

std::string RewrittenScript(std::string_view script, std::string_view name,
                            const ScriptOptions& options) {
  std::string head = Information(name);
  for (const TOption& option : options) {
    head += "<option>\n  name=" + option.Name + "\n  caption=" + option.Caption +
            "\n  value=" + option.Value + "\n";
  }
  std::string body;
  bool inOption = false;  // An option among the paths stands in the head now.
  for (const std::string_view untrimmed : LinesOf(script)) {
    const std::string_view line = Trim(untrimmed);
    if (IsHeader(line)) inOption = line == kOption;
    if (inOption || (body.empty() && !Draws(line))) continue;
    body.append(Draws(line) || line == kEnd ? "" : "  ").append(line) += '\n';
  }
  if (body.empty()) Refuse("The script has no <path> and no <circle>.");
  return head + body;
}

std::string ScriptOfShapes(const TZelkShapes& shapes, std::string_view name,
                           const ScriptOptions& options, const LengthUnit& unit) {
  std::string script = Information(name);
  for (const TOption& option : options) {
    script += "<option>\n  caption=" + option.Caption + "\n  value=" + option.Value +
              "\n  name=" + option.Name + "\n";
  }
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (path.SegmentCount() > 0) script += SectionsOf(path, unit);
    }
  }
  return script + "<end>\n";
}

}  // namespace variable
