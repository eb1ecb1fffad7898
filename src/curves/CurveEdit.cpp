/*
 * Edits the nodes and segments of a curve in place. A segment keeps its type and first handle in
 * the node it leaves and its second handle in the node it reaches, so changing a segment means
 * writing to both. Edits that may bring nodes together go through MergeWithNeighbours, which
 * removes segments without length, and those that cut a path open go through FreeEnds, which
 * clears what its new ends no longer use. Places are plain indexes that go stale when nodes or
 * paths are inserted or erased; ids stay, and FindNode and FindPath turn them into places again.
 */
#include "curves/CurveEdit.h"

#include <algorithm>

#include "curves/CurveMeasure.h"

namespace {

// Searches outwards from `near`, which is only a hint and is clamped into range: from 5 it looks
// at 5, 6, 4, 7, 3 and so on. An empty list gives nothing.
template <class Item>
std::optional<int> IndexNear(const std::vector<Item>& items, std::uint32_t id, int near) {
  const int count = static_cast<int>(items.size());
  near = std::clamp(near, 0, std::max(count - 1, 0));
  for (int gap = 0; gap < count; ++gap) {
    const int above = near + gap, below = near - gap;
    if (above < count && items[above].id == id) return above;
    if (below >= 0 && items[below].id == id) return below;
  }
  return std::nullopt;
}

// A handle that no curve uses lies on its node.
CurveNode NewNode(TNodeSimple position) { return {position, position, position, NewPartId()}; }

// The handles go back onto their nodes, so a line leaves no stale handle that would show up if the
// segment became part of a curve later.
void MakeLine(CurveNode& start, CurveNode& end) {
  start.segment = VGSegmentType::Line;
  start.out = start.position;
  end.in = end.position;
}

bool IsOpenEnd(const CurveData& curve, NodePlace node) {
  const CurvePath& path = curve.paths[node.path];
  // In an open path the number of segments is also the index of the last node.
  return !path.closed && (node.node == 0 || node.node == path.SegmentCount());
}

// No segment arrives at the first node of an open path or leaves the last, so these fields are
// reset. The path must have at least one node.
void FreeEnds(CurvePath& path) {
  path.nodes.front().in = path.nodes.front().position;
  path.nodes.back().out = path.nodes.back().position;
  path.nodes.back().segment = VGSegmentType::Line;
}

void Shift(CurveNode& node, TNodeSimple position) {
  // Both handles travel with the node. They must be compared with the old position, so that one is
  // overwritten last.
  const TNodeSimple way = position - node.position;
  // A handle that lies on its node must stay exactly on it, whatever rounding does.
  node.in = node.in == node.position ? position : node.in + way;
  node.out = node.out == node.position ? position : node.out + way;
  node.position = position;
}

// The comparison is exact. A curve that returns to its start still has length if a handle lies
// elsewhere, since it then forms a loop.
bool HasLength(const CurvePath& path, int segment) {
  const Bezier part = SegmentOf(path, segment);
  return part.end != part.start || part.control1 != part.start || part.control2 != part.start;
}

// A node that was moved onto its neighbour replaces it, unless their segment forms a loop.
void MergeWithNeighbours(CurvePath& path, int node) {
  auto& nodes = path.nodes;
  const int before = node > 0 ? node - 1 : static_cast<int>(nodes.size()) - 1;
  // The moved node survives with its id and takes over the handle that arrived at the erased one.
  // In a closed path the node before the first is the last, and erasing that doesn't shift `node`.
  if ((node > 0 || path.closed) && !HasLength(path, before)) {
    nodes[node].in = nodes[before].in;
    nodes.erase(nodes.begin() + before);
    if (before < node) --node;
  }
  // The same towards the next node, whose leaving segment passes to this one together with its
  // type. Both merges may happen in one call, so a path can lose two nodes here.
  if (node < path.SegmentCount() && !HasLength(path, node)) {
    const int after = (node + 1) % static_cast<int>(nodes.size());
    nodes[node].out = nodes[after].out;
    nodes[node].segment = nodes[after].segment;
    nodes.erase(nodes.begin() + after);
  }
}

// Merges two end nodes into the first; the caller then drops the second.
void TakeArrival(CurveNode& node, CurveNode other) {
  Shift(other, node.position);
  node.in = other.in;
}
void TakeDeparture(CurveNode& node, CurveNode other) {
  Shift(other, node.position);
  node.out = other.out;
  node.segment = other.segment;
}

// A closed path keeps its first node in front. Types belong to the node a segment leaves, so they
// move along by one: with nodes A, B, C in a closed path, the order becomes A, C, B, and A gets
// the type that C held. The loop reads the next node before overwriting it, and only the first
// type has to be saved.
void Reverse(CurvePath& path) {
  auto& nodes = path.nodes;
  std::reverse(nodes.begin() + (path.closed ? 1 : 0), nodes.end());
  const VGSegmentType first = nodes.front().segment;
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    std::swap(nodes[i].in, nodes[i].out);
    nodes[i].segment = i + 1 < nodes.size() ? nodes[i + 1].segment : first;
  }
}

