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

TEST(LoadNesting, ClosesAGapOnlyWhereAFillCoversWhatLiesBehind) {
  const TNodeSimpleArr face{{0, 0}, {0, 100}, {200, 100}, {200, 0}};
  const TNodeSimpleArr inner{{50, 20}, {50, 80}, {150, 80}, {150, 20}};
  const TNodeSimpleArr dot{{90, 40}, {90, 50}, {100, 50}};
  TNodeSimpleArr frame = face, hole = inner;
  frame.push_back(face[0]);
  hole.push_back(inner[0]);
  const struct {
    int solid;
    std::vector<TNodeSimpleArr> paths;
    std::vector<bool> closed;
  } cases[] = {
      {1, {face}, {true}},
      {0, {face}, {false}},
      {1, {{{0, 0}, {70, 50}, {40, 0}}, {{0, 200}, {70, 200}}}, {true, false}},
      {1, {inner, frame}, {false, true}},  // an engraved line
      {1, {dot, inner, face}, {false, false, true}},
      {1, {dot, hole, frame}, {true, true, true}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    TZelkOneShape shape;
    for (const TNodeSimpleArr& nodes : one.paths) shape.AddPath(PathThrough(nodes));
    for (TZelkOnePath& path : shape.Curve.Path) path.Solid = one.solid;
    TZelkShapes shapes;
    shapes.AddShape(std::move(shape));
    std::vector<bool> closed;
    const Nesting nesting = LoadNesting(std::move(shapes));
    for (const TZelkOnePath& path : nesting.RunShapes.Shape[0].Curve.Path)
      closed.push_back(path.Closed());
    EXPECT_EQ(closed, one.closed);
  }
}

}  // namespace

}  // namespace nesting
