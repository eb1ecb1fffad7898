#include "drawing/files/svg/SvgLines.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "drawing/Outlines.h"

namespace {

constexpr double kRounding = 0.001;

// In user units.
double LineHeightOf(const SvgStyle& style) {
  constexpr double kNormal = 1.25;
  const std::string_view text = style[SvgProperty::kLineHeight];
  const std::optional<SvgLength> height = ReadSvgLength(text);
  if (!height) return kNormal * style.fontSize;
  if (height->unit.empty()) return height->value * style.fontSize;
  return UserUnitsOf(text, style.lineSize, style.lineSize).value_or(0);
}

bool HasLineBehind(const XmlNode& line) {
  const XmlNode* next = line.next;
  while (next && next->name != "tspan") next = next->next;
  return next != nullptr;
}

bool LacksLetters(const SvgTextPiece& piece) {
  const auto font = ShownFontOf(TextSourceOf(piece, 1));
  return font && !font->hasAllLetters;
}

}  // namespace

bool SvgLines::AreSetAnew(const XmlNode& text, const SvgStyle& style, SvgProgram program) {
  const std::string_view way = style[SvgProperty::kWritingMode];
  if (way.starts_with("tb") || way.starts_with("vertical")) return false;
  if (text.Get("x").ends_with('%') || text.Get("y").ends_with('%')) return false;
  return program == SvgProgram::kInkscape || program == SvgProgram::kPlainInkscape;
}

SvgLines::SvgLines(std::vector<SvgTextPiece>& pieces, const SvgStyle& text)
    : pieces_(pieces), least_(RoomOf(text)), room_(least_) {}

void SvgLines::Begin(const XmlNode& line, const SvgStyle& style) {
  // The break at the end of a line counts as one of its letters.
  if (HasLineBehind(line)) Hold(style);
  const double y = UserUnitsOf(line.Get("y")).value_or(0);
  if (written_) distance_ = y - *written_;
  written_ = y;
  // Older versions of this program told no line height, and Inkscape's usual one is another.
  const double usual = kLinePitch * style.fontSize;
  const bool isOlder = !line.parent->Get("data-points").empty() &&
                       style[SvgProperty::kLineHeight].empty() && distance_ &&
                       std::abs(*distance_ - usual) < kRounding * usual;
  if (isOlder) ownY_ = y_ + *distance_;
}

// The ascent and descent of a font count as if they were as high as the letters' size together, and
// the rest of the line height lies above and below them in equal parts.
SvgLines::Room SvgLines::RoomOf(const SvgStyle& style) {
  const double height = LineHeightOf(style);
  const double ascent = AscentOf(TextSourceOf({{}, {}, style}, 1)) * style.fontSize;
  const double above = ascent + (height - style.fontSize) / 2;
  return {above, height - above};
}

void SvgLines::Hold(const SvgStyle& style) {
  const Room own = RoomOf(style);
  room_ = {std::max(room_.above, own.above), std::max(room_.below, own.below)};
}

void SvgLines::Place(std::optional<double> x, std::optional<double> y, bool isFirstOfLine) {
  if (x && isFirstOfLine && first_ == 0) left_ = *x;
  if (!y) return;
  if (isFirstOfLine) ownY_ = y;
  placed_ = std::min(placed_, pieces_.size());
}

// The next line lies below the first letter of this one, but below the last one where `end` is
// given.
TNodeSimple SvgLines::Break(std::optional<double> end) {
  const bool isPlaced = placed_ < pieces_.max_size();
  const double distance = End();
  const double y = end ? *end + (isPlaced ? 0 : distance) : y_;
  before_ = std::exchange(first_, pieces_.size());
  placed_ = pieces_.max_size();
  last_ = std::exchange(room_, least_);
  ownY_.reset();
  return {left_, y};
}

double SvgLines::End() {
  const double distance = ownY_ ? *ownY_ - y_ : Distance();
  for (std::size_t i = first_; i < std::min(placed_, pieces_.size()); ++i)
    pieces_[i].start.Y += distance;
  y_ += distance;
  return distance;
}

// Letters that their font lacks come from another one, which may make the line a little higher.
// Then the distance in the file is right, unless it is clearly an old one.
double SvgLines::Distance() const {
  constexpr double kOtherFont = 0.05;
  const double distance = last_.below + room_.above;
  const double off = std::abs(distance_.value_or(0) - distance);
  const bool isNear = off > kRounding * distance && off < kOtherFont * distance;
  // Letters beyond the end of a path were taken away again.
  const auto first = static_cast<std::ptrdiff_t>(std::min(before_, pieces_.size()));
  const bool isOther =
      isNear && std::ranges::any_of(pieces_.begin() + first, pieces_.end(), LacksLetters);
  return isOther ? *distance_ : distance;
}
