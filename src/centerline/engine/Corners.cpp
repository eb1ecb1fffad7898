// A skeleton cuts every corner of a stroke with short chords. They give way to a sharp corner, or
// to a bevel where the stroke has no room for one.
#include <numbers>

#include "centerline/engine/Graph.h"

namespace centerline {

namespace {

constexpr double kNear = 7;            // cells
constexpr double kSimilarRadii = 3.5;  // cells

class CornerBuilder {
 public:
  explicit CornerBuilder(Run& run) : run_(run), edges_(run.GraphEdges), fates_(edges_.size()) {}

  void Rebuild() {
    for (int edge = 0; edge < std::ssize(edges_); ++edge) AbsorbContinuations(edge);
    Compact();
    for (int point = 0; point < std::ssize(run_.SkeletonPoints); ++point) {
      const std::vector<int> edges = EdgesAt(run_, point);
      if (edges.size() == 1) RemoveSpur(point, edges.front());
      if (edges.size() != 2) continue;
      for (const int edge : edges) {
        const int other = edges_[edge].Other(point);
        if (!IsLong(point, other)) continue;
        TryCorner(edge, point, other);
        TryCorner(edge, other, point);
      }
    }
    Compact();
  }

 private:
  // What has become of a chord. A removed one stays in the list until the list is compacted, and
  // until then still counts among the chords that meet at its ends.
  struct Fate {
    bool alive = true;
    bool changed = false;          // The chord has absorbed another one.
    std::optional<int> heir = {};  // A removed chord leaves its members to this one.
  };

  // Two long chords with short ones between them: from, at, ..., leave, to.
  struct Corner {
    int firstLong = 0;
    std::vector<int> shortEdges = {};
    int secondLong = 0;
    int from = 0;
    int at = 0;
    int leave = 0;
    int to = 0;
  };

  double RadiusAt(Cell cell) const { return run_.ShapeRaster.InscribedRadius(cell); }

  bool IsLong(int a, int b) const {
    return run_.Length(a, b) > 2 * std::min(run_.Radius(a), run_.Radius(b));
  }

  void Remove(int edge, std::optional<int> heir) {
    fates_[edge].alive = false;
    fates_[edge].heir = heir;
  }

  // None for a spur, and for removed chords that have been left to each other.
  std::optional<int> LivingHeir(int edge) const {
    std::optional<int> heir = edge;
    for (std::size_t step = 0; heir && step < fates_.size(); ++step) {
      if (fates_[*heir].alive) return heir;
      heir = fates_[*heir].heir;
    }
    return std::nullopt;
  }

  void Compact() {
    for (int edge = 0; edge < std::ssize(edges_); ++edge) {
      const std::optional<int> heir = LivingHeir(edge);
      if (!heir || *heir == edge) continue;
      std::ranges::copy(edges_[edge].EdgeMembers, std::back_inserter(edges_[*heir].EdgeMembers));
    }
    std::vector<Edge> living;
    for (std::size_t edge = 0; edge < edges_.size(); ++edge) {
      if (fates_[edge].alive) living.push_back(std::move(edges_[edge]));
    }
    edges_ = std::move(living);
    std::erase_if(fates_, [](const Fate& fate) { return !fate.alive; });
  }

  void AbsorbContinuations(int edge) {
    constexpr double kInLine = 175;
    Edge& chord = edges_[edge];
    for (int other = 0; other < std::ssize(edges_) && fates_[edge].alive; ++other) {
      if (other == edge || !fates_[other].alive) continue;
      const Link next = edges_[other];
      for (const int shared : {next.first, next.second}) {
        if (!chord.Has(shared) || DegreeOf(run_, shared) != 2) continue;
        if (run_.Angle(chord.Other(shared), shared, next.Other(shared)) < kInLine) continue;
        chord.Replace(shared, next.Other(shared));
        fates_[edge].changed = true;
        Remove(other, edge);
        break;
      }
    }
  }

