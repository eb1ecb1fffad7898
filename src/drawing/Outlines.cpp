#include "drawing/Outlines.h"

#include <QFont>
#include <QFontInfo>
#include <algorithm>
#include <cmath>
#include <ranges>

#include "base/Units.h"
#include "curves/CurveEdit.h"
#include "drawing/Glyphs.h"
#include "drawing/Paragraphs.h"

namespace {

constexpr double kArcHandle = 0.5522847498307936;  // of a quarter circle, times the radius

// Appends a quarter ellipse to `end`, whose tangents at both ends point to `corner`.
void AppendQuarter(CurveData& curve, TNodeSimple corner, TNodeSimple end) {
  const TNodeSimple start = curve.paths.back().nodes.back().position;
  AppendCurve(curve, 0, end, start + (corner - start) * kArcHandle,
              end + (corner - end) * kArcHandle);
}

void MakeSmooth(CurvePath& path) {
  for (CurveNode& node : path.nodes) node.type = VGNodeType::Smooth;
}

// Where the arcs of a side begin and end. Half circles meet in one point.
struct Inset {
  double low, high;
};
Inset InsetOf(double low, double high, double radius) {
  const double middle = (low + high) / 2;
  if (high - low - 2 * radius < 1e-9) return {middle, middle};
  return {low + radius, high - radius};
}

CurveData SharpRectangle(const TRectDbl& box) {
  CurveData curve;
  AddSubPath(curve, {box.Left, box.Bottom});
  curve.paths[0].nodes.reserve(5);  // Some drawings hold a million of these.
  AppendLine(curve, 0, {box.Left, box.Top});
  AppendLine(curve, 0, {box.Right, box.Top});
  AppendLine(curve, 0, {box.Right, box.Bottom});
  AppendLine(curve, 0, {box.Left, box.Bottom});
  SetClosed(curve, 0, true);
  return curve;
}

// The path starts at the centre. Its arc is made of pieces of an eighth turn at most: those of a
// quarter turn would stray by 0.27 mm from a radius of one metre.
CurveData PieOutline(const EllipseSource& pie) {
  constexpr double kLongestPiece = 45;  // degrees
  const int pieces = static_cast<int>(std::ceil(pie.sweep / kLongestPiece));
  const double step = pie.sweep / pieces;
  const auto rim = [&](int piece) -> TNodeSimple {
    const double angle = Radians(pie.start + piece * step);
    return Towards(angle);
  };
  CurveData curve;
  AddSubPath(curve, {});
  AppendLine(curve, 0, rim(0));
  for (int i = 0; i < pieces; ++i) {
    for (const Bezier& arc : ArcAbout({}, rim(i), rim(i + 1), Radians(step))) {
      AppendCurve(curve, 0, arc.end, arc.control1, arc.control2);
    }
  }
  SetClosed(curve, 0, true);
  FindSmoothNodes(curve.paths[0]);
  return Mapped(std::move(curve), {pie.rx, 0, 0, pie.ry, 0, 0});
}

}  // namespace

CurveData RectangleOutline(const TRectDbl& box, double radius) {
  radius = std::min({radius, box.Width() / 2, box.Height() / 2});
  if (!(radius > 0)) return SharpRectangle(box);
  const Inset x = InsetOf(box.Left, box.Right, radius);
  const Inset y = InsetOf(box.Bottom, box.Top, radius);
  CurveData curve;
  AddSubPath(curve, {box.Left, y.low});
  AppendLine(curve, 0, {box.Left, y.high});
  AppendQuarter(curve, {box.Left, box.Top}, {x.low, box.Top});
  AppendLine(curve, 0, {x.high, box.Top});
  AppendQuarter(curve, {box.Right, box.Top}, {box.Right, y.high});
  AppendLine(curve, 0, {box.Right, y.low});
  AppendQuarter(curve, {box.Right, box.Bottom}, {x.high, box.Bottom});
  AppendLine(curve, 0, {x.low, box.Bottom});
  AppendQuarter(curve, {box.Left, box.Bottom}, {box.Left, y.low});
  SetClosed(curve, 0, true);
  MakeSmooth(curve.paths[0]);
  return curve;
}

CurveData EllipseOutline(const EllipseSource& ellipse) {
  if (ellipse.sweep > 0) return PieOutline(ellipse);
  const double rx = ellipse.rx, ry = ellipse.ry;
  CurveData curve;
  AddSubPath(curve, {rx, 0});
  AppendQuarter(curve, {rx, -ry}, {0, -ry});
  AppendQuarter(curve, {-rx, -ry}, {-rx, 0});
  AppendQuarter(curve, {-rx, ry}, {0, ry});
  AppendQuarter(curve, {rx, ry}, {rx, 0});
  SetClosed(curve, 0, true);
  MakeSmooth(curve.paths[0]);
  return curve;
}

