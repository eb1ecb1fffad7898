// Where earlier tubes have no room beside new ones.
#pragma once

#include "lighting/DrawnLights.h"

namespace lighting {

// Takes the earlier tube out of those outlines of its letter in which a line of it, and not only a
// scrap, lies where the new ones are. A word may be one letter with many outlines. False: nothing
// is left of the tube.
bool MakeRoom(LetterLights& earlier, const IVGShapeRange& drawn);

}  // namespace lighting
