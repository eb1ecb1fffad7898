// A skeleton sags where three strokes meet. The junction is moved to where their own lines cross.
#include <array>
#include <functional>

#include "centerline/engine/Graph.h"

namespace centerline {

namespace {

// Angles above which a line counts as going on straight, from strict to lenient.
constexpr double kStraight = 170, kNearlyStraight = 165, kUnbent = 150;

using Place = std::optional<TNodeSimple>;  // none: the junction stays where it is

// One of the three strokes, by two points on it.
struct Branch {
  int near = 0;
  int far = 0;
  bool inner = false;  // the near point lies inside the chord that leaves the junction

  bool HasDirection() const { return near != far; }
};

// The point of a chord that is linked to the junction.
std::optional<int> InnerPoint(const Run& run, int junction, const Edge& chord) {
  if (chord.EdgeMembers.size() <= 2) return std::nullopt;
  for (const Link link : run.TreeLinks) {
    if (link.Has(junction) && std::ranges::count(chord.EdgeMembers, link.Other(junction)) > 0)
      return link.Other(junction);
  }
  return std::nullopt;
}

Branch BranchAlong(const Run& run, int junction, const Edge& chord) {
  const int end = chord.Other(junction);
  if (const auto inner = InnerPoint(run, junction, chord)) {
    const double radius = run.Radius(*inner);
    const double trusted = AtMostOnce(run, end) ? radius / 2 : 2 * radius / 3;
    if (run.Length(*inner, end) >= trusted) return {*inner, end, true};
  }
  return {end, StraightestContinuation(run, junction, end)};
}

// Two points that lie nearer to each other than to the stroke's edge tell its direction badly.
Branch Trusted(const Run& run, int junction, Branch branch) {
  const auto [near, far, inner] = branch;
  const double radius = run.Radius(near), length = run.Length(near, far);
  if (!branch.HasDirection() || length >= radius) return branch;
  if (length > 2 * radius / 3) {
    const int behind = StraightestContinuation(run, near, far);
    if (behind != far && run.Angle(near, far, behind) < kUnbent) return branch;
  }
  if (length < radius / 2) {
    const int behind = StraightestContinuation(run, junction, far);
    const bool usable = behind != far && run.Angle(junction, near, behind) >= kUnbent &&
                        run.Length(far, behind) >= 2 * run.Radius(far);
    return {near, usable ? behind : near};
  }
  return inner || AtMostOnce(run, far) ? branch : Branch{near, near};
}

class Fork {
 public:
  Fork(const Run& run, int junction) : run_(run), junction_(junction) {
    const std::vector<int> edges = EdgesAt(run, junction);
    for (int i = 0; i < 3; ++i)
      branches_[i] = Trusted(run, junction, BranchAlong(run, junction, run.GraphEdges[edges[i]]));
  }

  Place BetterPlace() {
    if (!IsSurrounded()) return std::nullopt;
    const Place place = MeetingPlace();
    return place ? Place(KeptInside(*place)) : std::nullopt;
  }

 private:
  Cell Near(int i) const { return run_.At(branches_[i].near); }
  Line LineOf(int i) const { return run_.LineThrough(branches_[i].near, branches_[i].far); }
  Line Across(int i, int j) const { return {Near(i), Near(j)}; }
  Place Meeting(int i, int j) const { return Intersection(LineOf(i), LineOf(j)); }
  TNodeSimple Middle(int i, int j) const { return Midpoint(PlaceOf(Near(i)), PlaceOf(Near(j))); }
  static std::pair<int, int> Others(int i) { return {i == 0 ? 1 : 0, i == 2 ? 1 : 2}; }

  std::vector<int> Those(const auto& test) const {
    std::vector<int> found;
    for (int i = 0; i < 3; ++i) {
      if (std::invoke(test, branches_[i])) found.push_back(i);
    }
    return found;
  }

  // Whether the two branches other than `stem` are one straight stroke.
  bool PassesBy(int stem, double angle) const {
    const auto [i, j] = Others(stem);
    const Branch one = branches_[i], other = branches_[j];
    return RunsStraight(run_, one.far, one.near, other.near, other.far, angle);
  }

  bool IsSurrounded() const {
    constexpr double kAllAround = 357;
    const Cell at = run_.At(junction_);
    const double sum = AngleAt(Near(0), at, Near(1)) + AngleAt(Near(0), at, Near(2)) +
                       AngleAt(Near(1), at, Near(2));
    return sum > kAllAround;
  }

  Place MeetingPlace() {
    const std::vector<int> inner = Those(&Branch::inner);
    const std::vector<int> directed = Those(&Branch::HasDirection);
    if (inner.size() == 3) return std::nullopt;  // Three long straight chords meet here already.
    if (inner.size() == 2) return OfTwoInner(3 - inner[0] - inner[1]);
    if (directed.size() == 3) return OfThreeDirections(inner);
    if (directed.size() == 2) return OfTwoDirections(3 - directed[0] - directed[1]);
    if (directed.size() == 1) return OfOneDirection(directed[0]);
    return std::nullopt;
  }

  Place OfTwoInner(int third) {
    std::swap(branches_[third], branches_[2]);
    if (!Coincide(LineOf(0), LineOf(1))) return Meeting(0, 1);
    return branches_[2].HasDirection() ? Meeting(2, 0) : Middle(0, 1);
  }

