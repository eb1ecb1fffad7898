#include "drawing/files/svg/SvgPlace.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "base/Utf8.h"
#include "drawing/files/Files.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/SvgStyle.h"

Affine About(TNodeSimple centre, const Affine& map) {
  return Affine{1, 0, 0, 1, centre.X, centre.Y} * map * Affine{1, 0, 0, 1, -centre.X, -centre.Y};
}

namespace {

constexpr double kOldPixel = kInch / 90;  // of Sodipodi, and of Inkscape before 0.92

// Style sheets give units to the numbers. Lengths come out in user units, angles in degrees.
std::optional<double> NextArgument(NumberScanner& scanner) {
  const std::optional<double> number = scanner.Next();
  if (!number) return std::nullopt;
  const std::string_view rest = scanner.Rest();
  const std::string_view unit =
      rest.substr(0, rest.find_first_not_of("abcdefghijklmnopqrstuvwxyz"));
  scanner = NumberScanner(rest.substr(unit.size()));
  if (unit.empty() || unit == "px" || unit == "deg") return number;
  if (unit == "rad") return Degrees(*number);
  if (unit == "grad") return *number * 0.9;
  if (unit == "turn") return *number * 360;
  const std::optional<double> millimetres = MillimetresOf({*number, unit});
  return millimetres ? std::optional(*millimetres / kSvgPixel) : std::nullopt;
}

std::optional<Affine> TransformNamed(std::string_view name, const std::vector<double>& n) {
  if (n.empty()) return std::nullopt;
  const double second = n.size() > 1 ? n[1] : 0, turn = Radians(n[0]);
  if (name == "matrix" && n.size() == 6) return Affine{n[0], n[1], n[2], n[3], n[4], n[5]};
  if (name == "translate" || name == "translateX") return Affine{1, 0, 0, 1, n[0], second};
  if (name == "translateY") return Affine{1, 0, 0, 1, 0, n[0]};
  if (name == "scale") return Affine{n[0], 0, 0, n.size() > 1 ? second : n[0], 0, 0};
  if (name == "scaleX") return Affine{n[0], 0, 0, 1, 0, 0};
  if (name == "scaleY") return Affine{1, 0, 0, n[0], 0, 0};
  if (name == "rotateX") return Affine{1, 0, 0, std::cos(turn), 0, 0};  // seen from the front
  if (name == "rotateY") return Affine{std::cos(turn), 0, 0, 1, 0, 0};
  if (name == "skew" || name == "skewX")
    return Affine{1, std::tan(Radians(second)), std::tan(turn), 1, 0, 0};
  if (name == "skewY") return Affine{1, std::tan(turn), 0, 1, 0, 0};
  if (name != "rotate") return std::nullopt;
  const Affine turned{std::cos(turn), std::sin(turn), -std::sin(turn), std::cos(turn), 0, 0};
  return n.size() > 2 ? About({n[1], n[2]}, turned) : turned;
}

// Takes the transforms off the front of the text, up to the first that is not understood.
Affine TakeTransforms(std::string_view& text) {
  Affine all;
  for (std::size_t bracket = text.find('('); bracket != text.npos; bracket = text.find('(')) {
    NumberScanner scanner(text.substr(bracket + 1));
    std::vector<double> numbers;
    while (!scanner.SkipMark(')')) {
      const std::optional<double> next = NextArgument(scanner);
      if (!next) return all;
      numbers.push_back(*next);
    }
    const std::optional<Affine> one = TransformNamed(Trim(text.substr(0, bracket)), numbers);
    if (!one) return all;
    all = all * *one;
    scanner.SkipBlanks();
    text = scanner.Rest();
  }
  return all;
}

TNodeSimple OriginOf(std::string_view text, double width, double height) {
  const std::size_t blank = std::min(text.find(' '), text.size());
  std::string_view x = text.substr(0, blank), y = Trim(text.substr(blank));
  if (x == "top" || x == "bottom" || y == "left" || y == "right") std::swap(x, y);
  return {PlaceOn(x, width), PlaceOn(y, height)};
}

}  // namespace

double PlaceOn(std::string_view word, double whole) {
  if (word == "left" || word == "top") return 0;
  if (word == "right" || word == "bottom") return whole;
  return UserUnitsOf(word, whole).value_or(whole / 2);
}

double ReadAngle(std::string_view text) {
  NumberScanner scanner(text);
  return NextArgument(scanner).value_or(0);
}

Affine ReadTransform(std::string_view text) { return TakeTransforms(text); }

