// Labels in a grid of equal cells, page after page, with crop marks round the cells that are used.
#pragma once

#include <functional>

#include "host/IVGShape.h"
#include "model/ShapesClass.h"

namespace variable {

enum class LayoutOrigin {
  kLeftTop,
  kCentreTop,
  kRightTop,
  kCentre,
  kLeftBottom,
  kCentreBottom,
  kRightBottom
};
enum class LayoutDirection { kLeftToRight, kRightToLeft, kTopToBottom, kBottomToTop };
enum class CropMarksKind { kLines, kCrosses };

struct LayoutMargins {
  double Left = 10, Top = 10, Right = 10, Bottom = 10;
};

struct LayoutCropMarks {
  bool create = false;
  CropMarksKind kind = CropMarksKind::kLines;
  double length = 5;
  double outlineWidth = 0.001;
  double inside = 0;  // The lines mark a cut so far within the cell.
};

struct LayoutSettings {
  LayoutOrigin origin = LayoutOrigin::kLeftTop;
  LayoutDirection direction = LayoutDirection::kLeftToRight;
  LayoutMargins margins = {};
  bool mirrorMargins = true;  // Left and right change places on the odd pages.
  TNodeSimple gaps = {5, 5};
  LayoutCropMarks marks = {};
};

// A page has at least one cell, also where it is too small for it.
struct PageGrid {
  TNodeSimple corner;  // at the lower left
  TNodeSimple cell;
  TNodeSimple gaps;
  int columns = 1, rows = 1;

  TRectDbl Cell(int column, int row) const;                   // Rows count from the bottom.
  TRectDbl Cell(int index, LayoutDirection direction) const;  // in the order of filling
};
PageGrid GridOf(const TRectDbl& page, int pageNumber, TNodeSimple cell,
                const LayoutSettings& settings);

// `used` is the box round the cells that hold a label.
TZelkOneCurve CropMarksOf(const PageGrid& grid, const TRectDbl& used, const LayoutCropMarks& marks);

// Begins on the active page, and adds pages as they are needed. The groups lie on each other, and
// `common` is the box round them all, which is brought into a cell. `goOn` is told the share that
// is done; the result is false when it has stopped the work. A group that tests false leaves its
// cell empty.
bool LayoutMergedGroups(const IVGShapeRange& groups, const TRectDbl& common,
                        const LayoutSettings& settings, const std::function<bool(double)>& goOn);

}  // namespace variable
