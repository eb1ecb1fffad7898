// A carrier is the piece of film or sheet that stays around a shape, so that it can be handled.
#pragma once

#include <optional>
#include <vector>

#include "model/ZelkMath.h"

namespace cutaids {

enum class CarrierMethod { kRectangle, kCorners, kFrame };

struct FourSides {
  double left = 0, top = 0, right = 0, bottom = 0;
};

struct CarrierSettings {
  CarrierMethod method = CarrierMethod::kRectangle;
  FourSides offset = {};  // from the shape's box
  bool merge = true;      // Carriers that overlap become one.
  bool withStrokes = true;
  FourSides strokes = {};  // from the carrier's sides towards the middle of the shape
  double cornerSize = 1;
  double frameWidth = 1;

  bool CanHaveStrokes() const { return method == CarrierMethod::kRectangle && !merge; }
};

// One for each shape, but none where another carrier has taken it in. When they merge, no two of
// the results overlap or touch, and nor do frames round them.
std::vector<std::optional<TRectDbl>> CarrierBoxes(const std::vector<TRectDbl>& shapes,
                                                  const CarrierSettings& settings);

// Groups each selected shape with its carrier, in one undo step.
void CreateCarriers(const CarrierSettings& settings);

}  // namespace cutaids
