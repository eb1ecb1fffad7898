#include "drawing/files/svg/SvgStyle.h"

#include <QColor>
#include <algorithm>
#include <cmath>

#include "base/Utf8.h"
#include "drawing/files/svg/SvgPath.h"

namespace {

std::optional<SvgProperty> PropertyNamed(std::string_view name) {
  static const std::unordered_map<std::string_view, SvgProperty> properties = {
      {"fill", SvgProperty::kFill},
      {"fill-opacity", SvgProperty::kFillOpacity},
      {"fill-rule", SvgProperty::kFillRule},
      {"clip-rule", SvgProperty::kClipRule},
      {"letter-spacing", SvgProperty::kLetterSpacing},
      {"line-height", SvgProperty::kLineHeight},
      {"stroke", SvgProperty::kStroke},
      {"stroke-opacity", SvgProperty::kStrokeOpacity},
      {"stroke-width", SvgProperty::kStrokeWidth},
      {"stroke-linecap", SvgProperty::kStrokeLinecap},
      {"stroke-linejoin", SvgProperty::kStrokeLinejoin},
      {"stroke-dasharray", SvgProperty::kStrokeDasharray},
      {"stroke-dashoffset", SvgProperty::kStrokeDashoffset},
      {"stroke-miterlimit", SvgProperty::kStrokeMiterlimit},
      {"marker-start", SvgProperty::kMarkerStart},
      {"marker-mid", SvgProperty::kMarkerMid},
      {"marker-end", SvgProperty::kMarkerEnd},
      {"color", SvgProperty::kColor},
      {"visibility", SvgProperty::kVisibility},
      {"font-family", SvgProperty::kFontFamily},
      {"font-size", SvgProperty::kFontSize},
      {"font-style", SvgProperty::kFontStyle},
      {"font-weight", SvgProperty::kFontWeight},
      {"text-align", SvgProperty::kTextAlign},
      {"text-anchor", SvgProperty::kTextAnchor},
      {"clip-path", SvgProperty::kClipPath},
      {"display", SvgProperty::kDisplay},
      {"filter", SvgProperty::kFilter},
      {"mask", SvgProperty::kMask},
      {"opacity", SvgProperty::kOpacity},
      {"stop-color", SvgProperty::kStopColor},
      {"vector-effect", SvgProperty::kVectorEffect},
      {"-inkscape-stroke", SvgProperty::kInkscapeStroke},
      {"direction", SvgProperty::kDirection},
      {"dominant-baseline", SvgProperty::kDominantBaseline},
      {"font-stretch", SvgProperty::kFontStretch},
      {"font-variant", SvgProperty::kFontVariant},
      {"font-variant-caps", SvgProperty::kFontVariant},
      {"font-variant-ligatures", SvgProperty::kFontVariantLigatures},
      {"font-variant-numeric", SvgProperty::kFontVariantNumeric},
      {"font-variant-position", SvgProperty::kFontVariantPosition},
      {"font-variation-settings", SvgProperty::kFontVariationSettings},
      {"font-feature-settings", SvgProperty::kFontFeatureSettings},
      {"text-decoration", SvgProperty::kTextDecoration},
      {"text-transform", SvgProperty::kTextTransform},
      {"white-space", SvgProperty::kWhiteSpace},
      {"word-spacing", SvgProperty::kWordSpacing},
      {"writing-mode", SvgProperty::kWritingMode},
      {"paint-order", SvgProperty::kPaintOrder},
      {"inline-size", SvgProperty::kInlineSize},
      {"shape-inside", SvgProperty::kShapeInside},
      {"alignment-baseline", SvgProperty::kAlignmentBaseline},
      {"baseline-shift", SvgProperty::kBaselineShift},
      {"mix-blend-mode", SvgProperty::kMixBlendMode},
      {"overflow", SvgProperty::kOverflow},
      {"stop-opacity", SvgProperty::kStopOpacity},
      {"transform", SvgProperty::kTransform},
      {"transform-box", SvgProperty::kTransformBox},
      {"transform-origin", SvgProperty::kTransformOrigin},
      {"unicode-bidi", SvgProperty::kUnicodeBidi},
  };
  const auto found = properties.find(name);
  if (found == properties.end()) return std::nullopt;
  return found->second;
}

// Takes the text up to one of the marks off the front, and the mark with it. Marks in quotes and
// brackets don't count.
std::string_view TakeUpTo(std::string_view& text, std::string_view marks) {
  char quote = 0;
  int depth = 0;
  std::size_t end = 0;
  for (; end < text.size(); ++end) {
    const char c = text[end];
    if (c >= 'a' && c <= 'z') continue;  // no mark, and most of the text
    if (quote != 0) {
      if (c == quote) quote = 0;
    } else if (depth == 0 && marks.find(c) != marks.npos) {
      break;
    } else if (c == '"' || c == '\'') {
      quote = c;
    } else if (c == '(') {
      ++depth;
    } else if (c == ')' && depth > 0) {
      --depth;
    }
  }
  const std::string_view taken = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  return taken;
}

// Sizes of letters that are told by a word.
struct SizeWord {
  std::string_view word;
  double size;           // in sizes of plain letters
  bool isShare = false;  // of the size around them instead
};
const SizeWord* SizeWordFor(std::string_view word) {
  constexpr double kStep = 1.2;
  static constexpr SizeWord kWords[] = {
      {"xx-small", 9.0 / 16},       {"x-small", 10.0 / 16}, {"small", 13.0 / 16}, {"medium", 1},
      {"large", 18.0 / 16},         {"x-large", 24.0 / 16}, {"xx-large", 2},      {"xxx-large", 3},
      {"smaller", 1 / kStep, true}, {"larger", kStep, true}};
  const auto* const found = std::ranges::find_if(
      kWords, [&](const SizeWord& known) { return SameName(known.word, word); });
  return found == std::end(kWords) ? nullptr : found;
}

// The short form, such as "italic bold 12px/14px Arial, serif", sets all of a font at once.
template <class Take>
void ForFontParts(std::string_view font, const Take& take) {
  using enum SvgProperty;
  for (const SvgProperty property : {kFontStyle, kFontWeight, kFontVariant, kFontVariationSettings})
    take(property, "normal");
  while (!(font = Trim(font)).empty()) {
    const std::string_view word = TakeUpTo(font, " "), size = word.substr(0, word.find('/'));
    const std::optional<SvgLength> length = ReadSvgLength(size);
    if ((length && !length->unit.empty()) || SizeWordFor(size)) {
      take(kFontSize, size);
      return take(kFontFamily, Trim(font));
    }
    if (length || word.starts_with("bold")) take(kFontWeight, word);
    if (word == "italic" || word == "oblique") take(kFontStyle, word);
    if (word == "small-caps") take(kFontVariant, word);
  }
}

// The steps in which Inkscape counts the weight and the width of letters. Like it, we pass over all
// other values.
struct FontScale {
  SvgProperty property;
  std::string_view steps[9], usual, less, more;
  int difference;  // by which "less" and "more" change what holds around them

