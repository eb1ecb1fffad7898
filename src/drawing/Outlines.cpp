#include "drawing/Outlines.h"

#include <QFont>
#include <QFontDatabase>
#include <QFontInfo>
#include <QFontMetricsF>
#include <QPainterPath>
#include <QRawFont>
#include <QtEndian>
#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <tuple>

#include "base/Units.h"
#include "curves/Areas.h"
#include "curves/Clipping.h"
#include "curves/CurveEdit.h"
#include "curves/Winding.h"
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

// Every glyph is a box here, so that tests know the size of every text.
QPainterPath FixedGlyphs(const QString& line) {
  QPainterPath glyphs;
  double x = 0;
  for (const char32_t character : line.toStdU32String()) {
    if (character != U' ') glyphs.addRect(x, -0.7, 0.6, 0.7);
    x += 0.6;
  }
  return glyphs;
}

void AppendGlyphs(CurveData& curve, const QPainterPath& glyphs) {
  int path = -1;
  const auto point = [&](int i) -> TNodeSimple {
    const QPainterPath::Element element = glyphs.elementAt(i);
    return {element.x, -element.y};
  };
  for (int i = 0; i < glyphs.elementCount(); ++i) {
    switch (glyphs.elementAt(i).type) {
      case QPainterPath::MoveToElement:
        path = AddSubPath(curve, point(i));
        break;
      case QPainterPath::LineToElement:
        AppendLine(curve, path, point(i));
        break;
      case QPainterPath::CurveToElement:
        AppendCurve(curve, path, point(i + 2), point(i), point(i + 1));
        i += 2;
        break;
      case QPainterPath::CurveToDataElement:
        break;
    }
  }
}

// Some systems replace a missing "Impact" by these dingbats. Whoever wants them names them.
bool IsLostOnDingbats(const QString& family, const QString& shown) {
  constexpr QLatin1StringView kDingbats("D050000L");
  return shown.startsWith(kDingbats) && !family.startsWith(kDingbats, Qt::CaseInsensitive) &&
         !family.contains(QLatin1StringView("dingbats"), Qt::CaseInsensitive);
}

// Picks from a list of families the first one that is installed or has an installed substitute.
// Where none is named, Qt would take the first in the alphabet, and other programs take sans-serif.
QString FirstShown(const QString& families) {
  if (families.trimmed().isEmpty()) return "sans-serif";
  const auto shown = [](const QString& family) { return QFontInfo(QFont(family)).family(); };
  const bool isList = families.contains(',');
  if (!isList && !IsLostOnDingbats(families, shown(families))) return families;
  const QString lastResort = shown("No such font");
  if (!isList) return lastResort;
  for (const QString& name : families.split(',')) {
    const QString family = name.trimmed(), found = shown(family);
    if (IsLostOnDingbats(family, found)) continue;
    if (found != lastResort || found.compare(family, Qt::CaseInsensitive) == 0) return family;
  }
  return lastResort;
}

QFont FontFor(const TextSource& text, const QString& family) {
  QFont font(family);
  font.setBold(text.bold);
  font.setItalic(text.italic);
  font.setHintingPreference(QFont::PreferNoHinting);
  return font;
}

// Whether the font finds dashes, bullets, arrows and the like by their codes. Fonts for letters do.
bool HasSigns(const QRawFont& face) {
  constexpr char32_t kFirst = 0x2000, kEnd = 0x2800;
  return std::ranges::any_of(std::views::iota(kFirst, kEnd),
                             [&](char32_t character) { return face.supportsCharacter(character); });
}

