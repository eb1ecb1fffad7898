// What other trades may rely on, judged by the geometry of the lines.
#include "centerline/CenterLine.h"

#include <gtest/gtest.h>

#include <numbers>

#include "Figures.h"

namespace centerline {

namespace {

// Gives the tests their tolerance: one cell is the length of the outline divided by this, about
// 10.3 for a length of 3000.
constexpr double kCells = 290;  // along the longer side of an outline

// Samples each path at 301 evenly spaced places, both ends included. The spacing grows with the
// path, and on a closed path the first and last samples coincide.
TNodeSimpleArr PointsOn(const TZelkOneCurve& lines) {
  constexpr int kOnEach = 300;
  TNodeSimpleArr points;
  for (const TZelkOnePath& path : lines.Path) {
    for (int i = 0; i <= kOnEach; ++i)
      points.push_back(path.GetPointPositionAt_New(path.Length() * i / kOnEach));
  }
  return points;
}

// Measures one way only: a short line that lies on a long one gives 0, although the long one is
// mostly uncovered. Swap the arguments to find gaps. No points also give 0, so check for paths
// first where that matters.
double FarthestOf(const TNodeSimpleArr& points, const TZelkOneCurve& from) {
  double farthest = 0;
  for (const TNodeSimple point : points) farthest = std::max(farthest, from.DistanceToPoint(point));
  return farthest;
}

double LengthOf(const TZelkOneCurve& lines) {
  double length = 0;
  for (const TZelkOnePath& path : lines.Path) length += path.Length();
  return length;
}

TEST(CenterLine, LiesInsideEveryLetterAndMissesNoStroke) {
  constexpr double kStrokeWidth = 14;
  for (const std::string_view font : {"DejaVu Sans", "DejaVu Serif"}) {
    const std::vector<TZelkOneCurve> letters = LettersOf(font);
    for (std::size_t i = 0; i < letters.size(); ++i) {
      SCOPED_TRACE(std::string(font) + " " + kLetters[i]);
      const TZelkOneCurve lines = CenterLineOfCurve(letters[i]);
      ASSERT_TRUE(lines.HasPath());
      const auto inside = [&](TNodeSimple point) { return letters[i].IsPointInsideCurve(point); };
      // Sampling the centre line catches parts that leave the letter. The next check goes the
      // other way, from the letter's contour to the line, and catches strokes that were left out.
      EXPECT_TRUE(std::ranges::all_of(PointsOn(lines), inside));
      const bool hasDot = kLetters[i] == 'i' || kLetters[i] == 'j';
      // The limit is 1.5 * 14 = 21 for most letters, and 42 for those with a dot, whose dot may
      // get no line of its own.
      EXPECT_LT(FarthestOf(PointsOn(letters[i]), lines), (hasDot ? 3 : 1.5) * kStrokeWidth);
    }
  }
}

TEST(CenterLine, OfAnEvenStrokeIsItsMiddleAtAnySizeAndPlace) {
  for (const double length : {8.0, 3000.0}) {
    for (const TNodeSimple centre : {TNodeSimple{0, 0}, {-731.3, 52.7}, {900000, -400000}}) {
      for (const double degrees : {0, 17, 45, 90, 120}) {
        SCOPED_TRACE(testing::Message() << length << " at " << centre.X << " by " << degrees);
        // Both coordinates count in half lengths from the centre, before the turn. With length 8,
        // at(1, 0.1) is 4 along and 0.4 across, so the stroke is 0.8 wide, a tenth of its length.
        const auto at = [&](double along, double across) {
          return RotatePoint(centre, centre + TNodeSimple{along, across} * (length / 2),
                             degrees * std::numbers::pi / 180);
        };
        TZelkOneCurve middle;
        middle.AddPathLine(at(-1, 0), at(1, 0));
        const TZelkOneCurve lines =
            CenterLineOfCurve(Polygon({at(-1, -0.1), at(1, -0.1), at(1, 0.1), at(-1, 0.1)}));
        ASSERT_EQ(lines.PathCount(), 1);
        // Two cells of tolerance scale with the figure: about 0.055 for length 8 and 20.7 for
        // length 3000.
        EXPECT_LT(FarthestOf(PointsOn(lines), middle), 2 * length / kCells);
        // One width is a tenth of the length, so losing one at both ends leaves 0.8 of it.
        EXPECT_GT(LengthOf(lines), 0.8 * length);  // It may end a whole width early.
      }
    }
  }
}

TEST(CenterLine, OfARingIsOneClosedLine) {
  for (const double inner : {20, 35, 40, 47}) {
    SCOPED_TRACE(inner);
    const TZelkOneCurve lines = CenterLineOfCurve(Ring({70, -20}, 50, inner));
    ASSERT_EQ(lines.PathCount(), 1);
    EXPECT_TRUE(lines.Path[0].Closed());
    TZelkOneCurve middle;
    middle.AddPathCircle({70, -20}, (50 + inner) / 2);
    // For an inner radius of 20 this allows 3, and for 47 the floor of 1.5 applies instead of 0.3.
    const double allowed = std::max(1.5, 0.1 * (50 - inner));  // A wide ring wears unevenly.
    EXPECT_LT(FarthestOf(PointsOn(lines), middle), allowed);
    // The first check alone would accept a line that covers just part of the ring; this one finds
    // the missing part.
    EXPECT_LT(FarthestOf(PointsOn(middle), lines), allowed);
  }
}

// A skeleton sags at a junction and cuts a corner, here by several millimetres.
TEST(CenterLine, KeepsStrokesStraightWhereTheyMeet) {
  struct Case {
    std::string_view name;
    TNodeSimpleArr outline;
    TNodeSimple meeting;
    TNodeSimpleArr ends;
  };
  const Case cases[] = {
      {"T",
       {{42, 0}, {58, 0}, {58, 84}, {100, 84}, {100, 100}, {0, 100}, {0, 84}, {42, 84}},
       {50, 92},
       {{8, 92}, {92, 92}, {50, 8}}},
      {"L", {{0, 0}, {80, 0}, {80, 16}, {16, 16}, {16, 100}, {0, 100}}, {8, 8}, {{72, 8}, {8, 92}}},
      {"+",
       {{42, 0},
        {58, 0},
        {58, 42},
        {100, 42},
        {100, 58},
        {58, 58},
        {58, 100},
        {42, 100},
        {42, 58},
        {0, 58},
        {0, 42},
        {42, 42}},
       {50, 50},
       {{50, 8}, {92, 50}, {50, 92}, {8, 50}}}};
  for (const Case& figure : cases) {
    SCOPED_TRACE(figure.name);
    TZelkOneCurve strokes;
    for (const TNodeSimple end : figure.ends) strokes.AddPathLine(figure.meeting, end);
    const TZelkOneCurve lines = CenterLineOfCurve(Polygon(figure.outline));
    // The two arms of the L make one path round the corner. The T and the cross both give two, as
    // strokes that run straight on through the meeting point stay whole.
    EXPECT_EQ(lines.PathCount(), figure.ends.size() == 2 ? 1 : 2);
    EXPECT_LT(FarthestOf(PointsOn(lines), strokes), 1);
    EXPECT_LT(lines.DistanceToPoint(figure.meeting), 1);
    // The ends listed lie 8 inside the outline, half the stroke width of 16, so a further 8 makes
    // one whole width.
    EXPECT_LT(FarthestOf(figure.ends, lines), 8);  // A line may end a whole width early.
    // Spurs could lie close to the strokes and pass the distance checks, but they would add
    // length.
    EXPECT_LT(LengthOf(lines), LengthOf(strokes) + 1);
  }
}

TEST(CenterLine, GivesEachContourItsOwnHolesNarrowestFirst) {
  TZelkOneCurve framed = Ring({0, 0}, 100, 85);
  for (const TZelkOnePath& path : Ring({10, 0}, 40, 30).Path) framed.AddPath(path);
  framed.AddPathLine({-200, 0}, {200, 0});
  const TZelkOneCurve lines = CenterLineOfCurve(framed);
  ASSERT_EQ(lines.PathCount(), 2);
  // The inner ring has a wall of 10 and comes first although it was added last; its middle circle
  // has a diameter of 40 + 30 = 70. The outer wall is 15, with a diameter of 100 + 85 = 185. The
  // open line adds no path.
  EXPECT_NEAR(lines.Path[0].Width(), 70, 2);
  EXPECT_NEAR(lines.Path[1].Width(), 185, 4);
}

TEST(CenterLine, TakesALetterThatStartsInItsNeighbourForNoHole) {
  TZelkOneCurve crossed = Polygon({{0, 0}, {10, 0}, {10, 100}, {0, 100}});
  // This bar starts at (5, 45), inside the upright one, but reaches out to x = 105. Testing its
  // first point alone would take it for a hole.
  crossed.AddPath(Polygon({{5, 45}, {105, 45}, {105, 55}, {5, 55}}).Path[0]);
  const TZelkOneCurve lines = CenterLineOfCurve(crossed);
  ASSERT_EQ(lines.PathCount(), 2);
  EXPECT_GT(lines.Path[0].Height(), 80);
  EXPECT_GT(lines.Path[1].Width(), 80);
}

TEST(CenterLine, IsEmptyWhereThereIsNoStroke) {
  TZelkOneCurve open;
  open.AddPolyLineFromNodesArray(TNodeSimpleArr{{0, 0}, {100, 0}, {100, 10}, {0, 10}});
  // The strip that is 0.6 high covers fewer than two cells, as a cell is 100 / 290 = 0.34 here.
  // The solid square at the end is as wide as it is long and has no stroke to follow.
  const TZelkOneCurve nothing[] = {{},
                                   open,
                                   Polygon({{0, 5}, {100, 5}}),
                                   Polygon({{5, 5}, {5, 5}}),
                                   Polygon({{0, 0}, {100, 100}}),
                                   Polygon({{0, 0}, {100, 0}, {100, 0.6}, {0, 0.6}}),
                                   Polygon({{0, 0}, {100, 0}, {100, 100}, {0, 100}})};
  for (const TZelkOneCurve& curve : nothing)
    EXPECT_FALSE(CenterLineOfCurve(curve).HasPath()) << &curve - nothing;
}

TEST(CenterLine, OfManyCurvesComesInTheirOrderOrNotAtAll) {
  std::vector<TZelkOneCurve> curves = LettersOf("DejaVu Sans");
  // An empty curve in the middle must keep its place, or all later results would shift by one.
  curves[3] = {};
  Progress unseen;
  const std::vector<TZelkOneCurve> lines = CenterLinesOfCurves(curves, unseen);
  ASSERT_EQ(lines.size(), curves.size());
  // The points must be exactly equal, so handling many curves together may not change a result
  // even slightly.
  for (std::size_t i = 0; i < curves.size(); ++i)
    EXPECT_EQ(PointsOn(lines[i]), PointsOn(CenterLineOfCurve(curves[i]))) << i;

  Progress stopping([](int) { return false; });
  const std::vector<TZelkOneCurve> stopped = CenterLinesOfCurves(curves, stopping);
  // A stopped run still returns one entry for each curve, but all are empty, so callers never get
  // half of the results.
  EXPECT_EQ(stopped.size(), curves.size());
  EXPECT_TRUE(std::ranges::none_of(stopped, &TZelkOneCurve::HasPath));
}

}  // namespace

}  // namespace centerline
