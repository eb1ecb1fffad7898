#include "bridge/Selection.h"

#include <gtest/gtest.h>

#include <thread>

#include "ScratchFolder.h"
#include "base/SafeFile.h"
#include "bridge/DocumentJob.h"
#include "bridge/OwnStep.h"
#include "bridge/Pick.h"
#include "bridge/WriteShapes.h"
#include "curves/CurveMeasure.h"
#include "desk/MessageRecorder.h"
#include "drawing/DrawingText.h"
#include "drawing/binding/HostTest.h"
#include "model/Color.h"

namespace {

class SelectionTest : public testing::Test {
 protected:
  SelectionTest() { HostTest::NewDocument(); }
  ~SelectionTest() override {
    EXPECT_EQ(HostTest::LeftBehind(), "");
    HostTest::CloseDocument();
  }

  IVGLayer Layer() const { return ActiveDocument().ActiveLayer(); }
  IVGShape Square(double left, double size) const {
    IVGShape square = Layer().CreateRectangle(left, 0, left + size, size);
    square.ConvertToCurves();
    return square;
  }
  IVGShape Picture() const {
    ObjectState state;
    state.type = VGShapeType::Bitmap;
    state.source = std::make_shared<const ShapeSource>(PictureSource{{}, 10, 5});
    state.curve = OpenDrawing().State(Layer().CreateRectangle(100, 0, 110, 5).Id()).curve;
    const Operation operation("Add");
    return IVGShape(OpenDrawing().Add(std::move(state), Layer().Id()));
  }

  MessageRecorder messages{[](const std::string&) {}};
};

TEST_F(SelectionTest, AToolReadsMeasuresWritesAndUndoes) {
  Square(0, 10).AddToSelection();
  Layer().CreateEllipse(40, 5, 5).AddToSelection();
  const std::string before = DrawingText();

  TZelkShapes shapes;
  ASSERT_TRUE(ReadSelection(shapes));
  double length = 0;
  for (const TZelkOneShape& shape : shapes.Shape) length += shape.Curve.Path.front().Length();
  const TRectDbl box = shapes.BoundBox();

  TZelkShapes frame;
  frame.AddShapeRectangle(box);
  CreateShapeInDocument(frame);

  EXPECT_NEAR(length, 40 + 31.4, 0.1);
  EXPECT_EQ(ActiveDocument().Selection().Box(), (TRectDbl{0, 10, 45, 0}));
  ActiveDocument().Undo();
  EXPECT_EQ(DrawingText(), before);
}

// A search may select on all pages: what is changed lies on the open one, what is measured on all.
TEST_F(SelectionTest, OnlyMeasuringReachesOtherPages) {
  const ScratchFolder scratch;
  const IVGDocument document;
  const IVGLayer next = document.InsertPage(document.ActivePage(), 100, 100).Layers()(1);
  const IVGShape here = Square(0, 10), there = next.CreateRectangle(0, 0, 10, 10);
  IVGShapeRange({there, here}).Select();
  const std::string before = DrawingText();
  for (const ReadMode mode : {ReadMode::kDirect, ReadMode::kThroughCmx}) {
    TZelkShapes open, all;
    ASSERT_TRUE(ReadSelection(open, mode));
    ASSERT_TRUE(ReadSelection(all, mode, false, ReadPages::kAll));
    EXPECT_EQ(open.ShapeCount(), 1);
    EXPECT_EQ(all.ShapeCount(), 2);
  }
  EXPECT_EQ(DrawingText(), before);
  EXPECT_EQ(ConvertSelectionToCurves(true), 0);
  EXPECT_EQ(there.Type(), VGShapeType::Rectangle);
  document.Selection().Delete();
  EXPECT_TRUE(there.Selected());
  next.Page().Activate();
  EXPECT_EQ(document.Selection().Count(), 1);
}

TEST_F(SelectionTest, ARingIsTypedHoweverItIsRead) {
  const ScratchFolder scratch;
  const IVGShape ring = IVGShapeRange({Square(0, 30), Layer().CreateEllipse(15, 15, 5)}).Combine();
  ring.AddToSelection();
  for (const ReadMode mode : {ReadMode::kDirect, ReadMode::kThroughCmx}) {
    TZelkShapes shapes;
    ASSERT_TRUE(ReadSelection(shapes, mode));
    for (const TZelkOnePath& path : shapes.Shape.at(0).Curve.Path) {
      EXPECT_TRUE(path.Approximated());
      EXPECT_EQ(path.Type_, path.Width() > 20 ? 1 : -1);
    }
  }
  EXPECT_EQ(CreatePathFromSbp(*ring.Curve().SubPaths().begin()).SegmentCount(), 4);
}

TEST_F(SelectionTest, AParallelPathIsWrittenWithItsOffset) {
  const auto path = TZelkOnePath::CreatePathRectangle({0, 10, 10, 0}).GetParallelPath(2, false);
  EXPECT_EQ(CreateShapeInDocument(path)->Box(), (TRectDbl{-2, 12, 12, -2}));
}

TEST_F(SelectionTest, InnerJobsJoinTheOuterOne) {
  const ScratchFolder scratch;
  const IVGShape circle = Layer().CreateEllipse(40, 5, 5);
  IVGShapeRange({circle, Layer().CreateText(0, 50, "l")}).Select();
  const std::string before = DrawingText();
  {
    const DocumentJob job("Outer", {.unit = VGUnit::Inch});
    TZelkShapes shapes;
    for (const ReadMode mode : {ReadMode::kThroughCmx, ReadMode::kDirect}) {
      ASSERT_TRUE(ReadSelection(shapes, mode));
      EXPECT_EQ(shapes.ShapeCount(), 2);
      EXPECT_EQ(DrawingText(), before);
    }
    EXPECT_EQ(shapes.Shape[0].OriginalPointerPosition, (TNodeSimple{40, 5}));
    EXPECT_EQ(ConvertSelectionToCurves(true), 2);
    EXPECT_EQ(circle.Type(), VGShapeType::Curve);
    EXPECT_TRUE(CreateShapeInDocument(shapes));
    EXPECT_EQ(ActiveDocument().Unit(), VGUnit::Inch);
    EXPECT_THROW(DocumentJob("Inner", {.takeBack = true}), std::logic_error);
    EXPECT_THROW(OwnStep().Remember(), std::logic_error);
  }
  ActiveDocument().Undo();
  EXPECT_EQ(DrawingText(), before);
}

TEST_F(SelectionTest, ReadingLeavesNothingBehind) {
  const IVGShape square = Square(0, 10);
  const IVGShape text = Layer().CreateText(0, 50, "Ab");
  const IVGShape lonely = IVGShapeRange({IVGShapeRange({Square(60, 10)}).Group()}).Group();
  IVGShapeRange({text, lonely, square, Picture()}).Select();
  square.Move(1, 0);
  ActiveDocument().Undo();  // something to redo
  HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::TopRight);
  const std::string before = DrawingText();
  const auto steps = HostTest::Steps();

