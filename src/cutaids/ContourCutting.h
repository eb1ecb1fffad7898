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

// What a run has drawn. Its first copies are all that is left of the assigned shapes.
struct StickerSheet {
  IVGShapeRange parts;  // the block to print, the block to cut, and what else there is
  IVGShape image, contour;
  TNodeSimple contourPlace;                 // as seen from the image
  TNodeSimpleArr imageNodes, contourNodes;  // They tell whether a copy has been changed.
};

// Groups the selection, so that it can be assigned as one shape.
IVGShape GroupSelection();

// The assigned shapes still exist on the open page, and neither is a part of the other.
bool HasItsShapes(const TContourCuttingJob& job);

// The copies start where the image lies, and replace the assigned shapes. More copies than fit are
// printed by repeating the block; the rest get a smaller block to its right.
StickerSheet LayoutContourCutting(const TContourCuttingJob& job, Progress& progress);

bool IsOnOpenPage(const StickerSheet& sheet);  // with both of its large blocks
// Puts the assigned shapes back in place of such a sheet, for another run. False: somebody has
// changed the copies, so that they are no longer what was assigned.
bool TakeShapesBack(const StickerSheet& sheet, TContourCuttingJob& job);

}  // namespace cutaids
