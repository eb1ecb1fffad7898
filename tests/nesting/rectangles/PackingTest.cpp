/*
 * Runs four ways of packing boxes on sheets over the same jobs and holds each result to the same
 * rules. AllVariants collects the results, BoxAt turns a stored position back into a rectangle,
 * and ExpectSound uses these rectangles to check bounds, overlap and the reported length. Further
 * cases cover exact fits, the rule that each way follows, repeatable searches and early stopping.
 */
#include "nesting/rectangles/Packing.h"

#include <gtest/gtest.h>

#include "base/Random.h"
#include "base/Watch.h"
#include "nesting/RandomJobs.h"

namespace nesting {

namespace {

// The order matters, because the cases below pick variants by index: 0 swap search, 1 gap fill, 2
// shelves, 3 shuffle search.
std::vector<TNestResult> AllVariants(const PackingJob& job) {
  Progress unseen;
  return {PackBySwapSearch(job, unseen), PackByGapFill(job), PackByShelves(job),
          PackByShuffleSearch(job, unseen)};
}

// X and Y are the lower left corner of the box as it lies, so a rotated box only swaps its width
// and height.
TRectDbl BoxAt(const PackingJob& job, const TNestResult& result, std::size_t box) {
  const TPosition& at = result.Position[box];
  const auto [width, height] = job.NestBoxes[box];
  return {1.0 * at.X, 1.0 * at.Y + (at.Rotated ? width : height),
          1.0 * at.X + (at.Rotated ? height : width), 1.0 * at.Y};
}

// Works out the length afresh and compares it with the reported one. Sheets count as stacked: a
// box whose top is at 5 on sheet 2 reaches two sheet heights plus 5. Unplaced boxes are counted
// and skip the other checks.
void ExpectSound(const PackingJob& job, const TNestResult& result) {
  UsedLength length;
  for (std::size_t i = 0; i < job.NestBoxes.size(); ++i) {
    const TPosition& at = result.Position[i];
    length.unplaced += !at.Placed;
    if (!at.Placed) continue;
    const TRectDbl box = BoxAt(job, result, i);
    length.top = std::max(
        length.top, static_cast<std::int64_t>(1.0 * at.Sheet * job.SheetHeightUnits + box.Top));
    ASSERT_FALSE(job.BinFixAngle && at.Rotated);
    ASSERT_TRUE(box.Left >= 0 && box.Right <= job.SheetWidthUnits);
    ASSERT_TRUE(box.Bottom >= 0 && box.Top <= job.SheetHeightUnits);
    for (std::size_t other = 0; other < i; ++other) {
      if (!result.Position[other].Placed || result.Position[other].Sheet != at.Sheet) continue;
      // Boxes may touch, hence the margin of -0.5 in place of zero.
      ASSERT_FALSE(RectsOverlap(box, BoxAt(job, result, other), -0.5));
    }
  }
  EXPECT_EQ(result.Length, length);
}

TEST(Packing, BoxesLieApartOnTheirSheetsAndOnlyOversizedOnesAreLeft) {
  for (unsigned seed = 0; seed < 300; ++seed) {
    SCOPED_TRACE(seed);
    Draw draw(seed);
    const int grain = draw.Of({1, 400, 10'000});  // Coarse sizes make edges meet.
    PackingJob job{draw.Of({60'000, 100'000}), draw.Of({60'000, 100'000}), {}, 3, draw.OneIn(3)};
    const int longest = draw.Of({20'000, 50'000, 110'000});
    const auto side = [&] { return grain * (1 + draw.Below(longest / grain)); };
    int oversized = 0;
    for (int count = 1 + draw.Below(80); count > 0; --count) {
      const auto [w, h] = job.NestBoxes.emplace_back(TSingleShapeData{side(), side()});
      // A box is oversized when it does not fit upright and turning is forbidden or does not help.
      // On a sheet of 60,000 by 100,000, a box of 70,000 by 50,000 counts only if BinFixAngle is
      // set.
      oversized += (w > job.SheetWidthUnits || h > job.SheetHeightUnits) &&
                   (job.BinFixAngle || h > job.SheetWidthUnits || w > job.SheetHeightUnits);
    }
    const std::vector<TNestResult> results = AllVariants(job);
    for (const TNestResult& result : results) ExpectSound(job, result);
    // Shelves, variant 2, may leave more boxes over, so only the soundness of its result is
    // checked.
    for (const int variant : {0, 1, 3}) EXPECT_EQ(results[variant].Length.unplaced, oversized);
  }
}

TEST(Packing, PartsThatFillSheetsExactlyNeedNoFurtherOne) {
  // With 200 sheets the length is 3,000,000,000, more than a 32-bit int holds.
  for (const int sheets : {1, 200}) {
    const PackingJob job{15'000'000, 15'000'000,
                         std::vector<TSingleShapeData>(2 * sheets, {15'000'000, 7'500'000})};
    for (const TNestResult& result : AllVariants(job))
      EXPECT_EQ(result.Length, (UsedLength{0, std::int64_t{15'000'000} * sheets}));
  }
}

// The diagonals are about 72,100, 36,400 and 36,060 for the second, third and first box. Turned
// upright they are 40,000, 10,000 and 20,000 wide, which gives the left edges 0, 40,000 and
// 50,000. In the gap fill, 40,000 stays free beside the widest box, so the box of 35,000 goes in
// before the one of 30,000.
TEST(Packing, EachVariantFollowsItsOwnRule) {
  const PackingJob job{100'000, 100'000, {{30'000, 20'000}, {60'000, 40'000}, {35'000, 10'000}}};
  const std::vector<TNestResult> results = AllVariants(job);
  // The greedy placement stands the boxes side by side, the longest diagonal first.
  EXPECT_EQ(results[0].Position,
            (std::vector<TPosition>{
                {true, 0, 50'000, 0, true}, {true, 0, 0, 0, true}, {true, 0, 40'000, 0, true}}));
  // The gaps take the widest box that they can.
  EXPECT_EQ(results[1].Position, (std::vector<TPosition>{{true, 0, 60'000, 10'000, false},
                                                         {true, 0, 0, 0, false},
                                                         {true, 0, 60'000, 0, false}}));
  // The gap fill reaches a height of 40,000 and the greedy placement 60,000.
  Progress unseen;
  EXPECT_EQ(BestPacking(job, unseen).Position, results[1].Position);
}

TEST(Packing, SearchesImproveAndRepeatWithTheirSeed) {
  Draw draw(1);
  PackingJob job{1'000'000, 1'000'000};
  for (int i = 0; i < 12; ++i)
    job.NestBoxes.push_back({50'000 + draw.Below(300'000), 50'000 + draw.Below(300'000)});
  Progress unseen;
  for (const auto search : {PackBySwapSearch, PackByShuffleSearch}) {
    const auto with = [&](int trials) {
      job.Genetics_BinCount = trials;
      // Both searches draw from the shared random source, so it is seeded anew before each run;
      // otherwise two equal calls could differ.
      SeedRandom(1);
      // A call through a function pointer has no default arguments, so the third one is written
      // out.
      return search(job, unseen, {});
    };
    EXPECT_LT(with(500).Length, with(0).Length);
    EXPECT_EQ(with(500).Position, with(500).Position);
  }
}

TEST(Packing, EachWayEndsAsSoonAsTheUserWants) {
  Draw draw(1);
  PackingJob job{3'000'000, 2'000'000};
  for (int i = 0; i < 10'000; ++i)
    job.NestBoxes.push_back({10'000 + draw.Below(100'000), 10'000 + draw.Below(100'000)});
  Progress unseen;
  // The gap fill and the shelves take no Progress, so only the watch can end them.
  const std::function<void()> ways[] = {[&] { PackBySwapSearch(job, unseen); },
                                        [&] { PackByGapFill(job); }, [&] { PackByShelves(job); },
                                        [&] { PackByShuffleSearch(job, unseen); }};
  for (const auto& pack : ways) {
    const Watch watch([] { return false; });
    EXPECT_THROW(pack(), WorkStopped);
  }
}

}  // namespace

}  // namespace nesting
