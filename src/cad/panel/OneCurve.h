// Many commands work on exactly one selected curve.
#pragma once

#include <string_view>

#include "bridge/HostState.h"
#include "host/IVGDocument.h"

namespace cad {

// Any other selection is refused with the given sentence.
inline IVGShape TheSelectedCurve(std::string_view refusal = texts::kSelectOnePath) {
  if (GetHostState().SelectionCount != 1) Refuse(refusal);
  const IVGShape shape = ActiveDocument().Selection().Shape(1);
  if (shape.Type() != VGShapeType::Curve) Refuse(refusal);
  return shape;
}

}  // namespace cad
