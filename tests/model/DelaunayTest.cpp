/*
 * Checks the triangulation from the bare mesh to cutting triangles along given edges. Points are
 * scaled to whole numbers for the mesh and scaled back when its triangles are read. Shared sides
 * must be marked before the hull can be completed, and the hull completed before triangles are
 * split, or parts of the area would be missing.
 */
#include "model/Delaunay.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

namespace {

TDelaunay MeshOf(const TNodeSimpleArr& points, double scale = 1) {
  TDelaunay mesh;
  for (const TNodeSimple point : points) {
    // The cast cuts off fractions, so the scale has to be large enough to keep those that matter:
    // 0.25 at scale 1000 becomes 250.
    mesh.AddPoint(static_cast<int>(point.X * scale), static_cast<int>(point.Y * scale));
  }
  mesh.Mesh();
  return mesh;
}

double AreaOf(const TAllTriangles& triangles) {
  double area = 0;
  for (const TOneTriangle& triangle : triangles) area += TriangleArea(triangle);
  return area;
}

TEST(Delaunay, SmallCases) {
  // Points on one line or in one place give no triangle, and a repeated point adds none but stays
  // in the vertex list. The last case nearly fills the range of int, so differences of up to 4e9
  // no longer fit in one.
  const std::vector<std::pair<TNodeSimpleArr, int>> cases{
      {{{0, 0}, {5, 5}}, 0},
      {{{5, 0}, {0, 0}, {0, 5}}, 1},
      {{{0, 0}, {100, 0}, {50, 2}}, 1},
      {{{0, 0}, {5, 0}, {5, 0}, {0, 5}}, 1},
      {{{0, 0}, {9, 0}, {9, 9}, {0, 9}}, 2},
      {{{0, 0}, {3, 0}, {7, 0}, {9, 0}}, 0},
      {{{0, 0}, {3, 3}, {7, 7}}, 0},
      {{{4, 4}, {4, 4}, {4, 4}}, 0},
      {{{-2e9, -2e9}, {2e9, -2e9}, {2e9, 2e9}, {-2e9, 2e9}, {0, 1}}, 4}};
  for (const auto& [points, triangles] : cases) {
    const TDelaunay mesh = MeshOf(points);
    EXPECT_EQ(mesh.HowMany(), triangles) << points[1].X << ' ' << points.back().Y;
    EXPECT_EQ(mesh.Vertex.size(), points.size());
    EXPECT_TRUE(std::ranges::is_sorted(mesh.Vertex, {}, &dVertex::X));
  }
}

// On a grid, every four neighbours lie on one circle.
TEST(Delaunay, CoversAGridOnceWithClockwiseTriangles) {
  TNodeSimpleArr grid;
  for (int i = 0; i < 400; ++i) grid.push_back({1000.0 + i % 20 * 7, 2000.0 + i / 20 * 7});
  const TAllTriangles triangles = TrianglesOf(MeshOf(grid, 10000), 10000);
  // The 19 by 19 cells give two triangles each, 722 in all.
  EXPECT_EQ(triangles.size(), 2u * 19 * 19);
  for (const TOneTriangle& triangle : triangles) {
    const auto& [a, b, c] = triangle.corner;
    // Half a cell of 7 by 7 has a cross product of 49, negative because the corners run clockwise.
    EXPECT_EQ(Cross(b - a, c - a), -49);
  }
}

TEST(Delaunay, CompletesTheHullOverAFlatNotch) {
  // The mesh leaves out the sliver under the notch, 1000 wide and 0.25 high. Its 125 added to
  // 49875 gives the 50000 of the full hull.
  TAllTriangles triangles =
      TrianglesOf(MeshOf({{0, 0}, {500, 0.25}, {1000, 0}, {500, 100}}, 1000), 1000);
  ASSERT_EQ(triangles.size(), 2u);
  MarkSharedSides(triangles);
  EXPECT_TRUE(CompleteConvexHull(triangles));
  EXPECT_NEAR(AreaOf(triangles), 50000, 1e-6);

  // With foreign vertex numbers the two triangles no longer share a side, so there is no single
  // outline to complete. The call must then report failure and add nothing.
  triangles[1].vertex = {7, 8, 9};
  triangles.resize(2);
  MarkSharedSides(triangles);
  EXPECT_FALSE(CompleteConvexHull(triangles));
  EXPECT_EQ(triangles.size(), 2u);
}

TEST(Delaunay, TrianglesCutAlongAJaggedStarCoverItExactly) {
  // The fixed seed gives the same star in every run.
  std::mt19937 random(1);
  constexpr int kPoints = 60;
  TNodeSimpleArr star;
  for (int i = 0; i < kPoints; ++i) {
    const double reach = 200 + random() % 3000, angle = 2 * std::numbers::pi * i / kPoints;
    star.push_back({std::round(reach * std::cos(angle)), std::round(reach * std::sin(angle))});
  }
  std::vector<TOneSegment> edges;
  double area = 0;
  for (int i = 0; i < kPoints; ++i) {
    edges.push_back({star[i], star[(i + 1) % kPoints]});
    // The corners run anticlockwise round the origin, so these signed triangles add up to a
    // positive area.
    area += Cross(edges[i].start, edges[i].end) / 2;
  }
  TAllTriangles triangles = TrianglesOf(MeshOf(star, 1000), 1000);
  MarkSharedSides(triangles);
  ASSERT_TRUE(CompleteConvexHull(triangles));
  const std::size_t unsplit = triangles.size();
  SplitTrianglesBySegments(triangles, edges);
  EXPECT_GT(triangles.size(), unsplit);
  // After the split no triangle crosses an edge, so its centre decides for all of it. A triangle
  // stays if its centre lies in the wedge between the origin and some edge and on the inner side
  // of that edge.
  std::erase_if(triangles, [&](const TOneTriangle& triangle) {
    const auto& [a, b, c] = triangle.corner;
    const TNodeSimple centre = (a + b + c) * (1.0 / 3);
    return std::ranges::none_of(edges, [&](const TOneSegment& edge) {
      return Cross(edge.start, centre) >= 0 && Cross(centre, edge.end) >= 0 &&
             Cross(edge.end - edge.start, centre - edge.start) > 0;
    });
  });
  EXPECT_NEAR(AreaOf(triangles), area, area * 1e-6);
}

}  // namespace
