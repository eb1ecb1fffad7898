#include "cleanup/slice/ManualSlice.h"

#include <QApplication>
#include <QMouseEvent>

#include "cleanup/CleanupTest.h"
#include "ui/Preview.h"

namespace cleanup {

namespace {

using ManualSlice = CleanupTest;

SlicePieces Prepared(const CurveData& curve) {
  TZelkShapes shapes;
  shapes.Shape.emplace_back().Curve = ModelOf(curve);
  return SeparateOuterAndHoles(shapes);
}

TEST_F(ManualSlice, CutsAlongALineOrABand) {
  const std::string square = BoxText(0, 0, 10, 10), ring = square + BoxText(3, 3, 7, 7);
  const std::string cup = "M 0 0 L 10 0 L 10 10 L 7 10 L 7 3 L 3 3 L 3 10 L 0 10 Z";
  const SliceLine across{{4, -1}, {4, 11}}, slot{{5, -1}, {5, 5}};
  const struct {
    const char* what;
    std::string shape;
    SliceLine line;
    double overlap;
    std::vector<double> areas;  // None: the cut is refused.
  } cases[] = {{"the right part first", square, across, 0, {60, 40}},
               {"through a hole", ring, across, 0, {48, 36}},
               {"beside a hole", ring, {{2, -1}, {2, 11}}, 0, {64, 20}},
               {"an island", ring + BoxText(3.5, 4, 6, 6), across, 0, {4, 48, 1, 36}},
               {"a hair-thin tip", "M 0 0 L 5 0 L 0 0.02 Z", across, 0, {0.002, 0.048}},
               {"ending inside", square, slot, 0, {}},
               {"missing", square, {{20, 0}, {20, 9}}, 0, {}},
               {"through nodes", square, {{-1, -1}, {11, 11}}, 0, {}},
               {"from material to material", cup, {{1, 8}, {9, 8}}, 0, {}},
               {"a gap", square, across, -1, {30, 50}},
               {"an overlap", square, across, 1, {50, 70}},
               {"an overlap through a hole", ring, across, 0.5, {39, 51}},
               {"a hole in the band", square + BoxText(3.5, 4, 4.5, 5), across, 1, {49, 69}},
               {"a slot", square, slot, -1, {90}},
               {"a slot filled again", square, slot, 1, {100}},
               {"all in the band", square, across, -20, {100}}};
  for (const auto& [what, shape, line, overlap, wanted] : cases) {
    const SlicePieces before = Prepared(CurveOf(shape));
    SlicePieces pieces = before;
    if (overlap != 0)
      CutShapesByBand(pieces, line, overlap);
    else
      EXPECT_EQ(CutShapesAlongLine(pieces, line), !wanted.empty()) << what;
    std::vector<double> areas;
    for (const CurveData& piece : pieces) areas.push_back(std::round(AreaOf(piece) * 1e4) / 1e4);
    EXPECT_TRUE(wanted.empty() ? pieces == before : areas == wanted)
        << what << testing::PrintToString(areas);
  }
}

TEST_F(ManualSlice, CutsAllOfAPileOrNothing) {
  SlicePieces pieces;
  for (const std::string& box :
       {BoxText(0, 0, 10, 10), BoxText(2, 0, 8, 6), BoxText(0, 20, 10, 30)})
    pieces.push_back(Prepared(CurveOf(box)).front());
  const SlicePieces before = pieces;
  EXPECT_FALSE(CutShapesAlongLine(pieces, {{4, -1}, {4, 25}}));
  EXPECT_EQ(pieces, before);
  EXPECT_TRUE(CutShapesAlongLine(pieces, {{4, -1}, {4, 31}}));
  EXPECT_TRUE(CutShapesAlongLine(pieces, {{-1, 5}, {11, 5}}));  // across the earlier cut
  std::vector<double> areas;
  for (const CurveData& piece : pieces) areas.push_back(std::round(AreaOf(piece)));
  std::ranges::sort(areas);
  EXPECT_EQ(areas, (std::vector<double>{2, 4, 10, 20, 20, 20, 30, 30, 40, 60}));
}

TEST_F(ManualSlice, PiecesOfLettersCoverTheOriginal) {
  const CurveData letters = Letters();
  for (double y = -20.3; y < 70; y += 4.7) {
    SlicePieces pieces = Prepared(letters);
    const std::size_t before = pieces.size();
    ASSERT_TRUE(CutShapesAlongLine(pieces, {{-10, y}, {600, 80 - y}})) << y;
    EXPECT_GT(pieces.size(), before);
    double area = 0;
    for (const CurveData& piece : pieces) area += AreaOf(piece);
    EXPECT_NEAR(area, AreaOf(letters), 1e-6) << y;
  }
}

TEST_F(ManualSlice, TakesBackThreeCutsAndWritesBesideTheSelection) {
  DrawRectangle("a", 20, 0, 120, 100);
  Perform("--tool 36 --press Manual --set SliceLinesHorizontalOrVertical=1");
  run.Mouse("PreviewImage", {50, 50}, {.ctrl = true});
  EXPECT_EQ(run.Get("SliceHint"), "Bad shapes or parameters! Cannot process.");
  EXPECT_THROW(run.Press("UnDo"), StepError);
  for (const double x : {40, 60, 80, 100})
    run.Mouse("PreviewImage", {x, -2}, {.dragTo = TNodeSimple{x + 9, 102}, .ctrl = true});
  Perform("--press UnDo --press UnDo --press UnDo");
  EXPECT_THROW(run.Press("UnDo"), StepError);
  Perform("--answer No --key Escape --press Apply");  // One cut would be lost.
  ASSERT_EQ(Curves().size(), 3u);
  ExpectNear(BoxOf(Curves()[0]), {140, 100, 160, 0}, 0.3);

  Perform("--undo 1 --tool 36 --press Manual --set LeaveOriginal=0");
  run.Mouse("PreviewImage", {40, -2}, {.dragTo = TNodeSimple{40, 102}, .ctrl = true});
  Perform("--press Reset --press Apply");
  ASSERT_EQ(Curves().size(), 1u);
  EXPECT_EQ(Selected(), "");
}

TEST_F(ManualSlice, CtrlMayBeReleasedBeforeTheMouse) {
  DrawRectangle("a", 20, 0, 120, 100);
  Perform("--tool 36 --press Manual");
  run.Do([] {
    auto* preview = static_cast<TZelkPreviewImage*>(
        QApplication::activeModalWidget()->findChild<QWidget*>("PreviewImage"));
    const auto use = [&](QEvent::Type type, TNodeSimple at, Qt::KeyboardModifiers keys) {
      const QPointF place = preview->ToPixel(at);
      QMouseEvent event(type, place, preview->mapToGlobal(place), Qt::LeftButton, Qt::LeftButton,
                        keys);
      QApplication::sendEvent(preview, &event);
    };
    use(QEvent::MouseButtonPress, {70, -2}, Qt::ControlModifier);
    use(QEvent::MouseMove, {70, 102}, Qt::ControlModifier);
    use(QEvent::MouseButtonRelease, {70, 102}, Qt::NoModifier);
  });
  run.Press("Apply");
  EXPECT_EQ(Curves().size(), 3u);
}

TEST_F(ManualSlice, RefusesOpenPathsAndPictures) {
  Draw("M 0 0 L 9 9");
  Perform("--tool 36 --press Manual");
  EXPECT_EQ(run.Messages(), Texts{"error: Bad shapes. All paths must be closed!"});
  run.Do(HostTest::NewDocument);
  DrawRectangle("photo", 0, 0, 50, 40);
  With("photo", [](IVGShape shape) { IVGShapeRange({shape.ConvertToBitmap(72)}).Select(); });
  Perform("--tool 36 --press Manual");
  EXPECT_EQ(run.Messages(), Texts{"error: A picture can't be cut."});
}

}  // namespace

}  // namespace cleanup
