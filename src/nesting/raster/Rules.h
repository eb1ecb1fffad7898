// The rules in which the generations of nesting differ when they place shapes. The defaults are the
// current generation's.
#pragma once

#include "model/ZelkMath.h"

namespace nesting {

struct NestingJob;

struct Rules {
  // The order of the shapes.
  int sortAngle = 0;              // shapes are sorted by their boxes at the angle of this number
  bool triesFixedOrders = true;   // before a search tries random ones
  bool linksTwinsSorted = false;  // else in the order of the selection
  int firstTwin = 0;              // no shape follows one with a lower number

  // The place of one shape.
  bool testsLinks = false;      // the lines between its closed parts must be free like its outline
  bool compactsDown = true;     // it may sink between its neighbours
  bool slidesDownAgain = true;  // after the exact slide to the side
  bool countsTopAsFound = false;  // a result's height is that before its shapes have settled

  // The sheets.
  bool keepsEmptySheets = false;  // a shape that is too large opens one too, and it stays
  bool onlyInContainer = false;   // what does not fit into a container gets no sheet
  bool writesAsNested = false;    // with the run's settings for the layout, not the present ones
  // The lower left corner of a sheet in the drawing; without it, below the selection.
  TNodeSimple (*cornerOfSheet)(const NestingJob& job, int sheet) = nullptr;
};

}  // namespace nesting
