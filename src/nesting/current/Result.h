// What a nesting comes to: where its shapes lie, how well they fill the sheets, and the drawing.
#pragma once

#include <optional>
#include <string>

#include "nesting/current/Nesting.h"

namespace nesting {

// From a shape's place in the drawing to the one on its sheet.
struct Movement {
  TNodeSimple centre;  // it turns about this point
  double turn = 0;
  TNodeSimple way;  // then it moves
  TNodeSimple operator()(TNodeSimple point) const { return RotatePoint(centre, point, turn) + way; }
};
std::optional<Movement> MovementOf(const Nesting& nesting, int shape);  // none: it has no place

// Puts the sheets where they are written, as the parameters say.
void ArrangeSheets(Nesting& nesting);

// "64 %": how much of the sheet its shapes cover.
std::string UsageText(const Nesting& nesting, int sheet);
// "998 x 743 mm    74 %": the part of the sheet that they take, from its corner; empty without any.
std::string RoomText(const Nesting& nesting, int sheet);
std::string CountsText(const Nesting& nesting);
std::string LeftOutText(const Nesting& nesting);  // with their names; empty when all have a place

// Moves the shapes of the drawing to their sheets, in one undo step. Those without a place stay
// where they are.
void WriteNestingResult(const Nesting& nesting);

}  // namespace nesting
