// The small changes to the drawing that several tools share.
#include <gtest/gtest.h>

#include "ScratchFolder.h"
#include "bridge/Copies.h"
#include "bridge/DocumentJob.h"
#include "bridge/FitInto.h"
#include "bridge/Layers.h"
#include "bridge/Marks.h"
#include "bridge/Pixels.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "drawing/DrawingText.h"
#include "drawing/binding/HostTest.h"

namespace {

class HelpersTest : public testing::Test {
 protected:
  HelpersTest() { HostTest::NewDocument(); }
  ~HelpersTest() override { HostTest::CloseDocument(); }

  static IVGShape Rectangle(double width, double height) {
    const IVGShape shape = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, width, height);
    shape.ConvertToCurves();
    return shape;
  }
};

TEST_F(HelpersTest, AReplacedCurveKeepsItsShape) {
  const IVGShape shape = Rectangle(10, 10);
  shape.SetName("tube");
  StyleHelper(shape);
  TZelkOneCurve curve;
  EXPECT_THROW(shape.SetCurve(CurveOf(curve)), HostError);
  curve.AddPathLine({1, 2}, {3, 4});
  shape.SetCurve(CurveOf(curve));
  EXPECT_EQ(shape.Box(), (TRectDbl{1, 4, 3, 2}));
  EXPECT_EQ(shape.Name(), "tube");
  EXPECT_EQ(shape.Outline().Color().Hex(), "#ff0000");
}

TEST_F(HelpersTest, TheUsersLayerComesBackAlsoAfterAFailure) {
  const IVGLayer users = ActiveDocument().ActiveLayer();
  const auto failingWork = [] {
    const DocumentJob job;
    const ActiveLayer layer("Cut");
    EXPECT_EQ(Rectangle(1, 1).Layer().Name(), "Cut");
    throw HostError("failed");
  };
  EXPECT_THROW(failingWork(), HostError);
  EXPECT_EQ(ActiveDocument().ActiveLayer(), users);
  EXPECT_EQ(ActiveDocument().ActivePage().Layers().Count(), 1);
}

// A layer that a file has hidden or locked keeps what it holds, and a layer of the same name takes
// the results.
TEST_F(HelpersTest, NewShapesLandWhereTheyCanBeSelected) {
  const IVGPage page = ActiveDocument().ActivePage();
  const IVGLayer only = ActiveDocument().ActiveLayer(), hidden = page.EnsureLayer("Cut");
  const IVGShape there = only.CreateRectangle(0, 0, 9, 9);
  {
    const Operation operation("Hide");
    OpenDrawing().Change(only.Id()).locked = true;
    OpenDrawing().Change(hidden.Id()).visible = false;
  }
  const std::string before = DrawingText();
  {
    const DocumentJob job;
    IVGShapeRange made({Rectangle(1, 1), only.CreateText(0, 0, "A")});
    const ActiveLayer layer("Cut");
    made.Add(Rectangle(2, 2));
    made.Add(Rectangle(3, 3));
    made.Shape(1).Duplicate().MoveToLayer(hidden);
    EXPECT_EQ(page.SelectableShapes().Count(), 5);
    EXPECT_EQ(made.Shape(4).Layer().Name(), "Cut");
  }
  EXPECT_EQ(page.Layers().Count(), 4);
  EXPECT_EQ(there.Layer(), only);
  ActiveDocument().Undo();
  EXPECT_EQ(DrawingText(), before);
}

TEST_F(HelpersTest, FitsAShapeOf40By10IntoABoxOf20By30) {
  const struct {
    FitMode mode;
    double width, height;
  } cases[] = {{FitMode::kAsIs, 40, 10},           {FitMode::kLongestEdge, 20, 5},
               {FitMode::kWidth, 20, 5},           {FitMode::kHeight, 120, 30},
               {FitMode::kStretch, 20, 30},        {FitMode::kWidthIfWider, 20, 10},
               {FitMode::kHeightIfHigher, 40, 10}, {FitMode::kEachIfBigger, 20, 10}};
  for (const auto& [mode, width, height] : cases) {
    const IVGShape shape = Rectangle(40, 10);
    FitInto(shape, {100, 30, 120, 0}, mode);
    EXPECT_EQ(shape.Box(),
              MakeRect({110 - width / 2, 15 - height / 2}, {110 + width / 2, 15 + height / 2}));
  }
}

TEST_F(HelpersTest, PixelsComeBackFromTheDrawingWhereTheyWerePut) {
  const ScratchFolder scratch;
  constexpr int kGround = 0x102030, kDot = 0x0000ff;
  Pixels pixels(3, 2, kGround);
  pixels.Set(2, 0, kDot);
  const IVGShape picture = ImportPixels(pixels);
  FitInto(picture, {0, 100, 30, 0}, FitMode::kLongestEdge);
  picture.AddToSelection();
  EXPECT_NEAR(picture.Box().Height(), 20, 1e-9);
  const Pixels seen = PixelsOfSelection(33, 22);
  EXPECT_EQ(seen.At(28, 4), kDot);
  EXPECT_EQ(seen.At(28, 17), kGround);
  EXPECT_EQ(seen.At(4, 4), kGround);

  ActiveDocument().ClearSelection();
  EXPECT_THROW(PixelsOfSelection(33, 22), std::runtime_error) << "The old file must not be read.";
  EXPECT_THROW(Pixels(100000, 100000, 0), std::runtime_error);
}

TEST_F(HelpersTest, TheSelectionIsMeasuredInMillimetresWithoutAStep) {
  EXPECT_FALSE(SelectionSize());
  const IVGShapeRange shapes(
      {Rectangle(50, 20), ActiveDocument().ActiveLayer().CreateEllipse(9, 9, 1)});
  IVGShapeRange({shapes.Group(), CopyBeside(shapes).Group()}).Select();
  HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::TopRight);
  const auto steps = HostTest::Steps();
  EXPECT_NEAR(SelectionSize()->Width, 110, 1e-9);
  EXPECT_EQ(HostTest::Steps(), steps);
  EXPECT_EQ(CurvesOfSelection().size(), 2u);
}

}  // namespace
