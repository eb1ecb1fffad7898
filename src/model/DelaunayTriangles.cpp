// What is done with the triangles of a triangulation: finding their border, completing it to the
// convex hull, and cutting them along the edges of a polygon.
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "model/BoxTree.h"
#include "model/Delaunay.h"

namespace {

constexpr double kLeastNotch = 0.001;  // mm
constexpr double kAtCorner = 0.02;     // mm; a point or line this near passes through a corner
constexpr double kSlack = 1e-5;        // for parallel lines, and at the ends of crossing ones

int Next(int corner) { return (corner + 1) % 3; }

struct BorderPoint {
  TNodeSimple position;
  int vertex = 0;
};

std::optional<std::vector<BorderPoint>> BorderChain(const TAllTriangles& triangles) {
  std::multimap<int, BorderPoint> endByStart;
  for (const TOneTriangle& triangle : triangles) {
    for (int k = 0; k < 3; ++k) {
      if (triangle.side[k] != SideState::kBorder) continue;
      const BorderPoint end{triangle.corner[Next(k)], triangle.vertex[Next(k)]};
      endByStart.emplace(triangle.vertex[k], end);
    }
  }
  std::vector<BorderPoint> chain;
  while (!endByStart.empty()) {
    const auto side = chain.empty() ? endByStart.begin() : endByStart.find(chain.back().vertex);
    if (side == endByStart.end()) return std::nullopt;
    chain.push_back(side->second);
    endByStart.erase(side);
  }
  return chain;
}

// The border runs clockwise like the triangles, so it has a notch where it turns to the left.
bool FillFirstNotch(std::vector<BorderPoint>& chain, TAllTriangles& triangles) {
  for (std::size_t k = 0; k < chain.size(); ++k) {
    const std::size_t middle = (k + 1) % chain.size();
    const BorderPoint a = chain[k], b = chain[middle], c = chain[(k + 2) % chain.size()];
    if (SignedDistanceToLine(a.position, b.position, c.position) >= -kLeastNotch) continue;
    triangles.push_back({{a.position, b.position, c.position},
                         {a.vertex, b.vertex, c.vertex},
                         {SideState::kShared, SideState::kShared, SideState::kBorder}});
    chain.erase(chain.begin() + static_cast<std::ptrdiff_t>(middle));
    return true;
  }
  return false;
}

TRectDbl BoxOf(const TOneTriangle& triangle) {
  TRectDbl box = MakeRect(triangle.corner[0], triangle.corner[1]);
  box.Grow(triangle.corner[2]);
  return box;
}

bool IsTriangleCorner(const TOneTriangle& triangle, TNodeSimple point) {
  return std::ranges::any_of(triangle.corner, [&](TNodeSimple corner) {
    return std::abs(corner.X - point.X) < kAtCorner && std::abs(corner.Y - point.Y) <= kAtCorner;
  });
}

bool EdgeCrossing(const TOneSegment& segment, TNodeSimple a, TNodeSimple b) {
  const TNodeSimple way = segment.end - segment.start, edge = b - a, arm = segment.start - a;
  const double determinant = Cross(way, edge);
  if (std::abs(determinant) <= kSlack) return false;
  const auto within = [](double part) { return part > -kSlack && part < 1 + kSlack; };
  return within(Cross(edge, arm) / determinant) && within(Cross(way, arm) / determinant);
}

bool CrossesTwoSides(const TOneSegment& segment, const TOneTriangle& triangle) {
  if (!RectsOverlap(BoxOf(triangle), MakeRect(segment.start, segment.end))) return false;
  int crossed = 0;
  for (int k = 0; k < 3; ++k) {
    crossed += EdgeCrossing(segment, triangle.corner[k], triangle.corner[Next(k)]);
  }
  return crossed >= 2;
}

// Finds the triangles near a segment. Pieces stay inside the triangle they were cut from, so one
// tree over the first triangles serves to the end.
class PieceIndex {
 public:
  explicit PieceIndex(const TAllTriangles& triangles) {
    std::vector<TRectDbl> boxes, ordered;
    for (const TOneTriangle& triangle : triangles) boxes.push_back(BoxOf(triangle));
    familyOf_.resize(triangles.size());
    for (const int triangle : NearOrder(boxes)) {
      familyOf_[triangle] = families_.size();
      families_.push_back({triangle});
      ordered.push_back(boxes[triangle]);
    }
    tree_ = BoxTree(ordered);
  }

  std::vector<int> Near(const TOneSegment& segment) const {
    std::vector<int> near;
    tree_.Visit(MakeRect(segment.start, segment.end), kAtCorner, [&](int family) {
      near.insert(near.end(), families_[family].begin(), families_[family].end());
    });
    return near;
  }