// Cuts a closed path between two nodes, so that it starts at the given one.
void OpenAt(CurvePath& path, int node) {
  std::rotate(path.nodes.begin(), path.nodes.begin() + node, path.nodes.end());
  path.closed = false;
}

// Moves the nodes from `first` on into a path of their own behind this one.
void SplitOff(CurveData& curve, int path, int first) {
  CurvePath rest;
  rest.id = NewPartId();
  auto& nodes = curve.paths[path].nodes;
  rest.nodes.assign(nodes.begin() + first, nodes.end());
  nodes.resize(first);
  FreeEnds(curve.paths[path]);
  FreeEnds(rest);
  curve.paths.insert(curve.paths.begin() + path + 1, std::move(rest));
}

struct Handles {
  TNodeSimple in, out;
};

// Lines up the handles of a smooth node. If one of its segments is a line, that gives the
// direction.
Handles SmoothHandles(const CurvePath& path, int node, VGNodeType type) {
  const CurveNode& at = path.nodes[node];
  const int count = static_cast<int>(path.nodes.size());
  // End nodes have only one handle in use, so there is nothing to line up and they fit every type.
  if (!path.closed && (node == 0 || node == count - 1)) return {at.in, at.out};
  const Bezier before = SegmentOf(path, (node + count - 1) % count), after = SegmentOf(path, node);
  double in = Distance(before.control2, at.position), out = Distance(after.control1, at.position);
  if ((before.line && after.line) || in == 0 || out == 0) return {at.in, at.out};

  // The common direction runs from one handle's tip to the other's, and each handle keeps its
  // length. With the node at (0, 0) and tips at (-3, 0) and (0, 4), the direction is (0.6, 0.8)
  // and the tips go to (-1.8, -2.4) and (2.4, 3.2). A symmetrical node would give both the length
  // 3.5.
  TNodeSimple along = after.control1 - before.control2;
  if (before.line) along = at.position - before.control2;
  // When both tips coincide they give no direction, and dividing by their distance would fail; the
  // leaving handle decides instead.
  if (after.line || along == TNodeSimple{}) along = after.control1 - at.position;
  along = along * (1 / Distance({}, along));
  if (type == VGNodeType::Symmetrical && !before.line && !after.line) in = out = (in + out) / 2;
  return {before.line ? at.in : at.position - along * in,
          after.line ? at.out : at.position + along * out};
}

bool HandlesFit(const CurveNode& node, const Handles& handles) {
  return Distance(node.in, handles.in) < kSameNode && Distance(node.out, handles.out) < kSameNode;
}

// After one handle was moved alone, the node's type is lowered to what its handles still fulfil.
void CheckType(CurvePath& path, int node) {
  CurveNode& at = path.nodes[node];
  // Symmetrical falls to smooth and then to cusp, so this ends after two rounds at most.
  while (at.type != VGNodeType::Cusp && !HandlesFit(at, SmoothHandles(path, node, at.type))) {
    at.type = at.type == VGNodeType::Symmetrical ? VGNodeType::Smooth : VGNodeType::Cusp;
  }
}

}  // namespace

std::optional<NodePlace> FindNode(const CurveData& curve, std::uint32_t id, NodePlace near) {
  const int count = static_cast<int>(curve.paths.size());
  for (int i = 0; i < count; ++i) {
    // Starts with the path in the hint and wraps round, so every path is searched once even if the
    // hint is outdated.
    const int path = (std::min(near.path, count - 1) + i) % count;
    if (const auto node = IndexNear(curve.paths[path].nodes, id, near.node)) return {{path, *node}};
  }
  return std::nullopt;
}

std::optional<int> FindPath(const CurveData& curve, std::uint32_t id, int near) {
  return IndexNear(curve.paths, id, near);
}

