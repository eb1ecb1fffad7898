// Reading the selection into shapes to compute with. Whatever happens, the drawing, the selection,
// the units and the undo list are afterwards what they were before.
#pragma once

#include <optional>
#include <vector>

#include "host/IVGDocument.h"
#include "model/ShapesClass.h"

// Results of the last conversion: how many shapes were no curves (-1: it failed), and how many
// still aren't.
extern int ConvertedShapeCount;
extern int UnconvertedShapeCount;

int ConvertSelectionToCurves(bool withCommandGroup);

enum class ReadMode { kDirect, kThroughCmx };

// False after a failure, which the user has been told; the list is then empty. `leaveConverted`
// keeps the conversion to curves as one undo step, or as a part of the job that is open. The shapes
// are flattened and their paths typed.
bool ReadSelection(TZelkShapes& shapes, ReadMode mode = ReadMode::kDirect,
                   bool leaveConverted = false);

TZelkOneCurve ReadCurve(const IVGShape& shape, bool onlyBounds = false);  // a group at every depth
TZelkOnePath CreatePathFromSbp(const IVGSubPath& path, bool onlyBounds = false);
TZelkOnePath CreateDummyPath(const IVGShape& shape);  // the shape's box, clockwise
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