  void AppendPieceOf(int triangle) {
    const std::size_t family = familyOf_[triangle];
    families_[family].push_back(static_cast<int>(familyOf_.size()));
    familyOf_.push_back(family);
  }

 private:
  BoxTree tree_;
  std::vector<std::vector<int>> families_;
  std::vector<std::size_t> familyOf_;
};

}  // namespace

TAllTriangles TrianglesOf(const TDelaunay& mesh, double scale) {
  const auto at = [&](int vertex) {
    return TNodeSimple{mesh.Vertex[vertex].X / scale, mesh.Vertex[vertex].Y / scale};
  };
  TAllTriangles triangles;
  for (const auto& [a, b, c] : mesh.Triangle) {
    triangles.push_back({{at(a), at(b), at(c)}, {a, b, c}});
  }
  return triangles;
}

double TriangleArea(const TOneTriangle& triangle) {
  const auto& [a, b, c] = triangle.corner;
  return std::abs(Cross(b - a, c - a)) / 2;
}

void MarkSharedSides(TAllTriangles& triangles) {
  std::map<std::pair<int, int>, SideState*> single;
  for (TOneTriangle& triangle : triangles) {
    for (int k = 0; k < 3; ++k) {
      const auto ends = std::minmax(triangle.vertex[k], triangle.vertex[Next(k)]);
      const auto [other, isFirst] = single.emplace(ends, &triangle.side[k]);
      triangle.side[k] = isFirst ? SideState::kBorder : SideState::kShared;
      if (isFirst) continue;
      *other->second = SideState::kShared;
      single.erase(other);
    }
  }
}

bool CompleteConvexHull(TAllTriangles& triangles) {
  auto chain = BorderChain(triangles);
  if (!chain) return false;
  while (chain->size() > 3 && FillFirstNotch(*chain, triangles)) {
  }
  return true;
}

TAllTriangles SplitTriangleByLine(const TOneSegment& segment, const TOneTriangle& triangle) {
  if (!CrossesTwoSides(segment, triangle)) return {};
  const std::array<TNodeSimple, 3>& p = triangle.corner;
  std::array<double, 3> d;
  for (int k = 0; k < 3; ++k) d[k] = SignedDistanceToLine(segment.start, segment.end, p[k]);
  const auto onLine = [&](int k) { return std::abs(d[k]) < kAtCorner; };
  const auto isCut = [&](int k) { return !onLine(k) && !onLine(Next(k)) && d[k] * d[Next(k)] < 0; };
  const auto x = [&](int k) { return Between(p[k], p[Next(k)], d[k] / (d[k] - d[Next(k)])); };
  const auto piece = [&](TNodeSimple a, TNodeSimple b, TNodeSimple c) {
    return TOneTriangle{{a, b, c}, triangle.vertex, triangle.side};
  };
  if (isCut(0) && isCut(1)) {
    return {piece(p[0], x(0), x(1)), piece(x(0), p[1], x(1)), piece(p[0], x(1), p[2])};
  }
  if (isCut(1) && isCut(2)) {
    return {piece(p[0], p[1], x(2)), piece(x(2), p[1], x(1)), piece(x(2), x(1), p[2])};
  }
  if (isCut(0) && isCut(2)) {
    return {piece(p[0], x(0), x(2)), piece(x(0), p[1], p[2]), piece(x(2), x(0), p[2])};
  }
  // With only one side cut, the line passes through the corner opposite it.
  if (isCut(1)) return {piece(p[0], p[1], x(1)), piece(p[0], x(1), p[2])};
  if (isCut(2)) return {piece(p[0], p[1], x(2)), piece(x(2), p[1], p[2])};
  if (isCut(0)) return {piece(p[0], x(0), p[2]), piece(x(0), p[1], p[2])};
  return {};
}

void SplitTrianglesBySegments(TAllTriangles& triangles, std::span<const TOneSegment> segments) {
  PieceIndex index(triangles);
  for (const TOneSegment& segment : segments) {
    std::vector<int> near = index.Near(segment);
    const auto hasItAsSide = [&](int i) {
      return IsTriangleCorner(triangles[i], segment.start) &&
             IsTriangleCorner(triangles[i], segment.end);
    };
    if (std::ranges::any_of(near, hasItAsSide)) continue;
    std::ranges::sort(near);
    for (const int i : near) {
      const TAllTriangles pieces = SplitTriangleByLine(segment, triangles[i]);
      if (pieces.empty()) continue;
      triangles[i] = pieces[0];
      for (std::size_t k = 1; k < pieces.size(); ++k) {
        triangles.push_back(pieces[k]);
        index.AppendPieceOf(i);
      }
    }
  }
}
