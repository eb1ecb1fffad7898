// Replaces rows of chords by as few Bezier pieces as stay near to them.
#include <array>
#include <map>

#include "centerline/engine/Joints.h"

namespace centerline {

namespace {

// The limits of a piece's err_all and err_max, in square cells.
constexpr double PolyErrAllLimit = 3.0;
constexpr double PolyErrMaxLimit = 9.0;

constexpr int kLinear = 1, kCubic = 3;
using Weights = std::array<double, kCubic + 1>;
using Controls = std::array<TNodeSimple, kCubic + 1>;

// How much each control point counts at the parameter t.
Weights Bernstein(int order, double t) {
  const double s = 1 - t;
  if (order == kLinear) return {s, t};
  if (order == kCubic) return {s * s * s, 3 * t * s * s, 3 * t * t * s, t * t * t};
  return {s * s, 2 * t * s, t * t};
}

// Gauss-Jordan elimination of `size` equations. None when the matrix is singular.
std::optional<Controls> Solve(std::array<Weights, kCubic + 1> matrix, Controls sides, int size) {
  constexpr double kZero = 1e-10;  // what rounding leaves of a pivot that is 0
  for (int column = 0; column < size; ++column) {
    int pivot = column;
    for (int row = column + 1; row < size; ++row) {
      if (std::abs(matrix[row][column]) > std::abs(matrix[pivot][column])) pivot = row;
    }
    if (std::abs(matrix[pivot][column]) < kZero) return std::nullopt;
    std::swap(matrix[pivot], matrix[column]);
    std::swap(sides[pivot], sides[column]);
    for (int row = 0; row < size; ++row) {
      if (row == column) continue;
      const double factor = matrix[row][column] / matrix[column][column];
      for (int k = column; k < size; ++k) matrix[row][k] -= factor * matrix[column][k];
      sides[row] = sides[row] - sides[column] * factor;
    }
  }
  for (int row = 0; row < size; ++row) sides[row] = sides[row] * (1 / matrix[row][row]);
  return sides;
}

// A point to which a curve is fitted, at the share of the way that leads to it.
struct Target {
  TNodeSimple place;
  double t = 0;
};

// None when all points lie on one cell.
std::vector<Target> TargetsOf(const Run& run, std::span<const int> points) {
  std::vector<Target> targets;
  double way = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    if (i > 0) way += run.Length(points[i - 1], points[i]);
    targets.push_back({PlaceOf(run.At(points[i])), way});
  }
  if (way == 0) return {};
  for (Target& target : targets) target.t /= way;
  return targets;
}

// Each end weighs more than all the rest, so the curve hardly changes when it is put on its ends.
std::optional<Controls> LeastSquares(const std::vector<Target>& targets, int order) {
  std::array<Weights, kCubic + 1> normal{};
  Controls sides{};
  for (const Target& target : targets) {
    const bool isEnd = &target == &targets.front() || &target == &targets.back();
    const double weight = isEnd ? static_cast<double>(targets.size() + 1) : 1;
    const Weights basis = Bernstein(order, target.t);
    for (int row = 0; row <= order; ++row) {
      for (int k = 0; k <= order; ++k) normal[row][k] += weight * basis[row] * basis[k];
      sides[row] = sides[row] + target.place * (weight * basis[row]);
    }
  }
  return Solve(normal, sides, order + 1);
}

bool IsGood(const Polynomial& piece) {
  return piece.err_all < PolyErrAllLimit && piece.err_max < PolyErrMaxLimit;
}

// The points of two pieces in one row, from the free end of `a` to that of `b`.
Edge InOneRow(const Edge& a, const Edge& b, int shared) {
  std::vector<int> points = a.EdgeMembers, rest = b.EdgeMembers;
  if (points.front() == shared) std::ranges::reverse(points);
  if (rest.front() != shared) std::ranges::reverse(rest);
  points.insert(points.end(), rest.begin() + 1, rest.end());
  return {{points.front(), points.back()}, points};
}

// Merges pieces, the best pair first. Each piece has its points in the chord of the same index.
class PieceMerger {
 public:
  explicit PieceMerger(Run& run)
      : run_(run),
        joints_(run.GraphEdges, [this](const Edge& a, const Edge& b) { return FitOf(a, b); }) {}

  void MergeAll() {
    std::vector<Polynomial>& pieces = run_.Polynomials;
    for (auto best = BestPair(); best && IsGood(best->piece); best = BestPair()) {
      const auto [first, later, shared, piece] = *best;
      joints_.Merge(first, later, InOneRow(run_.GraphEdges[first], run_.GraphEdges[later], shared));
      pieces[first] = piece;
      pieces[later] = pieces.back();
      pieces.pop_back();
    }
  }

