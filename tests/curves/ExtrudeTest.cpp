/*
 * Compares an extruded shape with a definition by points. For a grid of points the test goes back
 * along the extrusion and asks whether that way meets the front, and PlaceOf on the solid must
 * agree. A depth of 0 picks the parallel form, a greater one the perspective form.
 */
#include "curves/Extrude.h"

#include <gtest/gtest.h>

#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"

namespace {

constexpr char kSquare[] = "M 0 0 L 0 100 L 100 100 L 100 0 Z";
constexpr char kRing[] =
    "M 100 50 C 100 22 78 0 50 0 C 22 0 0 22 0 50 C 0 78 22 100 50 100 C 78 100 100 78 100 50 Z "
    "M 90 50 C 90 28 72 10 50 10 C 28 10 10 28 10 50 C 10 72 28 90 50 90 C 72 90 90 72 90 50 Z";
constexpr char kWaves[] = "M 0 0 C 200 30 -100 70 100 100 L 110 100 C -90 70 210 30 10 0 Z";

TEST(ExtrudeTest, CoversWhatTheShapePassesOver) {
  struct Case {
    const char* front;
    TNodeSimple vector;
    double depth;  // 0 for a parallel extrusion
  };
  for (const auto& [text, vector, depth] : {Case{kSquare, {30, 0}, 0},
                                            {kSquare, {0, 0}, 0},
                                            {kSquare, {200, 100}, 0.5},
                                            {kRing, {25, -15}, 0},
                                            {kRing, {0, 200}, 0},
                                            {kRing, {50, 50}, 0.6},
                                            {kRing, {150, 150}, 0.99},
                                            {kWaves, {-12, 9}, 0},
                                            {kWaves, {60, 40}, 0.3}}) {
    SCOPED_TRACE(testing::Message() << text << " to " << vector.X << ' ' << vector.Y);
    const CurveData front = CurveOf(text);
    const CurveData solid =
        depth > 0 ? ExtrudedInPerspective(front, vector, depth) : ExtrudedInParallel(front, vector);
    for (double x = -20.3; x < 160; x += 7) {
      for (double y = -20.7; y < 160; y += 7) {
        // A point is passed over when the way back from it meets the front.
        const TNodeSimple point{x, y};
        // In perspective a front point p ends at p * (1 - depth) + vector * depth, and this solves
        // for p. With (200, 100) and 0.5, the point (100, 50) comes from (0, 0). In parallel it is
        // the point less the vector.
        const TNodeSimple origin = (point - vector * (depth > 0 ? depth : 1)) * (1 / (1 - depth));
        CurveData way;
        AppendLine(way, AddSubPath(way, point), origin);
        // Points of the front itself count as well: deep inside it, a short way back meets no
        // outline.
        bool passed = PlaceOf(front, point, 1e-6) != VGPlace::Outside;
        for (const CurvePath& path : front.paths) {
          passed = passed || (origin != point && !CrossingsOf(way.paths[0], path).empty());
        }
        const VGPlace place = PlaceOf(solid, point, 0.01);
        // So near an edge, rounding could tip the answer either way.
        if (place == VGPlace::OnEdge) continue;
        ASSERT_EQ(place == VGPlace::Inside, passed) << x << ' ' << y;
      }
    }
    EXPECT_LE(solid.paths.size(), front.paths.size());  // the bands leave no slits between them
  }
}

}  // namespace
