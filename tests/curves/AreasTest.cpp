/*
 * Tests trimming, intersecting and welding of curves in three ways. Small shapes are compared as
 * text, which also fixes the first node, the direction and the order of paths. Random shapes are
 * compared by area with the Clipper library, which works on chords and so gives an independent
 * result. Long rows and combs have lengths and path counts that can be worked out by hand, and the
 * last test looks for segments that have shrunk to nothing.
 */
#include "curves/Areas.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <polyclipping/clipper.hpp>
#include <random>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"
#include "drawing/Outlines.h"

namespace {

// The three wrappers give the operations one signature, so that the table below can hold them as
// function pointers. The addresses they pass on need to live only for the call.
CurveData Trim(const CurveData& subject, const CurveData& cutter) {
  return Trimmed(subject, std::vector{&cutter});
}
CurveData Intersect(const CurveData& subject, const CurveData& area) {
  return Intersected(subject, std::vector{&area});
}
CurveData Weld(const CurveData& a, const CurveData& b) { return Welded(std::vector{&a, &b}); }

// The matrix leaves the shape as it is and only moves the centre from the origin to x, y.
CurveData Disc(double x, double y, double radius) {
  return Mapped(EllipseOutline({radius, radius}), {1, 0, 0, 1, x, y});
}

TEST(Areas, AreCutExactly) {
  // An edge belongs to the outside: a line along it survives Trim and vanishes from Intersect, so
  // the two share a line out without overlap. The petal is one segment that starts and ends in the
  // same node, and it gets a second node halfway, at x = 2 * 0.375 * -50 = -37.5.
  const struct {
    const char* what;
    CurveData (*operation)(const CurveData&, const CurveData&);
    const char *a, *b, *result;
  } cases[] = {
      {"a corner is cut off", Trim, kSquare, "M 50 50 L 50 150 L 150 150 L 150 50 Z",
       "M 0 0 L 0 100 L 50 100 L 50 50 L 100 50 L 100 0 Z"},
      {"squares side by side leave each other alone", Trim, kSquare,
       "M 100 0 L 100 100 L 200 100 L 200 0 Z", kSquare},
      {"and become one", Weld, kSquare, "M 100 0 L 100 100 L 200 100 L 200 0 Z",
       "M 0 0 L 0 100 L 200 100 L 200 0 Z"},
      {"nothing is left", Trim, kSquare, "M -1 -1 L -1 101 L 101 101 L 101 -1 Z", ""},
      {"a line outside of a square with a hole", Trim, "M -1 50 L 101 50",
       "M 0 0 L 0 100 L 100 100 L 100 0 Z M 30 30 L 30 70 L 70 70 L 70 30 Z",
       "M -1 50 L 0 50 M 30 50 L 70 50 M 100 50 L 101 50"},
      {"and inside", Intersect, "M -1 50 L 101 50",
       "M 0 0 L 0 100 L 100 100 L 100 0 Z M 30 30 L 30 70 L 70 70 L 70 30 Z",
       "M 0 50 L 30 50 M 70 50 L 100 50"},
      {"a line along the edge is outside", Trim, "M -10 0 L 110 0", kSquare, "M -10 0 L 110 0"},
      {"and not inside", Intersect, "M -10 0 L 110 0", kSquare, ""},
      {"a line that only touches stays whole", Trim, "M 0 -100 L 0 0 L -50 50", kSquare,
       "M 0 -100 L 0 0 L -50 50"},
      {"lines survive a weld", Weld, "M 0 0 L 10 10", kSquare,
       "M 0 0 L 10 10 M 0 0 L 0 100 L 100 100 L 100 0 Z"},
      {"a petal of one segment", Trim, "M 0 0 C 50 50 50 -50 0 0 C -50 50 -50 -50 0 0 Z",
       "M 0 -50 L 0 50 L 50 50 L 50 -50 Z",
       "M 0 0 C -25 25 -37.5 12.5 -37.5 0 C -37.5 -12.5 -25 -25 0 0 Z"},
      {"a loop in one segment", Trim, "M 0 0 C 100 100 -60 100 40 0 Z", kSquare, ""},
  };
  for (const auto& test : cases) {
    EXPECT_EQ(TextOf(test.operation(CurveOf(test.a), CurveOf(test.b))), test.result) << test.what;
  }
}

TEST(Areas, KeepCurvesThatWereNotCut) {
  const CurveData circle = Disc(0, 0, 50);
  // The cutter's edge at x = 0 runs through two nodes of the circle, so no segment is split:
  // quarters 1 and 2 remain as segments 0 and 1, equal to the last bit, and a straight side closes
  // them.
  const CurveData half = Trim(circle, CurveOf("M 0 -60 L 0 60 L 60 60 L 60 -60 Z"));
  ASSERT_EQ(half.paths.size(), 1u);
  ASSERT_EQ(half.paths[0].SegmentCount(), 3);
  for (int i = 0; i < 2; ++i) {
    const Bezier before = SegmentOf(circle.paths[0], i + 1), after = SegmentOf(half.paths[0], i);
    EXPECT_TRUE(before.start == after.start && before.control1 == after.control1 &&
                before.control2 == after.control2 && before.end == after.end);
  }
  EXPECT_TRUE(SegmentOf(half.paths[0], 2).line);

  const CurveData square = CurveOf(kSquare), disc = Disc(50, 50, 20);
  const CurveData holed = Trim(square, disc);
  ASSERT_EQ(holed.paths.size(), 2u);
  // A cutter wholly inside is added as a path of its own, and the square's path stays first.
  // Welding the disc back in must remove that path again.
  EXPECT_EQ(TextOf(holed), TextOf(square) + " " + TextOf(disc));
  EXPECT_EQ(TextOf(Weld(holed, disc)), kSquare);
  EXPECT_EQ(Trim(square, Disc(500, 0, 9)), square) << "with the names of its nodes";
}

// By the polygon clipper on chords, in square millimetres.
class ClipperArea {
 public:
  // With nothing to clip, the union only resolves the curve's own paths into rings.
  static double Of(const CurveData& curve) { return Of(ClipperLib::ctUnion, curve, {}); }
  static double Of(ClipperLib::ClipType operation, const CurveData& a, const CurveData& b) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(Chords(a), ClipperLib::ptSubject, true);
    clipper.AddPaths(Chords(b), ClipperLib::ptClip, true);
    ClipperLib::Paths rings;
    // Without a fill rule Clipper counts even-odd, so a path within another is a hole whichever
    // way it runs.
    clipper.Execute(operation, rings);
    double area = 0;
    // Clipper's area has a sign, and holes come out negative, so the sum is the net area.
    for (const ClipperLib::Path& ring : rings) area += ClipperLib::Area(ring);
    return area / (kUnits * kUnits);
  }

