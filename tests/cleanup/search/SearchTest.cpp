#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

class Search : public CleanupTest {
 protected:
  Search() {
    DrawRectangle("a", 0.1, 0, 10.1, 10);
    DrawRectangle("b", 20, 0, 30.00002, 10.035);
    Draw(BoxText(40, 0, 50, 10), "c");
    Draw("M 60 0 L 90 0 L 90 30 Z", "d");
    for (const char* name : {"a", "d"})
      With(name, [](IVGShape shape) { shape.Fill().SetColor(IVGColor::Rgb(255, 0, 0)); });
    With("b", [](IVGShape shape) { shape.Outline().SetWidth(0.2001); });
    With("c", [](IVGShape shape) { shape.Outline().SetWidth(3); });
  }

  std::string Found(const std::string& steps) {
    Perform(steps);
    return Selected();
  }
};

TEST_F(Search, FindsWhatResemblesTheMaster) {
  run.Do([] { HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::Centre); });
  EXPECT_EQ(Found("--select a --tool 22:0 --tool 23:1"), "ad");
  EXPECT_EQ(run.Window(), "");
  EXPECT_EQ(Found("--select none --tool 30:2"), "abd");
  EXPECT_EQ(Found("--select none --tool 40:3"), "abc");
  EXPECT_EQ(Found("--select c,d --tool 22:3"), "c");
  EXPECT_EQ(run.Steps().front(), "Zelk Search");
  EXPECT_EQ(Found("--tool 22 --set PageControl1=Size --set MinW=10 --set MaxW=10 --press Button6"),
            "abc");
  Perform("--press Close --tool 22");
  EXPECT_EQ(run.Get("PageControl1"), "Size");
}

TEST_F(Search, TheQuickButtonsWaitForAMaster) {
  run.Tool(22);
  EXPECT_THROW(run.Press("Button1"), StepError);
  run.Press("Set master-shape");
  EXPECT_EQ(run.Messages(), Texts{"error: Select one shape."});
  EXPECT_EQ(Found("--select a --press ButtonImageAssign --press Button1"), "ad");
  EXPECT_THROW(run.Press("Search inside"), StepError);
  run.Tool(22);
  EXPECT_THROW(run.Press("Button1"), StepError);
}

TEST_F(Search, DeleteRemovesOnlyWhatWasFound) {
  Perform("--tool 22 --select a,b --key Delete");
  EXPECT_EQ(run.Shapes().size(), 4u);
  EXPECT_EQ(Found("--select a --press ButtonImageAssign --press Button1 --key Delete"), "");
  EXPECT_EQ(run.Shapes().size(), 2u);
  EXPECT_EQ(Found("--undo 1"), "ad");
  // A search that fails has found nothing, whatever is selected.
  Perform("--select d --press ButtonImageAssign --do Delete --select b --press Button4");
  EXPECT_EQ(Found("--key Delete"), "b");
}

TEST_F(Search, EveryChosenCriterionMustHold) {
  Perform("--tool 22 --set PageControl1=Adv. --press Button5");
  EXPECT_EQ(run.Messages(), Texts{"warning: Set master-shape first."});
  EXPECT_EQ(Found("--select a --press Button5"), "ad");
  EXPECT_EQ(Found("--set FFillColor=0 --set FOutlineColor=0 --select a --press Button5"), "");
  EXPECT_EQ(Found("--set FShapeSize=1 --press Button5"), "ac");
  EXPECT_EQ(Found("--set FOutlineWidth=1 --press Button5"), "a");
  Perform("--set FShapeSize=0 --set FOutlineWidth=0 --set FCurvePathCount=1");
  EXPECT_EQ(Found("--select c --press Button5"), "cd");
  EXPECT_EQ(Found("--set FCurveNodeCount=1 --press Button5"), "c");
  Perform(
      "--set FCurvePathCount=0 --set FCurveNodeCount=0 --set FShapeType=1 --select a,d --do Group");
  EXPECT_EQ(Found("--select b --press Button5"), "b");
  EXPECT_EQ(Found("--set FInsideGroups=1 --press Button5"), "ab");
  With("c", [](IVGShape shape) { shape.Outline().Remove(); });
  EXPECT_EQ(Found("--set FShapeType=0 --set FFillColor=0 --set FOutlineColor=1 --select c "
                  "--press Button5"),
            "c");
  run.Do([] { ActiveDocument().ActivePage().EnsureLayer("empty").Activate(); });
  EXPECT_EQ(Found("--set FActiveLayerOnly=1 --select b --press Button5"), "");
}

TEST_F(Search, SelectsNoGroupTogetherWithItsMembers) {
  Perform("--select b,d --do Group");
  With("b", [](IVGShape shape) { shape.ParentGroup().SetName("+group"); });
  const std::string search = " --set FInsideGroups=1 --press Button5";
  Perform("--tool 22 --set PageControl1=Adv. --set FFillColor=0");
  EXPECT_EQ(Found("--select c" + search), "abcd");
  EXPECT_EQ(Found("--select +group" + search), "+groupabcd");
}

TEST_F(Search, FindsCurvesThatReachIntoAContainer) {
  Draw("M 80 5 L 85 5", "inside");
  Draw("M 70 -5 L 70 40", "+across");
  Draw("M 60 20 L 65 30", "beside");
  DrawRectangle("no curve", 82, 2, 84, 4);
  EXPECT_EQ(Found("--select d --tool 22:0 --tool 22:4"), "+acrossinside");
  EXPECT_EQ(Found("--tool 22:4"), "+acrossinside");
  EXPECT_EQ(run.Messages().size(), 1u) << "The note is shown once.";
  run.Do([] { ActiveDocument().InsertPage(ActiveDocument().ActivePage(), 200, 200); });
  run.Page(2);
  Draw("M 80 5 L 85 5", "on another page");
  run.Page(1);
  EXPECT_EQ(Found("--tool 22:4"), "+acrossinside");
}

}  // namespace

}  // namespace cleanup