// Where a font is installed twice, other programs leave out the one in the old Type 1 format, which
// has no kerning and no joined letters. Symbols need neither, and the newer file may find them by
// the codes of letters only. Qt tells the two apart by their makers, as in "Nimbus Sans [urw]". The
// upright and the slanted letters of one font may have different makers, so the style decides.
QString InBetterFormat(const TextSource& text, const QFont& font) {
  const auto has = [](const QRawFont& face, const char* table) {
    return !face.fontTable(table).isEmpty();
  };
  const QString family = QFontInfo(font).family();
  const qsizetype maker = family.indexOf('[');
  if (maker < 0) return font.family();
  const QRawFont shown = QRawFont::fromFont(font);
  const bool isOld = !has(shown, "head");
  if (!isOld && HasSigns(shown)) return font.family();
  for (const QString& other : QFontDatabase::families()) {
    const bool isSame = other.startsWith(family.first(maker + 1));
    if (!isSame || !QFontDatabase::styles(other).contains(shown.styleName())) continue;
    const QRawFont found = QRawFont::fromFont(FontFor(text, other));
    const bool isForLetters = has(found, "GPOS") || has(found, "GSUB") || has(found, "kern");
    if (isOld ? isForLetters : HasSigns(found)) return other;
  }
  return font.family();
}

constexpr double kUsualAscent = 0.73;  // of fonts that tell none

double ReadAscent(const QByteArray& table) {
  constexpr qsizetype kAscender = 68, kDescender = 70;
  if (table.size() < kDescender + 2) return kUsualAscent;
  const double ascent = qFromBigEndian<qint16>(table.constData() + kAscender);
  const double height = ascent - qFromBigEndian<qint16>(table.constData() + kDescender);
  return height > 0 ? ascent / height : kUsualAscent;
}

struct Face {
  QString family;  // as Qt finds it
  QString name;    // as messages call it
  double ascent = kUsualAscent;
};

// A text asks again for each of its letters.
const Face& FaceOf(const TextSource& text) {
  thread_local std::map<std::tuple<std::string, bool, bool>, Face> known;
  const auto [face, isNew] = known.try_emplace({text.font, text.bold, text.italic});
  if (isNew) {
    const QFont font = FontFor(text, FirstShown(QString::fromStdString(text.font)));
    const QString family = InBetterFormat(text, font);
    const QRawFont shown = QRawFont::fromFont(FontFor(text, family));
    face->second = {family, QRawFont::fromFont(font).familyName(),
                    ReadAscent(shown.fontTable("OS/2"))};
  }
  return face->second;
}

struct SizedFont {
  explicit SizedFont(const TextSource& text) : font(FontFor(text, FaceOf(text).family)) {
    if (fixedFont) return;
    // At the size of the font's design grid, Qt returns the glyphs' points without rounding them.
    const QRawFont shown = QRawFont::fromFont(font);
    unitsPerSize = std::max(shown.unitsPerEm(), 1000.0);
    isVariable = !shown.fontTable("fvar").isEmpty();
    font.setPixelSize(static_cast<int>(unitsPerSize));
  }
  double MillimetresPerUnit(const TextSource& text) const {
    return text.points * kPoint / unitsPerSize;
  }
  double WidthOf(const QString& line) const {
    return fixedFont ? 0.6 * static_cast<double>(line.toStdU32String().size())
                     : QFontMetricsF(font).horizontalAdvance(line);
  }

  QFont font;
  double unitsPerSize = 1;
  bool isVariable = false;  // Its letters are drawn in strokes that cross.
};

}  // namespace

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

namespace {

// Fonts let the strokes and accents of a letter overlap. The paths of one curve fill even-odd, so
// an overlap would become a hole, and a cutter would cut through the letter: such paths are welded.
CurveData WithoutOverlaps(CurveData letters, bool strokesCross) {
  std::vector<OwnedPath> paths;
  for (const CurvePath& path : letters.paths) paths.push_back({&path});
  std::int64_t work = 100'000'000;
  std::vector<std::pair<int, CurvePath>> result;  // each with its index in the text
  for (const std::vector<int>& near : Neighbourhoods(paths)) {
    CurveData letter;
    for (const int path : near) letter.paths.push_back(letters.paths[path]);
    std::vector<CurveData> solids = strokesCross ? std::vector{AreaByWinding(letter)}
                                                 : FilledByWinding(std::move(letter), work);
    std::vector<const CurveData*> areas;
    for (const CurveData& solid : solids) areas.push_back(&solid);
    CurveData whole = solids.size() > 1 ? Welded(areas) : std::move(solids[0]);
    for (std::size_t i = 0; i < whole.paths.size(); ++i) {
      result.emplace_back(near[std::min(i, near.size() - 1)], std::move(whole.paths[i]));
    }
  }
  std::ranges::stable_sort(result, {}, &std::pair<int, CurvePath>::first);
  letters.paths.clear();
  for (auto& [place, path] : result) letters.paths.push_back(std::move(path));
  return letters;
}

}  // namespace

