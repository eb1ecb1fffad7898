#include "nesting/session/Nesting.h"

#include <gtest/gtest.h>

namespace nesting {

namespace {

TEST(LoadNesting, KeepsTheTipOfACurveThatTurnsBack) {
  for (const double opening : {0.0, 0.004}) {
    TZelkOnePath hairpin;
    hairpin.AddSegment(TZelkOneSegment::MakeCurve({0, 0}, {80, 0}, {80, opening}, {0, opening}));
    TZelkShapes shapes;
    shapes.AddShapeFromPath(hairpin);
    EXPECT_NEAR(LoadNesting(shapes).RunShapes.BoundBox().Right, 60, 0.01);
  }
}

}  // namespace

}  // namespace nesting
