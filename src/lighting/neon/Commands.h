// The commands for tubes that stand in the drawing. Each is one undo step, and tells the user when
// the selection or the clicked shape does not suit it.
#pragma once

#include "lighting/neon/Tubes.h"

namespace lighting {

// These work on the selected curves.
void DivideNeonTubesAuto(const TNeonParameters& neon);
void MakeNeonSupportsAuto(const TNeonParameters& neon);
void CreateNeonDoubleback(const TNeonParameters& neon);
void ConvertNeonTubesToCurves();
void ShowNeonSelectionParameters();

// These wait for a click on the page, ConnectNeonTubes for two.
void DivideNeonTubeAtPoint(const TNeonParameters& neon);
void MakeNeonSupportAtPoint(const TNeonParameters& neon);
void MakeNeonDarkSegment();
void ConnectNeonTubes();
void SelectNeonTubesByColor();

}  // namespace lighting
