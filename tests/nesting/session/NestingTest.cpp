/*
 * Checks how drawn shapes are taken into a Nesting and how much of a sheet they then count as
 * using. LoadNesting is given small hand-made paths, and the cases read the cleaned outlines in
 * RunShapes. For the used share no search is run: a sheet is added and the shape marked as placed
 * by hand, after which UsedShare measures it.
 */
#include "nesting/session/Nesting.h"

#include <gtest/gtest.h>

#include "nesting/session/Result.h"

namespace nesting {

namespace {

// The curve runs out and back along almost the same line. Its x is 240t(1 - t), which peaks at 60
// for t = 0.5, so the tip is lost if the way back is taken for a repeat of the way out.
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
    // Paths are compared by position, so loading has to keep their order.
    for (const TZelkOnePath& path : nesting.RunShapes.Shape[0].Curve.Path)
      closed.push_back(path.Closed());
    EXPECT_EQ(closed, one.closed);
  }
}

// The sheet measures 100 by 100, so the inner square of 20 by 20 is worth 0.04 and the innermost
// of 10 by 10 gives back 0.01.
TEST(UsedShare, TakesNoLineInAnotherColourForAHole) {
  const auto line = [](int color, const TRectDbl& box) {
    TZelkOnePath path = TZelkOnePath::CreatePathRectangle(box);
    path.Color.Outline = color;
    return path;
  };
  constexpr int kNone = -1, kBlack = 0, kRed = 255;
  const TZelkOnePath plate = line(kBlack, {0, 100, 100, 0}), fold = line(kRed, {10, 90, 90, 10});
  const TRectDbl inner{20, 40, 40, 20}, innermost{25, 35, 35, 25};
  const TZelkOnePath notched = PathThrough(
      TNodeSimpleArr{{0, 20}, {0, 100}, {100, 100}, {100, 0}, {20, 0}, {20, 20}, {0, 20}});
  TZelkOnePath engraved =
      PathThrough(TNodeSimpleArr{{50, 0}, {0, 50}, {50, 100}, {100, 50}, {50, 0}});
  engraved.Color.Outline = kRed;
  const struct {
    std::vector<TZelkOnePath> paths;
    double share;
  } cases[] = {
      {{plate, line(kBlack, inner)}, 0.96},
      {{plate, line(kNone, inner)}, 0.96},
      {{plate, fold, line(kNone, inner)}, 1},
      {{plate, fold, line(kRed, inner)}, 1},
      {{line(kBlack, inner), fold, plate}, 0.96},
      {{plate, line(kBlack, inner), line(kRed, innermost)}, 0.97},  // a part in the hole
      {{notched, fold}, 0.96},
      {{plate, engraved, line(kBlack, inner)}, 0.96},  // a hole on the line
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    TZelkOneShape shape;
    shape.Curve.Path = one.paths;
    TZelkShapes shapes;
    shapes.AddShape(std::move(shape));
    Nesting nesting = LoadNesting(std::move(shapes));
    nesting.layout.Sheets.emplace_back().BoundBox = {0, 100, 100, 0};
    nesting.layout.Place[0].placed = true;
    EXPECT_NEAR(UsedShare(nesting, 0), one.share, 1e-9);
  }
}

}  // namespace

}  // namespace nesting