  int PlaceOf(std::string_view value) const {
    return static_cast<int>(std::ranges::find(steps, value) - steps);
  }
  std::string_view Read(std::string_view value, std::string_view around) const {
    if (value == "normal") value = usual;
    if (value == "bold") value = "700";
    if (around.empty()) around = usual;
    if (value == less) return steps[std::max(PlaceOf(around) - difference, 0)];
    if (value == more) return steps[std::min(PlaceOf(around) + difference, 8)];
    return PlaceOf(value) < 9 ? value : around;
  }
};
constexpr FontScale kFontScales[] = {
    {SvgProperty::kFontWeight,
     {"100", "200", "300", "400", "500", "600", "700", "800", "900"},
     "400",
     "lighter",
     "bolder",
     3},
    {SvgProperty::kFontStretch,
     {"ultra-condensed", "extra-condensed", "condensed", "semi-condensed", "normal",
      "semi-expanded", "expanded", "extra-expanded", "ultra-expanded"},
     "normal",
     "narrower",
     "wider",
     1}};

// No real value is so long, and each of many elements that inherit one would have to read it.
bool IsTooLong(std::string_view value) { return value.size() > 2000; }

// What an element tells itself counts more than any rule, and what is important more than that.
constexpr std::uint64_t kOwnRank = std::uint64_t{1} << 62, kImportantRank = std::uint64_t{1} << 63;

struct Declared {
  std::string_view name, value;
  std::uint64_t rank;  // kImportantRank or 0
};

Declared TakeDeclaration(std::string_view& declarations) {
  std::string_view value = TakeUpTo(declarations, ";");
  const std::string_view name = Trim(TakeUpTo(value, ":"));
  const std::size_t mark = value.rfind('!');
  const bool isImportant =
      mark != value.npos && SameName(Trim(value.substr(mark + 1)), "important");
  return {name, Trim(value.substr(0, isImportant ? mark : value.npos)),
          isImportant ? kImportantRank : 0};
}

template <class Take>
void ForDeclarations(std::string_view declarations, const Take& take) {
  while (!declarations.empty()) {
    const Declared declared = TakeDeclaration(declarations);
    const std::string_view name = declared.name, value = declared.value;
    if (IsTooLong(value)) continue;
    const auto set = [&](SvgProperty property, std::string_view part) {
      take(property, part, declared.rank);
    };
    if (name == "font") ForFontParts(value, set);
    if (name == "marker" && !value.empty()) {
      for (const SvgProperty property :
           {SvgProperty::kMarkerStart, SvgProperty::kMarkerMid, SvgProperty::kMarkerEnd})
        set(property, value);
    }
    const std::optional<SvgProperty> property = PropertyNamed(name);
    if (property && !value.empty()) set(*property, value);
  }
}

// A variable, and the value to use without it, as in "var(--fill-0, #E3000F)".
struct Variable {
  std::string_view name, otherwise;
};

std::optional<Variable> ReadVariable(std::string_view value) {
  if (!value.starts_with("var(") || !value.ends_with(')')) return std::nullopt;
  value = value.substr(4, value.size() - 5);
  const std::string_view name = Trim(TakeUpTo(value, ","));
  return Variable{name, Trim(value)};
}

// Whether this is a colour in a form that only newer programs know, or none at all. Then the one
// before it stays in force.
bool IsUnknownColor(SvgProperty property, std::string_view value) {
  using enum SvgProperty;
  const bool isColor =
      property == kFill || property == kStroke || property == kColor || property == kStopColor;
  if (!isColor || value == "none" || value.starts_with("url(")) return false;
  if (const std::optional<Variable> variable = ReadVariable(value))
    return !variable->otherwise.empty() && IsUnknownColor(property, variable->otherwise);
  constexpr std::string_view kKnown[] = {"none",         "currentColor",   "inherit",
                                         "context-fill", "context-stroke", "initial"};
  return !ReadSvgColor(value) && OpacityOfColor(value) > 0 &&
         std::ranges::none_of(kKnown, [&](std::string_view word) { return SameName(value, word); });
}

bool IsSimple(std::string_view selector) {
  const std::size_t mark = selector.find_first_of(".#", 1);
  return !selector.empty() && selector.find_first_of(" \t\r\n>+~:[*") == selector.npos &&
         (mark == selector.npos || (selector[0] != '.' && selector[0] != '#' &&
                                    selector.find_first_of(".#", mark + 1) == selector.npos));
}

std::string_view TakeWord(std::string_view& text) {
  text = Trim(text);
  const std::string_view word = text.substr(0, text.find_first_of(" \t\r\n"));
  text = Trim(text.substr(word.size()));
  return word;
}

bool IsMeant(std::string_view selector, const XmlNode& element) {
  const std::size_t mark = std::min(selector.find_first_of(".#"), selector.size());
  const std::string_view name = selector.substr(0, mark);
  if (!name.empty() && name != "*" && name != element.name) return false;
  if (mark == selector.size()) return true;
  const std::string_view word = selector.substr(mark + 1);
  if (selector[mark] == '#') return element.Get("id") == word;
  std::string_view classes = element.Get("class");
  while (!classes.empty() && !IsTooLong(classes)) {
    if (TakeWord(classes) == word) return true;
  }
  return false;
}

// The last of the selectors is for the nearest element.
bool IsInside(const XmlNode& element, std::string_view around) {
  for (const XmlNode* node = element.parent; node && !around.empty(); node = node->parent) {
    const std::size_t last = around.rfind(' ') + 1;
    if (IsMeant(around.substr(last), *node)) around = around.substr(0, last > 0 ? last - 1 : 0);
  }
  return around.empty();
}

// Ids count more than classes, and these more than the names of elements.
std::uint64_t RankOf(std::string_view selector) {
  if (selector.find('#') != selector.npos) return std::uint64_t{1} << 52;
  const bool isNamed = selector[0] != '.' && selector != "*";
  return (selector.find('.') != selector.npos ? std::uint64_t{1} << 42 : 0) +
         (isNamed ? std::uint64_t{1} << 32 : 0);
}

}  // namespace

