// From what the user sets to the parameters of a run.
#pragma once

#include "nesting/raster/NestingData.h"

namespace nesting {

// Named after the controls of the nesting window, with their defaults. Lengths are millimetres;
// lists are the numbers of their items.
struct NestingSettings {
  double Media_Width = 1000;
  double Media_Height = 1000;
  double Margin = 0;  // taken off the sheet's size
  double Padding = 0;
  double Distance = 5;
  bool Inside_Check = false;
  int Fitting_CB = 0;        // bottom, corner, side
  int Rotate_90 = 0;         // any angle, quarter turns, half turns, none
  int Approximation_CB = 0;  // auto, high, middle, draft
  int Media_ByColor = 0;
  int Origin_point = 0;      // left, right
  int Genetics_Check = 0;    // no search, search, by timer, by timer and count
  double Genetics_Time = 0;  // seconds
  int Genetics_NestCount = 1;
  bool Media_OutLine = false;
  int Orientation_CB = 0;
  int ecUnits = 0;
  double Orientation_distance = 100;
  bool Group_Each_Block = false;
  int Horizontal_Origin = 0;
  double DistanceTol = 0.15;
  double DistanceTolToProcess = 0.99;
};

// A distance that is kept by whole cells is rounded up first: show the user DistanceD afterwards.
TNestParameters ParametersFrom(const NestingSettings& settings, int shapeCount);

}  // namespace nesting
