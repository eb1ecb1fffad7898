// Finds the slots that are exactly as wide as the cutter. Its centre has no room beside their
// middle, so no contour leads into them.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "model/ShapesClass.h"

namespace output {

// Returns the middles of those slots between the lines into which none of the ways leads. A hole
// that is no longer than wide gives a path without length. `isWaste` tells where the cutter may go.
std::vector<TZelkOnePath> SlotsBetween(std::span<const TZelkOnePath* const> lines,
                                       const std::vector<TZelkOnePath>& ways, double radius,
                                       const std::function<bool(TNodeSimple)>& isWaste);

}  // namespace output
