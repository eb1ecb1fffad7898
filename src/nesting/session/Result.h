// What a nesting comes to: where its shapes lie, how well they fill the sheets, and the drawing.
#pragma once

#include <optional>
#include <string>

#include "host/IVGShape.h"
#include "nesting/session/Nesting.h"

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

std::vector<int> ShapesOn(const Nesting& nesting, int sheet);
// How much of the sheet, or of its container, the shapes cover: 0 to 1.
double UsedShare(const Nesting& nesting, int sheet);

std::string UsageText(const Nesting& nesting, int sheet);  // "64 %"
std::string TimeText(const Nesting& nesting);              // of the last run
// "998 x 743 mm    74 %": the part of the sheet that they take, from its corner; empty without any.
std::string RoomText(const Nesting& nesting, int sheet);
std::string CountsText(const Nesting& nesting);
std::string LeftOutText(const Nesting& nesting);  // with their names; empty when all have a place
std::string LeftOutText(const std::vector<std::string>& names);  // one a shape; it may be empty

IVGShape DrawSheetOutline(const TRectDbl& sheet);

// Moves the shapes of the drawing to their sheets, in one undo step. Those without a place stay
// where they are.
void WriteNestingResult(const Nesting& nesting);

}  // namespace nesting
