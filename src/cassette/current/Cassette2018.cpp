#include "cassette/current/Cassette2018.h"

#include <array>

#include "base/Numbers.h"
#include "base/Rounding.h"
#include "base/Translate.h"
#include "base/Units.h"
#include "cassette/current/CustomPattern.h"
#include "cassette/methods/Blanks.h"
#include "cassette/methods/Fit.h"
#include "cassette/methods/Holes.h"
#include "cassette/methods/Locks.h"
#include "cassette/methods/Mounts.h"

namespace cassette::current {
namespace {

UnitFormat FormatOf(Unit unit) {
  if (unit == Unit::kMetre) return {1000, 2, "M"};
  if (unit == Unit::kInch) return {kInch, 2, "inch"};
  if (unit == Unit::kCentimetre) return {10, 1, "CM"};
  return {1, 0, "mm"};
}

// The size of a face, written in its middle.
void AddLegendText(Pattern& pattern, double left, double width) {
  const CassetteParameters& p = pattern.Parameters;
  const std::string text =
      FormatLegendNumber(width, p.ecUnits) + "x" + FormatLegendNumber(p.PH, p.ecUnits);
  TZelkOneShape legend;
  legend.Curve.AddPathText(text, 1, 0, 0);
  legend.SetWidth(std::min(width, p.PH) / 3, {}, true);
  legend.Move(left + (width - legend.Width()) / 2, p.Y2 + (p.PH - legend.Height()) / 2);
  pattern.AddShape(std::move(legend), kThirdColor);
}

void AddCassetteLegend(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (!p.AddLegend) return;
  AddLegendText(pattern, p.X2 + (p.HasAdditionalFace() ? p.PW2 : 0), p.PW);
  if (p.HasAdditionalFace()) AddLegendText(pattern, p.X2, p.PW2);
}

void BuildCassetteGrid(Pattern& pattern) {
  DrawGrid(pattern);
  AddWallMounts(pattern);
  AddCassetteLegend(pattern);
}

void BuildCassetteClassic(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kSecond);
  pattern.Parameters.HasPassAngle() ? DrawClassicWithAngles(pattern) : DrawClassic(pattern);
  AddWallMounts(pattern);
  AddHolesClassic(pattern);
  AddCassetteLegend(pattern);
}

void BuildCassetteHoleOnEdge(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kFirst);
  pattern.Parameters.HasPassAngle() ? DrawHoleOnEdgeWithAngles(pattern) : DrawHoleOnEdge(pattern);
  AddWallMounts(pattern);
  AddHolesHoleOnEdge(pattern);
  AddCassetteLegend(pattern);
}

void BuildCassetteHoleOnEdgeX(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kFirst);
  DrawHoleOnEdgeX(pattern);
  AddWallMounts(pattern);
  AddHolesHoleOnEdgeX(pattern);
  AddCassetteLegend(pattern);
}

void BuildCassetteHoleOnEdgeV2(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kFirst);
  DrawHoleOnEdgeV2(pattern);
  AddWallMounts(pattern);
  AddHolesHoleOnEdgeV2(pattern);
  AddCassetteLegend(pattern);
}

void BuildCassetteClassic3Tools(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kSecond);
  DrawClassic3Tools(pattern);
  AddWallMounts(pattern);
  AddHolesClassic(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeOverlapClassic(Pattern& pattern) {
  DrawOverlapClassic(pattern);
  AddWallMounts(pattern);
  AddHolesOverlapClassic(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeOverlapHoleOnEdge(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kFirst);
  DrawOverlapHoleOnEdge(pattern);
  AddHolesOverlap(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeMounts(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kFirst);
  AddFacadeMounts(pattern, DrawFacadeMounts);
  DrawFacadeMounts(pattern);
  AddHolesOverlap(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeMounts2(Pattern& pattern) {
  AddFacadeMounts(pattern, DrawFacadeMounts2);
  DrawFacadeMounts2(pattern);
  AddHolesFirstPass(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeTriangle(Pattern& pattern) { DrawTriangle(pattern); }

void BuildFacadeOverlap2(Pattern& pattern) {
  MakeLockPath(pattern, Pass::kFirst);
  AddFacadeMounts(pattern, DrawOverlap2);
  DrawOverlap2(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeOverlapDouble(Pattern& pattern) {
  AddFacadeMounts(pattern, DrawOverlapDouble);
  DrawOverlapDouble(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeOverlap3(Pattern& pattern) {
  if (!FacesCanBeSplit(pattern.Parameters)) {
    pattern.AddRefusal("Cannot create two faces with this parameters.");
  }
  AddFacadeMounts(pattern, DrawOverlap3);
  DrawOverlap3(pattern);
  AddHolesOverlap(pattern);
  AddCassetteLegend(pattern);
}

void BuildFacadeTCorner(Pattern& pattern) {
  if (!CutOutsFit(pattern.Parameters)) {
    return pattern.AddRefusal("Cannot create with this parameters.");
  }
  DrawTCorner(pattern);
}

// The builders stand in the order of the methods. The custom method has none here: it needs its
// shape.
constexpr std::array kBuilders{
    BuildCassetteGrid,         BuildCassetteClassic,         BuildCassetteHoleOnEdge,
    BuildCassetteHoleOnEdgeX,  BuildCassetteHoleOnEdgeV2,    BuildCassetteClassic3Tools,
    BuildFacadeOverlapClassic, BuildFacadeOverlapHoleOnEdge, BuildFacadeMounts,
    BuildFacadeMounts2,        BuildFacadeTriangle,          BuildFacadeOverlap2,
    BuildFacadeOverlapDouble,  BuildFacadeOverlap3,          BuildFacadeTCorner};
static_assert(kBuilders.size() == static_cast<std::size_t>(Method::kCustomShape));

}  // namespace

Pattern BuildCassette(const CassetteParameters& parameters, CustomShape& custom) {
  Pattern pattern(parameters);
  if (parameters.MethodIndex == Method::kCustomShape) {
    BuildCustomShapeCassette(pattern, custom);
  } else {
    kBuilders.at(static_cast<std::size_t>(parameters.MethodIndex))(pattern);
  }
  CheckOutline(pattern);
  return pattern;
}

Pattern BuildCassette(const CassetteParameters& parameters) {
  CustomShape rectangle;
  return BuildCassette(parameters, rectangle);
}

std::string PatternSizeCaption(const TRectDbl& box, Unit unit) {
  const UnitFormat format = FormatOf(unit);
  const auto text = [&](double millimetres) {
    return GeneralText(CutToDecimals(millimetres, format.decimals, format.millimetres));
  };
  const std::string size =
      TranslateText("Shape size") + ": " + text(box.Width()) + " x " + text(box.Height());
  return box.Width() > 0 ? size + " " + format.name : size;
}

std::string FormatLegendNumber(double millimetres, Unit unit) {
  return FormatOf(unit).Number(millimetres);
}

}  // namespace cassette::current
