/*
 * Rounds whole outlines by offsetting them out and in again, and draws the results as new curves
 * in one group. The outlines are first copied out of the document, then rounded in parallel, and
 * drawn only when all are done. An outline that vanishes on the way is drawn as it was and counted
 * for the final message.
 */
#include "cad/corners/ForceFillet.h"

#include "base/Message.h"
#include "base/Parallel.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/Marks.h"
#include "bridge/Selection.h"
#include "cad/Common.h"
#include "curves/Contours.h"

namespace cad {

namespace {

// There is no result when nothing is left of the outline.
std::optional<CurveData> Rounded(CurveData outline, double radius) {
  // The three steps add up to 0, so straight edges return to their place while inner and then
  // outer corners become round. With a radius of 3, a strip 5 wide grows to 11 and then loses 12,
  // so nothing is left.
  for (const double offset : {radius, -2 * radius, radius}) {
    const VGSide side = offset > 0 ? VGSide::Outside : VGSide::Inside;
    std::vector<CurveData> contours = ContoursOf(outline, side, std::abs(offset), VGCorner::Round);
    if (contours.empty()) return std::nullopt;
    outline = std::move(contours.front());
  }
  return outline;
}

std::vector<CurveData> SelectedOutlines(bool eachPath) {
  std::vector<CurveData> outlines;
  for (const IVGShape& shape : CurvesOfSelection()) {
    const CurveRef curve = shape.Curve().Data();
    // Kept together, a shape's paths are offset as one outline; apart, each path is rounded on its
    // own.
    if (!eachPath) {
      AppendCurveData(outlines.emplace_back(), *curve);
      continue;
    }
    for (int i = 0; i < std::ssize(curve->paths); ++i) outlines.push_back(CopyOfPath(*curve, i));
  }
  return outlines;
}

// Returns how many outlines are drawn unchanged, or nothing when the user has stopped the work.
std::optional<int> DrawRounded(const ForceFilletSettings& settings, Progress& progress) {
  constexpr double kOutlineWidth = 1;
  // The job starts before the conversion, so that TakeBack covers that as well.
  DocumentJob job(CadStepName());
  ConvertSelection();
  const std::vector<CurveData> outlines = SelectedOutlines(settings.eachPath);
  std::vector<std::optional<CurveData>> rounded(outlines.size());
  // Each call writes only its own slot in a vector sized beforehand, so parallel calls do not
  // disturb each other.
  const auto round = [&](int i) { rounded[i] = Rounded(outlines[i], settings.radius); };
  if (!ForAll(static_cast<int>(outlines.size()), round, progress)) {
    job.TakeBack();
    return std::nullopt;
  }
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  IVGShapeRange results;
  for (std::size_t i = 0; i < outlines.size(); ++i)
    results.Add(layer.CreateCurve(IVGCurve::Create(rounded[i].value_or(outlines[i]))));
  if (results.Count() > 0) StyleHelper(results.Group(), kOutlineWidth);
  return static_cast<int>(std::count(rounded.begin(), rounded.end(), std::nullopt));
}

}  // namespace

void ForceFillet(const ForceFilletSettings& settings, Progress& progress) {
  // A negative radius passes and runs the same steps with the sides swapped.
  if (settings.radius == 0) return;
  const std::optional<int> failed = DrawRounded(settings, progress);
  // No message follows when the user has stopped the work.
  if (!failed || *failed + UnconvertedShapeCount == 0) return;
  ShowError(TranslateText(texts::kBadShapes) + " " + std::to_string(UnconvertedShapeCount) + "+" +
            std::to_string(*failed));
}

}  // namespace cad
