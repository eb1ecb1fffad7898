#include "model/Gaps.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <functional>
#include <map>

#include "model/Containment.h"

namespace {

// The two halves of an S must not cancel each other.
bool EnclosesArea(const TZelkOnePath& path) {
  if (path.Segment.empty()) return false;
  const TNodeSimple start = path.Segment.front().StartNode;
  double area = 0;
  for (const TZelkOneSegment& segment : path.Segment) {
    const auto nodes = segment.ApproxNode();
    for (std::size_t i = 1; i < nodes.size(); ++i)
      area += std::abs(Cross(nodes[i - 1] - start, nodes[i] - start)) / 2;
  }
  return area > kHairline * path.Length();
}

bool BoxLiesIn(const TZelkOnePath& inner, const TZelkOnePath& outer) {
  TRectDbl both = outer.BoundBox();
  both.Grow(inner.BoundBox());
  return both == outer.BoundBox();
}

}  // namespace

std::vector<std::size_t> FilledBehindGap(std::span<const TZelkOnePath* const> paths) {
  if (std::ranges::all_of(paths, &TZelkOnePath::Closed)) return {};
  std::vector<const TZelkOnePath*> outlines(paths.begin(), paths.end());
  std::vector<bool> boundsFill(paths.size());
  std::deque<TZelkOnePath> closed;
  std::vector<std::size_t> open;
  for (std::size_t i = 0; i < paths.size(); ++i) {
    boundsFill[i] = paths[i]->Closed();
    if (boundsFill[i] || !EnclosesArea(*paths[i])) continue;
    outlines[i] = &closed.emplace_back(*paths[i]);
    closed.back().ClosePath();
    open.push_back(i);
  }
  // Whatever lies around a path is larger, and so has been decided before it.
  std::ranges::stable_sort(open, std::greater(), [&](std::size_t i) {
    return outlines[i]->Width() + outlines[i]->Height();
  });
  const std::vector<std::vector<std::size_t>> around = PathsAround(outlines);
  std::vector<std::size_t> filled;
  for (const std::size_t i : open) {
    const auto outers = std::ranges::count_if(around[i], [&](std::size_t outer) {
      return boundsFill[outer] && BoxLiesIn(*outlines[i], *outlines[outer]);
    });
    boundsFill[i] = outers % 2 == 0;
    if (boundsFill[i]) filled.push_back(i);
  }
  return filled;
}

void CloseFilledPaths(TZelkOneShape& shape) {
  if (std::ranges::all_of(shape.Curve.Path, &TZelkOnePath::Closed)) return;
  std::map<int, std::vector<TZelkOnePath*>> filled;
  for (TZelkOnePath& path : shape.Curve.Path)
    if (path.Solid > 0) filled[path.Solid].push_back(&path);
  for (const auto& [solid, paths] : filled)
    for (const std::size_t i : FilledBehindGap({paths.data(), paths.size()})) paths[i]->ClosePath();
}
