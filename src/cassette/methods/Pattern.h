// A flat pattern while it is being built. A method walks round the blank and lists the nodes of
// its outline and its fold lines; both lists then become shapes, and holes and mounts add theirs.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "cassette/methods/Parameters.h"
#include "model/ShapesClass.h"
#include "model/SheetLines.h"

namespace cassette {

// Which sides a flip exchanges.
inline constexpr int kLeftAndRight = 1;
inline constexpr int kTopAndBottom = 2;

// A corner lock is a knob on one slanted edge that snaps into a socket on the edge that it meets.
enum class LockHalf { kKnob, kSocket };
struct Lock {
  TZelkOnePath contour;  // on the x axis, about the origin; without segments there is no lock
  double distance = 0;   // of its middle from the inner end of the edge
};

class Pattern {
 public:
  explicit Pattern(const CassetteParameters& parameters) : Parameters(parameters) {}

  CassetteParameters Parameters;
  Lock CornerLock;
  bool Notched = false;           // the side flanges get notches for studs
  bool CornersClockwise = false;  // the order in which holes follow those of the top right corner

  TZelkShapes CassetteShapes;
  TZelkOneCurve Outlines;             // of the blank
  TZelkOneCurve Cuts;                 // the holes, mounts and plates so far
  std::vector<std::string> Refusals;  // what could not be made, for the user and translated

  // The outline goes on in straight lines, or along a path.
  void AddOutlineNode(TNodeSimple node);
  void AddOutlineNodes(std::initializer_list<TNodeSimple> nodes);
  void AppendPathToOutline(const TZelkOnePath& path);
  // It goes on along a slanted edge, which carries its half of the lock when there is one.
  void LeaveCorner(TNodeSimple outerEnd, LockHalf half);
  void ReachCorner(TNodeSimple corner, LockHalf half);

  void AddFold(TNodeSimple from, TNodeSimple to);

  // Both empty their list. Folds that start where the last one ended share a path.
  void OutlineToShape();
  void FoldsToShape(int color = kFoldColor);

  // A shape without paths is left out.
  void AddShape(TZelkOneShape shape, int color = kCutColor, double width = kLineWidth);
  void AddRefusal(std::string_view english);
  void RefuseOnce(std::string_view english);  // unless the user is told already

 private:
  struct TNode {
    TNodeSimple position;
    std::optional<std::pair<TNodeSimple, TNodeSimple>> handles = {};  // of a curve that ends here
  };

  void AddLock(TNodeSimple corner, TNodeSimple outerEnd, bool outwards, LockHalf half);

  std::vector<TNode> OutlineNodes;
  TNodeSimpleArr FoldNodes;  // two for each line
};

}  // namespace cassette
