// Colours are plain values, the same in every drawing application.
#include <algorithm>
#include <cmath>

#include "host/IVGStyle.h"
#include "model/Color.h"

IVGColor IVGColor::Rgb(int red, int green, int blue) {
  // Clamping comes before the narrowing, which would otherwise wrap 300 to 44 instead of giving
  // 255.
  const auto part = [](int value) { return static_cast<std::uint8_t>(std::clamp(value, 0, 255)); };
  IVGColor color;
  color.rgb_ = {part(red), part(green), part(blue)};
  return color;
}

IVGColor IVGColor::Cmyk(double cyan, double magenta, double yellow, double black) {
  std::array<double, 4> parts{cyan, magenta, yellow, black};
  for (double& part : parts) part = part > 0 ? std::min(part, 100.0) : 0;  // NaN is 0 too
  const auto light = [&](std::size_t ink) {
    // Black dims what each ink leaves: cyan 100 with black 50 gives red 0, and green 127.5,
    // rounded to 128.
    return static_cast<int>(std::lround(255 * (1 - parts[ink] / 100) * (1 - parts[3] / 100)));
  };
  IVGColor color = Rgb(light(0), light(1), light(2));
  // Rgb() sets no extra record, so the clamped inks are attached afterwards; they can't be
  // recovered from the rounded RGB values.
  color.more_ = std::make_shared<const More>(More{parts, {}});
  return color;
}

IVGColor IVGColor::FromPacked(int packed) {
  const auto [red, green, blue] = UnpackColor(packed);
  return Rgb(red, green, blue);
}

int IVGColor::Packed() const { return PackColor({Red(), Green(), Blue()}); }

std::string IVGColor::Hex() const {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string text = "#";
  for (const int part : rgb_) {
    // High digit first, each part giving exactly two: 10 becomes "0a".
    text += kDigits[part / 16];
    text += kDigits[part % 16];
  }
  return text;
}

std::string IVGColor::Name() const {
  if (HasName()) return more_->name;
  return "R:" + std::to_string(Red()) + " G:" + std::to_string(Green()) +
         " B:" + std::to_string(Blue());
}

IVGColor IVGColor::Named(std::string name) const {
  // The record is shared between copies and const, so a new name goes into a copy and this colour
  // keeps its own.
  More more = more_ ? *more_ : More{};
  more.name = std::move(name);
  IVGColor color = *this;
  // A record equal to a default one is dropped, because IsIdentical tells a colour with a record
  // from one without.
  color.more_ = more == More{} ? nullptr : std::make_shared<const More>(std::move(more));
  return color;
}

bool IVGColor::IsIdentical(const IVGColor& other) const {
  // The same record, or none on both sides, settles it without comparing contents; separately made
  // records still match when their contents are equal.
  return *this == other &&
         (more_ == other.more_ || (more_ && other.more_ && *more_ == *other.more_));
}
