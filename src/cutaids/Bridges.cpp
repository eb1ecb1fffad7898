#include "cutaids/Bridges.h"

#include <algorithm>
#include <utility>

#include "base/Rounding.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Pick.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"

namespace cutaids {

namespace {

constexpr int kBridgesTool = 49;

void RequireRoomForGap(const TBridgeSettings& settings) {
  if (!Fits(settings.StrokeGap, settings.BridgeLength))
    Refuse("The gap between strokes must not be longer than the bridge.");
}

// A gap that would reach beyond the bridge, or to the end of the path, is not made.
void AddHolesOfBridge(std::vector<TSHole>& holes, double start, double pathLength,
                      const TBridgeSettings& settings) {
  const double period = settings.StrokeGap + settings.StrokeLength;
  for (double from = 0; Fits(from + settings.StrokeGap, settings.BridgeLength); from += period) {
    const TSHole hole{start + from, start + from + settings.StrokeGap};
    if (hole.End_ >= pathLength - kSameNode) return;
    holes.push_back(hole);
  }
}

std::vector<TSHole> Complement(const std::vector<TSHole>& holes, double length) {
  std::vector<TSHole> rest;
  double start = 0;
  const auto keepUpTo = [&](double end) {
    if (end - start >= kSameNode) rest.push_back({start, end});
  };
  for (const TSHole& hole : holes) {
    keepUpTo(hole.Start_);
    start = hole.End_;
  }
  keepUpTo(length);
  return rest;
}

// Copies stretches of a path, each without measuring the path again.
class MeasuredPath {
 public:
  explicit MeasuredPath(const CurvePath& path) : path_(path) {
    for (int i = 0; i < path.SegmentCount(); ++i)
      starts_.push_back(Length() + LengthOf(SegmentOf(path, i)));
  }
  double Length() const { return starts_.back(); }

  // Adds what the holes leave. A closed path stays in one piece across its first node.
  void AddRest(CurveData& curve, std::vector<TSHole> holes) const {
    if (holes.empty()) return AppendPath(curve, path_);
    for (TSHole& hole : holes) hole = {Snapped(hole.Start_), Snapped(hole.End_)};
    const std::vector<TSHole> rest = Complement(holes, Length());
    const bool wraps =
        path_.closed && rest.size() > 1 && rest.front().Start_ == 0 && rest.back().End_ == Length();
    for (std::size_t i = wraps ? 1 : 0; i < rest.size(); ++i) {
      Append(curve, rest[i], false);
      if (wraps && i + 1 == rest.size()) Append(curve, rest.front(), true);
      FindSmoothNodes(curve.paths.back());
    }
  }

 private:
  // A cut right beside a node is made at the node, or a sliver of a segment would stay.
  double Snapped(double length) const {
    const auto node = std::ranges::lower_bound(starts_, length - kSameNode);
    return node != starts_.end() && *node < length + kSameNode ? *node : length;
  }

  void Append(CurveData& curve, TSHole stretch, bool goesOn) const {
    auto i = std::ranges::upper_bound(starts_, stretch.Start_) - starts_.begin() - 1;
    for (; i < path_.SegmentCount() && starts_[i] < stretch.End_; ++i) {
      const Bezier whole = SegmentOf(path_, static_cast<int>(i));
      const auto parameter = [&](double length) {
        if (length <= starts_[i]) return 0.0;
        return length >= starts_[i + 1] ? 1.0 : ParameterAt(whole, length - starts_[i]);
      };
      const Bezier part = PartOf(whole, parameter(stretch.Start_), parameter(stretch.End_));
      if (!std::exchange(goesOn, true)) AddSubPath(curve, part.start);
      const int path = static_cast<int>(curve.paths.size()) - 1;
      AppendBezier(curve, path, part);
    }
  }

  const CurvePath& path_;
  std::vector<double> starts_{0};  // of the segments, and then the path's end
};

// `holesOf` is given the index of each path and its length.
template <class HolesOf>
CurveData Perforated(const CurveData& curve, const HolesOf& holesOf) {
  CurveData result;
  for (std::size_t i = 0; i < curve.paths.size(); ++i) {
    const MeasuredPath path(curve.paths[i]);
    path.AddRest(result, holesOf(i, path.Length()));
  }
  DropEmptyPaths(result);
  return result;
}

// The bridge begins at the click, and does not reach over the end of the path.
void AddBridgeAt(const IVGShape& shape, const IVGSegmentHit& hit, const TBridgeSettings& settings) {
  const auto clicked = static_cast<std::size_t>(hit.segment.SubPath().Index() - 1);
  const CurveRef curve = shape.Curve().Data();
  const double length = LengthOf(curve->paths[clicked]);
  std::vector<TSHole> holes;
  if (Fits(hit.distance + settings.BridgeLength, length))
    AddHolesOfBridge(holes, hit.distance, length, settings);
  if (holes.empty())
    return ShowError(TranslateText("There is no room for a bridge before the end of the path."));
  shape.SetCurve(IVGCurve::Create(Perforated(*curve, [&](std::size_t path, double) {
    return path == clicked ? holes : std::vector<TSHole>();
  })));
}

}  // namespace

std::vector<TSHole> HolesAlong(double length, bool closed, const TBridgeSettings& settings) {
  const double bridge = settings.BridgeLength, distance = settings.BridgeDistance;
  const auto count = static_cast<double>(
      settings.ByCount ? settings.BridgeCount : TimesIn(length + distance, distance + bridge));
  if (Fits(length, settings.MinPathLength) ||
      !Fits((settings.ByCount ? count : 1) * bridge, length))
    return {};

  double spacing = distance, start = 0;
  if (settings.ByCount || (settings.DistributeBridges && closed)) {
    spacing = length / count - bridge;
  } else if (settings.DistributeBridges) {
    if (count > 1) spacing = (length - count * bridge) / (count + 1);
    start = spacing;
  }
  std::vector<TSHole> holes;
  for (double i = 0; i < count; ++i)
    AddHolesOfBridge(holes, start + i * (bridge + spacing), length, settings);
  return settings.SwapStrokes && !holes.empty() ? Complement(holes, length) : holes;
}

CurveData WithBridges(const CurveData& curve, const TBridgeSettings& settings) {
  return Perforated(curve, [&](std::size_t path, double length) {
    return HolesAlong(length, curve.paths[path].closed, settings);
  });
}

void CreateBridgesAuto(const TBridgeSettings& settings) {
  if (!GetHostState().HasSelection || !RequireCurves({texts::kUngroupAndConvert, texts::kNoGroups}))
    return;
  RequireRoomForGap(settings);
  const DocumentJob job(UndoName(kBridgesTool));
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    shape.SetCurve(IVGCurve::Create(WithBridges(*shape.Curve().Data(), settings)));
  }
}

void CreateBridgesManual(const TBridgeSettings& settings) {
  if (!GetHostState().HasSelection) return;
  RequireRoomForGap(settings);
  const DocumentJob job(UndoName(kBridgesTool), {.batch = false});
  while (const auto pick = PickShape()) {
    if (const auto hit = PlaceOnCurve(*pick)) {
      AddBridgeAt(pick->S, *hit, settings);
      IVGApplication().Redraw();
    } else if (pick->Picked() && !pick->PickedCurve()) {
      ShowError(TranslateText(
          "Convert to curves and select one shape! You Cannot select group of objects!"));
    }
  }
}

}  // namespace cutaids