  // A spur runs into a corner of the stroke. In a right angle, the inscribed radius grows by 1 for
  // every sqrt(2) along it.
  void RemoveSpur(int tip, int edge) {
    const int root = edges_[edge].Other(tip);
    if (EdgesAt(run_, root).size() != 2) return;
    const double gain = run_.Radius(root) - run_.Radius(tip);
    if (gain > 0 && std::abs(run_.Length(tip, root) - std::numbers::sqrt2 * gain) < kSimilarRadii &&
        run_.ShapeRaster.MinRadiusAlong(run_.At(tip), run_.At(root)) == run_.Radius(tip)) {
      Remove(edge, std::nullopt);
    }
  }

  // The chord on which a walk goes on most straightly, unless one leads right back.
  std::optional<int> OnwardEdge(int before, int point) const {
    constexpr double kSharpest = 70, kRightBack = 10;
    std::optional<int> best;
    double widest = kSharpest;
    for (const int edge : EdgesAt(run_, point)) {
      const int next = edges_[edge].Other(point);
      if (!fates_[edge].alive || next == before || next == point) continue;
      double angle = run_.Angle(before, point, next);
      if (angle < kRightBack) angle += 180;
      if (angle <= widest) continue;
      widest = angle;
      best = edge;
    }
    return best;
  }

  std::optional<Corner> WalkToLongChord(int firstLong, int from, int at) const {
    constexpr int kMostChords = 6;
    Corner corner{.firstLong = firstLong, .from = from, .at = at, .leave = from, .to = at};
    for (int step = 0; step < kMostChords; ++step) {
      const std::optional<int> edge = OnwardEdge(corner.leave, corner.to);
      if (!edge) break;
      corner.leave = corner.to;
      corner.to = edges_[*edge].Other(corner.leave);
      if (IsLong(corner.leave, corner.to)) {
        corner.secondLong = *edge;
        return corner;
      }
      corner.shortEdges.push_back(*edge);
    }
    return std::nullopt;
  }

  bool IsPlainJunction(int point) const {
    const auto unchanged = [&](int edge) { return !fates_[edge].changed; };
    return std::ranges::count_if(EdgesAt(run_, point), unchanged) >= 3;
  }

  // Where the lines of the two long chords meet, however far away that is.
  std::optional<Cell> TipOf(const Corner& corner) const {
    const Cell from = run_.At(corner.from), at = run_.At(corner.at);
    const Cell leave = run_.At(corner.leave), to = run_.At(corner.to);
    const int offFrom = OffLine(leave, to, from), offAt = OffLine(leave, to, at);
    if (offFrom == offAt) return std::nullopt;
    return Sample(from, at, offFrom, offFrom - offAt);
  }

  // Whether a chord that lay inside the shape when the points were at `before` leaves it now.
  bool HasLeftShape(Link chord, const std::vector<Cell>& before) const {
    const FilledShape& shape = run_.ShapeRaster;
    const auto inside = [&](Cell from, Cell to) {
      return shape.Cells()[from] && shape.Cells()[to] && shape.HasLineOfSight(from, to);
    };
    const Cell from = run_.At(chord.first), to = run_.At(chord.second);
    if (from == before[chord.first] && to == before[chord.second]) return false;
    return !inside(from, to) && inside(before[chord.first], before[chord.second]);
  }

  // A corner may move the ends of other chords too, and its tests on radii can't tell a thin stroke
  // from none. So a corner that takes a chord out of the shape is taken back.
  void TryCorner(int firstLong, int from, int at) {
    constexpr double kBluntest = 110;
    const std::optional<Corner> corner = WalkToLongChord(firstLong, from, at);
    if (!corner || corner->shortEdges.empty()) return;
    if (IsPlainJunction(at) || IsPlainJunction(corner->leave)) return;
    const std::optional<Cell> tip = TipOf(*corner);
    if (!tip || AngleAt(run_.At(from), *tip, run_.At(corner->to)) >= kBluntest) return;

    const std::vector<Cell> points = run_.SkeletonPoints;
    const std::vector<Fate> fates = fates_;
    SharpenOrBevel(*corner, *tip);
    for (std::size_t edge = 0; edge < edges_.size(); ++edge) {
      if (!fates_[edge].alive || !HasLeftShape(edges_[edge], points)) continue;
      run_.SkeletonPoints = points;
      fates_ = fates;
      return;
    }
  }

