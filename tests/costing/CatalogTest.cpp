#include "costing/catalog/Catalog.h"

#include <gtest/gtest.h>

#include <QWidget>

#include "costing/Job.h"
#include "desk/FrontWindow.h"

namespace costing {

namespace {

namespace fs = std::filesystem;

const std::string kMaterials = "TCost2019Fm/materials.ini", kServices = "TCost2019Fm/services.ini";

TCatalog Stored() {
  TCatalog catalog;
  catalog.LoadFromFile(kCatalogFolder);
  return catalog;
}

TEST(Catalog, ComesBackAsItWasSaved) {
  Job job;
  TCatalog catalog;
  catalog.FMaterials.push_back({7,
                                "Плёнка [3]",
                                12.5,
                                255,
                                ColorSource::kOutline,
                                MaterialMeasure::kSquare,
                                {1, 2},
                                {3, 4},
                                {5, 6.25}});
  catalog.FServices.push_back(
      {1, "Cut", 0.004, 9, ColorSource::kOutline, ServiceMeasure::kPerimeter, {1, 2}, true, 60, 3});
  catalog.SaveToFile(kCatalogFolder);
  catalog.FMaterials[1].mIndex = 1;
  EXPECT_EQ(Stored().FMaterials, catalog.FMaterials);
  EXPECT_EQ(Stored().FServices, catalog.FServices);
  EXPECT_TRUE(Job::Read(kServices).starts_with("[0]\r\nsIndex=0\r\nsName=default\r\nsPrice=1\r\n"));
}

TEST(Catalog, StartsFromThePriceListsUntilItHasFiles) {
  Job job;
  Job::Write("TCost2014Fm/material.ini", "Vinyl=12,5\r\nVINYL=3\r\nFoam=abc\r\nnothing\r\n");
  Job::Write("TCost2014Fm/service.ini", "Cut = 2");
  const std::vector<TMaterial> imported{
      {0, "Vinyl", 12.5, 0}, {1, "VINYL", 12.5, 0}, {2, "Foam", 0, 0}, {3, "", 0, 0}};
  EXPECT_EQ(Stored().FMaterials, imported);

  Job::Write(kMaterials, "[7]\nmPrice=2,5\n[3]\nmPrice=x\n[4]\nmPrice=1e300\n");
  EXPECT_EQ(Stored().FMaterials, (std::vector<TMaterial>{{0, "0", 2.5}, {1, "1", 0}, {2, "2", 0}}));
  EXPECT_EQ(Stored().FServices,
            (std::vector<TService>{{.sName = "Cut ", .sPrice = 2, .sColor = 0, .sTimeCost = 0}}));
}

TEST(Catalog, KeepsACopyOfADamagedFile) {
  for (const std::string damaged : {"[0]\nmName=Film\nmPrice=1.234,50\n", "0]\nmName=Film\n"}) {
    Job job;
    Job::Write(kMaterials, damaged);
    job.Perform("--tool 4 --press SpeedButton1 --key Escape");
    EXPECT_EQ(Job::Read(kMaterials), damaged);
    job.Perform("--press SpeedButton1 --set PageControl1=Material --set mPrice=3 --key Escape");
    EXPECT_EQ(Job::Read(kMaterials + ".1.bak"), damaged);
    EXPECT_FALSE(fs::exists(Job::Path(kMaterials + ".2.bak")));
    EXPECT_EQ(Stored().FMaterials[0].mPrice, 3);
  }
}

TEST(Catalog, EscapeTakesBackWhatWasTyped) {
  Job job;
  job.Perform("--tool 4 --press SpeedButton1 --set PageControl1=Material");
  for (const char* field : {"mName", "mPrice"}) {
    job.Do([=] { FrontWindow()->findChild<QWidget*>(field)->setFocus(); });
    job.Perform("--key Ctrl+A --key 7 --key Escape");
  }
  job.Key("Escape");
  EXPECT_EQ(Stored().FMaterials, TCatalog().FMaterials);
}

TEST(Catalog, TellsOfAFileWithoutEntries) {
  Job job;
  Job::Write(kMaterials, std::string(400, '\0'));
  job.Tool(4);
  EXPECT_EQ(job.Messages(), Lines{"error: This file holds no prices. Enter them anew, or mend the "
                                  "file: " +
                                  Job::Path(kMaterials).string()});
  Job::Write(kMaterials, "\r\n");
  job.Tool(4);
  EXPECT_EQ(job.Messages(), Lines{});
}

TEST(Catalog, SavesTheRestWhenAFileIsProtected) {
  Job job;
  TCatalog().SaveToFile(kCatalogFolder);
  const std::string before = Job::Read(kMaterials);
  fs::permissions(Job::Path(kMaterials), fs::perms::owner_read);
  job.Perform("--tool 4 --press SpeedButton1 --press Close");
  EXPECT_EQ(job.Messages(), Lines{});

  job.Perform("--press SpeedButton1 --set PageControl1=Material --set mPrice=3");
  job.Perform("--set PageControl1=Service --set sPrice=4 --set ecUnits=M --press Close");
  EXPECT_EQ(job.Messages(),
            Lines{"error: The file can't be written: " + Job::Path(kMaterials).string()});
  EXPECT_EQ(Job::Read(kMaterials), before);
  EXPECT_EQ(Stored().FServices[0].sPrice, 4);
  EXPECT_NE(Job::Read("TCost2019Fm/config.ini").find("ecUnits=0"), std::string::npos);
}

TEST(Catalog, NeverReplacesAFileThatItCouldNotRead) {
  Job job;
  fs::create_directories(Job::Path(kMaterials));
  job.Perform("--tool 4 --press SpeedButton1");
  EXPECT_EQ(job.Messages().at(0),
            "error: The file can't be read: " + Job::Path(kMaterials).string());
  fs::remove(Job::Path(kMaterials));
  Job::Write(kMaterials, "[0]\nmName=Film\n");
  job.Press("Close");
  EXPECT_EQ(job.Messages().size(), 1);
  EXPECT_EQ(Job::Read(kMaterials), "[0]\nmName=Film\n");
}

TEST(Catalog, IsEditedInTheOptions) {
  Job job;
  Job::Write(kMaterials, "[0]\nmName=b\nmMinimumSizeW=20000\n[1]\nmName=x\n[2]\nmName=B\n");
  job.Perform("--tool 4 --press SpeedButton1 --set PageControl1=Material --press Remove1");
  job.Perform("--mouse mList[2,1] --press Remove1 --press Add1");
  EXPECT_EQ(job.Table("mList"), (Lines{"b\t0", "B\t0", "3\t0"}));
  job.Key("A");  // The new row is chosen, and its name is typed next.
  job.Perform("--set mAddToEachDimW=1 --set ecUnits=M");
  EXPECT_EQ(job.Get("mAddToEachDimW"), "0.025");
  job.Perform("--answer #00ff00 --press mColorImage --answer Cancel --press mColorImage");
  job.Press("Sort1");
  EXPECT_EQ(job.Table("mList"), (Lines{"B\t0", "a\t0", "b\t0"}));
  EXPECT_EQ(job.Get("mName"), "b");

  job.Perform("--set PageControl1=Service --set sCalculateAs=Area");
  EXPECT_THROW(job.Set("sAddToEachDimH", "1"), StepError);
  job.Press("Close");
  EXPECT_NE(Job::Read(kMaterials).find("mIndex=3\r\nmName=a"), std::string::npos);
  EXPECT_EQ(Stored().FMaterials[1].mColor, 0x00ff00);
  EXPECT_DOUBLE_EQ(Stored().FMaterials[1].mAddToEachDim.W, 25.4);
  EXPECT_EQ(Stored().FMaterials[2].mMinimumSize.W, 20000);  // It was only looked at.
}

TEST(Catalog, OrdersNamesByCodeUnits) {
  EXPECT_EQ(CompareNames("", ""), 0);
  EXPECT_EQ(CompareNames("abc", "ab"), 2);
  EXPECT_EQ(CompareNames("z", "é"), 1);
  EXPECT_EQ(CompareNames("\U0001F600", "\uFF21"), 1);  // In UTF-8 it would come second.
}

}  // namespace

}  // namespace costing
