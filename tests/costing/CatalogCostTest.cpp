#include "costing/catalog/CatalogCost.h"

#include <gtest/gtest.h>

#include "Examples.h"
#include "costing/Job.h"

namespace costing {

namespace {

constexpr int kRed = 255, kBlue = 255 * 65536;
const std::string kEmptyRow(8, '\t');

void Store(const TCatalog& catalog) {
  catalog.SaveToFile(kCatalogFolder);
  Job::Write("TCost2019Fm/config.ini", "[main]\necUnits=0\n");
}

TCatalog ShopCatalog() {
  TCatalog catalog;
  catalog.FMaterials.push_back({1, "Overruled", 99, kRed});
  catalog.FMaterials.push_back(
      {.mName = "Film", .mPrice = 10, .mColor = kRed, .mAddToEachDim = {5, 20}});
  catalog.FMaterials.push_back({.mName = "Sheet",
                                .mPrice = 100,
                                .mColor = kBlue,
                                .mCalculateAs = MaterialMeasure::kSquare,
                                .mMinimumSize = {500, 50}});
  catalog.FServices[0].sAddToEachDim = {100, 100};
  catalog.FServices.push_back({.sName = "Paint",
                               .sPrice = 1000,
                               .sColor = kBlue,
                               .sCalculateAs = ServiceMeasure::kArea,
                               .sEachPathCost = 0.25});
  for (const double perHour : {3600, 7200})
    catalog.FServices.push_back(
        {.sName = "Plot", .sColor = 1, .sTakeTime = true, .sTimeCost = perHour});
  return catalog;
}

TEST(CatalogCost, PricesShapesByTheirColours) {
  Job job;
  Store(ShopCatalog());
  const Lines steps = job.Steps();
  job.Tool(4);
  EXPECT_EQ(job.Table("ListBox1"),
            (Lines{"1\tBlue\t0.05 (0.50x0.10)\tSheet\t5.00\t0.01\tPaint\t8.00\t13.00",
                   "2\tRed\t0.12\tFilm\t1.20\t0.06\tdefault\t0.06\t1.26", kEmptyRow,
                   "\tCommon\t\t\t6.20\t\t\t8.06\t14.26"}));
  job.Perform("--select none --press Add --select plate --press Add");
  EXPECT_EQ(job.Messages(), Lines{"error: Select shapes."});
  EXPECT_EQ(job.Get("ListBox1[5,9]"), "15.52");
  EXPECT_EQ(job.Steps(), steps);
}

TEST(CatalogCost, FollowsAChangedPriceOrServiceAtOnce) {
  Job job;
  Store(ShopCatalog());
  job.Perform("--select plate --tool 9 --mouse ListBox1[1,2]=double");
  job.Perform("--set PriceMaterialPrice=20 --set PriceServiceName=#3 --press ButtonOKPrice");
  TZelkShapes plate;
  plate.AddShapeRectangle({0, 100, 200, 0});
  const double seconds = EstimateShapeTime(plate.Shape[0], StoredCuttingParameters());
  EXPECT_TRUE(job.Get("ListBox1[1,8]").ends_with(" t"));
  const double first = job.Number("ListBox1[1,8]");
  EXPECT_NEAR(first, seconds, 0.5);  // The way to the first node may differ.
  EXPECT_NEAR(job.Number("ListBox1[3,9]"), 2.4 + first, 0.011);

  job.Perform("--key Return --set PriceServiceName=#4 --key Return");
  EXPECT_NEAR(job.Number("ListBox1[1,8]"), 2 * first, 0.011);
  job.Perform("--key Return --set PriceServiceName=Paint --key Return");
  EXPECT_EQ(job.Get("ListBox1[3,8]"), "20.25");
}

TEST(CatalogCost, MeasuresLettersAsPerimeterAndAreaDo) {
  Job job;
  job.Open(Example("letters-to-cut.svg"));
  job.Perform("--select all --tool 3 --set ecUnits=inch");
  const double area = job.Number("Object area");
  job.Perform("--tool 2 --set ecUnits=inch");
  const double length = job.Number("Perimeter");
  for (const auto& [measure, expected] : {std::pair{"1", area}, {"2", length}}) {
    Job::Write("TCost2019Fm/services.ini", std::string("[0]\nsPrice=3\nsCalculateAs=") + measure);
    job.Perform("--select all --tool 4");
    const std::size_t last = job.Table("ListBox1").size();
    const auto cell = [&](std::size_t row, int column) {
      return job.Number("ListBox1[" + std::to_string(row) + "," + std::to_string(column) + "]");
    };
    EXPECT_NEAR(cell(last, 6), expected, expected * 1e-3);
    double sum = 0;
    for (std::size_t row = 1; row < last - 1; ++row) sum += cell(row, 9);
    EXPECT_NEAR(cell(last, 9), sum, 0.005 * static_cast<double>(last));
  }
}

TEST(CatalogCost, TakesNoMemberOfAGroupForAHole) {
  Job job;
  job.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(10, 10, 60, 60); });
  Store(ShopCatalog());
  job.Perform("--select all --do Group");
  const Lines steps = job.Steps(), shapes = job.Shapes();
  job.Perform("--tool 4 --mouse ListBox1[1,2]=double --set PriceServiceName=Paint --key Return");
  EXPECT_EQ(job.Get("ListBox1[1,8]"), "31.00");  // 0.02 + 0.0075 + 0.0025 m2, and four paths
  EXPECT_EQ(job.Steps(), steps);
  EXPECT_EQ(job.Shapes(), shapes);
}

