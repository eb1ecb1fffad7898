#include "drawing/files/svg/SvgPaint.h"

#include <array>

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
  const auto found = byId_.find(reference.substr(1));
  return found == byId_.end() ? nullptr : found->second;
}

std::string_view ReferenceOf(const XmlNode& element) {
  const std::string_view link = element.Get("xlink:href");
  return link.empty() ? element.Get("href") : link;
}

namespace {

// 0 to 1; 1 when nothing is said.
double OpacityOf(std::string_view text) { return UserUnitsOf(text, 1).value_or(1); }

bool IsSet(std::string_view value) { return !value.empty() && value != "none"; }

// The number of an arrowhead that this program wrote, or 0 for any other marker.
std::uint8_t OwnArrow(std::string_view marker) {
  if (!marker.starts_with("url(#zelk-arrow-")) return 0;
  return marker.ends_with("3)") ? 3 : 4;
}

}  // namespace

std::optional<IVGColor> SvgPaint::ColorOf(std::string_view paint, std::string_view opacity,
                                          const SvgStyle& style) {
  if (paint == "none" || OpacityOf(opacity) <= 0) return std::nullopt;
  if (OpacityOf(opacity) < 1) leftOut_.Add("transparency");
  if (paint.starts_with("url(")) {
    const XmlNode* server = names_.Find(paint);
    if (server && server->name.ends_with("Gradient")) return GradientColor(server);
    leftOut_.Add("patterns");
    paint = Trim(paint.substr(std::min(paint.find(')'), paint.size() - 1) + 1));
  }
  if (paint == "currentColor") paint = style[SvgProperty::kColor];
  if (paint.empty()) return IVGColor();
  return ReadSvgColor(paint);
}

// The average of its stops, which another gradient may hold.
std::optional<IVGColor> SvgPaint::GradientColor(const XmlNode* gradient) {
  constexpr int kLongestChain = 10;
  for (int i = 0; gradient && i < kLongestChain;
       ++i, gradient = names_.Find(ReferenceOf(*gradient))) {
    std::vector<IVGColor> colors;
    for (const XmlNode* stop = gradient->firstChild; stop; stop = stop->next) {
      if (stop->name != "stop") continue;
      const std::string_view color = styles_.StyleOf(*stop, {})[SvgProperty::kStopColor];
      colors.push_back(ReadSvgColor(color).value_or(IVGColor()));
    }
    if (colors.empty()) continue;
    const int count = static_cast<int>(colors.size());
    int red = 0, green = 0, blue = 0;
    for (const IVGColor& color : colors) {
      if (!(color == colors[0])) leftOut_.Add("gradients");
      red += color.Red();
      green += color.Green();
      blue += color.Blue();
    }
    return IVGColor::Rgb(red / count, green / count, blue / count);
  }
  return std::nullopt;
}

FillStyle SvgPaint::FillOf(const SvgStyle& style, const XmlNode& element) {
  const auto color = ColorOf(style[SvgProperty::kFill], style[SvgProperty::kFillOpacity], style);
  if (!color) return {};
  return {VGFillType::Uniform, WithNote(*color, element.Get("data-fill"))};
}

OutlineStyle SvgPaint::OutlineOf(const SvgStyle& style, const XmlNode& element,
                                 double millimetresPerUnit) {
  OutlineStyle outline, none;
  none.type = VGOutlineType::None;
  const std::string_view stroke = style[SvgProperty::kStroke];
  const auto color =
      ColorOf(stroke.empty() ? "none" : stroke, style[SvgProperty::kStrokeOpacity], style);
  const double width = UserUnitsOf(style[SvgProperty::kStrokeWidth], 0, style.fontSize).value_or(1);
  const bool isHairline = style[SvgProperty::kVectorEffect] == "non-scaling-stroke";
  outline.width = width * (isHairline ? kSvgPixel : millimetresPerUnit);
  if (!color || !(outline.width > 0 && outline.width < 1e6)) return none;
  outline.color = WithNote(*color, element.Get("data-stroke"));
  if (style[SvgProperty::kStrokeLinecap] == "round") outline.cap = VGCap::Round;
  if (style[SvgProperty::kStrokeLinecap] == "square") outline.cap = VGCap::Square;
  if (style[SvgProperty::kStrokeLinejoin] == "round") outline.join = VGJoin::Round;
  if (style[SvgProperty::kStrokeLinejoin] == "bevel") outline.join = VGJoin::Bevel;
  if (IsSet(style[SvgProperty::kStrokeDasharray])) leftOut_.Add("dashes");
  outline.startArrow = OwnArrow(style[SvgProperty::kMarkerStart]);
  outline.endArrow = OwnArrow(style[SvgProperty::kMarkerEnd]);
  if ((IsSet(style[SvgProperty::kMarkerStart]) && !outline.startArrow) ||
      IsSet(style[SvgProperty::kMarkerMid]) ||
      (IsSet(style[SvgProperty::kMarkerEnd]) && !outline.endArrow)) {
    leftOut_.Add("arrowheads");
  }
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
