// A script is a text of sections: options with their values, colour sets, paths and circles. Every
// number in it is an expression over the options' names, with "." as the decimal separator.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Units.h"
#include "model/ShapesClass.h"

namespace variable {

inline constexpr std::string_view kSampleScript =
    "<information>\nname=TEST SCRIPT\n<option>\nname=s\nvalue=100\ncaption=Size\n<colorset>\n"
    "-1,0,1\n<path>\n0,0\n0,s\ns,s\ns,0\n0,0\n<end>\n";

struct TOption {
  std::string Name;
  std::string Caption;
  std::string Value;
  friend bool operator==(const TOption&, const TOption&) = default;
};
using ScriptOptions = std::vector<TOption>;

std::string WithPoints(std::string_view value);  // Users may type a decimal comma.

// The second line names the script.
std::string ScriptName(std::string_view script, std::string_view otherwise);
ScriptOptions ParseScriptOptions(std::string_view script);

// The values between the commas. The names of the options are replaced as plain text, one after the
// other, so a name also replaces inside a longer word. It throws ECalc, or a sentence for the user
// when the value of an option is neither a number nor a sum of numbers and options.
std::vector<double> EvaluateScriptLine(std::string_view line, const ScriptOptions& options);

// One shape for each path and each circle. A fault is thrown as a sentence that names its line.
TZelkShapes BuildScriptShapes(std::string_view script, const ScriptOptions& options,
                              const LengthUnit& unit);

// A line of the table has a value for each option and a number of copies, with tabs between; other
// lines are passed over. The copies stand in rows, centred on the origin. There is no result when
// they are very many and the user thinks better of it.
std::optional<TZelkShapes> BuildScriptTable(std::string_view script, ScriptOptions options,
                                            std::string_view table, const LengthUnit& unit);

// Refuses a value such as "1,200" in a line of the table that has a count.
void RequirePlainValues(std::string_view table, std::size_t options);

// The script with these options in place of all that stands before its first drawing section. A
// script without one is refused: a misspelt header would cost the user the whole text.
std::string RewrittenScript(std::string_view script, std::string_view name,
                            const ScriptOptions& options);

// A script that draws the shapes where they lie.
std::string ScriptOfShapes(const TZelkShapes& shapes, std::string_view name,
                           const ScriptOptions& options, const LengthUnit& unit);

}  // namespace variable
