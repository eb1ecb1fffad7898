/*
 * Drives the nesting window the way a person does and checks what ends up in the drawing. A test
 * draws and selects its shapes, opens the window with Tool(0), sets controls, drags parts in the
 * picture or presses buttons, and lets OK write the result. The selection has to be ready before
 * the tool starts, because the window works on it. ToolRun carries the state between these steps,
 * and code that touches widgets or the document directly goes through Do, so that it runs in the
 * windows' thread. Parts in the picture are counted backwards from the drawing, so with two boxes
 * index 0 is "box2".
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QMouseEvent>
#include <QPushButton>
#include <QTimer>
#include <chrono>
#include <cstdlib>

#include "base/Paths.h"
#include "base/SafeFile.h"
#include "host/IVGDocument.h"
#include "model/Sides.h"
#include "nesting/Windows.h"
#include "ui/Preview.h"

namespace nesting {

namespace {

// Presses a button at a place of the drawing and releases it at another.
void DragInPicture(ToolRun& run, TNodeSimple from, TNodeSimple to,
                   Qt::MouseButton button = Qt::LeftButton) {
  // sendEvent returns after the picture has handled the event, so the whole drag is finished when
  // Do returns and the next step sees its outcome.
  run.Do([&] {
    auto& picture = Find<TZelkPreviewImage>("PCC");
    const auto send = [&](QEvent::Type type, QPointF at, Qt::MouseButtons held) {
      // Qt reports a move with no button of its own, just the held ones, while a press or release
      // names the button that changed. On release the held set no longer contains it.
      const bool moves = type == QEvent::MouseMove;
      QMouseEvent event(type, at, at, moves ? Qt::NoButton : button, held, {});
      QCoreApplication::sendEvent(&picture, &event);
    };
    // Both ends are turned into pixels before the press, so the path stays the same even if the
    // picture redraws during the drag.
    const QPointF start = picture.ToPixel(from), way = picture.ToPixel(to) - start;
    send(QEvent::MouseButtonPress, start, button);
    // The last move lands exactly on the target before the release. Where from and to are equal,
    // all moves stay on the spot, and the drag becomes a plain click, which the tests use with the
    // right button to open a shape's menu.
    for (const double part : {0.5, 0.9, 1.0}) send(QEvent::MouseMove, start + way * part, button);
    send(QEvent::MouseButtonRelease, start + way, Qt::NoButton);
  });
}

// Shapes are counted from the one selected last.
TNodeSimple MiddleInPicture(ToolRun& run, int shape) {
  TRectDbl box = TRectDbl::Empty();
  run.Do([&] {
    const std::vector<PreviewShape>& shown = Find<TZelkPreviewImage>("PCC").Shapes;
    // The picture holds sheet frames before the parts, so the parts are the last entries, as many
    // as are selected. With one frame and two boxes that skips entry 0, and index 0 means the box
    // selected last. The picture must show at least that many shapes.
    const auto shapes = std::span(shown).last(ActiveDocument().Selection().Count());
    for (const TNodeSimple node : shapes[shape].Path[0].Nodes) box.Grow(node);
  });
  return box.Centre();
}

using Settings = std::vector<std::pair<const char*, const char*>>;

// Each case starts from a fresh drawing, nests the letters with its own settings and compares the
// written shapes with the picture. The distances include 0 and fractions below 1, where rounding
// to whole units would show.
TEST(NestingForm, WritesWhatThePictureShowsAndKeepsTheDistance) {
  const struct {
    double distance;
    Settings settings;
  } cases[] = {
      {5, {}},
      {0, {}},
      {0.05, {}},
      {0.9, {{"Inside_Check", "1"}, {"Media_Width", "600"}}},
      {5, {{"Inside_Check", "1"}, {"Rotate_90", "90 deg."}}},
      {3, {{"Media_Width", "450"}, {"Media_Height", "400"}}},
      {2, {{"Media_ByColor", "On same sheet without mix"}, {"Genetics_Check", "Yes (slower)"}}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    ToolRun run;
    OpenLetters(run);
    run.Tool(0);
    run.Set("Distance", std::to_string(one.distance));
    for (const auto& [control, value] : one.settings) run.Set(control, value);
    run.Press("ButtonApply");
    // The blank after the number keeps a longer number that merely begins with 53 from matching.
    EXPECT_NE(run.Get("StatusText").find("Shapes nested: 53 "), std::string::npos);
    ExpectOkToWriteThePicture(run, "PCC", one.distance);
    // However many shapes move, OK has to leave a single undo step.
    EXPECT_EQ(run.Steps().size(), 1u);
    run.Undo();
  }
}

// A part dragged by hand must stay put through two runs and a walk through the results, while the
// other letters are nested around it.
TEST(NestingForm, NestsAroundWhatTheUserPlaced) {
  ToolRun run;
  OpenLetters(run);
  const TRectDbl before = Boxes(run)["G"];
  run.Tool(0);
  TRectDbl sheet;
  run.Do([&] {
    // Before a run the first entry is the frame of the first sheet. Its nodes 0 and 6 are taken as
    // opposite corners.
    const TNodeSimpleArr& frame = Find<TZelkPreviewImage>("PCC").Shapes[0].Path[0].Nodes;
    sheet = MakeRect(frame[0], frame[6]);
  });
  // The letter is held 20 from its left edge, not at its middle. Dropping that point on the
  // sheet's centre leaves the letter's centre off by about half its width less 20, hence the
  // tolerance of one width below.
  const TNodeSimple grip{before.Left + 20, before.Centre().Y};
  DragInPicture(run, grip, sheet.Centre());
  run.Press("ButtonApply");
  run.Press("ButtonApply");
  run.Press("ButtonNestingResultPrev");
  run.Press("ButtonNestingResultBest");
  run.Press("OK");
  const TRectDbl after = Boxes(run)["G"];
  EXPECT_LT(Distance(after.Centre(), sheet.Centre()), before.Width());
  run.Do([] { EXPECT_GT(LeastGap(OutlinesOfDrawing()), 5); });
  run.Undo();
  EXPECT_EQ(Boxes(run)["G"], before);
  EXPECT_TRUE(run.Steps().empty());
}

// Two squares of 90 can't share a sheet of 100, so each gets its own. Neither a drop on the other
// square nor one beside the sheets finds a place, and both must leave the part where it was.
TEST(NestingForm, KeepsAPartWhereItWasWhenADropFindsNoRoom) {
  ToolRun run;
  DrawBoxes(run, {{90, 90}, {90, 90}});
  run.Tool(0);
  run.Set("Media_Width", "100");
  run.Set("Media_Height", "100");
  run.Press("ButtonApply");
  const TNodeSimple before = MiddleInPicture(run, 0);
  DragInPicture(run, before, MiddleInPicture(run, 1));
  DragInPicture(run, before, before + TNodeSimple{0, 500});  // off all sheets
  EXPECT_EQ(run.Get("NotPlaced"), "");
  run.Press("OK");
  EXPECT_LT(Distance(Boxes(run)["box2"].Centre(), before), 0.01);
}

TEST(NestingForm, KeepsWhatWasDoneByHandBesideWhatWasFound) {
  ToolRun run;
  DrawBoxes(run, {{40, 20}, {30, 30}, {20, 20}});
  // Index 2 in the picture is box1, which is left out further down, so its place in the drawing
  // has to survive OK.
  const TRectDbl leftOut = Boxes(run)["box1"];
  run.Tool(0);
  run.Press("ButtonApply");
  const TNodeSimple found = MiddleInPicture(run, 0), wanted = found + TNodeSimple{500, 500};
  DragInPicture(run, found, found + TNodeSimple{0, 5000});  // off all sheets, so nothing is new
  // A drop that failed must not be stored as a new result. With the one found result there is
  // nothing to go back to, and the press throws.
  EXPECT_THROW(run.Press("ButtonNestingResultPrev"), StepError);
  DragInPicture(run, found, found + TNodeSimple{300, 300});
  DragInPicture(run, MiddleInPicture(run, 0), wanted);
  // Pressing and releasing on the same spot opens the menu of box1. Its item "Process shape" then
  // switches the shape off.
  DragInPicture(run, MiddleInPicture(run, 2), MiddleInPicture(run, 2), Qt::RightButton);
  run.Press("Process shape");
  // Two drags and one shape left out share a single result beside the found one: one step back
  // shows the found place again, and one step forward returns to the work done by hand.
  for (const char* back : {"ButtonNestingResultPrev", "ButtonNestingResultBest"}) {
    run.Press(back);
    EXPECT_LT(Distance(MiddleInPicture(run, 0), found), 0.01);
    run.Press("ButtonNestingResultNext");
  }
  ExpectOkToWriteThePicture(run, "PCC", 5);
  EXPECT_LT(Distance(Boxes(run)["box3"].Centre(), wanted), 2);
  EXPECT_EQ(Boxes(run)["box1"], leftOut);
}

// Here a part is dragged before anything was nested. That placement must come back after the
// original was shown, outlast a refused Cancel, and be respected when OK nests the remaining box
// by itself.
TEST(NestingForm, KeepsWhatWasPlacedBeforeAnyRun) {
  ToolRun run;
  DrawBoxes(run, {{40, 20}, {30, 30}});
  run.Tool(0);
  const TNodeSimple wanted = MiddleInPicture(run, 0) + TNodeSimple{400, -500};
  DragInPicture(run, MiddleInPicture(run, 0), wanted);
  run.Press("ButtonShowOriginal");
  run.Press("ButtonNestingResultBest");
  EXPECT_LT(Distance(MiddleInPicture(run, 0), wanted), 2);
  // The answer is prepared before the press that asks. "No" keeps the window open, so OK can still
  // follow.
  run.Answer("No");
  run.Press("ButtonCancel");  // would lose it
  run.Press("OK");
  EXPECT_LT(Distance(Boxes(run)["box2"].Centre(), wanted), 2);
  EXPECT_LT(Boxes(run)["box1"].Top, -100);  // nested, too
}

// A result with a part dragged far to the right on the wide sheet is stored first. Once the user
// has gone back to the original, later runs must not return to it as the best one.
TEST(NestingForm, TakesNothingForTheBestThatTheUserHasTakenBack) {
  ToolRun run;
  DrawBoxes(run, {{40, 40}, {40, 40}, {40, 40}});
  run.Tool(0);
  run.Set("Genetics_Check", "Yes, use timer+count");
  run.Set("Genetics_NestCount", "2");
  run.Press("ButtonApply");
  DragInPicture(run, MiddleInPicture(run, 0), MiddleInPicture(run, 0) + TNodeSimple{300, 0});
  run.Set("Media_Width", "100");
  run.Press("ButtonApply");  // The dragged part holds the wide sheet.
  run.Press("ButtonShowOriginal");
  run.Press("ButtonApply");
  for (int i = 0; i < 2; ++i) {  // leaves a part out, and puts it back
    const TNodeSimple part = MiddleInPicture(run, 0);
    DragInPicture(run, part, part, Qt::RightButton);
    run.Press("Process shape");
    run.Press("ButtonApply");
  }
  EXPECT_NE(run.Get("StatusText").find("Shapes nested: 3 "), std::string::npos);
  run.Press("OK");
  // The three squares lie within 100, the width set last. The dragged result, with one part moved
  // by 300, would be far wider.
  run.Do([] { EXPECT_LT(ActiveDocument().Selection().Box().Width(), 100); });
}

// The setting changes after the run, so the picture is older than the settings when OK is pressed.
// The gap tells what was written: 5 is the distance of the finished run, 30 that of a new one. The
// last two cases leave the distance alone and expect 5.
TEST(NestingForm, AsksBeforeItWritesWhatIsOlderThanTheSettings) {
  const struct {
    const char* setting;
    const char* value;
    const char* answer;
    double gap;
  } cases[] = {{"Distance", "30", "No", 5},
               {"Distance", "30", "Yes", 30},
               {"Distance", "30", "", 5},  // Steps without a person mean the result.
               {"Genetics_Check", "Yes (slower)", "Yes", 5},
               {"Media_OutLine", "1", "Yes", 5}};
  for (const auto& [setting, value, answer, gap] : cases) {
    ToolRun run;
    DrawBoxes(run, {{40, 40}, {40, 40}});
    run.Tool(0);
    run.Press("ButtonApply");
    // This control is on the page "Layout", which has to be opened before it can be set.
    if (std::string_view(setting) == "Media_OutLine") run.Set("PageControl1", "Layout");
    run.Set(setting, value);
    if (*answer) run.Answer(answer);
    run.Press("OK");
    const auto after = Boxes(run);
    EXPECT_NEAR(GapBetween(after.at("box1"), after.at("box2"), {}), gap, 2);
  }
}

TEST(NestingForm, FillsTheShapeSelectedLast) {
  for (const double distance : {5, 0}) {
    ToolRun run;
    OpenLetters(run);
    // The circle is added to the selection after the letters, which makes it the container. It has
    // to be there before the tool starts.
    run.Do([] {
      const IVGShape round = ActiveDocument().ActiveLayer().CreateEllipse(2000, 2000, 500);
      round.ConvertToCurves();
      round.AddToSelection();
    });
    run.Tool(0);
    run.Set("Distance", std::to_string(distance));
    run.Set("PageControl1", "Layout");
    run.Set("Use_Last_As_Container", "1");
    run.Press("ButtonApply");
    run.Press("OK");
    run.Do([&] {
      std::vector<DrawnOutline> outlines = OutlinesOfDrawing();
      // The outlines also begin with the shape selected last, so the first is the circle. It is
      // copied because the erase below shifts the others into its place.
      const DrawnOutline round = outlines.front();
      outlines.erase(outlines.begin());
      EXPECT_GT(LeastGap(outlines), distance - 0.01);
      int inside = 0;
      for (const DrawnOutline& outline : outlines) {
        // The first point decides on which side a letter lies. The rest must lie on the same side
        // or within 0.01 of the circle, so a letter that crosses the edge fails, while one that
        // touches it at distance 0 passes.
        const bool isInside = round.curve.IsPointInsideCurve(outline.points[0]);
        inside += isInside;
        for (const TNodeSimple& point : outline.points)
          ASSERT_TRUE(round.curve.IsPointInsideCurve(point) == isInside ||
                      round.curve.DistanceToPoint(point) < 0.01);
      }
      EXPECT_GT(inside, 20);
    });
  }
}

TEST(NestingForm, HasAContainerAsLongAsItsBoxIsTicked) {
  ToolRun run;
  DrawBoxes(run, {{20, 30}, {300, 200}});
  // The order of names matters: box2 is selected last and so becomes the container.
  run.Select("box1,box2");
  run.Tool(0);
  run.Press("ButtonApply");
  run.Set("PageControl1", "Layout");
  run.Set("Use_Last_As_Container", "1");
  run.Press("ButtonApply");
  run.Press("ButtonNestingResultPrev");  // has none
  // Going back to a result made without a container has to clear the tick, so that the window
  // shows the settings of that result.
  EXPECT_EQ(run.Get("Use_Last_As_Container"), "0");
  run.Set("Use_Last_As_Container", "1");
  run.Press("ButtonApply");
  run.Press("ButtonShowOriginal");
  run.Press("OK");
  EXPECT_TRUE(PointInRect(Boxes(run)["box1"].Centre(), Boxes(run)["box2"]));
}

TEST(NestingForm, TreatsAShapeAsItsMenuSays) {
  ToolRun run;
  DrawBoxes(run, {{300, 200}, {20, 30}, {20, 30}, {20, 30}});
  const auto before = Boxes(run);
  run.Tool(0);
  const auto choose = [&](const char* box, const char* item) {
    // Nothing is nested yet, so the picture still shows the shapes at their places in the drawing,
    // and those centres can be clicked directly.
    const TNodeSimple middle = before.at(box).Centre();
    DragInPicture(run, middle, middle, Qt::RightButton);
    run.Press(item);
  };
  choose("box2", "Process shape");
  choose("box1", "Use shape as container");
  run.Press("ButtonApply");
  EXPECT_EQ(run.Get("NotPlaced"), "");
  run.Press("OK");
  const auto after = Boxes(run);
  EXPECT_EQ(after.at("box2"), before.at("box2"));
  for (const char* box : {"box3", "box4"})
    EXPECT_TRUE(PointInRect(after.at(box).Centre(), after.at("box1")));
}

TEST(NestingForm, NestsAColorLastBeforeAnythingWasNested) {
  ToolRun run;
  DrawBoxes(run, {{40, 20}, {40, 20}});
  run.Do([] {
    const IVGShapeRange boxes = ActiveDocument().Selection();
    // The two boxes get different reds, 100 and 200, so they count as two colors and need two
    // sheets.
    for (int i = 1; i <= 2; ++i) boxes.Shape(i).Fill().SetColor(IVGColor::Rgb(100 * i, 0, 0));
  });
  const TNodeSimple first = Boxes(run)["box2"].Centre();  // selected last, so nested first
  run.Tool(0);
  run.Set("Media_ByColor", "On different sheets");
  DragInPicture(run, first, first, Qt::RightButton);
  run.Press("Nest this color last");
  run.Press("OK");
  // On one sheet the boxes would lie close together. A gap of more than 900 with box2 on the right
  // shows that its color went to the later sheet.
  EXPECT_GT(Boxes(run)["box2"].Left, Boxes(run)["box1"].Right + 900);
}

TEST(NestingForm, NamesWhatDoesNotFit) {
  ToolRun run;
  DrawBoxes(run, {{40, 20}, {400, 20}, {30, 30}});
  const auto before = Boxes(run);
  run.Tool(0);
  run.Set("Media_Width", "100");
  run.Set("Media_Height", "100");
  run.Key("Return");
  EXPECT_EQ(run.Get("NotPlaced"), "Shapes does not fit sheet size: 1 !     box2");
  run.Press("OK");
  EXPECT_EQ(Boxes(run)["box2"], before.at("box2"));
  EXPECT_NE(Boxes(run)["box1"], before.at("box1"));
  // The window already named the misfit before OK, so no message is due. The second round presses
  // OK at once and must warn. It sets no sheet size, so it also relies on the window keeping the
  // 100 by 100 of the first round.
  EXPECT_TRUE(run.Messages().empty());
  run.Tool(0);
  run.Press("OK");  // the user has not seen it
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>{"warning: Shapes does not fit sheet size: 1 !     box2"});
}

TEST(NestingForm, RunsAPresetByItsNumber) {
  // With a preset number the tool runs without showing its window. Number 7 is past the two
  // presets in the file and gets the last one, so a width of 60 is expected, as for number 2.
  for (const auto& [number, width] : {std::pair{1, 200}, {2, 60}, {7, 60}}) {
    ToolRun run;
    WriteFileSafely(ProductPath("C:\\Zelk\\Zelk\\ini\\TNesting2014Fm\\preset.ini"),
                    "[Wide]\nMedia_Width=200\nMedia_OutLine=1\n"
                    "[Narrow]\nMedia_Width=60\nMedia_OutLine=1\n");
    DrawBoxes(run, {{40, 20}, {40, 20}, {40, 20}});
    run.Tool(0, number);
    EXPECT_EQ(run.Window(), "");
    // The presets draw the sheet's outline, and its width tells which of them ran.
    EXPECT_EQ(Boxes(run)[""].Width(), width);
  }
}

TEST(NestingForm, ArrangesTheResultAsTheUserWants) {
  ToolRun run;
  DrawBoxes(run, {{40, 20}, {40, 20}, {90, 90}, {400, 20}});
  run.Select("box3");
  run.Do([] { ActiveDocument().Selection().Group(); });  // alone in it
  run.Select("all");
  const TRectDbl tooLong = Boxes(run)["box4"];
  run.Tool(0);
  run.Set("Media_Width", "100");
  run.Set("Media_Height", "100");
  run.Set("PageControl1", "Layout");
  run.Set("Group_Each_Block", "1");
  run.Set("Media_OutLine", "1");
  run.Set("Horizontal_Origin", "90 deg");
  run.Set("Orientation_CB", "Put selection on page");
  run.Press("OK");
  run.Do([&] {
    const IVGShapeRange selection = ActiveDocument().Selection();
    // The 90 by 90 part takes one sheet alone, the two 40 by 20 boxes share the other as a group,
    // and box4 is too long for either: 1 + 1 + 2 frames + 1 = 5. A failed ASSERT leaves just this
    // lambda, and the check after it still runs.
    ASSERT_EQ(selection.Count(), 5);  // a box, a group, two frames and what is left
    IVGShapeRange sheets;
    for (const IVGShape& shape : selection)
      if (shape.Box().Width() == 100) sheets.Add(shape);
    ASSERT_EQ(sheets.Count(), 2);
    const TNodeSimple page = ActiveDocument().ActivePage().Box().Centre();
    EXPECT_LT(Distance(sheets.Box().Centre(), page), 0.001);
  });
  EXPECT_EQ(Boxes(run)["box4"], tooLong);
}

TEST(NestingForm, PutsPartsOnThePageWhateverElseIsSelected) {
  ToolRun run;
  DrawBoxes(run, {{40, 20}, {30, 30}, {1, 1}});
  TRectDbl page;
  run.Do([&] {
    page = ActiveDocument().ActivePage().Box();
    // One selected box is blown up to cover the page exactly. It must not push the nested parts
    // off the page when the selection is put there.
    const IVGShape panel = ActiveDocument().ActiveLayer().Shapes().Shape(1);
    panel.SetSize(page.Width(), page.Height());
    panel.SetPosition(page.Centre().X, page.Centre().Y);
  });
  run.Tool(0);
  run.Set("Use_Paper_Size", "1");
  run.Set("PageControl1", "Layout");
  run.Set("Orientation_CB", "Put selection on page");
  run.Press("OK");
  for (const auto& [name, box] : Boxes(run)) {
    // Growing the page by a box changes nothing as long as the box lies within it, so equality
    // proves that no part sticks out.
    TRectDbl both = page;
    both.Grow(box);
    EXPECT_EQ(both, page) << name;
  }
}

TEST(NestingForm, StopsAtOnce) {
  ToolRun run;
  OpenLetters(run);
  run.Tool(0);
  run.Set("Genetics_Check", "Yes, using search timer");
  run.Set("Genetics_Time", "3600");
  run.Do([] {
    auto& stop = Find<QPushButton>("ButtonStop");
    // The click on ButtonApply below returns when the nesting has ended, so the timer has to be
    // set first. It fires while the search runs. The first click ends the search and changes the
    // caption, the second stops the work.
    QTimer::singleShot(100, &stop, [&stop] {
      for (const char* caption : {"Skip searching.", "Stop."}) {
        EXPECT_EQ(stop.text().remove('&'), caption);
        stop.click();
      }
    });
    Find<QPushButton>("ButtonApply").click();
  });
  run.Press("ButtonCancel");
  EXPECT_TRUE(run.Steps().empty());
}

// Without a selection the tool must report the error and open no window.
TEST(NestingForm, NeedsASelection) {
  ToolRun run;
  run.Tool(0);
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Select shapes."});
  EXPECT_EQ(run.Window(), "");
}

}  // namespace

}  // namespace nesting
