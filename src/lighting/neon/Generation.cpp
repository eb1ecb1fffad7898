#include "lighting/neon/Generation.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "centerline/CenterLine.h"
#include "curves/Areas.h"
#include "curves/Contours.h"
#include "curves/Corners.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "lighting/ProgressShare.h"
#include "lighting/neon/Division.h"

namespace lighting {

namespace {

std::vector<IVGShape> LettersAsCurves() {
  if (ConvertSelectionToCurves(false) < 0) Refuse(texts::kNotConverted);
  const IVGDocument document = ActiveDocument();
  document.Selection().Ungroup(true);
  const std::vector<IVGShape> letters = CurvesOfSelection();
  IVGShapeRange(letters).Select();
  return letters;
}

NeonTubes ForEachLetter(Progress& progress,
                        const std::function<NeonTubes(const IVGShape&, Progress&)>& drawTubes) {
  const std::vector<IVGShape> letters = LettersAsCurves();
  NeonTubes drawn;
  bool any = false;
  for (std::size_t i = 0; i < letters.size(); ++i) {
    Progress share = ShareOf(progress, i, letters.size());
    NeonTubes tubes = drawTubes(letters[i], share);
    if (!share.Step(1)) return {};
    any = any || !tubes.empty();
    if (tubes.empty()) tubes.push_back({{letters[i]}});
    std::ranges::move(tubes, std::back_inserter(drawn));
  }
  if (!any) Refuse("No tube fits. Select closed shapes such as letters, or choose smaller gaps.");
  return drawn;
}

// The result has no path when the shape is too thin.
CurveData ContourShape(const CurveData& shape, double offset) {
  return ContourOf(shape, VGSide::Inside, offset, VGCorner::Square);
}

// The outermost comes first. In a closed letter, only the centre line has open paths.
std::vector<CurveData> TubeLines(const CurveData& letter, const TNeonParameters& neon,
                                 Progress& progress) {
  const int rings = neon.TubeCount / 2;
  const double count = rings + neon.TubeCount % 2;
  std::vector<CurveData> lines;
  for (int ring = 0; ring < rings && progress.Step(ring / count); ++ring) {
    CurveData line = ring > 0              ? ContourShape(lines.back(), neon.TubeDistance)
                     : neon.Clearence == 0 ? letter
                                           : ContourShape(letter, neon.Clearence);
    if (line.paths.empty()) break;
    lines.push_back(std::move(line));
  }
  if (neon.TubeCount % 2 == 0) return lines;
  const TZelkOneCurve innermost = ModelOf(lines.empty() ? letter : lines.back());
  Progress share = ShareOf(progress, rings, count);
  CurveData middle = OpenDataOf(centerline::CenterLinesOfCurves({&innermost, 1}, share).front());
  if (!middle.paths.empty()) lines.push_back(std::move(middle));
  return lines;
}

void RoundCorners(CurveData& line, double radius) {
  std::vector<std::uint32_t> nodes;
  for (const CurvePath& path : line.paths) {
    for (const CurveNode& node : path.nodes) nodes.push_back(node.id);
  }
  try {
    FilletNodes(line, nodes, radius);
  } catch (const HostError&) {
    // Corners that have no room for the bend stay sharp.
  }
}

// The lines cover the box at every angle.
CurveData ParallelLines(const TRectDbl& box, double distance, double degrees) {
  const double diagonal = std::hypot(box.Width(), box.Height());
  const auto spans = TimesIn(diagonal, distance);
  const auto place = [&](double x, double y) {
    return box.Centre() + RotatePoint({}, {x, y}, Radians(degrees));
  };
  CurveData lines;
  for (int i = 0; i <= spans; ++i) {
    const double y = (i - spans / 2.0) * distance;
    AppendLine(lines, AddSubPath(lines, place(-diagonal / 2, y)), place(diagonal / 2, y));
  }
  return lines;
}

IVGShape Draw(CurveData line) {
  return ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(line)));
}

}  // namespace

NeonTubes GenerateNeonTubes(const TNeonParameters& neon, Progress& progress) {
  const bool selects = neon.RoundCorner || neon.AutoSeparate || neon.CreateBack;
  bool lettersSelected = true;
  return ForEachLetter(progress, [&](const IVGShape& letter, Progress& share) {
    NeonTubes drawn;
    std::vector<CurveData> lines = TubeLines(*letter.Curve().Data(), neon, share);
    for (CurveData& line : lines) {
      // A tube on the outline itself is a copy of the letter, and so has the colour of its outline.
      const bool isOutline = &line == &lines.front() && neon.TubeCount > 1 && neon.Clearence == 0;
      const bool isMiddle = !line.paths.front().closed;
      if (neon.RoundCorner) RoundCorners(line, neon.TubeRoundD);
      if (neon.AutoSeparate) line = DivideNeonTube(line, neon);
      const IVGShape tube = isOutline ? letter.Duplicate() : Draw(line);
      if (isOutline) tube.SetCurve(IVGCurve::Create(line));
      StyleTube(tube, neon);
      drawn.push_back({{letter, IVGShapeRange({tube})}, isMiddle});
      if (neon.CreateBack) drawn.back().bars = DrawNeonDoublebacks(tube, neon);
      if (!selects) continue;
      if (std::exchange(lettersSelected, false)) ActiveDocument().ClearSelection();
      tube.AddToSelection();
    }
    return drawn;
  });
}

NeonTubes FillShapeWithNeon(const TNeonParameters& neon, Progress& progress) try {
  return ForEachLetter(progress, [&](const IVGShape& letter, Progress&) {
    const CurveRef outline = letter.Curve().Data();
    const CurveData area = neon.Clearence > 0 ? ContourShape(*outline, neon.Clearence) : *outline;
    if (area.paths.empty()) throw HostError("The gap leaves nothing of a letter.");
    const CurveData lines =
        ParallelLines(BoxOf(*outline), std::max(neon.TubeDistance, 1.0), neon.TubeAngle);
    const CurveData tubes = Intersected(lines, std::array{&area});
    if (tubes.paths.empty()) return NeonTubes();
    const IVGShape drawn = Draw(tubes);
    StyleTube(drawn, neon);
    return NeonTubes{{{letter, IVGShapeRange({drawn})}}};
  });
} catch (const HostError&) {
  throw std::runtime_error(TranslateLines({texts::kBadParameters, texts::kHostError}));
}

}  // namespace lighting
