/*
 * Builds the red weeding lines or boxes and the green separators for a set of shapes, and writes a
 * finished result to the document. BuildWeedingLines widens the job's bounding box by the gap once
 * and uses that one rectangle for the lines, the frame and the separators. BuildWeedingBoxes works
 * path by path instead and merges boxes that overlap. Both just return shapes; the document
 * changes in WriteWeedingResult.
 */
#include "cutaids/weeding/AutoWeeding.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "cutaids/MergeBoxes.h"
#include "cutaids/weeding/FindLines.h"
#include "cutaids/weeding/Weeding.h"
#include "model/Color.h"

namespace cutaids {

namespace {

constexpr Rgb kRed{255, 0, 0}, kGreen{0, 255, 0};

void AddColored(TZelkShapes& result, TZelkOneCurve curve, Rgb color) {
  result.Shape.push_back(Outlined(std::move(curve), PackColor(color), 0));
}

struct Span {
  double low, high;
};

// Halfway between the bands that the paths cover, as seen along one axis. A path widens the first
// band that it touches.
std::vector<double> GapsBetween(const TZelkShapes& source, double TRectDbl::*low,
                                double TRectDbl::*high) {
  std::vector<Span> bands;
  for (const TZelkOneShape& shape : source.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      const Span span{path.BoundBox().*low, path.BoundBox().*high};
      // A path that bridges two bands widens just the first: with 0 to 10 and 20 to 30, a path
      // from 8 to 22 leaves 0 to 22 beside 20 to 30. The sweep below copes with such overlaps.
      const auto band = std::ranges::find_if(bands, [&](const Span& other) {
        return span.low <= other.high && other.low <= span.high;
      });
      if (band == bands.end()) {
        bands.push_back(span);
      } else {
        *band = {std::min(band->low, span.low), std::max(band->high, span.high)};
      }
    }
  }
  std::ranges::stable_sort(bands, {}, &Span::low);
  std::vector<double> gaps;
  // The highest end so far counts, not the end of the previous band, as a short band may lie
  // within a long one. Starting with the first band's own end means no gap before it; bands 0 to
  // 10 and 14 to 20 give a line at 12.
  double covered = bands.empty() ? 0 : bands.front().high;
  for (const Span& band : bands) {
    if (!Fits(band.low, covered)) gaps.push_back((covered + band.low) / 2);
    covered = std::max(covered, band.high);
  }
  return gaps;
}

void AddWeedingSeparators(TZelkShapes& result, const TZelkShapes& source, const TRectDbl& bounds,
                          Separators which) {
  TZelkOneCurve lines;
  if (which == Separators::kHorizontal || which == Separators::kBoth) {
    for (const double y : GapsBetween(source, &TRectDbl::Bottom, &TRectDbl::Top)) {
      lines.AddPathLine({bounds.Left, y}, {bounds.Right, y});
    }
  }
  if (which == Separators::kVertical || which == Separators::kBoth) {
    for (const double x : GapsBetween(source, &TRectDbl::Left, &TRectDbl::Right)) {
      lines.AddPathLine({x, bounds.Bottom}, {x, bounds.Top});
    }
  }
  if (lines.HasPath()) AddColored(result, std::move(lines), kGreen);
}

TZelkOneCurve FrameOf(const TRectDbl& box) {
  const TNodeSimple corners[] = {
      {box.Left, box.Bottom}, {box.Right, box.Bottom}, {box.Right, box.Top}, {box.Left, box.Top}};
  TZelkOneCurve frame;
  for (int i = 0; i < 4; ++i) frame.AddPathLine(corners[i], corners[(i + 1) % 4]);
  return frame;
}

}  // namespace

TZelkShapes BuildWeedingLines(const TZelkShapes& source, const WeedingSettings& settings) {
  const TRectDbl bounds = Widened(source.BoundBox(), settings.WeedGap);
  TZelkShapes result;
  AddColored(result, FindWeedingLines(source, bounds, settings.WeedShorten), kRed);
  if (settings.WeedBoundBox) AddColored(result, FrameOf(bounds), kRed);
  AddWeedingSeparators(result, source, bounds, settings.WeedSeparators);
  return result;
}

TZelkShapes BuildWeedingBoxes(const TZelkShapes& source, const WeedingSettings& settings) {
  std::vector<std::optional<TRectDbl>> boxes;
  for (const TZelkOneShape& shape : source.Shape) {
    TNodeSimple growth{settings.BoxGrowWidth, settings.BoxGrowHeight};
    // Width is meant along the lettering, so for a shape that runs upwards the two swap: 3 by 1
    // becomes 1 sideways and 3 up and down.
    if (settings.BoxSearchDirection && !RunsHorizontally(shape)) std::swap(growth.X, growth.Y);
    for (const TZelkOnePath& path : shape.Curve.Path) {
      const auto [left, top, right, bottom] = path.BoundBox();
      boxes.push_back(
          TRectDbl{left - growth.X, top + growth.Y, right + growth.X, bottom - growth.Y});
    }
  }
  MergeOverlapping(boxes);
  TZelkOneCurve curve;
  for (const std::optional<TRectDbl>& box : boxes) {
    // Merging can leave entries empty, and these draw nothing.
    if (box) curve.AddPathRectangle({box->Left, box->Bottom}, {box->Right, box->Top});
  }
  TZelkShapes result;
  AddColored(result, std::move(curve), kRed);
  return result;
}

void WriteWeedingResult(const TZelkShapes& result) {
  const DocumentJob job(UndoName(kWeedingTool));
  const std::optional<IVGShape> group = CreateShapeInDocument(result, false);
  // Refuse must not return, since the next line reads the group.
  if (!group) Refuse(texts::kCannotProcess);
  MarkAsWeedingLine(*group);
}

}  // namespace cutaids