  Place OfTwoDirections(int third) {
    const auto [i, j] = Others(third);
    if (PassesBy(third, third == 0 ? kStraight : kUnbent)) return OfStem(third);
    if (Coincide(LineOf(i), LineOf(j))) return Middle(i, j);
    return Parallel(LineOf(i), LineOf(j)) ? OfStem(third) : Meeting(i, j);
  }

  Place OfOneDirection(int stem) {
    const auto [i, j] = Others(stem);
    for (const int k : {i, j})
      branches_[k].far = StraightestContinuation(run_, junction_, branches_[k].near);
    if (!PassesBy(stem, kNearlyStraight)) return std::nullopt;
    return Intersection(Across(i, j), LineOf(stem));
  }

  // The branch that is left over when two others are parallel.
  std::optional<int> BesideParallels() const {
    for (const int third : {2, 1, 0}) {
      const auto [i, j] = Others(third);
      if (Parallel(LineOf(i), LineOf(j))) return third;
    }
    return std::nullopt;
  }

  Place OfThreeDirections(const std::vector<int>& inner) {
    const std::optional<int> third = BesideParallels();
    if (third) {
      const auto [i, j] = Others(*third);
      if (!Coincide(LineOf(i), LineOf(j))) return OfStem(*third);
    }
    for (int stem = 0; stem < 3; ++stem) {
      if (PassesBy(stem, kStraight)) return OfStem(stem);
    }
    if (!third) return inner.empty() ? Centroid() : OnInnerBranch(inner.front());
    // Two lines coincide, and the third meets either. The inner one is the more exact.
    const auto [i, j] = Others(*third);
    if (inner.empty()) return Meeting(*third, i);
    if (inner.front() != *third) return Meeting(*third, inner.front());
    return Meeting(*third, j);
  }

  // The other two lines cross that of the inner branch. Crossings far outside are not believed.
  Place OnInnerBranch(int inner) const {
    const auto [i, j] = Others(inner);
    const Place foot = Intersection(LineOf(inner), Across(i, j));
    if (!foot) return std::nullopt;
    const Cell far = run_.At(branches_[inner].far);
    const auto allowed = static_cast<std::uint16_t>(DistanceSq(far, run_.At(junction_)));
    TNodeSimpleArr believed;
    for (const int other : {i, j}) {
      TNodeSimple place = *Meeting(inner, other);
      if (static_cast<std::uint16_t>(ClampToSegmentEnd(place, far, CellAt(*foot))) <= allowed)
        believed.push_back(place);
    }
    return believed.empty() ? PlaceOf(Near(inner)) : Midpoint(believed.front(), believed.back());
  }

  // The three lines enclose a triangle. Its middle will do when it is a small one.
  Place Centroid() const {
    const auto perimeter = [](TNodeSimple a, TNodeSimple b, TNodeSimple c) {
      return Distance(a, b) + Distance(a, c) + Distance(b, c);
    };
    const TNodeSimple a = *Meeting(0, 1), b = *Meeting(0, 2), c = *Meeting(1, 2);
    if (perimeter(a, b, c) >= perimeter(PlaceOf(Near(0)), PlaceOf(Near(1)), PlaceOf(Near(2))))
      return std::nullopt;
    return (a + b + c) * (1.0 / 3);
  }

  // A T: the junction goes where the stem meets the bar.
  Place OfStem(int stem) {
    std::swap(branches_[stem], branches_[2]);
    if (branches_[0].inner || branches_[1].inner || !PassesBy(2, kUnbent)) return std::nullopt;
    if (!branches_[2].HasDirection()) {
      const Cell widest =
          *WidestCell(run_, Near(0), Near(1), 0, StepsBetween(Near(0), Near(1)) - 1);
      if (!IsBarAsWideAs(widest)) return PlaceOf(widest);
      branches_[2].far = junction_;
    }
    Place place = Intersection(LineOf(2), Across(0, 1));
    if (place) ClampToSegmentEnd(*place, Near(0), Near(1));
    return place;
  }

  bool IsBarAsWideAs(Cell widest) const {
    constexpr double kTolerance = 0.15;
    const double radius = run_.ShapeRaster.InscribedRadius(widest);
    return std::abs(radius - run_.Radius(branches_[0].near)) < kTolerance * radius &&
           std::abs(radius - run_.Radius(branches_[1].near)) < kTolerance * radius;
  }

  // The nearest place in the triangle of the near points.
  TNodeSimple KeptInside(TNodeSimple place) const {
    TNodeSimpleArr border{PlaceOf(Near(0)), PlaceOf(Near(1)), PlaceOf(Near(2))};
    bool inside = true;
    for (const int corner : {2, 1, 0}) {
      const auto [i, j] = Others(corner);
      const double side = Cross(PlaceOf(Near(j) - Near(i)), place - PlaceOf(Near(i)));
      inside = inside && side * OffLine(Near(i), Near(j), Near(corner)) > 0;
      const TNodeSimple foot = FootOn(Across(i, j), place);
      if (StrictlyBetween(foot, Near(i), Near(j))) border.push_back(foot);
    }
    if (inside) return place;
    return std::ranges::min(border, {}, [&](TNodeSimple on) { return SquaredDistance(on, place); });
  }

  const Run& run_;
  const int junction_;
  std::array<Branch, 3> branches_;
};

}  // namespace

bool RelocateFork(Run& run, int junction) {
  const Place place = Fork(run, junction).BetterPlace();
  if (!place) return false;
  run.SkeletonRaster.Set(run.At(junction), 0);
  run.SkeletonPoints[junction] = CellAt(*place);
  run.SkeletonRaster.Set(run.At(junction), kBase);
  return true;
}

}  // namespace centerline
