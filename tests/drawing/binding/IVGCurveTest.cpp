#include "host/IVGCurve.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"

namespace {

class CurveReferences : public testing::Test {
 protected:
  CurveReferences() { HostTest::NewDocument(); }

  static IVGShape Create(const std::string& text) {
    return ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(CurveOf(text)));
  }
};

TEST_F(CurveReferences, NameOneObjectWhateverHappensAroundIt) {
  const IVGCurve curve = Create("M 0 0 L 0 9 L 9 9 L 9 0 Z M 20 0 L 30 0").Curve();
  const IVGSubPath line = curve.SubPaths()(2);
  const IVGNode corner = curve.Nodes()(3);
  const IVGSegment top = curve.SubPaths()(1).Segments()(2);
  const IVGNode added = top.AddNode(0.5);
  EXPECT_EQ(added.Position(), (TNodeSimple{4.5, 9}));
  EXPECT_EQ(top.EndNode(), added) << "the first half keeps the name";
  curve.Nodes()(1).Break();
  curve.SubPaths()(1).Nodes()(2).Break();
  EXPECT_EQ(line.Index(), 3);
  EXPECT_EQ(corner.Index(), 3);
  EXPECT_EQ(corner.Position(), (TNodeSimple{9, 9}));
  EXPECT_EQ(corner.SegmentBefore()->StartNode(), added);
  line.Delete();
  EXPECT_THROW(line.Length(), HostError);
  ActiveDocument().Undo(1);
  EXPECT_EQ(line.Length(), 10);
}

TEST_F(CurveReferences, NeverComeToMeanAnotherNode) {
  const IVGShape shape = Create("M 0 0 L 8 0");
  const IVGSegment line = shape.Curve().SubPaths()(1).Segments()(1);
  const IVGNode undone = line.AddNode(0.25);
  ActiveDocument().Undo(1);
  line.AddNode(0.5);
  EXPECT_THROW(undone.Position(), HostError);
  const IVGNode replaced = shape.Curve().Nodes()(1);
  shape.SetCurve(IVGCurve::Create(CurveOf("M 5 5 L 6 6")));
  EXPECT_THROW(replaced.Position(), HostError);
}

TEST_F(CurveReferences, AShapeGoesWithItsLastPathAndComesBack) {
  const IVGShape shape = Create("M 0 0 L 5 0");
  const IVGShape group = IVGShapeRange({shape}).Group();
  const IVGSegment segment = shape.Curve().SubPaths()(1).Segments()(1);
  segment.Delete();
  EXPECT_THROW(shape.Box(), HostError);
  EXPECT_THROW(group.Members(), HostError) << "an empty group goes too";
  EXPECT_THROW(segment.Length(), HostError);
  ActiveDocument().Undo(1);
  EXPECT_EQ(segment.Length(), 5);
}

TEST_F(CurveReferences, OnlyWhatChangesIsAStepAndIsCopied) {
  const IVGCurve curve = Create("M 0 0 L 0 9 L 9 9 Z").Curve();
  const std::size_t steps = HostTest::Steps().size();
  curve.SubPaths()(1).SetClosed(true);
  EXPECT_EQ(HostTest::Steps().size(), steps);

  const CurveRef before = curve.Data();
  ActiveDocument().BeginUndoGroup("Work");
  curve.Nodes()(1).SetPosition({1, 1});
  const CurveData* own = &curve.View();
  curve.Nodes()(2).SetPosition({1, 8});
  EXPECT_EQ(&curve.View(), own) << "copied again";
  EXPECT_THROW(curve.SubPaths()(1).AppendLine(5, 5), HostError);
  EXPECT_EQ(TextOf(curve.View()), "M 1 1 L 1 8 L 9 9 Z");
  ActiveDocument().EndUndoGroup();
  EXPECT_EQ(TextOf(*before), "M 0 0 L 0 9 L 9 9 Z");
  ActiveDocument().Undo(1);
  EXPECT_EQ(curve.View(), *before);
}

TEST_F(CurveReferences, RoundCornersInOneStepOrNotAtAll) {
  const IVGCurve curve = Create("M 0 0 L 0 10 L 10 10 L 10 0 Z").Curve();
  const IVGCurve other = Create("M 0 0 L 0 10 L 10 10 L 10 0 Z").Curve();
  const std::vector<std::string> steps = HostTest::Steps();
  EXPECT_THROW(curve.Fillet(curve.Nodes(), 6), HostError);
  EXPECT_THROW(curve.Fillet(other.Nodes(), 1), HostError);
  EXPECT_EQ(HostTest::Steps(), steps);
  curve.Fillet(curve.Nodes(), 1);
  EXPECT_EQ(curve.Nodes().Count(), 8);
  ActiveDocument().Undo(1);
  EXPECT_EQ(curve.Nodes().Count(), 4);
}

TEST_F(CurveReferences, SpeakTheUnitOfTheDocument) {
  const IVGCurve curve = Create("M 0 0 L 254 0").Curve();
  ActiveDocument().SetUnit(VGUnit::Inch);
  EXPECT_EQ(curve.Length(), 10);
  const auto hit = curve.SegmentAt(2, 0.01, 0.02);
  ASSERT_TRUE(hit);
  EXPECT_DOUBLE_EQ(hit->distance, 2);
  EXPECT_DOUBLE_EQ(hit->point.X, 2);
  EXPECT_DOUBLE_EQ(curve.SubPaths()(1).AddNodeAt(4).Position().X, 4);
  curve.AddSubPath(1, 2).AppendLine(1, 4);
  EXPECT_EQ(TextOf(curve.View()), "M 0 0 L 101.6 0 L 254 0 M 25.4 50.8 L 25.4 101.6");
}

TEST_F(CurveReferences, FindPointsWithinHalfTheOutlinesWidth) {
  const IVGShape shape = Create("M 0 0 L 100 0");
  shape.Outline().SetWidth(4);
  EXPECT_EQ(shape.Curve().LocatePoint(50, 2.4), VGPlace::OnEdge);
  EXPECT_EQ(shape.Curve().LocatePoint(50, 2.6), VGPlace::Outside);
  EXPECT_FALSE(shape.Curve().SegmentAt(50, 2.4, 1));
}

}  // namespace
