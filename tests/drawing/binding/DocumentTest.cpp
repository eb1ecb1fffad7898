#include <gtest/gtest.h>

#include <map>

#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/OwnStep.h"
#include "drawing/Drawing.h"
#include "drawing/DrawingText.h"
#include "drawing/binding/Desk.h"
#include "drawing/binding/HostTest.h"

namespace {

// Squares in a row, called a, b, c, ...: the last one lies in front.
class DocumentTest : public testing::Test {
 protected:
  DocumentTest() {
    HostTest::NewDocument();
    layer = document.ActiveLayer();
    for (const char* name : {"a", "b", "c", "d", "e"}) {
      const double x = static_cast<double>(shapes.size()) * 20;
      shapes[name] = layer.CreateRectangle(x, 0, x + 10, 10);
      shapes[name].SetName(name);
    }
    OpenDrawing().ForgetSteps();
  }
  ~DocumentTest() override { EXPECT_EQ("", HostTest::LeftBehind()); }

  IVGShapeRange Range(const std::string& names) {
    IVGShapeRange range;
    for (const char name : names) range.Add(shapes[std::string(1, name)]);
    return range;
  }
  // Groups show as brackets round their members.
  static std::string Names(const IVGShapeRange& range) {
    std::string names;
    for (const IVGShape& shape : range) {
      const bool isGroup = shape.Type() == VGShapeType::Group;
      names += isGroup ? "(" + Names(shape.Members()) + ")" : shape.Name();
    }
    return names;
  }
  std::string Stack() { return Names(layer.Shapes()); }
  std::string Selected() { return Names(document.Selection()); }

