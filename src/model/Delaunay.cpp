// The Bowyer-Watson triangulation: the points are inserted from left to right into one large
// triangle, and each replaces the triangles whose circumcircle holds it.
#include "model/Delaunay.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// A corner of the super-triangle that lies in the circumcircle of a flat triangle takes that
// triangle out of the result, so the corners lie far away: this many times the points' extent.
constexpr double kSuperSize = 64;

// Negative when the origin lies inside the circle through the clockwise points a, b and c.
template <class Number>
Number CircleDeterminant(TNodeSimple a, TNodeSimple b, TNodeSimple c) {
  const auto whole = [](double value) { return Number(static_cast<std::int64_t>(value)); };
  const Number ax = whole(a.X), ay = whole(a.Y), bx = whole(b.X), by = whole(b.Y);
  const Number cx = whole(c.X), cy = whole(c.Y);
  return (ax * ax + ay * ay) * (bx * cy - by * cx) + (bx * bx + by * by) * (cx * ay - cy * ax) +
         (cx * cx + cy * cy) * (ax * by - ay * bx);
}

// A point on the circle counts as inside. Circles and rectangles are full of such points, and one
// wrong answer makes triangles overlap, so the test is exact: doubles are never off by as much as
// 2^120 here, and a smaller determinant comes out right from integers that wrap round at 2^128.
bool CircumcircleContains(TNodeSimple a, TNodeSimple b, TNodeSimple c, TNodeSimple point) {
  const double rough = CircleDeterminant<double>(a - point, b - point, c - point);
  if (std::abs(rough) > 0x1p120) return rough < 0;
  const auto exact = CircleDeterminant<unsigned __int128>(a - point, b - point, c - point);
  return static_cast<__int128>(exact) <= 0;
}

// An x that lies safely to the right of the circumcircle, whatever was lost in rounding.
double BeyondCircumcircle(TNodeSimple a, TNodeSimple b, TNodeSimple c) {
  const TNodeSimple u = b - a, v = c - a;
  const double cross = Cross(u, v);
  constexpr double kLeastSine = 1e-6;  // The circle of a flatter triangle can't be trusted.
  if (cross * cross <= kLeastSine * kLeastSine * Dot(u, u) * Dot(v, v)) return HUGE_VAL;
  const TNodeSimple arm =
      TNodeSimple{Dot(u, u) * v.Y - Dot(v, v) * u.Y, Dot(v, v) * u.X - Dot(u, u) * v.X} *
      (0.5 / cross);
  constexpr double kSpare = 1.000001;
  return a.X + arm.X + Distance({}, arm) * kSpare + 1;
}

class Sweep {
 public:
  explicit Sweep(std::vector<dVertex> sorted)
      : vertex_(std::move(sorted)), count_(static_cast<int>(vertex_.size())) {
    TRectDbl box = MakeRect(vertex_[0], vertex_[0]);
    for (const dVertex& point : vertex_) box.Grow(point);
    const double size = kSuperSize * std::max({box.Width(), box.Height(), 1.0});
    const TNodeSimple middle{std::trunc(box.Centre().X), std::trunc(box.Centre().Y)};
    vertex_.push_back(middle + TNodeSimple{-2 * size, -size});
    vertex_.push_back(middle + TNodeSimple{0, 2 * size});
    vertex_.push_back(middle + TNodeSimple{2 * size, -size});
    Open({count_, count_ + 1, count_ + 2});
  }

  std::vector<dTriangle> TriangulateSorted() {
    for (int point = 0; point < count_; ++point) {
      ClearCavity(vertex_[point]);
      FillCavity(point);
    }
    for (const OpenTriangle& open : open_) Complete(open.corners);
    return std::move(complete_);
  }

 private:
  struct OpenTriangle {
    dTriangle corners;
    double beyond;  // No point from this x on can lie in its circumcircle.
  };

  void Open(dTriangle corners) {
    const auto [a, b, c] = corners;
    open_.push_back({corners, BeyondCircumcircle(vertex_[a], vertex_[b], vertex_[c])});
  }

  void Complete(dTriangle corners) {
    if (std::max({corners.vv0, corners.vv1, corners.vv2}) < count_) complete_.push_back(corners);
  }

  void ClearCavity(dVertex point) {
    edges_.clear();
    std::erase_if(open_, [&](const OpenTriangle& open) {
      const auto [a, b, c] = open.corners;
      if (point.X > open.beyond) {
        Complete(open.corners);
        return true;
      }
      if (!CircumcircleContains(vertex_[a], vertex_[b], vertex_[c], point)) return false;
      edges_.insert(edges_.end(), {{a, b}, {b, c}, {c, a}});
      return true;
    });
  }

  // An edge that occurs in both directions lay inside the cavity.
  void FillCavity(int point) {
    std::ranges::sort(edges_);
    for (const auto& [start, end] : edges_) {
      if (!std::ranges::binary_search(edges_, std::pair(end, start))) Open({start, end, point});
    }
  }

  std::vector<dVertex> vertex_;  // The corners of the super-triangle follow the points.
  int count_;
  std::vector<OpenTriangle> open_;
  std::vector<dTriangle> complete_;
  std::vector<std::pair<int, int>> edges_;
};

}  // namespace

void TDelaunay::AddPoint(std::int32_t x, std::int32_t y) {
  Vertex.push_back({static_cast<double>(x), static_cast<double>(y)});
}

void TDelaunay::Mesh() {
  std::ranges::sort(Vertex, {}, [](dVertex point) { return std::pair(point.X, point.Y); });
  if (Vertex.size() >= 3) Triangle = Sweep(Vertex).TriangulateSorted();
}
