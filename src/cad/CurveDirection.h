// Makes all selected paths run the same way.
#pragma once

namespace cad {

enum class OpenDirection { kAsIs, kRightwards, kLeftwards, kDownwards, kUpwards };
enum class ClosedDirection { kAsIs, kClockwise, kCounterClockwise };

struct DirectionSettings {
  OpenDirection open = OpenDirection::kAsIs;
  ClosedDirection closed = ClosedDirection::kAsIs;
};

void SetCurveDirection(const DirectionSettings& settings);

}  // namespace cad
