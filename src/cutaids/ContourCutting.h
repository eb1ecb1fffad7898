// A sheet of stickers: one block of copies to print, and below it their contours to cut. Both have
// the same marks, by which the cutter finds the print.
#pragma once

#include "base/Progress.h"
#include "cutaids/CropMarks.h"

namespace cutaids {

inline constexpr int kContourCuttingTool = 33;

struct TContourCuttingJob {
  IVGShape ImageShape;
  IVGShape ContourShape;  // Without one, the image's box is cut.
  double BlockWidth = 1000;
  double BlockHeight = 1000;
  bool UseCells = false;  // The block is as large as these columns and rows need.
  int Columns = 5;
  int Rows = 5;
  bool FillBlock = false;
  int CopyCount = 10;
  double CopyGap = 1;
  CropMarkSettings Marks;
};

// Groups the selection, so that it can be assigned as one shape.
IVGShape GroupSelection();

// The assigned shapes still exist on the open page, and neither is a part of the other.
bool HasItsShapes(const TContourCuttingJob& job);

// The copies start where the image lies, and replace the assigned shapes. More copies than fit are
// printed by repeating the block; the rest get a smaller block to its right.
void LayoutContourCutting(const TContourCuttingJob& job, Progress& progress);

}  // namespace cutaids
