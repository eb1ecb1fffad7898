/*
 * Checks where sheets are put: one at a time beside the selection through CreateSheet, and all
 * together through ArrangeSheets. The expected boxes follow from the sheet size, the gap and the
 * chosen order.
 */
#include "nesting/raster/Sheets.h"

#include <gtest/gtest.h>

namespace nesting {

namespace {

TEST(Sheets, StandInTheOrderThatTheUserChose) {
  struct Case {
    int order;
    double left, bottom;
  };
  // The first sheet hangs 10 below the selection, from -100 to -150. The second then goes right,
  // left, above or below, one sheet and one gap further: 100 + 10 = 110, or -150 - 10 - 50 = -210.
  for (const Case& c : {Case{0, 110, -150}, {1, -110, -150}, {2, 0, -90}, {3, 0, -210}}) {
    NestingJob job;
    job.SelectionBox = {0, 20, 50, -90};
    TNestParameters& parameters = job.NestParams;
    parameters.Media_W = 100;
    parameters.Media_H = 50;
    parameters.Orientation_CB = c.order;
    parameters.Orientation_Dis = 10;
    Layout layout;
    for (int i = 0; i < 2; ++i) CreateSheet(job, parameters, layout);
    EXPECT_EQ(layout.Sheets[0].BoundBox, (TRectDbl{0, -100, 100, -150}));
    EXPECT_EQ(layout.Sheets[1].BoundBox.Left, c.left) << c.order;
    EXPECT_EQ(layout.Sheets[1].BoundBox.Bottom, c.bottom) << c.order;
  }
}

TEST(Sheets, AreArrangedOnThePageAndWithinTheDrawing) {
  NestingJob job;
  TNestParameters& parameters = job.NestParams;
  parameters.Media_W = 1000;
  parameters.Media_H = 500;
  parameters.Orientation_CB = 4;
  TBlock sheets(10, {parameters});
  ArrangeSheets(job, {0, 300, 200, 0}, sheets);
  TRectDbl all = TRectDbl::Empty();
  for (const TBlockSingle& sheet : sheets) all.Grow(sheet.BoundBox);
  EXPECT_EQ(all.Width(), 2100);  // two columns of five
  EXPECT_EQ(all.Height(), 2900);
  EXPECT_EQ(all.Centre(), (TNodeSimple{100, 150}));

  parameters.Orientation_CB = 0;
  // In one row 60 sheets would need at least 60,000, but only 40,000 is allowed, so the row must
  // wrap downwards.
  sheets.assign(60, {parameters});
  ArrangeSheets(job, {}, sheets);
  for (const TBlockSingle& sheet : sheets) {
    EXPECT_LE(sheet.BoundBox.Right, 20000);
    EXPECT_GE(sheet.BoundBox.Left, -20000);
  }
  EXPECT_LT(sheets[59].BoundBox.Top, sheets[0].BoundBox.Bottom);
}

}  // namespace

}  // namespace nesting
