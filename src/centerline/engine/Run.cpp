// The order of the engine's steps.
#include "centerline/engine/Run.h"

namespace centerline {

namespace {

bool LiesInsideFrame(const Bounds& bounds) {
  return bounds.MinRow > 0 && bounds.MinCol > 0 && bounds.MaxRow < GridHeight - 1 &&
         bounds.MaxCol < GridWidth - 1;
}

}  // namespace

Run CenterLineInit(const TZelkOneCurve& outline) {
  Run run;
  run.InputCurve = &outline;
  return run;
}

bool CenterLineStep(Run& run, int step) {
  switch (step) {
    case 0:
      return RasterizeOutline(run);
    case 1:
      run.ForegroundBounds = FindForegroundBounds(run.ShapeRaster.Cells());
      return LiesInsideFrame(run.ForegroundBounds);
    case 2:
      run.SkeletonRaster = ThinRaster(run.ShapeRaster.Cells(), run.ForegroundBounds);
      break;
    case 3:
      ThinRuns(run.SkeletonRaster);
      break;
    case 4:
      SampleSkeleton(run.SkeletonRaster);
      break;
    case 5:
    case 9:  // The second tree runs through the merged junctions.
      BuildLinkTree(run);
      break;
    case 6:
      ConnectEndPoints(run);
      return !run.TreeLinks.empty();
    case 7:
      PruneEndBranches(run);
      return !run.TreeLinks.empty();
    case 8:
      MergeJunctions(run);
      break;
    case 10:
      ConnectEndPoints(run);
      break;
    case 11:
      MergeStraightSegments(run);
      break;
    case 12:
      RelocateJunctions(run);
      SnapLineEnds(run);
      break;
    case 13:
      RebuildCorners(run);
      break;
    case 15:
      ResampleChords(run);
      break;
    case 16:
      FitPolynomials(run);
      break;
    case 17:
      BuildOutputPaths(run);
      break;
  }
  return true;
}

}  // namespace centerline
