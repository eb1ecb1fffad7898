/*
 * The parts of a generated finger-joint box are checked in three ways: folded up in thought,
 * compared as path text, and drawn through the tool's window. FoldedBox maps a place in the
 * finished box back to the flat parts that could fill it and counts the hits, so a wrong joint
 * shows as a count of 0 or 2. Small gives a box whose paths are short enough to write out. The
 * window tests drive ToolRun, where OK stays hidden until Apply has been pressed, and then look at
 * steps, messages and shapes.
 */
#include "boxes/FingerJoint.h"

#include <gtest/gtest.h>

#include <random>

#include "curves/CurveText.h"
#include "desk/ToolRun.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"

namespace boxes {

namespace {

// The parts as cut, folded up into the box.
struct FoldedBox {
  // The order of the members matters: lines and closed are worked out from box, so box must stay
  // above them.
  FingerBox box;
  double width, height, depth;  // up to the rim of the front
  double offset;                // of the tool from the parts
  // The parts are in the last shape, because a box with a sliding lid has its grooves in a shape
  // before them.
  TZelkOneCurve lines = GenerateBox(box).Shape.back().Curve;

  bool closed = !box.withoutCover && !box.slidingLid;

  bool IsWall(double x, double y, double z) const {
    const double t = box.thickness;
    return x < t || x > width - t || y < t || y > height - t || z < t || (closed && z > depth - t);
  }

  // How many sheets fill a place.
  int SheetsAt(double x, double y, double z) const {
    // Neighbouring parts lie one thickness and one tool radius apart. With a thickness of 3 and a
    // tool of 1 the gap is 3.5, so for a height and depth of 100 the next part above the floor
    // begins at y = 103.5 and the one after it at 207.
    const double t = box.thickness, gap = t + box.toolDiameter / 2, floor = height + gap;
    const double lid = floor + depth + gap;
    int sheets = 0;
    if (z < t) sheets += IsSheet(x, y);
    if (closed && z > depth - t) sheets += IsSheet(x, lid + y);
    // The side walls lie folded out to the left and right of the floor with z running away from
    // it, so their x on the sheet comes from z.
    if (x < t) sheets += IsSheet(-gap - z, y);
    if (x > width - t) sheets += IsSheet(width + gap + z, y);
    if (y < t) sheets += IsSheet(x, floor + z);
    // Without a cover this wall takes the place where the cover would lie.
    if (y > height - t) sheets += IsSheet(x, lid + (closed ? floor : 0) + z);
    for (int i = 1; i <= box.dividers; ++i) {
      // Divider i is centred on its share of the height: one divider in a height of 100 and a
      // thickness of 3 fills y from 48.5 to 51.5. Its part lies below the floor, one depth and gap
      // further down for each i.
      if (std::abs(y - height * i / (box.dividers + 1)) < t / 2)
        sheets += IsSheet(x, z - i * (depth + gap));
    }
    return sheets;
  }