 private:
  // Clipper works on whole numbers, so a millimetre becomes 100000 units and an area must be
  // divided by the square of that.
  static constexpr double kUnits = 1e5;
  static ClipperLib::Paths Chords(const CurveData& curve) {
    ClipperLib::Paths rings;
    for (const CurvePath& path : curve.paths) {
      rings.emplace_back();
      for (int i = 0; i < path.SegmentCount(); ++i) {
        const Bezier segment = SegmentOf(path, i);
        const int count = segment.line ? 1 : 100;
        // The end of a segment is left out because the next one starts there. The last node of an
        // open path would be missing, so this suits closed paths only.
        for (int step = 0; step < count; ++step) {
          const TNodeSimple point = PointOf(segment, step / double(count)) * kUnits;
          rings.back().emplace_back(std::llround(point.X), std::llround(point.Y));
        }
      }
    }
    return rings;
  }
};

CurveData RandomShape(std::mt19937& random) {
  // Gives tenths from 0 to just below the limit: upTo(9) ends at 8.9.
  const auto upTo = [&](int most) { return static_cast<double>(random() % (most * 10)) / 10; };
  CurveData shape;
  // Four of the six kinds are letters, which have the hardest outlines.
  const int kind = random() % 6;
  if (kind == 0) shape = RectangleOutline({0, 20 + upTo(30), 20 + upTo(30), 0}, upTo(9));
  if (kind == 1) shape = EllipseOutline({10 + upTo(20), 10 + upTo(20)});
  if (kind > 1) {
    const char* const fonts[] = {"DejaVu Sans", "DejaVu Serif"};
    shape = TextOutline({std::string(1, "ABRSOQgea8&%@"[random() % 13]), fonts[random() % 2], 150});
  }
  // Half of the shapes stay upright, so that sides of two shapes can be parallel or lie on each
  // other.
  const double turn = random() % 2 ? 0 : upTo(6);
  return Mapped(
      shape, {std::cos(turn), std::sin(turn), -std::sin(turn), std::cos(turn), upTo(30), upTo(30)});
}

