/*
 * Checks how a drawn curve becomes a CustomShape and how that shape unfolds into a flat pattern
 * with flanges, corner joints and holes. Drawn() turns curve text into a shape, or into nothing if
 * the curve is refused. Unfolded() builds the pattern, which is then measured with the helpers of
 * Measuring.h. A closed curve becomes a face with flanges around it, an open one the profile of a
 * bent strip. Joints have to be set on the shape before it is unfolded, as they are read during
 * building.
 */
#include "cassette/Measuring.h"
#include "curves/CurveText.h"
#include "curves/ModelData.h"

namespace cassette::current {
namespace {

std::optional<CustomShape> Drawn(const std::string& text) {
  TZelkOneShape shape;
  shape.Curve = ModelOf(CurveOf(text));
  TZelkShapes selection;
  selection.AddShape(shape);
  return CustomShape::From(selection);
}

// The shape is taken by reference because building can reset its joints. PW and PH give the size
// of a CustomShape that was not drawn. For a drawn profile PH is the length of the strip, and a
// drawn closed face keeps its own size.
Pattern Unfolded(CustomShape& shape, double first = 50, double second = 50, double third = 0) {
  return BuildCassette(ReadCassetteParameters({.MethodIndex = Method::kCustomShape,
                                               .PW = 300,
                                               .PH = 400,
                                               .PV = first,
                                               .ZV = second,
                                               .CustomThirdPass = third}),
                       shape);
}

// The outline above the top edge of the rectangle.
TNodeSimpleArr TopFlange(const Pattern& pattern) {
  TNodeSimpleArr points = PointsOf(OutlineOf(pattern));
  const auto corner = [&](TNodeSimple at) {
    return std::ranges::find_if(points, [&](TNodeSimple p) { return Distance(p, at) < kExact; });
  };
  // Takes the points strictly between the two corners. Both must be nodes of the outline, and the
  // left one has to come first.
  return {corner({0, 400}) + 1, corner({300, 400})};
}

const char* const kEll = "M 0 0 L 600 0 L 600 300 L 300 300 L 300 600 L 0 600 Z";

TEST(CustomShape, TakesOnlyStraightLinesThatDontFoldBack) {
  // A very sharp angle counts as folding back. The notch that opens 5.2 over a depth of 100 has an
  // angle of about 3 degrees and is refused, the one that opens 10.6 has about 6 degrees and is
  // taken. The direction of the turn counts too: ending at 0.5 is refused, ending at -0.5 is not.
  const std::pair<const char*, bool> cases[] = {
      {kEll, true},
      {"M 0 0 L 100 0 L 100 50", true},
      {"M 0 0 L 100 0 C 120 20 120 40 100 50", false},
      {"M 0 0 L 100 0 L 0 100 Z M 200 0 L 300 0", false},
      {"M 0 0 L 10 0 L 0 0.5", false},
      {"M 0 0 L 10 0 L 0 -0.5", true},
      {"M 0 0 L 10 0 L 5 0", false},
      {"M 0 0 L 200 0 L 200 200 L 102.6 200 L 100 100 L 97.4 200 L 0 200 Z", false},
      {"M 0 0 L 200 0 L 200 200 L 105.3 200 L 100 100 L 94.7 200 L 0 200 Z", true},
      {"", false}};
  for (const auto& [text, taken] : cases) EXPECT_EQ(Drawn(text).has_value(), taken) << text;
  EXPECT_FALSE(CustomShape::From({}));
}

TEST(CustomShape, ADoubleNodeIsNoEdge) {
  // The repeated (0, 400) and the closing (0, 0) would each give an edge of length zero, so six
  // nodes make four edges.
  const TNodeSimple nodes[] = {{0, 0}, {0, 400}, {0, 400}, {300, 400}, {300, 0}, {0, 0}};
  TZelkShapes selection;
  selection.Shape.emplace_back().Curve.AddPolyLineFromNodesArray(nodes);
  EXPECT_EQ(CustomShape::From(selection)->EdgeCount(), 4);
}

TEST(CustomShape, EachJointShapesBothFlangesOfItsCorner) {
  CustomShape rectangle;
  // A corner joint insets the second pass by its width times the square root of 2: 50 gives 70.71
  // and 20 gives 28.28. The third pass then rises straight from there.
  ExpectPoints(TopFlange(Unfolded(rectangle)), {{0, 450}, {70.71, 500}, {229.29, 500}, {300, 450}});
  ExpectPoints(TopFlange(Unfolded(rectangle, 50, 20, 15)),
               {{0, 450}, {28.28, 470}, {28.28, 485}, {271.72, 485}, {271.72, 470}, {300, 450}});
  // The end of edge 0 and the start of edge 2 are the two ends of edge 1, the top. At the right
  // corner it now carries a tab of 50, from 300 to 350, folded along x = 300.
  rectangle.EndJoint(0) = Joint::kNextSide;
  rectangle.StartJoint(2) = Joint::kNextSide;
  const Pattern pattern = Unfolded(rectangle, 50, 20);
  ExpectPoints(TopFlange(pattern),
               {{50, 450}, {50, 470}, {280, 470}, {300, 450}, {320, 470}, {350, 470}, {350, 450}});
  EXPECT_TRUE(Passes(PathsOf(pattern, kFoldColor), {300, 425}));
  EXPECT_TRUE(Passes(PathsOf(pattern, kFoldColor), {340, 450}));
}

TEST(CustomShape, NoJointMakesTheOutlineCrossItself) {
  for (const char* text : {kEll, "M 0 0 L 900 0 L 700 500 L 150 400 Z"}) {
    for (const Joint joint : {Joint::kCorner, Joint::kNextSide, Joint::kPrevSide}) {
      for (const double second : {0, 20, 50, 70}) {
        // Drawn anew for each combination, since unfolding may have changed the joints of the last
        // one.
        CustomShape shape = *Drawn(text);
        for (int edge = 0; edge < shape.EdgeCount(); ++edge) shape.StartJoint(edge) = joint;
        const TZelkOnePath outline = OutlineOf(Unfolded(shape, 50, second));
        EXPECT_TRUE(outline.Closed());
        EXPECT_FALSE(CrossesItself(outline)) << text << int(joint) << " " << second;
      }
    }
  }
}

TEST(CustomShape, AConcaveCornerIsSplitOnItsBisectorAndLosesItsJoint) {
  CustomShape shape = *Drawn(kEll);
  const int edge = shape.NearestEdge({450, 310});
  // Edges run clockwise whichever way the curve was drawn: the text goes from (600, 300) to (300,
  // 300), yet this edge starts at (300, 300).
  ASSERT_EQ(shape.EndsOf(edge).first, (TNodeSimple{300, 300}));
  shape.StartJoint(edge) = Joint::kNextSide;
  // Flanges of 50 + 50 meet on the bisector of the corner, which ends at (400, 400), so the cut
  // passes (390, 390).
  EXPECT_TRUE(Passes({OutlineOf(Unfolded(shape))}, {390, 390}));
  EXPECT_EQ(shape.StartJoint(edge), Joint::kCorner);
}

TEST(CustomShape, FlangesOfAHolePointIntoIt) {
  CustomShape frame =
      *Drawn("M 0 0 L 900 0 L 900 900 L 0 900 Z M 200 200 L 700 200 L 700 700 L 200 700 Z");
  const Pattern pattern = Unfolded(frame, 40, 20);
  ASSERT_EQ(pattern.CassetteShapes.ShapeCount(), 5);
  const std::vector<TZelkOnePath> cuts = PathsOf(pattern, kCutColor);
  // The flanges are 40 + 20 = 60 wide. Outside they reach down to -60, in the hole from its edge
  // at 200 up to 260.
  EXPECT_TRUE(Passes(cuts, {450, -60}));
  EXPECT_TRUE(Passes(cuts, {450, 260}));
}

TEST(CustomShape, TellsWhenFlangesCrossInANarrowOpening) {
  CustomShape frame =
      *Drawn("M 0 0 L 1000 0 L 1000 800 L 0 800 Z M 300 250 L 700 250 L 700 330 L 300 330 Z");
  // The opening is 80 high. Two flanges of 100 overlap in it, while two of 40 just touch and are
  // accepted.
  EXPECT_EQ(Unfolded(frame, 50, 50).Refusals.size(), 1u);
  EXPECT_EQ(Unfolded(frame, 30, 10).Refusals.size(), 0u);
}

TEST(CustomShape, ANodeInAStraightEdgeChangesNothing) {
  CustomShape plain = *Drawn("M 0 0 L 300 0 L 300 200 L 0 200 Z");
  // The second text also starts in the middle of an edge and strays by 0.00001, so the first node
  // has to be dropped like the others.
  for (const char* text :
       {"M 0 0 L 150 0 L 300 0 L 300 100 L 300 200 L 150 200 L 0 200 L 0 100 Z",
        "M 0 100 L 0 50 L 0 0 L 150 0.00001 L 300 0 L 300 200 L 0 200 L 0.00001 199 Z"}) {
    CustomShape more = *Drawn(text);
    EXPECT_EQ(more.EdgeCount(), 4) << text;
    EXPECT_NEAR(OutlineOf(Unfolded(more)).Length(), OutlineOf(Unfolded(plain)).Length(), 1e-3);
  }
  // A node that is 0.3 off the line is a real corner and stays.
  EXPECT_EQ(Drawn("M 0 0 L 900 0 L 900 200 L 450 200.3 L 0 200 Z")->EdgeCount(), 5);
}

TEST(CustomShape, AProfileIsUnfoldedIntoAStrip) {
  CustomShape profile = *Drawn("M 0 0 L 100 0 L 100 50");
  const Pattern pattern = Unfolded(profile, 20, 10);
  ExpectStrips(pattern, {-10, 200}, {500, 200}, {100, 50});
  // Across the second face the strip has the flanges of 10 + 20 at both ends and the length PH =
  // 400 between them.
  ExpectStrips(pattern, {130, -100}, {130, 500}, {10, 20, 400, 20, 10});
  // At -25 the line runs through the second pass. The flanges of the two faces are 80 and 30 wide,
  // and the 40 between them is the notch around the bend at x = 100, 20 to each side.
  ExpectStrips(pattern, {-10, -25}, {500, -25}, {80, 40, 30});
  EXPECT_TRUE(OutlineOf(pattern).Closed());

  CustomShape more = *Drawn("M 0 0 L 40 0 L 100 0.01 L 100 50");  // A straight node is no bend.
  // The last face is measured from the slightly raised node, 50 - 0.01 = 49.99.
  ExpectStrips(Unfolded(more, 20, 10), {-10, 200}, {500, 200}, {100, 49.99});
}

}  // namespace
}  // namespace cassette::current