// The new path has a single node and no segment until something is appended to it.
int AddSubPath(CurveData& curve, TNodeSimple start) {
  CurvePath path;
  path.id = NewPartId();
  path.nodes.push_back(NewNode(start));
  curve.paths.push_back(std::move(path));
  return static_cast<int>(curve.paths.size()) - 1;
}

namespace {

// Here `in` and `out` of the handles mean the first and second control of the new segment, seen
// from the existing end. At the start of a path the new segment runs towards the old node, so the
// roles of the two nodes swap and the new node holds the type.
void Append(CurveData& curve, int path, TNodeSimple end, const Handles* handles, bool atStart) {
  CurvePath& at = curve.paths[path];
  if (at.closed) throw HostError("A closed path has no end that could go on.");
  CurveNode& old = atStart ? at.nodes.front() : at.nodes.back();
  const TNodeSimple start = old.position;
  // A segment without length is silently left out, but a curve that loops back to its start is
  // kept.
  if (end == start && (!handles || (handles->in == start && handles->out == start))) return;

  CurveNode node = NewNode(end);
  if (handles) {
    (atStart ? old.in : old.out) = handles->in;
    (atStart ? node.out : node.in) = handles->out;
  }
  (atStart ? node : old).segment = handles ? VGSegmentType::Curve : VGSegmentType::Line;
  // This may move the nodes in memory, so `old` had to be written before it.
  at.nodes.insert(atStart ? at.nodes.begin() : at.nodes.end(), node);
}

}  // namespace

void AppendLine(CurveData& curve, int path, TNodeSimple end, bool atStart) {
  Append(curve, path, end, nullptr, atStart);
}

void AppendCurve(CurveData& curve, int path, TNodeSimple end, TNodeSimple control1,
                 TNodeSimple control2, bool atStart) {
  const Handles handles{control1, control2};
  Append(curve, path, end, &handles, atStart);
}

void AppendBezier(CurveData& curve, int path, const Bezier& segment) {
  if (segment.line) return AppendLine(curve, path, segment.end);
  AppendCurve(curve, path, segment.end, segment.control1, segment.control2);
}

// Opening cuts the path at its first node. Closing merges ends that lie nearer than kSameNode and
// joins others with a line. Paths with fewer than two nodes are left alone.
void SetClosed(CurveData& curve, int path, bool closed) {
  CurvePath& at = curve.paths[path];
  if (at.closed == closed || at.nodes.size() < 2) return;
  if (!closed) return BreakAtNode(curve, {path, 0});

  const bool meet = Distance(at.nodes.front().position, at.nodes.back().position) < kSameNode;
  if (meet && at.nodes.size() == 2 && at.nodes.front().segment == VGSegmentType::Curve) {
    InsertNode(curve, path, 0, 0.5);  // one segment forms a loop, but a path needs two nodes
  }
  if (meet && at.nodes.size() > 2) {
    // The first node stays and takes the arriving handle, shifted by the tiny gap so that it keeps
    // its direction and length.
    TakeArrival(at.nodes.front(), at.nodes.back());
    at.nodes.pop_back();
  } else {
    MakeLine(at.nodes.back(), at.nodes.front());
  }
  at.closed = true;
  MergeWithNeighbours(at, 0);
  if (at.nodes.size() == 1) InsertNode(curve, path, 0, 0.5);  // what followed the loop was a hair
  if (at.nodes.size() == 1) BreakAtNode(curve, {path, 0});    // a speck can only stay open
}

void ReversePath(CurveData& curve, int path) { Reverse(curve.paths[path]); }

void DeletePath(CurveData& curve, int path) { curve.paths.erase(curve.paths.begin() + path); }

// The copy gets fresh ids throughout, as no two parts may share one. Taking the path by value also
// lets AppendCurveData pass a path of the very curve that grows here.
void AppendPath(CurveData& curve, CurvePath path) {
  path.id = NewPartId();
  for (CurveNode& node : path.nodes) node.id = NewPartId();
  curve.paths.push_back(std::move(path));
}

void AppendCurveData(CurveData& curve, const CurveData& other) {
  const std::size_t count = other.paths.size();  // both may be the same curve
  for (std::size_t i = 0; i < count; ++i) AppendPath(curve, other.paths[i]);
}

CurveData CopyOfPath(const CurveData& curve, int path) {
  CurveData copy;
  AppendPath(copy, curve.paths[path]);
  return copy;
}

void DropEmptyPaths(CurveData& curve) {
  std::erase_if(curve.paths, [](const CurvePath& path) { return path.nodes.size() < 2; });
}

