// What the user shows by a click on the page. Coordinates are in the document's unit.
#pragma once

#include <optional>
#include <string_view>

#include "base/Message.h"
#include "host/IVGShape.h"

struct TPickShape {
  TNodeSimple click;
  IVGShape S;  // whose outline lies under the click; none: there is nothing

  bool Picked() const { return static_cast<bool>(S); }
  bool PickedCurve() const { return S && S.Type() == VGShapeType::Curve; }
};

enum class PickScope { kSelection, kAllPages };

// Says "Press ESC when done" before a row of clicks: every time, or only the first time that the
// command of this name runs.
void ShowEscapeHint(std::string_view onceFor = {}, MessageKind kind = MessageKind::kInformation);

// Waits for one click. None when the user pressed Escape.
std::optional<TPickShape> PickShape(PickScope scope = PickScope::kSelection);

// Where on the curve the click lies: on the first sub-path that passes under it.
std::optional<IVGSegmentHit> PlaceOnCurve(const TPickShape& pick);

// The direction in degrees of a selected curve where the user clicks it. `silent` tells nobody why
// there is none.
std::optional<double> PickCurveAngle(bool silent = false);
