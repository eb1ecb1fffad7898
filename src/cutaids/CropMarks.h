// Marks round printed work, by which cutters and print shops find it on the sheet.
#pragma once

#include <string_view>
#include <vector>

#include "host/IVGShape.h"
#include "model/ShapesClass.h"

namespace cutaids {

// In the order in which users choose them.
enum class CropMethod {
  kStandard,
  kRoland,
  kMimaki,
  kContourCutting,  // as the standard, with angles that point inwards
  kFotoba,
  kPrint,
  kVersa,
  kSimple,
};
enum class MarkShape { kRectangle, kCircle, kCircleAdditional };

struct CropMarkSettings {
  CropMethod method = CropMethod::kStandard;
  double gap = 0;  // from the work to the marks; below 0 they stand inside
  double size = 10;
  double outlineWidth = 0.5;
  MarkShape shape = MarkShape::kRectangle;
  double mostDistance = 0;  // longer edges get marks in between; 0: none do
  bool origin = false;
  bool fileName = false;
  bool time = false;  // after the file name
};

// The methods for which the user can change a setting.
using CropMethods = std::vector<CropMethod>;
inline const CropMethods kMethodsWithSize{CropMethod::kStandard, CropMethod::kMimaki,
                                          CropMethod::kPrint, CropMethod::kSimple};
inline const CropMethods kMethodsWithShape{CropMethod::kMimaki};
inline const CropMethods kMethodsWithDistance{CropMethod::kRoland, CropMethod::kMimaki};
// These methods can also mark the origin, and write the file's name and the time.
inline const CropMethods kMethodsWithLabel{CropMethod::kStandard, CropMethod::kRoland,
                                           CropMethod::kMimaki, CropMethod::kContourCutting};

struct CropMark {
  TZelkOneCurve curve;
  double outline = 0;   // its width; 0: filled instead
  IVGColor color = {};  // black
};
using CropMarkGroup = std::vector<CropMark>;

// Returns all marks, but not the label with the file name. `work` is the box of what is printed.
std::vector<CropMarkGroup> CropMarksRound(const TRectDbl& work, const CropMarkSettings& settings);

// Draws them as one group. `extraText` follows the time.
IVGShape AddCropMarks(const TRectDbl& work, const CropMarkSettings& settings,
                      std::string_view extraText = {});

// Round the selection, or round each selected shape, in an undo step of its own.
void MarkSelection(const CropMarkSettings& settings, bool eachShape);

}  // namespace cutaids
