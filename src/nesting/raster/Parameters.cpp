#include "nesting/raster/Parameters.h"

#include <algorithm>
#include <cmath>

#include "base/Rounding.h"

namespace nesting {

namespace {

// Lengths come from fields in other units, so 700 mm may read 699.9999.
int WholeCells(double millimetres) { return static_cast<int>(Trunc(millimetres, 1e-6)); }

}  // namespace

TNestParameters ParametersFrom(const NestingSettings& settings, int shapeCount) {
  const bool exact = settings.DistanceTolToProcess >= settings.Distance;
  const double distance = exact ? settings.Distance : Round(settings.Distance + 0.49);
  const int seconds = static_cast<int>(settings.Genetics_Time * 1000);

  TNestParameters parameters;
  parameters.Media_W = std::max(10, WholeCells(settings.Media_Width - settings.Margin));
  parameters.Media_H = std::max(10, WholeCells(settings.Media_Height - settings.Margin));
  parameters.Padding = WholeCells(settings.Padding);
  // Outlines that slide together afterwards must not meet before: cells tell their place to 1.5 mm.
  parameters.Distance =
      exact ? static_cast<int>(std::ceil(distance + 1.5)) : WholeCells(std::max(1.0, distance));
  parameters.DistanceD = distance;
  parameters.PlaceInside_Enable = settings.Inside_Check;
  parameters.G_Enable = settings.Genetics_Check > 0;
  parameters.G_Group = std::clamp(shapeCount / 5, 10, 30);
  parameters.G_Time = settings.Genetics_Check == 2 ? seconds : 0;
  parameters.G_NestCount = settings.Genetics_Check == 3 ? settings.Genetics_NestCount : 1;
  parameters.G_NestCountTimer = seconds;
  parameters.Media_ByColor = settings.Media_ByColor;
  parameters.Approximation = settings.Approximation_CB;
  parameters.Rotate = settings.Rotate_90;
  parameters.Origin_point = settings.Origin_point == 0;
  parameters.Align_Left_Percent = 30 * (settings.Fitting_CB + 1);
  parameters.DistanceTol = settings.DistanceTol;
  parameters.DistanceTolToProcess = settings.DistanceTolToProcess;
  parameters.Media_Outline = settings.Media_OutLine;
  parameters.Group_Each_Block = settings.Group_Each_Block;
  parameters.Orientation_CB = settings.Orientation_CB;
  parameters.Orientation_Dis = WholeCells(settings.Orientation_distance);
  parameters.Horizontal_Nesting = settings.Horizontal_Origin;
  parameters.Units = settings.ecUnits;
  return parameters;
}

}  // namespace nesting