 private:
  struct Fit {
    int shared = 0;
    Polynomial curved;
    std::optional<Polynomial> straight;  // only through a crossing
  };
  struct Pair {
    int first = 0;
    int later = 0;
    int shared = 0;
    Polynomial piece;
  };

  std::optional<Fit> FitOf(const Edge& a, const Edge& b) const {
    const int shared = b.Has(a.first) ? a.first : a.second;
    const std::vector<int> points = InOneRow(a, b, shared).EdgeMembers;
    const std::optional<Polynomial> curved = FitPolynomialPiece(run_, points, kCubic);
    if (!curved) return std::nullopt;
    if (run_.MarkOf(shared) != kVisitedCrossing) return Fit{shared, *curved, std::nullopt};
    return Fit{shared, *curved, FitPolynomialPiece(run_, points, kLinear)};
  }

  // A pair beats an earlier one only when it is better in both errors. The last two pieces are
  // never merged, so a ring keeps two nodes at least.
  std::optional<Pair> BestPair() {
    const std::vector<Polynomial>& pieces = run_.Polynomials;
    std::optional<Pair> best;
    for (int first = 0; first + 2 < std::ssize(pieces); ++first) {
      for (const auto& [later, fit] : joints_.Of(first)) {
        if (best && !(fit.curved.err_all < best->piece.err_all &&
                      fit.curved.err_max < best->piece.err_max)) {
          continue;
        }
        // Straight strokes that cross are only joined straight on.
        const bool crossing = fit.straight && pieces[first].PolyOrder == kLinear &&
                              pieces[later].PolyOrder == kLinear;
        if (crossing && !IsGood(*fit.straight)) continue;
        best = {first, later, fit.shared, crossing ? *fit.straight : fit.curved};
      }
    }
    return best;
  }

  Run& run_;
  Joints<Fit> joints_;
};

// How many points a chord gets between its ends.
int InnerPointCount(const Run& run, const Edge& edge) {
  constexpr double kSpacing = 7;
  if (edge.EdgeMembers.size() <= 2) return 1;
  return static_cast<int>(run.Length(edge.first, edge.second) / kSpacing);
}

}  // namespace

// Chords that end on the same cell share one point afterwards.
void ResampleChords(Run& run) {
  std::vector<Cell> points;
  std::map<Cell, int> firstAt;
  const auto add = [&](Cell cell) {
    points.push_back(cell);
    firstAt.emplace(cell, points.size() - 1);
    return static_cast<int>(points.size()) - 1;
  };
  Raster marks;
  const auto findOrAdd = [&](Cell cell) {
    if (firstAt.contains(cell)) return firstAt[cell];
    marks.Set(cell, run.SkeletonRaster[cell]);
    return add(cell);
  };
  std::vector<Edge> edges;
  for (const Edge& edge : run.GraphEdges) {
    const Cell from = run.At(edge.first), to = run.At(edge.second);
    if (from == to) continue;
    const int steps = InnerPointCount(run, edge) + 1;
    std::vector<int> members{findOrAdd(from)};
    for (int step = 1; step < steps; ++step) members.push_back(add(Sample(from, to, step, steps)));
    members.push_back(findOrAdd(to));
    edges.push_back({{members.front(), members.back()}, members});
  }
  run.SkeletonPoints = std::move(points);
  run.SkeletonRaster = std::move(marks);
  run.GraphEdges = std::move(edges);
}

std::optional<Polynomial> FitPolynomialPiece(const Run& run, std::span<const int> points,
                                             int order) {
  order = std::min(order, static_cast<int>(points.size()) - 1);
  const std::vector<Target> targets = TargetsOf(run, points);
  if (targets.empty()) return std::nullopt;
  std::optional<Controls> controls = order == kLinear ? Controls{} : LeastSquares(targets, order);
  if (!controls) return std::nullopt;

  Polynomial piece{points.front(), points.back(), (*controls)[1], (*controls)[2], order};
  controls->front() = targets.front().place;
  (*controls)[order] = targets.back().place;
  for (const Target& target : targets) {
    const Weights basis = Bernstein(order, target.t);
    TNodeSimple onCurve;
    for (int k = 0; k <= order; ++k) onCurve = onCurve + (*controls)[k] * basis[k];
    const double error = SquaredDistance(onCurve, target.place);
    piece.err_all += error;
    piece.err_max = std::max(piece.err_max, error);
  }
  piece.err_all /= static_cast<double>(targets.size());
  return piece;
}

void FitPolynomials(Run& run) {
  run.Polynomials.clear();
  for (const Edge& edge : run.GraphEdges) run.Polynomials.push_back({edge.first, edge.second});
  PieceMerger(run).MergeAll();
}

}  // namespace centerline
