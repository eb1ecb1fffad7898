// Removes the branches that a skeleton sends into the corners and the ends of a stroke.
#include "centerline/engine/Graph.h"

namespace centerline {

namespace {

class Pruner {
 public:
  explicit Pruner(Run& run) : run_(run), neighbours_(NeighboursOf(run)) {}

  void MarkBranches() {
    for (int end = 0; end < std::ssize(neighbours_); ++end) {
      if (neighbours_[end].size() != 1) continue;
      const std::optional<Branch> branch = FollowBranch(end);
      if (!branch || !MayGo(*branch)) continue;
      for (const int point : branch->chain) run_.SkeletonRaster.Set(run_.At(point), kPruned);
    }
  }

 private:
  // A step of a walk along the links.
  struct Move {
    int from = 0;
    int to = 0;
  };

  struct Branch {
    std::vector<int> chain;  // from the end inwards
    Move next;               // from the last point of the chain
    Move back;               // where the skeleton behind the branch begins
  };

  bool IsLeaf(int point) const { return run_.MarkOf(point) >= kLeaf; }

  std::vector<int> Onward(Move move) const {
    std::vector<int> points = neighbours_[move.to];
    std::erase(points, move.from);
    return points;
  }

  std::vector<int> OnwardWithoutLeaves(Move move) const {
    std::vector<int> points = Onward(move);
    std::erase_if(points, [&](int point) { return IsLeaf(point); });
    return points;
  }

  bool IsStraight(const std::vector<int>& chain) const {
    const Cell first = run_.At(chain.front()), last = run_.At(chain.back());
    double sum = 0;
    for (const int point : chain) {
      const double off = std::abs(OffLine(first, last, run_.At(point))) / Apart(first, last);
      if (off >= LineMaxDeviation / 2) return false;
      sum += off;
    }
    return sum / static_cast<double>(chain.size()) < LineMeanDeviation / 2;
  }

  // Whether the stroke widens with the last step of a chain, as it does out of a corner.
  bool Widens(Move step, bool straight) {
    constexpr double kLongStep = 7;
    const double length = run_.Length(step.from, step.to);
    const double gain = run_.Radius(step.to) - run_.Radius(step.from);
    flat_ = !flat_ && length < kLongStep && gain == 0 && straight;
    return (gain > 0 || flat_ || !straight) && std::abs(length - 2 * gain) <= kLongStep;
  }

  // Walks inwards along straight leaves. None when they fork or don't widen: they are a stroke.
  std::optional<Branch> FollowBranch(int end) {
    const Move first{end, neighbours_[end].front()};
    Branch branch{{end}, first, first};
    for (bool straight = IsLeaf(first.to); straight;) {
      const Move step = branch.next;
      if (OnwardWithoutLeaves(step).size() >= 2) return std::nullopt;
      const std::vector<int> onward = Onward(step);
      branch.chain.push_back(step.to);
      branch.next = {step.to, onward.empty() ? step.from : onward.back()};
      straight = onward.size() == 1 && IsLeaf(onward.front()) && IsStraight(branch.chain);
      branch.back = straight ? branch.next : step;
      if (!Widens(step, straight)) return std::nullopt;
    }
    return branch;
  }

  // Whether a junction follows, or at least as much line as the branch is long.
  bool SkeletonGoesOn(const Branch& branch) const {
    const double needed = run_.Length(branch.chain.front(), branch.chain.back());
    Move move = branch.back;
    for (double travelled = 0; travelled < needed;) {
      const std::vector<int> onward = Onward(move);
      if (onward.size() != 1) return !onward.empty();
      move = {move.to, onward.front()};
      travelled += run_.Length(move.from, move.to);
    }
    return true;
  }

  bool MayGo(const Branch& branch) const {
    if (branch.chain.size() == 1) return true;
    if (flat_ || !SkeletonGoesOn(branch)) return false;
    // A branch just before a crossing is one of its strokes.
    const std::vector<int> onward = OnwardWithoutLeaves(branch.next);
    return onward.size() != 1 || OnwardWithoutLeaves({branch.next.to, onward.front()}).size() < 3;
  }

  Run& run_;
  const Neighbours neighbours_;

  // Radii are whole cells, so one step that doesn't widen is forgiven, but not two in a row. The
  // last step of one branch counts for the first step of the next.
  bool flat_ = false;
};

}  // namespace

void PruneEndBranches(Run& run) {
  Pruner(run).MarkBranches();

  constexpr int kGone = -1;
  std::vector<Cell> kept;
  std::vector<int> newIndex;
  for (const Cell cell : run.SkeletonPoints) {
    const bool pruned = run.SkeletonRaster[cell] == kPruned;
    run.SkeletonRaster.Set(cell, pruned ? 0 : kVisitedBase);
    newIndex.push_back(pruned ? kGone : static_cast<int>(kept.size()));
    if (!pruned) kept.push_back(cell);
  }
  run.SkeletonPoints = std::move(kept);
  for (Link& link : run.TreeLinks) link = {newIndex[link.first], newIndex[link.second]};
  std::erase_if(run.TreeLinks, [](Link link) { return link.Has(kGone); });
}

}  // namespace centerline
