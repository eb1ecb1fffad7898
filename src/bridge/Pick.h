// What the user shows by a click on the page. Coordinates are in the document's unit.
#pragma once

#include <optional>
#include <string_view>

#include "base/Message.h"
#include "host/IVGShape.h"

struct TPickShape {
  TNodeSimple click;
  IVGShape S;  // Its outline lies under the click. It tests false when the click hit nothing.

  bool Picked() const { return static_cast<bool>(S); }
  bool PickedCurve() const { return S && S.Type() == VGShapeType::Curve; }
};

enum class PickScope { kSelection, kOpenPage };

// Says "Press ESC when done" before a row of clicks: every time, or only the first time that the
// command of this name runs.
void ShowEscapeHint(std::string_view onceFor = {}, MessageKind kind = MessageKind::kInformation);

// Waits for one click and finds the nearest shape in its reach, of equal ones the first. There is
// no result when the user presses Escape.
std::optional<TPickShape> PickShape(PickScope scope = PickScope::kSelection);

// Finds the place on the picked curve that lies nearest to the click.
std::optional<IVGSegmentHit> PlaceOnCurve(const TPickShape& pick);

// Waits for a click on a selected curve and gives its direction there, in degrees. Any other click
// is refused. There is no result when the user presses Escape.
std::optional<double> PickCurveAngle();
