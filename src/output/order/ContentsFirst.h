// A part that is cut out lies loose, so what lies in it must be cut before.
#pragma once

#include <functional>
#include <vector>

#include "model/ShapesClass.h"

namespace output {

// Whether a part comes loose along the path. Leads leave a contour open, but then it comes back to
// a node of its own.
bool CutsLoose(const TZelkOnePath& path);

struct ContentRule {
  // Whether the first shape may be moved before the second one, in which it lies.
  std::function<bool(int content, int around)> mayMove = [](int, int) { return true; };
  // How far the cutter runs outside the drawn parts. Lines that end at a part reach in so far.
  double aside = 0;
};

// Moves each shape that would be cut in a loose part before that part. All else keeps its order.
// Closed paths lie in a part as a whole, but a slit may start outside.
std::vector<int> ContentsFirst(const TZelkShapes& shapes, const std::vector<int>& order,
                               const ContentRule& rule = {});

}  // namespace output