  IVGDocument document;
  IVGLayer layer;
  std::map<std::string, IVGShape> shapes;
};

TEST_F(DocumentTest, TheShapeSelectedLastComesFirst) {
  for (const char* name : {"a", "b", "c", "b"}) shapes[name].AddToSelection();
  EXPECT_EQ("cba", Selected());
  shapes["b"].RemoveFromSelection();
  EXPECT_EQ("ca", Selected());

  Range("e").Delete();
  Range("bdebad").Select();
  EXPECT_EQ("bda", Selected());
  EXPECT_THROW(shapes["e"].AddToSelection(), HostError);
  EXPECT_THROW(shapes["e"].Selected(), HostError);
  document.ClearSelection();
  EXPECT_EQ("", Selected());
}

TEST_F(DocumentTest, WhatBecomesOfSelectedShapesTakesTheirPlaceInTheSelection) {
  Range("ebca").Select();
  const IVGShape group = Range("cb").Group();
  EXPECT_EQ("e(cb)a", Selected());
  group.Ungroup();
  EXPECT_EQ("ecba", Selected());
  Range("d").Group();
  EXPECT_EQ("ecba", Selected());

  // More members than there are free places between two selected shapes.
  IVGShapeRange many = Range("c");
  for (int i = 0; i < 5000; ++i) many.Add(shapes["b"].Duplicate());
  many.Group().AddToSelection();
  Range("ab").Select();
  many.Shape(1).ParentGroup().AddToSelection();
  shapes["e"].AddToSelection();
  many.Shape(1).ParentGroup().Ungroup();
  EXPECT_EQ("e" + std::string(5000, 'b') + "cab", Selected());
}

TEST_F(DocumentTest, ShapesKeepTheirOrderFromFrontToBack) {
  EXPECT_EQ("edcba", Stack());
  const IVGShape group = Range("bad").Group();
  EXPECT_EQ("e(dba)c", Stack());
  EXPECT_EQ(group, shapes["a"].ParentGroup());

  EXPECT_TRUE(shapes["e"].IsInFrontOf(shapes["d"]));
  EXPECT_TRUE(shapes["b"].IsInFrontOf(shapes["c"]));
  EXPECT_FALSE(shapes["a"].IsInFrontOf(shapes["b"]));

  shapes["e"].PlaceBehind(shapes["b"]);
  EXPECT_EQ("(dbea)c", Stack());
  const IVGShape outer = Range("c").Group();
  group.PlaceBehind(shapes["c"]);
  EXPECT_EQ("(c(dbea))", Stack());
  EXPECT_THROW(outer.PlaceBehind(shapes["a"]), HostError);
  EXPECT_EQ("c(dbea)", Names(outer.Ungroup()));
  EXPECT_EQ("c(dbea)", Stack());
  group.BringToFront();
  shapes["a"].BringToFront();
  EXPECT_EQ("(adbe)c", Stack());
}

TEST_F(DocumentTest, GroupsOfGroupsComeApartAtOnce) {
  const IVGShape inner = Range("cd").Group();
  IVGShapeRange members = Range("ab");
  members.Add(inner);
  members.Add(shapes["c"]);  // lies in the inner group, and stays there
  const IVGShape outer = members.Group();
  EXPECT_EQ("e((dc)ba)", Stack());
  EXPECT_EQ("((dc)ba)(dc)dcba", Names(IVGShapeRange(std::vector{outer}).AllShapes()));
  EXPECT_EQ("dcba", Names(outer.Ungroup(true)));
  EXPECT_EQ("edcba", Stack());
  EXPECT_THROW(inner.Type(), HostError);
}

TEST_F(DocumentTest, AGroupAndItsMembersAreOneThingToChange) {
  const IVGShape inner = Range("cd").Group();
  IVGShapeRange members = Range("ab");
  members.Add(inner);
  const IVGShapeRange all = IVGShapeRange({members.Group()}).AllShapes();
  EXPECT_EQ("dcba", Names(all.Ungroup(true)));
  document.Undo();
  EXPECT_EQ("(dc)ba", Names(all.Ungroup()));
  document.Undo();
  all.Delete();
  EXPECT_EQ("e", Stack());
}

TEST_F(DocumentTest, NewShapesLandWhereTheUserCanReachThem) {
  const IVGLayer locked = document.ActivePage().EnsureLayer("locked");
  EXPECT_EQ(locked, document.ActiveLayer());
  {
    const Operation operation("Lock");
    OpenDrawing().Change(locked.Id()).locked = true;
  }
  EXPECT_EQ(layer, document.ActiveLayer());
  locked.Activate();
  EXPECT_EQ(locked, document.ActiveLayer());
}

TEST_F(DocumentTest, CopiesLieInFrontInTheOrderOfTheirSources) {
  const IVGLayer other = document.ActivePage().EnsureLayer("other");
  shapes["e"].MoveToLayer(other);
  Range("bc").Group();
  shapes["b"].Fill().SetColor(IVGColor::Rgb(1, 2, 3));
  IVGShapeRange sources = Range("ea");
  sources.Add(shapes["b"].ParentGroup());
  EXPECT_EQ("ea(cb)", Names(sources.Duplicate(5, 0)));
  EXPECT_EQ("(cb)ad(cb)a", Stack());
  EXPECT_EQ("ee", Names(other.Shapes()));
  EXPECT_EQ(IVGColor::Rgb(1, 2, 3), layer.Shapes().Shape(1).Members().Shape(2).Fill().Color());
  EXPECT_EQ(5, layer.Shapes().Shape(2).Box().Left);
}

TEST_F(DocumentTest, AReferenceLastsThroughUndo) {
  const IVGShape group = Range("ab").Group();
  group.Delete();
  EXPECT_THROW(shapes["a"].Name(), HostError);
  EXPECT_THROW(group.Members(), HostError);
  document.Undo();
  EXPECT_EQ("a", shapes["a"].Name());
  EXPECT_EQ(group, shapes["b"].ParentGroup());

  shapes["a"].MoveToLayer(layer);
  shapes["b"].Delete();  // the last member takes the group with it
  EXPECT_THROW(group.Type(), HostError);
  document.Undo(2);
  EXPECT_EQ("edc(ba)", Stack());
}

TEST_F(DocumentTest, OneGroupIsOneStepAndNothingIsNone) {
  document.BeginUndoGroup("Empty");
  document.EndUndoGroup();
  document.EndUndoGroup();
  shapes["a"].SetName("x");
  shapes["a"].SetName("x");
  shapes["a"].Move(0, 0);
  shapes["e"].MoveToLayer(layer);
  shapes["a"].PlaceBehind(shapes["b"]);
  Range("a").Select();
  EXPECT_EQ((std::vector<std::string>{"SetName", "Empty"}), HostTest::Steps());
  EXPECT_EQ(1, HostTest::TouchedStates());

  // The user's own command passes over the empty step.
  EXPECT_EQ("SetName", desk::UndoStep());
  EXPECT_TRUE(desk::Unsaved());
  EXPECT_TRUE(desk::Undo());
  EXPECT_FALSE(desk::Unsaved());
  EXPECT_FALSE(desk::Undo());
  EXPECT_EQ("edcba", Stack());
}

TEST_F(DocumentTest, ReadersLeaveUndoAndRedoAsTheyWere) {
  shapes["a"].SetName("x");
  shapes["b"].SetName("y");
  document.Undo();
  Range("cd").Select();
  {
    const DocumentJob job("Read", {.takeBack = true});
    Range("ab").Delete();
    shapes["c"].Duplicate().AddToSelection();
    document.ClearSelection();
  }
  EXPECT_EQ("edcbx", Stack());
  EXPECT_EQ("cd", Selected());
  EXPECT_EQ(std::vector<std::string>{"SetName"}, HostTest::Steps());
  HostTest::Redo();
  EXPECT_EQ("edcyx", Stack());
  document.Undo();
  shapes["c"].SetName("z");
  HostTest::Redo();
  EXPECT_EQ("edzbx", Stack());
}

TEST_F(DocumentTest, AJobPutsEverythingBackAlsoWhenItFails) {
  HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::TopLeft);
  const std::string before = DrawingText();
  HostTest::Fail("Move", 2);
  EXPECT_THROW(
      {
        const DocumentJob job("Job", {.referencePoint = VGReferencePoint::Centre});
        EXPECT_EQ(VGUnit::Millimetre, document.Unit());
        EXPECT_TRUE(IVGApplication().Optimization());
        for (const IVGShape& shape : layer.Shapes()) shape.Move(1, 0);
      },
      HostError);
  EXPECT_EQ("", HostTest::LeftBehind());
  EXPECT_TRUE(HostTest::Steps().empty());
  EXPECT_EQ(before, DrawingText());
  HostTest::SetUserSettings(VGUnit::Millimetre, VGReferencePoint::Centre);
}

