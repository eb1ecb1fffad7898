#include "nesting/current/Nesting2021.h"

#include <algorithm>
#include <utility>

#include "base/Parallel.h"
#include "base/Rounding.h"
#include "nesting/raster/Sheets.h"
#include "nesting/raster/Spacing.h"

namespace nesting {

namespace {

bool IsFixed(const Nesting& nesting, int shape) {
  const TNestPlacedShape& place = nesting.layout.Place[shape];
  return (place.placed && place.placedManually) || nesting.job.IsContainer(shape);
}

std::shared_ptr<const TNShape> Prepared(const Nesting& nesting, int index,
                                        const TNestParameters& parameters) {
  return std::make_shared<TNShape>(PrepareShape(nesting.RunShapes.Shape[index], parameters,
                                                nesting.job.ShapeOptions[index],
                                                nesting.TakeColorFrom));
}

TNShapes PrepareAll(const Nesting& nesting) {
  TNShapes shapes = nesting.job.NestShapes;
  ForAll(nesting.Count(), [&](int i) {
    if (nesting.job.IsContainer(i)) return;  // its outline is the same whatever the parameters
    if (!IsFixed(nesting, i)) {
      shapes[i] = Prepared(nesting, i, nesting.job.NestParams);
      return;
    }
    shapes[i] = std::make_shared<TNShape>(
        PrepareAgain(*shapes[i], nesting.RunShapes.Shape[i], nesting.job.NestParams,
                     nesting.job.ShapeOptions[i], nesting.TakeColorFrom));
  });
  return shapes;
}

int DistanceFromContainer(const TNestParameters& parameters) {
  return std::max(1, parameters.Padding);
}

// The cells that others must keep from the shape, as the parameters are now.
int DistanceFrom(const NestingJob& job, int shape) {
  return job.IsContainer(shape) ? DistanceFromContainer(job.NestParams) : job.NestParams.Distance;
}

// The sheets of the user's fixed shapes with all that keeps others off them; else one empty sheet.
Layout StartingLayout(const Nesting& nesting) {
  const NestingJob& job = nesting.job;
  Layout layout{std::vector<TNestPlacedShape>(nesting.Count()), {}};
  if (!FixedShapesMode(nesting)) {
    CreateSheet(job, job.NestParams, layout);
    return layout;
  }
  std::vector<TNestParameters> parameters(nesting.layout.Sheets.size(), job.NestParams);
  for (int i = 0; i < nesting.Count(); ++i) {
    if (!IsFixed(nesting, i)) continue;
    layout.Place[i] = nesting.layout.Place[i];
    layout.Place[i].placedDistance = DistanceFrom(job, i);
    const int sheet = layout.Place[i].sheetNo;
    const TNestParameters& before = nesting.layout.Sheets[sheet].NP;
    parameters[sheet].Media_W = before.Media_W;
    parameters[sheet].Media_H = before.Media_H;
    parameters[sheet].Padding = before.Padding;
  }
  for (const TNestParameters& own : parameters) CreateSheet(job, own, layout);
  for (int i = 0; i < static_cast<int>(parameters.size()); ++i) RebuildSheet(job, layout, i);
  AnchorFixedShapes(job, layout);
  return layout;
}

// Lets the shapes keep others off by the present distance. A drop makes the sheets' cells anew.
void RenewDistances(Nesting& nesting) {
  for (int i = 0; i < nesting.Count(); ++i) {
    TNestPlacedShape& place = nesting.layout.Place[i];
    if (!place.placed || place.placedDistance == DistanceFrom(nesting.job, i)) continue;
    place.placedDistance = DistanceFrom(nesting.job, i);
    nesting.layout.Sheets[place.sheetNo].m = {};
  }
}

// After a drop, the places of shapes that the user has left out may be taken. Whoever wants them
// back has to nest again.
void ForgetLeftOut(Nesting& nesting, int sheet) {
  for (int i = 0; i < nesting.Count(); ++i) {
    TNestPlacedShape& place = nesting.layout.Place[i];
    if (place.sheetNo != sheet || !std::exchange(place.leftOut, false)) continue;
    if (nesting.Applied) nesting.order.options[i].ProcessShape = false;
  }
}

}  // namespace

bool FixedShapesMode(const Nesting& nesting) {
  for (int i = 0; i < nesting.Count(); ++i)
    if (IsFixed(nesting, i)) return true;
  return false;
}

Nesting StartNesting(TZelkShapes selection) {
  Nesting nesting = LoadNesting(std::move(selection));
  BuildContainerSheets(nesting);
  return nesting;
}

void ApplyNesting(Nesting& nesting, Progress& progress, const std::function<void()>& afterRun) {
  const auto ready = [&] {
    nesting.job.NestShapes = PrepareAll(nesting);
    return StartingLayout(nesting);
  };
  RunNesting(nesting, ready, progress, afterRun);
}

void BuildContainerSheets(Nesting& nesting) {
  TNestParameters parameters = nesting.job.NestParams;
  parameters.Distance = DistanceFromContainer(parameters);
  parameters.DistanceD = 0;
  parameters.Padding = 0;
  parameters.Approximation = kHigh;
  parameters.Rotate = kNoTurn;
  TakeOffSheets(nesting);
  for (int i = 0; i < nesting.Count(); ++i) {
    HoldInMiddle(nesting.RunShapes.Shape[i]);
    UserClick& options = nesting.job.ShapeOptions[i];
    options.UseShapeAsContainer &= nesting.RunShapes.Shape[i].Curve.HasPath();
    if (!options.UseShapeAsContainer) continue;
    constexpr int kMargin = 20;
    const TRectDbl box = nesting.RunShapes.Shape[i].BoundBox();
    parameters.Media_W = static_cast<int>(Trunc(box.Width())) + 2 * parameters.Distance + kMargin;
    parameters.Media_H = static_cast<int>(Trunc(box.Height())) + 2 * parameters.Distance + kMargin;
    const int sheet = static_cast<int>(nesting.layout.Sheets.size());
    CreateSheet(nesting.job, parameters, nesting.layout);
    nesting.job.NestShapes[i] = Prepared(nesting, i, parameters);
    TNestPlacedShape& place = nesting.layout.Place[i];
    place.x = parameters.Media_W / 2;
    place.y = parameters.Media_H / 2;
    place.placed = place.placedManually = true;
    place.placedDistance = parameters.Distance;
    place.sheetNo = sheet;
    place.RealX = static_cast<float>(place.x);
    place.RealY = static_cast<float>(place.y);
    ClearSheet(nesting.job, nesting.layout, sheet);
  }
  CreateSheet(nesting.job, nesting.job.NestParams, nesting.layout);
}

void ShowOriginal(Nesting& nesting, bool lastIsContainer) {
  for (UserClick& options : nesting.job.ShapeOptions) options.UseShapeAsContainer = false;
  nesting.job.ShapeOptions[0].UseShapeAsContainer = lastIsContainer;
  BuildContainerSheets(nesting);
}

HeldShape BeginDrag(Nesting& nesting, int shape, TNodeSimple at) {
  RenewDistances(nesting);
  TNestPlacedShape& place = nesting.layout.Place[shape];
  TNodeSimple& centre = nesting.RunShapes.Shape[shape].OriginalPointerPosition;
  const HeldShape held{shape, place, nesting.job.NestShapes[shape], centre};
  if (place.placed) {
    const TRectDbl& sheet = nesting.layout.Sheets[place.sheetNo].BoundBox;
    const TNodeSimple grabbed = at - TNodeSimple{sheet.Left + place.x, sheet.Bottom + place.y};
    centre = centre +
             RotatePoint({0, 0}, grabbed, -(place.a + nesting.job.NestShapes[shape]->OptimalAngle));
    RebuildSheet(nesting.job, nesting.layout, place.sheetNo, shape);
  } else {
    centre = at;
  }
  place.placed = place.placedManually = false;
  TNestParameters finer = nesting.job.NestParams;
  finer.Approximation_AnglesSRR = 5;
  nesting.job.NestShapes[shape] = Prepared(nesting, shape, finer);
  return held;
}

bool EndDrag(Nesting& nesting, const HeldShape& held) {
  const TNestPlacedShape& place = nesting.layout.Place[held.number];
  if (!place.placed) {
    PutBack(nesting, held);
    return false;
  }
  KeepDistance(nesting.RunShapes, nesting.job, nesting.layout, held.number);
  RasterizeShape(nesting.job, nesting.layout, held.number);
  ForgetLeftOut(nesting, place.sheetNo);
  if (place.sheetNo + 1 == std::ssize(nesting.layout.Sheets))  // There is always a free one.
    CreateSheet(nesting.job, nesting.job.NestParams, nesting.layout);
  return true;
}

void PutBack(Nesting& nesting, const HeldShape& held) {
  nesting.layout.Place[held.number] = held.place;
  nesting.job.NestShapes[held.number] = held.prepared;
  nesting.RunShapes.Shape[held.number].OriginalPointerPosition = held.centre;
  RasterizeShape(nesting.job, nesting.layout, held.number);
}

}  // namespace nesting
