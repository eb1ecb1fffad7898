#include "drawing/files/svg/SvgPaint.h"

#include <QByteArray>
#include <algorithm>
#include <array>
#include <cmath>

#include "base/Utf8.h"
#include "drawing/files/svg/SvgPath.h"

SvgNames::SvgNames(const XmlTree& tree) {
  for (const XmlNode& node : tree.Nodes()) {
    const std::string_view id = node.Get("id");
    if (!id.empty()) byId_.emplace(id, &node);
  }
}

const XmlNode* SvgNames::Find(std::string_view reference) const {
  reference = Trim(reference);
  if (reference.starts_with("url(")) {
    reference = reference.substr(4, reference.find(')') - 4);
    while (!reference.empty() && (reference[0] == '"' || reference[0] == '\'')) {
      reference.remove_prefix(1);
      reference.remove_suffix(reference.empty() ? 0 : 1);
    }
  }
  if (!reference.starts_with('#')) return nullptr;
  auto found = byId_.find(reference.substr(1));
  if (found == byId_.end()) {  // Links may escape a name, as in "#%2AU1".
    const QByteArray escaped = QByteArrayView(reference.substr(1)).toByteArray();
    found = byId_.find(QByteArray::fromPercentEncoding(escaped).toStdString());
  }
  return found == byId_.end() ? nullptr : found->second;
}

std::string_view ReferenceOf(const XmlNode& element) {
  const std::string_view link = element.Get("xlink:href");
  return link.empty() ? element.Get("href") : link;
}

namespace {

// An opacity from 0 to 1; it is 1 when nothing is said.
double ShareOf(std::string_view text) {
  return std::clamp(UserUnitsOf(text, 1).value_or(1), 0.0, 1.0);
}

// From 1 on down, all corners are cut off.
double MitreLimitOf(const SvgStyle& style) {
  constexpr double kUsual = 4, kLongest = 1e6;
  const double limit = UserUnitsOf(style[SvgProperty::kStrokeMiterlimit]).value_or(kUsual);
  return limit < 0 ? kUsual : std::clamp(limit, 1.0, kLongest);
}

}  // namespace

std::uint8_t OwnArrow(std::string_view marker) {
  if (!marker.starts_with("url(#zelk-arrow-")) return 0;
  return marker.ends_with("3)") ? 3 : 4;
}

SvgPaint::Ink SvgPaint::InkOf(std::string_view paint, std::string_view opacity,
                              const SvgStyle& style) {
  if (style.carrier && paint == "context-fill")
    return InkOf((*style.carrier)[SvgProperty::kFill], opacity, *style.carrier);
  if (style.carrier && paint == "context-stroke") {
    const std::string_view stroke = (*style.carrier)[SvgProperty::kStroke];
    return InkOf(stroke.empty() ? "none" : stroke, opacity, *style.carrier);
  }
  if (paint == "none" || ShareOf(opacity) == 0) return {};
  const XmlNode* server = paint.starts_with("url(") ? names_.Find(paint) : nullptr;
  Ink ink;
  if (server && server->name.ends_with("Gradient")) {
    ink = GradientInk(*server);
  } else {
    if (paint.starts_with("url(")) {  // a colour may follow, for programs that lack the pattern
      leftOut_.Add("patterns");
      paint = Trim(paint.substr(std::min(paint.find(')'), paint.size() - 1) + 1));
    }
    if (SameName(paint, "currentColor")) paint = style[SvgProperty::kColor];
    ink = {paint.empty() ? IVGColor() : ReadSvgColor(paint), OpacityOfColor(paint),
           paint.starts_with("var(")};
  }
  ink.opacity = std::min(ink.opacity, 1.0) * ShareOf(opacity);
  return ink.opacity > 0 ? ink : Ink();
}

// Where one colour is missing and the other paints nothing, black stands in, so that no shape
// vanishes.
SvgPaint::Ink SvgPaint::InBlack(Ink ink) {
  leftOut_.Add("some colours");
  ink.color = IVGColor();
  return ink;
}

SvgPaint::Ink SvgPaint::FillInk(const SvgStyle& style) {
  const Ink fill = InkOf(style[SvgProperty::kFill], style[SvgProperty::kFillOpacity], style);
  return fill.isMissing && !StrokeInk(style).color ? InBlack(fill) : fill;
}

SvgPaint::Ink SvgPaint::StrokeInk(const SvgStyle& style) {
  const std::string_view paint = style[SvgProperty::kStroke];
  const Ink stroke =
      InkOf(paint.empty() ? "none" : paint, style[SvgProperty::kStrokeOpacity], style);
  if (!stroke.isMissing) return stroke;
  const Ink fill = InkOf(style[SvgProperty::kFill], style[SvgProperty::kFillOpacity], style);
  return fill.isMissing || fill.color ? stroke : InBlack(stroke);
}

// A gradient without stops takes those of the gradient that it refers to.
SvgPaint::Ink SvgPaint::GradientInk(const XmlNode& gradient) {
  constexpr int kLongestChain = 10;
  const XmlNode* holder = &gradient;
  for (int i = 0; holder && i < kLongestChain; ++i, holder = names_.Find(ReferenceOf(*holder))) {
    const auto [found, isNew] = averages_.try_emplace(holder);
    if (isNew) found->second = AverageOfStops(*holder);
    if (found->second) return *found->second;
  }
  return {};
}

