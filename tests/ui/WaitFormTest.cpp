#include "ui/WaitForm.h"

#include <gtest/gtest.h>

#include <QApplication>

#include "ScratchFolder.h"
#include "desk/BesideWindows.h"
#include "ui/Form.h"

TEST(WaitForm, RunsTheJobOnceAndGivesBackItsError) {
  const ScratchFolder scratch;
  int runs = 0;
  std::exception_ptr error;
  InWindowsThread([&] {
    error = RunInWaitForm({.bar = true, .stop = "Stop", .rethrow = false}, [&](Progress& progress) {
      ++runs;
      QWidget* window = QApplication::activeModalWidget();
      ASSERT_NE(window, nullptr);
      EXPECT_EQ(FrontOwner(), window) << "messages of the job open over it";
      EXPECT_TRUE(progress.Step(0.1));
      window->close();  // asks to stop
      EXPECT_TRUE(window->isVisible());
      EXPECT_FALSE(progress.Step(0.2));
      throw std::runtime_error("x");
    });
    EXPECT_THROW(RunInWaitForm({}, [](Progress&) { throw std::runtime_error("x"); }),
                 std::runtime_error);
    EXPECT_THROW(RunInWaitForm({.rethrow = false}, [](Progress&) { throw std::logic_error("x"); }),
                 std::logic_error);
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
  });
  EXPECT_EQ(runs, 1);
  EXPECT_THROW(std::rethrow_exception(error), std::runtime_error);
}
