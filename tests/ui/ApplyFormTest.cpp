/*
 * Tests what an apply window leaves in the undo list and how a window steps aside for work on the
 * page. A tiny form makes one undo step per number, so the list tells which press took effect. The
 * first test drives the form from outside through ToolRun; the second calls WorkOnPage directly
 * and looks at the form during and after the work.
 */
#include "ui/ApplyForm.h"

#include <gtest/gtest.h>

#include "bridge/DocumentJob.h"
#include "desk/ToolRun.h"
#include "ui/PageClicks.h"

namespace {

using Names = std::vector<std::string>;

// Its undo step is named after the number. With 0 it does nothing, below 0 it fails.
class TTryFm : public ApplyForm {
 public:
  TTryFm(AfterCancel after, bool again) : ApplyForm("Try", {.saveOn = SaveOn::kNever}) {
    Whole("Number", "Number", &number_);
    AddApply("ButtonApply");
    Buttons(OK);
    AddCancel("ButtonCancel", after);
    OkAppliesAgain = again;
  }

  void Work(Progress&) override {
    if (number_ == 0) return;
    // The job begins before the refusal, so -1 fails with its step already open, and the test
    // expects nothing of it to remain.
    const DocumentJob job(std::to_string(number_));
    if (number_ < 0) Refuse("Bad parameters.");
  }

 private:
  int number_ = 1;
};

// Steps are listed newest first. After Apply with 1 and a change to 2, OK keeps 1, but with
// OkAppliesAgain it gives 2. A failed -1 also costs the earlier 1. A second Cancel, or a Cancel
// after 0, must leave the user's own step alone.
TEST(ApplyForm, KeepsOnlyTheLastResultAndTakesBackOnlyItsOwn) {
  const struct {
    Names does;
    Names steps;
    bool open;
    AfterCancel after = AfterCancel::kClose;
    bool again = false;
  } cases[] = {
      {{"OK"}, {"1", "user"}, false},
      {{"Apply", "2", "Return", "Escape"}, {"2", "user"}, false},
      {{"Apply", "2", "OK"}, {"1", "user"}, false},
      {{"Apply", "2", "OK"}, {"2", "user"}, false, AfterCancel::kClose, true},
      {{"Apply", "Apply", "Cancel"}, {"user"}, false},
      {{"Apply", "Cancel", "Cancel"}, {"user"}, true, AfterCancel::kStayOpen},
      {{"0", "Apply", "Cancel"}, {"user"}, false},
      {{"Apply", "-1", "Apply", "OK"}, {"user"}, true},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(testing::PrintToString(one.does));
    ToolRun run;
    // The inner braces end the user's job before the window opens, so that it is a step of its
    // own.
    run.Do([&] {
      { const DocumentJob job("user"); }
      OpenBeside<TTryFm>(one.after, one.again);
    });
    for (const std::string& step : one.does) {
      // The two keys are picked out first, because they begin with a letter just as the button
      // names do. "-1" begins with a sign and so goes to Number.
      if (step == "Return" || step == "Escape")
        run.Key(step);
      else if (std::isalpha(step[0]))
        run.Press(step);
      else
        run.Set("Number", step);
    }
    EXPECT_EQ(run.Steps(), one.steps);
    EXPECT_EQ(run.Window() == "Zelk - Try", one.open);
  }
}

TEST(PageClicks, TheWindowIsBackOnEveryWayOut) {
  for (const bool modal : {false, true}) {
    ToolRun run;
    run.Do([&] {
      TTryFm form(AfterCancel::kClose, false);
      form.setModal(modal);
      form.ShowBeside();
      const QPoint place = form.pos();
      WorkOnPage(form, [&] {
        ShowEscapeHint("Bridges");
        EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
        form.reject();
        EXPECT_TRUE(form.isVisible()) << "it must outlive its work";
      });
      const auto failing = [&] {
        ShowEscapeHint("Bridges");
        EXPECT_FALSE(form.isVisible());
        Refuse("Bad parameters.");
      };
      EXPECT_ANY_THROW(WorkOnPage(form, failing, WindowMeanwhile::kHidden));
      EXPECT_TRUE(form.isVisible() && !form.Busy());
      EXPECT_EQ(form.isModal(), modal);
      EXPECT_EQ(form.pos(), place);
    });
    // Both pieces of work give the hint, but one message is expected.
    EXPECT_EQ(run.Messages(), Names{"information: Press ESC when done"});
  }
}

}  // namespace
