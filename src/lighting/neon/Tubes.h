// What a neon tube is: a curve without fill whose outline is as wide as the glass, known by its
// name. Lengths are millimetres.
#pragma once

#include <array>
#include <string_view>

#include "bridge/LineWidths.h"
#include "host/IVGShape.h"
#include "model/Color.h"

namespace lighting {

inline constexpr int kNeonTool = 12;

struct TNeonParameters {
  int TubeD = 8;
  double TubeSepLen = 50;  // the gap between the ends of two tubes
  bool AutoSeparate = false;
  double SupportDistance = 500;
  double TubeMaxLen = 1500;
  double TubeMinLen = 100;
  int ThreshAngle = 150;  // It is kept for the user; no command reads it.
  double BackLen = 80;
  bool CreateBack = false;
  double Clearence = 0;  // from the letter's edge to the middle of the outer tube
  int TubeCount = 1;     // across a stroke
  double TubeDistance = 50;
  double TubeRoundD = 5;
  bool RoundCorner = false;
  double TubeSupportD = 5;
  Rgb Color = {};
  bool HostColor = true;  // Tubes keep the colour that the drawing gives them.
  double TubeAngle = 0;
};

struct NeonTubeColor {
  const char* name;
  Rgb color;
};
inline constexpr std::array<NeonTubeColor, 17> NeonTubeColors{{
    {"Blue", {100, 179, 238}},
    {"Purple", {144, 0, 187}},
    {"Warm White", {255, 215, 241}},
    {"Clear (Argon)", {236, 247, 253}},
    {"Clear (Neon)", {232, 78, 0}},
    {"Turquoise E20", {119, 219, 240}},
    {"Aqua", {141, 212, 227}},
    {"Dayligh", {230, 244, 253}},
    {"Turquoise E12", {57, 255, 208}},
    {"Green", {79, 209, 82}},
    {"Pink", {254, 178, 198}},
    {"Snowwhite", {247, 252, 255}},
    {"Bright white", {237, 250, 255}},
    {"Flamingo", {253, 70, 197}},
    {"Coral Pink", {254, 77, 141}},
    {"VioletII", {115, 20, 171}},
    {"Horizon Blue", {0, 126, 215}},
}};
inline constexpr std::array NeonTubeDiameters{8, 9, 10, 12, 13, 15, 18, 20, 22, 6};

bool IsTube(const IVGShape& shape);

// These two work inside the caller's job.
void StyleTube(const IVGShape& tube, const TNeonParameters& neon);
// Draws a black bar behind both ends of every open path: there the glass turns back.
IVGShapeRange DrawNeonDoublebacks(const IVGShape& tube, const TNeonParameters& neon);

}  // namespace lighting
