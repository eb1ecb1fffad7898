#include "model/Containment.h"

#include <optional>

#include "model/BoxTree.h"

void InsideProbe::Pass(const TZelkOneSegment& segment) {
  const auto nodes = segment.ApproxNode();
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    const TNodeSimple a = nodes[i - 1], b = nodes[i];
    if (std::max(a.Y, b.Y) < point_.Y - kOnPath || std::min(a.Y, b.Y) > point_.Y + kOnPath)
      continue;
    if (std::min(a.X, b.X) > point_.X + kOnPath) continue;
    if (NearestTo(point_, a, b).squaredDistance < kOnPath * kOnPath) onPath_ = true;
    if ((a.Y > point_.Y) == (b.Y > point_.Y)) continue;
    const double crossing = a.X + (b.X - a.X) * ((point_.Y - a.Y) / (b.Y - a.Y));
    if (crossing < point_.X) odd_ = !odd_;
  }
}

namespace {

// A closed path that is asked often: finds the segments beside a point without walking them all.
class Outline {
 public:
  explicit Outline(const TZelkOnePath& path) : path_(path) {}

  bool Contains(TNodeSimple point) {
    if (!segments_) {
      std::vector<TRectDbl> boxes;
      boxes.reserve(path_.Segment.size());
      for (const TZelkOneSegment& segment : path_.Segment) boxes.push_back(segment.BoundBox());
      segments_.emplace(boxes);
    }
    InsideProbe probe(point);
    segments_->Visit(probe.Reaches(), 0,
                     [&](int i) { probe.Pass(path_.Segment[static_cast<std::size_t>(i)]); });
    return probe.Inside();
  }

 private:
  const TZelkOnePath& path_;
  std::optional<BoxTree> segments_;
};

}  // namespace

std::vector<int> NestingDepth(std::span<const TZelkOnePath* const> paths) {
  std::vector<int> depth(paths.size());
  if (paths.size() < 2) return depth;
  std::vector<TRectDbl> boxes;
  for (const TZelkOnePath* path : paths) {
    boxes.push_back(path->Closed() ? path->BoundBox() : TRectDbl::Empty());
  }
  const std::vector<int> order = NearOrder(boxes);
  std::vector<TRectDbl> ordered;
  std::vector<Outline> outlines;
  for (const int i : order) {
    ordered.push_back(boxes[static_cast<std::size_t>(i)]);
    outlines.emplace_back(*paths[static_cast<std::size_t>(i)]);
  }
  const BoxTree tree(ordered);

  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (boxes[i].IsEmpty()) continue;
    const TNodeSimple first = paths[i]->Segment.front().ApproxNode().front();
    tree.Visit(MakeRect(first, first), 0, [&](int place) {
      const auto at = static_cast<std::size_t>(place);
      if (order[at] != static_cast<int>(i) && outlines[at].Contains(first)) ++depth[i];
    });
  }
  return depth;
}