TEST(CatalogCost, KeepsItsUnitWhenTheOptionsAreOnlyOpened) {
  Job job;
  job.Perform("--tool 4 --press SpeedButton1");
  EXPECT_EQ(job.Get("ecUnits"), "inch");
  job.Perform("--set ShowColumn4=0 --press Close");
  EXPECT_EQ(job.Get("OutdatedLabel"), "");
  job.Tool(4);
  EXPECT_EQ(job.Table("ListBox1").back(), "\tCommon\t7.87\t\t46.50\t\t46.50\t54.37");
}

TEST(CatalogCost, SaysWhenItsPricesAreOld) {
  Job job;
  job.Perform("--select plate --tool 4 --press SpeedButton1 --set ecUnits=M --press Close");
  EXPECT_TRUE(job.Get("OutdatedLabel").starts_with("This table still has the old units."));
  job.Press("Add");
  EXPECT_EQ(job.Get("OutdatedLabel"), "");
  EXPECT_EQ(job.Get("ListBox1[4,5]"), "0.20");

  job.Perform("--tool 4 --press SpeedButton1 --set PageControl1=Material --set mPrice=2");
  job.Perform("--set ecUnits=inch --press Close --press Add");
  for (int window = 0; window < 2; ++window) {
    EXPECT_TRUE(job.Get("OutdatedLabel").starts_with("This table still has the old prices."));
    EXPECT_EQ(job.Get("ListBox1[4,5]"), "0.20");  // The old prices stay prices per metre.
    job.Press("Close");
  }
  job.Tool(4);
  EXPECT_EQ(job.Get("OutdatedLabel"), "");
  EXPECT_EQ(job.Get("ListBox1[1,5]"), "7.87");
}

TEST(CatalogCost, MarksBlocksBeyondTheLimit) {
  TCatalog catalog;
  catalog.FMaterials[0].mMarkIfBigger = {1000, 0};
  TZelkShapes shapes;
  for (const double width : {1000.0, 1000.5})
    shapes.AddShapeRectangle({24.4, 5e3, 24.4 + width, 0});
  const CostTable table = BuildCostTable(shapes, catalog, CostUnits::kMetres);
  EXPECT_FALSE(table.rows[0].marked);
  EXPECT_TRUE(table.rows[1].marked);
}

TEST(CatalogCost, WarnsOfDuplicates) {
  const auto twice = [](double moved, bool reversed) {
    TZelkOnePath path = TZelkOnePath::CreatePathCircle({0, 0}, 10);
    TZelkShapes shapes;
    shapes.AddShapeFromPath(path);
    path.Move(moved, 0);
    if (reversed) path.ReverseDirection();
    shapes.Shape[0].AddPath(path);
    return HasDuplicates(shapes);
  };
  EXPECT_TRUE(twice(0.005, false));
  EXPECT_FALSE(twice(0.03, false));
  EXPECT_FALSE(twice(0, true));

  Job job;
  job.Do([] { ActiveDocument().Selection().Duplicate(); });
  job.Perform("--select all --tool 4");
  EXPECT_EQ(job.Messages(), Lines{"error: Found duplicates!"});
  job.Perform("--press SpeedButton1 --set ShowDuplicates=0 --press Close --press Add");
  EXPECT_EQ(job.Messages(), Lines{});
}

TEST(CostTable, IsExportedWithoutFormulasOrDamagedNames) {
  CostTable table;
  table.switches = {false, false, false, true, true};
  table.Add({.name = "=1+1", .materialName = "Grün; matt", .materialCost = -2});
  EXPECT_EQ(CsvOf(table),
            "No.;Material;M.Name;M.Cost;\r\n1;'=1+1;\"Gr\xFCn; matt\";-2.00;\r\n;;;;\r\n"
            ";Common;;-2.00;\r\n");
  table.rows[0].materialName = "@Плёнка";
  EXPECT_TRUE(CsvOf(table).starts_with(
      "\xEF\xBB\xBF№;Material;M.Name;M.Cost;\r\n1;'=1+1;'@Плёнка;-2.00;\r\n"));

  Job job;
  Job::Write("file", "");
  job.Tool(4);
  job.Answer(Job::Path("file/cost.csv").string());
  job.Press("SaveAs");
  EXPECT_EQ(job.Messages().back(), "error: Wrong file name!");
}

}  // namespace

}  // namespace costing
