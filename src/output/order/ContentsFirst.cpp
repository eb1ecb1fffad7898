#include "output/order/ContentsFirst.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "base/Watch.h"
#include "model/Containment.h"

namespace output {

namespace {

constexpr double kOnLine = 0.1;  // mm; what lies nearer to an outline lies on it

// A path that only runs there and back cuts nothing loose.
bool IsSlit(const TZelkOnePath& path) {
  return !path.Closed() || std::abs(path.Area()) < kOnLine * path.Length();
}

// Returns what lies between the leads of a contour: between the first node to which the path comes
// back, and the last time that it does.
std::optional<TZelkOnePath> WithoutLeads(const TZelkOnePath& path) {
  constexpr double kSameNode = 0.01;  // mm; drawings are saved with few decimals
  if (path.Closed()) return std::nullopt;
  std::vector<TRectDbl> nodes;
  for (int i = 0; i <= path.SegmentCount(); ++i) {
    const TNodeSimple node = path.ArrayOfNodes(3 * i);
    nodes.push_back(MakeRect(node, node));
  }
  const ScatteredBoxes tree(nodes);  // A spiral passes each place again and again.
  std::pair<int, int> longest;
  for (int i = 0; path.SegmentCount() - i > longest.second - longest.first; ++i) {
    tree.Visit(nodes[i], kSameNode, [&](int again) {
      if (again - i > longest.second - longest.first) longest = {i, again};
    });
  }
  TZelkOnePath loop;
  for (int i = longest.first; i < longest.second; ++i) loop.AddSegment(path.Segment[i]);
  if (loop.Segment.empty()) return std::nullopt;
  loop.Segment.back().EndNode = loop.Segment.front().StartNode;
  if (IsSlit(loop)) return std::nullopt;
  return loop;
}

// What the cutter makes along a path, which must outlive it unchanged.
class Groove {
 public:
  explicit Groove(const TZelkOnePath& path)
      : path_(&path), loop_(WithoutLeads(path)), isSlit_(IsSlit(Line())) {}

  // Leads don't count: they may reach into the next part.
  const TZelkOnePath& Line() const { return loop_ ? *loop_ : *path_; }

  // A closed path lies in another one as a whole, and a slit with any piece.
  bool Surrounds(const Groove& other, double aside) const {
    if (!Line().Closed()) return false;
    if (other.isSlit_) return MeetsPieceOf(other, true, kOnLine + aside);
    const TRectDbl room = Widened(Line().BoundBox(), kOnLine);
    TRectDbl both = room;
    both.Grow(other.Line().BoundBox());
    return both == room && MeetsPieceOf(other, true, kOnLine) &&
           !MeetsPieceOf(other, false, kOnLine);
  }

 private:
  template <class Visitor>
  void VisitSegments(const TRectDbl& area, Visitor&& visit) const {
    if (!segments_) {
      std::vector<TRectDbl> boxes;
      for (const TZelkOneSegment& segment : Line().Segment) boxes.push_back(segment.BoundBox());
      segments_.emplace(boxes);
    }
    segments_->Visit(area, 0, [&](int i) { visit(Line().Segment[i]); });
  }

  InsideProbe Probed(TNodeSimple point, double clearance) const {
    InsideProbe probe(point, clearance);
    VisitSegments(probe.Reaches(), [&](const TZelkOneSegment& segment) { probe.Pass(segment); });
    return probe;
  }

  // Where the pieces end into which it parts a chord: from 0 at the start of that to 1 at its end.
  // There are none when it does not come near.
  std::vector<double> EndsOn(TNodeSimple from, TNodeSimple to) const {
    std::vector<double> ends;
    VisitSegments(MakeRect(from, to), [&](const TZelkOneSegment& segment) {
      if (ends.empty()) ends = {0, 1};
      const auto nodes = segment.ApproxNode();
      for (std::size_t i = 1; i < nodes.size(); ++i) {
        if (const auto crossing = SegmentIntersection(from, to, nodes[i - 1], nodes[i], 0))
          ends.push_back(Distance(from, *crossing) / Distance(from, to));
      }
    });
    std::ranges::sort(ends);
    return ends;
  }

