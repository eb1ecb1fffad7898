// Merges links that lie in a row, so that a straight stroke becomes one chord.
#include "centerline/engine/Joints.h"

namespace centerline {

namespace {

// How far the points of two chords lie from the one chord that would replace them.
struct Deviation {
  int shared = 0;  // the point at which they meet
  double mean = 0;
  double max = 0;
};

std::optional<Deviation> DeviationOf(const Run& run, const Edge& a, const Edge& b) {
  const auto shared = SharedEnd(a, b, [&](int end) { return run.MarkOf(end) != kVisitedCrossing; });
  if (!shared) return std::nullopt;
  const Cell from = run.At(a.Other(*shared)), to = run.At(b.Other(*shared));
  if (from == to) return std::nullopt;  // They are all that is left of a small loop.
  int sum = 0, most = 0;
  for (const Edge* edge : {&a, &b}) {
    for (const int point : edge->EdgeMembers) {
      const int off = std::abs(OffLine(from, to, run.At(point)));
      sum += off;
      most = std::max(most, off);
    }
  }
  const auto count = static_cast<double>(a.EdgeMembers.size() + b.EdgeMembers.size());
  return Deviation{*shared, sum / Apart(from, to) / count, most / Apart(from, to)};
}

struct Pair {
  int edge = 0;
  int later = 0;
  Deviation deviation;
};

// A pair beats an earlier one only when it is better in both measures.
std::optional<Pair> StraightestPair(Joints<Deviation>& joints, int count) {
  std::optional<Pair> best;
  for (int edge = 0; edge < count; ++edge) {
    for (const auto& [later, fit] : joints.Of(edge)) {
      if (!best || (fit.mean < best->deviation.mean && fit.max < best->deviation.max))
        best = {edge, later, fit};
      if (best->deviation.mean == 0) return best;
    }
  }
  return best;
}

Edge Merged(Edge a, const Edge& b, int shared) {
  a.Replace(shared, b.Other(shared));
  a.EdgeMembers.erase(std::ranges::find(a.EdgeMembers, shared));
  a.EdgeMembers.insert(a.EdgeMembers.end(), b.EdgeMembers.begin(), b.EdgeMembers.end());
  return a;
}

}  // namespace

void MergeStraightSegments(Run& run) {
  std::vector<Edge>& edges = run.GraphEdges;
  edges.clear();
  for (const Link link : run.TreeLinks) edges.push_back({link, {link.first, link.second}});
  Joints<Deviation> joints(edges,
                           [&](const Edge& a, const Edge& b) { return DeviationOf(run, a, b); });
  while (const auto best = StraightestPair(joints, static_cast<int>(edges.size()))) {
    const auto [edge, later, deviation] = *best;
    if (deviation.mean >= LineMeanDeviation || deviation.max >= LineMaxDeviation) break;
    joints.Merge(edge, later, Merged(edges[edge], edges[later], deviation.shared));
  }
}

}  // namespace centerline
