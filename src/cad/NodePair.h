// Measures two neighbouring nodes, and moves nodes by numbers. All numbers are in the unit of the
// rulers.
#pragma once

#include <optional>

#include "model/ZelkMath.h"

namespace cad {

// Every figure has two decimals: places and angle are cut to them, and distances rounded.
struct TwoNodesInfo {
  TNodeSimple first, second;
  double dX = 0, dY = 0;
  double angle = 0;  // degrees, from 0 to less than 360
  double chord = 0;
  double length = 0;  // of the segment between the nodes
};

// There is no result unless exactly two neighbouring nodes of one curve are selected.
std::optional<TwoNodesInfo> ComputeTwoNodesInfo();

// Moves the nodes by the numbers, or to them. It tells the user when there are no nodes to move.
void MoveSelectedNodes(TNodeSimple numbers, bool relative);

}  // namespace cad
