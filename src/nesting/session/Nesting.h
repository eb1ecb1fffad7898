// One use of the nesting tool, in either generation: its shapes, where they lie, and the results of
// its runs.
//
// A shape is known by its number in the selection. Where it lies is in layout.Place: turn it about
// its OriginalPointerPosition by OptimalAngle + a, and bring that point to RealX, RealY from the
// lower left corner of BoundBox of its sheet.
//
// The "Stop" button: set SearchSkipped first, when a search is on; then let `progress` say stop.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "base/Progress.h"
#include "model/ShapesClass.h"
#include "nesting/raster/NestingData.h"
#include "nesting/raster/Parameters.h"
#include "nesting/raster/Preparation.h"

namespace nesting {

// What a run is asked for.
struct NestingOrder {
  TNestParameters parameters;
  UserClickArr options;  // one for each shape
  ColorSource colorSource = ColorSource::kAuto;
  int lastColor = -1;
};

// One run, kept so that the user can come back to it, or what the user's hand has made of it. Its
// sheets have no cells.
struct TOneNestingResult {
  bool Enabled = true;
  bool moved = false;  // The user has dragged shapes since the run.
  NestingJob job;
  Layout layout;
  std::vector<TNodeSimple> centres;
  NestingOrder order;
  bool applied = true;  // else no run has placed the shapes, but only the user
};
struct TNestingResults {
  std::vector<TOneNestingResult> Results;
  int Current = 0;
};

struct Nesting {
  TZelkShapes RunShapes;
  std::vector<double> CoveredAreas;  // by shape; the picture asks for them at every move of a drag
  ColorSource TakeColorFrom = ColorSource::kAuto;
  int LastColorToNest = -1;
  NestingJob job;
  Layout layout;
  NestingOrder order;  // which the layout fulfils
  TNestingResults NestingResults;
  int LastRunTime = 0;         // milliseconds
  bool Applied = false;        // the layout is the result of a run
  bool SearchSkipped = false;  // the user wants the best result so far, and no further run

  int Count() const { return RunShapes.ShapeCount(); }
};

Nesting LoadNesting(TZelkShapes selection);  // no shape has a place, and there is no sheet
void TakeOffSheets(Nesting& nesting);        // makes it so again
void HoldInMiddle(TZelkOneShape& shape);     // it turns about the middle of its box

// Prepares the job's shapes and returns the sheets that a run starts from.
using ReadyRun = std::function<Layout()>;

// Runs as often as NestParams.G_NestCount and its timer ask for, then shows the best result that
// has the same settings and leaves alone what the user has placed by hand. Each run becomes a
// result; `afterRun` is called after each. When a run throws, it leaves no result. If that was a
// stop, the best of the runs before it is shown.
void RunNesting(Nesting& nesting, const ReadyRun& ready, Progress& progress,
                const std::function<void()>& afterRun);

// Whether a run could now place shapes otherwise than the one whose result is shown.
bool IsOutdated(const Nesting& nesting, NestingOrder now);

// Takes a shape off its sheet, or puts it back there. The others stay where they are.
void LeaveOut(Nesting& nesting, int shape, bool out);

void ShowResult(Nesting& nesting, int index);
// Keeps what the user has changed. Once a shape was moved, that is a result of its own, which
// stands behind the one that was found.
void KeepInResult(Nesting& nesting, bool moved);
void KeepAsResult(Nesting& nesting);  // what was placed by hand before any run
// Whether the results took a search or the user's hand, and not just a press of a button.
bool HoldsWork(const Nesting& nesting);
// The enabled result next to the current one, round the end if need be; `step` is 1 or -1.
std::optional<int> NextResult(const TNestingResults& results, int step);
// The one with the most shapes placed; of these the one that is lowest on its sheets, and rather
// what the user has moved than what was found.
std::optional<int> BestResult(const TNestingResults& results);

}  // namespace nesting
