#include "desk/Arrange.h"

#include <algorithm>

#include "bridge/DocumentJob.h"

namespace {

bool IsGroup(const IVGShape& shape) { return shape.Type() == VGShapeType::Group; }

bool HasPieces(const IVGShape& shape) {
  return shape.Type() == VGShapeType::Curve && shape.Curve().View().paths.size() > 1;
}

bool HasShapes(const IVGShapeRange& selection) { return selection.Count() > 0; }

bool HasGroup(const IVGShapeRange& selection) { return std::ranges::any_of(selection, IsGroup); }

bool CanCombine(const IVGShapeRange& selection) {
  return selection.Count() > 1 || HasGroup(selection);
}

bool CanBreakApart(const IVGShapeRange& selection) {
  return std::ranges::any_of(
      selection, [](const IVGShape& shape) { return shape.HasEffect() || HasPieces(shape); });
}

// A shape with a live contour first gives that up; the next call breaks the shape itself.
void BreakApart(const IVGShapeRange& selection) {
  for (const IVGShape& shape : selection) {
    if (shape.HasEffect()) {
      shape.SeparateEffect().Shape(1).AddToSelection();
    } else if (HasPieces(shape)) {
      shape.BreakApart();
    }
  }
}

void ConvertToCurves(const IVGShapeRange& selection) {
  for (const IVGShape& shape : selection) {
    if (shape.Type() != VGShapeType::Bitmap) shape.ConvertToCurves();
  }
}

const ArrangeCommand kCommands[] = {
    {"Group", "&Group", "Ctrl+G", HasShapes, [](const IVGShapeRange& shapes) { shapes.Group(); }},
    {"Ungroup", "&Ungroup", "Ctrl+U", HasGroup,
     [](const IVGShapeRange& shapes) { shapes.Ungroup(); }},
    {"Combine", "&Combine", "Ctrl+L", CanCombine,
     [](const IVGShapeRange& shapes) { shapes.Combine(); }},
    {"Break apart", "&Break apart", "Ctrl+K", CanBreakApart, BreakApart},
    {"Convert to curves", "Con&vert to curves", "Ctrl+Q", HasShapes, ConvertToCurves},
};

}  // namespace

void ArrangeCommand::Perform() const {
  const DocumentJob job(name);
  work(ActiveDocument().Selection());
}

std::span<const ArrangeCommand> ArrangeCommands() { return kCommands; }
