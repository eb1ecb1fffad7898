#include "lighting/neon/Commands.h"

#include <algorithm>
#include <functional>
#include <set>

#include "base/Numbers.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Pick.h"
#include "lighting/neon/Division.h"

namespace lighting {

namespace {

constexpr std::string_view kSelectTube = "Select tube.";
constexpr std::string_view kConvertedMarker = "zelkDONE";

// Filled shapes that are selected together with tubes are the letters, which stay as they are.
void ForSelectedCurves(const std::function<void(const IVGShape&)>& work) {
  if (!RequireSelection() || !RequireNoGroups() || !RequireCurves()) return;
  const DocumentJob job(UndoName(kNeonTool));
  const IVGShapeRange selection = ActiveDocument().Selection();
  const bool withTubes = std::ranges::any_of(selection, IsTube);
  for (const IVGShape& curve : selection) {
    const bool isLetter = withTubes && !IsTube(curve) && curve.Fill().Type() != VGFillType::None;
    if (!isLetter) work(curve);
  }
}

// Those in groups are among them. One that is selected beside its group counts once.
std::vector<IVGShape> TubesAmong(const IVGShapeRange& selection) {
  std::vector<IVGShape> tubes;
  std::set<ShapeId> seen;
  for (const IVGShape& shape : selection.AllShapes()) {
    if (IsTube(shape) && seen.insert(shape.Id()).second) tubes.push_back(shape);
  }
  return tubes;
}

std::optional<TPickShape> PickNeonTube() { return PickShape(PickScope::kOpenPage); }

// The work tells whether it has changed anything. If not, it leaves no step, and neither does
// Escape. A page with nothing to click on asks for no click.
void AfterClicks(std::size_t count,
                 const std::function<bool(const std::vector<TPickShape>&)>& work) {
  if (!GetHostState().HasDocument) return;
  if (ActiveDocument().ActivePage().SelectableShapes().Count() == 0) return;
  DocumentJob job(UndoName(kNeonTool), {.batch = false});
  std::vector<TPickShape> picks;
  while (picks.size() < count) {
    const auto pick = PickNeonTube();
    if (!pick) return job.TakeBack();
    picks.push_back(*pick);
  }
  if (!work(picks)) job.TakeBack();
}

void AfterClick(const std::function<bool(const TPickShape&)>& work) {
  AfterClicks(1, [&](const std::vector<TPickShape>& picks) { return work(picks.front()); });
}

void DrawNeonSupport(TNodeSimple at, const TNeonParameters& neon) {
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const double arm = 2 * neon.TubeD;
  IVGShapeRange parts;
  if (neon.TubeSupportD > 0) parts.Add(layer.CreateEllipse(at.X, at.Y, neon.TubeSupportD / 2));
  parts.Add(layer.CreateLine(at.X - arm, at.Y - arm, at.X + arm, at.Y + arm));
  parts.Add(layer.CreateLine(at.X - arm, at.Y + arm, at.X + arm, at.Y - arm));
  parts.Group().Outline().SetWidth(1);
}

// The tube's round ends stay lit, so a circle is cut from the band at both nodes.
void DrawDarkSegment(const IVGShape& tube, const IVGSegment& segment) {
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  std::optional<IVGShape> band = layer.CreateCurve(segment.Copy());
  band->Outline().Assign(tube.Outline());
  const double radius = std::max(band->Outline().Width() / 2, 0.01) + 0.1;
  band->Outline().SetColor({});
  band->OutlineToShape();
  for (const TNodeSimple end : {segment.StartNode().Position(), segment.EndNode().Position()}) {
    band = band->Trim(layer.CreateEllipse(end.X, end.Y, radius), VGKeep::None);
    if (!band) Refuse("The segment is too short to be dark.");
  }
}

bool HitsClosedPath(const TPickShape& pick) {
  const auto place = PlaceOnCurve(pick);
  return (place ? place->segment.SubPath() : pick.S.Curve().SubPaths()(1)).Closed();
}

std::vector<IVGNode> OpenEnds(const IVGCurve& curve) {
  std::vector<IVGNode> ends;
  for (const IVGSubPath& path : curve.SubPaths()) {
    if (!path.Closed()) ends.insert(ends.end(), {path.FirstNode(), path.LastNode()});
  }
  return ends;
}

void JoinEndsNearestTo(TNodeSimple firstClick, TNodeSimple secondClick, const IVGCurve& curve) {
  constexpr double kTouching = 0.01;  // mm
  const std::vector<IVGNode> ends = OpenEnds(curve);
  const auto nearest = [&](TNodeSimple click) {
    return std::ranges::min_element(
        ends, {}, [&](const IVGNode& end) { return SquaredDistance(end.Position(), click); });
  };
  const auto first = nearest(firstClick);
  auto second = nearest(secondClick);
  if (first == second) {  // Of two ends that touch, both clicks find the same one.
    second = std::ranges::find_if(ends, [&](const IVGNode& end) {
      return end != *first && Distance(end.Position(), first->Position()) < kTouching;
    });
  }
  if (second != ends.end()) first->Join(*second);
}

}  // namespace

void DivideNeonTubesAuto(const TNeonParameters& neon) {
  ForSelectedCurves([&](const IVGShape& tube) {
    tube.SetCurve(IVGCurve::Create(DivideNeonTube(*tube.Curve().Data(), neon)));
  });
}

void MakeNeonSupportsAuto(const TNeonParameters& neon) {
  ForSelectedCurves([&](const IVGShape& tube) {
    const CurveRef curve = tube.Curve().Data();
    for (const CurvePath& path : curve->paths) {
      for (const TNodeSimple at : SupportsAlong(path, neon.SupportDistance))
        DrawNeonSupport(at, neon);
    }
  });
}

void CreateNeonDoubleback(const TNeonParameters& neon) {
  ForSelectedCurves([&](const IVGShape& tube) { DrawNeonDoublebacks(tube, neon); });
}

void ConvertNeonTubesToCurves() {
  if (!RequireSelection()) return;
  ShowError(TranslateText("You Cannot edit neon tubes after processing."));
  const DocumentJob job(UndoName(kNeonTool));
  for (const IVGShape& tube : TubesAmong(ActiveDocument().Selection())) {
    tube.OutlineToShape();
    tube.SetName(kConvertedMarker);
  }
}

void ShowNeonSelectionParameters() {
  if (!RequireSelection()) return;
  int tubes = 0;
  double length = 0;
  {
    const DocumentJob job(UndoName(kNeonTool), {.takeBack = true});
    for (const IVGShape& tube : TubesAmong(ActiveDocument().SelectionOnAllPages())) {
      tubes += tube.Curve().SubPaths().Count();
      length += tube.Curve().Length();
    }
  }
  ShowMessage(MessageKind::kInformation, TranslateText("Tubes:") + " " + std::to_string(tubes) +
                                             "\r" + TranslateText("Length:") + " " +
                                             FixedText(length / 1000, 2) + " m");
}

void DivideNeonTubeAtPoint(const TNeonParameters& neon) {
  AfterClick([&](const TPickShape& pick) {
    if (pick.Picked() && !pick.PickedCurve()) Refuse(texts::kConvertToCurves);
    const auto place = PlaceOnCurve(pick);
    if (!place) return false;
    const CurveRef whole = pick.S.Curve().Data();
    const int path = place->segment.SubPath().Index() - 1;
    CurveData divided = DivideNeonTube(*whole, path, place->distance, neon);
    if (divided == *whole) return false;
    pick.S.SetCurve(IVGCurve::Create(std::move(divided)));
    IVGShapeRange({pick.S}).Select();
    return true;
  });
}

void MakeNeonSupportAtPoint(const TNeonParameters& neon) {
  AfterClick([&](const TPickShape& pick) {
    const auto place = PlaceOnCurve(pick);
    if (place) DrawNeonSupport(place->point, neon);
    return place.has_value();
  });
}

void MakeNeonDarkSegment() {
  AfterClick([](const TPickShape& pick) {
    if (pick.Picked() && !IsTube(pick.S)) Refuse(kSelectTube);
    const auto place = PlaceOnCurve(pick);
    if (place) DrawDarkSegment(pick.S, place->segment);
    return place.has_value();
  });
}

void ConnectNeonTubes() {
  AfterClicks(2, [](const std::vector<TPickShape>& picks) {
    if (!std::ranges::all_of(picks, &TPickShape::PickedCurve)) Refuse(kSelectTube);
    if (std::ranges::any_of(picks, HitsClosedPath)) Refuse("Select simple open curve.");
    IVGShapeRange tubes({picks[0].S});
    if (picks[1].S != picks[0].S) tubes.Add(picks[1].S);
    tubes.Select();
    JoinEndsNearestTo(picks[0].click, picks[1].click, tubes.Combine().Curve());
    return true;
  });
}

void SelectNeonTubesByColor() {
  AfterClick([](const TPickShape& pick) {
    if (!pick.PickedCurve()) Refuse(kSelectTube);
    const IVGColor color = pick.S.Outline().Color();
    std::vector<IVGShape> found{pick.S};
    for (const IVGShape& shape : ActiveDocument().SelectableShapes()) {
      if (shape != pick.S && IsTube(shape) && shape.Outline().Color() == color)
        found.push_back(shape);
    }
    std::ranges::reverse(found);
    IVGShapeRange(found).Select();
    return true;
  });
}

}  // namespace lighting
