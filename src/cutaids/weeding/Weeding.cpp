/*
 * Gives weeding lines their red outline and their name, and picks them out of the selection by
 * that exact name, so a recoloured line is still found but a renamed one is not.
 */
#include "cutaids/weeding/Weeding.h"

#include "bridge/HostState.h"
#include "host/IVGDocument.h"

namespace cutaids {

constexpr std::string_view kWeedingName = "weedline";

void MarkAsWeedingLine(const IVGShape& shape) {
  shape.Outline().SetColor(IVGColor::Rgb(255, 0, 0));
  shape.SetName(kWeedingName);
}

void SelectWeedingLines() {
  if (!GetHostState().HasDocument) return;
  IVGShapeRange lines;
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    if (shape.Name() == kWeedingName) lines.Add(shape);
  }
  if (lines.Count() > 0) lines.Select();
}

}  // namespace cutaids
