// Puts crossings onto the straight stroke that runs through them, and tidies the ends of lines.
#include "centerline/engine/Graph.h"

namespace centerline {

namespace {

// A stroke that leaves a crossing, followed for up to three chords.
struct FollowedBranch {
  int edge = 0;             // its first chord
  std::vector<int> points;  // the far end of each chord
};

bool Joined(const Run& run, int a, int b) {
  return a != b && std::ranges::any_of(run.GraphEdges, [&](const Edge& edge) {
           return edge.Has(a) && edge.Has(b);
         });
}

FollowedBranch BranchAlong(const Run& run, int junction, int edge) {
  const int first = run.GraphEdges[edge].Other(junction);
  const int second = StraightestContinuation(run, junction, first);
  if (!Joined(run, first, second)) return {edge, {first}};
  const int third = StraightestContinuation(run, first, second);
  if (!Joined(run, second, third) || run.Length(second, third) <= run.Length(first, second))
    return {edge, {first, second}};
  return {edge, {first, second, third}};
}

// The part of a branch that begins at its point `from`: 0 is its second chord and 1 its third.
struct Arm {
  const FollowedBranch& branch;
  std::size_t from;

  bool Exists() const { return from + 1 < branch.points.size(); }
  int Near() const { return branch.points[from]; }
  int Far() const { return branch.points[from + 1]; }
};

class Crossing {
 public:
  Crossing(Run& run, int junction) : run_(run), junction_(junction) {
    for (const int edge : EdgesAt(run, junction))
      branches_.push_back(BranchAlong(run, junction, edge));
  }

  void Relocate() {
    SplitOrStraighten();
    for (const std::size_t from : {0, 1}) {
      for (const FollowedBranch& one : branches_) {
        for (const FollowedBranch& other : branches_) {
          if (&one != &other) Straighten({one, 1}, {other, from});
        }
      }
    }
  }

 private:
  enum class Side { kLeft, kRight, kBoth };

  // Where the other branches begin, seen on the way from one arm to the other.
  Side SideOfOthers(Arm one, Arm other) const {
    bool left = false, right = false;
    for (const FollowedBranch& branch : branches_) {
      if (&branch == &one.branch || &branch == &other.branch) continue;
      const Link chord = run_.GraphEdges[branch.edge];
      for (const int end : {chord.first, chord.second}) {
        const int off = OffLine(run_.At(one.Near()), run_.At(other.Near()), run_.At(end));
        (off > 0 ? left : right) = true;
      }
    }
    if (left && right) return Side::kBoth;
    return left ? Side::kLeft : Side::kRight;
  }

  bool AreOneStroke(Arm one, Arm other, double angle) const {
    return one.Exists() && other.Exists() &&
           RunsStraight(run_, one.Far(), one.Near(), other.Near(), other.Far(), angle) &&
           run_.Sees(one.Far(), other.Far());
  }

  Cell FootBetween(Arm one, Arm other, int point) const {
    return CellAt(FootOn(run_.LineThrough(one.Near(), other.Near()), PlaceOf(run_.At(point))));
  }

  void MoveWithMark(int point, Cell to) {
    const int mark = run_.MarkOf(point);
    run_.SkeletonRaster.Set(run_.At(point), 0);
    run_.SkeletonRaster.Set(to, mark);
    run_.SkeletonPoints[point] = to;
  }

  void SplitOrStraighten() {
    for (auto one = branches_.begin(); one != branches_.end(); ++one) {
      for (auto other = one + 1; other != branches_.end(); ++other) {
        if (Split({*one, 0}, {*other, 0})) return;
        Straighten({*one, 0}, {*other, 0});
      }
    }
  }

  // A K: a stroke that passes beside the junction gets a junction of its own.
  bool Split(Arm one, Arm other) {
    constexpr double kUnbent = 150;
    constexpr int kBesideSq = 98;
    if (!AreOneStroke(one, other, kUnbent) || SideOfOthers(one, other) != Side::kLeft) return false;
    const Cell foot = FootBetween(one, other, junction_);
    if (DistanceSq(foot, run_.At(junction_)) < kBesideSq) return false;

    const int added = static_cast<int>(run_.SkeletonPoints.size());
    run_.SkeletonPoints.push_back(foot);
    run_.SkeletonRaster.Set(foot, kVisitedBase);
    run_.GraphEdges[one.branch.edge].Replace(junction_, added);
    run_.GraphEdges[other.branch.edge].Replace(junction_, added);
    run_.GraphEdges.push_back({{added, junction_}});
    run_.TreeLinks.push_back({added, junction_});
    for (Link& link : run_.TreeLinks) {
      if (!link.Has(junction_)) continue;
      const auto endsNear = [&](Arm arm) {
        return run_.Length(link.Other(junction_), arm.Near()) < run_.Radius(arm.Near()) / 2;
      };
      if (endsNear(one) || endsNear(other)) link.Replace(junction_, added);
    }
    return true;
  }

  // An X: the junction goes to the widest place of a stroke that runs through it, and the points
  // between the junction and the arms go onto that stroke's line.
  void Straighten(Arm one, Arm other) {
    constexpr double kStraight = 170;
    if (branches_.size() != 4 || !AreOneStroke(one, other, kStraight) ||
        SideOfOthers(one, other) != Side::kBoth) {
      return;
    }
    const Cell from = run_.At(one.Near()), to = run_.At(other.Near());
    const int first = static_cast<int>(run_.Radius(one.Near()) / 2);
    const int last = static_cast<int>(StepsBetween(from, to) - run_.Radius(other.Near()) / 2);
    if (const auto widest = WidestCell(run_, from, to, first, last))
      MoveWithMark(junction_, *widest);
    for (const Arm arm : {one, other}) {
      const int between = arm.branch.points.front();
      if (arm.from > 0) MoveWithMark(between, FootBetween(one, other, between));
    }
  }

  Run& run_;
  const int junction_;
  std::vector<FollowedBranch> branches_;
};

}  // namespace

int RelocateJunctions(Run& run) {
  // A split adds a point, which is not looked at, and changes no degree but that of its junction.
  const int count = static_cast<int>(run.SkeletonPoints.size());
  int moved = 0;
  for (int point = 0; point < count; ++point) {
    const std::size_t degree = EdgesAt(run, point).size();
    if (degree == 3) moved += RelocateFork(run, point);
    if (degree > 3) Crossing(run, point).Relocate();
  }
  return moved;
}

void SnapLineEnds(Run& run) {
  constexpr int kNearSq = 49;
  for (int end = 0; end < std::ssize(run.SkeletonPoints); ++end) {
    const std::vector<int> last = EdgesAt(run, end);
    if (last.size() != 1) continue;
    const int inner = run.GraphEdges[last.front()].Other(end);
    std::vector<int> onward = EdgesAt(run, inner);
    std::erase(onward, last.front());
    if (onward.size() != 1) continue;
    const int behind = run.GraphEdges[onward.front()].Other(inner);

    const auto isNear = [&](int point) { return DistanceSq(run.At(point), run.At(end)) < kNearSq; };
    for (Edge& edge : run.GraphEdges) {
      for (int* point : {&edge.first, &edge.second}) {
        if (*point != inner && isNear(*point)) *point = end;
      }
    }
    if (isNear(inner)) run.SkeletonPoints[inner] = Halfway(run.At(inner), run.At(behind));
  }
}

}  // namespace centerline
