// How an element of an SVG file looks: attributes, style attributes, style sheets and what is
// inherited.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/Units.h"
#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/XmlTree.h"
#include "host/IVGStyle.h"

enum class SvgProperty : unsigned char {
  // Inherited.
  kFill,
  kFillOpacity,
  kFillRule,
  kClipRule,
  kStroke,
  kStrokeOpacity,
  kStrokeWidth,
  kStrokeLinecap,
  kStrokeLinejoin,
  kStrokeDasharray,
  kStrokeDashoffset,
  kStrokeMiterlimit,
  kMarkerStart,
  kMarkerMid,
  kMarkerEnd,
  kColor,
  kVisibility,
  kFontFamily,
  kFontSize,
  kFontStyle,
  kFontWeight,
  kLetterSpacing,
  kLineHeight,
  kTextAlign,
  kTextAnchor,
  kDirection,
  kDominantBaseline,
  kFontStretch,
  kFontVariant,
  kFontVariantLigatures,
  kFontVariantNumeric,
  kFontVariantPosition,
  kFontVariationSettings,
  kFontFeatureSettings,
  kTextDecoration,
  kTextTransform,
  kWhiteSpace,
  kWordSpacing,
  kWritingMode,
  kPaintOrder,
  kInlineSize,   // the width at which a text is wrapped
  kShapeInside,  // the frame of a text, in which all its parts stand
  // Not inherited.
  kClipPath,
  kDisplay,
  kFilter,
  kMask,
  kOpacity,
  kStopColor,
  kVectorEffect,
  kInkscapeStroke,
  kAlignmentBaseline,
  kBaselineShift,
  kMixBlendMode,
  kOverflow,
  kUnicodeBidi,
  kStopOpacity,
  kTransform,
  kTransformBox,
  kTransformOrigin,
  kCount
};

class SvgStyle {
 public:
  std::string_view operator[](SvgProperty property) const { return values_[Index(property)]; }
  void Set(SvgProperty property, std::string_view value) { values_[Index(property)] = value; }
  SvgStyle ForChild() const;  // what a child inherits

  double fontSize = 16;  // in user units
  double lineSize = 16;  // that of the element which tells the line height
  // Inside a marker, that of the line which carries it, and may lend it its colours.
  const SvgStyle* carrier = nullptr;

  friend bool operator==(const SvgStyle&, const SvgStyle&) = default;

 private:
  static std::size_t Index(SvgProperty property) { return static_cast<std::size_t>(property); }
  std::array<std::string_view, static_cast<std::size_t>(SvgProperty::kCount)> values_;
};

inline bool IsSet(std::string_view value) { return !value.empty() && value != "none"; }
inline bool IsHidden(const SvgStyle& style) {
  const std::string_view visibility = style[SvgProperty::kVisibility];
  return visibility == "hidden" || visibility == "collapse";
}

// The rules of the file's style sheets. A selector may name an element, a class, an id, or an
// element with a class or id, and before it such elements around; other rules are passed over.
class SvgStyleSheet {
 public:
  SvgStyleSheet(const XmlTree& tree, LeftOut& leftOut);
  SvgStyle StyleOf(const XmlNode& element, const SvgStyle& parent) const;
  bool PassedOver() const { return passedOver_; }

 private:
  struct Declaration {
    SvgProperty property;
    std::string value;
    std::string around;  // the selectors of elements that must hold this one
    std::uint64_t rank;  // the highest wins
  };
  using Rule = std::vector<Declaration>;
  // Those of the values that hold.
  using Ranks = std::array<std::uint64_t, static_cast<std::size_t>(SvgProperty::kCount)>;
  void Add(std::string_view text);
  bool AddVariables(std::string_view selector, std::string_view declarations);
  void AddRule(std::string_view selector, std::string_view declarations);
  bool Set(SvgStyle& style, SvgProperty property, std::string_view value,
           const SvgStyle& parent) const;
  void ApplyRules(const XmlNode& element, SvgStyle& style, const SvgStyle& parent,
                  Ranks& ranks) const;
  double SizeOf(std::string_view told, double around) const;
  std::string_view ValueOf(std::string_view variable, const XmlNode& element) const;
  std::string_view WithoutVariable(SvgProperty property, std::string_view value,
                                   const XmlNode& element) const;

  LeftOut& leftOut_;
  double plainSize_;                             // of letters for which nobody chose one
  std::unordered_map<std::string, Rule> rules_;  // by the selector of the element itself
  std::unordered_map<std::string, std::string> variables_;
  int order_ = 0;
  bool passedOver_ = false;
};

inline constexpr double kSvgPixel = kInch / 96;  // the default user unit, in mm

// A length with its unit; an empty unit means user units.
struct SvgLength {
  double value = 0;
  std::string_view unit;
};
std::optional<SvgLength> ReadSvgLength(std::string_view text);
std::optional<double> MillimetresOf(const SvgLength& length);  // none for percentages and ems
// `whole` is what percentages refer to.
std::optional<double> UserUnitsOf(std::string_view text, double whole = 0, double fontSize = 16);

std::optional<IVGColor> ReadSvgColor(
    std::string_view text);                    // empty for "none" and for unknown colours
double OpacityOfColor(std::string_view text);  // its fourth part, from 0 to 1; 1 if it has none
