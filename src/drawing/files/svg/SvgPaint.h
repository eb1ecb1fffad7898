// Fills and outlines of SVG elements. Gradients become one colour; what can't be shown is noted.
#pragma once

#include <string_view>
#include <unordered_map>

#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/XmlTree.h"
#include "host/IVGStyle.h"

// By their ids, as "#id" and "url(#id)" name them. Anything outside the document is never found.
class SvgNames {
 public:
  explicit SvgNames(const XmlTree& tree);
  const XmlNode* Find(std::string_view reference) const;

 private:
  std::unordered_map<std::string_view, const XmlNode*> byId_;
};
std::string_view ReferenceOf(const XmlNode& element);  // its "href"

class SvgPaint {
 public:
  SvgPaint(const SvgNames& names, const SvgStyleSheet& styles, LeftOut& leftOut)
      : names_(names), styles_(styles), leftOut_(leftOut) {}

  // The element may say more of its colours than other programs can read (see ColorNote).
  FillStyle FillOf(const SvgStyle& style, const XmlNode& element);
  OutlineStyle OutlineOf(const SvgStyle& style, const XmlNode& element, double millimetresPerUnit);

 private:
  std::optional<IVGColor> ColorOf(std::string_view paint, std::string_view opacity,
                                  const SvgStyle& style);
  std::optional<IVGColor> GradientColor(const XmlNode* gradient);

  const SvgNames& names_;
  const SvgStyleSheet& styles_;
  LeftOut& leftOut_;
};

// What the colour's number doesn't tell: "#ff0000;0 100 100 0;Signal red", the colour as CMYK and
// its name. Empty when there is nothing to tell. It counts as long as the colour is still the same.
std::string ColorNote(const IVGColor& color);
IVGColor WithNote(const IVGColor& color, std::string_view note);