  void SharpenOrBevel(const Corner& corner, Cell tip) {
    const double sameWidth = std::sqrt(24.5);
    const double radius = RadiusAt(tip);
    const auto asWideAs = [&](int point) {
      return std::abs(radius - run_.Radius(point)) < sameWidth;
    };
    const auto staysWideTo = [&](int point) {
      return std::abs(run_.ShapeRaster.MinRadiusAlong(tip, run_.At(point)) - radius) < kNear;
    };
    if (!run_.ForegroundBounds.Holds(tip) || !(asWideAs(corner.at) || asWideAs(corner.leave))) {
      Bevel(corner, tip);
    } else if (staysWideTo(corner.from) && staysWideTo(corner.to)) {
      Sharpen(corner, tip);
    }
  }

  // A junction stays where it is, and keeps its short chord.
  void Sharpen(Corner corner, Cell tip) {
    std::optional<int> kept;
    if (EdgesAt(run_, corner.at).size() > 2) {
      kept = corner.shortEdges.front();
      corner.at = edges_[*kept].Other(corner.at);
    } else if (EdgesAt(run_, corner.leave).size() > 2) {
      kept = corner.shortEdges.back();
      corner.leave = edges_[*kept].Other(corner.leave);
    }
    run_.SkeletonPoints[corner.at] = run_.SkeletonPoints[corner.leave] = tip;
    const std::size_t half = (corner.shortEdges.size() + 1) / 2;
    for (std::size_t i = 0; i < corner.shortEdges.size(); ++i) {
      if (corner.shortEdges[i] != kept)
        Remove(corner.shortEdges[i], i < half ? corner.firstLong : corner.secondLong);
    }
  }

  // Walks from the tip towards a long chord until the stroke has its full width.
  std::optional<Cell> BevelEnd(Cell tip, int near, int far) const {
    const Cell goal = run_.At(far);
    const int steps = StepsBetween(tip, goal);
    const int free = steps - StepsBetween(run_.At(near), goal);
    std::optional<Cell> end;
    double before = 0;
    for (int step = 1; step < free; step += 2) {
      const Cell cell = Sample(tip, goal, step, steps);
      const double radius = RadiusAt(cell);
      if (radius <= before && radius >= 1) break;
      before = radius;
      end = cell;
    }
    if (!end || !run_.ForegroundBounds.Holds(*end)) return std::nullopt;
    const double narrowest = run_.ShapeRaster.MinRadiusAlong(*end, goal);
    return std::abs(narrowest - run_.Radius(near)) < kSimilarRadii ? end : std::nullopt;
  }

  void Bevel(const Corner& corner, Cell tip) {
    std::optional<Cell> start = BevelEnd(tip, corner.at, corner.from);
    std::optional<Cell> end = BevelEnd(tip, corner.leave, corner.to);
    if (!start || !end) return;
    // A bevel that is nearly level or upright becomes so, as the wider stroke has it.
    const bool endLeads = run_.Radius(corner.at) <= run_.Radius(corner.leave);
    const Cell leader = endLeads ? *end : *start;
    Cell& follower = endLeads ? *start : *end;
    if (std::abs(follower.row - leader.row) < kNear) follower.row = leader.row;
    if (std::abs(follower.col - leader.col) < kNear) follower.col = leader.col;

    const int bevel = corner.shortEdges.front();
    for (const int edge : corner.shortEdges) {
      if (edge != bevel) Remove(edge, bevel);
    }
    run_.SkeletonPoints[edges_[bevel].Other(corner.at)] = *end;
    run_.SkeletonPoints[corner.at] = *start;
    run_.SkeletonPoints[corner.leave] = *end;
  }

  Run& run_;
  std::vector<Edge>& edges_;
  std::vector<Fate> fates_;
};

}  // namespace

void RebuildCorners(Run& run) { CornerBuilder(run).Rebuild(); }

}  // namespace centerline
