// Long work that the user stops leaves neither a change nor an undo step.
#include "cleanup/CleanupTest.h"
#include "cleanup/DuplicateCurves.h"
#include "cleanup/DuplicateEdges.h"
#include "cleanup/Replace.h"
#include "cleanup/SeparateCurve.h"
#include "cleanup/SmartDivider.h"
#include "cleanup/slice/Slice.h"

namespace cleanup {

namespace {

using StoppedCleanup = CleanupTest;

TEST_F(StoppedCleanup, LeavesNothingBehind) {
  for (int i = 0; i < 20; ++i) DrawRectangle("box", i * 10, 0, i * 10 + 10, 10);
  const Texts shapes = run.Shapes(), steps = run.Steps();
  const std::function<void(Progress&)> works[] = {
      [](Progress& progress) { SplitCompoundCurves(true, progress); },
      [](Progress& progress) { FindDuplicates({}, progress); },
      [](Progress& progress) { RemoveDuplicateEdges({}, progress); },
      [](Progress& progress) { RunCurveSeparation({.blockSize = 3}, progress); },
      [](Progress& progress) { SliceSelection({.columnCount = 9}, progress); },
      [](Progress& progress) {
        ReplaceBySingleMaster(ActiveDocument().Selection().Shape(1), false, progress);
      }};
  for (const auto& work : works) {
    SCOPED_TRACE(&work - works);
    Progress progress([](int percent) { return percent < 55; });
    run.Do([&] { work(progress); });
    EXPECT_TRUE(progress.Stopped());
    EXPECT_TRUE(run.Shapes() == shapes);
    EXPECT_TRUE(run.Steps() == steps);
  }
}

}  // namespace

}  // namespace cleanup