SvgStyle SvgStyle::ForChild() const {
  SvgStyle child = *this;
  std::fill(child.values_.begin() + static_cast<int>(SvgProperty::kClipPath), child.values_.end(),
            std::string_view());
  return child;
}

// Inkscape takes another size than other programs. Its "Plain SVG" keeps only the second mark.
SvgStyleSheet::SvgStyleSheet(const XmlTree& tree, LeftOut& leftOut)
    : leftOut_(leftOut),
      plainSize_(tree.Root().Get("inkscape:version").empty() && tree.Root().Get("xmlns:svg").empty()
                     ? 16
                     : 12) {
  for (const XmlNode& node : tree.Nodes()) {
    if (node.name != "style") continue;
    for (const XmlNode* text = node.firstChild; text; text = text->next) Add(text->text);
  }
}

void SvgStyleSheet::Add(std::string_view text) {
  std::string_view rest = text;
  while (!(rest = Trim(rest)).empty()) {
    if (rest.starts_with('@')) {  // such as @import and @media
      std::string_view after = rest;
      const std::string_view head = TakeUpTo(after, ";{");
      // Fonts that the file brings along are named with the texts that ask for them.
      passedOver_ = passedOver_ || head.find("font") == head.npos;
      const std::size_t end = head.size();
      if (end == rest.size()) return;
      int depth = 0;
      std::size_t i = end;
      do {
        depth += rest[i] == '{' ? 1 : rest[i] == '}' ? -1 : 0;
        ++i;
      } while (depth > 0 && i < rest.size());
      rest.remove_prefix(i);
      continue;
    }
    std::string_view selectors = TakeUpTo(rest, "{");
    const std::string_view declarations = TakeUpTo(rest, "}");
    while (!selectors.empty()) {
      const std::string_view selector = Trim(TakeUpTo(selectors, ","));
      if (!AddVariables(selector, declarations)) AddRule(selector, declarations);
    }
  }
}

