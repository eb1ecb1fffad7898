#include "output/order/ContentsFirst.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "base/Watch.h"
#include "model/BoxTree.h"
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

// What the cutter makes along a path, which must outlive it unchanged. Leads don't count: they may
// reach into the next part.
class Groove {
 public:
  explicit Groove(const TZelkOnePath& path)
      : loop_(WithoutLeads(path)),
        line_(loop_ ? *loop_ : path),
        isSlit_(IsSlit(line_)),
        outline_(line_) {}
  Groove(const Groove&) = delete;  // It refers to its own loop.

  // A closed path lies in another one as a whole, and a slit with any piece.
  bool Surrounds(Groove& other, double aside) {
    if (!line_.Closed()) return false;
    if (other.isSlit_) return MeetsPieceOf(other, true, kOnLine + aside);
    const TRectDbl room = Widened(line_.BoundBox(), kOnLine);
    TRectDbl both = room;
    both.Grow(other.line_.BoundBox());
    return both == room && MeetsPieceOf(other, true, kOnLine) &&
           !MeetsPieceOf(other, false, kOnLine);
  }

 private:
  // Where the pieces end into which it parts a chord: from 0 at the start of that to 1 at its end.
  // There are none when it does not come near.
  std::vector<double> EndsOn(TNodeSimple from, TNodeSimple to) {
    std::vector<double> ends;
    outline_.VisitSegments(MakeRect(from, to), [&](const TZelkOneSegment& segment) {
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
  bool MeetsPieceOf(Groove& other, bool inside, double clearance) {
    bool found = false, clear = false;
    const auto look = [&](TNodeSimple point) {
      const InsideProbe probe = outline_.Probed(point, clearance);
      clear = !probe.OnPath();
      found |= clear && probe.Inside() == inside;
    };
    const TRectDbl reach = Widened(line_.BoundBox(), clearance);
    other.outline_.VisitSegments(reach, [&](const TZelkOneSegment& segment) {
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

  std::optional<TZelkOnePath> loop_;
  const TZelkOnePath& line_;
  bool isSlit_;
  IndexedOutline outline_;
};

// For each shape, what lies in it and is cut later.
std::vector<std::vector<int>> LateContents(const TZelkShapes& shapes, const std::vector<int>& order,
                                           const ContentRule& rule) {
  struct LoosePart {
    int shape;
    const TZelkOnePath* path;
  };
  std::vector<LoosePart> parts;
  std::vector<TRectDbl> boxes;
  for (int shape = 0; shape < shapes.ShapeCount(); ++shape) {
    for (const TZelkOnePath& path : shapes.Shape[shape].Curve.Path) {
      if (!CutsLoose(path)) continue;
      parts.push_back({shape, &path});
      boxes.push_back(path.BoundBox());
    }
  }
  const ScatteredBoxes tree(boxes);
  std::map<const TZelkOnePath*, Groove> grooves;  // Most paths lie apart, and need none.
  const auto surrounds = [&](const TZelkOnePath& outer, const TZelkOnePath& inner) {
    const auto grooveOf = [&](const TZelkOnePath& path) -> Groove& {
      return grooves.try_emplace(&path, path).first->second;
    };
    return RectsOverlap(outer.BoundBox(), inner.BoundBox()) &&
           grooveOf(outer).Surrounds(grooveOf(inner), rule.aside);
  };
  std::vector<std::vector<int>> late(order.size());
  std::vector<bool> passed(order.size());
  for (const int shape : order) {
    GoOn();
    const std::vector<TZelkOnePath>& paths = shapes.Shape[shape].Curve.Path;
    const auto find = [&](const TZelkOnePath& path, const LoosePart& part) {
      std::vector<int>& contents = late[part.shape];
      if (!passed[part.shape] || (!contents.empty() && contents.back() == shape)) return;
      // A ring round the hole of a plate lies in that plate, although the hole lies in the ring.
      const auto surroundsPart = [&](const TZelkOnePath& own) {
        return surrounds(own, *part.path);
      };
      if (rule.mayMove(shape, part.shape) && surrounds(*part.path, path) &&
          std::ranges::none_of(paths, surroundsPart))
        contents.push_back(shape);
    };
    for (const TZelkOnePath& path : paths)
      tree.Visit(path.BoundBox(), 0, [&](std::size_t i) { find(path, parts[i]); });
    passed[shape] = true;
  }
  return late;
}

}  // namespace

bool CutsLoose(const TZelkOnePath& path) { return path.Closed() || WithoutLeads(path); }

std::vector<int> ContentsFirst(const TZelkShapes& shapes, const std::vector<int>& order,
                               const ContentRule& rule) {
  const std::vector<std::vector<int>> late = LateContents(shapes, order, rule);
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
