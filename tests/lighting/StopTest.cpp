/*
 * Checks that stopping a long command halfway leaves the drawing, the undo steps and the dialog as
 * they were. An event filter waits for the progress bar to appear, follows its value and clicks
 * Stop at a chosen percentage, while the test compares snapshots taken before and after the
 * command.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QProgressBar>
#include <QPushButton>

#include "lighting/Sign.h"

namespace lighting {

namespace {

// Presses Stop in the wait window once its bar stands between this percentage and the end.
class Impatience : public QObject {
 public:
  // Installed on the application, the filter sees the events of every widget in its thread,
  // including a progress bar that does not exist yet.
  explicit Impatience(int percent) : percent_(percent) { qApp->installEventFilter(this); }

  bool eventFilter(QObject* object, QEvent* event) override {
    auto* bar = qobject_cast<QProgressBar*>(object);
    if (!bar || event->type() != QEvent::Show) return false;
    // Passing this as the context ends the connection when the watcher is destroyed, so the lambda
    // cannot run on a dead object.
    connect(bar, &QProgressBar::valueChanged, this, [this, bar](int percent) {
      if (percent >= percent_ && percent < 100)
        bar->window()->findChild<QPushButton*>("ButtonStop")->click();
    });
    // The event is only observed; returning true would keep the bar from being shown.
    return false;
  }

 private:
  int percent_;
};

TEST(Lighting, StopLeavesNothingAlsoWithinOneShape) {
  const std::string led = "--tool 11 --press Button1 --press ButtonAddLED --press Close ";
  const std::string fill = led + "--set FunctionPageControl=Fill --set FLF_MethodCB=";
  const struct {
    std::string prepare, button;
    int percent;  // The second half of the bar is the writing of LEDs.
  } cases[] = {
      {"--tool 12 --set nnTubeCount=4", "Apply", 1},
      {"--tool 12 --set nnTubeCount=3", "Apply", 50},
      {led + "--set ACF_MethodCB=#2 --set ACF_ContourSteps=2", "ACF_ShowLEDs", 1},
      {led, "ACF_CreateLEDs", 70},
      {fill + "#1", "FLF_ShowLEDs", 1},
      {fill + "#1 --set FL1F_AutoMatch=1", "FLF_ShowLEDs", 1},
      {fill + "#3", "FLF_ShowLEDs", 1},
      {fill + "#5 --set FL6F_CenterOnRotation=1", "FLF_ShowLEDs", 1},
      {fill + "#6 --set FL7F_MetodCB=#2", "FLF_ShowLEDs", 1},
  };
  for (const auto& [prepare, button, percent] : cases) {
    SCOPED_TRACE(prepare);
    Sign sign;
    sign.Word("BE");
    sign.Perform("--select all " + prepare);
    // Taken after the preparation, which may itself place shapes and add steps, so only the
    // stopped command is measured.
    const Lines shapes = sign.Shapes(), steps = sign.Steps();
    const Lines controls = sign.Controls();
    std::optional<Impatience> user;
    // Qt needs a filter to live in the same thread as the object it watches, so the watcher is
    // both made and destroyed through Do.
    sign.Do([&] { user.emplace(percent); });
    sign.Press(button);
    sign.Do([&] { user.reset(); });
    EXPECT_TRUE(sign.Shapes() == shapes);
    EXPECT_EQ(sign.Steps(), steps);
    // Stopping is no error and must bring up no message.
    EXPECT_EQ(sign.Messages(), Lines{});
    EXPECT_TRUE(sign.Controls() == controls) << "no preview opens";
  }
}

}  // namespace

}  // namespace lighting
