/*
 * Turns a walk round a flat blank into shapes. Callers add outline nodes in order, with locks laid
 * along the slanted edges, and fold lines as pairs of nodes; OutlineToShape and FoldsToShape then
 * convert the two lists, empty them and pass the result to AddShape. The walk must end on the node
 * where it began before OutlineToShape is called.
 */
#include "cassette/methods/Pattern.h"

#include <cassert>
#include <cmath>
#include <numbers>

#include "base/Translate.h"

namespace cassette {
namespace {

// The socket's contour moved into the material by the gap, and joined to the edge at both ends. A
// gap beyond the radius of the neck would make a loop there, whose points lie too near the contour.
TNodeSimpleArr WidenedSocket(const TZelkOnePath& socket, double gap) {
  // Points of a true parallel lie at the gap itself, give or take rounding. With a gap of 0.2, a
  // point 0.1995 away stays and one 0.15 away is dropped.
  constexpr double kSlack = 0.001;  // mm
  TNodeSimpleArr points{socket.Segment.front().StartNode};
  const TZelkOnePath parallel = socket.GetParallelPath(gap, false);
  for (const TZelkOneSegment& segment : parallel.Segment) {
    for (const TNodeSimple node : segment.ApproxNode()) {
      if (socket.DistanceToPoint(node) > gap - kSlack) points.push_back(node);
    }
  }
  points.push_back(socket.Segment.back().EndNode);
  return points;
}

}  // namespace

void Pattern::AddOutlineNode(TNodeSimple node) { OutlineNodes.push_back({node}); }

void Pattern::AddOutlineNodes(std::initializer_list<TNodeSimple> nodes) {
  for (const TNodeSimple node : nodes) AddOutlineNode(node);
}

// A start node that repeats the last node does no harm, because OutlineToShape skips steps of no
// length. If the path starts elsewhere, that node makes a straight line to it.
void Pattern::AppendPathToOutline(const TZelkOnePath& path) {
  for (const TZelkOneSegment& segment : path.Segment) {
    AddOutlineNode(segment.StartNode);
    AddOutlineNode(segment.EndNode);
    if (segment.Type_ == 0) continue;
    OutlineNodes.back().handles = {segment.StartControlNode, segment.EndControlNode};
  }
}

// The corner must already be the last outline node, and the lock has to go in before the outer end
// does.
void Pattern::LeaveCorner(TNodeSimple outerEnd, LockHalf half) {
  AddLock(OutlineNodes.back().position, outerEnd, true, half);
  AddOutlineNode(outerEnd);
}

void Pattern::ReachCorner(TNodeSimple corner, LockHalf half) {
  AddLock(corner, OutlineNodes.back().position, false, half);
  AddOutlineNode(corner);
}

// The outline runs clockwise, so a knob rises on its left and a socket lies on its right.
void Pattern::AddLock(TNodeSimple corner, TNodeSimple outerEnd, bool outwards, LockHalf half) {
  if (CornerLock.contour.Segment.empty()) return;
  const double edge = VectorAngle(corner, outerEnd);
  // A knob on the way out keeps the direction of the edge; on the way in the walk runs against it,
  // so the knob takes a half turn to stay on the left. For a socket the cases swap, since its
  // contour is reversed below.
  const bool turned = outwards == (half == LockHalf::kSocket);
  const TNodeSimple anchor = corner + Towards(edge) * CornerLock.distance;
  TZelkOnePath contour = CornerLock.contour;
  contour.Rotate({}, turned ? edge + std::numbers::pi : edge);
  contour.Move(anchor.X, anchor.Y);
  if (half == LockHalf::kSocket) contour.ReverseDirection();
  if (half == LockHalf::kKnob || Parameters.DLocksGap == 0) return AppendPathToOutline(contour);
  for (const TNodeSimple node : WidenedSocket(contour, Parameters.DLocksGap)) AddOutlineNode(node);
}

void Pattern::AddFold(TNodeSimple from, TNodeSimple to) {
  FoldNodes.insert(FoldNodes.end(), {from, to});
}

void Pattern::OutlineToShape() {
  assert(OutlineNodes.front().position == OutlineNodes.back().position);
  TZelkOnePath path;
  for (std::size_t i = 1; i < OutlineNodes.size(); ++i) {
    const TNodeSimple start = OutlineNodes[i - 1].position;
    const auto& [end, handles] = OutlineNodes[i];
    if (end == start) continue;
    path.AddSegment(handles
                        ? TZelkOneSegment::MakeCurve(start, handles->first, handles->second, end)
                        : TZelkOneSegment::MakeLine(start, end));
  }
  OutlineNodes.clear();
  TZelkOneShape shape;
  shape.AddPath(std::move(path));
  AddShape(std::move(shape));
  // Reads the outline back from the last shape, so it has to follow AddShape.
  Outlines.AddPath(CassetteShapes.Shape.back().Curve.Path.front());
}

void Pattern::FoldsToShape(int color) {
  if (FoldNodes.empty()) return;
  TZelkOneShape shape;
  TZelkOnePath path;
  for (std::size_t i = 0; i < FoldNodes.size(); i += 2) {
    // Folds A-B, B-C and D-E give two paths, A-B-C and D-E.
    if (i > 0 && FoldNodes[i] != FoldNodes[i - 1]) shape.AddPath(std::exchange(path, {}));
    path.AddSegment(TZelkOneSegment::MakeLine(FoldNodes[i], FoldNodes[i + 1]));
  }
  FoldNodes.clear();
  shape.AddPath(std::move(path));
  AddShape(std::move(shape), color);
}

void Pattern::AddShape(TZelkOneShape shape, int color, double width) {
  if (!shape.Curve.HasPath()) return;
  shape.ColorSet(-1, color, width);
  CassetteShapes.AddShape(std::move(shape));
}

void Pattern::AddRefusal(std::string_view english) { Refusals.push_back(TranslateText(english)); }

void Pattern::RefuseOnce(std::string_view english) {
  // The list holds translated text, so the search has to translate first.
  if (std::ranges::find(Refusals, TranslateText(english)) == Refusals.end()) AddRefusal(english);
}

}  // namespace cassette
