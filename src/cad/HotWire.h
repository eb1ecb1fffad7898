// Joins closed contours into one path for a hot wire, which can't be lifted out of the foam. A join
// runs round one contour, over a bridge, round the other, and back over the same bridge.
#pragma once

#include <deque>
#include <optional>

#include "model/ShapesClass.h"

namespace cad {

struct THotWirePick {
  int ShapeIndex = 0;
  int PathIndex = 0;
  int NodeIndex = 0;     // of the node nearest to the click
  TNodeSimple Point;     // of the click
  double Tolerance = 0;  // A click this near to a node means the node.
};

enum class HelperSide { kLeft, kTop, kRight, kBottom };

class HotWire {
 public:
  // All paths must be closed. Four points outside the corners are added, as ways in for the wire.
  explicit HotWire(TZelkShapes contours);

  // The joined path stays the source, and each bridge starts at its point nearest to the target.
  bool Semiautomatic = false;
  bool NodesOnly = false;  // Bridges end on the nodes that the contours have.

  const TZelkShapes& Shapes() const { return shapes_; }
  int PathCount() const;
  bool IsBesideContours(const TZelkOneShape& shape) const;  // Such a helper is not written.

  const std::optional<THotWirePick>& Source() const { return source_; }
  const TZelkOnePath& PathOf(const THotWirePick& pick) const;
  TNodeSimple NodeOf(const THotWirePick& pick) const;

  // The first click picks the source. One on another path joins the two.
  void Pick(int shape, TNodeSimple point, double tolerance);
  void PickNothing();
  void DropSource() { source_.reset(); }

  void AddHelperLine(HelperSide side);
  bool CanUndo() const { return !earlier_.empty(); }
  bool HasJoins() const { return joins_ > 0; }  // also such as can't be undone any more
  void Undo();
  void Reset();

  void WriteBesideSelection() const;

 private:
  void SettleOnNode(THotWirePick& pick, double tolerance);
  void JoinPathsAtNodes(THotWirePick source, THotWirePick target);

  TZelkShapes shapes_, prepared_;
  std::deque<TZelkShapes> earlier_;  // the states before the latest joins
  int joins_ = 0;
  TRectDbl contourBox_;
  std::optional<THotWirePick> source_;
};

}  // namespace cad
