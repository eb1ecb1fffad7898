#include "lighting/led/Patterns.h"

#include <array>
#include <numbers>

#include "base/Rounding.h"
#include "curves/Areas.h"
#include "curves/Contours.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "curves/Spiral.h"

namespace lighting {

namespace {

CurveData Star(int rays, double radius) {
  CurveData star;
  for (int i = 0; i < rays; ++i) {
    const TNodeSimple tip = RotatePoint({}, {radius, 0}, 2 * std::numbers::pi * i / rays);
    AppendLine(star, AddSubPath(star, tip), {});
  }
  return star;
}

CurveData Circles(int count, double step) {
  constexpr double kSeed = 0.01;  // the radius of the dot round which the rings grow
  const CurveData circle = DataOf(TZelkOnePath::CreatePathCircle({}, 1));
  CurveData rings;
  for (int i = std::min(count, 1); i <= count; ++i)
    AppendCurveData(rings,
                    Mapped(circle, [&](TNodeSimple node) { return node * (kSeed + i * step); }));
  return rings;
}

CurveData CopiesOf(const CurveData& master, int count, double step, Progress& progress) {
  const TNodeSimple centre = BoxOf(master).Centre();
  const CurveData centred = Mapped(master, [&](TNodeSimple point) { return point - centre; });
  CurveData copies = centred;
  for (const VGSide side : {VGSide::Outside, VGSide::Inside}) {
    for (int i = 1; i <= count && progress.Step(0); ++i) {
      const CurveData ring = ContourOf(centred, side, i * step, VGCorner::Square);
      if (ring.paths.empty()) break;
      AppendCurveData(copies, ring);
    }
  }
  return copies;
}

CurveData PatternAboutOrigin(const FillSettings& fill, double size, double step,
                             Progress& progress) {
  constexpr double kMostRings = 5000;
  if (fill.FillShapeMethod == FillPattern::kStar)
    return Star(fill.FillShapeParameter, size * std::numbers::sqrt2);
  RefuseTooMany(size * 1.5 / step, kMostRings);
  const int count = static_cast<int>(Trunc(size * 1.5 / step));
  if (fill.FillShapeMethod == FillPattern::kCircle) return Circles(count, step);
  if (fill.FillShapeMethod == FillPattern::kMasterShape)
    return CopiesOf(fill.MasterShape, count, step, progress);
  return count > 0 ? SpiralOutline(count * step, count) : CurveData();
}

// The same line as an open path. The box of a long arc holds whole letters, and all their segments
// would be searched for crossings with it.
CurveData InShortArcs(const CurvePath& line) {
  constexpr double kLongest = 100;  // mm
  CurveData open;
  AddSubPath(open, line.nodes.front().position);
  for (int i = 0; i < line.SegmentCount(); ++i) {
    const Bezier whole = SegmentOf(line, i);
    if (whole.line) {
      AppendLine(open, 0, whole.end);
      continue;
    }
    const double parts = std::floor(Distance(whole.start, whole.end) / kLongest) + 1;
    for (int j = 1; j <= parts; ++j) {
      const Bezier part = PartOf(whole, (j - 1) / parts, j / parts);
      AppendCurve(open, 0, j == parts ? whole.end : part.end, part.control1, part.control2);
    }
  }
  return open;
}

}  // namespace

CurveData PatternOf(const FillSettings& fill, double size, double step, Progress& progress) {
  return Mapped(PatternAboutOrigin(fill, size, step, progress),
                [&](TNodeSimple point) { return point + fill.MasterPoint; });
}

CurveData LinesInside(const CurvePath& line, const CurveData& area) {
  const CurveData open = InShortArcs(line);
  CurveData pieces = Intersected(open, std::array{&area});
  // A ring's start is no end of a row: the pieces that meet there are one.
  const int last = static_cast<int>(pieces.paths.size()) - 1;
  if (line.closed && last > 0 &&
      pieces.paths[last].nodes.back().position == pieces.paths[0].nodes.front().position)
    JoinNodes(pieces, {last, pieces.paths[last].SegmentCount()}, {0, 0});
  return pieces;
}

}  // namespace lighting
