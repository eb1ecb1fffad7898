// The order that the user picks by stroking over the paths.
#pragma once

#include "output/route/Route.h"

namespace output {

// The shapes that it is given have one path each, and are the same at every call.
class ManualRoute {
 public:
  // Picks the first free shape within reach of the point. Where the sequence is one of parents and
  // children, a closed shape brings its whole family. False: there is none.
  bool PickAt(const TZelkShapes& shapes, TNodeSimple point, double reach, RouteSequence sequence);

  const std::vector<int>& Picked() const { return ManualOrder; }
  std::vector<int> Order(int shapeCount) const;  // The others follow the picked ones.

 private:
  std::vector<int> Available(int shapeCount) const;

  std::vector<int> ManualOrder;
};

}  // namespace output