TEST_F(DocumentTest, AToolTakesBackItsOwnStepOnly) {
  OwnStep step;
  const auto work = [&](bool takeBack) {
    {
      const DocumentJob job("Work", {.takeBack = takeBack});
      Range("a").Delete();
    }
    step.Remember();
  };
  shapes["b"].SetName("x");
  work(true);
  EXPECT_FALSE(step.TakeBack());  // the newest step is the user's

  work(false);
  EXPECT_TRUE(step.TakeBack());
  EXPECT_FALSE(step.TakeBack());
  EXPECT_EQ("edcxa", Stack());

  work(false);
  shapes["b"].SetName("y");
  EXPECT_FALSE(step.TakeBack());
  document.Undo(2);
  work(false);
  HostTest::NewDocument();
  EXPECT_FALSE(step.TakeBack());
}

TEST_F(DocumentTest, ClicksComeInTheDocumentsUnit) {
  HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::Centre);
  HostTest::Click(25.4, 50.8);
  HostTest::Escape();
  EXPECT_EQ((TNodeSimple{1, 2}), document.WaitForClick());
  EXPECT_EQ(std::nullopt, document.WaitForClick());
  HostTest::SetUserSettings(VGUnit::Millimetre, VGReferencePoint::Centre);
}

TEST_F(DocumentTest, AClickPicksWhatIsSeenBeforeWhatIsEmpty) {
  const IVGShape frame = layer.CreateRectangle(-5, -5, 200, 200);
  EXPECT_EQ(shapes["b"], desk::ShapeAt({25, 5}, 0.1));
  EXPECT_EQ(frame, desk::ShapeAt({15, 5}, 0.1));
  EXPECT_EQ(frame, desk::ShapeAt({-5, 30}, 0.1));
  EXPECT_FALSE(desk::ShapeAt({-9, 30}, 0.1));
  frame.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  EXPECT_EQ(frame, desk::ShapeAt({25, 5}, 0.1));
  EXPECT_EQ("ba", Names(desk::ShapesInside({-1, 11, 31, -1})));
}

TEST_F(DocumentTest, ASelectionHasNoLargestSize) {
  constexpr int kCount = 65536;
  IVGShapeRange range;
  for (int i = 0; i < kCount; ++i) range.Add(layer.CreateRectangle(0, 0, 1, 1));
  range.Select();
  EXPECT_TRUE(GetHostState().HasSelection);
  EXPECT_EQ(GetHostState().SelectionCount, kCount);
}

TEST_F(DocumentTest, LaunchersAreToldWhatIsMissing) {
  std::string shown;
  const Questioner usual = CurrentQuestioner();
  CurrentQuestioner().message = [&](MessageKind, std::string_view text, Buttons) {
    shown += std::string(text) + "|";
    return Answer::kOk;
  };
  EXPECT_FALSE(RequireSelection());
  Range("ab").Select();
  EXPECT_EQ(2, GetHostState().SelectionCount);
  EXPECT_TRUE(RequireSelection());
  EXPECT_FALSE(RequireSelection({.most = 1, .text = "Select one shape."}));
  EXPECT_FALSE(RequireCurves());
  Range("ab").Group();
  EXPECT_FALSE(RequireNoGroups({"Convert selection to curves.", "Groups are not allowed."}));
  CheckDocumentScale();
  HostTest::SetScale(1.0001);
  CheckDocumentScale();
  EXPECT_TRUE(RequireDocument());
  HostTest::RefuseConnection(true);
  EXPECT_FALSE(RequireDocument());
  HostTest::RefuseConnection(false);
  HostTest::CloseDocument();
  EXPECT_FALSE(RequireDocument());
  EXPECT_TRUE(GetHostState().Connected);
  CurrentQuestioner() = usual;
  EXPECT_EQ(
      "Select shapes.|Select one shape.|Convert selection to curves.|"
      "Convert selection to curves.\rGroups are not allowed.|"
      "Document is scaled! Function can show wrong result. To get proper result set document "
      "scale to 1:1.|Create document|Create document|",
      shown);
}

}  // namespace
