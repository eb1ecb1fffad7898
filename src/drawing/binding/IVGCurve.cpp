#include "host/IVGCurve.h"

#include <algorithm>

#include "curves/Corners.h"
#include "curves/CurveMeasure.h"
#include "curves/ReduceNodes.h"
#include "drawing/Drawing.h"
#include "drawing/binding/HostWindow.h"

IVGCurve IVGCurve::Create() { return Create(CurveData{}); }

IVGCurve IVGCurve::Create(CurveData data) {
  IVGCurve curve;
  curve.free_ = std::make_shared<CurveRef>(std::make_shared<CurveData>(std::move(data)));
  return curve;
}

const CurveRef& IVGCurve::Held() const {
  if (free_) return *free_;
  const ObjectState& state = OpenDrawing().State(shape_);
  if (!state.curve) throw HostError("A group has no curve.");
  return state.curve;
}

CurveRef IVGCurve::Data() const { return Held(); }
const CurveData& IVGCurve::View() const { return *Held(); }

void IVGCurve::Edit(std::string_view name, const std::function<void(CurveData&)>& edit) const {
  if (free_) return edit(Writable(*free_));

  const Operation operation(name);
  Drawing& drawing = OpenDrawing();
  if (drawing.State(shape_).type != VGShapeType::Curve) throw HostError("This shape is no curve.");
  if (CurveData* own = drawing.OwnCurve(shape_)) {
    edit(*own);
  } else {
    CurveData edited = View();
    edit(edited);
    if (edited == View()) return;
    drawing.Change(shape_).curve = std::make_shared<CurveData>(std::move(edited));
  }
  if (View().paths.empty()) drawing.Remove(shape_);
}

double IVGCurve::Tolerance(double given) const {
  constexpr double kUsual = 0.5, kLeast = 1e-6;
  if (given >= 0) return std::max(ToMillimetres(given), kLeast);
  const auto& clickReach = TheHostWindow().hooks.clickReach;
  const double usual = clickReach ? std::max(kUsual, clickReach()) : kUsual;
  if (free_) return usual;
  const OutlineStyle& outline = OpenDrawing().State(shape_).outline;
  return outline.type == VGOutlineType::None ? usual : usual + outline.width / 2;
}

VGList<IVGSubPath> IVGCurve::SubPaths() const {
  std::vector<IVGSubPath> paths;
  for (const CurvePath& path : View().paths) {
    paths.emplace_back(*this, path.id, static_cast<int>(paths.size()));
  }
  return VGList(std::move(paths));
}

namespace {

void AddNodes(std::vector<IVGNode>& nodes, const IVGCurve& curve, int path, bool onlySelected) {
  int index = 0;
  for (const CurveNode& node : curve.View().paths[path].nodes) {
    if (!onlySelected || node.selected) nodes.emplace_back(curve, node.id, NodePlace{path, index});
    ++index;
  }
}

VGList<IVGNode> AllNodes(const IVGCurve& curve, bool onlySelected) {
  std::vector<IVGNode> nodes;
  const int count = static_cast<int>(curve.View().paths.size());
  for (int path = 0; path < count; ++path) AddNodes(nodes, curve, path, onlySelected);
  return VGList(std::move(nodes));
}

std::optional<IVGSegmentHit> HitOn(const IVGCurve& curve, const std::optional<CurveHit>& hit) {
  if (!hit) return std::nullopt;
  const std::uint32_t start = curve.View().paths[hit->path].SegmentStart(hit->segment).id;
  return IVGSegmentHit{IVGSegment(curve, start, {hit->path, hit->segment}), hit->parameter,
                       FromMillimetres(hit->point), FromMillimetres(hit->distance)};
}

std::vector<TNodeSimple> FromMillimetres(std::vector<TNodeSimple> points) {
  for (TNodeSimple& point : points) point = ::FromMillimetres(point);
  return points;
}

std::vector<std::uint32_t> IdsOf(std::span<const IVGNode> nodes, const IVGCurve& curve) {
  std::vector<std::uint32_t> ids;
  for (const IVGNode& node : nodes) {
    if (!(node.SubPath().Curve() == curve)) throw HostError("This node is of another curve.");
    ids.push_back(node.Id());
  }
  return ids;
}

}  // namespace

