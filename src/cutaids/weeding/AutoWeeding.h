// Finds weeding lines or boxes for a whole job.
#pragma once

#include "model/ShapesClass.h"

namespace cutaids {

enum class Separators { kNone, kHorizontal, kVertical, kBoth };

struct WeedingSettings {
  double WeedGap = 0;      // from the job to the frame at which the outer lines end
  double WeedShorten = 0;  // at both ends of every line
  Separators WeedSeparators = Separators::kNone;  // between rows and columns
  bool WeedBoundBox = false;
  double BoxGrowWidth = 0;  // along the direction of the lettering
  double BoxGrowHeight = 0;
  bool BoxSearchDirection = true;  // Otherwise all lettering counts as horizontal.
};

// The results have the colours of the preview. Lines, frame and separators are one shape each.
TZelkShapes BuildWeedingLines(const TZelkShapes& source, const WeedingSettings& settings);
TZelkShapes BuildWeedingBoxes(const TZelkShapes& source, const WeedingSettings& settings);

void WriteWeedingResult(const TZelkShapes& result);  // as one group, in one undo step

}  // namespace cutaids