// Splits the segment without changing its shape and returns the id of the new node, or that of an
// end if the split would lie nearer to it than kSameNode. Nodes behind the segment move up by one
// index.
std::uint32_t InsertNode(CurveData& curve, int path, int segment, double parameter) {
  CurvePath& at = curve.paths[path];
  const Bezier whole = SegmentOf(at, segment);
  CurveNode& start = at.nodes[segment];
  CurveNode& end = at.nodes[(segment + 1) % at.nodes.size()];
  // Written this way round, the test also catches NaN.
  if (!(parameter > 0)) return start.id;
  if (parameter >= 1) return end.id;
  const Bezier first = PartOf(whole, 0, parameter), second = PartOf(whole, parameter, 1);
  if (LengthOf(first) < kSameNode) return start.id;
  if (LengthOf(second) < kSameNode) return end.id;

  CurveNode node = NewNode(second.start);
  node.segment = start.segment;
  if (!whole.line) {
    // Both halves share a tangent at the split, so the node is smooth; on a line it stays a cusp.
    node.type = VGNodeType::Smooth;
    start.out = first.control1;
    node.in = first.control2;
    node.out = second.control1;
    end.in = second.control2;
  }
  at.nodes.insert(at.nodes.begin() + segment + 1, node);
  return node.id;
}

void DeleteSegment(CurveData& curve, int path, int segment) {
  CurvePath& at = curve.paths[path];
  if (at.closed) {
    // The path now starts behind the deleted segment. Without segment 1, a closed path of nodes 0
    // to 3 runs 2, 3, 0, 1.
    OpenAt(at, (segment + 1) % static_cast<int>(at.nodes.size()));
  } else if (segment == 0) {
    at.nodes.erase(at.nodes.begin());
  } else if (segment + 1 == at.SegmentCount()) {
    at.nodes.pop_back();
  } else {
    // Both parts have at least two nodes here, since the first and last segments were handled
    // above. `at` is stale afterwards.
    return SplitOff(curve, path, segment + 1);
  }
  FreeEnds(at);
  if (at.nodes.size() < 2) DeletePath(curve, path);
}

void DeleteNode(CurveData& curve, NodePlace node) {
  // Deleting an end takes its only segment along: segment 0 at the start, the last one at the end.
  if (IsOpenEnd(curve, node)) return DeleteSegment(curve, node.path, std::max(node.node - 1, 0));
  CurvePath& at = curve.paths[node.path];
  const int count = static_cast<int>(at.nodes.size());
  const int before = (node.node + count - 1) % count;
  // The two segments become one, which is a line only if both were. Otherwise the outer handles of
  // the neighbours shape it.
  if (at.nodes[node.node].segment == VGSegmentType::Curve) {
    at.nodes[before].segment = VGSegmentType::Curve;
  }
  at.nodes.erase(at.nodes.begin() + node.node);
  // When node 0 was erased, its predecessor at the end of the list has moved down by one.
  if (at.nodes.size() > 1) MergeWithNeighbours(at, before < node.node ? before : before - 1);
  if (at.nodes.size() < 2) DeletePath(curve, node.path);
}

void SetSegmentType(CurveData& curve, int path, int segment, VGSegmentType type) {
  CurvePath& at = curve.paths[path];
  CurveNode& start = at.nodes[segment];
  CurveNode& end = at.nodes[(segment + 1) % at.nodes.size()];
  if (start.segment == type) return;
  if (type == VGSegmentType::Line) {
    if (start.position == end.position) throw HostError("A loop can't become a straight line.");
    return MakeLine(start, end);
  }
  // The handles go to the thirds of the line, so the shape stays as it was: from (0, 0) to (9, 0)
  // they lie at (3, 0) and (6, 0).
  const Bezier line = SegmentOf(at, segment);
  start.segment = type;
  start.out = line.control1;
  end.in = line.control2;
}

void SetControl1(CurveData& curve, int path, int segment, TNodeSimple control) {
  // Must come first: it gives the other handle its place on the former line, and would overwrite
  // this one if it came later.
  SetSegmentType(curve, path, segment, VGSegmentType::Curve);
  curve.paths[path].nodes[segment].out = control;
  CheckType(curve.paths[path], segment);
}

void SetControl2(CurveData& curve, int path, int segment, TNodeSimple control) {
  SetSegmentType(curve, path, segment, VGSegmentType::Curve);
  CurvePath& at = curve.paths[path];
  const int end = (segment + 1) % static_cast<int>(at.nodes.size());
  at.nodes[end].in = control;
  CheckType(at, end);
}

