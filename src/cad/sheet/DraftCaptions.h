// The dimension lines and captions of a view on a drawing sheet. They are drawn on the view's
// layer, in a job that works in millimetres.
#pragma once

#include <string_view>

#include "base/Units.h"
#include "host/IVGShape.h"

namespace cad {

struct SizeFormat {
  LengthUnit unit = *FindUnit("mm");
  int decimals = 2;  // Further ones are cut off, not rounded.
};

// Each returns the group of the view and what was added. The captions tell the size of `real`.
IVGShape AddDraftDimensions(const IVGShape& view, const TRectDbl& real, const SizeFormat& format);
IVGShape AddDraftScaleCaption(const IVGShape& view, std::string_view caption);

}  // namespace cad
