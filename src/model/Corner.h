// How sharply a path turns at its nodes, and the runs of segments between its corners. Node i is
// the start of segment i; on a closed path the node after the last segment is node 0 again.
#pragma once

#include <optional>
#include <vector>

#include "model/ShapesClass.h"

// What tells the direction of a curve at its end.
enum class CornerSight {
  kHandles,     // its handle; where that lies on the node, the next point that does not
  kFlattening,  // the nearest piece of its flattening
  kChords       // its other node
};

// The angle from the way back to the way on, as AngleBetween gives it: radians, pi or -pi where the
// path runs straight on, negative where it turns left. The ends of an open path count as straight.
double AngleAt(const TZelkOnePath& path, int node, CornerSight sight = CornerSight::kHandles);

// Degrees to either side: 0 where the path runs straight on, 180 where it turns back.
double TurnAt(const TZelkOnePath& path, int node, CornerSight sight = CornerSight::kHandles);

// The line without the nodes in the middle of its straight edges. A closed one repeats its first
// node, which may move on to the next corner.
TNodeSimpleArr WithoutSpareNodes(const TNodeSimpleArr& nodes);

// Whether an angle that AngleAt gives is a turn of more than so many degrees, or of at least so
// many. Corners that were drawn alike count alike, also where a file has rounded them.
bool TurnsMoreThan(double degrees, double angle);
bool TurnsAtLeast(double degrees, double angle);

struct SegmentRun {
  int first = 0;
  int last = 0;       // It belongs to the run.
  double offset = 0;  // from the start of the path
  double length = 0;
};

// A run ends where the angle between the handles is less than `degrees`. Nodes nearer to the start
// than `minimum` end none, and the last run ends with the last segment, also on a closed path.
// `first` and `last` limit the work to these segments; `minimum` then counts from the first.
std::vector<SegmentRun> SplitAtCorners(const TZelkOnePath& path, double degrees, double minimum = 0,
                                       int first = 0, std::optional<int> last = {});