  // With compensation the lines run outside the part by offset, so a place that is inside but no
  // farther than offset from a line is cut away.
  bool IsSheet(double x, double y) const {
    return lines.IsPointInsideCurve({x, y}) && lines.DistanceToPoint({x, y}) > offset;
  }
};

TEST(FingerJoint, PartsFillTheWallsAndNeverMeet) {
  // The numbers beside a box are what it must measure when folded: an inner size of 100 gives 106
  // with two sheets of 3, and leaving out the cover takes one sheet from the depth.
  const FoldedBox boxes[] = {
      {{}, 100, 100, 100, 0},
      {{.width = 150, .height = 80, .depth = 47, .fingerWidth = 7, .thickness = 4}, 150, 80, 47, 0},
      {{.innerSize = true, .dividers = 3}, 106, 106, 106, 0},
      {{.dividers = 2, .withoutCover = true}, 100, 100, 97, 0},
      {{.dividers = 1, .slidingLid = true}, 100, 100, 94, 0},
      {{.dividers = 1, .compensatesKerf = true, .halfKerf = 0.1}, 100, 100, 100, 0.1},
      {{.dividers = 1, .compensatesTool = true, .toolDiameter = 3}, 100, 100, 100, 1.5},
  };
  // The fixed seed gives the same places on each run, so a failure can be repeated.
  std::mt19937 random(1);
  for (const FoldedBox& folded : boxes) {
    SCOPED_TRACE(&folded - boxes);
    const double t = folded.box.thickness;
    std::uniform_real_distribution<> share(0, 1);
    // Half of the places lie in one wall or the other, so that many lie in joints.
    const auto pick = [&](double length) {
      // A side below 0.25 lands in the first sheet, one below 0.5 in the last, the rest anywhere.
      // The result is cut down to tenths and moved by 0.04, so 2.37 becomes 2.34.
      const double side = share(random), place = share(random);
      const double at = side < 0.25 ? t * place : side < 0.5 ? length - t * place : length * place;
      return std::floor(10 * at) / 10 + 0.04;  // on no line
    };
    for (int i = 0; i < 10000; ++i) {
      const double x = pick(folded.width), y = pick(folded.height), z = pick(folded.depth);
      const int sheets = folded.SheetsAt(x, y, z);
      ASSERT_LE(sheets, 1) << x << " " << y << " " << z;
      // Relief strokes of the tool also take material out of the corners, so with a tool a wall
      // may have empty places and only the check for overlaps holds.
      if (folded.IsWall(x, y, z) && !folded.box.compensatesTool) {
        ASSERT_EQ(sheets, 1) << x << " " << y << " " << z;
      }
    }
  }
}

// With one finger on every edge, from 8 to 18.
FingerBox Small(FingerBox box) {
  // 26 is 3 + 5 + 10 + 5 + 3: a sheet at both ends, one finger of 10 and half a finger's width on
  // either side of it.
  box.width = box.height = box.depth = 26;
  return box;
}

// Each text starts the floor's path, up the left edge from the inner corner at 3 to the one at 23.
// Half a kerf of 0.5 moves 3 to 2.5 and the finger from 8..18 to 7.5..18.5. With a tool of 2 the
// shift is its radius, 1, and the kerf adds nothing to it.
TEST(FingerJoint, RunsTheToolRoundTheFloor) {
  const struct {
    FingerBox options;
    // A stroke out and back, such as 2 7, 3 7, 2 7, is the relief in a corner and is one tool
    // radius long. With kSide it runs along the edge instead, from 2 7 to 2 8.
    const char* leftEdge;
  } cases[] = {
      {{}, "M 3 3 L 3 8 L 0 8 L 0 18 L 3 18 L 3 23 "},
      {{.fingerWidth = 0.5}, "M 3 3 L 3 23 "},
      {{.compensatesKerf = true, .halfKerf = 0.5},
       "M 2.5 2.5 L 2.5 7.5 L -0.5 7.5 L -0.5 18.5 L 2.5 18.5 L 2.5 23.5 "},
      {{.compensatesTool = true, .toolDiameter = 2, .compensatesKerf = true, .halfKerf = 0.5},
       "M 2 2 L 2 7 L 3 7 L 2 7 L -1 7 L -1 19 L 2 19 L 3 19 L 2 19 L 2 24 "},
      {{.compensatesTool = true, .toolDiameter = 2, .relief = ToolRelief::kSide},
       "M 2 2 L 2 7 L 2 8 L 2 7 L -1 7 L -1 19 L 2 19 L 2 18 L 2 19 L 2 24 "},
      {{.compensatesTool = true, .toolDiameter = 10},
       "M -2 -2 L -2 3 L 3 3 L -2 3 L -5 3 L -5 23 L -2 23 L 3 23 L -2 23 L -2 28 "},
      {{.locks = true, .lockSize = 0.5},
       "M 3 3 L 3 8 L 2 8 C 2 8 1.875 7.5 1.5 7.5 C 1.125 7.5 1 8 1 8 L 0 8 "
       "L 0 18 L 1 18 C 1 18 1.125 18.5 1.5 18.5 C 1.875 18.5 2 18 2 18 L 3 18 L 3 23 "},
      {{.overcuts = true, .overcutSize = 1},
       "M 3 3 L 3 7 C 3.55 7 4 7.45 4 8 C 4 8.55 3.55 9 3 9 C 2.45 9 2 8.55 2 8 L 0 8 "
       "L 0 18 L 2 18 C 2 17.45 2.45 17 3 17 C 3.55 17 4 17.45 4 18 C 4 18.55 3.55 19 3 19 "
       "L 3 23 "},
  };
  for (const auto& one : cases) {
    const std::string expected = one.leftEdge;
    const TZelkShapes drawing = GenerateBox(Small(one.options));
    EXPECT_EQ(TextOf(drawing.Shape[0].Curve).substr(0, expected.size()), expected);
  }
}

// The tool is wider than the parts are thick, and just fits between two fingers.
TEST(FingerJoint, KeepsAWideToolOffTheOtherParts) {
  // The spacing that FoldedBox assumes would be too small here: the next part would begin at 86 +
  // 3 + 5 = 94 and its path at 89, inside the floor's path, which ends at 91.
  const TZelkShapes drawing = GenerateBox(
      {.width = 86, .height = 86, .depth = 86, .compensatesTool = true, .toolDiameter = 10});
  const std::vector<TZelkOnePath>& parts = drawing.Shape[0].Curve.Path;
  EXPECT_EQ(parts[0].BoundBox(), (TRectDbl{-5, 91, 91, -5}));
  for (std::size_t i = 0; i < parts.size(); ++i) {
    for (std::size_t j = 0; j < i; ++j)
      EXPECT_FALSE(RectsOverlap(parts[i].BoundBox(), parts[j].BoundBox(), -1e-6));
  }
}

// The lid is 23 wide, which is 1.5 more on either side than the 20 between the walls. Compensating
// the tool of 1 moves its outline out by 0.5, while the grooves stay as they are.
TEST(FingerJoint, CutsASlidingLidThatFitsItsGrooves) {
  FingerBox box = Small({.slidingLid = true, .grooveSize = 1, .lidHole = true, .holeSize = 10});
  // The lambda holds box by reference, so the second call sees the tool compensation that is
  // switched on between the calls.
  const auto expect = [&](const std::string& lid) {
    const TZelkShapes drawing = GenerateBox(box);
    EXPECT_EQ(TextOf(drawing.Shape[0].Curve),
              "M -28.5 0 L -28.5 26 L -27.5 26 L -27.5 0 Z "
              "M 53.5 0 L 53.5 26 L 54.5 26 L 54.5 0 Z M 3 81 L 3 82 L 23 82 L 23 81 Z");
    const std::string parts = TextOf(drawing.Shape[1].Curve);
    EXPECT_NE(parts.find(lid + " M 13 -14.5 C"), std::string::npos) << parts;
  };
  expect("M 1.5 -29.5 L 1.5 -5 L 24.5 -5 L 24.5 -29.5 Z");
  box.compensatesTool = true;
  expect("M 1 -30 L 1 -4.5 L 25 -4.5 L 25 -30 Z");
}

TEST(FingerJoint, RefusesWhatCannotBeMade) {
  // Several cases lie just past a limit that other tests reach: 26 is accepted as a height, a tool
  // of 10 fits between fingers, and a tool of 3 fits the slots of dividers.
  const struct {
    FingerBox box;
    const char* why;
  } cases[] = {
      {{.height = 25.9}, "Bad parameters."},
      {{.thickness = 0}, "Bad parameters."},
      {{.compensatesTool = true, .toolDiameter = 10.1}, "Bad parameters."},
      {{.slidingLid = true, .grooveSize = 47}, "Bad parameters."},
      {{.height = 40, .dividers = 8}, "There is no room for so many dividers."},
      {{.dividers = 1, .compensatesTool = true, .toolDiameter = 3.2},
       "The tool is too wide for the slots of the dividers."},
      {{.slidingLid = true, .lidHole = true, .holeSize = 70}, "The hole is too large for the lid."},
  };
  for (const auto& one : cases) {
    try {
      GenerateBox(one.box);
      ADD_FAILURE() << "should be: " << one.why;
    } catch (const std::exception& error) {
      EXPECT_STREQ(error.what(), one.why);
    }
  }
}

TEST(FingerJoint, OkDrawsTheNumbersOnTheScreenOrNothing) {
  ToolRun run;
  run.Tool(53);
  EXPECT_THROW(run.Press("OK"), StepError);  // hidden as yet
  run.Set("Units", "cm");
  run.Press("Apply");
  // In centimetres, 2 is 20 mm and below the least size, whereas 20 gives a box 200 mm wide.
  run.Set("Width", "2");
  run.Press("OK");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Bad parameters."});
  EXPECT_TRUE(run.Steps().empty());
  run.Set("Width", "20");
  run.Press("OK");
  EXPECT_EQ(run.Steps(), std::vector<std::string>{"Zelk Finger joint box"});
  run.Do([] {
    const IVGShapeRange drawn = ActiveDocument().ActiveLayer().Shapes();
    ASSERT_EQ(drawn.Count(), 1);
    // The order is left, top, right, bottom. A side wall of 100 and a gap of 3.5 give -103.5 and
    // 200 + 103.5, and four parts of 100 with three gaps give 410.5.
    EXPECT_EQ(drawn.Box(), (TRectDbl{-103.5, 410.5, 303.5, 0}));
  });
  run.Undo();
  EXPECT_TRUE(run.Shapes().empty());
}

// Without fingers, half a kerf of 0.5 on either side makes the floor exactly 1 wider.
TEST(FingerJoint, StraightEdgesTakeAnyKerf) {
  const TZelkShapes parts =
      GenerateBox({.fingerWidth = 0, .compensatesKerf = true, .halfKerf = 0.5});
  const TZelkShapes exact = GenerateBox({.fingerWidth = 0});
  EXPECT_DOUBLE_EQ(parts.Shape[0].Curve.Path[0].Width(), exact.Shape[0].Curve.Path[0].Width() + 1);
}

TEST(FingerJoint, EnterAppliesTheNewNumber) {
  ToolRun run;
  run.Tool(53);
  run.Press("Apply");
  run.Set("SBWidth", "200");
  // Return must only apply the number, so no step may appear before OK. The width is then 200 and
  // twice 103.5.
  run.Key("Return");
  EXPECT_TRUE(run.Steps().empty());
  run.Press("OK");
  run.Do([] { EXPECT_EQ(ActiveDocument().ActiveLayer().Shapes().Box().Width(), 407); });
}

TEST(FingerJoint, ClosesQuietlyWithoutADrawing) {
  ToolRun run;
  run.Tool(53);
  run.Press("Apply");
  // The document goes away while the window is open; OK must then close the window without a
  // message.
  run.Do([] { HostTest::CloseDocument(); });
  run.Press("OK");
  EXPECT_EQ(run.Window(), "");
  EXPECT_TRUE(run.Messages().empty());
}

}  // namespace

}  // namespace boxes
