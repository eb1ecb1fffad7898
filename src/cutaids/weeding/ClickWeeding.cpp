/*
 * Draws straight weeding lines through a click or a dragged rectangle, cut at the selected shapes.
 * AreaOfSelection comes first and welds the selection into one area, with or without holes
 * depending on the mode; the same mode must then go to WeedByClicks or WeedByRectangle. These wait
 * for the pointer, lay out full lines a little past the selection, cut them against the area and
 * pass what is left to Draw.
 */
#include "cutaids/weeding/ClickWeeding.h"

#include <algorithm>
#include <cmath>

#include "base/Message.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "curves/Areas.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "cutaids/weeding/Weeding.h"

namespace cutaids {

namespace {

constexpr double kOverhang = 1;  // mm beyond the selection

void AddHorizontal(CurveData& lines, const TRectDbl& reach, double y) {
  AppendLine(lines, AddSubPath(lines, {reach.Left, y}), {reach.Right, y});
}
void AddVertical(CurveData& lines, const TRectDbl& reach, double x) {
  AppendLine(lines, AddSubPath(lines, {x, reach.Bottom}), {x, reach.Top});
}

CurveData Cut(const CurveData& lines, const WeedingArea& area, bool keepInside = false) {
  const CurveData* const covered[] = {&area.covered};
  return keepInside ? Intersected(lines, covered) : Trimmed(lines, covered);
}

CurveData PiecesThrough(CurveData lines, const TNodeSimpleArr& points) {
  constexpr double kOnLine = 1e-6;
  std::erase_if(lines.paths, [&](const CurvePath& piece) {
    return std::ranges::none_of(
        points, [&](TNodeSimple point) { return HitAt(piece, point, kOnLine).has_value(); });
  });
  return lines;
}

CurveData LineAt(TNodeSimple click, const WeedingArea& area, WeedingMode mode) {
  const TRectDbl reach = Widened(area.box, kOverhang);
  CurveData line;
  mode == WeedingMode::kVertical ? AddVertical(line, reach, click.X)
                                 : AddHorizontal(line, reach, click.Y);
  line = Cut(line, area, mode == WeedingMode::kInside);
  if (mode != WeedingMode::kBetween) return line;
  // A click inside a shape touches no piece, and then the whole cut line is drawn.
  CurveData clicked = PiecesThrough(line, {click});
  return clicked.paths.empty() ? line : clicked;
}

// Lines in step with `origin`, from within one pitch of `low` up to `high`.
std::vector<double> GridPlaces(double origin, double pitch, double low, double high) {
  // trunc rounds towards zero, so the start may fall on either side of low. With a pitch of 10,
  // origin 30 and low 4 give 10, while origin 0 and low 25 give 20.
  const double first = origin - std::trunc((origin - low) / pitch) * pitch;
  std::vector<double> places;
  // Each place is reckoned from the first, so that rounding errors do not add up over many lines.
  for (double place = first; place < high;
       place = first + pitch * static_cast<double>(places.size())) {
    places.push_back(place);
  }
  return places;
}

// The lines are not cut yet. There are none for a rectangle without width or height.
CurveData LinesOf(const TRectDbl& cell, const TRectDbl& selection, WeedingMode mode) {
  constexpr double kLeastSide = 0.01;
  CurveData lines;
  // Keeps the pitch for GridPlaces, which divides by it, away from zero.
  if (cell.Width() < kLeastSide || cell.Height() < kLeastSide) return lines;
  TRectDbl reach = Widened(selection, kOverhang);
  // The rectangle may be dragged past the selection, and the lines must still reach its corners.
  reach.Grow(cell);
  if (mode == WeedingMode::kCell) {
    for (const double y : {cell.Bottom, cell.Top}) AddHorizontal(lines, reach, y);
    for (const double x : {cell.Left, cell.Right}) AddVertical(lines, reach, x);
    return lines;
  }
  if (mode != WeedingMode::kHorizontalGrid) {
    for (const double x : GridPlaces(cell.Left, cell.Width(), selection.Left, selection.Right)) {
      AddVertical(lines, reach, x);
    }
  }
  if (mode != WeedingMode::kVerticalGrid) {
    for (const double y : GridPlaces(cell.Bottom, cell.Height(), selection.Bottom, selection.Top)) {
      AddHorizontal(lines, reach, y);
    }
  }
  return lines;
}

void Draw(CurveData lines) {
  if (lines.paths.empty()) return;
  MarkAsWeedingLine(ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(lines))));
  IVGApplication().Redraw();
}

}  // namespace

WeedingArea AreaOfSelection(WeedingMode mode) {
  // Whole curves keep their inner paths as holes. Taken path by path, the outline of an O and its
  // counter weld into a full disc, and no line runs through the middle.
  const bool keepHoles = mode == WeedingMode::kBetween || mode == WeedingMode::kInside ||
                         mode == WeedingMode::kThroughHoles;
  std::vector<CurveData> parts;
  for (const IVGShape& shape : ActiveDocument().Selection().AllShapes()) {
    if (shape.Type() == VGShapeType::Group) continue;
    if (shape.Type() != VGShapeType::Curve) Refuse(texts::kConvertToCurves);
    const CurveRef curve = shape.Curve().Data();
    if (keepHoles) {
      parts.push_back(*curve);
    } else {
      for (const CurvePath& path : curve->paths) parts.push_back({{path}});
    }
  }
  TRectDbl box = TRectDbl::Empty();
  // These point into parts, which must not grow any more from here on.
  std::vector<const CurveData*> areas;
  for (const CurveData& part : parts) {
    box.Grow(BoxOf(part));
    areas.push_back(&part);
  }
  return {Welded(areas), box};
}

void WeedByClicks(const WeedingArea& area, WeedingMode mode) {
  const DocumentJob job(UndoName(kWeedingTool), {.batch = false});
  while (const auto click = ActiveDocument().WaitForClick()) Draw(LineAt(*click, area, mode));
  ActiveDocument().ClearSelection();
}

void WeedByRectangle(const WeedingArea& area, WeedingMode mode) {
  const DocumentJob job(UndoName(kWeedingTool), {.batch = false});
  // A rectangle too small for lines leads to another round; a usable one ends the loop.
  while (const auto cell = ActiveDocument().WaitForDrag()) {
    const CurveData lines = LinesOf(*cell, area.box, mode);
    if (lines.paths.empty()) continue;
    const auto [left, top, right, bottom] = *cell;
    const TNodeSimpleArr corners{{left, bottom}, {left, top}, {right, bottom}, {right, top}};
    // The lines of a cell span the whole reach, so after the cut just the pieces through its
    // corners stay. A corner covered by a shape holds none.
    Draw(mode == WeedingMode::kCell ? PiecesThrough(Cut(lines, area), corners) : Cut(lines, area));
    break;
  }
  ActiveDocument().ClearSelection();
}

}  // namespace cutaids
