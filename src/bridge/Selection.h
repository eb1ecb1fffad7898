// Reading the selection into shapes to compute with. Whatever happens, reading leaves the drawing,
// the selection, the units and the undo list as they were, unless it is to keep the conversion.
#pragma once

#include <optional>
#include <vector>

#include "host/IVGDocument.h"
#include "model/ShapesClass.h"

// The last conversion sets these counts: the shapes that were no curves before it (-1 when it
// failed), and those that are still none after it.
extern int ConvertedShapeCount;
extern int UnconvertedShapeCount;

// Converts the selected shapes in place and returns ConvertedShapeCount. Groups of one shape are
// dissolved, and other groups stay.
int ConvertSelectionToCurves(bool withCommandGroup);

enum class ReadMode { kDirect, kThroughCmx };

// A search may leave shapes selected on several pages. Only tools that count or measure read all.
enum class ReadPages { kOpen, kAll };

// Lays what is selected on other pages beside the open page's part, so that a job that will be
// taken back can measure all of it.
void BringSelectionToOpenPage();

// After a failure it tells the user, leaves the list empty and returns false. `leaveConverted`
// keeps the conversion to curves as one undo step, or as a part of the job that is open. The shapes
// are flattened and their paths typed.
bool ReadSelection(TZelkShapes& shapes, ReadMode mode = ReadMode::kDirect,
                   bool leaveConverted = false, ReadPages pages = ReadPages::kOpen);

// These read one object as it is shown, without converting it. A group is read at every depth.
TZelkOneCurve CreateCurveFromShape(const IVGShape& shape, bool onlyBounds = false);
TZelkOnePath CreatePathFromSbp(const IVGSubPath& path, bool onlyBounds = false);
void AddShapeFromCDR(TZelkShapes& shapes, const IVGShape& shape);

// The size of all selected shapes together, in millimetres whatever the document's unit. There is
// none without a document or a selection.
struct SelectionExtent {
  double Width = 0;
  double Height = 0;
};
std::optional<SelectionExtent> SelectionSize();

// The selected curves and those in selected groups, at every depth, in the order of the selection.
std::vector<IVGShape> CurvesOfSelection();
