#include "bridge/Pick.h"

#include <set>

#include "base/Paths.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"

void ShowEscapeHint(std::string_view onceFor, MessageKind kind) {
  // Another product folder means another user, who has not been told yet.
  static std::set<std::pair<std::filesystem::path, std::string>> told;
  if (onceFor.empty() || told.emplace(ProductPath("C:/Zelk"), onceFor).second)
    ShowMessage(kind, TranslateText("Press ESC when done"));
}

std::optional<TPickShape> PickShape(PickScope scope) {
  const IVGDocument document = ActiveDocument();
  const auto click = document.WaitForClick();
  if (!click) return std::nullopt;
  const IVGShapeRange shapes = scope == PickScope::kSelection
                                   ? document.Selection()
                                   : document.ActivePage().SelectableShapes();
  for (const IVGShape& shape : shapes) {
    if (shape.LocatePoint(click->X, click->Y) == VGPlace::OnEdge) return TPickShape{*click, shape};
  }
  return TPickShape{*click, {}};
}

std::optional<IVGSegmentHit> PlaceOnCurve(const TPickShape& pick) {
  if (!pick.PickedCurve()) return std::nullopt;
  for (const IVGSubPath& path : pick.S.Curve().SubPaths()) {
    if (auto hit = path.SegmentAt(pick.click.X, pick.click.Y, -1)) return hit;
  }
  return std::nullopt;
}

std::optional<double> PickCurveAngle(bool silent) {
  constexpr int kCadTools = 42;
  if (!GetHostState().HasSelection) return std::nullopt;
  std::optional<TPickShape> pick;
  try {
    const DocumentJob job(UndoName(kCadTools),
                          {.batch = false, .redraw = false, .takeBack = !DocumentJob::IsOpen()});
    pick = PickShape();
    if (!pick) return std::nullopt;
    if (const auto place = PlaceOnCurve(*pick)) {
      return place->segment.SubPath().TangentAt(place->distance);
    }
  } catch (const HostError&) {
    return std::nullopt;
  }
  if (!silent && pick->Picked() && !pick->PickedCurve()) {
    ShowError(TranslateLines({texts::kConvertToCurves, texts::kNoGroups}));
  }
  return std::nullopt;
}