VGList<IVGNode> IVGCurve::Nodes() const { return AllNodes(*this, false); }
VGList<IVGNode> IVGCurve::SelectedNodes() const { return AllNodes(*this, true); }
double IVGCurve::Length() const { return FromMillimetres(LengthOf(View())); }

IVGSubPath IVGCurve::AddSubPath(double x, double y) const {
  int path = 0;
  Edit("AddSubPath", [&](CurveData& data) {
    path = ::AddSubPath(data, ToMillimetres(TNodeSimple{x, y}));
  });
  return IVGSubPath(*this, View().paths[path].id, path);
}

void IVGCurve::Append(const IVGCurve& other) const {
  const CurveRef paths = other.Data();
  RequireWithinReach(*paths);
  Edit("Append", [&](CurveData& data) { AppendCurveData(data, *paths); });
}

std::optional<IVGSegmentHit> IVGCurve::SegmentAt(double x, double y, double tolerance) const {
  return HitOn(*this, HitAt(View(), ToMillimetres(TNodeSimple{x, y}), Tolerance(tolerance)));
}

VGPlace IVGCurve::LocatePoint(double x, double y, double tolerance) const {
  return PlaceOf(View(), ToMillimetres(TNodeSimple{x, y}), Tolerance(tolerance));
}

void IVGCurve::Fillet(std::span<const IVGNode> nodes, double radius) const {
  Edit("Fillet",
       [&](CurveData& data) { FilletNodes(data, IdsOf(nodes, *this), ToMillimetres(radius)); });
}

void IVGCurve::Scallop(std::span<const IVGNode> nodes, double radius) const {
  Edit("Scallop",
       [&](CurveData& data) { ScallopNodes(data, IdsOf(nodes, *this), ToMillimetres(radius)); });
}

void IVGCurve::Chamfer(std::span<const IVGNode> nodes, double arriving, double leaving) const {
  Edit("Chamfer", [&](CurveData& data) {
    ChamferNodes(data, IdsOf(nodes, *this), ToMillimetres(arriving), ToMillimetres(leaving));
  });
}

void IVGCurve::ReduceNodes(double tolerance) const {
  Edit("ReduceNodes", [&](CurveData& data) { ::ReduceNodes(data, tolerance); });
}

int IVGSubPath::Find() const {
  const auto path = FindPath(curve_.View(), id_, near_);
  if (!path) throw HostError("This path was deleted.");
  return *path;
}

const CurvePath& IVGSubPath::View() const { return curve_.View().paths[Find()]; }

int IVGSubPath::Index() const { return Find() + 1; }
bool IVGSubPath::Closed() const { return View().closed; }

void IVGSubPath::SetClosed(bool closed) const {
  const int path = Find();
  curve_.Edit("SetClosed", [&](CurveData& data) { ::SetClosed(data, path, closed); });
}

VGList<IVGSegment> IVGSubPath::Segments() const {
  const int path = Find();
  const CurvePath& view = curve_.View().paths[path];
  std::vector<IVGSegment> segments;
  for (int i = 0; i < view.SegmentCount(); ++i) {
    segments.emplace_back(curve_, view.SegmentStart(i).id, NodePlace{path, i});
  }
  return VGList(std::move(segments));
}

VGList<IVGNode> IVGSubPath::Nodes() const {
  std::vector<IVGNode> nodes;
  AddNodes(nodes, curve_, Find(), false);
  return VGList(std::move(nodes));
}

IVGNode IVGSubPath::FirstNode() const {
  const int path = Find();
  return IVGNode(curve_, curve_.View().paths[path].nodes.front().id, {path, 0});
}

IVGNode IVGSubPath::LastNode() const {
  if (Closed()) return FirstNode();
  const int path = Find();
  const auto& nodes = curve_.View().paths[path].nodes;
  return IVGNode(curve_, nodes.back().id, {path, static_cast<int>(nodes.size()) - 1});
}

double IVGSubPath::Length() const { return FromMillimetres(LengthOf(View())); }
TRectDbl IVGSubPath::Box() const { return FromMillimetres(BoxOf(View())); }

