/*
 * Drives the cost calculator opened by tool 4 through a scripted Job and checks its table, its
 * messages and the files it leaves behind. The tests that open it write its config first, and
 * price lists where they matter, because the tool takes its values from them. Rows mix prices from
 * the lists with values typed for one row, so the order of the steps decides what a row shows. The
 * encoding test needs no window and calls WritePriceList directly.
 */
#include <gtest/gtest.h>

#include <QWidget>

#include "base/Texts.h"
#include "costing/Job.h"
#include "costing/PriceList.h"
#include "desk/FrontWindow.h"

namespace costing {

namespace {

const std::string kConfig = "TCost2014Fm/config.ini", kMaterialsFile = "TCost2014Fm/material.ini";

TEST(PriceListCost, PricesByTheListsAndTheParameters) {
  Job job;
  Job::Write(kConfig, "[Form]\nStartNewFunction=0\nServiceType=1\nBlockHeightIncrement=0,05\n");
  Job::Write(kMaterialsFile, "Film = 10\nFoam = ask\nSheet=20\n");
  Job::Write("TCost2014Fm/service.ini", "Cut=2\n");
  // Taken before the tool runs, so that the comparisons below show the drawing unchanged although
  // the warning speaks of a conversion.
  const Lines steps = job.Steps(), shapes = job.Shapes();
  job.Tool(4);
  EXPECT_EQ(job.Messages(), Lines{"warning: Selection was converted to curves!"});
  EXPECT_EQ(job.Steps(), steps);
  EXPECT_EQ(job.Shapes(), shapes);
  // Film at 10 times 0.15 is 1.50, Cut at 2 times 0.60 is 1.20, and together they make 2.70.
  EXPECT_EQ(job.Table("ListBox1").front(), "1\tBlue\t0.15\tFilm \t1.50\t0.60\tCut\t1.20\t2.70");

  // Sheet brings its 20, and Foam, whose price is a word, leaves it in place: 0.15 times 20 gives
  // the 3.00 beside Foam below.
  job.Perform("--mouse ListBox1[2,2]=double --set PriceMaterialName=#3 --set PriceMaterialName=#2");
  // The keys of the next step go to the widget with the focus, so the typed 4 becomes the service
  // price: 0.60 times 4 is 2.40.
  job.Do([] { FrontWindow()->findChild<QWidget*>("PriceServicePrice")->setFocus(); });
  job.Perform("--key Ctrl+A --key 4 --key Escape --key Escape");  // takes the panel's values
  job.Perform("--select frame --press Add");
  EXPECT_EQ(job.Table("ListBox1")[1], "2\tRed\t0.15\tFoam \t3.00\t0.60\tCut\t2.40\t5.40");

  job.Perform("--press SpeedButton1 --set MaterialType=#2 --set BlockMinHeight=0.07");
  job.Perform("--set ServiceType=Area --set 'PageControl1=Show information' --set ShowColumn3=0");
  job.Press("SpeedButton1");
  EXPECT_EQ(job.Table("ListBox1").back(), "\tCommon\t0.21\t2.80\t0.04\t\t0.12\t2.92");
}

TEST(PriceListCost, FollowsAnEditedListInEveryWindow) {
  Job job;
  Job::Write(kConfig, "[Form]\nStartNewFunction=0\n");
  Job::Write(kMaterialsFile, "Film = 10\n");
  job.Perform("--tool 4 --mouse ListBox1[2,2]=double --set PriceMaterialPrice=5 --key Escape");
  job.Perform(
      "--tool 4 --press SpeedButton1 --set ServiceType=Perimeter --set PageControl1=Prices");
  job.Perform("--press Button1 --set MaterialPrices=Film=30 --key Escape --press SpeedButton1");
  // The sums fit two areas of 0.10: both at 30 make 6.00 here, and in the first window 0.10 at 30
  // plus 0.10 at 5 make 3.50.
  EXPECT_EQ(job.Get("ListBox1[4,5]"), "6.00");
  EXPECT_TRUE(job.Get("OutdatedLabel").starts_with("The perimeters have not been measured."));
  job.Press("Close");
  EXPECT_EQ(job.Get("ListBox1[4,5]"), "3.50");  // The second row has a price of its own.
}

TEST(PriceListCost, NamesThePricesThatAreNoPlainNumbers) {
  Job job;
  Job::Write(kConfig, "[Form]\nStartNewFunction=0\n");
  // A comma before three digits may separate thousands, so 1,250 is named, while 12,5 passes as a
  // decimal. The blank line is not reported.
  Job::Write(kMaterialsFile, "Brass = 1,250\nFilm = 12,5\n\nFoam = 63 $\nTin 7\nSteel=1,250.00\n");
  Job::Write("TCost2014Fm/service.ini", "Cut=2\nBend=\n");
  job.Perform(
      "--tool 4 --press SpeedButton1 --set PageControl1=Prices --press Button1 --key Escape");
  EXPECT_EQ(job.Messages(),
            Lines{"warning: Type these prices as plain numbers, without a thousands separator:\n"
                  "Brass = 1,250\nFoam = 63 $\nTin 7\nSteel=1,250.00\nBend=\n"});
}

TEST(PriceListCost, OpensNothingAfterAFailure) {
  Job job;
  Job::Write(kConfig, "[Form]\nStartNewFunction=0\nServiceType=1\n");
  job.Perform("--fail *:1 --tool 4");
  EXPECT_EQ(job.Messages(), Lines{"error: " + std::string(texts::kNotConverted)});
  EXPECT_THROW(job.Get("ListBox1"), StepError);
}

TEST(PriceListCost, SavesOnlyWhatWasEdited) {
  Job job;
  Job::Write(kConfig, "[Form]\nStartNewFunction=0\n");
  job.Tool(4);
  EXPECT_EQ(job.Get("ListBox1[1,4]"), "Material");
  job.Press("Close");
  EXPECT_EQ(Job::Read(kConfig), "[Form]\nStartNewFunction=0\n");

  job.Perform("--tool 4 --press SpeedButton1 --tool 4 --press SpeedButton1");
  job.Perform("--set PageControl1=Prices --press Button1 --set MaterialPrices=Film=7 --key Escape");
  EXPECT_EQ(job.Get("MaterialPrices"), "Film=7\n");
  job.Perform("--press Close --set StartNewFunction=1 --press Close --tool 4");
  EXPECT_EQ(Job::Read(kMaterialsFile), "Film=7\r\n");
  EXPECT_EQ(job.Window(), "Zelk - Cost calculator");
}

TEST(PriceListCost, ListsKeepTheirEncodingWhereItCanHoldThem) {
  const Job job;
  // Single bytes are kept while they can hold the letter, as FC does for ü; я needs UTF-8 with a
  // byte order mark. A UTF-16 file stays one, and its expected text is given a length of 8 because
  // the first zero byte would end it otherwise.
  const struct {
    std::string before, lines, after;
  } cases[] = {
      {"a=1", "ü=1", "\xFC=1\r\n"},
      {"a=1", "я=1", "\xEF\xBB\xBFя=1\r\n"},
      {"\xFF\xFE", "a", std::string("\xFF\xFE\x61\0\r\0\n\0", 8)},
  };
  for (const auto& one : cases) {
    Job::Write(kMaterialsFile, one.before);
    WritePriceList(kMaterialList, one.lines);
    EXPECT_EQ(Job::Read(kMaterialsFile), one.after);
  }
}

}  // namespace

}  // namespace costing
