#include "ui/WaitForm.h"

#include <gtest/gtest.h>

#include <QApplication>

#include "ScratchFolder.h"
#include "desk/BesideWindows.h"
#include "ui/Form.h"

TEST(WaitForm, RunsTheJobOnceAndPassesOnItsError) {
  const ScratchFolder scratch;
  int runs = 0;
  InWindowsThread([&] {
    const auto job = [&](Progress& progress) {
      ++runs;
      QWidget* window = QApplication::activeModalWidget();
      ASSERT_NE(window, nullptr);
      EXPECT_EQ(FrontOwner(), window) << "messages of the job open over it";
      EXPECT_TRUE(progress.Step(0.1));
      window->close();  // asks to stop
      EXPECT_TRUE(window->isVisible());
      EXPECT_FALSE(progress.Step(0.2));
      throw std::runtime_error("x");
    };
    EXPECT_THROW(RunInWaitForm({.bar = true, .stop = "Stop"}, job), std::runtime_error);
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
  });
  EXPECT_EQ(runs, 1);
}
