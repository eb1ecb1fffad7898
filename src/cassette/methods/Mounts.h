// What holds a cassette: slots for screws in a wall, screw holes or notches for the frame of a
// facade. A step whose sizes don't fit adds a refusal to the pattern and nothing else.
#pragma once

#include "cassette/methods/Pattern.h"

namespace cassette {

// The usual notch, in widths of its slot: the entry lies between these depths below the stud.
inline constexpr double kEntryTop = 1.5;
inline constexpr double kEntryBottom = 5.5;

// Keyhole slots in the second pass of both sides.
void AddWallMounts(Pattern& pattern);
bool WallSlotFitsFlange(const CassetteParameters& p);  // it can be drawn, and clears edge and fold
TZelkOneShape WallSlots(const CassetteParameters& p);

// Comes before the blank, which `draw` makes: screw holes are a shape of their own, notches become
// part of the outline.
void AddFacadeMounts(Pattern& pattern, void (*draw)(Pattern&));
double MountReach(const CassetteParameters& p);  // how much of the flange's width a mount takes
TZelkOneShape ScrewHoles(const CassetteParameters& p);

// Where the outline runs up the left edge of the blank, and down the right one.
void AppendLeftNotches(Pattern& pattern);
void AppendRightNotches(Pattern& pattern);

}  // namespace cassette
