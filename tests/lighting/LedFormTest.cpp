#include <gtest/gtest.h>

#include "base/Paths.h"
#include "base/SafeFile.h"
#include "curves/CurveMeasure.h"
#include "lighting/Sign.h"
#include "lighting/led/Catalog.h"

namespace lighting {

namespace {

std::filesystem::path CatalogFile() {
  return ProductPath("C:/Zelk/Zelk/ini/TLED2014Fm/Catalog.ini");
}

// The catalogue has a module of 20 x 10 mm and a red diode, and the LED window is open.
class Workshop : public Sign {
 public:
  Workshop() {
    WriteFileSafely(CatalogFile(),
                    "[0]\nID=26\nName=Module\nWidth=20\nCn=3\nRn=2\nDiameter=2\nPower=0,72\n"
                    "Price=2.5\n[1]\nType=1\nColor=2\n");
    Draw("line", "M 0 0 L 0 100");
    Draw("box", "M 200 0 L 300 0 L 300 100 L 200 100 Z");
    Perform("--tool 11 --set FBetweenCenters=Center --set ACF_dx=30");
  }
};

TEST(LedCatalog, ReadsNamesOfShapes) {
  const TLedList list{{{.ID = 3}, {.ID = 26}, {.ID = 26}, {.ID = 65536}}};
  for (const char* name : {"LED-001A00", "LED-001a00", "LED-001AXY"})
    EXPECT_EQ(LEDIndexFromShapeName(list, name), 1) << name;
  for (const char* name : {"LED-1A00", "led-001A00", "LED-00G100", "LED-000400", "LED-1000000"})
    EXPECT_EQ(LEDIndexFromShapeName(list, name), -1) << name;
}

TEST(LedCatalog, KeepsWhatTheUserEdits) {
  Workshop shop;
  shop.Perform("--press Button1 --mouse FList[1,1] --press ButtonAddLED");
  shop.Perform("--set LPrice=7.5 --set LColor=Blue --mouse FList[1,1] --press ButtonDeleteLED");
  shop.Perform("--set FColors=Green --press ButtonAddLED --key 7 --key Tab --key Escape");
  EXPECT_EQ(shop.Table("FList"), (Lines{"LED 27\t0.00", "Module (New)\t0.72", "7\t1.00"}));
  TLedList list;
  LoadLEDCatalog(list);
  ASSERT_EQ(list.Item.size(), 3);
  EXPECT_EQ(list.Item[1], (TSingleLED{28, "Module (New)", 20, 10, 3, 2, 4, 0.72, {}, 2, 7.5}));
  EXPECT_EQ(list.Item[2].Color, 3);
}

TEST(LedCatalog, IsNeverLost) {
  Workshop shop;
  const std::string whole = ReadWholeFile(CatalogFile());
  WriteFileSafely(CatalogFile(), "ID=26, damaged");
  shop.Perform("--tool 11 --press Button1");
  EXPECT_EQ(shop.Messages().size(), 2);
  EXPECT_EQ(ReadWholeFile(CatalogFile()), "ID=26, damaged");

  WriteFileSafely(CatalogFile(), whole);
  shop.Perform("--press Button1 --press ButtonAddLED");
  std::filesystem::remove(CatalogFile());
  std::filesystem::create_directory(CatalogFile());
  shop.Perform("--answer No --press Close");
  EXPECT_EQ(shop.Messages().size(), 1);
  std::filesystem::remove(CatalogFile());
  shop.Press("Close");
  TLedList list;
  LoadLEDCatalog(list);
  EXPECT_EQ(list.Item.size(), 3);
}

TEST(LedCatalog, FollowsTheFileAndLeavesItUntilItIsEdited) {
  Workshop shop;
  const std::string odd = "[0]\nID=26\nPrice=2.50 EUR\n[1\nName=Lost\n[0]\nName=Twice\n[2]\nID=9\n";
  WriteFileSafely(CatalogFile(), odd);  // by another desk
  shop.Perform("--press Button1 --mouse FList[2,1] --press Close");
  EXPECT_EQ(ReadWholeFile(CatalogFile()), odd);
  EXPECT_EQ(shop.Table("FList").size(), 2);
  shop.Perform("--press Button1 --mouse FList[2,1] --set LPrice=3 --press Close");
  EXPECT_EQ(ReadWholeFile(CatalogFile().string() + ".1.bak"), odd);
  TLedList list;
  LoadLEDCatalog(list);
  EXPECT_EQ(list.Item.at(1).Price, 3);
}

TEST(LedCatalog, StaysALinkToTheCommonFileWhenEmptied) {
  Workshop shop;
  const std::filesystem::path common = ProductPath("C:/Zelk/common.ini");
  std::filesystem::rename(CatalogFile(), common);
  std::filesystem::create_symlink(common, CatalogFile());
  const std::string remove = " --mouse FList[1,1] --press ButtonDeleteLED";
  shop.Perform("--press Button1" + remove + remove + " --press Close");
  EXPECT_EQ(ReadWholeFile(common), "");
  shop.Perform("--press Button1 --press ButtonAddLED --press Close");
  EXPECT_NE(ReadWholeFile(common), "");
}

TEST(LedCatalog, KeepsOddValuesButDrawsSoundOnes) {
  Workshop shop;
  WriteFileSafely(CatalogFile(), "[a]\nID=1\nCn=2000000000\nRn=99\nColor=-7\n");
  shop.Perform("--tool 11 --press Button1 --press ButtonAddLED --press Close");
  EXPECT_NE(ReadWholeFile(CatalogFile()).find("Cn=2000000000\r\nRn=99\r\nColor=-7"),
            std::string::npos);
  shop.Perform("--set ACF_dx=500 --select line --press ACF_CreateLEDs");
  EXPECT_EQ(shop.Named("LED-000100").at(0).paths.size(), 101);
}

TEST(Led, DrawsModulesAndTakesBackOnlyItsOwnStep) {
  Workshop shop;
  shop.Perform("--select line --press ACF_CreateLEDs");
  const std::vector<CurveData> modules = shop.Named("LED-001A00");
  ASSERT_EQ(modules.size(), 4);
  EXPECT_EQ(shop.Selected(), 4);
  const TRectDbl box = BoxOf(modules.front());
  EXPECT_LT(Distance({box.Left, box.Top}, {-5, 110}), 1e-9);
  EXPECT_EQ(std::ranges::count_if(modules.front().paths,
                                  [](const CurvePath& part) {
                                    return Distance(BoxOf(part).Centre(), {5 / 3.0, 105}) < 1e-9;
                                  }),
            1);
  shop.Perform("--press ACF_Undo --press ACF_Undo");
  EXPECT_TRUE(shop.Named("LED-001A00").empty());
  EXPECT_EQ(shop.Named("box").size(), 1);
  shop.Perform("--select line --press ACF_CreateLEDs");
  shop.Draw("later", "M 0 0 L 9 9");
  shop.Press("ACF_Undo");
  EXPECT_EQ(shop.Named("later").size(), 1);
}

TEST(Led, KeepsTheChosenModuleWhenTheWindowIsUsedAgain) {
  Workshop shop;
  shop.Perform("--mouse FList[2,1] --press Button1 --press ButtonAddLED --key A");
  shop.Perform("--press ButtonDeleteLED --press Close");  // That one was a slip.
  shop.Perform("--set ACF_dx=40 --tool 11 --select line --press ACF_CreateLEDs");
  EXPECT_EQ(shop.Named("LED-001B00").size(), 3);
  shop.Perform("--key Escape --tool 11 --undo 1 --select line --press ACF_CreateLEDs");
  EXPECT_EQ(shop.Named("LED-001B00").size(), 3);
}

TEST(Led, LightsTheSameLettersAnewForAPerson) {
  Workshop shop;
  shop.Perform("--select line --press ACF_CreateLEDs --set ACF_dx=40");
  shop.Click("ACF_CreateLEDs");
  EXPECT_EQ(shop.Named("LED-001A00").size(), 3);
  shop.Set("ACF_dx", "20");
  shop.Click("ACF_ShowLEDs");
  EXPECT_EQ(shop.Get("StatusBar1"), "LEDs: 5");
  shop.Key("Escape");
  shop.Click("ACF_CreateLEDs");
  EXPECT_EQ(shop.Named("LED-001A00").size(), 5);
  shop.Set("FunctionPageControl", "Fill");
  shop.Click("FLF_CreateLEDs");
  shop.Click("FLF_CreateLEDs");
  EXPECT_EQ(shop.Messages().size(), 2) << "a line can't be filled";
  EXPECT_EQ(shop.Named("LED-001A00").size(), 5);
  shop.Perform("--set FunctionPageControl=#1 --press ACF_CreateLEDs");
  EXPECT_GT(shop.Named("LED-001A00").size(), 5) << "steps light what is selected";
}

TEST(Led, ReplacesTheLastLEDsOfThePageForAPerson) {
  const char *fill = "FLF_CreateLEDs", *curve = "ACF_CreateLEDs", *undo = "FLF_Undo";
  const struct {
    std::vector<std::pair<std::string, const char*>> presses;
    std::vector<std::size_t> leds;
  } cases[] = {
      {{{"", fill}, {"", curve}, {"--set FLF_dx=50", fill}, {"--set ACF_dx=50", curve}},
       {12, 24, 18, 10}},
      {{{"", fill}, {"--set FLF_gap=60", fill}, {"--set FLF_gap=0 --set FLF_dx=50", fill}},
       {12, 12, 6}},
      {{{"", fill}, {"--set FLF_dx=50", fill}, {"", undo}, {"", fill}, {"", undo}, {"", undo}},
       {12, 6, 12, 6, 12, 0}},
      {{{"", fill}, {"--select second", fill}, {"--select box --set FLF_dx=50", fill}},
       {12, 24, 18}},
      {{{"", curve}, {"--select box --set ACF_MethodCB=#2 --set ACF_gap=20", curve}}, {12, 16}},
      // After a trial on one letter, all of them are lit, however they are selected.
      {{{"", fill}, {"--select all", fill}, {"--select second --set FLF_dx=50", fill}},
       {12, 27, 21}},
      {{{"", curve}, {"--select LED-001A00,second --set ACF_dx=50", curve}}, {12, 8}},
      {{{"--set ACF_MethodCB=#2 --set ACF_gap=20", curve}, {"--select all --set ACF_gap=0", curve}},
       {4, 35}},
      {{{"--select slim", fill}, {"--select all --set FLF_gap=20", fill}}, {3, 15}},
      {{{"--select box,slim --set FLF_gap=20", fill}, {"--set FLF_gap=0", fill}}, {6, 15}},
      {{{"--select box,second", fill},
        {"--select box --set FLF_dx=50", fill},
        {"", undo},
        {"", fill}},
       {24, 18, 24, 18}},
  };
  for (const auto& [presses, leds] : cases) {
    Workshop shop;
    shop.Draw("second", "M 400 0 L 500 0 L 500 100 L 400 100 Z");
    shop.Draw("slim", "M 600 0 L 620 0 L 620 100 L 600 100 Z");
    shop.Perform("--set FunctionPageControl=Fill --set FLF_dx=25 --set FLF_dy=25 --select box");
    for (std::size_t i = 0; i < presses.size(); ++i) {
      const auto& [settings, button] = presses[i];
      shop.Set("FunctionPageControl", button == curve ? "Along curve" : "Fill");
      shop.Perform(settings);
      shop.Click(button);
      EXPECT_EQ(shop.Named("LED-001A00").size(), leds[i])
          << button << " " << settings << ", press " << i;
    }
  }
}

TEST(Led, PassesOverOldLEDsBesideLetters) {
  Workshop shop;
  shop.Draw("LED-letter", "M 400 0 L 500 0 L 500 100 L 400 100 Z");
  const auto leds = [&] { return shop.Named("LED-001A00").size(); };
  shop.Perform("--select all --press ACF_CreateLEDs");
  const std::size_t first = leds();
  shop.Perform("--select all --press ACF_CreateLEDs");
  EXPECT_EQ(leds(), 2 * first);
  shop.Perform("--undo 1");
  EXPECT_EQ(shop.Selected(), 3 + first);
  shop.Perform("--select LED-001A00 --press ACF_CreateLEDs");
  EXPECT_GT(leds(), first) << "LEDs alone are shapes as all others";
}

TEST(Led, PreviewsWithoutDrawing) {
  Workshop shop;
  const Lines before = shop.Shapes();
  shop.Perform("--select line --press ACF_ShowLEDs");
  EXPECT_EQ(shop.Get("StatusBar1"), "LEDs: 4");
  EXPECT_EQ(shop.Shapes().size(), before.size());
}

TEST(Led, CopiesACustomShapeWhileItExists) {
  Workshop shop;
  shop.Perform("--set FPageControl=#2 --select line --press ACF_CreateLEDs");
  const Lines refusal{"error: Select diode from list, or set custom shape."};
  EXPECT_EQ(shop.Messages(), refusal);
  shop.Draw("star", "M 500 0 L 508 0 L 508 2 Z");
  shop.Perform("--select star --press ButtonCustomShape --select line --press ACF_CreateLEDs");
  ASSERT_EQ(shop.Named("star").size(), 5);
  const TRectDbl box = BoxOf(shop.Named("star").front());
  EXPECT_LT(Distance({box.Left, box.Top}, {-1, 104}), 1e-9);
  shop.Perform("--undo 3 --select line --press ACF_CreateLEDs");
  EXPECT_EQ(shop.Messages(), refusal);
}

TEST(Led, TakesTheColourOfTheArtwork) {
  Workshop shop;
  shop.Select("box");
  shop.Do([] { ActiveDocument().Selection().Shape(1).Fill().SetColor(IVGColor::Rgb(0, 64, 255)); });
  shop.Perform("--mouse FList[2,1] --set FUseShapeColor=Shape --set FunctionPageControl=Fill");
  shop.Perform("--set FLF_dx=30 --set FLF_dy=30 --press FLF_CreateLEDs");
  EXPECT_NE(shop.Shapes().front().find("#0040ff"), std::string::npos);
  shop.Perform("--select box --fail ExportSelection --press FLF_CreateLEDs");
  EXPECT_NE(shop.Shapes().front().find("#ff0000"), std::string::npos);
  EXPECT_EQ(shop.Messages().size(), 1);
}

TEST(Led, AsksForAMasterPointInsideTheSelection) {
  Workshop shop;
  shop.Perform("--select box --set FunctionPageControl=Fill --set FLF_MethodCB=#5");
  shop.Perform("--set FLF_dx=20 --set FLF_dy=20 --click 199,50 --press FLF_CreateLEDs");
  EXPECT_EQ(shop.Messages().back(), "warning: Set master-shape position INSIDE shape area.");
  shop.Perform("--set FL6F_MethodCB=Master-shape --press FLF_CreateLEDs");
  EXPECT_EQ(shop.Messages(), Lines{"warning: Set master-shape first."});
  EXPECT_TRUE(shop.Named("LED-001A00").empty());
  shop.Perform("--press FL6F_SetMasterShape --click 200,50 --press FLF_CreateLEDs");
  EXPECT_FALSE(shop.Named("LED-001A00").empty());
}

TEST(Led, FindsAndThinsWhatItHasDrawn) {
  Workshop shop;
  shop.Perform("--select line --press ACF_CreateLEDs --mouse FList[2,1] --select box");
  shop.Perform("--press ACF_CreateLEDs --set FunctionPageControl=#3");
  const std::pair<std::string, int> searches[] = {
      {"--press SRF_SelectAllLEDs", 16},
      {"--select line --press SRF_SelectUnderOutline", 4},
      {"--select line --press SRF_SelectUnderShape", 1}};
  for (const auto& [steps, count] : searches) {
    shop.Perform(steps);
    EXPECT_EQ(shop.Selected(), count) << steps;
  }
  shop.Do([] { IVGShapeRange({ActiveDocument().SelectableShapes().Shape(13)}).Select(); });
  shop.Perform("--set FColors=Red --press ButtonFindInFilter --press SRF_SelectSameLEDs");
  EXPECT_TRUE(shop.Get("CatalogMemo").starts_with("Module size(mm): 20.00 x 10.00"));
  shop.Perform("--set EDF_IntersectionsDistance=14 --press EDF_FixIntersections");
  EXPECT_EQ(shop.Named("LED-001A00").size(), 2);
  EXPECT_EQ(shop.Named("LED-001B00").size(), 12);
}

// The same sign stands at the same place on two pages.
TEST(Led, ComparesPlacesWithinOnePage) {
  Workshop shop;
  shop.Perform("--select line --press ACF_CreateLEDs");
  shop.Do([] {
    const IVGDocument document;
    const IVGPage page = document.ActivePage();
    const IVGLayer layer = document.InsertPage(page, 200, 200).Layers()(1);
    for (const IVGShape& shape : page.SelectableShapes()) shape.Duplicate().MoveToLayer(layer);
  });
  shop.Perform(
      "--set FunctionPageControl=#3 --press SRF_SelectAllLEDs --press EDF_FixIntersections");
  EXPECT_EQ(shop.Named("LED-001A00").size(), 8);
  shop.Do([] { ActiveDocument().Pages()(1).SelectableShapes().Select(); });
  shop.Perform("--press SRF_SelectUnderOutline");
  EXPECT_EQ(shop.Selected(), 4);

  shop.Draw("star", "M 500 0 L 508 0 L 508 2 Z");
  shop.Perform("--set FPageControl=#2 --select star --press ButtonCustomShape --page 2");
  shop.Do([] { ActiveDocument().ActivePage().SelectableShapes().Select(); });
  shop.Perform("--set FunctionPageControl=#1 --press ACF_CreateLEDs");
  shop.Do([] { EXPECT_EQ(ActiveDocument().Pages()(1).SelectableShapes().Count(), 7); });
}

TEST(LedCost, CountsTheModulesAlsoAfterSavingAndOpening) {
  Workshop shop;
  shop.Perform("--select line --press ACF_CreateLEDs");
  shop.Draw("LED-00FF00", "M 0 0 L 1 1");
  const std::filesystem::path file = ProductPath("C:/Zelk/sign.svg");
  shop.Save(file);
  shop.Open(file);
  shop.Perform("--select all --press ButtonCostCalculator");
  EXPECT_EQ(shop.Table("ListView1"), (Lines{"1\tModule (3x2)\t20x10 mm\tsquare\t0.72\t2.5\t4",
                                            "2\t---\t---\t---\t---\t0\t1"}));
  shop.Perform("--mouse ListView1[2,1]=double --set LPrice=3 --press Button3");
  shop.Perform("--set PageControl1=Options --set MarkUp=20");
  EXPECT_EQ(shop.Get("Label2"), "5\n2.88\n15.6");
  shop.Perform("--press Button1 --press ButtonCostCalculator");
  EXPECT_EQ(shop.Get("Label2"), "5\n2.88\n12");
  shop.Press("Button1");
}

}  // namespace

}  // namespace lighting