// The more a stop covers, the more its colour counts.
std::optional<SvgPaint::Ink> SvgPaint::AverageOfStops(const XmlNode& gradient) {
  std::vector<Ink> stops;
  for (const XmlNode* stop = gradient.firstChild; stop; stop = stop->next) {
    if (stop->name != "stop") continue;
    const SvgStyle style = styles_.StyleOf(*stop, {});
    const std::string_view color = style[SvgProperty::kStopColor];
    stops.push_back(
        {ReadSvgColor(color).value_or(IVGColor()),
         std::clamp(OpacityOfColor(color), 0.0, 1.0) * ShareOf(style[SvgProperty::kStopOpacity])});
  }
  if (stops.empty()) return std::nullopt;
  double red = 0, green = 0, blue = 0, cover = 0;
  for (const auto& [color, opacity, isMissing] : stops) {
    if (!(*color == *stops[0].color) || opacity != stops[0].opacity) leftOut_.Add("gradients");
    red += color->Red() * opacity;
    green += color->Green() * opacity;
    blue += color->Blue() * opacity;
    cover += opacity;
  }
  if (cover == 0) return Ink();
  const auto mean = [&](double sum) { return static_cast<int>(sum / cover + 1e-9); };
  return Ink{IVGColor::Rgb(mean(red), mean(green), mean(blue)),
             cover / static_cast<double>(stops.size())};
}

double SvgPaint::OpacityOf(const SvgStyle& style, bool filled, bool outlined) {
  if (!filled) return outlined ? StrokeInk(style).opacity : 1;
  const double fill = FillInk(style).opacity;
  if (!outlined) return fill;
  const double stroke = StrokeInk(style).opacity;
  if (fill != stroke) leftOut_.Add("transparency");
  if (IsLineBehind(style)) leftOut_.Add("outlines behind fills");
  return (fill + stroke) / 2;
}

bool SvgPaint::IsOutlinedInOwnColor(const SvgStyle& style) {
  const Ink fill = FillInk(style), stroke = StrokeInk(style);
  return fill.color && stroke.color && *fill.color == *stroke.color && fill.opacity == 1 &&
         stroke.opacity == 1;
}

FillStyle SvgPaint::FillOf(const SvgStyle& style, const XmlNode& element) {
  const auto color = FillInk(style).color;
  if (!color) return {};
  return {VGFillType::Uniform, WithNote(*color, element.Get("data-fill"))};
}

OutlineStyle SvgPaint::OutlineOf(const SvgStyle& style, const XmlNode& element,
                                 double millimetresPerUnit, double whole) {
  OutlineStyle outline, none;
  none.type = VGOutlineType::None;
  const auto color = StrokeInk(style).color;
  const double width =
      UserUnitsOf(style[SvgProperty::kStrokeWidth], whole, style.fontSize).value_or(1);
  const bool isFixed = style[SvgProperty::kVectorEffect] == "non-scaling-stroke";
  // Inkscape shows a hairline whatever width stands beside it.
  const bool isHairline = style[SvgProperty::kInkscapeStroke] == "hairline";
  outline.width = isHairline ? 0 : width * (isFixed ? kSvgPixel : millimetresPerUnit);
  if (!color || !(outline.width >= 0 && outline.width < 1e6)) return none;
  // Lasers follow lines that have a colour and no width. Round a fill, that means no line at all,
  // unless it is a hairline.
  if (outline.width == 0 && !isHairline && FillInk(style).color) return none;
  outline.color = WithNote(*color, element.Get("data-stroke"));
  if (style[SvgProperty::kStrokeLinecap] == "round") outline.cap = VGCap::Round;
  if (style[SvgProperty::kStrokeLinecap] == "square") outline.cap = VGCap::Square;
  if (style[SvgProperty::kStrokeLinejoin] == "round") outline.join = VGJoin::Round;
  if (style[SvgProperty::kStrokeLinejoin] == "bevel") outline.join = VGJoin::Bevel;
  if (outline.join == VGJoin::Mitre) outline.mitreLimit = MitreLimitOf(style);
  outline.startArrow = OwnArrow(style[SvgProperty::kMarkerStart]);
  outline.endArrow = OwnArrow(style[SvgProperty::kMarkerEnd]);
  return outline;
}

std::string ColorNote(const IVGColor& color) {
  if (!color.HasName() && !color.IsCmyk()) return {};
  std::string note = color.Hex() + ";";
  if (color.IsCmyk()) {
    for (const double part : color.CmykParts()) {
      if (!note.ends_with(';')) note += ' ';
      AppendNumber(note, part);
    }
  }
  note += ';';
  return color.HasName() ? note + color.Name() : note;
}

IVGColor WithNote(const IVGColor& color, std::string_view note) {
  if (note.empty() || !note.starts_with(color.Hex() + ";")) return color;
  note.remove_prefix(8);
  IVGColor told = color;
  NumberScanner scanner(note);
  const auto c = scanner.Next(), m = scanner.Next(), y = scanner.Next(), k = scanner.Next();
  if (k) told = IVGColor::Cmyk(*c, *m, *y, *k);
  const std::size_t name = note.find(';');
  return name == note.npos ? told : told.Named(std::string(note.substr(name + 1)));
}
