// The nesting engine as its window uses it.
//
//   Nesting nesting = StartNesting(selection);        // read with its conversion to curves
//   nesting.job.NestParams = ParametersFrom(settings, count);
//   ApplyNesting(nesting, progress, showResult);      // "Apply"
//   ShowResult(nesting, index);                       // "<<", ">>", "Best (by height)"
//
// A shape is known by its number in the selection. Where it lies is in layout.Place: turn it about
// its OriginalPointerPosition by OptimalAngle + a, and bring that point to RealX, RealY from the
// lower left corner of BoundBox of its sheet.
//
// The "Stop" button: SkipSearching first, when a search is on; then let `progress` say stop.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "base/Progress.h"
#include "model/ShapesClass.h"
#include "nesting/current/DropPlacement.h"
#include "nesting/raster/NestingData.h"
#include "nesting/raster/Parameters.h"
#include "nesting/raster/Preparation.h"

namespace nesting {

// One run, kept so that the user can come back to it. Its sheets have no cells.
struct TOneNestingResult {
  bool Enabled = true;
  NestingJob job;
  Layout layout;
  std::vector<TNodeSimple> centres;
};
struct TNestingResults {
  std::vector<TOneNestingResult> Results;
  int Current = 0;
};

struct Nesting {
  TZelkShapes RunShapes;
  ColorSource TakeColorFrom = ColorSource::kAuto;
  int LastColorToNest = -1;
  NestingJob job;
  Layout layout;
  TNestingResults NestingResults;
  int LastRunTime = 0;  // milliseconds

  // Some shape was placed by hand or is a container; the others are nested around it.
  bool FixedShapesMode() const;
};

Nesting StartNesting(TZelkShapes selection);

// Runs as often as NestParams.G_NestCount and its timer ask for, then shows the best result. Each
// run becomes a result; `afterRun` is called after each. When a run throws, it leaves no result.
void ApplyNesting(Nesting& nesting, Progress& progress, const std::function<void()>& afterRun = {});
void SkipSearching(Nesting& nesting);

// Makes a sheet of the inside of each shape that is marked as container, and adds a plain one. All
// other shapes lose their places.
void BuildContainerSheets(Nesting& nesting);

// Takes all shapes off their sheets. None stays a container, but the one selected last if so
// wanted.
void ShowOriginal(Nesting& nesting, bool lastIsContainer = false);

void ShowResult(Nesting& nesting, int index);
// The enabled result next to the current one, round the end if need be; `step` is 1 or -1.
std::optional<int> NextResult(const TNestingResults& results, int step);
// The one with the most shapes placed; of these the one that is lowest on its sheets.
std::optional<int> BestResult(const TNestingResults& results);

// Readies a shape to be dragged by the point `at` of the drawing: takes it off its sheet and lets
// it turn in smaller steps. Then DropShapeAt follows the mouse, and EndDrag keeps the place.
void BeginDrag(Nesting& nesting, int shape, TNodeSimple at);
void EndDrag(Nesting& nesting, int shape);

}  // namespace nesting
