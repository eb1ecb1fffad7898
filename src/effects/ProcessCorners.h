// Rounds, scallops or chamfers the corners of curves.
#pragma once

#include "host/IVGShape.h"

namespace effects {

// Opens the window for the selected curves, and returns when the user has closed it. Other trades
// call this from their windows.
void StartProcessCornersEffect();

enum class CornerMethod { kFillet, kScallop, kChamfer, kUnevenChamfer };

struct CornerSettings {
  CornerMethod method = CornerMethod::kFillet;
  double radius = 10;
  double radius2 = 10;   // how far an uneven chamfer cuts into the segment that leaves the corner
  bool oneNode = false;  // only the first selected node of each sub-path
};

bool HasSelectedNode(const IVGShapeRange& curves);
// Curves without room for any corner are passed over. When none has room, it throws HostError.
void ProcessCorners(const IVGShapeRange& curves, const CornerSettings& settings);

}  // namespace effects
