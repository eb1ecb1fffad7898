#include "nesting/older/Nesting2014.h"

#include "base/Numbers.h"
#include "base/Parallel.h"
#include "base/Rounding.h"
#include "base/Units.h"
#include "nesting/older/Preparation2014.h"
#include "nesting/raster/Placer.h"
#include "nesting/raster/Polygons.h"
#include "nesting/raster/Sheets.h"
#include "nesting/session/Result.h"

namespace nesting::older {

namespace {

// The first sheet stands left of the selection, or right of it when the others follow upwards.
TNodeSimple CornerOfSheet(const NestingJob& job, int sheet) {
  const TNestParameters& parameters = job.NestParams;
  const TRectDbl& selection = job.SelectionBox;
  const double left = selection.Left - parameters.Media_W;
  const double across = 1.0 * sheet * (parameters.Media_W + parameters.Orientation_Dis);
  const double up = 1.0 * sheet * (parameters.Media_H + parameters.Orientation_Dis);
  switch (parameters.Orientation_CB) {
    case 1:
      return {left - across, selection.Bottom};
    case 2:
      return {selection.Right, selection.Bottom + up};
    case 3:
      return {left, selection.Bottom - up};
    default:
      return {left + across, selection.Bottom};
  }
}

constexpr Rules kRules2014{.sortAngle = 1,
                           .triesFixedOrders = false,
                           .linksTwinsSorted = true,
                           .firstTwin = 1,
                           .testsLinks = true,
                           .compactsDown = false,
                           .slidesDownAgain = false,
                           .countsTopAsFound = true,
                           .keepsEmptySheets = true,
                           .onlyInContainer = true,
                           .writesAsNested = true,
                           .cornerOfSheet = CornerOfSheet};

// The earlier results know the shapes by their old numbers, so they are dropped.
void PutContainerFirst(Nesting2014& nesting) {
  const auto marked = std::ranges::find(nesting.UserAttr, true, &UserClick::UseShapeAsContainer);
  const int container = static_cast<int>(marked - nesting.UserAttr.begin());
  if (marked == nesting.UserAttr.end() || container == 0) return;
  std::swap(nesting.RunShapes.Shape[0], nesting.RunShapes.Shape[container]);
  std::swap(nesting.CoveredAreas[0], nesting.CoveredAreas[container]);
  std::swap(nesting.UserAttr[0], nesting.UserAttr[container]);
  std::swap(nesting.carried[0], nesting.carried[container]);
  if (nesting.selectedLast == 0 || nesting.selectedLast == container)
    nesting.selectedLast = container - nesting.selectedLast;
  nesting.NestingResults = {};
}

void PrepareShapes2014(Nesting2014& nesting) {
  NestingJob& job = nesting.job;
  std::vector<Carried> carried = nesting.carried;
  ForAll(nesting.Count(), [&](int i) {
    TNShape shape = PrepareShape2014(nesting.RunShapes.Shape[i], job.NestParams,
                                     job.ShapeOptions[i], nesting.TakeColorFrom);
    carried[i].Scale += shape.Area;
    shape.Area = carried[i].Scale;
    job.NestShapes[i] = std::make_shared<TNShape>(std::move(shape));
  });
  // Twins are told by equal sums, so a stop must not leave only some of them grown.
  nesting.carried = std::move(carried);
}

void FitSheetToContainer(NestingJob& job) {
  constexpr int kMargin = 20;
  const TNestRectInt& box = job.NestShapes[0]->AnglesSRR[0].Rect;
  TNestParameters& parameters = job.NestParams;
  parameters.Media_W = box.Width() + kMargin;
  parameters.Media_H = box.Height() + kMargin;
  parameters.Padding = 0;
  parameters.Media_Outline = false;
  parameters.Media_ByColor = 0;
}

// Places the container, unturned, like any shape. Then only its inside stays free, at the distance
// from its outline.
void OpenContainer(const NestingJob& job, Layout& layout) {
  int cost = 0;
  const bool placed = Placer(job).PlaceShape(layout, 0, 1, cost);
  TBlockSingle& sheet = layout.Sheets[0];
  sheet.EnableToPlace = placed;
  if (!placed) return;
  const TNShape& container = *job.NestShapes[0];
  const std::vector<CellPath> nodes = NodeTurner(container).At(0);
  const auto occupy = [&](Cover cover, const std::vector<CellLine>& links) {
    const FootprintRule rule{.distance = job.NestParams.Distance, .cover = cover};
    sheet.m.Occupy(FootprintOf(nodes, container.AnglesSRR[0].Rect, links, rule), layout.Place[0].x,
                   layout.Place[0].y);
  };
  sheet.m = Grid(sheet.NP.Media_W, sheet.NP.Media_H);
  occupy(Cover::kInside, TurnedEdges(container, nodes));
  sheet.m.Invert();
  occupy(Cover::kBorder, {});
}

Layout ResetRun2014(Nesting2014& nesting) {
  PrepareShapes2014(nesting);
  NestingJob& job = nesting.job;
  Layout layout{std::vector<TNestPlacedShape>(nesting.Count()), {}};
  for (const Carried& carried : nesting.carried) layout.LooksLike.push_back(carried.LooksLike);
  if (job.HasContainer()) FitSheetToContainer(job);
  CreateSheet(job, job.NestParams, layout);
  if (job.HasContainer()) OpenContainer(job, layout);
  return layout;
}

}  // namespace

Nesting2014 LoadNestRecords2014(TZelkShapes selection) {
  const int count = selection.ShapeCount();
  Nesting2014 nesting{LoadNesting(std::move(selection)), UserClickArr(count),
                      std::vector<Carried>(count)};
  nesting.job.rules = kRules2014;
  return nesting;
}

void KeepOneContainer(Nesting2014& nesting, int shape) {
  if (!nesting.UserAttr[shape].UseShapeAsContainer) return;
  for (int i = 0; i < nesting.Count(); ++i) nesting.UserAttr[i].UseShapeAsContainer = i == shape;
}

void ApplyNesting2014(Nesting2014& nesting, Progress& progress,
                      const std::function<void()>& afterRun) {
  TakeOffSheets(nesting);
  PutContainerFirst(nesting);
  nesting.job.ShapeOptions = nesting.UserAttr;
  const auto keepTwins = [&] {
    for (int i = 0; i < nesting.Count(); ++i)
      nesting.carried[i].LooksLike = nesting.layout.LooksLike[i];
    if (afterRun) afterRun();
  };
  RunNesting(
      nesting, [&] { return ResetRun2014(nesting); }, progress, keepTwins);
}

int UsedHeight(const Nesting& nesting, int sheet) {
  int height = 0;
  for (const int i : ShapesOn(nesting, sheet))
    if (!nesting.job.IsContainer(i)) height = std::max(height, nesting.layout.Place[i].TopY);
  return height;
}

std::string SheetText(const Nesting& nesting, int sheet) {
  const int height = UsedHeight(nesting, sheet);
  return "  " + std::to_string(height) + " mm (" + GeneralText(CutToDecimals(height, 2, kInch)) +
         " inch)  " + FixedText(100 * UsedShare(nesting, sheet), 2) + " %";
}

}  // namespace nesting::older
