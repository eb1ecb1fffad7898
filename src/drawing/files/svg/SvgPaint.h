// Fills and outlines of SVG elements. Gradients become one colour; what can't be shown is noted.
#pragma once

#include <string_view>
#include <unordered_map>

#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/XmlTree.h"
#include "host/IVGStyle.h"

// Finds elements by references such as "#id" and "url(#id)". Nothing outside the document is ever
// found.
class SvgNames {
 public:
  explicit SvgNames(const XmlTree& tree);
  const XmlNode* Find(std::string_view reference) const;

 private:
  std::unordered_map<std::string_view, const XmlNode*> byId_;
};
std::string_view ReferenceOf(const XmlNode& element);  // its "href"

// The number of an arrowhead that this program wrote, or 0 for any other marker.
std::uint8_t OwnArrow(std::string_view marker);
inline bool IsLineBehind(const SvgStyle& style) {  // and not in front of the fill
  return style[SvgProperty::kPaintOrder].starts_with("stroke");
}

class SvgPaint {
 public:
  SvgPaint(const SvgNames& names, const SvgStyleSheet& styles, LeftOut& leftOut)
      : names_(names), styles_(styles), leftOut_(leftOut) {}

  // The element may say more of its colours than other programs can read (see ColorNote).
  FillStyle FillOf(const SvgStyle& style, const XmlNode& element);
  // `whole` is what a width in percent refers to, in user units.
  OutlineStyle OutlineOf(const SvgStyle& style, const XmlNode& element, double millimetresPerUnit,
                         double whole);

  // Whether fill and outline look as one, so that an outline inside the fill isn't seen.
  bool IsOutlinedInOwnColor(const SvgStyle& style);

  // A shape has one opacity, from 0 to 1. Where its fill and outline differ, it is their mean.
  double OpacityOf(const SvgStyle& style, bool filled, bool outlined);

 private:
  struct Ink {
    std::optional<IVGColor> color;  // empty when nothing is painted
    double opacity = 1;
    bool isMissing = false;  // It is a variable without a value.
  };
  Ink FillInk(const SvgStyle& style);
  Ink StrokeInk(const SvgStyle& style);
  Ink InkOf(std::string_view paint, std::string_view opacity, const SvgStyle& style);
  Ink InBlack(Ink ink);
  Ink GradientInk(const XmlNode& gradient);
  std::optional<Ink> AverageOfStops(const XmlNode& gradient);

  const SvgNames& names_;
  const SvgStyleSheet& styles_;
  LeftOut& leftOut_;
  std::unordered_map<const XmlNode*, std::optional<Ink>> averages_;  // many shapes share a gradient
};

// A note keeps what an RGB value can't: the CMYK parts and the name, as in "#ff0000;0 100 100
// 0;Signal red". It is empty for a plain colour, and is ignored once another program has changed
// the RGB value.
std::string ColorNote(const IVGColor& color);
IVGColor WithNote(const IVGColor& color, std::string_view note);