void IVGSubPath::AppendLine(double x, double y, bool atStart) const {
  const int path = Find();
  curve_.Edit("AppendLine", [&](CurveData& data) {
    ::AppendLine(data, path, ToMillimetres(TNodeSimple{x, y}), atStart);
  });
}

void IVGSubPath::AppendCurve(TNodeSimple end, TNodeSimple control1, TNodeSimple control2,
                             bool atStart) const {
  const int path = Find();
  curve_.Edit("AppendCurve", [&](CurveData& data) {
    ::AppendCurve(data, path, ToMillimetres(end), ToMillimetres(control1), ToMillimetres(control2),
                  atStart);
  });
}

void IVGSubPath::Reverse() const {
  const int path = Find();
  curve_.Edit("Reverse", [&](CurveData& data) { ReversePath(data, path); });
}

void IVGSubPath::Delete() const {
  const int path = Find();
  curve_.Edit("DeleteSubPath", [&](CurveData& data) { DeletePath(data, path); });
}

IVGCurve IVGSubPath::Copy() const { return IVGCurve::Create(CopyOfPath(curve_.View(), Find())); }

TNodeSimple IVGSubPath::PointAt(double distance) const {
  return FromMillimetres(PlaceAt(View(), ToMillimetres(distance)).point);
}

double IVGSubPath::TangentAt(double distance) const {
  return ::TangentAt(View(), ToMillimetres(distance));
}

IVGNode IVGSubPath::AddNodeAt(double distance) const {
  const int path = Find();
  const CurvePath& view = curve_.View().paths[path];
  const PathPlace place = PlaceAt(view, ToMillimetres(distance));
  const IVGSegment segment(curve_, view.SegmentStart(place.segment).id, {path, place.segment});
  return segment.AddNode(place.parameter);
}

std::vector<TNodeSimple> IVGSubPath::Crossings(const IVGSubPath& other) const {
  return FromMillimetres(CrossingsOf(View(), other.View()));
}

std::optional<IVGSegmentHit> IVGSubPath::SegmentAt(double x, double y, double tolerance) const {
  const int path = Find();
  auto hit = HitAt(curve_.View().paths[path], ToMillimetres(TNodeSimple{x, y}),
                   curve_.Tolerance(tolerance));
  if (hit) hit->path = path;
  return HitOn(curve_, hit);
}

VGPlace IVGSubPath::LocatePoint(double x, double y, double tolerance) const {
  return PlaceOf(View(), ToMillimetres(TNodeSimple{x, y}), curve_.Tolerance(tolerance));
}

NodePlace IVGSegment::Find() const {
  const auto start = FindNode(curve_.View(), id_, near_);
  if (!start || start->node >= curve_.View().paths[start->path].SegmentCount()) {
    throw HostError("This segment was deleted.");
  }
  return *start;
}

Bezier IVGSegment::View() const {
  const NodePlace start = Find();
  return SegmentOf(curve_.View().paths[start.path], start.node);
}

int IVGSegment::Index() const { return Find().node + 1; }
IVGSubPath IVGSegment::SubPath() const { return StartNode().SubPath(); }

VGSegmentType IVGSegment::Type() const {
  return View().line ? VGSegmentType::Line : VGSegmentType::Curve;
}

void IVGSegment::SetType(VGSegmentType type) const {
  const NodePlace start = Find();
  curve_.Edit("SetSegmentType",
              [&](CurveData& data) { SetSegmentType(data, start.path, start.node, type); });
}

double IVGSegment::Length() const { return FromMillimetres(LengthOf(View())); }
IVGNode IVGSegment::StartNode() const { return IVGNode(curve_, id_, Find()); }

IVGNode IVGSegment::EndNode() const {
  const NodePlace start = Find();
  const CurvePath& path = curve_.View().paths[start.path];
  return IVGNode(curve_, path.SegmentEnd(start.node).id, {start.path, start.node + 1});
}

TNodeSimple IVGSegment::Control1() const { return FromMillimetres(View().control1); }
TNodeSimple IVGSegment::Control2() const { return FromMillimetres(View().control2); }

