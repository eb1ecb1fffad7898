// Reading the selection behind the wait window. False: there is nothing to work with, and the user
// knows why.
#pragma once

#include "bridge/Selection.h"

// `leaveConverted` keeps the conversion to curves as one undo step.
bool LoadSelectionWithWaitWindow(TZelkShapes& shapes, bool leaveConverted = false,
                                 ReadPages pages = ReadPages::kOpen);

// Shapes read this way don't know the shapes of the drawing they come from.
bool LoadSelectionViaCMXWithWaitWindow(TZelkShapes& shapes, ReadPages pages = ReadPages::kOpen);