// Takes the variables that hold in the whole file. Returns whether the rule holds nothing else.
bool SvgStyleSheet::AddVariables(std::string_view selector, std::string_view declarations) {
  if (selector != ":root" && selector != "svg" && selector != "*") return false;
  bool holdsMore = false;
  while (!(declarations = Trim(declarations)).empty()) {
    const auto [name, value, rank] = TakeDeclaration(declarations);
    if (!name.starts_with("--")) holdsMore = true;
    if (name.starts_with("--") && !IsTooLong(value)) variables_[std::string(name)] = value;
  }
  return !holdsMore;
}

void SvgStyleSheet::AddRule(std::string_view selector, std::string_view declarations) {
  constexpr std::size_t kLongest = 100;  // each of many elements may have to look through it
  if (selector.find(":hover") != selector.npos) return;  // holds under a mouse only
  std::string around, own;
  std::uint64_t rank = 0;
  do {
    const std::string_view word = TakeWord(selector);
    if (word != "*" && !IsSimple(word)) {
      passedOver_ = true;
      return;
    }
    if (!own.empty()) around += (around.empty() ? "" : " ") + own;
    own = word;
    rank += RankOf(word);
  } while (!selector.empty());
  Rule& rule = rules_[own];
  ForDeclarations(declarations,
                  [&](SvgProperty property, std::string_view value, std::uint64_t more) {
                    const std::uint64_t total = rank + ++order_ + more;
                    const auto isOlder = [&](const Declaration& old) {
                      return old.property == property && old.around == around && old.rank < total;
                    };
                    if (IsUnknownColor(property, value) && std::ranges::any_of(rule, isOlder))
                      return;
                    std::erase_if(rule, isOlder);
                    passedOver_ = passedOver_ || rule.size() == kLongest;
                    if (rule.size() < kLongest)
                      rule.push_back({property, std::string(value), around, total});
                  });
}

