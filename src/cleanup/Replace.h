// Puts copies of master shapes in the places of the selected shapes.
#pragma once

#include "base/Progress.h"
#include "host/IVGShape.h"

namespace cleanup {

// Both make an undo step of their own, or end the work with a sentence on what is missing.
void ReplaceBySingleMaster(const IVGShape& master, bool preserveAngle, Progress& progress);
// The shapes and the masters are paired in the order of their selection.
void ReplaceByMasterList(const IVGShapeRange& masters, bool preserveAngle, Progress& progress);

}  // namespace cleanup
