#include "ui/Preview.h"

#include <gtest/gtest.h>

#include <QMouseEvent>

#include "desk/BesideWindows.h"

namespace {

class PreviewTest : public testing::Test {
 protected:
  PreviewTest() {
    InWindowsThread([&] {
      preview = std::make_unique<TZelkPreviewImage>();
      preview->resize(412, 212);
      TZelkShapes shapes;
      shapes.AddShapeRectangle({0, 100, 200, 0});
      shapes.AddShapeCircle({50, 50}, 20);
      preview->Show(shapes);
    });
  }
  ~PreviewTest() override {
    InWindowsThread([&] { preview.reset(); });
  }

  void Mouse(QEvent::Type type, QPointF at, Qt::MouseButton button = Qt::LeftButton,
             Qt::KeyboardModifiers keys = {}) {
    const bool moves = type == QEvent::MouseMove;
    QMouseEvent event(type, at, at, moves ? Qt::NoButton : button,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : button, keys);
    QCoreApplication::sendEvent(preview.get(), &event);
  }
  void Drag(QPointF from, QPointF to, Qt::KeyboardModifiers keys = {}) {
    Mouse(QEvent::MouseButtonPress, from, Qt::LeftButton, keys);
    Mouse(QEvent::MouseMove, (from + to) / 2, Qt::LeftButton, keys);
    Mouse(QEvent::MouseMove, to, Qt::LeftButton, keys);
    Mouse(QEvent::MouseButtonRelease, to, Qt::LeftButton, keys);
  }