  TZelkShapes shapes;
  ASSERT_TRUE(ReadSelection(shapes));
  EXPECT_EQ(DrawingText(), before);
  EXPECT_EQ(HostTest::Steps(), steps);
  EXPECT_EQ(ConvertedShapeCount, 2);  // text and picture
  EXPECT_EQ(UnconvertedShapeCount, 1);

  ASSERT_EQ(shapes.ShapeCount(), 4);
  EXPECT_EQ(shapes.ActivePageSize, (TRectDbl{0, 297, 210, 0}));
  EXPECT_EQ(shapes.Shape[0].OriginalPointer, text.Id());
  EXPECT_GE(shapes.Shape[0].Curve.PathCount(), 4);  // A and b with their holes
  EXPECT_EQ(IVGShape(shapes.Shape[1].OriginalPointer).Type(), VGShapeType::Curve);
  EXPECT_EQ(shapes.Shape[1].OriginalPointerPosition, (TNodeSimple{65, 5}));
  EXPECT_EQ(shapes.Shape[3].BoundBox(), (TRectDbl{100, 5, 110, 0}));

  HostTest::Fail("Ungroup");
  EXPECT_FALSE(ReadSelection(shapes));
  EXPECT_EQ(shapes.ShapeCount(), 0);
  EXPECT_EQ(DrawingText(), before);
  EXPECT_EQ(HostTest::Steps(), steps);
  HostTest::Redo();
  EXPECT_NE(DrawingText(), before);
  EXPECT_EQ(messages.TakeMessages(),
            std::vector<std::string>{"error: Error converting shapes to curves! Try to convert to "
                                     "curves manually."});
}

TEST_F(SelectionTest, TheConversionCanStayAsOneStep) {
  const IVGShape circle = Layer().CreateEllipse(5, 5, 5);
  circle.AddToSelection();
  const auto steps = HostTest::Steps();
  TZelkShapes shapes;
  ASSERT_TRUE(ReadSelection(shapes, ReadMode::kDirect, true));
  EXPECT_EQ(circle.Type(), VGShapeType::Curve);
  EXPECT_EQ(HostTest::Steps().front(), "Zelk Convert to curves");
  ASSERT_TRUE(ReadSelection(shapes, ReadMode::kDirect, true));  // nothing left to convert
  EXPECT_EQ(HostTest::Steps().size(), steps.size() + 1);
  ActiveDocument().Undo();
  EXPECT_EQ(circle.Type(), VGShapeType::Ellipse);
  EXPECT_TRUE(circle.Selected());
}

