// The order of the engine's steps.
#include "centerline/engine/Run.h"

namespace centerline {

namespace {

// The outermost rows and columns must stay empty, so with 300 rows the box may span 1 to 298. An
// empty box fails too, since its -1 is not above 0.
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

// Each step reads what earlier ones left in the run, so the order matters. Steps that end in a
// break cannot fail and reach the true at the end.
bool CenterLineStep(Run& run, Step step) {
  switch (step) {
    case Step::kRasterize:
      return RasterizeOutline(run);
    case Step::kFindForeground:
      run.ForegroundBounds = FindForegroundBounds(run.ShapeRaster.Cells());
      return LiesInsideFrame(run.ForegroundBounds);
    case Step::kThin:
      run.SkeletonRaster = ThinRaster(run.ShapeRaster.Cells(), run.ForegroundBounds);
      break;
    case Step::kThinRuns:
      ThinRuns(run.SkeletonRaster);
      break;
    case Step::kSample:
      SampleSkeleton(run.SkeletonRaster);
      break;
    case Step::kLink:
    case Step::kLinkAgain:
      BuildLinkTree(run);
      break;
    case Step::kConnectEnds:
      ConnectEndPoints(run);
      // Without a link there is nothing to build chords from, so the run ends here.
      return !run.TreeLinks.empty();
    case Step::kPruneEnds:
      PruneEndBranches(run);
      // Pruning drops each link that touches a pruned point, which may leave none, so this is
      // tested again.
      return !run.TreeLinks.empty();
    case Step::kMergeJunctions:
      MergeJunctions(run);
      break;
    case Step::kConnectEndsAgain:
      ConnectEndPoints(run);
      break;
    case Step::kMergeStraight:
      MergeStraightSegments(run);
      break;
    case Step::kRelocateJunctions:
      RelocateJunctions(run);
      // The ends come second because their distances are measured to points that the relocation
      // may have moved. The count of moved forks is not used here.
      SnapLineEnds(run);
      break;
    case Step::kRebuildCorners:
      RebuildCorners(run);
      break;
    case Step::kResample:
      ResampleChords(run);
      break;
    case Step::kFit:
      FitPolynomials(run);
      break;
    case Step::kOutput:
      BuildOutputPaths(run);
      break;
  }
  return true;
}

}  // namespace centerline
