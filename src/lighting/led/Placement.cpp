#include "lighting/led/Placement.h"

#include <map>

#include "base/Message.h"
#include "base/Random.h"
#include "base/Rounding.h"
#include "model/Corner.h"

namespace lighting {

void RefuseTooMany(double count, double most) {
  if (!(count <= most)) Refuse("Too many LEDs. Choose larger distances or fewer shapes.");
}

double AngleOfLED(LEDRotation rotation, double direction) {
  switch (rotation) {
    case LEDRotation::kAlong:
      return direction;
    case LEDRotation::kAcross:
      return direction + 90;
    case LEDRotation::kRandom:
      return Random(3600) / 10.0;
    default:
      return 0;
  }
}

void PlaceLEDsAlongPath(TOneLEDArr& placed, const TZelkOnePath& path, double step,
                        const TFilterLEDs& filter) {
  constexpr double kCorner = 135;  // A turn of more than 45 degrees ends a run.
  constexpr double kHair = 0.001;
  if (path.Segment.empty()) return;
  const double pitch = std::max(filter.ColStep(step), kHair), length = path.Length();
  const std::vector<SegmentRun> runs = SplitAtCorners(path, kCorner, 0.9 * step);
  for (const SegmentRun& run : runs) {
    const auto spans = Trunc(std::max(run.length - kHair, 0.0) / pitch);
    RefuseTooMany(static_cast<double>(placed.size()) + spans);
    const double spacing = run.length / std::max<double>(spans, 1);
    // The LED at the run's end is left to the run that starts there.
    const bool followed = &run != &runs.back() || path.Closed();
    const bool dropsLast = followed && (spans > 0 || runs.size() == 1);
    for (int i = 0; i <= spans - dropsLast; ++i) {
      // At a corner the direction is that of the run to which the LED belongs.
      const double offset = std::min(run.offset + i * spacing, length);
      const double inRun = std::min(std::max(offset, run.offset + kHair), length - kHair / 2);
      placed.push_back({path.GetPointPositionAt_New(offset),
                        AngleOfLED(filter.Rotate, path.GetTangentAt_New(inRun))});
    }
  }
}

std::vector<bool> DiscsThatStay(std::span<const Disc> discs, double gap) {
  constexpr double kTouching = 1e-9;  // Discs that touch must not overlap by a rounding error.
  double cellSize = 0.01;             // Only discs in neighbouring cells can be too near.
  for (const Disc& disc : discs) cellSize = std::max(cellSize, 2 * disc.radius + gap);
  std::multimap<std::pair<std::int64_t, std::int64_t>, Disc> kept;
  const auto isFree = [&](const Disc& disc, std::int64_t column, std::int64_t row) {
    for (const std::int64_t x : {column, column - 1, column + 1}) {
      const auto end = kept.upper_bound({x, row + 1});
      for (auto cell = kept.lower_bound({x, row - 1}); cell != end; ++cell) {
        const Disc& other = cell->second;
        if (Distance(disc.centre, other.centre) + kTouching < gap + disc.radius + other.radius)
          return false;
      }
    }
    return true;
  };
  std::vector<bool> stays;
  for (const Disc& disc : discs) {
    const auto column = Round(disc.centre.X / cellSize), row = Round(disc.centre.Y / cellSize);
    stays.push_back(isFree(disc, column, row));
    if (stays.back()) kept.insert({{column, row}, disc});
  }
  return stays;
}

void RemoveOverlappingLEDs(TOneLEDArr& placed, double distance) {
  std::vector<Disc> discs;
  for (const TOneLED& led : placed) discs.push_back({led.Centre});
  const std::vector<bool> stays = DiscsThatStay(discs, distance);
  TOneLEDArr kept;
  for (std::size_t i = 0; i < placed.size(); ++i) {
    if (stays[i]) kept.push_back(placed[i]);
  }
  placed = std::move(kept);
}

}  // namespace lighting
