// The ways to place LEDs along letters and inside them, from outlines to places. Overlapping LEDs
// are removed where the filter asks for it. A stopped job returns none.
#pragma once

#include "base/Progress.h"
#include "curves/CurveData.h"
#include "lighting/led/Placement.h"

namespace lighting {

using Letters = std::vector<CurveData>;

enum class RowCorner { kSharp, kBevel, kRound };

enum class CurveWay { kOnCurve, kAroundCurve, kOnOffsetCurve };
enum class RowSide { kInside, kOutside, kBoth };

struct CurveSettings {
  CurveWay CurveMethod = CurveWay::kOnCurve;
  double CurveDX = 0.1;
  RowSide CurveContourDirection = RowSide::kInside;
  int CurveContourSteps = 1;
  double CurveDY = 1;
  double CurveGap = 0;
  RowCorner CurveContourCorner = RowCorner::kSharp;
  int CurveOffsetSteps = 1;
  double CurveOffsetDY = 0.1;
  bool CurveOffsetReverse = false;
};

TOneLEDArr PlaceLEDsOnCurves(const Letters& letters, const TFilterLEDs& filter,
                             const CurveSettings& settings, Progress& progress);

enum class FillWay { kMatrix, kShiftedMatrix, kIsland, kCenterLine, kShape, kRandom };
enum class FillPattern { kCircle, kSpiral, kStar, kMasterShape };
enum class RandomWay { kPick, kUniform };

struct FillSettings {
  FillWay FillMethod = FillWay::kMatrix;
  double FillDX = 1;
  double FillDY = 1;
  double FillGap = 0;
  double FillMatrixAngle = 0;
  bool FillAutoMatch = false;
  double FillShiftAngle = 0;
  RowCorner FillIslandCorners = RowCorner::kSharp;
  FillPattern FillShapeMethod = FillPattern::kCircle;
  bool FillUseRotationCenter = false;
  int FillShapeParameter = 1;  // the rays of a star
  RandomWay FillRandomMethod = RandomWay::kPick;
  int FillRandomCount = 100;  // tries for each letter
  TNodeSimple MasterPoint = {};
  CurveData MasterShape = {};
};

TOneLEDArr RunLEDFill(const Letters& letters, const TFilterLEDs& filter, const FillSettings& fill,
                      Progress& progress);

}  // namespace lighting