Affine TransformOf(const SvgStyle& style, double width, double height, LeftOut& leftOut) {
  std::string_view text = style[SvgProperty::kTransform];
  const Affine map = TakeTransforms(text);
  const std::string_view box = style[SvgProperty::kTransformBox];
  const bool isAboutOwnBox = !box.empty() && box != "view-box" && map != Affine();
  if (isAboutOwnBox || (!text.empty() && text != "none")) leftOut.Add("the place of some shapes");
  const std::string_view origin = style[SvgProperty::kTransformOrigin];
  return origin.empty() ? map : About(OriginOf(origin, width, height), map);
}

Affine FitToWindow(TNodeSimple window, TNodeSimple size, std::string_view fit) {
  const double sx = window.X / size.X, sy = window.Y / size.Y;
  if (fit.starts_with("none")) return {sx, 0, 0, sy, 0, 0};
  const double both = IsCutOff(fit) ? std::max(sx, sy) : std::min(sx, sy);
  const auto share = [&](std::string_view low, std::string_view high) {
    return fit.find(low) != fit.npos ? 0 : fit.find(high) != fit.npos ? 1 : 0.5;
  };
  const TNodeSimple room = window - size * both;
  return {both, 0, 0, both, room.X * share("xMin", "xMax"), room.Y * share("YMin", "YMax")};
}

SvgViewport ViewportOf(const XmlNode& element, double width, double height) {
  SvgViewport view{width, height, {}};
  NumberScanner scanner(element.Get("viewBox"));
  const auto x = scanner.Next(), y = scanner.Next(), w = scanner.Next(), h = scanner.Next();
  if (!x || !y || !w || !h || !(*w > 0 && *h > 0)) return view;
  view.width = *w;
  view.height = *h;
  view.map = FitToWindow({width, height}, {*w, *h}, element.Get("preserveAspectRatio"));
  view.map.e -= view.map.a * *x;
  view.map.f -= view.map.d * *y;
  return view;
}

bool IsPageSide(double millimetres) { return millimetres > 1e-3 && millimetres < 1e7; }