TEST_F(SelectionTest, ThroughCmxComesTheSame) {
  const ScratchFolder scratch;
  const IVGShape square = Square(0, 10), text = Layer().CreateText(0, 50, "Ab");
  square.Outline().SetColor(IVGColor::Rgb(0, 0, 255));
  IVGShapeRange({square, text}).Select();
  const std::string before = DrawingText();
  const auto steps = HostTest::Steps();

  TZelkShapes direct, exported;
  ASSERT_TRUE(ReadSelection(direct));
  ASSERT_TRUE(ReadSelection(exported, ReadMode::kThroughCmx));
  ASSERT_EQ(exported.ShapeCount(), 2);
  for (int i = 0; i < 2; ++i) {
    const TZelkOneCurve &a = direct.Shape[i].Curve, &b = exported.Shape[i].Curve;
    ASSERT_EQ(a.PathCount(), b.PathCount());
    for (int path = 0; path < a.PathCount(); ++path) {
      EXPECT_EQ(a.Path[path].Closed(), b.Path[path].Closed());
      EXPECT_NEAR(a.Path[path].Length(), b.Path[path].Length(), 0.01);
      EXPECT_NEAR(a.Path[path].Area(), b.Path[path].Area(), 0.01);
    }
  }
  EXPECT_EQ(exported.Shape[0].Color.Outline, PackColor({0, 0, 255}));
  EXPECT_EQ(DrawingText(), before);
  EXPECT_EQ(HostTest::Steps(), steps);
  EXPECT_TRUE(messages.TakeMessages().empty());

  HostTest::Fail("ExportSelection");  // then shape by shape
  ASSERT_TRUE(ReadSelection(exported, ReadMode::kThroughCmx));
  EXPECT_EQ(exported.Shape[0].OriginalPointer, square.Id());
  EXPECT_EQ(DrawingText(), before);

  const IVGShape picture = Picture();
  picture.AddToSelection();
  ASSERT_TRUE(ReadSelection(exported, ReadMode::kThroughCmx));
  EXPECT_EQ(exported.ShapeCount(), 2);
  EXPECT_EQ(messages.TakeMessages(),
            std::vector<std::string>{"error: Could not convert to curves shapes: 1"});
  IVGShapeRange({picture}).Select();  // no curve to export: its frame is read
  ASSERT_TRUE(ReadSelection(exported, ReadMode::kThroughCmx));
  EXPECT_EQ(exported.ShapeCount(), 1);
}

TEST_F(SelectionTest, AnotherWindowsExportIsNotRead) {
  const ScratchFolder scratch;
  const std::filesystem::path file = ProductPath("C:/Zelk/temp/temp.cmx");
  IVGShapeRange({Square(0, 10), Square(20, 10)}).Select();
  ActiveDocument().ExportSelection(file, VGFilter::Cmx);
  IVGShapeRange({Square(0, 30)}).Select();
  std::jthread another([file, two = ReadWholeFile(file)](const std::stop_token& stop) {
    while (!stop.stop_requested()) WriteFileSafely(file, two, false);
  });
  TZelkShapes shapes;
  for (int i = 0; i < 200; ++i) {
    ASSERT_TRUE(ReadSelection(shapes, ReadMode::kThroughCmx));
    ASSERT_EQ(shapes.ShapeCount(), 1);
  }
}

TEST_F(SelectionTest, WithoutASelectionItAsksForOne) {
  Square(0, 10);
  TZelkShapes shapes;
  for (const ReadMode mode : {ReadMode::kDirect, ReadMode::kThroughCmx}) {
    EXPECT_FALSE(ReadSelection(shapes, mode));
    EXPECT_EQ(messages.TakeMessages(), std::vector<std::string>{"error: Select shapes."});
  }
  EXPECT_EQ(ConvertSelectionToCurves(true), -1);
}

TEST_F(SelectionTest, StylesAndLengthsComeAlong) {
  const IVGShape red = Square(0, 10), plain = Square(20, 10);
  red.Fill().SetColor(IVGColor::Rgb(255, 0, 0).Named("Signal"));
  red.Outline().Remove();
  red.SetName("Sign");
  plain.Outline().SetWidth(0.5);
  const IVGShape group = IVGShapeRange({red, plain}).Group();
  const TZelkOneCurve curve = CreateCurveFromShape(group);
  ASSERT_EQ(curve.PathCount(), 2);  // front to back
  EXPECT_EQ(curve.Path[0].Color.Fill, -1);
  EXPECT_EQ(curve.Path[0].Color.Outline, 0);
  EXPECT_EQ(curve.Path[0].Color.Width, 0.5);
  EXPECT_EQ(curve.Path[1].Color.Fill, PackColor({255, 0, 0}));
  EXPECT_EQ(curve.Path[1].Color.FillName, "Signal");
  EXPECT_EQ(curve.Path[1].Color.Outline, -1);
  EXPECT_EQ(curve.Path[1].Name, "Sign");

  const TZelkOneCurve bounds = CreateCurveFromShape(red, true);
  EXPECT_EQ(bounds.Path[0].SegmentCount(), 0);
  EXPECT_DOUBLE_EQ(bounds.Path[0].LengthFromCDR, 40);
  EXPECT_TRUE(bounds.Path[0].ClosedFromCDR);
}

