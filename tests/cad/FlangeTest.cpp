#include "cad/Flange.h"

#include "cad/CadTest.h"
#include "curves/ModelData.h"

namespace cad {

namespace {

TEST(Flange, StripsStandOnTheOuterSide) {
  const std::string plate = "M 0 0 L 0 30 L 100 30 L 100 0 Z";
  const struct {
    std::string outline;
    FlangeSettings settings;
    std::string part;
  } cases[] = {
      {plate, {.rollover = false}, "M 0 0 L -20 0 L -20 30 L 0 30 L 0 50 L 100 50 L 100 30"},
      {plate, {}, "M 0 0 L -15 15 L 0 30 L 20 50 L 80 50 L 100 30"},
      {plate, {.gap = 2, .rollover = false}, "M -2 -2 L -22 -2 L -22 32 L -2 32"},
      {plate, {.increaseAngle = 5}, "L 0 30 L 21.826 50 L 78.174 50 L 100 30"},
      {kLetterL, {.rollover = false}, "L 60 100 L 60 60 L 40 40 L 60 60 L 100 60"},
      {"M 0 9 L 0 30 L 60 30.00001 L 100 30 L 100 0 L 0 0 Z",
       {},
       "M 0 30 L 20 50 L 80 50 L 100 30"},
      {"M 0 0 L 50 0 Z", {}, "M 0 0 L 0 20 L 50 20 L 50 0 L 50 -20 L 0 -20 Z"},
  };
  for (const auto& [outline, settings, part] : cases) {
    TZelkShapes shapes;
    shapes.Shape.emplace_back().Curve = ModelOf(CurveOf(outline));
    shapes.FixDirections(false);
    const std::string strips = Rough(DataOf(BuildFlangeStrips(shapes, settings).Shape[0].Curve));
    EXPECT_NE(strips.find(part), std::string::npos) << strips;
  }
}

TEST(Flange, CurvesBecomeTheFewestChordsWithinTheTolerance) {
  TZelkShapes disc;
  disc.AddShapeCircle({0, 0}, 100);
  disc.FixDirections(false);
  // Six chords a quarter leave the circle by 0.86 mm, and five would by 1.23 mm.
  EXPECT_EQ(BuildFlangeStrips(disc, {.depth = 5}).Shape[0].Curve.Path[0].SegmentCount(), 4 * 6 * 3);
}

}  // namespace

}  // namespace cad