  // Whether a piece of the other line lies inside this one, or outside, and clear of it.
  bool MeetsPieceOf(const Groove& other, bool inside, double clearance) const {
    bool found = false, clear = false;
    const auto look = [&](TNodeSimple point) {
      const InsideProbe probe = Probed(point, clearance);
      clear = !probe.OnPath();
      found |= clear && probe.Inside() == inside;
    };
    other.VisitSegments(Widened(Line().BoundBox(), clearance), [&](const TZelkOneSegment& segment) {
      const auto nodes = segment.ApproxNode();
      for (std::size_t i = 1; i < nodes.size() && !found; ++i) {
        const std::vector<double> ends = EndsOn(nodes[i - 1], nodes[i]);
        if (ends.empty() && !clear) look(nodes[i]);  // else it is where the last point was
        for (std::size_t end = 1; end < ends.size(); ++end) {
          for (const double at : {ends[end - 1], (ends[end - 1] + ends[end]) / 2, ends[end]})
            look(Between(nodes[i - 1], nodes[i], at));
        }
      }
    });
    return found;
  }

  const TZelkOnePath* path_;
  std::optional<TZelkOnePath> loop_;
  bool isSlit_;
  mutable std::optional<BoxTree> segments_;
};

}  // namespace

bool CutsLoose(const TZelkOnePath& path) { return path.Closed() || WithoutLeads(path); }

SheetContents::SheetContents(const TZelkShapes& shapes) : first_{0}, loose_({}) {
  std::vector<TRectDbl> loose;
  for (int shape = 0; shape < shapes.ShapeCount(); ++shape) {
    for (const TZelkOnePath& path : shapes.Shape[shape].Curve.Path) {
      paths_.push_back(&path);
      shapes_.push_back(shape);
      boxes_.push_back(path.BoundBox());
      loose.push_back(CutsLoose(path) ? boxes_.back() : TRectDbl::Empty());
    }
    first_.push_back(paths_.size());
  }
  loose_ = ScatteredBoxes(loose);
}

std::vector<int> SheetContents::First(const std::vector<int>& order,
                                      const ContentRule& rule) const {
  std::map<std::size_t, Groove> grooves;  // Most paths lie apart, and are never asked for theirs.
  const auto surrounds = [&](std::size_t outer, std::size_t inner) {
    const auto grooveOf = [&](std::size_t i) -> const Groove& {
      return grooves.try_emplace(i, *paths_[i]).first->second;
    };
    return RectsOverlap(boxes_[outer], boxes_[inner]) &&
           grooveOf(outer).Surrounds(grooveOf(inner), rule.aside);
  };
  std::vector<std::vector<int>> late(order.size());  // for each shape, what lies in it and is later
  std::vector<bool> passed(order.size());
  for (const int shape : order) {
    GoOn();
    const auto find = [&](std::size_t inner, std::size_t outer) {
      const int around = shapes_[outer];
      if (!passed[around] || (!late[around].empty() && late[around].back() == shape)) return;
      // A ring round the hole of a plate lies in that plate, although the hole lies in the ring.
      const auto liesInShape = [&](std::size_t own) { return surrounds(own, outer); };
      if (rule.mayMove(shape, around) && surrounds(outer, inner) &&
          std::ranges::none_of(PathsOf(shape), liesInShape))
        late[around].push_back(shape);
    };
    for (const std::size_t path : PathsOf(shape))
      loose_.Visit(boxes_[path], 0, [&](std::size_t outer) { find(path, outer); });
    passed[shape] = true;
  }
  std::vector<int> sorted;
  std::vector<bool> begun(order.size());
  const auto take = [&](const auto& self, int shape) -> void {
    if (begun[shape]) return;
    begun[shape] = true;
    for (const int content : late[shape]) self(self, content);
    sorted.push_back(shape);
  };
  for (const int shape : order) take(take, shape);
  return sorted;
}

}  // namespace output
