#include "costing/CuttingTime.h"

#include <array>
#include <numbers>

#include "base/IniFile.h"
#include "base/Numbers.h"

namespace costing {

namespace {

using std::numbers::pi;

constexpr int kSteps = 10;             // A curve is cut in so many pieces.
constexpr double kReversal = 0.06;     // seconds that a turn by 180 degrees takes
constexpr double kUsualOffset = 0.35;  // of the knife for which that holds
constexpr double kTiny = 1e-20;        // keeps lengths and times that divide above 0

// A longer move reaches a higher speed, up to 400 mm/s.
double RunUp(double length) { return std::atan(length / 25 + std::atan(length) / 9) * 800; }
double StraightSpeed(double length) { return RunUp(length) / pi; }
// The shops' prices and factors rest on times that were counted with this rounded pi.
double LineSpeed(double length) { return RunUp(length) / 3.14; }

double CurveSpeed(double diameter) {
  constexpr std::array<double, 12> kTightSpeeds{20, 32, 40, 42, 43, 44, 50, 56, 60, 63, 65, 75};
  if (diameter < kTightSpeeds.size()) return kTightSpeeds[static_cast<std::size_t>(diameter)];
  return std::atan(diameter / 100 + std::atan(diameter) / (3 * pi)) * 800 / pi + 10;
}

double StartDirection(const TZelkOneSegment& segment) {
  return VectorAngle(segment.StartNode,
                     segment.Type_ == 0 ? segment.EndNode : segment.StartControlNode);
}

double EndDirection(const TZelkOneSegment& segment) {
  return VectorAngle(segment.Type_ == 0 ? segment.StartNode : segment.EndControlNode,
                     segment.EndNode);
}

double DirectionAfter(const TZelkOneSegment& curve, int steps) {
  if (steps == 0) return StartDirection(curve);
  if (steps == kSteps) return EndDirection(curve);
  const double t = static_cast<double>(steps) / kSteps;
  const TNodeSimple middle = Between(curve.StartControlNode, curve.EndControlNode, t);
  return VectorAngle(Between(Between(curve.StartNode, curve.StartControlNode, t), middle, t),
                     Between(middle, Between(curve.EndControlNode, curve.EndNode, t), t));
}

double SegmentTime(const TZelkOneSegment& segment) {
  const double length = segment.ApproxLength() + kTiny;
  if (segment.Type_ == 0) return length / LineSpeed(length);
  const double piece = length / kSteps, fastest = StraightSpeed(length);
  double time = 0;
  for (int step = 1; step <= kSteps; ++step) {
    const double turn = length > 0.2 ? BezierTurnAngle(segment, step) : 0;
    time += piece / std::min(CurveSpeed(2 * piece / std::max(turn, 1e-43)), fastest);
  }
  return time;
}

// Returns the average speed. The last segment turns into the first, also in an open path.
double CutPath(const TZelkOnePath& path, TNodeSimple& knife, TCuttingTimeResult& result) {
  if (path.Segment.empty()) return 0;
  const double way = Distance(knife, path.Segment.front().StartNode);
  if (way > 0) result.RapidTime += way / StraightSpeed(way);
  knife = path.Segment.back().EndNode;
  double time = 0, direction = EndDirection(path.Segment.back());
  for (const TZelkOneSegment& segment : path.Segment) {
    result.CornerSum += std::abs(AngleTurn(direction, StartDirection(segment))) / pi * kReversal;
    direction = EndDirection(segment);
    time += SegmentTime(segment);
  }
  result.CutTime += time;
  return path.Length() / std::max(time, kTiny);
}

}  // namespace

CuttingParameters StoredCuttingParameters() {
  const auto read = [](std::string_view key, double otherwise) {
    return IniReadFloat("C:/Zelk/Zelk/ini/TTime2014Fm/config.ini", "Form", key, otherwise);
  };
  const CuttingParameters usual;
  return {read("etUSK", usual.upFactor), read("etDSK", usual.downFactor), read("etOFF", 0),
          read("etUD", usual.upDownTime)};
}

TCuttingTimeResult RunCuttingTimeModel(std::span<const TZelkOneShape> shapes,
                                       const CuttingParameters& parameters, Progress& progress) {
  TCuttingTimeResult result;
  TRectDbl box = TRectDbl::Empty();
  for (const TZelkOneShape& shape : shapes) {
    result.PathCount += shape.Curve.PathCount();
    box.Grow(shape.BoundBox());
  }
  TNodeSimple knife{box.Left, box.Bottom};
  double done = 0;
  for (const TZelkOneShape& shape : shapes) {
    std::vector<double>& speeds = result.PathSpeeds.emplace_back();
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (!progress.Step(done++ / result.PathCount)) return {};
      speeds.push_back(CutPath(path, knife, result));
      result.MinSpeed = std::min(result.MinSpeed, speeds.back());
      result.MaxSpeed = std::max(result.MaxSpeed, speeds.back());
    }
  }
  const double up =
      result.RapidTime * parameters.upFactor + result.PathCount * parameters.upDownTime;
  result.Total = up + result.CutTime * parameters.downFactor +
                 result.CornerSum * parameters.knifeOffset / kUsualOffset;
  if (result.Total != 0) result.Efficiency = std::trunc((1 - up / result.Total) * 100);
  return result;
}

double EstimateShapeTime(const TZelkOneShape& shape, const CuttingParameters& parameters) {
  Progress unseen;
  return RunCuttingTimeModel({&shape, 1}, parameters, unseen).Total;
}

double BezierTurnAngle(const TZelkOneSegment& curve, int step) {
  return std::abs(AngleTurn(DirectionAfter(curve, step - 1), DirectionAfter(curve, step)));
}

double CostOfTime(double seconds, double pricePerHour) {
  return std::max(pricePerHour, 0.0) / 3600 * seconds;
}

std::string DurationText(double seconds) {
  const double whole = std::trunc(seconds);
  return GeneralText(std::trunc(whole / 3600)) + "h. " +
         GeneralText(std::trunc(std::fmod(whole, 3600) / 60)) + "m. " +
         GeneralText(std::fmod(whole, 60)) + "s. ";
}

}  // namespace costing