// Returns whether the value now holds. A colour that can't be read leaves the one before it in
// force; when the element itself has no other, that is told. Black stands in where there is none at
// all, so that no shape vanishes.
bool SvgStyleSheet::Set(SvgStyle& style, SvgProperty property, std::string_view value,
                        const SvgStyle& parent) const {
  if (!IsUnknownColor(property, value)) {
    style.Set(property, value);
    return true;
  }
  const std::string_view other = style[property];
  const bool isNone = other.empty() || other == "none";
  const bool isInherited = other.data() == parent[property].data();
  const bool isMistake = value.find('(') == value.npos;  // which all programs pass over
  if (isMistake || !(isNone || isInherited)) return false;
  leftOut_.Add("some colours");
  if (isNone && isInherited) style.Set(property, "black");
  return false;
}

void SvgStyleSheet::ApplyRules(const XmlNode& element, SvgStyle& style, const SvgStyle& parent,
                               Ranks& ranks) const {
  const std::string name(element.name), id = "#" + std::string(element.Get("id"));
  std::vector<std::string> selectors{"*", name, id, name + id};
  std::string_view classes = element.Get("class");
  while (!classes.empty()) {
    selectors.push_back("." + std::string(TakeWord(classes)));
    selectors.push_back(name + selectors.back());
  }
  for (const std::string& selector : selectors) {
    const auto rule = rules_.find(selector);
    if (rule == rules_.end()) continue;
    for (const Declaration& declaration : rule->second) {
      std::uint64_t& rank = ranks[static_cast<std::size_t>(declaration.property)];
      if (declaration.rank < rank || !IsInside(element, declaration.around)) continue;
      if (Set(style, declaration.property, declaration.value, parent)) rank = declaration.rank;
    }
  }
}

std::string_view SvgStyleSheet::ValueOf(std::string_view variable, const XmlNode& element) const {
  for (const XmlNode* node = &element; node; node = node->parent) {
    std::string_view declarations = node->Get("style");
    if (IsTooLong(declarations) || declarations.find(variable) == declarations.npos) continue;
    while (!declarations.empty()) {
      const Declared declared = TakeDeclaration(declarations);
      if (declared.name == variable) return declared.value;
    }
  }
  const auto found = variables_.find(std::string(variable));
  return found == variables_.end() ? std::string_view() : found->second;
}

// Returns what a variable stands for, or else the value to use without it.
std::string_view SvgStyleSheet::WithoutVariable(SvgProperty property, std::string_view value,
                                                const XmlNode& element) const {
  constexpr int kLongestChain = 10;
  std::string_view told = value;
  for (int i = 0; i < kLongestChain; ++i) {
    const std::optional<Variable> variable = ReadVariable(told);
    if (!variable) return told.empty() ? value : told;
    told = ValueOf(variable->name, element);
    const bool isUnknown = !told.empty() && IsUnknownColor(property, told);
    if (told.empty() || isUnknown) told = variable->otherwise;
    if (told.empty() && isUnknown) {
      leftOut_.Add("some colours");
      return "black";
    }
  }
  return value;
}

