// Finds the shape that the cutter takes next, and turns its path so that it starts at the best
// node.
#pragma once

#include <span>

#include "output/order/NearestFirst.h"
#include "output/route/Route.h"

namespace output {

// The state of one ordering. With FUseCenter a shape is entered and left at the centre of its box.
struct RouteWalk {
  TZelkShapes& shapes;
  const RouteOptions& options;
  bool alongLines = false;  // The paths hold their place along the search lines in TagFloat.
  TNodeSimple position = {};
  std::vector<int> order = {};
  std::vector<bool> available = std::vector<bool>(shapes.Shape.size(), true);

  bool Done() const { return order.size() == available.size(); }
  TNodeSimple EntryOf(int shape, int path = 0) const;
  TNodeSimple ExitOf(int shape) const;
  void Take(int shape);  // It comes next in the order, and the cutter moves to its end.
};

// A set of shapes to choose from, such as those of one colour. Several sets may share shapes.
class Candidates {
 public:
  // The shapes come in ascending order. Children are never reversed and heed no search lines.
  Candidates(RouteWalk& walk, std::span<const int> shapes, bool children = false);

  struct Door {
    int shape = 0;
    int path = 0;
    int node = 0;  // the start of that segment; the number of segments for the end of an open path
  };
  // The way into the best of the available shapes. That path starts there from now on.
  std::optional<Door> FindNearestShape();

 private:
  void AddDoors(int shape, int path, std::vector<Door>& doors) const;
  NearestFirst SearchOver(const std::vector<Door>& doors) const;
  std::optional<Door> NearestDoor();
  std::optional<Door> NextAlongLines();

  RouteWalk& walk_;
  bool children_;
  std::vector<Door> doors_;  // Along search lines there is one for each path, the next one last.
  std::optional<NearestFirst> nearest_;
};

void StartAtSegment(TZelkOnePath& closed, int segment);

}  // namespace output
