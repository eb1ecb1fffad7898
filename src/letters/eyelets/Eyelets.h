// Finishing a printed banner: the hem band around it, eyelets along the band, flaps that let the
// wind through, and a label.
#pragma once

#include <string>

#include "base/Progress.h"
#include "host/IVGShape.h"
#include "model/ShapesClass.h"

namespace letters {

enum class EyeletMethod { kBoundBox, kComplexShape };
enum class BandDirection { kOutside, kInside, kRollOver };  // Rolled over, it has four flaps.
enum class BandLines { kDouble, kSingle, kNone };
enum class EyeletMode { kRegular, kCornersOnly, kNone };
enum class EyeletShape { kEyelet, kCross, kEyeletAndCross, kRectangle };
enum class WindHoleType { kLines, kCircle };
enum class LabelUnit { kMillimetre, kMetre, kInch, kCentimetre };

struct EyeletMark {
  EyeletShape shape = EyeletShape::kEyelet;
  double size = 12;
  double height = 12;  // of a rectangle
  bool square = false;
  double crossSize = 15;
  int outlineColor = 0;  // packed; -1 is none
  int fillColor = 0;
};

struct WindHoles {
  bool add = false;
  WindHoleType type = WindHoleType::kLines;
  double size = 100;
  TNodeSimple pitch{100, 100};
  bool chessOrder = false;
};

struct BannerLabel {
  int points = 12;
  bool fileName = true, size = true, date = true, time = false;
  std::string suffix = {};
  LabelUnit unit = LabelUnit::kMillimetre;
};

struct EyeletParameters {
  EyeletMethod method = EyeletMethod::kBoundBox;
  BandDirection direction = BandDirection::kOutside;
  double band = 100;
  BandLines bandLines = BandLines::kDouble;

  EyeletMode mode = EyeletMode::kRegular;
  double gap = 50;  // from the band's far edge
  bool gapFromImage = false;

  // Around a box, eyelets are never nearer than these distances.
  bool useDistance = true;
  TNodeSimple distance{100, 100};
  bool sameDistance = false;  // The horizontal one holds for both.
  int columns = 2, rows = 2;

  // Along a curve they are never farther apart than this.
  double curveDistance = 100;
  bool splitAtCorners = true;
  bool rotateAlong = false;

  EyeletMark mark = {};
  double outlineWidth = 1;  // of all that is drawn
  WindHoles wind = {};
  BannerLabel label = {};
  bool eachShape = false;
};

// On a narrow banner opposite rows can come too near. Of upright eyelets that overlap, the first
// stays.
TNodeSimpleArr WithoutOverlaps(const TNodeSimpleArr& centres, const EyeletMark& mark);

TNodeSimpleArr EyeletsRoundBox(const TRectDbl& artwork, const EyeletParameters& parameters);
// Their number, which is known much sooner.
std::size_t CountRoundBox(const TRectDbl& artwork, const EyeletParameters& parameters);

// The band's lines, then the eyelets. A contour that vanishes refuses the job.
TZelkShapes FinishBox(const TRectDbl& artwork, const EyeletParameters& parameters);
TZelkShapes FinishCurve(const TZelkOneShape& artwork, const EyeletParameters& parameters);

// Draws a group and a label for the shapes together, or for each, in one undo step.
void GenerateEyelets(const IVGShapeRange& shapes, const EyeletParameters& parameters,
                     Progress& progress);

}  // namespace letters