// Returns the size of letters in user units. `around` is that of the element around them, which a
// negative size leaves as it is.
double SvgStyleSheet::SizeOf(std::string_view told, double around) const {
  if (const SizeWord* const word = SizeWordFor(told))
    return word->size * (word->isShare ? around : plainSize_);
  const double size = UserUnitsOf(told, around, around).value_or(plainSize_);
  return size < 0 ? around : size;
}

SvgStyle SvgStyleSheet::StyleOf(const XmlNode& element, const SvgStyle& parent) const {
  SvgStyle style = parent.ForChild();
  if (!element.parent) style.fontSize = plainSize_;
  for (const XmlAttribute& attribute : element.attributes) {
    const std::optional<SvgProperty> property = PropertyNamed(attribute.name);
    if (!property || (*property != SvgProperty::kTransform && IsTooLong(attribute.value))) continue;
    Set(style, *property, Trim(attribute.value), parent);
  }
  Ranks ranks{};
  if (!rules_.empty()) ApplyRules(element, style, parent, ranks);
  ForDeclarations(element.Get("style"),
                  [&](SvgProperty property, std::string_view value, std::uint64_t more) {
                    const std::uint64_t own = kOwnRank + more;
                    std::uint64_t& rank = ranks[static_cast<std::size_t>(property)];
                    if (own >= rank && Set(style, property, value, parent)) rank = own;
                  });
  for (int i = 0; i < static_cast<int>(SvgProperty::kCount); ++i) {
    const auto property = static_cast<SvgProperty>(i);
    const std::string_view value = style[property];
    if (value.empty()) continue;
    if (value.starts_with("var(") && value.data() != parent[property].data())
      style.Set(property, WithoutVariable(property, value, element));
    const bool isOuterColor =
        property == SvgProperty::kColor && SameName(style[property], "currentColor");
    if (style[property] == "inherit" || isOuterColor) {
      style.Set(property, parent[property]);
      ranks[static_cast<std::size_t>(property)] = 0;
    }
    if (style[property] == "initial") style.Set(property, {});
  }
  // One rule may hold for an element and for those in it.
  const auto isOwn = [&](SvgProperty property) {
    return ranks[static_cast<std::size_t>(property)] > 0 ||
           style[property].data() != parent[property].data();
  };
  for (const FontScale& scale : kFontScales) {
    const SvgProperty property = scale.property;
    if (isOwn(property)) style.Set(property, scale.Read(style[property], parent[property]));
  }
  if (isOwn(SvgProperty::kFontSize))
    style.fontSize = SizeOf(style[SvgProperty::kFontSize], style.fontSize);
  if (isOwn(SvgProperty::kLineHeight)) style.lineSize = style.fontSize;
  return style;
}

std::optional<SvgLength> ReadSvgLength(std::string_view text) {
  NumberScanner scanner(text);
  const std::optional<double> value = scanner.Next();
  if (!value) return std::nullopt;
  return SvgLength{*value, Trim(scanner.Rest())};
}

std::optional<double> MillimetresOf(const SvgLength& length) {
  constexpr std::pair<std::string_view, double> kUnits[] = {
      {"", kSvgPixel}, {"px", kSvgPixel}, {"mm", 1},         {"cm", 10},
      {"in", kInch},   {"pt", kPoint},    {"pc", kInch / 6}, {"Q", 0.25}};
  for (const auto& [unit, millimetres] : kUnits) {
    if (length.unit == unit) return length.value * millimetres;
  }
  return std::nullopt;
}

std::optional<double> UserUnitsOf(std::string_view text, double whole, double fontSize) {
  const std::optional<SvgLength> length = ReadSvgLength(text);
  if (!length) return std::nullopt;
  if (length->unit.empty() || length->unit == "px") return length->value;
  if (length->unit == "%") return length->value / 100 * whole;
  if (length->unit == "em") return length->value * fontSize;
  if (length->unit == "ex") return length->value * fontSize / 2;
  const std::optional<double> millimetres = MillimetresOf(*length);
  if (!millimetres) return std::nullopt;
  return *millimetres / kSvgPixel;
}

