#include "ui/PreviewNodes.h"

#include <gtest/gtest.h>

#include "desk/BesideWindows.h"

namespace {

TEST(PreviewNodes, ReachIsFivePixelsAtEveryZoom) {
  InWindowsThread([] {
    TZelkShapes shapes;
    shapes.AddShapeLine({-50, 0}, {-50, 100});
    shapes.AddShapeRectangle({0, 100, 100, 0});
    shapes.Shape[1].Curve.AddPathCircle({50, 50}, 30);
    TZelkPreviewImage preview;
    preview.resize(400, 400);
    preview.Show(shapes);
    for (const double zoom : {1, 20}) {
      preview.Zoom(zoom, {});
      const double pixel = 1 / preview.Koeff();
      const auto nodeOf = [&](const NodePick& pick) {
        return pick.PathIn(shapes).Segment[pick.node].StartNode;
      };
      const NodePick corner = PickNode(preview, shapes, {100 + 4 * pixel, 100});
      EXPECT_TRUE(corner.onNode);
      EXPECT_EQ(nodeOf(corner), (TNodeSimple{100, 100}));
      EXPECT_FALSE(PickNode(preview, shapes, {100 + 6 * pixel, 100}));

      const NodePick hole =
          PickNode(preview, shapes, {50 + 30 * std::cos(0.6), 50 + 30 * std::sin(0.6)});
      ASSERT_TRUE(hole);
      EXPECT_EQ(std::pair(hole.shape, hole.path), std::pair(1, 1));
      EXPECT_FALSE(hole.onNode);
      EXPECT_NEAR(nodeOf(hole).X, 80, 1e-9);
    }
  });
}

}  // namespace
