#include "ui/Playback.h"

#include <gtest/gtest.h>

#include <QPainter>

#include "desk/ToolRun.h"

namespace {

TEST(Playback, PaintsEachStepOnceUntilTheViewChanges) {
  ToolRun run;
  run.Do([] {
    TZelkPreviewImage preview;
    preview.resize(200, 200);
    std::vector<int> painted;
    auto* playback = new Playback(&preview, [&](QPainter& painter, int step) {
      painted.push_back(step);
      painter.fillRect(10 * step + 10, 10, 10, 10, Qt::blue);
    });
    const auto shows = [&](int step) {
      return preview.grab().toImage().pixelColor(10 * step + 15, 15) == Qt::blue;
    };
    playback->Add(0, 2);
    EXPECT_TRUE(shows(1));
    playback->Add(4, 5);
    EXPECT_TRUE(shows(0) && !shows(3) && shows(4));
    EXPECT_EQ(std::exchange(painted, {}), (std::vector{0, 1, 4}));

    preview.Zoom(2, {});
    EXPECT_TRUE(shows(4));
    EXPECT_EQ(painted, (std::vector{0, 1, 4}));

    playback->Clear();
    playback->Add(2, 3);
    EXPECT_TRUE(!shows(0) && shows(2));
  });
}

}  // namespace