namespace {

bool fixedFont = false;

// Every letter is a box here, so that tests know the size of every text.
constexpr double kFixedAscent = 0.73;

SetLine SetBoxes(const TextSource& font, std::string_view line) {
  SetLine set;
  for (std::size_t i = 0; i < line.size(); ++i) {
    if (i > 0 && (line[i] & 0xC0) == 0x80) {  // goes on with a letter
      ++set.clusters.back().end;
      continue;
    }
    const double x = set.width;
    const std::size_t path = set.letters.paths.size();
    if (line[i] != ' ') {
      const int box = AddSubPath(set.letters, {x, 0.7});
      for (const TNodeSimple corner : {TNodeSimple{x + 0.6, 0.7}, {x + 0.6, 0}, {x, 0}})
        AppendLine(set.letters, box, corner);
      SetClosed(set.letters, box, true);
    }
    const double width = 0.6 + font.spacing + (line[i] == ' ' ? font.wordSpacing : 0);
    set.clusters.push_back({i, i + 1, x, width, path, set.letters.paths.size()});
    set.width += width;
  }
  return set;
}

}  // namespace

SetLine LineOfText(const TextSource& font, std::string_view line) {
  return fixedFont ? SetBoxes(font, line) : SetLetters(font, line);
}

std::vector<std::string> LinesOf(std::string_view text) {
  std::vector<std::string> lines(1);
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\r' || text[i] == '\n') {
      if (text.substr(i, 2) == "\r\n") ++i;
      lines.emplace_back();
    } else {
      lines.back() += text[i];
    }
  }
  return lines;
}

void UseFixedFont(bool on) { fixedFont = on; }

CurveData OutlineOfLetters(CurveData letters, double points) {
  const double scale = points * kPoint;
  return Mapped(std::move(letters), {scale, 0, 0, scale, 0, 0});
}

namespace {

void AppendLetters(std::vector<CurveData>& letters, SetLine line, const Affine& place) {
  const auto paths = std::make_move_iterator(line.letters.paths.begin());
  for (const SetCluster& cluster : line.clusters) {
    CurveData letter{{paths + static_cast<std::ptrdiff_t>(cluster.firstPath),
                      paths + static_cast<std::ptrdiff_t>(cluster.endPath)}};
    letters.push_back(Mapped(std::move(letter), place));
  }
}

}  // namespace

CurveData TextOutline(const TextSource& text) {
  std::vector<CurveData> letters;
  double baseLine = 0;
  const std::vector<std::string> lines = ShownLines(text);
  for (const std::string& textLine : lines) {
    SetLine line = LineOfText(text, textLine);
    // Inkscape aligns the room behind the last letter of a line, but not of the text.
    const double width = line.width - (&textLine == &lines.back() ? text.spacing : 0);
    const Affine place{1, 0, 0, 1, -ShareBefore(text.align) * width, baseLine};
    AppendLetters(letters, std::move(line), place);
    baseLine -= kLinePitch;
  }
  return OutlineOfLetters(JoinedLetters(std::move(letters)), text.points);
}

std::optional<ShownFont> ShownFontOf(const TextSource& text) {
  if (fixedFont) return std::nullopt;
  const Face& face = FaceOf(text);
  return ShownFont{face.family, face.isAsked, HasLetters(text, text.text)};
}

std::string FirstFont() {
  const QString family = QFontInfo(QFont(QString())).family();
  return family.section(" [", 0, 0).toStdString();  // without its maker
}

double WidthOfText(const TextSource& text) {
  const double width =
      fixedFont ? SetBoxes(text, text.text).width : WidthOfLetters(text, text.text);
  return width * text.points * kPoint;
}

double AscentOf(const TextSource& text) { return fixedFont ? kFixedAscent : FaceOf(text).ascent; }

double ShareBefore(TextAlign align) { return static_cast<int>(align) / 2.0; }

namespace {

struct OutlineMaker {
  CurveData operator()(std::monostate) const { return {}; }
  CurveData operator()(const RectangleSource& rectangle) const {
    return RectangleOutline({0, rectangle.height, rectangle.width, 0}, rectangle.radius);
  }
  CurveData operator()(const EllipseSource& ellipse) const { return EllipseOutline(ellipse); }
  CurveData operator()(const TextSource& text) const { return TextOutline(text); }
  CurveData operator()(const PictureSource& picture) const {
    return SharpRectangle({0, picture.height, picture.width, 0});
  }
};

}  // namespace

CurveData OutlineOf(const ShapeSource& source) { return std::visit(OutlineMaker{}, source); }
