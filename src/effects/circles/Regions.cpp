#include "effects/circles/Regions.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "model/Flatten.h"

namespace effects {

namespace {

constexpr FlatRule kCoarseRule{.depth = 4, .tolerance = 1};
constexpr double CleanTolerance = 0.5;  // square millimetres
constexpr double kMeshUnits = 10000;    // in a millimetre

TNodeSimpleArr FlattenPath(const TZelkOnePath& path) {
  TNodeSimpleArr nodes{path.Segment.front().StartNode};
  const auto add = [&](TNodeSimple point) { nodes.push_back(point); };
  for (const TZelkOneSegment& segment : path.Segment) {
    const TNodeSimple start = segment.StartNode, end = segment.EndNode;
    const TNodeSimple control1 = segment.StartControlNode, control2 = segment.EndControlNode;
    if (segment.Type_ == 1 && start != end && (control1 != start || control2 != end)) {
      SubdivideCubic(start, control1, control2, end, kCoarseRule, add);
    }
    add(end);
  }
  if (nodes.back() != nodes.front()) add(nodes.front());
  return nodes;
}

double SquaredLineDistance(TNodeSimple point, TNodeSimple a, TNodeSimple b) {
  if (a == b) return SquaredDistance(point, a);
  const double across = Cross(b - a, point - a);
  return across * across / SquaredDistance(a, b);
}

// Whether the chord from node a to node c can stand for node b and for those that went before it.
bool ChordReplaces(const TNodeSimpleArr& nodes, std::size_t a, std::size_t b, std::size_t c) {
  const auto away = [&](std::size_t i) {
    return SquaredLineDistance(nodes[i], nodes[a], nodes[c]);
  };
  if (away(b) >= CleanTolerance) return false;
  for (std::size_t i = (a + 1) % nodes.size(); i != c; i = (i + 1) % nodes.size()) {
    if (away(i) > CleanTolerance) return false;
  }
  return true;
}

// The result is empty when fewer than three nodes are left.
TNodeSimpleArr SimplifyNodes(const TNodeSimpleArr& nodes) {
  const std::size_t count = nodes.size();
  std::vector<bool> active(count, true);
  std::vector<std::size_t> next(count);  // the active node after an active one
  for (std::size_t i = 0; i < count; ++i) next[i] = (i + 1) % count;
  std::size_t left = count;
  for (std::size_t before = 0; left != before;) {
    before = left;
    for (std::size_t a = 0; a < count; ++a) {
      if (left < 3) return {};
      const std::size_t b = next[a], c = next[b];
      if (!active[a] || !ChordReplaces(nodes, a, b, c)) continue;
      active[b] = false;
      next[a] = c;
      --left;
    }
  }
  TNodeSimpleArr kept;
  for (std::size_t i = 0; i < count; ++i) {
    if (active[i]) kept.push_back(nodes[i]);
  }
  return kept;
}

void HalveLongEdges(TNodeSimpleArr& nodes, double longest) {
  TNodeSimpleArr halved;
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    const TNodeSimple start = nodes[i], end = nodes[(i + 1) % nodes.size()];
    halved.push_back(start);
    if (Distance(start, end) > longest) halved.push_back(Midpoint(start, end));
  }
  nodes = std::move(halved);
}

// The units of the mesh in a millimetre: fewer where the coordinates would not fit its integers.
double MeshScale(const std::vector<TOneSegment>& edges) {
  double farthest = 1;
  for (const TOneSegment& edge : edges) {
    farthest = std::max({farthest, std::abs(edge.start.X), std::abs(edge.start.Y)});
  }
  return std::min(kMeshUnits, (std::numeric_limits<std::int32_t>::max() - 1) / farthest);
}

TNodeSimple TestPoint(const TOneTriangle& triangle) {
  return Midpoint(Midpoint(triangle.corner[0], triangle.corner[1]), triangle.corner[2]);
}

}  // namespace

std::vector<TOneSbp> FlattenContours(const TZelkShapes& shapes) {
  std::vector<TOneSbp> contours;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (!path.Segment.empty()) contours.push_back({FlattenPath(path)});
    }
  }
  return contours;
}

void CleanContours(std::vector<TOneSbp>& contours) {
  for (TOneSbp& contour : contours) contour.Node = SimplifyNodes(contour.Node);
  std::erase_if(contours, [](const TOneSbp& contour) { return contour.Node.empty(); });
}

