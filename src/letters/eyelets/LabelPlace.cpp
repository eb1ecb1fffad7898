#include "letters/eyelets/LabelPlace.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace letters {

namespace {

using Boxes = std::vector<TRectDbl>;

TRectDbl Centred(const TRectDbl& label, TNodeSimple centre) {
  const TNodeSimple half{label.Width() / 2, label.Height() / 2};
  return MakeRect(centre - half, centre + half);
}

// The nearest place in the middle of two neighbours. Farther ones have no more room.
Boxes BetweenEyelets(const TRectDbl& label, const Boxes& eyelets) {
  Boxes row;
  std::ranges::copy_if(eyelets, std::back_inserter(row), [&](const TRectDbl& eyelet) {
    return CommonPart(label, eyelet).Height() > 0;
  });
  std::ranges::sort(row, {}, &TRectDbl::Left);
  const auto [x, y] = label.Centre();
  Boxes nearest;
  for (std::size_t i = 1; i < row.size(); ++i) {
    const double between = std::midpoint(row[i - 1].Right, row[i].Left);
    if (nearest.empty() || std::abs(between - x) < std::abs(nearest[0].Centre().X - x))
      nearest = {Centred(label, {between, y})};
  }
  return nearest;
}

Boxes OverAndUnderEyelets(const TRectDbl& label, const TRectDbl& banner, const EyeletParameters& p,
                          const Boxes& eyelets) {
  TRectDbl met = TRectDbl::Empty();
  for (const TRectDbl& eyelet : eyelets) {
    if (RectsOverlap(label, eyelet)) met.Grow(eyelet);
  }
  const double height = label.Height();
  const bool inside = p.direction == BandDirection::kInside;
  const double edge = inside ? met.Bottom - 2 * height : banner.Bottom - p.band;
  Boxes places;
  for (const auto& [low, high] : {std::pair(met.Top, banner.Bottom), {edge, met.Bottom}}) {
    if (high - low >= height)
      places.push_back(Centred(label, {label.Centre().X, std::midpoint(low, high)}));
  }
  return places;
}

}  // namespace

TRectDbl PlaceOfLabel(const TRectDbl& label, const TRectDbl& banner, const EyeletParameters& p,
                      const Boxes& eyelets) {
  const double height = label.Height();
  const double drop = p.direction == BandDirection::kInside ? 1.5 * height : p.band / 2;
  const TRectDbl middle = Centred(label, {banner.Centre().X, banner.Bottom - drop});
  const auto covered = [&](const TRectDbl& place) {
    return std::accumulate(eyelets.begin(), eyelets.end(), 0.0,
                           [&](double area, const TRectDbl& eyelet) {
                             const TRectDbl common = CommonPart(place, eyelet);
                             return area + common.Width() * common.Height();
                           });
  };
  if (covered(middle) == 0) return middle;
  Boxes places{middle};
  std::ranges::move(BetweenEyelets(middle, eyelets), std::back_inserter(places));
  std::ranges::move(OverAndUnderEyelets(middle, banner, p, eyelets), std::back_inserter(places));
  return *std::ranges::min_element(places, {}, covered);
}

}  // namespace letters
