// The current generation of nesting, in which the user may place shapes by hand and mark any number
// of them as containers.
//
//   Nesting nesting = StartNesting(selection);        // read with its conversion to curves
//   nesting.job.NestParams = ParametersFrom(settings, count);
//   ApplyNesting(nesting, progress);                  // "Apply"
//   ShowResult(nesting, index);                       // "<<", ">>", "Best (by height)"
#pragma once

#include "nesting/current/DropPlacement.h"
#include "nesting/session/Nesting.h"

namespace nesting {

Nesting StartNesting(TZelkShapes selection);  // above one empty sheet

// Some shape was placed by hand or is a container; the others are nested around it.
bool FixedShapesMode(const Nesting& nesting);

// See RunNesting.
void ApplyNesting(Nesting& nesting, Progress& progress, const std::function<void()>& afterRun = {});

// Makes a sheet of the inside of each shape that is marked as container, and adds a plain one. All
// other shapes lose their places.
void BuildContainerSheets(Nesting& nesting);

// Takes all shapes off their sheets. None stays a container, but the one selected last if so
// wanted.
void ShowOriginal(Nesting& nesting, bool lastIsContainer = false);

// A shape that the user drags, as it was before.
struct HeldShape {
  int number = 0;
  TNestPlacedShape place;
  std::shared_ptr<const TNShape> prepared;
  TNodeSimple centre;
};

// Readies a shape to be dragged by the point `at` of the drawing: takes it off its sheet and lets
// it turn in smaller steps. Then DropShapeAt follows the mouse, and EndDrag keeps the place. Where
// none was found, it puts the shape back and returns false.
HeldShape BeginDrag(Nesting& nesting, int shape, TNodeSimple at);
bool EndDrag(Nesting& nesting, const HeldShape& held);
void PutBack(Nesting& nesting, const HeldShape& held);

}  // namespace nesting
