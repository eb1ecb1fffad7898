// The older generation of nesting: other rules on the same raster. Nothing is placed by hand, and a
// container is the only sheet.
//
//   Nesting2014 nesting = LoadNestRecords2014(selection);
//   nesting.job.NestParams = ParametersFrom(settings, count);
//   ApplyNesting2014(nesting, progress);
#pragma once

#include <string>

#include "nesting/session/Nesting.h"

namespace nesting::older {

// What a shape takes along from run to run, whichever result is shown in between.
struct Carried {
  double Scale = 0;   // its area summed over all runs; twins are recognised by this sum
  int LooksLike = 0;  // its twin, until it gets another one; 0: none
};

struct Nesting2014 : Nesting {
  UserClickArr UserAttr;  // for the next run; the job has those of the result that is shown
  std::vector<Carried> carried;
  int selectedLast = 0;  // a container changes places with the first shape
};

Nesting2014 LoadNestRecords2014(TZelkShapes selection);

// Takes the mark of a container from all other shapes, when this one has it.
void KeepOneContainer(Nesting2014& nesting, int shape);

// See RunNesting. When the first run fails, no shape has a place.
void ApplyNesting2014(Nesting2014& nesting, Progress& progress,
                      const std::function<void()>& afterRun = {});

// Up to where the sheet is used, in whole millimetres; a container does not count.
int UsedHeight(const Nesting& nesting, int sheet);
std::string SheetText(const Nesting& nesting, int sheet);  // "  120 mm (4.72 inch)  8.50 %"

}  // namespace nesting::older
