#include "nesting/session/Nesting.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "base/Parallel.h"
#include "base/Watch.h"
#include "model/Gaps.h"
#include "nesting/raster/RunDriver.h"
#include "nesting/raster/Spacing.h"
#include "nesting/session/CoveredArea.h"

namespace nesting {

namespace {

using Clock = std::chrono::steady_clock;

int MillisecondsSince(Clock::time_point start) {
  return static_cast<int>(
      std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count());
}

void FlattenFinely(TZelkOneShape& shape) {
  constexpr int kDepth = 10;
  constexpr double kTolerance = 1e-4;  // the square of 0.01 mm
  shape.ApproximateShape(kDepth, kTolerance);
  HoldInMiddle(shape);
}

TOneNestingResult ResultOf(const Nesting& nesting) {
  TOneNestingResult result{.job = nesting.job,
                           .layout = {nesting.layout.Place, {}},
                           .centres = {},
                           .order = nesting.order,
                           .applied = nesting.Applied};
  for (const TBlockSingle& sheet : nesting.layout.Sheets)
    result.layout.Sheets.push_back({sheet.NP, sheet.EnableToPlace, {}, sheet.BoundBox});
  for (const TZelkOneShape& shape : nesting.RunShapes.Shape)
    result.centres.push_back(shape.OriginalPointerPosition);
  return result;
}

void RunOnce(Nesting& nesting, const NestingOrder& order, const ReadyRun& ready,
             Progress& progress) {
  const Clock::time_point start = Clock::now();
  TNShapes before = nesting.job.NestShapes;
  try {
    Layout layout = ready();
    const Watch::Scope off(nullptr);  // A run that is stopped keeps what it has placed.
    NestRun(nesting.job,
            BuildColorGroups(nesting.job.NestShapes, nesting.job.NestParams.Media_ByColor,
                             nesting.LastColorToNest),
            layout, progress, start, nesting.SearchSkipped);
    KeepDistance(nesting.RunShapes, nesting.job, layout);
    nesting.layout = std::move(layout);
  } catch (...) {
    nesting.job.NestShapes = std::move(before);  // the places still belong to these
    throw;
  }
  nesting.Applied = true;
  nesting.order = order;
  nesting.LastRunTime = MillisecondsSince(start);
  nesting.NestingResults.Results.push_back(ResultOf(nesting));
  nesting.NestingResults.Current = static_cast<int>(nesting.NestingResults.Results.size()) - 1;
}

// Whether all parameters are the same on which a result rests.
bool NestAlike(TNestParameters now, const TNestParameters& before, const Rules& rules) {
  now.Units = before.Units;
  if (!now.G_Enable) {  // The result may be better than what is asked for.
    now.G_Enable = before.G_Enable;
    now.G_Time = before.G_Time;
    now.G_NestCount = before.G_NestCount;
    now.G_NestCountTimer = before.G_NestCountTimer;
  }
  if (!now.ExactDistance() && !before.ExactDistance()) {
    now.DistanceTol = before.DistanceTol;
    now.DistanceTolToProcess = before.DistanceTolToProcess;
  }
  if (!rules.writesAsNested) {
    now.Media_Outline = before.Media_Outline;
    now.Group_Each_Block = before.Group_Each_Block;
    now.Orientation_CB = before.Orientation_CB;
    now.Orientation_Dis = before.Orientation_Dis;
    now.Horizontal_Nesting = before.Horizontal_Nesting;
  }
  return now == before;
}

bool HasPlacedByHand(const NestingJob& job, const Layout& layout) {
  for (int i = 0; i < std::ssize(layout.Place); ++i)
    if (layout.Place[i].placedManually && !job.IsContainer(i)) return true;
  return false;
}

struct Score {
  int unplaced = 0;
  int height = 0;  // of all sheets together
  bool found = false;
  auto operator<=>(const Score&) const = default;
};

Score ScoreOf(const TOneNestingResult& result) {
  Score score{.found = !result.moved};
  std::vector<int> heights(result.layout.Sheets.size());
  for (int i = 0; i < static_cast<int>(result.layout.Place.size()); ++i) {
    const TNestPlacedShape& place = result.layout.Place[i];
    if (place.placed) {
      const bool asFound = result.job.rules.countsTopAsFound;
      const int top = asFound ? place.TopY : result.job.BoxOf(i, place).Top;
      heights[place.sheetNo] = std::max(heights[place.sheetNo], top);
    } else if (result.job.ShapeOptions[i].ProcessShape) {
      ++score.unplaced;
    }
  }
  for (const int height : heights) score.height += height;
  return score;
}

// Whether a result that fulfils `then` fulfils `now` as well.
bool OrderAlike(const NestingOrder& now, const NestingOrder& then, const Rules& rules) {
  if (!NestAlike(now.parameters, then.parameters, rules)) return false;
  const int division = now.parameters.Media_ByColor;
  if (division != kAllColorsTogether && division != kLayersOnDifferentSheets &&
      (now.colorSource != then.colorSource || now.lastColor != then.lastColor))
    return false;
  return std::ranges::equal(now.options, then.options, [](UserClick mine, const UserClick& other) {
    const bool leftOut = !mine.ProcessShape && !mine.UseShapeAsContainer;
    return mine == other || (leftOut && !other.UseShapeAsContainer);
  });
}

// Whether the user's hand has put the shape there in both, or in neither.
bool HeldAlike(const TNestPlacedShape& now, const TNestPlacedShape& then) {
  const auto isHeld = [](const TNestPlacedShape& place) {
    return place.placed && place.placedManually;
  };
  return now == then || (!isHeld(now) && !isHeld(then));
}

// Whether a shape lies on a sheet where the user has placed one of another colour or layer, though
// these are to be apart.
bool IsMixed(const NestingJob& job, const std::vector<TNestPlacedShape>& places,
             const TNestParameters& parameters) {
  if (!parameters.SheetsAreApart()) return false;
  const auto groupOf = [&](int shape) {
    return GroupKey(*job.NestShapes[shape], parameters.Media_ByColor);
  };
  for (int i = 0; i < std::ssize(places); ++i) {
    if (!places[i].placed || !places[i].placedManually || job.IsContainer(i)) continue;
    for (int other = 0; other < std::ssize(places); ++other)
      if (places[other].placed && !places[other].placedManually &&
          places[other].sheetNo == places[i].sheetNo && groupOf(other) != groupOf(i))
        return true;
  }
  return false;
}

// A sheet keeps its size for what the user has placed on it, but not when that is left out.
bool HasOutdatedSheet(const TOneNestingResult& result, const TNestParameters& parameters) {
  const auto& [places, sheets, twins] = result.layout;
  std::vector<bool> isHeld(sheets.size());
  for (int i = 0; i < std::ssize(places); ++i)
    if (places[i].placed && (places[i].placedManually || result.job.IsContainer(i)))
      isHeld[places[i].sheetNo] = true;
  return std::ranges::any_of(places, [&](const TNestPlacedShape& place) {
    if (!place.placed || isHeld[place.sheetNo]) return false;
    const TNestParameters& own = sheets[place.sheetNo].NP;
    return own.Media_W != parameters.Media_W || own.Media_H != parameters.Media_H ||
           own.Padding != parameters.Padding;
  });
}

// Whether the last run could have found this result, however long each of them searched.
bool HasSameSettings(const Nesting& nesting, const TOneNestingResult& result) {
  NestingOrder order = nesting.order;
  order.parameters.G_Enable = false;
  Rules rules = nesting.job.rules;
  rules.writesAsNested = false;
  if (!result.applied || !OrderAlike(order, result.order, rules)) return false;
  if (IsMixed(result.job, result.layout.Place, order.parameters) ||
      HasOutdatedSheet(result, order.parameters))
    return false;
  for (int i = 0; i < nesting.Count(); ++i) {
    const bool leftOut = !result.job.ShapeOptions[i].ProcessShape;
    const bool alike =
        nesting.job.IsContainer(i) || HeldAlike(nesting.layout.Place[i], result.layout.Place[i]);
    if (leftOut == order.options[i].ProcessShape || !alike) return false;
  }
  return true;
}

// Shapes that the user has left out since, and now wants again, are back in the places kept for
// them.
void RestoreLeftOut(TOneNestingResult& result, const UserClickArr& wanted) {
  for (std::size_t i = 0; i < wanted.size(); ++i) {
    TNestPlacedShape& place = result.layout.Place[i];
    if (!place.leftOut || !wanted[i].ProcessShape) continue;
    place.placed = result.job.ShapeOptions[i].ProcessShape = true;
    place.leftOut = false;
  }
}

// An earlier result is written with the present settings for the layout, too. It still fulfils the
// order for shapes that are left out now, should the user put them back.
void ShowBestRun(Nesting& nesting) {
  TNestingResults results = nesting.NestingResults;
  for (TOneNestingResult& result : results.Results) {
    RestoreLeftOut(result, nesting.order.options);
    result.Enabled = result.Enabled && HasSameSettings(nesting, result);
  }
  const TNestParameters parameters = nesting.job.NestParams, asked = nesting.order.parameters;
  const UserClickArr options = nesting.order.options;  // also of shapes that are left out
  const int best = *BestResult(results);
  nesting.NestingResults.Results[best] = std::move(results.Results[best]);
  ShowResult(nesting, best);
  nesting.job.NestParams = parameters;
  nesting.job.ShapeOptions = options;
  nesting.order.parameters = asked;
  KeepInResult(nesting, false);
}

}  // namespace

Nesting LoadNesting(TZelkShapes selection) {
  Nesting nesting;
  nesting.RunShapes = std::move(selection);
  // Nothing may be laid on a fill, also where its outline has a gap.
  std::ranges::for_each(nesting.RunShapes.Shape, CloseFilledPaths);
  nesting.RunShapes.FixDirections(false);
  nesting.CoveredAreas.resize(nesting.Count());
  ForAll(nesting.Count(), [&](int i) {
    TZelkOneShape& shape = nesting.RunShapes.Shape[i];
    FlattenFinely(shape);
    nesting.CoveredAreas[i] = CoveredArea(shape);
  });
  nesting.job.SelectionBox = nesting.RunShapes.BoundBox();
  nesting.job.ShapeOptions.resize(nesting.Count());
  nesting.job.NestShapes.resize(nesting.Count(), std::make_shared<TNShape>());
  TakeOffSheets(nesting);
  return nesting;
}

void HoldInMiddle(TZelkOneShape& shape) {
  shape.OriginalPointerPosition = shape.BoundBox().Centre();
}

void TakeOffSheets(Nesting& nesting) {
  nesting.layout = {std::vector<TNestPlacedShape>(nesting.Count()), {}};
  nesting.Applied = false;
}

void RunNesting(Nesting& nesting, const ReadyRun& ready, Progress& progress,
                const std::function<void()>& afterRun) {
  const Clock::time_point start = Clock::now();
  const TNestParameters& parameters = nesting.job.NestParams;
  const NestingOrder order{parameters, nesting.job.ShapeOptions, nesting.TakeColorFrom,
                           nesting.LastColorToNest};
  nesting.SearchSkipped = false;
  for (int run = 0;
       run == 0 || (run < parameters.G_NestCount && !nesting.SearchSkipped && !progress.Stopped() &&
                    MillisecondsSince(start) <= parameters.G_NestCountTimer);
       ++run) {
    try {
      RunOnce(nesting, order, ready, progress);
    } catch (const WorkStopped&) {
      if (run > 0) ShowBestRun(nesting);
      throw;
    }
    if (afterRun) afterRun();
  }
  if (parameters.G_NestCount > 1) ShowBestRun(nesting);
}

bool IsOutdated(const Nesting& nesting, NestingOrder now) {
  // Whoever has seen what this search finds may still take another result.
  now.parameters.G_Enable &=
      std::ranges::none_of(nesting.NestingResults.Results, [&](const TOneNestingResult& result) {
        return NestAlike(now.parameters, result.order.parameters, nesting.job.rules);
      });
  return !OrderAlike(now, nesting.order, nesting.job.rules);
}

void LeaveOut(Nesting& nesting, int shape, bool out) {
  TNestPlacedShape& place = nesting.layout.Place[shape];
  if (nesting.job.IsContainer(shape) || !(place.placed || place.leftOut)) return;
  nesting.job.ShapeOptions[shape].ProcessShape = place.placed = !out;
  place.leftOut = out;
  nesting.layout.Sheets[place.sheetNo].m = {};  // The next drop makes its cells anew.
}

void KeepInResult(Nesting& nesting, bool moved) {
  if (!nesting.Applied) return;
  auto& [results, current] = nesting.NestingResults;
  const bool movedBefore = results[current].moved;
  if (moved && !movedBefore) results.insert(results.begin() + ++current, TOneNestingResult());
  results[current] = ResultOf(nesting);
  results[current].moved = moved || movedBefore;
}

void KeepAsResult(Nesting& nesting) {
  std::vector<TOneNestingResult>& results = nesting.NestingResults.Results;
  const auto isKept = [&](const TOneNestingResult& result) {
    return result.layout.Place == nesting.layout.Place;
  };
  if (!nesting.Applied && std::ranges::none_of(results, isKept))
    results.push_back(ResultOf(nesting));
}

void ShowResult(Nesting& nesting, int index) {
  const TOneNestingResult& result = nesting.NestingResults.Results[index];
  nesting.NestingResults.Current = index;
  nesting.job = result.job;
  nesting.layout = result.layout;
  nesting.order = result.order;
  nesting.Applied = result.applied;
  for (int i = 0; i < nesting.Count(); ++i)
    nesting.RunShapes.Shape[i].OriginalPointerPosition = result.centres[i];
}

bool HoldsWork(const Nesting& nesting) {
  return HasPlacedByHand(nesting.job, nesting.layout) ||
         std::ranges::any_of(nesting.NestingResults.Results, [](const TOneNestingResult& result) {
           return result.Enabled &&
                  (result.order.parameters.G_Enable || HasPlacedByHand(result.job, result.layout));
         });
}

std::optional<int> NextResult(const TNestingResults& results, int step) {
  const int count = static_cast<int>(results.Results.size());
  for (int i = 1; i <= count; ++i) {
    const int index = ((results.Current + step * i) % count + count) % count;
    if (results.Results[index].Enabled) return index;
  }
  return std::nullopt;
}

std::optional<int> BestResult(const TNestingResults& results) {
  std::optional<int> best;
  for (int i = 0; i < static_cast<int>(results.Results.size()); ++i) {
    if (!results.Results[i].Enabled) continue;
    if (!best || ScoreOf(results.Results[i]) < ScoreOf(results.Results[*best])) best = i;
  }
  return best;
}

}  // namespace nesting
