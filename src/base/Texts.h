// The sentences with which many tools refuse or warn. They are keys of the language files, so each
// is spelt here once.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace texts {

inline constexpr std::string_view kCreateDocument = "Create document";
inline constexpr std::string_view kSelectShapes = "Select shapes.";
inline constexpr std::string_view kSelectOneShape = "Select one shape.";
inline constexpr std::string_view kSelectTwoShapes = "Select two shapes.";
inline constexpr std::string_view kSelectOnePath = "Select one simple path.";

inline constexpr std::string_view kUngroup = "Ungroup shapes.";
inline constexpr std::string_view kConvertToCurves = "Convert selection to curves.";
inline constexpr std::string_view kNoGroups = "Groups are not allowed.";
inline constexpr std::string_view kUngroupAndConvert =
    "Ungroup and convert to curves all shapes before processing.";
inline constexpr std::string_view kWasConverted = "Selection was converted to curves!";
inline constexpr std::string_view kNotConverted =
    "Error converting shapes to curves! Try to convert to curves manually.";

inline constexpr std::string_view kBadParameters = "Bad parameters.";
inline constexpr std::string_view kBadShapes = "Bad shapes.";
inline constexpr std::string_view kPathsMustBeClosed = "Bad shapes. All paths must be closed!";
inline constexpr std::string_view kCannotProcess = "Bad shapes or parameters! Cannot process.";
inline constexpr std::string_view kTryToChange =
    "Try to change parameters and convert objects to curves (Ctrl+Q).";
inline constexpr std::string_view kHostError = "CorelDRAW ERROR!";
inline constexpr std::string_view kUnableToProceed = "Unable to proceed.";
inline constexpr std::string_view kCheckResult = "Please, check result after processing!";

}  // namespace texts

// Translates each sentence alone, and gives each a line of a message.
std::string TranslateLines(std::initializer_list<std::string_view> english);
