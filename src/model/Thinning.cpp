/*
 * Goes through the discs in order and lets those that still stay strike out later ones too near to
 * them; a box tree finds the candidates.
 */
#include "model/Thinning.h"

#include <algorithm>

#include "model/BoxTree.h"

std::vector<bool> WhichStayApart(std::span<const Disc> discs, double gap) {
  constexpr double kRounding = 1e-6;  // The boxes must not rule out a pair that the distance takes.
  std::vector<TRectDbl> boxes;
  boxes.reserve(discs.size());
  for (const Disc& disc : discs) {
    boxes.push_back(Widened(MakeRect(disc.centre, disc.centre), std::max(disc.radius, 0.0)));
  }
  const ScatteredBoxes tree(boxes);

  std::vector<bool> stays(discs.size(), true);
  for (std::size_t i = 0; i < discs.size(); ++i) {
    // A disc that went strikes out nothing: when only neighbours in a row of three are too near,
    // the first and third stay.
    if (!stays[i]) continue;
    tree.Visit(boxes[i], std::max(gap, 0.0) + kRounding, [&](std::size_t other) {
      const double least = gap + discs[i].radius + discs[other].radius;
      if (other > i && Distance(discs[i].centre, discs[other].centre) < least) stays[other] = false;
    });
  }
  return stays;
}
