#include "cleanup/DuplicateCurves.h"

#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using DuplicateCurves = CleanupTest;

TEST_F(DuplicateCurves, MarksWhatAllPairsMark) {
  std::mt19937 random(1);
  const auto number = [&] { return static_cast<double>(random() % 7); };
  std::vector<CurveExtent> curves;
  for (int i = 0; i < 600; ++i) curves.push_back({number(), {number(), 9, 9 + number(), number()}});
  const auto coincide = [](std::size_t a, std::size_t b) { return (a + b) % 3 != 0; };
  std::vector<bool> wanted(curves.size());
  for (std::size_t i = 0; i < curves.size(); ++i) {
    for (std::size_t j = i + 1; j < curves.size() && !wanted[i]; ++j) {
      const auto &a = curves[i], &b = curves[j];
      if (coincide(i, j) && std::abs(a.Length - b.Length) <= 1 &&
          std::abs(a.Size.Left - b.Size.Left) <= 1 && std::abs(a.Size.Right - b.Size.Right) <= 1 &&
          std::abs(a.Size.Bottom - b.Size.Bottom) <= 1)
        wanted[j] = true;
    }
  }
  EXPECT_TRUE(MarkDuplicates(curves, 1, coincide, unseen) == wanted);
}

TEST_F(DuplicateCurves, CountsOnlyOutlinesThatLieOnEachOther) {
  const std::string corner = "M 0 0 L 100 0 L 0 50 Z",
                    shifted = "M 0.001 0 L 100.001 0 L 0.001 50 Z",
                    hatching = "M 0 0 L 9 0 L 9 3 L 0 3 L 0 6 L 9 6 L 9 9 L 0 9";
  const struct {
    std::string one, other;
    bool same;
  } cases[] = {{corner, "M 100 50 L 100 0 L 0 50 Z", false},
               {hatching, "M 0 0 L 0 9 L 3 9 L 3 0 L 6 0 L 6 9 L 9 9 L 9 0", false},
               {corner, shifted, true},
               {corner, "M 0 50 L 100 0 L 0 0 Z", true},
               {corner, "M 50 0 L 100 0 L 0 50 L 0 0 Z", true}};
  for (const auto& [one, other, same] : cases) {
    for (const std::string eachPath : {"0", "1"}) {
      run.Do(HostTest::NewDocument);
      Draw(one);
      Draw(other);
      Perform("--tool 21 --set Recursive=" + eachPath + " --answer Yes --press OK");
      EXPECT_EQ(Drawn().size(), same ? 1u : 2u) << other;
    }
  }
}

TEST_F(DuplicateCurves, KeepsTheShapeSelectedLast) {
  DrawRectangle("a", 0, 0, 20, 10);
  DrawRectangle("b", 0, 0, 20, 10);
  DrawRectangle("c", 0, 0, 20, 11);
  const Texts shapes = run.Shapes();
  run.Tool(21);
  EXPECT_EQ(run.Messages(), Texts{"warning: Selection was converted to curves!"});
  EXPECT_EQ(run.Get("Tolerance"), "0.001");
  run.Key("Escape");
  EXPECT_EQ(run.Shapes(), shapes);
  Perform("--tool 21 --answer Cancel --press OK");
  EXPECT_EQ(run.Shapes(), shapes);
  Perform("--tool 21 --answer No --press OK");
  EXPECT_EQ(Selected(), "a");
  Perform("--select b,a,c --tool 21 --answer Yes --press OK");
  EXPECT_EQ(Selected(), "ac");
  EXPECT_EQ(Drawn().size(), 2u);
}

TEST_F(DuplicateCurves, CopiesOrDeletesSinglePaths) {
  const std::string box = "M 0 0 L 9 0 L 9 9 Z";
  Draw(box, "a");
  Draw(box + " M 9 9 L 9 0 L 0 0 Z", "b");
  Perform("--tool 21 --set Recursive=1 --answer No --press OK");
  EXPECT_EQ(Curves().size(), 3u);
  run.Do([] {
    const IVGShape copies = ActiveDocument().Selection().Shape(1);
    EXPECT_EQ(copies.Members().Count(), 2);
    EXPECT_EQ(copies.Outline().Color().Hex(), "#ff0000");
    EXPECT_EQ(copies.Outline().Width(), 1);
  });
  Perform("--undo 1 --tool 21 --answer Yes --press OK");
  EXPECT_EQ(Drawn(), Texts{box});
}

}  // namespace

}  // namespace cleanup
