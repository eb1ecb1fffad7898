// A part that is cut out lies loose, so what lies in it must be cut before.
#pragma once

#include <functional>
#include <ranges>
#include <vector>

#include "model/BoxTree.h"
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

// The shapes must outlive it unchanged.
class SheetContents {
 public:
  explicit SheetContents(const TZelkShapes& shapes);

  // Moves each shape that would be cut in a loose part before that part. All else keeps its order.
  // Closed paths lie in a part as a whole, but a slit may start outside.
  std::vector<int> First(const std::vector<int>& order, const ContentRule& rule = {}) const;

 private:
  auto PathsOf(int shape) const { return std::views::iota(first_[shape], first_[shape + 1]); }

  std::vector<const TZelkOnePath*> paths_;
  std::vector<int> shapes_;         // to which the paths belong
  std::vector<std::size_t> first_;  // path of each shape, and the number of all paths
  std::vector<TRectDbl> boxes_;
  ScatteredBoxes loose_;  // of the paths along which a part comes loose
};

}  // namespace output