std::size_t NodesOf(const CurveData& curve) {
  std::size_t count = 0;
  for (const CurvePath& path : curve.paths) count += path.nodes.size();
  return count;
}

TEST(Areas, OfLettersAddUp) {
  // A fixed seed repeats the same numbers, so the run named in a failure can be found again.
  std::mt19937 random(1);
  for (int run = 0; run < 300; ++run) {
    SCOPED_TRACE(run);
    const CurveData a = RandomShape(random), b = RandomShape(random);
    // rest and common divide a between them, so welding them must give a back, and rest welded
    // with b must look like all.
    const CurveData rest = Trim(a, b), common = Intersect(a, b), all = Weld(a, b);
    constexpr double kNear = 0.06;  // chords of cut curves are finer
    EXPECT_NEAR(ClipperArea::Of(rest), ClipperArea::Of(ClipperLib::ctDifference, a, b), kNear);
    EXPECT_NEAR(ClipperArea::Of(common), ClipperArea::Of(ClipperLib::ctIntersection, a, b), kNear);
    EXPECT_NEAR(ClipperArea::Of(all), ClipperArea::Of(ClipperLib::ctUnion, a, b), kNear);
    // What was cut fits together again, without slits, specks and left over nodes.
    const CurveData again = Weld(rest, common);
    EXPECT_EQ(again.paths.size(), a.paths.size());
    // Two nodes more are allowed, since a cut may leave a node in the middle of a former segment.
    EXPECT_LE(NodesOf(again), NodesOf(a) + 2);
    EXPECT_NEAR(ClipperArea::Of(again), ClipperArea::Of(a), kNear);
    EXPECT_EQ(Weld(rest, b).paths.size(), all.paths.size());
  }
}

// So many areas are united in slabs.
TEST(Areas, OfALongRowBecomeOne) {
  constexpr int kRings = 400;
  std::vector<CurveData> rings;
  for (int i = 0; i < kRings; ++i) {
    CurveData ring = EllipseOutline({10, 10});
    AppendCurveData(ring, EllipseOutline({3, 3}));
    // Since 7 and 400 have no common factor, each of the 400 places is used once but out of order:
    // ring 1 stands at 105 and ring 58 at 90. Rings of radius 10 stand 15 apart, so only
    // neighbours overlap, and none reaches the next hole, which starts 12 away. That leaves one
    // outline and 400 holes.
    rings.push_back(Mapped(ring, {1, 0, 0, 1, i * 7 % kRings * 15.0, 0}));
  }
  std::vector<const CurveData*> areas;
  // The addresses are taken only now, because a growing vector may move its elements.
  for (const CurveData& ring : rings) areas.push_back(&ring);
  const CurveData row = Welded(areas);
  const CurveData two = Weld(rings[0], Mapped(rings[0], {1, 0, 0, 1, 15, 0}));
  // What one more neighbour adds to the length is the same all along the row, so two rings are
  // enough to foretell it for 400.
  const double eachMore = LengthOf(two) - LengthOf(rings[0]);
  EXPECT_EQ(row.paths.size(), kRings + 1u);
  EXPECT_NEAR(LengthOf(row), LengthOf(rings[0]) + (kRings - 1) * eachMore, 1e-4);
}

