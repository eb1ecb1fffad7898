// Bridges keep a cut part in its sheet: along a bridge the cut line is perforated, with gaps and
// strokes in turn.
#pragma once

#include <vector>

#include "curves/CurveData.h"

namespace cutaids {

struct TBridgeSettings {
  double BridgeLength = 20;
  double StrokeLength = 5;
  double StrokeGap = 5;
  bool SwapStrokes = false;  // The gaps stay, and all the rest of the path goes.
  double MinPathLength = 0;
  double BridgeDistance = 100;
  bool DistributeBridges = false;  // The distance is adapted, so that it is the same everywhere.
  bool ByCount = false;
  int BridgeCount = 1;
};

// A stretch of a path, by lengths from its start.
struct TSHole {
  double Start_ = 0;
  double End_ = 0;

  friend bool operator==(const TSHole&, const TSHole&) = default;
};

// What the automatic placing takes out of a path of this length, in order.
std::vector<TSHole> HolesAlong(double length, bool closed, const TBridgeSettings& settings);

CurveData WithBridges(const CurveData& curve, const TBridgeSettings& settings);

// Both change the selected curves in one undo step. The second makes a bridge at every click, until
// the user presses Escape.
void CreateBridgesAuto(const TBridgeSettings& settings);
void CreateBridgesManual(const TBridgeSettings& settings);

}  // namespace cutaids