void UseFixedFont(bool on) { fixedFont = on; }

CurveData TextOutline(const TextSource& text) {
  const SizedFont font(text);
  CurveData curve;
  double baseLine = 0;
  for (const std::string& textLine : ShownLines(text)) {
    const QString line = QString::fromStdString(textLine);
    QPainterPath glyphs;
    if (fixedFont) {
      glyphs = FixedGlyphs(line);
    } else {
      glyphs.addText(0, 0, font.font, line);
    }
    const double before = ShareBefore(text.align);
    glyphs.translate(before > 0 ? -before * font.WidthOf(line) : 0, baseLine);
    AppendGlyphs(curve, glyphs);
    baseLine += kLinePitch * font.unitsPerSize;
  }
  DropEmptyPaths(curve);
  for (std::size_t i = 0; i < curve.paths.size(); ++i) {
    SetClosed(curve, static_cast<int>(i), true);
    FindSmoothNodes(curve.paths[i]);
  }
  const double scale = font.MillimetresPerUnit(text);
  return WithoutOverlaps(Mapped(std::move(curve), {scale, 0, 0, scale, 0, 0}), font.isVariable);
}

std::optional<ShownFont> ShownFontOf(const TextSource& text) {
  if (fixedFont) return std::nullopt;
  const QRawFont font = QRawFont::fromFont(SizedFont(text).font);
  const auto isThere = [&](char32_t letter) {
    const QChar::Category kind = QChar::category(letter);
    const bool isAccent = kind == QChar::Mark_NonSpacing, isUnseen = kind == QChar::Other_Format;
    return letter <= ' ' || QChar::isSpace(letter) || isAccent || isUnseen ||
           font.supportsCharacter(letter);
  };
  return ShownFont{
      FaceOf(text).name.toStdString(),
      std::ranges::all_of(QString::fromStdString(text.text).toStdU32String(), isThere)};
}

std::string FirstFont() {
  const QString family = QFontInfo(QFont(QString())).family();
  return family.section(" [", 0, 0).toStdString();  // without its maker
}

bool IsShownInWeight(const TextSource& text, int weight) {
  const int shown = text.bold ? 700 : 400;
  if (fixedFont || weight == shown) return weight == shown;
  const QString family = QFontInfo(SizedFont(text).font).family();
  std::vector<int> weights;
  for (const QString& style : QFontDatabase::styles(family)) {
    weights.push_back(QFontDatabase::weight(family, style));
  }
  std::ranges::sort(weights);
  if (weights.empty()) return weight == shown;
  // For a missing weight a heavy font takes the next heavier one, another font the next lighter.
  const auto faceOf = [&](int asked) {
    const auto lighter = std::ranges::upper_bound(weights, asked);  // the one before it
    const auto heavier = std::ranges::lower_bound(weights, asked);
    const bool isHeavy = asked > 500 || lighter == weights.begin();
    return isHeavy && heavier != weights.end() ? *heavier : *std::prev(lighter);
  };
  return faceOf(weight) == faceOf(shown);
}

bool HasWeightAxis(const TextSource& text) {
  return QRawFont::fromFont(SizedFont(text).font).fontTable("fvar").contains("wght");
}

double WidthOfText(const TextSource& text) {
  const SizedFont font(text);
  return font.WidthOf(QString::fromStdString(text.text)) * font.MillimetresPerUnit(text);
}

double AscentOf(const TextSource& text) { return fixedFont ? kUsualAscent : FaceOf(text).ascent; }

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
