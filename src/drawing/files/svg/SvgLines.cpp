#include "drawing/files/svg/SvgLines.h"

#include <algorithm>
#include <cmath>

#include "drawing/Outlines.h"
#include "drawing/files/svg/SvgText.h"

double LineHeightOf(const SvgStyle& style) {
  constexpr double kNormal = 1.25;
  const std::string_view text = style[SvgProperty::kLineHeight];
  const std::optional<SvgLength> height = ReadSvgLength(text);
  if (!height) return kNormal * style.fontSize;
  if (height->unit.empty()) return height->value * style.fontSize;
  return UserUnitsOf(text, style.lineSize, style.lineSize).value_or(0);
}

namespace {

bool HasLineBehind(const XmlNode& line) {
  const XmlNode* next = line.next;
  while (next && next->name != "tspan") next = next->next;
  return next != nullptr;
}

bool LacksLetters(const XmlNode& element, const SvgStyle& style) {
  for (const XmlNode* child = element.firstChild; child; child = child->next) {
    if (!child->name.empty() && LacksLetters(*child, style)) return true;
    if (child->text.empty()) continue;
    const auto font = ShownFontOf(TextSourceOf({std::string(child->text), {}, style}, 1));
    if (font && !font->hasAllLetters) return true;
  }
  return false;
}

}  // namespace

bool SvgLines::AreSetAnew(const XmlNode& text, const SvgStyle& style) {
  const std::string_view way = style[SvgProperty::kWritingMode];
  if (way.starts_with("tb") || way.starts_with("vertical")) return false;
  const XmlNode* root = &text;
  while (root->parent) root = root->parent;
  const std::optional<SvgLength> version = ReadSvgLength(root->Get("inkscape:version"));
  return version && version->value >= 1;
}

SvgLines::SvgLines(const SvgStyleSheet& sheet, const XmlNode& text, const SvgStyle& style)
    : sheet_(sheet), least_(RoomOf(style)) {
  const auto length = [&](const char* name) {
    return UserUnitsOf(text.Get(name), 0, style.fontSize).value_or(0);
  };
  place_ = {length("x"), length("y")};
}

TNodeSimple SvgLines::Next(const XmlNode& line, const SvgStyle& style, std::optional<double> x,
                           std::optional<double> y) {
  Room room = least_;
  // The break at the end of a line counts as one of its letters.
  if (HasLineBehind(line)) Widen(room, style);
  WidenFor(room, line, style);
  if (lastLine_) {
    place_.Y += DistanceTo(line, style, last_.below + room.above);
  } else {
    place_.X = x.value_or(place_.X);
  }
  place_.Y = y.value_or(place_.Y);
  last_ = room;
  lastLine_ = &line;
  return {x.value_or(place_.X), place_.Y};
}

// Letters that their font lacks come from another one, which may make the line a little higher.
// Then the distance in the file is right, unless it is clearly an old one.
double SvgLines::DistanceTo(const XmlNode& line, const SvgStyle& style, double distance) const {
  constexpr double kRounding = 0.001, kOtherFont = 0.03;
  const auto y = [&](const XmlNode& one) { return UserUnitsOf(one.Get("y")).value_or(0); };
  const double written = y(line) - y(*lastLine_);
  // Older versions of this program told no line height, and Inkscape's usual one is another.
  const bool isOlder = !line.parent->Get("data-points").empty() &&
                       style[SvgProperty::kLineHeight].empty() &&
                       std::abs(written - kLinePitch * style.fontSize) < kRounding * distance;
  if (isOlder) return written;
  const double off = std::abs(written - distance);
  const bool isNear = off > kRounding * distance && off < kOtherFont * distance;
  return isNear && (LacksLetters(line, style) || LacksLetters(*lastLine_, style)) ? written
                                                                                  : distance;
}

// The ascent and descent of a font count as if they were as high as the letters' size together, and
// the rest of the line height lies above and below them in equal parts.
SvgLines::Room SvgLines::RoomOf(const SvgStyle& style) {
  const double height = LineHeightOf(style);
  const double ascent = AscentOf(TextSourceOf({{}, {}, style}, 1)) * style.fontSize;
  const double above = ascent + (height - style.fontSize) / 2;
  return {above, height - above};
}

void SvgLines::Widen(Room& room, const SvgStyle& style) {
  const Room own = RoomOf(style);
  room = {std::max(room.above, own.above), std::max(room.below, own.below)};
}

void SvgLines::WidenFor(Room& room, const XmlNode& element, const SvgStyle& style) const {
  for (const XmlNode* child = element.firstChild; child; child = child->next) {
    if (child->name.empty()) Widen(room, style);
    if (child->name == "tspan" || child->name == "a")
      WidenFor(room, *child, sheet_.StyleOf(*child, style));
  }
}