void IVGSegment::SetControl1(TNodeSimple control) const {
  const NodePlace start = Find();
  curve_.Edit("SetControl1", [&](CurveData& data) {
    ::SetControl1(data, start.path, start.node, ToMillimetres(control));
  });
}

void IVGSegment::SetControl2(TNodeSimple control) const {
  const NodePlace start = Find();
  curve_.Edit("SetControl2", [&](CurveData& data) {
    ::SetControl2(data, start.path, start.node, ToMillimetres(control));
  });
}

TNodeSimple IVGSegment::PointAt(double distance) const {
  const NodePlace start = Find();
  const CurvePath& path = curve_.View().paths[start.path];
  const CurvePath alone{{path.SegmentStart(start.node), path.SegmentEnd(start.node)}};
  return FromMillimetres(PlaceAt(alone, ToMillimetres(distance)).point);
}

IVGNode IVGSegment::AddNode(double parameter) const {
  const NodePlace start = Find();
  std::uint32_t id = 0;
  curve_.Edit("AddNode",
              [&](CurveData& data) { id = InsertNode(data, start.path, start.node, parameter); });
  return IVGNode(curve_, id, {start.path, start.node + 1});
}

void IVGSegment::Delete() const {
  const NodePlace start = Find();
  curve_.Edit("DeleteSegment",
              [&](CurveData& data) { DeleteSegment(data, start.path, start.node); });
}

IVGCurve IVGSegment::Copy() const {
  const Bezier segment = View();
  CurveData copy;
  AddSubPath(copy, segment.start);
  AppendBezier(copy, 0, segment);
  return IVGCurve::Create(std::move(copy));
}

std::vector<TNodeSimple> IVGSegment::Crossings(const IVGSegment& other) const {
  return FromMillimetres(CrossingsOf(View(), other.View()));
}

NodePlace IVGNode::Find() const {
  const auto place = FindNode(curve_.View(), id_, near_);
  if (!place) throw HostError("This node was deleted.");
  return *place;
}

const CurveNode& IVGNode::View() const {
  const NodePlace place = Find();
  return curve_.View().paths[place.path].nodes[place.node];
}

TNodeSimple IVGNode::Position() const { return FromMillimetres(View().position); }
VGNodeType IVGNode::Type() const { return View().type; }
bool IVGNode::Selected() const { return View().selected; }
int IVGNode::Index() const { return Find().node + 1; }

void IVGNode::SetPosition(TNodeSimple position) const {
  const NodePlace place = Find();
  curve_.Edit("MoveNode",
              [&](CurveData& data) { MoveNodeTo(data, place, ToMillimetres(position)); });
}

void IVGNode::SetType(VGNodeType type) const {
  const NodePlace place = Find();
  curve_.Edit("SetNodeType", [&](CurveData& data) { SetNodeType(data, place, type); });
}

std::optional<IVGSegment> IVGNode::SegmentBefore() const {
  const NodePlace place = Find();
  const CurvePath& path = curve_.View().paths[place.path];
  if (place.node == 0 && !path.closed) return std::nullopt;
  const int before = (place.node > 0 ? place.node : path.SegmentCount()) - 1;
  return IVGSegment(curve_, path.SegmentStart(before).id, {place.path, before});
}

std::optional<IVGSegment> IVGNode::SegmentAfter() const {
  const NodePlace place = Find();
  if (place.node == curve_.View().paths[place.path].SegmentCount()) return std::nullopt;
  return IVGSegment(curve_, id_, place);
}

IVGSubPath IVGNode::SubPath() const {
  const int path = Find().path;
  return IVGSubPath(curve_, curve_.View().paths[path].id, path);
}

void IVGNode::Break() const {
  const NodePlace place = Find();
  curve_.Edit("Break", [&](CurveData& data) { BreakAtNode(data, place); });
}

void IVGNode::Delete() const {
  const NodePlace place = Find();
  curve_.Edit("DeleteNode", [&](CurveData& data) { DeleteNode(data, place); });
}

void IVGNode::Join(const IVGNode& other) const {
  if (!(curve_ == other.curve_)) throw HostError("Only nodes of one curve can be joined.");
  const NodePlace place = Find(), second = other.Find();
  curve_.Edit("Join", [&](CurveData& data) { JoinNodes(data, place, second); });
}