void MoveNodeTo(CurveData& curve, NodePlace node, TNodeSimple position) {
  CurvePath& at = curve.paths[node.path];
  std::optional<CurvePath> before;  // a short path may come to nothing
  // Merging takes away two nodes at most, so a path of four or more keeps two and needs no copy.
  // This is why `before` is set wherever it is read below.
  if (at.nodes.size() <= 3) before = at;
  Shift(at.nodes[node.node], position);
  MergeWithNeighbours(at, node.node);
  if (at.nodes.size() >= 2 || before->nodes.size() == 1) return;
  at = std::move(*before);
  throw HostError("A path can't shrink to a point.");
}

void SetNodeType(CurveData& curve, NodePlace node, VGNodeType type) {
  CurveNode& at = curve.paths[node.path].nodes[node.node];
  at.type = type;
  if (type == VGNodeType::Cusp) return;
  const Handles handles = SmoothHandles(curve.paths[node.path], node.node, type);
  // Handles that already fit stay bit for bit as they are.
  if (HandlesFit(at, handles)) return;
  at.in = handles.in;
  at.out = handles.out;
}

void FindSmoothNodes(CurvePath& path) {
  const int count = path.SegmentCount();
  for (int i = path.closed ? 0 : 1; i < count; ++i) {
    const Bezier before = SegmentOf(path, (i + count - 1) % count);
    const Bezier after = SegmentOf(path, i);
    if (before.line && after.line) continue;
    const TNodeSimple in = before.end - before.control2;
    const TNodeSimple out = after.control1 - after.start;
    constexpr double kLargestTurn = 0.02;  // radians
    // Compares the tangent of the turn with the limit. For handles (10, 0) and (10, 0.1) it is 1 <
    // 2, hence smooth; with (10, 0.3) it is 3 < 2, and the type stays. A reversal gives a negative
    // right side and a missing handle gives zero, so neither passes.
    if (std::abs(Cross(in, out)) < kLargestTurn * Dot(in, out)) {
      path.nodes[i].type = VGNodeType::Smooth;
    }
  }
}

void BreakAtNode(CurveData& curve, NodePlace node) {
  if (IsOpenEnd(curve, node)) return;
  CurvePath& at = curve.paths[node.path];
  // Breaking A, B, C at B gives A, B' and B, C, where only B' has a new id. A closed path becomes
  // one open path from B round to B'.
  CurveNode arrival = at.nodes[node.node];  // the segment that leaves keeps its node
  arrival.id = NewPartId();
  if (at.closed) {
    OpenAt(at, node.node);
    at.nodes.push_back(arrival);
    FreeEnds(at);
  } else {
    at.nodes.insert(at.nodes.begin() + node.node, arrival);
    SplitOff(curve, node.path, node.node + 1);
  }
}

// The first path takes in the second and keeps its own id and direction. Two ends of the same path
// close it instead.
void JoinNodes(CurveData& curve, NodePlace first, NodePlace second) {
  if (!IsOpenEnd(curve, first) || !IsOpenEnd(curve, second)) {
    throw HostError("Only the ends of open paths can be joined.");
  }
  if (first.path == second.path) return SetClosed(curve, first.path, true);

  CurvePath& at = curve.paths[first.path];
  CurvePath other = std::move(curve.paths[second.path]);
  const bool behind = first.node > 0;
  // Two starts or two ends can't follow each other, so the second path is turned round.
  if (behind == (second.node > 0)) Reverse(other);

  std::vector<CurveNode>& head = behind ? at.nodes : other.nodes;
  std::vector<CurveNode>& tail = behind ? other.nodes : at.nodes;
  // Stays the index of the joint in all three cases: when the last node of `head` is dropped, the
  // first of `tail` takes its place.
  const int joint = static_cast<int>(head.size()) - 1;
  if (Distance(head.back().position, tail.front().position) >= kSameNode) {
    MakeLine(head.back(), tail.front());
  } else if (behind) {
    // Whichever side it is on, the node of the first path survives and the other's handle is
    // carried over to it.
    TakeDeparture(head.back(), tail.front());
    tail.erase(tail.begin());
  } else {
    TakeArrival(tail.front(), head.back());
    head.pop_back();
  }
  head.insert(head.end(), tail.begin(), tail.end());
  if (!behind) at.nodes = std::move(head);
  MergeWithNeighbours(at, joint);
  // Comes last, because erasing a path shifts those behind it and would leave `at` pointing to the
  // wrong one.
  DeletePath(curve, second.path);
}
