// Long work that the user stops leaves neither a change nor an undo step.
#include <QApplication>
#include <QPushButton>
#include <QTimer>

#include "cad/CadTest.h"
#include "cad/CenterOfMass.h"
#include "cad/Dimensions.h"
#include "cad/Numbering.h"
#include "cad/SandwichGroup.h"
#include "cad/ShapeBuilder.h"
#include "cad/corners/CornerFeatures.h"
#include "cad/corners/ForceFillet.h"

namespace cad {

namespace {

using Stopping = CadTest;

TEST_F(Stopping, LeavesNothingBehind) {
  run.Do([] {
    for (int i = 0; i < 300; ++i)
      ActiveDocument().ActiveLayer().CreateRectangle(i * 20, 0, i * 20 + 10, 10).AddToSelection();
  });
  const Texts shapes = run.Shapes(), steps = run.Steps();
  const std::function<void(Progress&)> works[] = {
      [](Progress& progress) { ApplyCornerFeatures({.leaveOriginal = true}, progress); },
      [](Progress& progress) { ForceFillet({.radius = 1}, progress); },
      [](Progress& progress) { MarkCenterOfMass({}, progress); },
      [](Progress& progress) { CreateDimensions({.scope = DimensionScope::kShape}, progress); },
      [](Progress& progress) { NumberSelection({.group = true}, progress); },
      [](Progress& progress) { SandwichGroup({}, progress); },
      [](Progress& progress) {
        CreateShapesFromLines(ListedKind::kCircles, {{5, 5, 20, 0, "A"}}, false, progress);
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

TEST_F(Stopping, LeavesTheWindowOpen) {
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 10, 10).AddToSelection(); });
  for (const auto& [command, window] :
       {std::pair(35, "Zelk - Center of mass"), {37, "Zelk - Numbering"}}) {
    run.Tool(16, command);
    run.Do([] {
      QWidget* form = QApplication::activeModalWidget();
      const auto press = [=](const char* name) { form->findChild<QPushButton*>(name)->click(); };
      QTimer::singleShot(0, form, [=] { press("Button1"); });  // It reads "Stop." by then.
      press("Button3");
    });
    EXPECT_EQ(run.Window(), window);
    run.Press("Button1");
  }
}

}  // namespace

}  // namespace cad
