#include "costing/CuttingTime.h"

#include <gtest/gtest.h>

#include <numbers>

#include "costing/Job.h"

namespace costing {

namespace {

TCuttingTimeResult TimeOf(const TZelkShapes& shapes) {
  Progress unseen;
  return RunCuttingTimeModel(shapes.Shape, {}, unseen);
}

TEST(CuttingTime, AddsCutsCornersMovesAndLifts) {
  TZelkShapes shapes;
  EXPECT_EQ(TimeOf(shapes).Efficiency, 0);
  const TNodeSimple square[] = {{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}};
  shapes.Shape.emplace_back().Curve.AddPolyLineFromNodesArray(square);
  EXPECT_NEAR(TimeOf(shapes).Total, 1.4283, 1e-4);
  EXPECT_EQ(TimeOf(shapes).Efficiency, 89);

  shapes.AddShapeLine({100, 0}, {200, 0});
  shapes.Shape[1].AddPath({});
  const TCuttingTimeResult time = TimeOf(shapes);
  EXPECT_NEAR(time.RapidTime, 0.2940, 1e-4);
  EXPECT_NEAR(time.CornerSum, 0.12, 1e-9);
  EXPECT_EQ(time.PathCount, 3);
  EXPECT_NEAR(time.MaxSpeed, 340.29, 0.01);
  EXPECT_EQ(time.MinSpeed, 0);
}

TEST(CuttingTime, SlowsDownInTightCurves) {
  const double wide =
      std::atan(1 + std::atan(100) / (3 * std::numbers::pi)) * 800 / std::numbers::pi;
  for (const auto& [diameter, speed] : {std::pair{2.5, 40.0}, {7.5, 56}, {100, wide + 10}}) {
    TZelkShapes circle;
    circle.AddShapeCircle({}, diameter / 2);
    EXPECT_NEAR(TimeOf(circle).MaxSpeed, speed, speed * 0.01) << diameter;
  }
}

TEST(CuttingTime, IsPricedAtOnceAndTunedForTheNextStart) {
  Job job;
  EXPECT_EQ(StoredCuttingParameters().knifeOffset, 0);
  job.Perform("--tool 5 --set etCost=3600 --set FormView=Extended");
  const double seconds = job.Number("etPrice");
  EXPECT_EQ(job.Get("EditTime"), DurationText(seconds));
  EXPECT_NEAR(job.Number("EditPerHour"), seconds / 0.04, 0.2);
  job.Set("etUD", "20.15");
  EXPECT_EQ(job.Number("etPrice"), seconds);

  job.Perform("--tool 5");  // The former window closes, which stores them.
  EXPECT_EQ(StoredCuttingParameters().knifeOffset, 0.3);
  EXPECT_NEAR(job.Number("etPrice"), seconds + 60, 0.011);
  EXPECT_TRUE(job.Get("EditTime").starts_with("0h. 1m. "));
}

}  // namespace

}  // namespace costing
