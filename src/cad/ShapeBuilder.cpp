#include "cad/ShapeBuilder.h"

#include <utility>

#include "base/Fields.h"
#include "base/Numbers.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "bridge/FitInto.h"
#include "model/ShapesClass.h"

namespace cad {

namespace {

constexpr double kPitch = 1.1;  // Each listed shape takes so many times its size.

enum Field { kWidth, kHeight, kCount, kColor, kCaption, kFields };

// A circle has its diameter twice.
std::vector<std::string> ListedFields(std::string_view line, ListedKind kind) {
  const bool circles = kind == ListedKind::kCircles;
  std::vector<std::string> fields = FieldsOf(line, circles ? kFields - 1 : kFields);
  if (circles) fields.insert(fields.begin(), std::string(fields.front()));
  fields.resize(kFields);
  return fields;
}

// Spreadsheets also show 1300 as "1 300", "1'300" or "1300 mm".
bool IsMeantAsNumber(std::string_view field) {
  return InOurDigits(Trim(field)).find_first_of("0123456789.,") == 0;
}

CurveData RingSector(TNodeSimple centre, double outer, double inner, double sweep) {
  const auto at = [&](double radius, double angle) { return centre + Towards(angle) * radius; };
  CurveData sector;
  const int path = AddSubPath(sector, at(outer, 0));
  const auto addArc = [&](double radius, double from, double to) {
    for (const Bezier& arc : ArcAbout(centre, at(radius, from), at(radius, to), to - from))
      AppendCurve(sector, path, arc.end, arc.control1, arc.control2);
  };
  addArc(outer, 0, sweep);
  AppendLine(sector, path, at(inner, sweep));
  addArc(inner, sweep, 0);
  SetClosed(sector, path, true);
  return sector;
}

// The width at which the rows make a roughly square block.
double RowWidthOf(const std::vector<TOneR>& lines) {
  double widths = 0, highest = 0;
  for (const TOneR& line : lines) {
    widths += line.Count * line.Width * kPitch;
    highest = std::max(highest, line.Height * kPitch);
  }
  return std::sqrt(widths * highest);
}

IVGShape DrawListed(ListedKind kind, const TRectDbl& box, int color, const IVGLayer& layer) {
  const IVGShape shape = kind == ListedKind::kCircles
                             ? layer.CreateEllipse(box.Centre().X, box.Centre().Y, box.Width() / 2)
                             : layer.CreateRectangle(box.Left, box.Bottom, box.Right, box.Top);
  shape.Outline().SetWidth(kHairline);
  shape.Outline().SetColor(IVGColor::FromPacked(color));
  return shape;
}

IVGShape DrawCaption(std::string_view caption, const TRectDbl& box, const IVGLayer& layer) {
  constexpr double kFilled = 0.8, kPoints = 12;
  const TNodeSimple half = TNodeSimple{box.Width(), box.Height()} * (kFilled / 2);
  const IVGShape text = layer.CreateText(0, 0, caption, "Arial", kPoints);
  FitInto(text, MakeRect(box.Centre() - half, box.Centre() + half), FitMode::kLongestEdge);
  return text;
}

}  // namespace

void CreateConeDevelopment(const Cone& cone) {
  const auto [small, large] = std::minmax(cone.radius1, cone.radius2);
  const TNodeSimple foot{large, 0}, rim{small, cone.height};
  const auto apex = LineIntersection({0, 0}, {0, cone.height}, foot, rim);
  if (!apex) return;
  const double outer = Distance(*apex, foot), inner = Distance(*apex, rim);
  const double degrees = 360 * large / outer;  // The arc is as long as the large circle.
  const DocumentJob job{std::string(ProductCaption)};
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  if (inner < kSameNode)
    layer.CreatePie(apex->X, apex->Y, outer, 0, degrees);
  else
    layer.CreateCurve(IVGCurve::Create(RingSector(*apex, outer, inner, Radians(degrees))));
}

std::vector<TOneR> ReadShapeLines(std::string_view text, ListedKind kind, double unit) {
  std::vector<TOneR> lines;
  for (const std::string& line : SplitText(text, '\n')) {
    const std::vector<std::string> fields = ListedFields(line, kind);
    TOneR listed{ReadNumber(Trim(fields[kWidth])).value_or(0) * unit,
                 ReadNumber(Trim(fields[kHeight])).value_or(0) * unit,
                 ReadInteger(Trim(fields[kCount])).value_or(0),
                 ReadInteger(Trim(fields[kColor])).value_or(0),
                 std::string(Trim(fields[kCaption]))};
    if (listed.Width > 0 && listed.Height > 0 && listed.Count > 0) lines.push_back(listed);
  }
  return lines;
}

void RequirePlainNumbers(std::string_view text, ListedKind kind) {
  std::vector<std::string> sizes;
  for (const std::string& line : SplitText(text, '\n')) {
    const std::vector<std::string> fields = ListedFields(line, kind);
    if (!std::all_of(fields.begin(), fields.begin() + kColor, IsMeantAsNumber)) continue;
    for (const Field size : {kWidth, kHeight}) {
      if (!ReadNumber(fields[size])) RefuseNumber(fields[size]);
      sizes.push_back(fields[size]);
    }
    if (!ReadInteger(fields[kCount])) RefuseNumber(fields[kCount]);
  }
  RefuseGrouped(sizes);
}

std::int64_t CountOf(const std::vector<TOneR>& lines) {
  std::int64_t count = 0;
  for (const TOneR& line : lines) count += line.Count;
  return count;
}

void CreateShapesFromLines(ListedKind kind, const std::vector<TOneR>& lines, bool group,
                           Progress& progress) {
  DocumentJob job{std::string(ProductCaption)};
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const IVGLayer legend =
      group ? layer : ActiveDocument().ActivePage().EnsureLayer("Zelk_LegendLayer42");
  layer.Activate();
  const double rowWidth = RowWidthOf(lines), total = static_cast<double>(CountOf(lines));
  TNodeSimple corner;
  double rowHeight = 0, drawn = 0;
  for (const TOneR& line : lines) {
    for (int copy = 0; copy < line.Count; ++copy) {
      if (!progress.Step(drawn++ / total)) return job.TakeBack();
      const TRectDbl box = MakeRect(corner, corner + TNodeSimple{line.Width, line.Height});
      IVGShapeRange parts({DrawListed(kind, box, line.Color, layer)});
      if (!line.Caption.empty()) parts.Add(DrawCaption(line.Caption, box, legend));
      if (group && parts.Count() > 1) parts.Group();
      corner.X += line.Width * kPitch;
      rowHeight = std::max(rowHeight, line.Height * kPitch);
      if (corner.X > rowWidth) corner = {0, corner.Y + std::exchange(rowHeight, 0)};
    }
  }
}

}  // namespace cad
