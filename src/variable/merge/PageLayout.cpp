#include "variable/merge/PageLayout.h"

#include <algorithm>

#include "base/Rounding.h"
#include "bridge/WriteShapes.h"

namespace variable {

namespace {

struct GridSide {
  int count;
  double spare;
};

GridSide CellsAlong(double room, double cell, double gap) {
  constexpr std::int64_t kMost = 10'000;
  const int count =
      cell + gap > 0 ? static_cast<int>(std::min(TimesIn(room + gap, cell + gap), kMost)) : 1;
  if (count == 0) return {1, 0};
  return {count, room - cell * count - gap * (count - 1)};
}

// The share of the spare room that lies left of the grid, and above it.
TNodeSimple SpareBefore(LayoutOrigin origin) {
  constexpr TNodeSimple kShares[] = {{0, 0}, {0.5, 0}, {1, 0}, {0.5, 0.5},
                                     {0, 1}, {0.5, 1}, {1, 1}};
  return kShares[static_cast<int>(origin)];
}

// Where the cells begin that lie between two edges.
std::vector<double> CellStarts(double from, double to, double cell, double gap) {
  const auto steps = cell + gap > 0 ? Round((to - from - cell) / (cell + gap)) : 0;
  std::vector<double> starts;
  for (int i = 0; i <= steps; ++i) starts.push_back(from + i * (cell + gap));
  return starts;
}

void AddCropCross(TZelkOneCurve& curve, double x, double y, double length) {
  curve.AddPathLine({x - length, y}, {x + length, y});
  curve.AddPathLine({x, y - length}, {x, y + length});
}

void TurnPage() {
  const IVGDocument document = ActiveDocument();
  const IVGPage page = document.ActivePage();
  const VGList<IVGPage> pages = document.Pages();
  const int next = page.Index() + 1;
  (next <= pages.Count() ? pages(next)
                         : document.InsertPage(page, page.Box().Width(), page.Box().Height()))
      .Activate();
}

}  // namespace

TRectDbl PageGrid::Cell(int column, int row) const {
  const TNodeSimple start =
      corner + TNodeSimple{column * (cell.X + gaps.X), row * (cell.Y + gaps.Y)};
  return MakeRect(start, start + cell);
}

TRectDbl PageGrid::Cell(int index, LayoutDirection direction) const {
  switch (direction) {
    case LayoutDirection::kLeftToRight:
      return Cell(index % columns, rows - 1 - index / columns);
    case LayoutDirection::kRightToLeft:
      return Cell(columns - 1 - index % columns, rows - 1 - index / columns);
    case LayoutDirection::kTopToBottom:
      return Cell(index / rows, rows - 1 - index % rows);
    case LayoutDirection::kBottomToTop:
      break;
  }
  return Cell(index / rows, index % rows);
}

PageGrid GridOf(const TRectDbl& page, int pageNumber, TNodeSimple cell,
                const LayoutSettings& settings) {
  LayoutMargins margins = settings.margins;
  if (settings.mirrorMargins && pageNumber % 2 == 1) std::swap(margins.Left, margins.Right);
  const TNodeSimple gaps = settings.gaps, before = SpareBefore(settings.origin);
  const GridSide across = CellsAlong(page.Width() - margins.Left - margins.Right, cell.X, gaps.X);
  const GridSide down = CellsAlong(page.Height() - margins.Top - margins.Bottom, cell.Y, gaps.Y);
  const double left = page.Left + margins.Left + before.X * across.spare;
  const double top = page.Top - margins.Top - before.Y * down.spare;
  const double height = cell.Y * down.count + gaps.Y * (down.count - 1);
  return {{left, top - height}, cell, gaps, across.count, down.count};
}

TZelkOneCurve CropMarksOf(const PageGrid& grid, const TRectDbl& used,
                          const LayoutCropMarks& marks) {
  const TNodeSimple cell = grid.cell, half = grid.gaps * 0.5;
  std::vector<double> columns = CellStarts(used.Left, used.Right, cell.X, grid.gaps.X);
  std::vector<double> rows = CellStarts(used.Bottom, used.Top, cell.Y, grid.gaps.Y);
  TZelkOneCurve curve;
  if (marks.kind == CropMarksKind::kCrosses) {
    columns.push_back(used.Right + grid.gaps.X);
    rows.push_back(used.Top + grid.gaps.Y);
    for (const double x : columns) {
      for (const double y : rows) AddCropCross(curve, x - half.X, y - half.Y, marks.length);
    }
    return curve;
  }
  const auto add = [&](TNodeSimple from, TNodeSimple way) {
    curve.AddPathLine(from, from + way * marks.length);
  };
  for (const double left : columns) {
    const double cuts[] = {left + marks.inside, left + cell.X - marks.inside};
    for (const double x : cuts) add({x, used.Top + half.Y}, {0, 1});
    for (const double x : cuts) add({x, used.Bottom - half.Y}, {0, -1});
  }
  for (const double bottom : rows) {
    const double cuts[] = {bottom + marks.inside, bottom + cell.Y - marks.inside};
    for (const double y : cuts) add({used.Left - half.X, y}, {-1, 0});
    for (const double y : cuts) add({used.Right + half.X, y}, {1, 0});
  }
  return curve;
}

bool LayoutMergedGroups(const IVGShapeRange& groups, const TRectDbl& common,
                        const LayoutSettings& settings, const std::function<bool(double)>& goOn) {
  for (int placed = 0; placed < groups.Count();) {
    if (placed > 0) TurnPage();
    const IVGPage page = ActiveDocument().ActivePage();
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const PageGrid grid =
        GridOf(page.Box(), page.Index(), {common.Width(), common.Height()}, settings);
    TRectDbl used = TRectDbl::Empty();
    for (int index = 0; index < grid.columns * grid.rows && placed < groups.Count(); ++index) {
      const TRectDbl cell = grid.Cell(index, settings.direction);
      if (const IVGShape group = groups.Shape(++placed)) {
        group.MoveToLayer(layer);
        group.Move(cell.Left - common.Left, cell.Bottom - common.Bottom);
      }
      used.Grow(cell);
      if (!goOn(static_cast<double>(placed) / groups.Count())) return false;
    }
    if (!settings.marks.create) continue;
    const IVGShape marks = layer.CreateCurve(CurveOf(CropMarksOf(grid, used, settings.marks)));
    marks.Outline().SetWidth(settings.marks.outlineWidth);
  }
  return true;
}

}  // namespace variable