namespace {

int HexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

// "#rgb" and "#rrggbb", also with a fourth part for the opacity.
std::optional<IVGColor> ReadHexColor(std::string_view digits) {
  const bool isShort = digits.size() == 3 || digits.size() == 4;
  if (!isShort && digits.size() != 6 && digits.size() != 8) return std::nullopt;
  int parts[3];
  for (std::size_t i = 0; i < 3; ++i) {
    const int high = HexDigit(digits[isShort ? i : 2 * i]);
    const int low = HexDigit(digits[isShort ? i : 2 * i + 1]);
    if (high < 0 || low < 0) return std::nullopt;
    parts[i] = 16 * high + low;
  }
  return IVGColor::Rgb(parts[0], parts[1], parts[2]);
}

// Also with an "a" behind the name, as in "rgba(0, 0, 0, 0.5)".
bool IsFunction(std::string_view text, std::string_view name) {
  return SameName(text.substr(0, name.size()), name);
}

// "rgb(255, 0, 0)", "rgb(100%, 0%, 0%)", "hsl(120, 100%, 50%)"; an opacity is passed over.
std::optional<IVGColor> ReadColorFunction(std::string_view name, std::string_view parts) {
  NumberScanner scanner(parts);
  double values[3];
  bool percent = false;
  for (double& value : values) {
    const std::optional<double> next = scanner.Next();
    if (!next) return std::nullopt;
    value = std::clamp(*next, -360.0, 360.0);
    percent = scanner.SkipMark('%');
  }
  if (IsFunction(name, "rgb")) {
    const auto part = [&](double value) {
      return static_cast<int>(std::lround(percent ? value * 255 / 100 : value));
    };
    return IVGColor::Rgb(part(values[0]), part(values[1]), part(values[2]));
  }
  if (!IsFunction(name, "hsl")) return std::nullopt;
  const auto part = [](double value) { return static_cast<float>(std::clamp(value, 0.0, 1.0)); };
  const double hue = values[0] < 0 ? values[0] + 360 : values[0];
  const QColor color =
      QColor::fromHslF(part(hue / 360), part(values[1] / 100), part(values[2] / 100));
  return IVGColor::Rgb(color.red(), color.green(), color.blue());
}

}  // namespace

double OpacityOfColor(std::string_view text) {
  if (text.starts_with('#') && text.size() == 5) return HexDigit(text[4]) / 15.0;
  if (text.starts_with('#') && text.size() == 9)
    return (16 * HexDigit(text[7]) + HexDigit(text[8])) / 255.0;
  const std::size_t bracket = text.find('(');
  if (bracket == text.npos) return SameName(text, "transparent") ? 0 : 1;
  NumberScanner scanner(text.substr(bracket + 1));
  if (IsFunction(text, "rgb") || IsFunction(text, "hsl")) {
    for (int part = 0; part < 3; ++part) {
      scanner.Next();
      scanner.SkipMark('%');
    }
  } else {  // such as "color(srgb 1 0 0 / 0.5)"
    const std::size_t slash = text.rfind('/');
    if (slash == text.npos || text.rfind('(') != bracket) return 1;
    scanner = NumberScanner(text.substr(slash));
  }
  scanner.SkipMark('/');
  const double opacity = scanner.Next().value_or(1);
  return scanner.SkipMark('%') ? opacity / 100 : opacity;
}

std::optional<IVGColor> ReadSvgColor(std::string_view text) {
  if (text.starts_with('#')) return ReadHexColor(text.substr(1, text.find_first_of(" \t") - 1));
  text = text.substr(0, text.find(" icc-color("));  // the same colour for presses
  const std::size_t bracket = text.find('(');
  if (bracket != text.npos) {
    return ReadColorFunction(text.substr(0, bracket), text.substr(bracket + 1));
  }
  if (SameName(text, "transparent")) return std::nullopt;
  const QColor color(QLatin1StringView(text.data(), static_cast<qsizetype>(text.size())));
  if (!color.isValid()) return std::nullopt;
  return IVGColor::Rgb(color.red(), color.green(), color.blue());
}
