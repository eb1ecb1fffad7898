/*
 * Checks how neon tubes are cut, laid and edited, first by calling the division and support
 * functions on plain curves, then by driving the tool through scripted steps. The direct tests
 * compare tube lengths with worked figures, and one walks along letter outlines to see that tubes,
 * gaps and tail account for the whole path. The scripted tests draw shapes on a Sign, perform
 * steps and read back shapes by name, messages and undo steps. Settings stay in force while the
 * tool is open, so a later step builds on the earlier ones, and each table row starts with a new
 * Sign.
 */
#include <gtest/gtest.h>

#include "curves/CurveMeasure.h"
#include "lighting/Sign.h"
#include "lighting/neon/Division.h"

namespace lighting {

namespace {

// std::to_string writes six decimals, just enough to carry a length such as 1649.999999 into the
// path text.
CurveData Line(double length) { return CurveOf("M 0 0 L " + std::to_string(length) + " 0"); }

// The length is the whole perimeter. The path starts at the origin and runs along X first, so with
// a length of 400 the distance 100 is the corner (100, 0) and 380 is (0, 20).
CurveData Square(double length) {
  const std::string side = std::to_string(length / 4);
  return CurveOf("M 0 0 L " + side + " 0 L " + side + " " + side + " L 0 " + side + " Z");
}

void ExpectLengths(const CurveData& tubes, const std::vector<double>& lengths) {
  // The ASSERT leaves this helper when the counts differ, which keeps the loop below from indexing
  // past the shorter list.
  ASSERT_EQ(tubes.paths.size(), lengths.size()) << TextOf(tubes);
  for (std::size_t i = 0; i < lengths.size(); ++i)
    EXPECT_NEAR(LengthOf(tubes.paths[i]), lengths[i], 1e-6) << TextOf(tubes);
}

TEST(NeonDivision, CutsTubesOfTheGreatestLength) {
  // The figures follow from a greatest length of 1500 and a gap of 50: 1500 + 50 + 1450 = 3000.
  ExpectLengths(DivideNeonTube(Line(3000), {}), {1500, 1450});
  // Tube and gap use up 1550, and the remaining 50 is too short to become a tube.
  ExpectLengths(DivideNeonTube(Line(1600), {}), {1500});
  // The rest is a millionth under 100 and still becomes a tube, so the least length is compared
  // with a little tolerance.
  ExpectLengths(DivideNeonTube(Line(1649.999999), {}), {1500, 99.999999});
  // A closed path also needs a gap between its last tube and its first: 1500 + 50 + 1400 + 50 =
  // 3000.
  ExpectLengths(DivideNeonTube(Square(3000), {}), {1500, 1400});
  ExpectLengths(DivideNeonTube(Square(1000), {}), {950});
  // A second tube of 1500 with its gap would leave 49, too little for a third. The second tube
  // takes that rest as well and may exceed the greatest length: 1500 + 50 + 1549 + 50 = 3149.
  ExpectLengths(DivideNeonTube(Square(3149), {}), {1500, 1549});
  // The last tube would run backwards.
  ExpectLengths(DivideNeonTube(Square(1720), {.TubeSepLen = 200, .TubeMinLen = 10}), {1500});
  // A closed path this short comes back unchanged and still closed, without the gap that would
  // leave 190.
  EXPECT_EQ(TextOf(DivideNeonTube(Square(240), {})), TextOf(Square(240)));
}

TEST(NeonDivision, CutsAtAPoint) {
  // The gap begins at the cut and runs forward, so the first tube keeps its full 300 and the
  // second gets 1000 - 300 - 50 = 650.
  ExpectLengths(DivideNeonTube(Line(1000), 0, 300, {}), {300, 650});
  // Behind this cut only 1000 - 851 - 50 = 99 would remain, less than a tube needs, so the line
  // stays whole.
  ExpectLengths(DivideNeonTube(Line(1000), 0, 851, {}), {1000});
  // A cut at the very start makes no empty first tube; it only takes the gap off the line.
  ExpectLengths(DivideNeonTube(Line(1000), 0, 0, {}), {950});
  // Cutting a closed path opens it into one tube. The gap runs from 380 over the starting corner
  // to 430, which is (30, 0), so the tube begins there and ends at the cut, (0, 20).
  EXPECT_EQ(TextOf(DivideNeonTube(Square(400), 0, 380, {})),
            TextOf(CurveOf("M 30 0 L 100 0 L 100 100 L 0 100 L 0 20")));
  // Here the cut falls on a corner: the gap covers the first half of the next side, and the tube
  // ends exactly on (100, 0).
  EXPECT_EQ(TextOf(DivideNeonTube(Square(400), 0, 100, {})),
            TextOf(CurveOf("M 100 50 L 100 100 L 0 100 L 0 0 L 100 0")));
}

// Walks each outline with a running distance: every tube must start where the last gap ended and
// end one tube length further on. Each outline is tried both closed and open, because only a
// closed one needs a gap after its last tube.
TEST(NeonDivision, TubesGapsAndTailAddUpToTheLine) {
  Sign sign;
  const TNeonParameters neon{.TubeSepLen = 20, .TubeMaxLen = 333, .TubeMinLen = 60};
  for (CurvePath path : sign.Word("S8g").paths) {
    for (const bool closed : {true, false}) {
      path.closed = closed;
      double walked = 0;
      for (const CurvePath& tube : DivideNeonTube(CurveData{{path}}, neon).paths) {
        EXPECT_LT(Distance(tube.nodes.front().position, PlaceAt(path, walked).point), 0.01);
        walked += LengthOf(tube);
        // Summed tube lengths can pass the end of the path by a rounding error, so the place asked
        // for is held within it.
        const TNodeSimple end = PlaceAt(path, std::min(walked, LengthOf(path))).point;
        EXPECT_LT(Distance(tube.nodes.back().position, end), 0.01);
        walked += neon.TubeSepLen;
      }
      // The walk has added a gap after the last tube too. On a closed path that gap is real and
      // the tail is about 0. On an open one the tail may fall to -20 when a tube ends at the
      // path's end, and stays under 60 because a longer rest would have held another tube.
      const double tail = LengthOf(path) - walked;
      EXPECT_LT(tail, closed ? 0.01 : neon.TubeMinLen);
      EXPECT_GT(tail, (closed ? 0 : -neon.TubeSepLen) - 0.01);
    }
  }
}

// As many whole distances as fit are laid out and the remainder is halved between the ends: 1250
// holds two of 500, which leaves 250, so the supports stand at 125, 625 and 1125. A line shorter
// than the distance gets one support in its middle, and a distance of 0 gives none.
TEST(NeonSupports, OverhangEquallyAtBothEnds) {
  const struct {
    double length, distance;
    std::vector<double> places;
  } cases[] = {{400, 500, {200}}, {500, 500, {0, 500}}, {1250, 500, {125, 625, 1125}}, {9, 0, {}}};
  for (const auto& [length, distance, places] : cases) {
    const TNodeSimpleArr supports = SupportsAlong(Line(length).paths[0], distance);
    ASSERT_EQ(supports.size(), places.size()) << length;
    for (std::size_t i = 0; i < places.size(); ++i) EXPECT_NEAR(supports[i].X, places[i], 1e-9);
  }
}

// The tube count is taken across the stroke, where a ring counts twice and the centre line once.
// Five tubes with clearance 10 and distance 29.6 in a bar 200 high give a ring of 200 - 20 = 180,
// one of 180 - 59.2 = 120.8 and the centre line. Rings that do not fit are left out: with
// clearance 150 only the centre line remains, and six tubes at distance 150 leave just the outer
// ring.
TEST(Neon, MakesRingsAndACentreLine) {
  const struct {
    std::string settings;
    std::vector<double> heights;  // the innermost tube first
  } cases[] = {
      {"", {0}},
      {"--set nnTubeCount=2", {200}},
      {"--set nnTubeCount=5 --set nnClearence=10 --set nnTubeDistance=29.6", {0, 120.8, 180}},
      {"--set nnTubeCount=6 --set nnTubeDistance=150", {200}},
      {"--set nnTubeCount=5 --set nnClearence=150", {0}},
      {"--set nnClearence=10 --set NeonMethodCB=#2", {200}},
      {"--set NeonMethodCB=#3 --set nnClearence=10 --set nnTubeAngle=90", {180}},
      {"--set NeonMethodCB=#3 --set nnClearence=10 --set nnTubeAngle=0 --set nnTubeDistance=50",
       {100}},
  };
  for (const auto& [settings, heights] : cases) {
    Sign sign;
    sign.Draw("bar", "M 0 0 L 1000 0 L 1000 200 L 0 200 Z");
    sign.Perform("--select bar --tool 12 " + settings + " --press Apply");
    // Named lists shapes front to back, so the expected heights, innermost first, also require the
    // inner tubes to stand in front.
    const std::vector<CurveData> tubes = sign.Named("zelk12");
    ASSERT_EQ(tubes.size(), heights.size()) << settings;
    for (std::size_t i = 0; i < tubes.size(); ++i) {
      // A centre line may waver by a few millimetres, so a height of 0 is checked within 8, while
      // rings must be exact.
      EXPECT_NEAR(BoxOf(tubes[i]).Height(), heights[i], heights[i] == 0 ? 8 : 1e-6) << settings;
      EXPECT_NEAR(BoxOf(tubes[i]).Centre().Y, 100, 8) << settings;
    }
    EXPECT_EQ(sign.Named("bar").size(), 1);
  }
}

// Both letters get one tube each from the first apply. After the second, a total of 2 means that
// the old tubes were replaced or left alone, 4 that new ones were added beside them, and 3 that
// only the third shape gained one. Tubes touched by hand between the two applies must survive, as
// must those of a letter that is no longer selected.
TEST(Neon, ReplacesTheTubesOfTheLastApplyForAPerson) {
  const std::string rounded = "--set nnRoundCorner=1", thicker = "--set nnTubeD=#4";
  const auto none = [] {};
  const auto moved = [] { ActiveDocument().SelectableShapes().Shape(1).Move(0, 1); };
  const struct {
    std::string first, then;
    std::size_t tubes;
    std::function<void()> byHand;
  } cases[] = {
      // The tubes are selected.
      {rounded, thicker, 2, none},
      {rounded, "--set nnClearence=45", 2, none},
      {rounded, "--set nnClearence=150", 2, none},
      {rounded, "--set NeonMethodCB=#2", 4, none},
      {rounded, "--select low,high " + thicker, 4, moved},
      {"--set nnCreateBack=1 --set nnAutoSeparate=1", thicker, 2, none},
      // The letters are.
      {"", thicker, 2, none},
      {"", "--set nnClearence=45", 4, none},
      {"", "--select low " + thicker, 2, none},
      {"", "--select other", 3, none},
      {"--set nnTubeCount=1", "--set nnTubeCount=2", 4, none},
  };
  for (const auto& [first, then, tubes, byHand] : cases) {
    SCOPED_TRACE(first + " | " + then);
    Sign sign;
    sign.Draw("other", "M 0 600 L 1000 600 L 1000 800 L 0 800 Z");
    sign.Draw("low", "M 0 0 L 1000 0 L 1000 200 L 0 200 Z");
    sign.Draw("high", "M 0 300 L 1000 300 L 1000 500 L 0 500 Z");
    sign.Perform("--select low,high --tool 12 --set nnTubeCount=2 --set nnClearence=15 " + first);
    sign.Click("ButtonAssignShape");
    EXPECT_EQ(sign.Named("zelk12").size(), 2);
    EXPECT_EQ(sign.Selected(), 2);
    sign.Do(byHand);
    // Taken after the change by hand, so that the single undo below has to restore this state and
    // not the one before it.
    const Lines before = sign.Shapes();
    const std::size_t steps = sign.Steps().size();
    sign.Perform(then);
    sign.Click("ButtonAssignShape");
    EXPECT_EQ(sign.Named("zelk12").size(), tubes);
    // A second apply that finds no room for a tube records no step, and an undo would then take
    // back the first apply instead.
    if (sign.Steps().size() == steps) continue;
    // Removing the old tubes and adding the new ones must form one step, so one undo brings back
    // the former number of shapes.
    sign.Perform("--undo 1");
    EXPECT_EQ(sign.Shapes().size(), before.size());
  }
}

// Counts paths rather than shapes, since one tube shape can hold many lines. In the first row a
// distance of 12 gives 17 lines, the contour adds one, and a distance of 20 replaces just the 17
// by 9, which makes 10. In the last row clearance 30 needs 60 and the slim bar has 50, so only the
// big bar gets a ring; the middle lines then add two, which makes 3.
TEST(Neon, ReplacesOnlyTubesOfTheSameLetter) {
  const std::string bar = "M 0 0 L 1000 0 L 1000 200 L 0 200 Z ";
  const std::string hole = "M 50 50 L 950 50 L 950 150 L 50 150 Z ";
  const std::string underline = "M 0 -50 L 1000 -50 L 1000 -38 L 0 -38 Z ";
  const std::string slim = "M 0 300 L 1000 300 L 1000 350 L 0 350 Z";
  const std::string counter = "M 800 20 L 980 20 L 980 180 L 800 180 Z ";  // in thin strokes
  const std::string middle = "--set nnTubeCount=1", contour = "--set NeonMethodCB=#2";
  const std::string ring = "--set nnTubeCount=2 --set nnClearence=2";
  const std::string fill = "--set NeonMethodCB=#3 --set nnTubeDistance=";
  const struct {
    std::string letter, other;
    std::vector<std::string> applies;
    std::vector<std::size_t> lines;  // of all tubes
  } cases[] = {
      {bar, "", {fill + "12", contour, fill + "20"}, {17, 18, 10}},
      {bar + hole, hole, {contour, "--select other"}, {2, 3}},
      {bar + underline, "", {middle, ring, middle}, {2, 3, 3}},
      {bar + underline, "", {ring, "--set nnClearence=8"}, {2, 2}},
      {bar + counter, "", {ring + " --set nnClearence=8", middle}, {2, 1}},
      {bar, hole, {ring, "--select all"}, {1, 2}},
      {bar, slim, {"--select all --set nnTubeCount=2 --set nnClearence=30", middle}, {1, 3}},
  };
  for (const auto& [letter, other, applies, lines] : cases) {
    Sign sign;
    sign.Draw("letter", letter);
    if (!other.empty()) sign.Draw("other", other);
    sign.Perform("--select letter --tool 12");
    for (std::size_t i = 0; i < applies.size(); ++i) {
      // Only the first apply spells out all its settings; a later one such as a new clearance
      // keeps the method and tube count already set.
      sign.Perform(applies[i]);
      sign.Click("ButtonAssignShape");
      std::size_t count = 0;
      for (const CurveData& tube : sign.Named("zelk12")) count += tube.paths.size();
      EXPECT_EQ(count, lines[i]) << letter << applies[i];
    }
  }
}

// Both ways of failing, a ring with clearance 50 in a bar 20 high and then another method with
// that same clearance, must report an error and record no step.
TEST(Neon, LeavesNothingWhenNoTubeFits) {
  Sign sign;
  sign.Draw("bar", "M 0 0 L 1000 0 L 1000 20 L 0 20 Z");
  const Lines steps = sign.Steps();
  sign.Perform("--select bar --tool 12 --set nnTubeCount=2 --set nnClearence=50 --press Apply");
  EXPECT_TRUE(sign.Messages().at(0).starts_with("error: No tube fits."));
  sign.Perform("--set NeonMethodCB=#3 --press Apply");
  EXPECT_TRUE(sign.Messages().at(0).starts_with("error: Bad parameters."));
  EXPECT_EQ(sign.Steps(), steps);
}

TEST(Neon, EditsTubesByClicks) {
  Sign sign;
  sign.Draw("line", "M 0 0 L 1000 0");
  sign.Draw("other", "M 0 500 L 1000 500");
  sign.Perform("--select line --tool 12 --set NeonMethodCB=#2 --set nnTubeD=#3 --press Apply");
  // The click is 2 off the line and still cuts it at 300.
  sign.Perform("--set PageControl1=Tools --click 300,2 --press Button2");
  ExpectLengths(sign.Named("zelk12").at(0), {300, 650});
  sign.Perform("--press Button11");
  EXPECT_EQ(sign.Messages(), Lines{"information: Tubes: 2\rLength: 0.95 m"});

  // New shapes come to the front, so the first unnamed one is the latest. Corners are compared as
  // points, within 0.02.
  const auto expectNewest = [&](const TRectDbl& box) {
    const TRectDbl found = BoxOf(sign.Named("").at(0));
    EXPECT_LT(Distance({found.Left, found.Top}, {box.Left, box.Top}), 0.02);
    EXPECT_LT(Distance({found.Right, found.Bottom}, {box.Right, box.Bottom}), 0.02);
  };
  sign.Perform("--press Button8");
  // Both ends of both tubes get a bar.
  EXPECT_EQ(sign.Named("").size(), 4);
  expectNewest({920, 10, 1000, -10});
  sign.Perform("--click 100,3 --press Button3");
  expectNewest({80, 20, 120, -20});
  sign.Perform("--click 200,0 --press Button6");
  const double cut = std::sqrt(5.1 * 5.1 - 5 * 5);
  expectNewest({cut, 5, 300 - cut, -5});
  // Three undos take back the bars, the support and the outline but keep the cut. Joining the two
  // pieces then closes the gap: 300 + 50 + 650 = 1000.
  sign.Perform("--undo 3 --click 290,0 --click 360,0 --press Button7");
  ExpectLengths(sign.Named("zelk12").at(0), {1000});

  sign.Perform("--click 9,500 --press Button10");
  EXPECT_EQ(sign.Selected(), 2);
  sign.Perform("--press Button9 --click 500,5 --press Button6");
  EXPECT_EQ(sign.Messages(),
            (Lines{"error: You Cannot edit neon tubes after processing.", "error: Select tube."}));
  // The finished tube reaches 5 past each end of the line of 1000.
  EXPECT_NEAR(BoxOf(sign.Named("zelkDONE").at(0)).Width(), 1010, 0.01);
  EXPECT_EQ(sign.Named("other").size(), 1);

  sign.Do([] { ActiveDocument().InsertPage(ActiveDocument().ActivePage(), 200, 200); });
  sign.Page(2);
  sign.Draw("here", "M 0 0 L 9 9");
  const Lines before = sign.Shapes();
  sign.Perform("--click 100,500 --press Button2");
  EXPECT_EQ(sign.Shapes(), before) << "The line under the click lies on another page.";
}

TEST(Neon, AClickThatMeetsNothingLeavesNoStep) {
  Sign sign;
  sign.Draw("zelk12", "M 0 0 L 1000 0");
  sign.Perform("--tool 12 --set PageControl1=Tools --click 300,0 --press Button3 --undo 1");
  // The steps are noted after an undo, so one step is waiting to be redone. A miss that recorded
  // even an empty step would discard it, and the redo below would bring nothing back.
  const Lines steps = sign.Steps();
  for (const std::string command : {"Button2", "Button3", "Button6"})
    sign.Perform("--click 300,500 --press " + command);
  EXPECT_EQ(sign.Steps(), steps);
  sign.Perform("--redo 1");
  EXPECT_EQ(sign.Shapes().size(), 5) << "The support has come back.";
}

// With everything selected, a filled shape without a tube name counts as a letter and is left
// closed, while a tube's name or a missing fill marks a shape as a tube. A letter selected alone
// is worked on like a tube.
TEST(Neon, WorksOnTubesThatAreSelectedWithTheirLetters) {
  Sign sign;
  const std::string square = "M 0 0 L 400 0 L 400 400 L 0 400 Z";
  for (const char* name : {"letter", "zelk12", "zelk12-filled", "by hand"}) sign.Draw(name, square);
  sign.Do([] {
    for (const IVGShape& shape : ActiveDocument().SelectableShapes())
      if (shape.Name() == "letter" || shape.Name() == "zelk12-filled")
        shape.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  });
  sign.Perform("--tool 12 --set PageControl1=Tools --select all --press Button4");
  for (const char* name : {"zelk12", "zelk12-filled", "by hand"})
    EXPECT_FALSE(sign.Named(name).at(0).paths[0].closed) << name;
  EXPECT_TRUE(sign.Named("letter").at(0).paths[0].closed);
  sign.Perform("--select letter --press Button4");
  EXPECT_FALSE(sign.Named("letter").at(0).paths[0].closed) << "It was meant by itself.";

  sign.Perform("--select letter,zelk12 --do Group --select all --press Button11 --press Button9");
  EXPECT_TRUE(sign.Messages().at(0).starts_with("information: Tubes: 2\r"));
  sign.Perform("--press Button11");
  EXPECT_TRUE(sign.Messages().at(0).starts_with("information: Tubes: 0\r"));
}

TEST(Neon, ConnectsTubesWhoseEndsTouch) {
  Sign sign;
  sign.Draw("across", "M 20 30 L 220 30");
  sign.Draw("up", "M 220 30 L 220 130");
  // Both clicks lie 24 from the shared corner. As there is no gap to bridge, the joined length is
  // just 200 + 100.
  sign.Perform("--tool 12 --set PageControl1=Tools --click 196,30 --click 220,54 --press Button7");
  ExpectLengths(sign.Named("across").at(0), {300});
}

// With its handles on its nodes the curve has no derivative at either end, so the direction of a
// bar cannot be read from there. The bars are 80 long and end with the tube, which puts their
// centres 40 from each end.
TEST(Neon, LaysDoublebacksAlongATubeWhoseHandlesLieOnItsEnds) {
  Sign sign;
  sign.Draw("line", "M 0 0 C 0 0 300 0 300 0");
  sign.Perform("--select line --tool 12 --set PageControl1=Tools --press Button8");
  const std::vector<CurveData> bars = sign.Named("");
  ASSERT_EQ(bars.size(), 2);
  EXPECT_LT(Distance(BoxOf(bars[0]).Centre(), {260, 0}), 1e-6);
  EXPECT_LT(Distance(BoxOf(bars[1]).Centre(), {40, 0}), 1e-6);
}

// Escape drops the 3 and later the 5; only the 4, confirmed with Close, is there when the tool
// opens again.
TEST(Neon, KeepsItsValuesOnlyWithTheCloseButton) {
  Sign sign;
  sign.Perform("--tool 12 --set nnTubeCount=3 --key Escape --tool 12 --set nnTubeCount=4");
  sign.Perform("--press Close --tool 12 --set nnTubeCount=5 --key Escape --tool 12");
  EXPECT_EQ(sign.Get("nnTubeCount"), "4");
}

}  // namespace

}  // namespace lighting
