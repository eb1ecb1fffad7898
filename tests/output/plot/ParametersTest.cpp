/*
 * Checks that LoadPlotParameters brings odd entries of the ini files within the limits of their
 * fields.
 */
#include "output/plot/Parameters.h"

#include <gtest/gtest.h>

#include "ScratchFolder.h"

namespace output {

namespace {

TEST(PlotParameters, BringsStoredValuesWithinTheirLimits) {
  const ScratchFolder folder;
  folder.Write(kPlottersFile,
               "[A]\nHPGLTERM=\nKnifeOffset=2.5\nScaleFactorX=120\nScaleFactorY=80\n"
               "MediaWidth=609,6\nMediaHeight=1e300\n"
               "[B]\nKnifeOffset=-0.1\nScaleFactorLock=0\nScaleFactorX=30\nRotateAxis=perhaps\n");
  folder.Write(kProfilesFile, "[P]\nSortBlockHeight=0\nRollDownVal=-5\nCurveQualityCombo=9\n");
  const TParameters a = LoadPlotParameters("A", "P"), b = LoadPlotParameters("B", "");
  EXPECT_EQ(a.HPGL.DEV + a.HPGL.TERM + b.HPGL.TERM, "  ;");
  EXPECT_EQ(std::tuple(a.KnifeOffset, b.KnifeOffset), std::tuple(1, 0));
  // The locked scale of A takes 120 from ScaleFactorX over its own 80. B is unlocked, so 30 rises
  // to 50 and the missing ScaleFactorY is 100.
  EXPECT_EQ(std::tuple(a.ScaleFactorY, b.ScaleFactorX, b.ScaleFactorY), std::tuple(120, 50, 100));
  // A decimal comma is read too: 609,6 rounds to 610.
  EXPECT_EQ(std::tuple(a.MediaWidth, a.MediaHeight), std::tuple(610, 1000));
  EXPECT_TRUE(b.RotateAxis);
  EXPECT_EQ(std::tuple(a.SortBlockHeight, a.RollDownValue), std::tuple(1, 0));
  EXPECT_EQ(a.CurveQualityCombo, CurveQuality::kDraft);
  EXPECT_EQ(b.CurveQualityCombo, CurveQuality::kGood);
}

}  // namespace

}  // namespace output
