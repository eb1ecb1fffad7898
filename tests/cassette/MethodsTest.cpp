/*
 * Builds flat patterns from typed sizes for the cassette methods and checks their geometry: closed
 * outlines, strip widths, mirror symmetry, locks, holes, plates and the refusals for what does not
 * fit. Some tests draw their sizes from Ordinary() with a fixed seed, others hold tables of
 * hand-calculated points. A pattern carries its own Parameters with the positions X2 to X5 and Y2
 * to Y5 of its fold and edge lines, and the measurements start from these. The helpers of
 * Measuring.h sort the lines by colour into cuts, folds and third-tool lines.
 */
#include <numbers>
#include <random>

#include "cassette/Measuring.h"

namespace cassette {
namespace {

using enum Method;
using P = CassetteParameters;

// A method's number is its index in kMethodNames. Loops that run to kMethods - 1 leave out the
// last method.
constexpr int kMethods = std::size(kMethodNames);

// Sizes that a shop might type. No two flanges are alike.
P Ordinary(int method, std::mt19937& random) {
  // Every draw advances the generator of the caller, so the sizes of one run depend on all runs
  // before it. Adding or moving a draw changes every later run.
  const auto between = [&](double least, double most) {
    return std::uniform_real_distribution(least, most)(random);
  };
  P p;
  p.MethodIndex = static_cast<Method>(method);
  for (double* side : {&p.PW, &p.PH, &p.PW2}) *side = between(700, 1500);
  for (double* first : {&p.PL, &p.PT, &p.PR, &p.PB, &p.PV}) *first = between(32, 70);
  for (double* second : {&p.ZL, &p.ZT, &p.ZR, &p.ZB, &p.ZV}) *second = between(15, 70);
  for (double* leaf : {&p.PWTL, &p.PWTR, &p.PWTBL, &p.PWTBR}) *leaf = between(150, 250);
  p.DZA = between(85, 95);
  p.NLY1 = p.NRY1 = 150;
  return p;
}

TEST(Methods, OutlineIsClosedAndNeverCrossesItself) {
  std::mt19937 random(1);
  const auto coin = [&] { return random() % 2 == 0; };
  // Taking the run modulo kMethods gives each method 20 runs with different sizes and options.
  for (int run = 0; run < 20 * kMethods; ++run) {
    P p = Ordinary(run % kMethods, random);
    for (bool* tick : {&p.PW2MC, &p.N2PE, &p.Ushi_LT, &p.Ushi_RB, &p.NLY3E, &p.NRY4E})
      *tick = coin();
    p.NLY3 = p.NRY3 = p.NRY4 = 100;
    p.NMethod = static_cast<FacadeMounts>(random() % 4);
    p.PW2Style = static_cast<FlangedSides>(random() % 3);
    if (coin()) {
      // In these runs locks go with equal flanges on all four sides and upright sides, so that
      // they fit and no refusal is due. Leaning sides are drawn only when there are no locks.
      p.D1Locks = p.D2Locks = true;
      p.PL = p.PT = p.PR = p.PB;
      p.ZL = p.ZT = p.ZR = p.ZB;
      p.DLocksGap = 0.5 * static_cast<double>(random() % 5);
    } else if (coin()) {
      p.PassAngleLeftCB = p.PassAngleRightCB = true;
      // The angles run from 30 to 149 degrees, so both inward and outward leaning sides occur.
      p.PassAngleLeft = 30 + static_cast<double>(random() % 120);
      p.PassAngleRight = 30 + static_cast<double>(random() % 120);
    }
    SCOPED_TRACE(std::string(kMethodNames[run % kMethods]) + ", run " + std::to_string(run));
    const Pattern pattern = Built(p);
    EXPECT_EQ(pattern.Refusals, std::vector<std::string>{});
    EXPECT_TRUE(OutlineOf(pattern).Closed());
    EXPECT_FALSE(CrossesItself(OutlineOf(pattern)));
  }
}

TEST(Methods, StripsHaveTheTypedWidths) {
  std::mt19937 random(2);
  for (int method = 0; method < kMethods; ++method) {
    SCOPED_TRACE(kMethodNames[method]);
    P p = Ordinary(method, random);
    const Pattern pattern = Built(p);
    // The face of a custom shape lies at the drawing's own origin, that of the other methods
    // starts at X2.
    const double faceLeft = p.MethodIndex == kCustomShape ? 0 : pattern.Parameters.X2;
    // The pattern is built already. From here on p is changed into what the method really uses, so
    // it can serve as the expected widths: one width PV for all sides, or no second pass left and
    // right.
    if (p.IsOneOf({kHoleOnEdge, kHoleOnEdgeX, kHoleOnEdgeV2, kCustomShape})) {
      p.PL = p.PT = p.PR = p.PB = p.PV;
    }
    if (p.MethodIndex == kCustomShape) p.ZL = p.ZT = p.ZR = p.ZB = p.ZV;
    if (p.IsOneOf({kMounts, kMounts2, kOverlap2, kOverlapDouble, kOverlap3, kTCorner})) {
      p.ZL = p.ZR = 0;
    }
    if (p.MethodIndex == kTriangle) {  // Each line runs from a corner across the opposite side.
      const double height = p.PW * std::numbers::sqrt3 / 2;
      const TNodeSimple left{faceLeft, p.ZB + p.PB}, right = left + TNodeSimple{p.PW, 0};
      // The line starts 1 mm before the opposite side, so it misses everything in the face and
      // meets only the fold of the face, the fold of the flange and the cut.
      const auto across = [&](TNodeSimple corner, double degrees, std::vector<double> widths) {
        ExpectStrips(pattern, corner + Towards(Radians(degrees)) * (height - 1),
                     corner + Towards(Radians(degrees)) * (2 * height), widths);
      };
      across(right, 150, {p.PL, p.ZL});
      across(left, 30, {p.PR, p.ZR});
      // The top corner lies one side length from the left corner at 60 degrees, and the line from
      // it runs straight down.
      across(left + Towards(Radians(60)) * p.PW, -90, {p.PB, p.ZB});
      continue;
    }
    const double second = p.HasAdditionalFace() ? p.PW2 : 0;
    // Both lines stay inside the main face, away from the corners: y is below the top fold for
    // every height from 700 up. An additional face lies to the left of the main one, so its width
    // moves x to the right.
    const double x = faceLeft + second + p.PW / 2, y = p.PH / 2 + 150;
    // Widths are listed from left to right and from bottom to top, the order in which the line
    // meets them.
    ExpectStrips(pattern, {-500, y}, {5000, y}, {p.ZL, p.PL, second, p.PW, p.PR, p.ZR});
    ExpectStrips(pattern, {x, -500}, {x, 5000}, {p.ZB, p.PB, p.PH, p.PT, p.ZT});
  }
}

// Left and right are written apart, so a slip on either side shows here.
TEST(Methods, ExchangedSidesGiveTheMirrorImage) {
  std::mt19937 random(3);
  for (int run = 0; run < 6 * (kMethods - 1); ++run) {
    P p = Ordinary(run % (kMethods - 1), random);
    SCOPED_TRACE(std::string(kMethodNames[run % (kMethods - 1)]) + ", run " + std::to_string(run));
    p.N2PE = p.Ushi_LT = p.Ushi_RB = p.PassAngleLeftCB = random() % 2 == 0;
    p.NMethod = static_cast<FacadeMounts>(random() % 4);
    // The left side gets a position of its own here, so the swap below has something to exchange.
    p.NLY2 = 170;
    p.NTY = 5;
    p.NTD = p.ZT;
    P mirrored = p;
    for (const auto& [left, right] : {std::pair{&P::PL, &P::PR},
                                      {&P::ZL, &P::ZR},
                                      {&P::PWTL, &P::PWTR},
                                      {&P::NLY2, &P::NRY2},
                                      {&P::PWTBL, &P::PWTBR}}) {
      std::swap(mirrored.*left, mirrored.*right);
    }
    std::swap(mirrored.PassAngleLeftCB, mirrored.PassAngleRightCB);
    std::swap(mirrored.Ushi_LT, mirrored.Ushi_RT);
    std::swap(mirrored.Ushi_LB, mirrored.Ushi_RB);
    // With two faces the additional one is on the left, so the mirror image needs the widths of
    // the faces exchanged as well.
    if (p.HasAdditionalFace()) std::swap(mirrored.PW, mirrored.PW2);
    const Pattern one = Built(p), other = Built(mirrored);
    for (const int color : {kCutColor, kFoldColor, kThirdColor}) {
      const std::vector<TZelkOnePath> images = PathsOf(other, color);
      for (const TZelkOnePath& path : PathsOf(one, color)) {
        for (const TZelkOneSegment& segment : path.Segment) {
          for (const auto [x, y] : {segment.StartNode, segment.EndNode}) {
            // X5 is the right end of the pattern, so X5 - x mirrors a point. The ends of each line
            // in the first pattern must lie on a line of the same colour in the second. It is not
            // checked the other way round.
            EXPECT_TRUE(Passes(images, {one.Parameters.X5 - x, y})) << x << ", " << y;
          }
        }
      }
    }
  }
}

// A knob of a lock as a chain of points, with the far ends of the straight pieces before and after
// it. These ends tell which corner it belongs to.
struct Knob {
  TNodeSimple edgeStart, edgeEnd;
  TNodeSimpleArr points;
};

std::vector<Knob> KnobsOf(const TZelkOnePath& outline) {
  // A knob is drawn as seven curves in a row between two straight pieces.
  constexpr int kCurves = 7;
  std::vector<Knob> knobs;
  for (int i = 0; i < outline.SegmentCount(); ++i) {
    // Type 0 is a straight piece. The first other segment starts a knob, so the pieces at i - 1
    // and i + 7 must exist in the outline.
    if (outline.Segment[i].Type_ == 0) continue;
    TZelkOnePath contour;
    for (int k = i; k < i + kCurves; ++k) contour.AddSegment(outline.Segment[k]);
    knobs.push_back({outline.Segment[i - 1].StartNode, outline.Segment[i + kCurves].EndNode,
                     PointsOf(contour)});
    // Jumps to the straight piece after the knob, which the loop then steps over.
    i += kCurves;
  }
  return knobs;
}

TEST(Methods, AKnobSitsInItsSocketWithTheGapAsPlay) {
  for (const Method method : {kClassic, kClassic3Tools, kHoleOnEdge, kHoleOnEdgeX, kHoleOnEdgeV2,
                              kOverlapHoleOnEdge, kMounts, kOverlap2}) {
    SCOPED_TRACE(kMethodNames[static_cast<int>(method)]);
    const P typed{.MethodIndex = method, .D1Locks = true, .D2Locks = true, .DLocksGap = 0.8};
    const Pattern pattern = Built(typed);
    const P& p = pattern.Parameters;
    const TZelkOnePath outline = OutlineOf(pattern);
    const std::vector<Knob> knobs = KnobsOf(outline);
    ASSERT_EQ(knobs.size(), 4u);
    for (const Knob& knob : knobs) {
      // The middle of the pattern decides which of the four corners of the face the knob is at.
      const bool right = knob.edgeStart.X > p.X5 / 2, top = knob.edgeStart.Y > p.Y5 / 2;
      const TNodeSimple corner{right ? p.X3 : p.X2, top ? p.Y3 : p.Y2};
      // Folding closes the V at the corner. In the second pass the two edges lie opposite.
      TNodeSimple centre = corner;
      // The two edges of the V start at the corner of the face, 90 degrees apart. A knob on the
      // edge that leaves the corner is turned one way, a knob on the edge that arrives there the
      // other way.
      double turn = Radians(knob.edgeStart == corner ? 90 : -90);
      if (p.IsOneOf({kClassic, kClassic3Tools})) {
        // With first passes of 50 the middle between the two opposite edges is 25 out from the
        // corner in both directions, and a half turn around it lays one edge on the other.
        centre = corner + TNodeSimple{right ? 25.0 : -25.0, top ? 25.0 : -25.0};
        turn = Radians(180);
      }
      for (const TNodeSimple point : knob.points) {
        // The feet lie on the edge itself, where there is no play.
        if (point == knob.points.front() || point == knob.points.back()) continue;
        const TNodeSimple folded = RotatePoint(centre, point, turn);
        // A folded knob has to lie in the cut-out of its socket, so outside the sheet, and
        // everywhere 0.8 from the outline.
        ASSERT_FALSE(outline.IsPointInsidePath(folded));
        const double fromFeet =
            std::min(Distance(point, knob.points.front()), Distance(point, knob.points.back()));
        if (fromFeet < 2 * p.DLocksGap) continue;  // There the socket returns to its edge.
        ASSERT_NEAR(outline.DistanceToPoint(folded), p.DLocksGap, 0.02);
      }
    }
  }
}

TEST(Methods, ALeaningSideAt90DegreesIsAnUprightOne) {
  std::mt19937 random(5);
  for (int run = 0; run < 20; ++run) {
    P p = Ordinary(static_cast<int>(kHoleOnEdge), random);
    // Upright is built before the angle is set, from the same sizes. Equal area together with
    // every point on the other outline shows that the shapes agree even if their nodes differ.
    const TZelkOnePath upright = OutlineOf(Built(p));
    p.PassAngleLeftCB = true;
    p.PassAngleLeft = 90;
    const TZelkOnePath leaning = OutlineOf(Built(p));
    EXPECT_NEAR(leaning.Area(), upright.Area(), kExact);
    for (const TNodeSimple point : PointsOf(leaning)) EXPECT_TRUE(Passes({upright}, point)) << run;
  }
}

struct Place {
  const char* what;
  P typed;
  int color;
  TNodeSimpleArr points;  // from the lower left corner of the face
};

// Since Passes() asks for a point on a line, holes and slots are given by points on their rim and
// never by their centre. A slot of 10 by 30 around (-85, 287.5) appears as its top at 302.5, its
// left side at -90 and its bottom at 272.5.
TEST(Methods, LinesPassWhereTheirOptionsPutThem) {
  // Most numbers follow from flanges of 50 + 50 around a face of 1000. For a face 100 high the
  // second pass of 80 shrinks to 50, which brings its tip to (-100, 50). A corner angle of 85 is
  // halved, and 50 * tan 42.5 = 45.817. A side leaning at 45 degrees is 50 / sin 45 = 70.711 wide,
  // at 30 degrees 50 / sin 30 = 100.
  const Place places[] = {
      {"a short second pass is a triangle",
       {.MethodIndex = kClassic, .PH = 100, .ZL = 80, .ZT = 0, .ZB = 0},
       kCutColor,
       {{-100, 50}, {-75, 25}}},
      {"the corner angle",
       {.MethodIndex = kOverlapHoleOnEdge, .DZA = 85},
       kCutColor,
       {{-100, 45.817}, {-54.565, 1050}}},
      {"chamfers", {.MethodIndex = kHoleOnEdge, .PV = 30}, kCutColor, {{-60, 30}, {-80, 50}}},
      {"a side at 45 degrees",
       {.MethodIndex = kHoleOnEdge, .ZL = 20, .ZB = 20, .PassAngleLeftCB = true},
       kCutColor,
       {{-70.711, 70.711}, {50, -50}, {0, -100}, {70, -70}}},
      {"a side at 135 degrees",
       {.MethodIndex = kHoleOnEdge, .ZB = 20, .PassAngleLeftCB = true, .PassAngleLeft = 135},
       kCutColor,
       {{-50, -50}, {-100, 0}, {-30, -70}}},
      {"a side at 30 degrees",
       {.MethodIndex = kHoleOnEdge, .PassAngleLeftCB = true, .PassAngleLeft = 30},
       kCutColor,
       {{-100, 57.735}, {-150, 57.735}}},
      {"material compensation",
       {.MethodIndex = kOverlapDouble, .PW2 = 200, .PW2MC = true},
       kCutColor,
       {{146, 1100}, {146, 1050}, {146, -100}, {250, -100}}},
      {"the setback and the split",
       {.MethodIndex = kOverlap3, .PW2MC = true},
       kCutColor,
       {{7, -75}, {946, -75}, {1050, -75}, {1993, -75}, {946, 1075}}},
      {"no right side",
       {.MethodIndex = kOverlap3, .PW2Style = FlangedSides::kLeft},
       kCutColor,
       {{2000, -100}, {2000, 500}, {-50, 500}}},
      {"ears",
       {.MethodIndex = kMounts2, .N2PE = true},
       kCutColor,
       {{-46, 1004}, {-46, 1048}, {4, 1052}, {-46, -48}}},
      {"the groove under an arm without a side flange",
       {.MethodIndex = kTCorner, .PR = 0},
       kFoldColor,
       {{900, 200}}},
      {"the third tool", {.MethodIndex = kClassic3Tools}, kThirdColor, {{-25, 0}, {1000, 1025}}},
      {"wall slots",
       {.WMethod = WallMounts::kTwo},
       kCutColor,
       {{-85, 302.5}, {-90, 287.5}, {-85, 272.5}, {1085, 102.5}}},
      {"notches",
       {.MethodIndex = kMounts2, .NMethod = FacadeMounts::kRoundNotches, .NLY4E = true},
       kCutColor,
       {{-20, 105}, {-40, 85}, {-40, 45}, {-20, 705}, {1020, 305}}},
      {"custom notches",
       {.MethodIndex = kMounts2, .NMethod = FacadeMounts::kSquareNotches, .NSCE = true, .NSCT = 30},
       kCutColor,
       {{-25, 105}, {-40, 75}, {-40, 55}}},
      {"holes of Classic",
       {.MethodIndex = kClassic, .DOE = Holes::kOne},
       kCutColor,
       {{951.5, 1075}, {1076.5, 950}, {51.5, -75}}},
      {"holes of Hole on edge",
       {.MethodIndex = kHoleOnEdge, .PV = 60, .DOE = Holes::kOne},
       kCutColor,
       {{1044.833, 1076.667}, {1078.167, 923.333}}},
      {"holes of Hole on edge X",
       {.MethodIndex = kHoleOnEdgeX, .DOE = Holes::kOne},
       kCutColor,
       {{1034.833, 1066.667}, {-65.167, -33.333}}},
      {"holes of Hole on edge V2",
       {.MethodIndex = kHoleOnEdgeV2, .PV = 60, .DOE = Holes::kOne},
       kCutColor,
       {{1044.833, 1076.667}, {958.167, 1076.667}, {1078.167, 890}}},
      {"holes of Overlap (classic)",
       {.MethodIndex = kOverlapClassic, .PB = 60, .DOE = Holes::kOne},
       kCutColor,
       {{31.5, -30}, {-23.5, 25}, {1026.5, 975}}},
      {"holes of Overlap (hole on edge)",
       {.MethodIndex = kOverlapHoleOnEdge, .DOE = Holes::kOne},
       kCutColor,
       {{1018.167, 1033.333}, {1018.167, 966.667}}},
      {"holes and openings where the user wants them",
       {.MethodIndex = kMounts,
        .DOE = Holes::kOne,
        .NCTE = true,
        .NCCE = true,
        .NCCV1 = 10,
        .NCCV3 = 30},
       kCutColor,
       {{-8.5, -20}, {-18.5, 30}, {20, 1070}, {975, 1070}}},
      {"holes in ears and in the first pass",
       {.MethodIndex = kMounts2, .N2PE = true, .N2PEH = true, .N2PH = true, .N2PHY2 = 10},
       kCutColor,
       {{-22.5, 975}, {-18.5, 1025}, {22.5, 1020}, {22.5, 1040}}},
  };
  for (const Place& place : places) {
    const Pattern pattern = Built(place.typed);
    // The points are counted from the face because the flanges move it: X2 and Y2 depend on the
    // widths typed to the left and below.
    const TNodeSimple origin{pattern.Parameters.X2, pattern.Parameters.Y2};
    for (const TNodeSimple point : place.points) {
      EXPECT_TRUE(Passes(PathsOf(pattern, place.color), origin + point))
          << place.what << ": " << point.X << ", " << point.Y;
    }
  }
}

TEST(Methods, ASharpFoldIsARowOfGrooves) {
  // Returns where the folds cross the line y = 600, in whole millimetres from the face. The line
  // ends at 500, inside the face, so only the left side is seen.
  const auto grooves = [](Method method, double angle) {
    P p{.MethodIndex = method, .PassAngleLeftCB = true, .PassAngleLeft = angle};
    p.PassAngleMPCB = true;
    std::vector<double> met;  // from the face
    for (const TZelkOnePath& path : PathsOf(Built(p), kFoldColor)) {
      for (const TZelkOneSegment& line : path.Segment) {
        const auto at =
            SegmentIntersection({-500, 600}, {500, 600}, line.StartNode, line.EndNode, kExact);
        // The face stays at x = 100 when its side leans, and the wider side grows to the left.
        if (at) met.push_back(std::round(at->X - 100));
      }
    }
    std::ranges::sort(met);
    return met;
  };
  // At 45 degrees the first pass is 50 / sin 45 = 70.7 wide, so its outer fold is at -71. The four
  // other grooves make the fold at the face.
  EXPECT_EQ(grooves(kClassic, 45), (std::vector<double>{-71, -2, -1, 0, 1}));
  EXPECT_EQ(grooves(kHoleOnEdge, 45), (std::vector<double>{-71, -3, -2, -1, 0}));
  // At 135 degrees the sharp fold is the outer one, so the row of four moves there and the face
  // keeps one groove.
  EXPECT_EQ(grooves(kClassic, 135), (std::vector<double>{-74, -73, -72, -71, 0}));
  // One groove belongs to the other fold. The sharper the angle, the longer the row: 9 at 15
  // degrees, 4 at 45, 1 from 60 on.
  EXPECT_EQ(grooves(kClassic, 15).size(), 1u + 9);
  EXPECT_EQ(grooves(kClassic, 60).size(), 1u + 1);
  EXPECT_EQ(grooves(kClassic, 90).size(), 1u + 1);
}

// Each cut is the blank, a hole in it, a plate beside it or a hole in a plate.
void ExpectCutsApart(const std::vector<TZelkOnePath>& cuts) {
  // For each cut, how many cuts enclose it and how many it encloses.
  std::vector<int> around(cuts.size()), within(cuts.size());
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    const TNodeSimpleArr points = PointsOf(cuts[i]);
    for (std::size_t k = 0; k < cuts.size(); ++k) {
      const auto inside = std::ranges::count_if(
          points, [&](TNodeSimple point) { return cuts[k].IsPointInsidePath(point); });
      // Points on both sides would mean that two cuts cross. Each cut is compared with itself too,
      // and its own points must count as outside.
      EXPECT_TRUE(inside == 0 || inside == std::ssize(points));
      around[i] += inside > 0;
      within[k] += inside > 0;
    }
  }
  // A cut that holds others must not lie in one itself, and a cut that holds none must lie in
  // exactly one. So a hole in a hole fails, and so does a plate without holes. A single cut is the
  // bare blank, which would fail this rule, and is left out.
  for (std::size_t i = 0; i < cuts.size() && cuts.size() > 1; ++i) {
    EXPECT_EQ(around[i], within[i] > 0 ? 0 : 1);
  }
}

TEST(Methods, HolesLieInTheBlankOrInAPlateBesideIt) {
  // The number of cuts besides the outline, plates included, in the order of kMethodNames. A new
  // method needs its entry at the same index.
  const int expected[kMethods] = {4, 40, 24, 24, 32, 40, 12, 20, 22, 2, 0, 0, 0, 20, 0, 0};
  for (int method = 0; method < kMethods; ++method) {
    SCOPED_TRACE(kMethodNames[method]);
    const Pattern pattern =
        current::BuildCassette(CassetteSampleParameters(static_cast<Method>(method)));
    EXPECT_TRUE(pattern.Refusals.empty());
    const std::vector<TZelkOnePath> cuts = PathsOf(pattern, kCutColor);
    EXPECT_EQ(std::ssize(cuts), 1 + expected[method]);
    ExpectCutsApart(cuts);
  }
}

TEST(Methods, HolesAndMountsThatBreakOutAreLeftOut) {
  std::mt19937 random(6);
  const auto coin = [&] { return random() % 2 == 0; };
  for (int run = 0; run < 40 * (kMethods - 1); ++run) {
    P p = Ordinary(run % (kMethods - 1), random);
    SCOPED_TRACE(std::string(kMethodNames[run % (kMethods - 1)]) + ", run " + std::to_string(run));
    // Heights from 250 to 549 are too small for some of the holes and mounts. Refusals are allowed
    // here, and only the cuts that remain are checked.
    p.PH = 250 + static_cast<double>(random() % 300);
    if (coin()) p.PL = p.PT = p.PR = p.PB;
    p.DOE = static_cast<Holes>(random() % 3);
    p.WMethod = static_cast<WallMounts>(random() % 3);
    p.NMethod = static_cast<FacadeMounts>(random() % 4);
    p.PW2Style = static_cast<FlangedSides>(random() % 3);
    for (bool* tick : {&p.NCCE, &p.NCTE, &p.NTM, &p.N2PE, &p.N2PEH, &p.NLY4E, &p.NSCE})
      *tick = coin();
    ExpectCutsApart(PathsOf(Built(p), kCutColor));
  }
}

// The plate lies behind the corner, on the two second passes that are folded in.
TEST(Methods, TheClassicPlateRepeatsTheHolesOfItsFlanges) {
  const Pattern pattern = Built({.MethodIndex = kClassic, .DZA = 95, .DOE = Holes::kTwo});
  const P& p = pattern.Parameters;
  // The last shape holds the plate and the holes: path 0 is the plate, 1 to 4 are its holes, 5 to
  // 8 those of the flanges. The comparison depends on this order.
  const std::vector<TZelkOnePath>& paths = pattern.CassetteShapes.Shape.back().Curve.Path;
  const TRectDbl plate = paths[0].BoundBox();
  // The corner where the folded flanges meet lies DCW + 1 beyond the upper right corner of the
  // plate on both axes.
  const TNodeSimple corner{plate.Right + p.DCW + 1, plate.Top + p.DCW + 1};
  const auto hole = [&](int i) { return paths[i].BoundBox().Centre(); };
  // Both sides are distances from that corner. For a hole in the top flange they run from X3 and
  // from the fold at Y4, for one in the right flange from the fold at X4 and from Y3.
  ExpectPoints({corner - hole(1), corner - hole(2), corner - hole(3), corner - hole(4)},
               {{p.X3 - hole(5).X, hole(5).Y - p.Y4},
                {p.X3 - hole(6).X, hole(6).Y - p.Y4},
                {hole(7).X - p.X4, p.Y3 - hole(7).Y},
                {hole(8).X - p.X4, p.Y3 - hole(8).Y}});
}

TEST(Methods, ASideWithoutFlangeHasNoHoles) {
  P p{.MethodIndex = kOverlap3, .DOE = Holes::kOne, .PW2Style = FlangedSides::kLeft};
  p.NMethod = FacadeMounts::kScrewHoles;
  const Pattern pattern = Built(p);
  EXPECT_EQ(PathsOf(pattern, kCutColor).size(), 1u + 4 + 10);
  // Without a right flange the pattern ends at the edge of the face, X3.
  EXPECT_EQ(pattern.CassetteShapes.BoundBox().Right, pattern.Parameters.X3);
}

// The flanges meet behind the corner: the tab, the top and the side.
TEST(Methods, TheV2PlateRepeatsTheHolesOfItsFlanges) {
  const Pattern pattern =
      Built({.MethodIndex = kHoleOnEdgeV2, .ZL = 30, .ZR = 30, .DOE = Holes::kOne});
  const P& p = pattern.Parameters;
  // Here the holes of the flanges come first, 0 to 2, then the plate as 3 and its holes as 4 to 6.
  const std::vector<TZelkOnePath>& paths = pattern.CassetteShapes.Shape.back().Curve.Path;
  const TRectDbl plate = paths[3].BoundBox();
  const TNodeSimple corner{plate.Right + 2 * p.DCW, plate.Top + 2 * p.DCW};
  const auto hole = [&](int i) { return paths[i].BoundBox().Centre(); };
  ExpectPoints({corner - hole(4), corner - hole(5), corner - hole(6)},
               {{hole(0).Y - p.Y4, hole(0).X - p.X3},
                {p.X3 - hole(1).X, hole(1).Y - p.Y4},
                {hole(2).X - p.X4, p.Y3 - hole(2).Y}});
}

TEST(Methods, WhatDoesNotFitIsNamedAndLeftOut) {
  const std::string holes = "Cannot place holes with this parameters.";
  const std::string mounts = "Cannot place mounts with this parameters.";
  const std::string locks = "Cannot create locks with this parameters.";
  const std::string crossing =
      "The outline crosses itself: choose narrower flanges, a larger face or smaller numbers at "
      "the "
      "corners.";
  const auto two = WallMounts::kTwo;
  // Many cases stand in pairs on either side of a limit: a second pass of 20 is too narrow for
  // holes and 21 is enough, and locks still fit at NTY 13 but not at 14. The number of shapes
  // shows what was left out, as holes that fit add a third shape to the two of a plain pattern. If
  // locks are on, holes are left out without a message, and if the locks are refused, the holes
  // come back. A crossing outline is named but still drawn, while impossible arms of a T-corner
  // give no shapes at all.
  const struct {
    P typed;
    std::vector<std::string> refusals;
    int shapes;
  } cases[] = {
      {{.MethodIndex = kClassic, .ZB = 20, .DOE = Holes::kOne}, {holes}, 2},
      {{.MethodIndex = kClassic, .ZB = 21, .DOE = Holes::kOne}, {}, 3},
      {{.MethodIndex = kClassic, .PT = 51, .DOE = Holes::kOne},
       {holes + "\rTo make holes on 2nd pass, please, make all sides equal (for 1st pass)."},
       2},
      {{.MethodIndex = kClassic, .DOE = Holes::kOne, .D2Locks = true}, {}, 2},
      {{.MethodIndex = kClassic, .ZB = 40, .DOE = Holes::kOne, .D2Locks = true}, {locks}, 3},
      {{.MethodIndex = kClassic, .PH = 100, .D2Locks = true}, {locks}, 2},
      {{.MethodIndex = kHoleOnEdge, .PW = 99, .ZT = 20, .ZB = 20}, {locks}, 2},
      {{.MethodIndex = kClassic, .DOE = Holes::kOne, .PassAngleLeftCB = true, .WMethod = two},
       {},
       2},
      {{.MethodIndex = kOverlapClassic, .DOD = 60, .DOE = Holes::kOne}, {holes}, 2},
      {{.MethodIndex = kOverlapHoleOnEdge, .PB = 20, .DOE = Holes::kOne}, {holes}, 2},
      {{.MethodIndex = kClassic, .PH = 350, .WMethod = two}, {mounts}, 2},
      {{.MethodIndex = kGrid, .PH = 350, .WMethod = two}, {}, 3},
      {{.MethodIndex = kHoleOnEdgeV2, .WMethod = two}, {mounts}, 2},
      {{.WMethod = two, .WD = 10}, {}, 3},
      {{.WMethod = two, .WD = 10, .WH = 10}, {mounts}, 2},
      {{.MethodIndex = kMounts, .NMethod = FacadeMounts::kRoundNotches}, {mounts}, 2},
      {{.MethodIndex = kMounts, .NMethod = FacadeMounts::kScrewHoles}, {}, 3},
      {{.MethodIndex = kOverlap3, .PW2 = 50}, {"Cannot create two faces with this parameters."}, 2},
      {{.MethodIndex = kTCorner, .PWTL = 99}, {"Cannot create with this parameters."}, 0},
      {{.MethodIndex = kTCorner, .PWTL = 99, .PWTBL = 0}, {}, 2},
      {{.MethodIndex = kTCorner, .PWTL = 500, .PWTR = 500},
       {"Cannot create with this parameters."},
       0},
      {{.MethodIndex = kMounts2, .PH = 300, .NMethod = FacadeMounts::kRoundNotches}, {mounts}, 3},
      {{.MethodIndex = kMounts2, .PH = 305, .NMethod = FacadeMounts::kSquareNotches}, {mounts}, 3},
      {{.MethodIndex = kMounts2, .PH = 300, .NMethod = FacadeMounts::kScrewHoles}, {mounts}, 3},
      {{.MethodIndex = kMounts2, .NMethod = FacadeMounts::kSquareNotches, .NLY2 = 40, .NSCE = true},
       {mounts},
       3},
      {{.MethodIndex = kMounts2, .N2PH = true, .N2PHY2 = 60}, {holes}, 5},
      {{.MethodIndex = kMounts, .DOE = Holes::kOne, .NCCE = true}, {holes}, 3},
      {{.MethodIndex = kHoleOnEdgeV2, .PW = 600, .PH = 150}, {crossing}, 2},
      {{.MethodIndex = kMounts, .NTY = 60}, {crossing}, 2},
      {{.MethodIndex = kMounts, .D1Locks = true, .NTY = 13}, {}, 2},
      {{.MethodIndex = kMounts, .D1Locks = true, .NTY = 14}, {locks}, 2},
  };
  for (const auto& one : cases) {
    // The trace is the index of the case, which works only while the loop takes the cases by
    // reference.
    SCOPED_TRACE(&one - cases);
    const Pattern pattern = Built(one.typed);
    EXPECT_EQ(pattern.Refusals, one.refusals);
    EXPECT_EQ(pattern.CassetteShapes.ShapeCount(), one.shapes);
  }
}

TEST(Methods, ALegendStandsOnEachFace) {
  const Pattern pattern =
      Built({.MethodIndex = kOverlap3, .PW = 600, .PW2 = 300, .AddLegend = true});
  ASSERT_EQ(pattern.CassetteShapes.ShapeCount(), 4);
  const TRectDbl main = pattern.CassetteShapes.Shape[2].BoundBox();
  const TRectDbl additional = pattern.CassetteShapes.Shape[3].BoundBox();
  // A legend is a third as wide as its face. The additional face runs from 50 to 350 and the main
  // one from 350 to 950, so the centres are 200 and 650, and the height is 100 + 1000 / 2 = 600.
  EXPECT_NEAR(main.Width(), 200, kExact);
  EXPECT_NEAR(additional.Width(), 100, kExact);
  EXPECT_LT(Distance(main.Centre(), {650, 600}), 5);
  EXPECT_LT(Distance(additional.Centre(), {200, 600}), 5);
  EXPECT_EQ(current::FormatLegendNumber(300, Unit::kMetre), "0.30");
  // Numbers in the legend are rounded, unlike those of the size caption.
  EXPECT_EQ(current::FormatLegendNumber(300.5, Unit::kMillimetre), "301");
}

TEST(Methods, TheCaptionCutsDecimalsOffButNotByNoise) {
  const TRectDbl box{0, 290, 300.7, 0};
  EXPECT_EQ(current::PatternSizeCaption(box, Unit::kMillimetre), "Shape size: 300 x 290 mm");
  // Cutting off needs care here, since 0.29 * 100 is slightly below 29 in floating point and would
  // give 0.28. In inches 300.7 / 25.4 = 11.838 must still become 11.83 and not 11.84.
  EXPECT_EQ(current::PatternSizeCaption(box, Unit::kMetre), "Shape size: 0.3 x 0.29 M");
  EXPECT_EQ(current::PatternSizeCaption(box, Unit::kInch), "Shape size: 11.83 x 11.41 inch");
  EXPECT_EQ(current::PatternSizeCaption(box, Unit::kCentimetre), "Shape size: 30 x 29 CM");
  // An empty box gives a caption without a unit.
  EXPECT_EQ(current::PatternSizeCaption({}, Unit::kCentimetre), "Shape size: 0 x 0");
}

}  // namespace
}  // namespace cassette
