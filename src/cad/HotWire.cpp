#include "cad/HotWire.h"

#include <algorithm>
#include <utility>

#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "cad/Common.h"
#include "model/Color.h"

namespace cad {

namespace {

constexpr double kHelperDistance = 1;  // mm, from the box of the contours
constexpr std::size_t kUndoSteps = 3;

int NearestNode(const TZelkOnePath& path, TNodeSimple point) {
  const auto nearest = std::ranges::min_element(path.Segment, {}, [&](const auto& segment) {
    return SquaredDistance(segment.StartNode, point);
  });
  return static_cast<int>(nearest - path.Segment.begin());
}

void AppendRoundTrip(TZelkOnePath& joined, const TZelkOnePath& path, int firstNode) {
  for (int i = 0; i < path.SegmentCount(); ++i)
    joined.AddSegment(path.Segment[(firstNode + i) % path.SegmentCount()]);
}

}  // namespace

HotWire::HotWire(TZelkShapes contours) : shapes_(std::move(contours)) {
  shapes_.FixDirections(false);
  contourBox_ = shapes_.BoundBox();
  const auto [left, top, right, bottom] = Widened(contourBox_, kHelperDistance);
  for (const TNodeSimple corner :
       TNodeSimpleArr{{left, bottom}, {left, top}, {right, top}, {right, bottom}}) {
    shapes_.AddShapeLine(corner, corner);
  }
  prepared_ = shapes_;
}

int HotWire::PathCount() const {
  int count = 0;
  for (const TZelkOneShape& shape : shapes_.Shape) count += shape.Curve.PathCount();
  return count;
}

bool HotWire::IsBesideContours(const TZelkOneShape& shape) const {
  const TRectDbl box = shape.BoundBox();
  return box.Left > contourBox_.Right || box.Right < contourBox_.Left;
}

const TZelkOnePath& HotWire::PathOf(const THotWirePick& pick) const {
  return shapes_.Shape[pick.ShapeIndex].Curve.Path[pick.PathIndex];
}

TNodeSimple HotWire::NodeOf(const THotWirePick& pick) const {
  return PathOf(pick).Segment[pick.NodeIndex].StartNode;
}

void HotWire::Pick(int shape, TNodeSimple point, double tolerance) {
  const std::vector<TZelkOnePath>& paths = shapes_.Shape[shape].Curve.Path;
  const auto path = std::ranges::min_element(
      paths, {}, [&](const TZelkOnePath& one) { return one.DistanceToPoint(point); });
  const THotWirePick pick{shape, static_cast<int>(path - paths.begin()), NearestNode(*path, point),
                          point, tolerance};
  if (!source_ || &PathOf(*source_) == &*path) {
    source_ = pick;
    return;
  }
  earlier_.push_back(shapes_);
  if (earlier_.size() > kUndoSteps) earlier_.pop_front();
  ++joins_;
  JoinPathsAtNodes(*source_, pick);
}

void HotWire::PickNothing() {
  if (!Semiautomatic) source_.reset();
}

// Gives the path a node where the user has clicked, unless one lies near enough.
void HotWire::SettleOnNode(THotWirePick& pick, double tolerance) {
  if (NodesOnly || Distance(NodeOf(pick), pick.Point) <= tolerance) return;
  TZelkOnePath& path = shapes_.Shape[pick.ShapeIndex].Curve.Path[pick.PathIndex];
  const int node = path.AddPoint(pick.Point).index;
  pick.NodeIndex = node % path.SegmentCount();
}

void HotWire::JoinPathsAtNodes(THotWirePick source, THotWirePick target) {
  if (Semiautomatic) {
    source.NodeIndex = NearestNode(PathOf(source), NodeOf(target));
    source.Point = PathOf(source).GetNearestPoint(target.Point).position;
  }
  SettleOnNode(source, source.Tolerance);
  SettleOnNode(target, source.Tolerance);
  TZelkOnePath joined;
  AppendRoundTrip(joined, PathOf(source), source.NodeIndex);
  joined.AddSegment(TZelkOneSegment::MakeLine(NodeOf(source), NodeOf(target)));
  AppendRoundTrip(joined, PathOf(target), target.NodeIndex);
  joined.AddSegment(TZelkOneSegment::MakeLine(NodeOf(target), NodeOf(source)));

  std::vector<TZelkOneShape>& all = shapes_.Shape;
  const bool oneShape = source.ShapeIndex == target.ShapeIndex;
  all[source.ShapeIndex].Curve.Path[source.PathIndex] = std::move(joined);
  all[target.ShapeIndex].Curve.DeletePath(target.PathIndex);
  if (oneShape && target.PathIndex < source.PathIndex) --source.PathIndex;

  // The two shapes go to the end of the list, where they are cut last.
  TZelkOneShape grown = std::exchange(all[source.ShapeIndex], {});
  TZelkOneShape rest = std::exchange(all[target.ShapeIndex], {});
  std::erase_if(all, [](const TZelkOneShape& shape) { return !shape.Curve.HasPath(); });
  source.ShapeIndex = shapes_.ShapeCount();
  source.NodeIndex = 0;
  all.push_back(std::move(grown));
  if (rest.Curve.HasPath()) all.push_back(std::move(rest));
  source_ = Semiautomatic ? std::optional(source) : std::nullopt;
}

// The line is a very thin rectangle, because only closed paths can be joined.
void HotWire::AddHelperLine(HelperSide side) {
  const TRectDbl& box = contourBox_;
  const TRectDbl near = Widened(box, kHelperDistance), far = Widened(near, kHairline);
  const TNodeSimple corners[][2] = {{{near.Left, box.Bottom}, {far.Left, box.Top}},
                                    {{box.Left, near.Top}, {box.Right, far.Top}},
                                    {{near.Right, box.Top}, {far.Right, box.Bottom}},
                                    {{box.Right, near.Bottom}, {box.Left, far.Bottom}}};
  const auto& [corner, opposite] = corners[static_cast<int>(side)];
  TZelkOneShape line;
  line.Curve.AddPathRectangle(corner, opposite);
  shapes_.AddShape(std::move(line));
}

void HotWire::Undo() {
  if (!CanUndo()) return;
  source_.reset();
  shapes_ = std::move(earlier_.back());
  earlier_.pop_back();
  --joins_;
}

void HotWire::Reset() {
  source_.reset();
  shapes_ = prepared_;
  earlier_.clear();
  joins_ = 0;
}

void HotWire::WriteBesideSelection() const {
  constexpr double kShiftInWidths = 1.2;
  const DocumentJob job(UndoName(), {.referencePoint = VGReferencePoint::BottomLeft});
  const TRectDbl selection = ActiveDocument().Selection().Box();
  IVGShapeRange written;
  for (TZelkOneShape shape : shapes_.Shape) {
    if (IsBesideContours(shape)) continue;
    shape.ColorSet(-1, PackColor({0, 0, 255}), kHairline);
    if (const auto created = CreateShapeInDocument(shape)) written.Add(*created);
  }
  written.SetPosition(selection.Left + kShiftInWidths * written.Box().Width(), selection.Bottom);
}

}  // namespace cad
