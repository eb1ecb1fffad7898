#include "cassette/current/Cassette2018.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/Rounding.h"
#include "base/Translate.h"
#include "base/Units.h"
#include "cassette/current/CustomPattern.h"
#include "cassette/methods/Blanks.h"
#include "cassette/methods/Holes.h"
#include "cassette/methods/Locks.h"
#include "cassette/methods/Mounts.h"

namespace cassette::current {
namespace {

struct UnitFormat {
  double millimetres;
  int decimals;
  const char* name;
};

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

// A method is a list of steps, in the order in which their shapes and refusals appear.
using Step = void (*)(Pattern&);

void MakeFirstPassLock(Pattern& pattern) { MakeLockPath(pattern, Pass::kFirst); }
void MakeSecondPassLock(Pattern& pattern) { MakeLockPath(pattern, Pass::kSecond); }

void CheckTwoFaces(Pattern& pattern) {
  if (FacesCanBeSplit(pattern.Parameters)) return;
  pattern.AddRefusal("Cannot create two faces with this parameters.");
}

void BuildFacadeTCorner(Pattern& pattern) {
  if (!CutOutsFit(pattern.Parameters)) {
    return pattern.AddRefusal("Cannot create with this parameters.");
  }
  DrawTCorner(pattern);
}

std::vector<Step> StepsOf(const CassetteParameters& p) {
  switch (p.MethodIndex) {
    case Method::kGrid:
      return {DrawGrid, AddWallMounts, AddCassetteLegend};
    case Method::kClassic:
      return {MakeSecondPassLock, p.HasPassAngle() ? DrawClassicWithAngles : DrawClassic,
              AddWallMounts, AddHolesClassic, AddCassetteLegend};
    case Method::kHoleOnEdge:
      return {MakeFirstPassLock, p.HasPassAngle() ? DrawHoleOnEdgeWithAngles : DrawHoleOnEdge,
              AddWallMounts, AddHolesHoleOnEdge, AddCassetteLegend};
    case Method::kHoleOnEdgeX:
      return {MakeFirstPassLock, DrawHoleOnEdgeX, AddWallMounts, AddHolesHoleOnEdgeX,
              AddCassetteLegend};
    case Method::kHoleOnEdgeV2:
      return {MakeFirstPassLock, DrawHoleOnEdgeV2, AddWallMounts, AddHolesHoleOnEdgeV2,
              AddCassetteLegend};
    case Method::kClassic3Tools:
      return {MakeSecondPassLock, DrawClassic3Tools, AddWallMounts, AddHolesClassic,
              AddCassetteLegend};
    case Method::kOverlapClassic:
      return {DrawOverlapClassic, AddWallMounts, AddHolesOverlapClassic, AddCassetteLegend};
    case Method::kOverlapHoleOnEdge:
      return {MakeFirstPassLock, DrawOverlapHoleOnEdge, AddHolesOverlap, AddCassetteLegend};
    case Method::kMounts:
      return {MakeFirstPassLock, AddFacadeMounts, DrawFacadeMounts, AddHolesOverlap,
              AddCassetteLegend};
    case Method::kMounts2:
      return {AddFacadeMounts, DrawFacadeMounts2, AddHolesFirstPass, AddCassetteLegend};
    case Method::kTriangle:
      return {DrawTriangle};
    case Method::kOverlap2:
      return {MakeFirstPassLock, AddFacadeMounts, DrawOverlap2, AddCassetteLegend};
    case Method::kOverlapDouble:
      return {AddFacadeMounts, DrawOverlapDouble, AddCassetteLegend};
    case Method::kOverlap3:
      return {CheckTwoFaces, AddFacadeMounts, DrawOverlap3, AddHolesOverlap, AddCassetteLegend};
    case Method::kTCorner:
      return {BuildFacadeTCorner};
    default:
      return {};
  }
}

}  // namespace

Pattern BuildCassette(const CassetteParameters& parameters, CustomShape& custom) {
  Pattern pattern(parameters);
  if (parameters.MethodIndex == Method::kCustomShape) BuildCustomShapeCassette(pattern, custom);
  for (const Step step : StepsOf(parameters)) step(pattern);
  return pattern;
}

Pattern BuildCassette(const CassetteParameters& parameters) {
  CustomShape rectangle;
  return BuildCassette(parameters, rectangle);
}

std::string PatternSizeCaption(const TRectDbl& box, Unit unit) {
  const UnitFormat format = FormatOf(unit);
  const auto text = [&](double millimetres) {
    constexpr double kNoise = 1e-6;  // 290 mm are 0.29 M, not 0.28.
    const double steps = std::pow(10, format.decimals);
    const auto whole = Trunc(millimetres / format.millimetres * steps, kNoise);
    return GeneralText(static_cast<double>(whole) / steps);
  };
  return TranslateText("Shape size") + ": " + text(box.Width()) + " x " + text(box.Height()) + " " +
         format.name;
}

std::string FormatLegendNumber(double millimetres, Unit unit) {
  const UnitFormat format = FormatOf(unit);
  return FixedText(millimetres / format.millimetres, format.decimals);
}

}  // namespace cassette::current