namespace {

bool Holds(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// Adobe's programs note an object's name beside the id that they make of it.
bool HasAdobeName(const XmlNode& element) {
  std::string name(element.Get("data-name"));
  std::ranges::replace(name, ' ', '_');
  return !name.empty() && element.Get("id").starts_with(name);
}

// Web pages that make barcodes tell the same place, but whole pixels and nothing of blanks.
bool HasAdobePlace(const XmlNode& root) {
  if (root.Get("x") != "0px") return false;
  const std::optional<SvgLength> width = ReadSvgLength(root.Get("width"));
  const bool isWhole = width && width->unit != "%" && width->value == std::round(width->value);
  // The second name is that of files which declare the prefix.
  return !isWhole || !root.Get("xml:space").empty() || !root.Get("other:space").empty();
}

// Whether one of Adobe's programs saved the file last. Its signature is often stripped, so other
// marks count too. Programs that change such a file keep the marks, but add their own. Illustrator
// itself keeps those of others, though it never calls a file "standalone".
bool IsFromAdobe(const XmlNode& root, std::string_view head) {
  constexpr std::string_view kMarksOfOthers[] = {"inkscape:version", "sodipodi:version",
                                                 "xmlns:svg", "xmlns:bx"};
  const bool isChanged = std::ranges::any_of(
      kMarksOfOthers, [&](std::string_view mark) { return !root.Get(mark).empty(); });
  if (Holds(head, "Generator: Adobe Illustrator")) return !isChanged || !Holds(head, "standalone=");
  if (isChanged || Holds(head, "Generator:") || Holds(head, "Created with")) return false;
  const XmlNode* group = root.firstChild;
  while (group && group->name != "g") group = group->next;
  return root.Get("id") == "Layer_1" || HasAdobePlace(root) ||
         !root.Get("enable-background").empty() || Holds(root.Get("style"), "enable-background") ||
         !root.Get("data-name").empty() || (group && HasAdobeName(*group));
}

// Whole pixels tell nothing.
bool HasWholeSides(double width, double height, double pixel, double millimetres) {
  return std::ranges::all_of(std::array{width, height}, [&](double pixels) {
    constexpr double kRounding = 2e-4;  // mm
    return pixels != std::round(pixels) &&
           std::abs(std::remainder(pixels * pixel, millimetres)) < kRounding;
  });
}

// Both sides of a page may be whole millimetres with one size of the pixel only, as with
// 744.09448 x 1052.3622, which is A4 at 90 to the inch.
double PixelOfPage(double width, double height) {
  for (const double pixel : {kSvgPixel, kOldPixel, kPoint}) {
    if (HasWholeSides(width, height, pixel, 1)) return pixel;
  }
  return kSvgPixel;
}

// The length of a pixel, in mm, to the program that saved the file last. 96 to the inch is right
// unless the file clearly tells another one.
double PixelOf(const XmlNode& root, std::string_view head) {
  if (IsFromAdobe(root, head)) return kPoint;
  if (const auto version = ReadSvgLength(root.Get("inkscape:version")))
    return version->value < 0.92 ? kOldPixel : kSvgPixel;
  if (!root.Get("sodipodi:version").empty() || Holds(head, "Created with Sodipodi"))
    return kOldPixel;
  // OpenSCAD draws in millimetres, which its older versions don't say.
  if (Holds(head, "<title>OpenSCAD Model")) return 1;
  const auto side = [&](const char* name, double content) {
    const std::optional<SvgLength> length = ReadSvgLength(root.Get(name));
    if (!length || length->unit == "%") return content;
    return length->unit.empty() || length->unit == "px" ? length->value : 0;
  };
  const SvgViewport content = ViewportOf(root, 0, 0);
  const double width = side("width", content.width), height = side("height", content.height);
  // Inkscape counts 96 to the inch since it writes view boxes. Its sheets of PDF files may have
  // halves or quarters of a millimetre, as half an A4 sheet has, and seem whole with another pixel.
  const bool isNewInkscape = Holds(head, "Created with Inkscape") && !root.Get("viewBox").empty();
  if (isNewInkscape && HasWholeSides(width, height, kSvgPixel, 0.25)) return kSvgPixel;
  return PixelOfPage(width, height);
}

}  // namespace

// The plain files of Inkscape tell no version, but still declare "svg:". So do a few other
// programs, which hardly ever give the root an id. Where a script took that off, Inkscape's own
// prefix is left, but SVG-edit may leave it, too, in a drawing that it has changed. A version with
// another prefix is an old one, whose address somebody has changed.
SvgProgram ProgramOf(const XmlNode& root, std::string_view head) {
  if (IsFromWriteSvg(head)) return SvgProgram::kThis;
  if (!root.Get("inkscape:version").empty()) {
    const std::optional<SvgLength> version = ReadSvgLength(root.Get("inkscape:version"));
    return version && version->value >= 1 ? SvgProgram::kInkscape : SvgProgram::kOldInkscape;
  }
  const bool isNamed =
      !root.Get("id").empty() || (!root.Get("xmlns:inkscape").empty() && !Holds(head, "SVG-edit"));
  if (!isNamed || root.Get("xmlns:svg").empty() || !root.Get("other:version").empty())
    return SvgProgram::kOther;
  // Without a window, Inkscape also saves whole files that tell no version.
  return root.Get("sodipodi:docname").empty() ? SvgProgram::kPlainInkscape : SvgProgram::kInkscape;
}

// A missing width or height follows from the other one and the proportions of the view box, or else
// from the view box's size. A file that gives none of these is A4.
SvgSheet SheetOf(const XmlNode& root, std::string_view head) {
  const double pixel = PixelOf(root, head);
  const auto side = [&](const char* name) {
    const std::optional<SvgLength> length = ReadSvgLength(root.Get(name));
    const bool isInPixels = length && (length->unit.empty() || length->unit == "px");
    const double size = isInPixels ? length->value * pixel
                        : length   ? MillimetresOf(*length).value_or(0)
                                   : 0;
    return IsPageSide(size) ? size : 0;
  };
  SvgSheet sheet{{}, side("width"), side("height")};
  const SvgViewport content = ViewportOf(root, 0, 0);
  const bool hasForm = IsPageSide(content.width) && IsPageSide(content.height);
  if (hasForm) {
    const double form = content.height / content.width;
    if (sheet.width == 0) {
      sheet.width = sheet.height == 0 ? content.width * pixel : sheet.height / form;
    }
    if (sheet.height == 0) sheet.height = sheet.width * form;
  }
  if (!IsPageSide(sheet.width)) sheet.width = 210;
  if (!IsPageSide(sheet.height)) sheet.height = 297;
  sheet.view = ViewportOf(root, sheet.width, sheet.height);
  if (content.width == 0) {
    sheet.view = {sheet.width / pixel, sheet.height / pixel, {pixel, 0, 0, pixel, 0, 0}};
  }
  return sheet;
}
