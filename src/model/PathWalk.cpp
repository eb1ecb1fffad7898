/*
 * Cuts a path by turning each length into a segment number and a share of that segment, then
 * copying the segments, whole or in part, that lie between two cuts. Cuts are ordered by segment
 * and then by share, on which both the sorting and the loop that builds a piece rely. Parallel
 * paths are turned into straight lines first, as Part works on the nodes of the source and would
 * lose the offset.
 */
#include "model/PathWalk.h"

#include <algorithm>
#include <compare>

namespace {

// A cut this near to a node, in mm, is made at the node: no machine can cut the sliver between.
constexpr double kAtNode = 0.001;

// A cut at a node has the share 0 of the segment after it.
struct Cut {
  std::size_t segment = 0;
  double share = 0;  // of the segment's length

  friend auto operator<=>(const Cut&, const Cut&) = default;
};

Cut CutAt(const TZelkOnePath& path, double offset) {
  // Written this way round, the test also sends a NaN offset to the path's start.
  if (!(offset > 0) || path.Segment.empty()) return {};
  if (offset >= path.Length()) return {path.Segment.size(), 0};
  const TZelkOnePath::PlaceOnPath place = path.PlaceAt(offset);
  const auto segment = static_cast<std::size_t>(place.segment);
  const double length = path.Segment[segment].ApproxLength();
  if (place.segmentOffset < kAtNode) return {segment, 0};
  // The end of a segment counts as the start of the next, so a joint gives the same cut from
  // either side.
  if (place.segmentOffset > length - kAtNode) return {segment + 1, 0};
  return {segment, place.segmentOffset / length};
}

TZelkOnePath PieceBetween(const TZelkOnePath& path, Cut from, Cut to) {
  TZelkOnePath piece;
  piece.Name = path.Name;
  piece.Color = path.Color;
  piece.Tag = path.Tag;
  piece.TagFloat = path.TagFloat;
  // From {1, 0.25} to {3, 0} this takes segment 1 from a quarter on and the whole of segment 2;
  // segment 3 is not touched.
  for (Cut at = from; at < to; at = {at.segment + 1, 0}) {
    const double end = at.segment == to.segment ? to.share : 1;
    piece.AddSegment(path.Segment[at.segment].Part(at.share, end));
  }
  piece.LengthFromCDR = piece.Length();
  return piece;
}

}  // namespace

TZelkOnePath PieceOf(const TZelkOnePath& path, double from, double to) {
  if (!path.Segment.empty() && path.Segment.front().IsParallel()) {
    return PieceOf(path.Straightened(), from, to);
  }
  return PieceBetween(path, CutAt(path, from), CutAt(path, to));
}

std::vector<TZelkOnePath> SplitAt(const TZelkOnePath& path, std::span<const double> lengths) {
  if (path.IsParallel()) return SplitAt(path.Straightened(), lengths);
  std::vector<Cut> cuts = {{0, 0}, {path.Segment.size(), 0}};
  for (const double length : lengths) cuts.push_back(CutAt(path, length));
  std::ranges::sort(cuts);
  std::vector<TZelkOnePath> pieces;
  for (std::size_t i = 1; i < cuts.size(); ++i) {
    TZelkOnePath piece = PieceBetween(path, cuts[i - 1], cuts[i]);
    if (piece.Length() > 0) pieces.push_back(std::move(piece));
  }
  return pieces;
}

TNodeSimpleArr PolylineOf(const TZelkOnePath& path) {
  TNodeSimpleArr line;
  for (const TZelkOneSegment& segment : path.Segment) {
    const auto nodes = segment.ApproxNode();
    // The last node is left out, as the next segment begins with it.
    line.insert(line.end(), nodes.begin(), nodes.end() - 1);
  }
  if (!path.Segment.empty()) line.push_back(path.Segment.back().ApproxNode().back());
  return line;
}