TAllShapes GroupContours(std::vector<TOneSbp> contours) {
  for (TOneSbp& contour : contours) {
    contour.BoundBox = TRectDbl::Empty();
    for (const TNodeSimple node : contour.Node) contour.BoundBox.Grow(node);
  }
  std::ranges::stable_sort(contours, {}, [](const TOneSbp& one) { return one.BoundBox.Width(); });
  TAllShapes regions;
  std::vector<bool> taken(contours.size());
  for (std::size_t i = 0; i < contours.size(); ++i) {
    const auto around = [&](const TOneSbp& wider) {
      return PointInSbp(contours[i].Node[0], wider);
    };
    const bool isHole = std::ranges::count_if(std::span(contours).subspan(i + 1), around) % 2 == 1;
    if (isHole) continue;
    taken[i] = true;
    regions.push_back({{contours[i]}});
    for (std::size_t inner = i; inner-- > 0;) {
      if (taken[inner] || !PointInSbp(contours[inner].Node[0], contours[i])) continue;
      taken[inner] = true;
      regions.back().Sbp.push_back(contours[inner]);
    }
  }
  return regions;
}

void ResampleContours(TAllShapes& regions, double smallestRadius) {
  constexpr int kPasses = 3;
  const double longest = std::max(5 * smallestRadius, 10.0);
  for (TOneShape& region : regions) {
    for (TOneSbp& contour : region.Sbp) {
      for (int pass = 0; pass < kPasses; ++pass) HalveLongEdges(contour.Node, longest);
    }
  }
}

void TriangulateShape(TOneShape& region) {
  const RegionEdges outline(region);
  std::vector<TOneSegment> edges = outline.All();
  const double scale = MeshScale(edges);
  const auto units = [&](double length) { return static_cast<std::int32_t>(length * scale); };
  const auto snapped = [&](TNodeSimple point) {
    return TNodeSimple{units(point.X) / scale, units(point.Y) / scale};
  };
  TDelaunay mesh;
  for (TOneSegment& edge : edges) {
    mesh.AddPoint(units(edge.start.X), units(edge.start.Y));
    // An edge that began a hair inside a triangle would cross only one side, and not split it.
    edge = {snapped(edge.start), snapped(edge.end)};
  }
  mesh.Mesh();
  TAllTriangles triangles = TrianglesOf(mesh, scale);
  MarkSharedSides(triangles);
  CompleteConvexHull(triangles);
  SplitTrianglesBySegments(triangles, edges);
  std::erase_if(triangles, [&](const TOneTriangle& triangle) {
    return !outline.Surround(TestPoint(triangle));
  });
  std::ranges::stable_sort(triangles, std::greater(), TriangleArea);
  region.TGs = std::move(triangles);
}

namespace {

// Whether the ray from the point to the left crosses the edge.
bool CrossesRay(TNodeSimple point, TNodeSimple a, TNodeSimple b) {
  return (a.Y < point.Y) != (b.Y < point.Y) &&
         point.X > a.X + (b.X - a.X) * (point.Y - a.Y) / (b.Y - a.Y);
}

}  // namespace

bool PointInSbp(TNodeSimple point, const TOneSbp& contour) {
  if (!PointInRect(point, contour.BoundBox)) return false;
  bool inside = false;
  TNodeSimple a = contour.Node.back();
  for (const TNodeSimple b : contour.Node) {
    inside = inside != CrossesRay(point, a, b);
    a = b;
  }
  return inside;
}

RegionEdges::RegionEdges(const TOneShape& region) {
  std::vector<TRectDbl> boxes;
  for (const TOneSbp& contour : region.Sbp) {
    const TNodeSimpleArr& nodes = contour.Node;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
      edges_.push_back({nodes[i], nodes[(i + 1) % nodes.size()]});
      boxes.push_back(MakeRect(edges_.back().start, edges_.back().end));
    }
  }
  tree_ = BoxTree(boxes);
}

bool RegionEdges::Surround(TNodeSimple point) const {
  bool inside = false;
  tree_.Visit({-kNothing, point.Y, point.X, point.Y}, 0,
              [&](int i) { inside = inside != CrossesRay(point, edges_[i].start, edges_[i].end); });
  return inside;
}

double RegionEdges::Room(TNodeSimple point, double most) const {
  double room = most;
  tree_.Visit(MakeRect(point, point), most, [&](int i) {
    const NearestOnChord nearest = NearestTo(point, edges_[i].start, edges_[i].end);
    room = std::min(room, std::sqrt(nearest.squaredDistance));
  });
  return room;
}

}  // namespace effects
