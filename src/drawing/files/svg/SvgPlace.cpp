#include "drawing/files/svg/SvgPlace.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "base/Utf8.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/SvgStyle.h"

Affine ReadTransform(std::string_view text) {
  Affine all;
  while (true) {
    const std::size_t bracket = text.find('(');
    if (bracket == text.npos) return all;
    const std::string_view name = Trim(text.substr(0, bracket));
    NumberScanner scanner(text.substr(bracket + 1));
    std::vector<double> n;
    while (n.size() < 6) {
      const std::optional<double> next = scanner.Next();
      if (!next) break;
      n.push_back(*next);
    }
    if (!scanner.SkipMark(')')) return all;
    text = scanner.Rest();

    const auto turn = [&] { return n[0] * std::numbers::pi / 180; };
    Affine one;
    if (name.ends_with("matrix") && n.size() == 6) {
      one = {n[0], n[1], n[2], n[3], n[4], n[5]};
    } else if (n.empty()) {
      return all;
    } else if (name.ends_with("translate")) {
      one = {1, 0, 0, 1, n[0], n.size() > 1 ? n[1] : 0};
    } else if (name.ends_with("scale")) {
      one = {n[0], 0, 0, n.size() > 1 ? n[1] : n[0], 0, 0};
    } else if (name.ends_with("rotate")) {
      const double cosine = std::cos(turn()), sine = std::sin(turn());
      one = {cosine, sine, -sine, cosine, 0, 0};
      if (n.size() > 2) {
        one = Affine{1, 0, 0, 1, n[1], n[2]} * one * Affine{1, 0, 0, 1, -n[1], -n[2]};
      }
    } else if (name.ends_with("skewX")) {
      one.c = std::tan(turn());
    } else if (name.ends_with("skewY")) {
      one.b = std::tan(turn());
    }
    all = all * one;
  }
}

SvgViewport ViewportOf(const XmlNode& element, double width, double height) {
  SvgViewport view{width, height, {}};
  NumberScanner scanner(element.Get("viewBox"));
  const auto x = scanner.Next(), y = scanner.Next(), w = scanner.Next(), h = scanner.Next();
  if (!x || !y || !w || !h || !(*w > 0 && *h > 0)) return view;
  view.width = *w;
  view.height = *h;
  double sx = width / *w, sy = height / *h;
  double left = 0, top = 0;
  const std::string_view fit = element.Get("preserveAspectRatio");
  if (fit != "none") {
    const double both = fit.ends_with("slice") ? std::max(sx, sy) : std::min(sx, sy);
    const auto share = [&](std::string_view low, std::string_view high) {
      return fit.find(low) != fit.npos ? 0 : fit.find(high) != fit.npos ? 1 : 0.5;
    };
    left = (width - both * *w) * share("xMin", "xMax");
    top = (height - both * *h) * share("YMin", "YMax");
    sx = sy = both;
  }
  view.map = {sx, 0, 0, sy, left - sx * *x, top - sy * *y};
  return view;
}

bool IsPageSide(double millimetres) { return millimetres > 1e-3 && millimetres < 1e7; }

// A side that isn't told follows from the other one and the form of the content, then from the
// content's size. Drawings that tell nothing are A4.
SvgSheet SheetOf(const XmlNode& root) {
  const auto side = [&](const char* name) {
    const std::optional<SvgLength> length = ReadSvgLength(root.Get(name));
    const double size = length ? MillimetresOf(*length).value_or(0) : 0;
    return IsPageSide(size) ? size : 0;
  };
  SvgSheet sheet{{}, side("width"), side("height")};
  const SvgViewport content = ViewportOf(root, 0, 0);
  const bool hasForm = IsPageSide(content.width) && IsPageSide(content.height);
  if (hasForm) {
    const double form = content.height / content.width;
    if (sheet.width == 0) {
      sheet.width = sheet.height == 0 ? content.width * kSvgPixel : sheet.height / form;
    }
    if (sheet.height == 0) sheet.height = sheet.width * form;
  }
  if (!IsPageSide(sheet.width)) sheet.width = 210;
  if (!IsPageSide(sheet.height)) sheet.height = 297;
  sheet.view = ViewportOf(root, sheet.width, sheet.height);
  if (content.width == 0) {
    sheet.view = {
        sheet.width / kSvgPixel, sheet.height / kSvgPixel, {kSvgPixel, 0, 0, kSvgPixel, 0, 0}};
  }
  return sheet;
}
