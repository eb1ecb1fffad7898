#include "bridge/Pick.h"

#include <set>

#include "base/Paths.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"

void ShowEscapeHint(std::string_view onceFor, MessageKind kind) {
  // Another product folder means another user, who has not been told yet.
  static std::set<std::pair<std::filesystem::path, std::string>> told;
  if (onceFor.empty() || told.emplace(ProductPath("C:/Zelk"), onceFor).second)
    ShowMessage(kind, TranslateText("Press ESC when done"));
}

namespace {

// How far the click lies beside the shape's outline, which may be wide.
double GapTo(const IVGShape& shape, TNodeSimple click) {
  const auto hit = shape.DisplayCurve().SegmentAt(click.X, click.Y, kNothing);
  const double wide = shape.Type() == VGShapeType::Group ? 0 : shape.Outline().Width();
  return hit ? std::max(Distance(click, hit->point) - wide / 2, 0.0) : kNothing;
}

}  // namespace

std::optional<TPickShape> PickShape(PickScope scope) {
  const IVGDocument document = ActiveDocument();
  const auto click = document.WaitForClick();
  if (!click) return std::nullopt;
  const IVGShapeRange shapes = scope == PickScope::kSelection
                                   ? document.Selection()
                                   : document.ActivePage().SelectableShapes();
  TPickShape pick{*click, {}};
  double nearest = kNothing;
  for (const IVGShape& shape : shapes) {
    if (shape.LocatePoint(click->X, click->Y) != VGPlace::OnEdge) continue;
    const double gap = GapTo(shape, *click);
    if (pick.Picked() && gap >= nearest) continue;
    pick.S = shape;
    nearest = gap;
  }
  return pick;
}

std::optional<IVGSegmentHit> PlaceOnCurve(const TPickShape& pick) {
  if (!pick.PickedCurve()) return std::nullopt;
  return pick.S.Curve().SegmentAt(pick.click.X, pick.click.Y, -1);
}

std::optional<double> PickCurveAngle() {
  constexpr int kCadTools = 42;
  constexpr std::string_view kNoShape = "Cannot find shape at point.";
  if (!GetHostState().HasSelection) Refuse(kNoShape);
  try {
    const DocumentJob job(UndoName(kCadTools),
                          {.batch = false, .redraw = false, .takeBack = !DocumentJob::IsOpen()});
    const std::optional<TPickShape> pick = PickShape();
    if (!pick) return std::nullopt;
    if (const auto place = PlaceOnCurve(*pick)) {
      return place->segment.SubPath().TangentAt(place->distance);
    }
  } catch (const HostError&) {  // told below
  }
  Refuse(kNoShape);
}
