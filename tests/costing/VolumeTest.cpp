/*
 * Checks the volume calculator, opened by tools 43:30 and 55, by setting its fields in a scripted
 * run and reading the results back. Area, thickness, density and cost lead to volume, mass and
 * price, so one set of inputs fixes all the expected numbers. Later tests follow the link between
 * a material's name and its density, through the file, the field and the editor behind Button6.
 * The density file is shared by successive windows of one job, so the order of saving, closing and
 * reopening matters.
 */
#include <gtest/gtest.h>

#include "costing/Job.h"

namespace costing {

namespace {

const std::string kDensities = "TCAD2018VolumeCalculatorFm/MaterialDensityCB.ini";

TEST(Volume, WeighsAndPricesTheNetArea) {
  Job job;
  Job::Write(kDensities, "[MaterialDensity]\nFoam=500,5\nResin=1000\n");
  job.Perform("--select frame --tool 43:30 --set MaterialWidth=10 --set MaterialDensityCB=Resin");
  job.Perform("--set CostValue=2 --set CostPerCB=kg");
  // An area of 7500 mm² at 10 mm is 75000 mm³. At a density of 1000 that weighs 75 g, and at 2 per
  // kg it costs 0.15. The unit changes only how area and volume are written, so mass and price
  // must stay the same in each case.
  const struct {
    const char *unit, *area, *volume;
  } cases[] = {{"mm", "7500", "75000"},
               {"cm", "75", "75"},
               {"M", "0.0075", "0.000075"},
               {"inch", "11.62502325", "4.576780807"}};
  for (const auto& one : cases) {
    job.Set("ecUnits", one.unit);
    EXPECT_EQ(job.Get("AreaEdit"), one.area);
    EXPECT_EQ(job.Get("VolumeValueEdit"), one.volume);
    EXPECT_EQ(job.Get("MassEdit"), "75");
    EXPECT_EQ(job.Get("PriceEdit"), "0.15");
  }
  job.Perform("--press Close --tool 55 --set massUnit=ton");
  EXPECT_EQ(job.Get("MaterialDensityCB"), "Resin");
  // The same 75 g in tons.
  EXPECT_EQ(job.Get("MassEdit"), "0.000075");
  job.Perform("--select none --press Update");
  EXPECT_EQ(job.Get("PriceEdit"), "0");
}

TEST(Volume, ACassetteWeighsItsSheetOnly) {
  const std::string size = " --set PW=800 --set PH=500 --press OK",
                    measure = " --select all --tool 55";
  const std::pair<std::string, double> cases[] = {
      {"--set Method=Classic --set WMethod=#2", 650000 - 422},  // with two slots
      {"--set 'Method=Facade with mounts'", 609300},
      {"--press Button1 --set 'Method=Facade with mounts'", 609300}};
  for (const auto& [cassette, area] : cases) {
    ToolRun run;
    PerformSteps(run, "--tool 24 " + cassette + size);
    // The second pass ungroups what the first one measured, so the area must not depend on the
    // grouping.
    for (const std::string then : {"", "--do Ungroup"}) {
      PerformSteps(run, then + measure);
      EXPECT_NEAR(std::stod(run.Get("AreaEdit")), area, 1) << cassette << then;
      run.Press("Close");
    }
  }
}

TEST(Volume, EngravingInLinesAsThinAsFoldsCountsLikeAnyShape) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    // The plate gives 100 x 100 = 10000 and the engraving 20 x 20 = 400. The expected 10400 is
    // their sum, so the inner shape is not taken for a hole.
    const IVGShape plate = layer.CreateRectangle(0, 0, 100, 100);
    const IVGShape engraved = layer.CreateRectangle(20, 20, 40, 40);
    engraved.Outline().SetColor(IVGColor::Rgb(255, 0, 0));
    for (const IVGShape& shape : {plate, engraved}) shape.Outline().SetWidth(0.003);
  });
  PerformSteps(run, "--select all --tool 55");
  EXPECT_EQ(run.Get("AreaEdit"), "10400");
}

TEST(Volume, NamesAMaterialOnlyBesideItsOwnDensity) {
  Job job;
  // Foam's 500.504 has more digits than the two that the field shows, so a typed 500.5 must still
  // match it, while 499 must not.
  Job::Write(kDensities, "[MaterialDensity]\nFoam=500,504\nResin=1000\n");
  const auto shown = [&] { return job.Get("MaterialDensityCB"); };
  job.Perform("--tool 55 --set MaterialDensityCB=Foam --set MaterialDensityValue=500.5");
  EXPECT_EQ(shown(), "Foam") << "rounded as it is shown";
  job.Perform("--set MaterialDensityValue=499");
  EXPECT_EQ(shown(), "");
  job.Perform("--set MaterialDensityValue=500.50");
  EXPECT_EQ(shown(), "Foam");
  // The editor gives Resin 1100 while the window still holds the old 1000, so the name no longer
  // fits the value.
  job.Perform("--set MaterialDensityCB=Resin --press Button6 --set ValueListEditor1[2,2]=1100");
  job.Perform("--press Save");
  EXPECT_EQ(shown(), "") << "changed in the editor";
  job.Perform("--set MaterialDensityCB=Resin --press Close");
  // Resin moves from the second place to the first, and Foam with 500 takes the second. The
  // density 1100.00 is kept, but no name is shown with it.
  Job::Write(kDensities, "[MaterialDensity]\nResin=1100\nFoam=500\n");
  job.Perform("--tool 55");
  EXPECT_EQ(shown(), "") << "reordered meanwhile";
  EXPECT_EQ(job.Get("MaterialDensityValue"), "1100.00");
  job.Press("Close");
}

TEST(Volume, SavesDensitiesOrSaysWhyNot) {
  Job job;
  job.Perform("--tool 55 --press Button6 --key A --key Escape");  // Only the typing ends.
  job.Perform("--press ToolButton1 --press ToolButton1");
  // The parentheses keep the commas of the list from splitting the macro's arguments.
  EXPECT_EQ(job.Table("ValueListEditor1"), (Lines{"New Material 2\t0", "New Material 3\t0"}));
  // Both entries are bad, and the density is reported first. With the number mended, the name is
  // refused: an equals sign ends the name in the file.
  job.Perform("--set ValueListEditor1[1,1]=a=b --set ValueListEditor1[1,2]=x --press Save");
  job.Perform("--set ValueListEditor1[1,2]=1190 --press Save");
  // The names differ only in case and count as one: the file gets the first row with its 1190, not
  // the second with 0.
  job.Perform("--set ValueListEditor1[1,1]=Acrylic --set ValueListEditor1[2,1]=acrylic");
  job.Perform("--press Save");
  EXPECT_EQ(job.Messages(),
            (Lines{"error: A density must be a number.", "error: This name can't be used.",
                   "error: You have to restart function before parameters will take effect."}));
  EXPECT_EQ(Job::Read(kDensities), "[MaterialDensity]\r\nAcrylic=1190\r\n");

  // Without the right to write, saving must fail with a message and leave the editor open with its
  // two rows, the saved one and the new one. A user whom file permissions do not bind would not
  // see this failure.
  std::filesystem::permissions(Job::Path(kDensities), std::filesystem::perms::owner_read);
  job.Perform("--press Button6 --press ToolButton1 --press Save");
  EXPECT_EQ(job.Messages(),
            Lines{"error: The file can't be written: " + Job::Path(kDensities).string()});
  EXPECT_EQ(job.Table("ValueListEditor1").size(), 2);
  job.Press("Cancel");
}

}  // namespace

}  // namespace costing