  std::unique_ptr<TZelkPreviewImage> preview;
};

void ExpectNear(QPointF a, QPointF b) {
  EXPECT_NEAR(a.x(), b.x(), 1e-6);
  EXPECT_NEAR(a.y(), b.y(), 1e-6);
}

TEST_F(PreviewTest, MarksTheShapeThatWasTakenAndNeverHitsOneWithoutANumber) {
  InWindowsThread([&] {
    const auto isMarked = [&] {
      return preview->grab().toImage().pixelColor(preview->ToPixel({75, 75}).toPoint()) ==
             Qt::black;
    };
    const QPointF onCircle = preview->ToPixel({70, 50});
    preview->DrawBounds = preview->Shapes[1].Selectable = true;
    Drag(onCircle, onCircle);
    EXPECT_TRUE(isMarked());
    preview->Shapes[1].ShapeIndex = -1;
    Drag(onCircle, onCircle);
    EXPECT_FALSE(isMarked());
    EXPECT_FALSE(preview->ShapeAt({70, 50}, 5));
    preview->SelectByOutline = false;
    EXPECT_EQ(preview->ShapeAt({70, 50}, 5).shape, 0);
  });
}

TEST_F(PreviewTest, FitsZoomsAboutTheMouseAndPans) {
  InWindowsThread([&] {
    EXPECT_DOUBLE_EQ(preview->Koeff(), 2);
    ExpectNear(preview->ToPixel({0, 0}), {6, 206});
    const TNodeSimple point = preview->ToModel({100, 100});
    preview->Zoom(1.25, {100, 100});
    EXPECT_DOUBLE_EQ(preview->Koeff(), 2.5);
    ExpectNear(preview->ToPixel(point), {100, 100});
    Drag({100, 100}, {140, 100});  // also level
    ExpectNear(preview->ToPixel(point), {140, 100});
    preview->Zoom(1e9, {});
    EXPECT_EQ(preview->Koeff(), 1000);
    preview->Fit();
    EXPECT_DOUBLE_EQ(preview->Koeff(), 2);
  });
}

TEST_F(PreviewTest, NewShapesAreFittedUntilTheUserZooms) {
  InWindowsThread([&] {
    TZelkShapes larger;
    larger.AddShapeRectangle({0, 200, 400, 0});
    preview->Replace(larger);
    EXPECT_DOUBLE_EQ(preview->Koeff(), 1);
    preview->Zoom(3, {});
    preview->Replace(larger);
    EXPECT_DOUBLE_EQ(preview->Koeff(), 3);
    preview->Show(larger);
    EXPECT_DOUBLE_EQ(preview->Koeff(), 1);
  });
}

// A picture that was moved and mended is the one that would be painted anew.
TEST_F(PreviewTest, MovedPicturesAreComplete) {
  InWindowsThread([&] {
    preview->Shapes[1].Selectable = true;
    preview->grab();
    Drag({300, 100}, {250, 60});
    const QImage moved = preview->grab().toImage();
    Drag(preview->ToPixel({50, 70}), {20, 150});  // the circle alone
    const QImage dragged = preview->grab().toImage();
    EXPECT_NE(moved, dragged);
    preview->Refresh();
    EXPECT_EQ(dragged, preview->grab().toImage());
    EXPECT_EQ(preview->Shapes[0].Path[0].Nodes[0], (TNodeSimple{0, 0}));
  });
}

TEST_F(PreviewTest, ClicksAndCtrlDragsAreTheTools) {
  InWindowsThread([&] {
    int clicks = 0, doubleClicks = 0;
    preview->OnClick = [&](const PreviewMouse& mouse) {
      ++clicks;
      EXPECT_NEAR(mouse.point.X, 47, 1e-9);  // where the button was pressed
    };
    preview->OnDoubleClick = [&](const PreviewMouse&) { ++doubleClicks; };
    Drag({100, 100}, {104, 105});  // The hand slips.
    Drag({100, 100}, {160, 100}, Qt::ControlModifier);
    Mouse(QEvent::MouseButtonDblClick, {100, 100});
    Mouse(QEvent::MouseButtonRelease, {100, 100});
    ExpectNear(preview->ToPixel({0, 0}), {6, 206});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(doubleClicks, 1);
  });
}

TEST_F(PreviewTest, EscapeEndsOnlyTheDrag) {
  InWindowsThread([&] {
    int cancelled = 0, released = 0;
    preview->OnCancel = [&] { ++cancelled; };
    preview->OnRelease = preview->OnClick = [&](const PreviewMouse&) { ++released; };
    QWidget window;
    const auto escapeReaches = [&] {
      QKeyEvent key(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
      key.accept();
      QCoreApplication::sendEvent(&window, &key);
      return !key.isAccepted();  // the window has no use for it
    };
    Mouse(QEvent::MouseButtonPress, {100, 100});
    Mouse(QEvent::MouseMove, {160, 100});
    EXPECT_FALSE(escapeReaches());
    EXPECT_TRUE(escapeReaches());  // where a message is open, no release may come
    Mouse(QEvent::MouseMove, {200, 100});
    Mouse(QEvent::MouseButtonRelease, {200, 100});
    ExpectNear(preview->ToPixel({0, 0}), {6, 206});
    EXPECT_EQ(cancelled, 1);
    EXPECT_EQ(released, 0);
    EXPECT_TRUE(escapeReaches());
  });
}

TEST_F(PreviewTest, ANewPictureEndsTheDrag) {
  InWindowsThread([&] {
    preview->Shapes[1].Selectable = true;
    const QPointF onCircle = preview->ToPixel({70, 50});
    Mouse(QEvent::MouseButtonPress, onCircle);
    EXPECT_EQ(preview->SelectedShape(), 1);
    TZelkShapes one;
    one.AddShapeRectangle({0, 100, 200, 0});
    preview->Replace(one);
    Mouse(QEvent::MouseMove, onCircle + QPointF(30, 30));
    EXPECT_EQ(preview->Shapes[0].Path[0].Nodes[0], (TNodeSimple{0, 0}));
  });
}

TEST_F(PreviewTest, FindsTheNearestOutlineOrBox) {
  InWindowsThread([&] {
    EXPECT_EQ(preview->ShapeAt({50, 71}, 5).shape, 1);
    EXPECT_EQ(preview->ShapeAt({199, 50}, 5).shape, 0);
    EXPECT_FALSE(preview->ShapeAt({50, 50}, 5));
    EXPECT_FALSE(preview->ShapeAt({50, 71}, 5, true));
    preview->Shapes[1].Fill = Rgb{0, 0, 255};
    preview->Refresh();
    EXPECT_EQ(preview->ShapeAt({50, 50}, 5).shape, 1);
    EXPECT_FALSE(preview->ShapeAt({90, 50}, 5));
    preview->SelectByOutline = false;
    EXPECT_EQ(preview->ShapeAt({50, 50}, 5).shape, 1);
    EXPECT_EQ(preview->ShapeAt({150, 50}, 5).shape, 0);
  });
}

}  // namespace
