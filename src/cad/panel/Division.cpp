// Cuts a path in two at a length, or into pieces of equal length.
#include "base/Numbers.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "cad/Common.h"
#include "cad/panel/Commands.h"
#include "cad/panel/OneCurve.h"
#include "curves/CurveMeasure.h"

namespace cad {

namespace {

IVGShape TheSelectedPath() {
  const IVGShape shape = TheSelectedCurve();
  if (shape.Curve().SubPaths().Count() > 1) Refuse(texts::kSelectOnePath);
  return shape;
}

std::string AskNumber(std::string_view prompt, std::string_view unit = {}) {
  std::string text = TranslateText(prompt);
  if (!unit.empty()) text.append(" (").append(unit).append(")");
  const std::string answer(Trim(AskText(text, "0").value_or("0")));
  if (LooksGrouped(answer)) Refuse(kNoThousands);
  return answer;
}

// The pieces are cut off from the end, so that every cut is measured from the start of the path
// and errors don't add up.
CurveData InEqualParts(CurveData curve, int count) {
  const double piece = LengthOf(curve) / count;
  if (piece < 2 * kSameNode) Refuse(texts::kBadParameters);
  SetClosed(curve, 0, false);
  for (int i = count - 1; i > 0; --i) {
    const PathPlace place = PlaceAt(curve.paths.front(), piece * i);
    const std::uint32_t node = InsertNode(curve, 0, place.segment, place.parameter);
    BreakAtNode(curve, FindNode(curve, node, {0, place.segment}).value());
  }
  return curve;
}

}  // namespace

void CadCutFromCurve() {
  const IVGShape shape = TheSelectedPath();
  const double offset = ReadNumber(AskNumber("Input offset", RulerUnitName())).value_or(0);
  if (offset == 0) return;
  const DocumentJob job(CadStepName(), {.unit = ActiveDocument().RulerUnit(), .batch = false});
  const IVGSubPath path = shape.Curve().SubPaths()(1);
  if (offset > path.Length())
    return ShowError(TranslateText("Offset is bigger then curve length."));
  path.AddNodeAt(offset).Break();
  shape.BreakApart();
}

void CadBreakToEqualParts() {
  const IVGShape shape = TheSelectedPath();
  const int count = ReadInteger(AskNumber("Input segment count")).value_or(0);
  if (count <= 1 || !AgreesToCount(count)) return;
  const DocumentJob job(CadStepName());
  shape.SetCurve(IVGCurve::Create(InEqualParts(shape.Curve().View(), count)));
  shape.BreakApart();
}

}  // namespace cad