TEST_F(SelectionTest, WhatIsWrittenReadsBackTheSame) {
  TZelkOneShape drawn;
  drawn.Curve.AddPathCircle({20, 20}, 10);
  drawn.Curve.AddPathRectangle({0, 0}, {5, 5});
  drawn.Curve.AddPathLine({0, 0}, {50, 50});
  drawn.ColorSet(PackColor({1, 2, 3}), -1, 0);
  const auto written = CreateShapeInDocument(drawn);
  ASSERT_TRUE(written);
  EXPECT_EQ(written->Outline().Type(), VGOutlineType::None);
  const TZelkOneCurve read = CreateCurveFromShape(*written);
  ASSERT_EQ(read.PathCount(), 3);
  for (int path = 0; path < 3; ++path) {
    const auto &a = drawn.Curve.Path[path], &b = read.Path[path];
    EXPECT_EQ(a.Closed(), b.Closed());
    ASSERT_EQ(a.SegmentCount(), b.SegmentCount());
    for (int i = 0; i < a.SegmentCount(); ++i) {
      EXPECT_EQ(a.Segment[i].StartNode, b.Segment[i].StartNode);
      EXPECT_EQ(a.Segment[i].EndNode, b.Segment[i].EndNode);
      EXPECT_EQ(a.Segment[i].Type_, b.Segment[i].Type_);
      if (a.Segment[i].Type_ == 1) {
        EXPECT_EQ(a.Segment[i].StartControlNode, b.Segment[i].StartControlNode);
      }
    }
  }
  EXPECT_EQ(read.Path[0].Segment[0].StartNodeType, 2);  // also the node that closes it
  EXPECT_EQ(read.Path[1].Segment[0].StartNodeType, 0);
  EXPECT_EQ(read.Color.Fill, drawn.Color.Fill);
}

TEST_F(SelectionTest, NodeTypesFollowTheHandles) {
  const struct {
    TNodeSimple handle;  // after the node (10, 0), whose other handle is (8, 0)
    VGNodeType type;
  } cases[] = {{{12, 0}, VGNodeType::Symmetrical},
               {{12.001, 0}, VGNodeType::Smooth},
               {{12, 0.0001}, VGNodeType::Symmetrical},
               {{12, 0.001}, VGNodeType::Cusp}};
  for (const auto& [handle, type] : cases) {
    TZelkOneCurve curve;
    const TNodeSimple nodes[] = {{0, 0}, {2, 5}, {8, 0}, {10, 0}, handle, {18, 5}, {20, 0}};
    curve.AddPathFromNodesArray(nodes);
    EXPECT_EQ(CurveOf(curve).Data()->paths[0].nodes[1].type, type) << handle.X << " " << handle.Y;
  }
}

TEST_F(SelectionTest, WritingNothingMakesNoShapeButOneStep) {
  EXPECT_FALSE(CreateShapeInDocument(TZelkOneShape{}));
  EXPECT_FALSE(CreateShapeInDocument(TZelkOnePath{}));
  const std::size_t steps = HostTest::Steps().size();
  EXPECT_FALSE(CreateShapeInDocument(TZelkShapes{}));
  EXPECT_EQ(HostTest::Steps().size(), steps + 1);
}

TEST_F(SelectionTest, AClickShowsTheDirectionOfACurve) {
  const IVGShape line = Layer().CreateLine(0, 0, 100, 100);
  const IVGShape circle = Layer().CreateEllipse(200, 0, 10);
  IVGShapeRange({line, circle}).Select();
  HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::Left);
  const auto steps = HostTest::Steps();
  HostTest::Click(50.1, 50);
  EXPECT_NEAR(PickCurveAngle().value_or(0), 45, 1e-6);
  HostTest::Escape();
  EXPECT_EQ(PickCurveAngle(), std::nullopt);
  HostTest::Click(50, 0);  // beside it
  EXPECT_THROW(PickCurveAngle(), std::runtime_error);
  HostTest::Click(210, 0);
  EXPECT_THROW(PickCurveAngle(), std::runtime_error);
  EXPECT_EQ(HostTest::Steps(), steps);
}

}  // namespace