// The outline runs to and fro through all slabs.
TEST(Areas, OfALongCombLoseTheirTeeth) {
  constexpr int kTeeth = 10000;
  CurveData comb;
  AddSubPath(comb, {2 * kTeeth, 0});
  AppendLine(comb, 0, {0, 0});
  for (int tooth = 0; tooth < kTeeth; ++tooth) {
    const double x = 2 * tooth;
    // One element has to name its type, or the compiler could not deduce the type of the list.
    for (const TNodeSimple node : {{x, 20}, {x + 1, 20}, {x + 1, 10}, TNodeSimple{x + 2, 10}})
      AppendLine(comb, 0, node);
  }
  SetClosed(comb, 0, true);
  // The cutter spans the heights 12 to 15: below it remains one base with stubs, above it 10000
  // loose tips.
  const CurveData pieces = Trim(comb, RectangleOutline({-1, 15, 2 * kTeeth + 1, 12}, 0));
  ASSERT_EQ(pieces.paths.size(), kTeeth + 1u);
  double length = 0;
  for (const CurvePath& path : pieces.paths) length += LengthOf(path);
  // The base measures 2 * (20000 + 10). Each tooth adds 2 * 2 for the sides of its stub and 2 * 5
  // + 2 for its tip, which makes 200020 in all.
  EXPECT_NEAR(length, 2 * (2 * kTeeth + 10) + kTeeth * (2 * 2 + 2 * 5 + 2), 1e-3);
}

// Fonts draw the cedilla over the letter.
TEST(Areas, OfAccentedLettersHaveNoHoleWhereTheyOverlap) {
  const CurveData word = TextOutline({"A\u00c7A", "DejaVu Serif", 100});
  const CurveData letter = TextOutline({"A", "DejaVu Serif", 100});
  // Each A has an outline and a hole, and the letter between them must be a single path with its
  // cedilla: 2 + 1 + 2.
  ASSERT_EQ(word.paths.size(), 5u);
  CurveData first;
  first.paths.assign(word.paths.begin(), word.paths.begin() + 2);
  EXPECT_EQ(TextOf(first), TextOf(letter)) << "other letters stay as they were";
}

}  // namespace

// Parts of two letters, of which two crossings are the same but for rounding.
TEST(Areas, HaveNoSegmentsWithoutALength) {
  const CurveData area = CurveOf(
      "M -30.54 5.44 C -41.85 -17.76 -43.04 -17.67 -44.25 -17.49 C -44.08 -10.69 -46.04 -9.86 "
      "-47.48 -8.2 C -48.91 -6.53 -49.63 -4.26 -49.63 -1.37 Z M -12.44 -10.69 C -25.81 6.18 "
      "-24.62 9.32 -22.25 11.61 C -19.87 13.9 -16.6 15.04 -12.44 15.04 C 0.93 -1.84 -0.26 -4.98 "
      "-2.63 -7.26 Z");
  const CurveData shape = CurveOf(
      "M -32.29 4.04 L -29.76 -4.79 C -45.82 -7.28 -47.21 -6.8 -48.18 -5.83 C -49.14 -4.86 -49.63 "
      "-3.48 -49.63 -1.67 L -48.27 10.2 Z");
  // Turning both shapes alike, at 0.35 of their size, keeps the geometry but rounds the crossings
  // differently at each degree.
  for (int degrees = 0; degrees < 90; ++degrees) {
    const double across = .35 * std::cos(Radians(degrees)), up = .35 * std::sin(Radians(degrees));
    const Affine turn{across, up, -up, across, 172, 14};
    for (const CurvePath& path : Intersect(Mapped(shape, turn), Mapped(area, turn)).paths) {
      for (int i = 0; i < path.SegmentCount(); ++i)
        EXPECT_GT(ControlPolygonLength(SegmentOf(path, i)), 1e-9) << degrees;
    }
  }
}
