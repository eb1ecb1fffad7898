// What only a few tools ask of the drawing: pages, pictures, containers, live contours, texts.
#include <gtest/gtest.h>

#include <QImage>
#include <functional>
#include <numbers>

#include "ScratchFolder.h"
#include "bridge/Selection.h"
#include "curves/ModelData.h"
#include "drawing/DrawingText.h"
#include "drawing/Pictures.h"
#include "drawing/binding/Desk.h"
#include "drawing/binding/HostTest.h"
#include "drawing/files/Files.h"

namespace {

const IVGColor kRed = IVGColor::Rgb(255, 0, 0), kBlue = IVGColor::Rgb(0, 0, 255);
constexpr QRgb kRedPixel = 0xFFFF0000, kBluePixel = 0xFF0000FF, kWhitePixel = 0xFFFFFFFF;
constexpr double kTenMillimetres = 10 * 72 / 25.4;  // in points

class RareShapesTest : public testing::Test {
 protected:
  RareShapesTest() {
    HostTest::NewDocument();
    HostTest::FixedFont(true);
    layer = document.ActiveLayer();
  }
  ~RareShapesTest() override {
    HostTest::FixedFont(false);
    HostTest::CloseDocument();
  }

  IVGShape Square(double left, double bottom, double side, const IVGColor& color = kRed) {
    const IVGShape square = layer.CreateRectangle(left, bottom, left + side, bottom + side);
    square.Fill().SetColor(color);
    square.Outline().Remove();
    return square;
  }
  IVGShape WithContour(const IVGShape& group, int steps = 1) {
    return *group.AddContour(VGSide::Outside, 5, VGCorner::Square, steps, kRed, kBlue);
  }
  // Two pixels, red and blue.
  std::filesystem::path PictureFile(const std::string& name, int dotsPerMetre) {
    QImage image(2, 1, QImage::Format_RGB32);
    image.setPixel(0, 0, kRedPixel);
    image.setPixel(1, 0, kBluePixel);
    image.setDotsPerMeterX(dotsPerMetre);
    image.setDotsPerMeterY(dotsPerMetre);
    const std::filesystem::path file = ProductPath("C:\\Zelk\\" + name);
    EXPECT_TRUE(image.save(file.c_str()));
    return file;
  }
  QImage Painted() {
    const std::string png = WritePng(OpenDrawing(), document.ActivePage().Id(), 1);
    return QImage::fromData(QByteArray::fromStdString(png));
  }
  // The colour of the square millimetre whose lower left corner this is.
  QRgb PaintedAt(int x, int y) { return Painted().pixel(x, 296 - y); }

  ScratchFolder folder;
  IVGDocument document;
  IVGLayer layer;
};

void ExpectPlace(const TRectDbl& box, const TRectDbl& wanted, double tolerance = 1e-6) {
  EXPECT_NEAR(box.Left, wanted.Left, tolerance);
  EXPECT_NEAR(box.Top, wanted.Top, tolerance);
  EXPECT_NEAR(box.Right, wanted.Right, tolerance);
  EXPECT_NEAR(box.Bottom, wanted.Bottom, tolerance);
}

TEST_F(RareShapesTest, ALiveContourGoesRoundAFillThatCoversAGap) {
  const IVGCurve open =
      IVGCurve::Create(DataOf(PathThrough(TNodeSimpleArr{{10, 10}, {10, 50}, {90, 50}, {90, 10}})));
  const IVGShape face = layer.CreateCurve(open), group = IVGShapeRange({face}).Group();
  const auto contourOf = [&] {
    return group.AddContour(VGSide::Outside, 5, VGCorner::Square, 1, kRed, kBlue);
  };
  EXPECT_FALSE(contourOf());
  face.Fill().SetColor(kRed);
  EXPECT_FALSE(group.Contour(VGSide::Outside, 5, VGCorner::Square));  // It follows the lines only.
  const auto contour = contourOf();
  ASSERT_TRUE(contour);
  ExpectPlace(contour->Box(), {5, 55, 95, 5});
  EXPECT_EQ(face.Curve().Data()->paths[0].closed, false);
}

TEST_F(RareShapesTest, ALiveContourKeepsClearOfBroadOutlines) {
  const auto line = [&](double width, TNodeSimple start, TNodeSimple end) {
    const IVGShape shape = layer.CreateLine(start.X, start.Y, end.X, end.Y);
    shape.Outline().SetWidth(width);
    return shape;
  };
  const auto contourOf = [&](const IVGShapeRange& shapes, double offset = 5) {
    return shapes.Group().AddContour(VGSide::Outside, offset, VGCorner::Round, 1, kRed, kBlue);
  };
  const auto square = [&](double width) {
    const IVGShape shape = Square(10, 10, 20);
    shape.Outline().SetWidth(width);
    return IVGShapeRange({shape});
  };
  ExpectPlace(contourOf(square(1))->Box(), {5, 35, 35, 5});
  ExpectPlace(contourOf(square(4))->Box(), {3, 37, 37, 3});
  ExpectPlace(contourOf(square(4), 0.001)->Box(), {9.999, 30.001, 30.001, 9.999});

  EXPECT_FALSE(contourOf(IVGShapeRange({line(1, {10, 10}, {90, 10})})));
  const IVGShape arrow = line(2, {10, 50}, {90, 50});
  arrow.Outline().SetArrows(0, 3);
  ExpectPlace(contourOf(IVGShapeRange({arrow}))->Box(), {5, 60, 95, 40}, 1e-3);
  const IVGShapeRange frame({line(2, {10, 10}, {90, 10}), line(2, {90, 10}, {90, 50}),
                             line(2, {90, 50}, {10, 50}), line(2, {10, 50}, {10, 10})});
  EXPECT_EQ(contourOf(frame)->Curve().View().paths.size(), 1u);
  // Lines of a file that doesn't say otherwise have a fill, which can't be seen.
  for (const IVGShape& side : frame) side.Fill().SetColor(kBlue);
  EXPECT_EQ(contourOf(frame)->Curve().View().paths.size(), 1u);
}

TEST_F(RareShapesTest, EachIsOneStepAndIsSavedAndOpenedAgain) {
  const IVGShape square = Square(10, 10, 20), other = Square(50, 10, 40, kBlue);
  const IVGShape line = layer.CreateLine(1.1, 2.2, 30.3, 40.4);
  const IVGShape text = layer.CreateText(5, 5, "Name"), group = IVGShapeRange({line}).Group();
  const IVGShape paragraph = layer.CreateParagraphText({1, 50, 31, 20}, "a b", kTenMillimetres);
  const IVGShape sticker = IVGShapeRange({Square(100, 10, 20), Square(110, 20, 30)}).Group();
  const IVGPage page = document.InsertPage(document.ActivePage(), 100, 400);
  desk::Save(ProductPath("C:\\Zelk\\template.svg"));
  const std::vector<std::function<void()>> changes = {
      [&] { layer.CreatePie(10.1, 20.2, 30.3, 15, 290); },
      [&] { layer.Shapes().Shape(1).Rotate(20); },
      [&] { layer.CreateSpiral(10, 20, 30, 3); },
      [&] {
        layer.CreateDimension({0, 0}, {30, 40}, {0, 30}, VGUnit::Inch);
      },
      [&] { layer.Import(PictureFile("code.png", 1000)); },
      [&] { layer.Import(ProductPath("C:\\Zelk\\template.svg")); },
      [&] { line.Outline().SetArrows(3, 4); },
      [&] { square.SetTransparency(100); },
      [&] { group.SetTransparency(10); },
      [&] { square.SetHyperlink("https://example.org/?a=1&b=\"2\""); },
      [&] { group.SetHyperlink("mailto:a@example.org"); },
      [&] { text.ReplaceText(1, 3, "\xC3\xA9\r"); },
      [&] { paragraph.SetText("one two  three\r\rfourteen"); },
      [&] { paragraph.SetSize(50, 60); },
      [&] { WithContour(sticker); },
      [&] { WithContour(sticker, 3); },
      [&] { sticker.PutInside(other); },
      [&] { other.PutInside(square); },
      [&] { square.Duplicate(5, 5); },
      [&] { square.Extrude(true, 50, 50, 30); },
      [&] { sticker.SeparateEffect(); },
      [&] { text.ConvertToBitmap(100); },
      [&] { HostTest::AddGuideline(true, 12.3); },
      [&] { HostTest::AddGuideline(false, -4.5); },
      [&] { page.SetName("Back"); },
      [&] { layer.MoveTo(page.Layers()(1)); },
      [&] { document.Pages()(1).Delete(); },
  };
  for (const auto& change : changes) {
    SCOPED_TRACE(&change - changes.data());
    const std::string before = DrawingText();
    change();
    const std::string after = DrawingText();
    EXPECT_NE(after, before);
    document.Undo();
    EXPECT_EQ(DrawingText(), before);
    HostTest::Redo();
    EXPECT_EQ(DrawingText(), after);
    const ReadDrawing read = ReadSvg(WriteSvg(OpenDrawing()));
    EXPECT_EQ(read.leftOut, "");
    ASSERT_EQ(Difference(*read.drawing, OpenDrawing()), "");
  }
}

TEST_F(RareShapesTest, PagesComeAndGoAndAlwaysHaveALayer) {
  const IVGPage first = document.ActivePage(), last = document.InsertPage(first, 100, 50);
  const IVGPage middle = document.InsertPage(first, 297, 210);
  EXPECT_EQ(middle.Index(), 2);
  EXPECT_EQ(middle.Box(), (TRectDbl{0, 210, 297, 0}));
  EXPECT_EQ(document.ActivePage(), first);

  const IVGLayer moved = last.Layers()(1);
  const IVGShape line = moved.CreateLine(1, 2, 3, 4);
  moved.MoveTo(layer);
  EXPECT_EQ(first.Layers()(1), moved);
  EXPECT_EQ(document.ActiveLayer(), layer);
  last.Activate();
  EXPECT_EQ(document.ActiveLayer().Shapes().Count(), 0);
  last.Delete();
  middle.Delete();
  EXPECT_EQ(document.ActivePage(), first);
  EXPECT_EQ(line.Box(), (TRectDbl{1, 4, 3, 2}));
  EXPECT_THROW(first.Delete(), HostError);
}

TEST_F(RareShapesTest, ReadsGuidelinesAsInkscapeWritesThem) {
  const ReadDrawing read = ReadSvg(
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="200mm" height="100mm" viewBox="0 0 400 200"
           xmlns:sodipodi="http://sodipodi.sourceforge.net/DTD/sodipodi-0.dtd"><sodipodi:namedview>
         <sodipodi:guide position="30,77" orientation="1,0"/>
         <sodipodi:guide position="77,50" orientation="0,-1"/>
         <sodipodi:guide position="8" orientation="horizontal"/>
         <sodipodi:guide position="1,1" orientation="0.7,0.7"/></sodipodi:namedview></svg>)");
  EXPECT_EQ(read.drawing->State(read.drawing->Root()).guidelines,
            (std::vector<VGGuideline>{{true, 15}, {false, 25}, {false, 4}}));
  EXPECT_NE(read.leftOut.find("slanted guidelines"), std::string::npos);
}

TEST_F(RareShapesTest, PieSpiralAndDimensionHaveTheirMeasures) {
  const IVGShape pie = layer.CreatePie(0, 0, 1000, 0, 270);
  EXPECT_EQ(pie.Type(), VGShapeType::Ellipse);
  EXPECT_NEAR(pie.DisplayCurve().Length(), 2000 + 1500 * std::numbers::pi, 0.02);
  EXPECT_EQ(pie.LocatePoint(500, -500), VGPlace::Outside);

  const IVGShape spiral = layer.CreateSpiral(0, 0, 40, 4);
  for (double turns = 0; turns <= 4; turns += 0.1) {
    const TNodeSimple point = RotatePoint({}, {10 * turns, 0}, 2 * std::numbers::pi * turns);
    EXPECT_EQ(spiral.LocatePoint(point.X, point.Y, 0.02), VGPlace::OnEdge) << turns;
  }

  const IVGShape text =
      layer.CreateDimension({0, 0}, {0, 1234.5}, {90, 600}, VGUnit::Metre).Members().Shape(1);
  EXPECT_EQ(text.Text(), "1.2345 m");
  EXPECT_NEAR(Distance(text.Box().Centre(), {90, 600}), 0, 1e-9);
  EXPECT_GT(text.Box().Height(), text.Box().Width());
}

TEST_F(RareShapesTest, AnImportedPictureHasItsOwnResolutionAndIsPaintedSharp) {
  for (const char* name : {"a.png", "a.jpg", "a.bmp"}) {
    const IVGShape picture = layer.Import(PictureFile(name, 5000));
    ExpectPlace(picture.Box(), {104.8, 148.6, 105.2, 148.4});
    const auto source = std::get<PictureSource>(*OpenDrawing().State(picture.Id()).source);
    EXPECT_NE(MediaTypeOf(source.bytes), "image/bmp") << "Thousands of codes come as such.";
  }
  layer.Shapes().Shape(1).SetSize(100, 50);
  EXPECT_EQ(PaintedAt(103, 148), kRedPixel);
  EXPECT_EQ(PaintedAt(106, 148), kBluePixel);

  std::string bmp = ScratchFolder::Read("C:\\Zelk\\a.bmp");
  ScratchFolder::Write("C:\\Zelk\\a.bmp", bmp.replace(38, 8, 8, '\0'));
  EXPECT_NEAR(layer.Import(ProductPath("C:\\Zelk\\a.bmp")).Box().Height(), 25.4 / 96, 1e-9);

  const std::string before = DrawingText();
  ScratchFolder::Write("C:\\Zelk\\a.png", ScratchFolder::Read("C:\\Zelk\\a.png").substr(0, 70));
  EXPECT_THROW(layer.Import(ProductPath("C:\\Zelk\\a.png")), HostError);
  EXPECT_THROW(layer.Import(ProductPath("C:\\Zelk\\missing.png")), HostError);
  EXPECT_EQ(DrawingText(), before);
}

TEST_F(RareShapesTest, ThinLinesStayInSightInASmallPicture) {
  constexpr int kLines = 30;
  constexpr QRgb kBlackPixel = 0xFF000000, kClearPixel = 0;
  for (const auto& [ground, line] : {std::pair(kWhitePixel, kBlackPixel),
                                     {kBlackPixel, kWhitePixel},
                                     {kClearPixel, kBlackPixel}}) {
    QImage drawing(1000, 1000, QImage::Format_ARGB32);
    drawing.fill(ground);
    for (int i = 0; i < kLines; ++i) {
      for (int x = 0; x < 1000; ++x) drawing.setPixel(x, 13 + 33 * i, line);
    }
    const std::filesystem::path file = ProductPath("C:\\Zelk\\drawing.png");
    ASSERT_TRUE(drawing.save(file.c_str()));
    const IVGShape picture = layer.Import(file);
    const int painted = ground == kBlackPixel ? 0 : 255;
    for (const double side : {200, 170, 130, 90}) {
      picture.SetSize(side, side);
      const QImage page = Painted();
      int seen = 0;
      bool onLine = false;
      for (int y = 149 - static_cast<int>(side / 2); y < 148 + side / 2; ++y) {
        const bool before = onLine;
        onLine = std::abs(qGreen(page.pixel(105, y)) - painted) > 20;
        seen += onLine && !before;
      }
      EXPECT_EQ(seen, kLines) << side;
    }
    picture.Delete();
  }
}

TEST_F(RareShapesTest, PicturesOfShapesCoverExactlyTheirBox) {
  const IVGShapeRange shapes({Square(10, 10, 10), Square(30, 20, 10, kBlue)});
  Square(20, 10, 10);
  shapes.Select();
  const std::filesystem::path file = ProductPath("C:\\Zelk\\temp.bmp");
  document.ExportSelection(file, VGFilter::Bmp, 3, 2);
  EXPECT_EQ(ScratchFolder::Read("C:\\Zelk\\temp.bmp")[28], 24);  // bits a pixel
  const QImage image(file.c_str());
  EXPECT_EQ(image.pixel(0, 1), kRedPixel);
  EXPECT_EQ(image.pixel(1, 1), kWhitePixel);
  EXPECT_EQ(image.pixel(2, 0), kBluePixel);

  const IVGShape picture = shapes.Group().ConvertToBitmap(25.4);
  EXPECT_EQ(picture.Box(), (TRectDbl{10, 30, 40, 10}));
  EXPECT_TRUE(picture.Selected());
  EXPECT_EQ(layer.Shapes().Count(), 2);
  EXPECT_EQ(PaintedAt(39, 29), kBluePixel);
}

TEST_F(RareShapesTest, PaintsTransparencyAndArrowheads) {
  Square(0, 0, 10).SetTransparency(50);
  EXPECT_NEAR(qGreen(PaintedAt(5, 5)), 128, 2);
  IVGOutline outline = layer.CreateLine(20, 50, 120, 50).Outline();
  outline.SetWidth(2);
  outline.SetColor(kBlue);
  outline.SetArrows(0, 3);
  EXPECT_EQ(PaintedAt(102, 52), kBluePixel);
  EXPECT_EQ(PaintedAt(37, 52), kWhitePixel);
}

TEST_F(RareShapesTest, ContentsAreClippedAndFollowTheirContainer) {
  const IVGShape container = Square(10, 10, 20), inside = layer.CreateRectangle(0, 0, 100, 4);
  inside.Fill().SetColor(kBlue);
  inside.PutInside(container);
  EXPECT_EQ(inside.Container(), container);
  EXPECT_FALSE(inside.ParentGroup());
  const IVGShape group = IVGShapeRange({container}).Group();
  group.Move(50, 0);
  group.Fill().SetColor(kRed);
  EXPECT_EQ(group.Box(), (TRectDbl{60, 30, 80, 10}));
  EXPECT_EQ(layer.Shapes().AllShapes().Count(), 2);
  EXPECT_EQ(PaintedAt(78, 20), kBluePixel);
  EXPECT_EQ(PaintedAt(81, 20), kWhitePixel);
  EXPECT_THROW(container.PutInside(inside), HostError);
  group.Delete();
  EXPECT_THROW(inside.Box(), HostError);
}

TEST_F(RareShapesTest, ALiveContourBelongsToItsGroupUntilItIsSeparated) {
  const IVGShape member = Square(20, 20, 20), group = IVGShapeRange({member}).Group();
  EXPECT_THROW(WithContour(member), HostError);
  const IVGShape contour = WithContour(group);
  group.Move(50, 0);
  EXPECT_EQ(group.Box(), (TRectDbl{65, 45, 95, 15}));
  EXPECT_EQ(contour.Box(), group.Box());
  EXPECT_EQ(layer.Shapes().AllShapes().Ids(), (std::vector{group.Id(), member.Id(), contour.Id()}));
  EXPECT_EQ(PaintedAt(67, 30), kBluePixel);
  EXPECT_EQ(PaintedAt(72, 30), kRedPixel);

  EXPECT_EQ(group.Ungroup().Ids(), (std::vector{member.Id(), contour.Id()}));
  document.Undo();

  group.AddToSelection();
  TZelkShapes read;
  ASSERT_TRUE(ReadSelection(read));
  ASSERT_EQ(read.Shape.size(), 1u);
  EXPECT_EQ(read.Shape[0].Curve.PathCount(), 2);
  EXPECT_EQ(read.Shape[0].Color.Fill, kRed.Packed());  // The contour's blue counts for itself only.
  EXPECT_EQ(group.Fill().Color(), kRed);
  EXPECT_TRUE(group.HasEffect());

  const IVGShape outer = WithContour(group);
  EXPECT_EQ(group.Effect(), outer);
  EXPECT_EQ(outer.Box(), (TRectDbl{60, 50, 100, 10}));
  group.SeparateEffect();
  EXPECT_FALSE(group.HasEffect());
  EXPECT_EQ(group.Members().Ids(), (std::vector{member.Id(), contour.Id()}));
  EXPECT_EQ(layer.Shapes().Ids(), (std::vector{group.Id(), outer.Id()}));
}

TEST_F(RareShapesTest, TextIsChangedByCharacters) {
  const IVGShape text = layer.CreateText(0, 0, "Gr\xC3\xBC\xC3\x9F NAME!", {}, kTenMillimetres);
  EXPECT_FALSE(text.TextSelection());
  HostTest::SelectText(text, 5, 9);
  EXPECT_EQ(text.TextSelection(), (VGTextRange{5, 9}));
  EXPECT_FALSE(text.Duplicate().TextSelection());
  text.ReplaceText(5, 9, "Al");
  EXPECT_EQ(text.Text(), "Gr\xC3\xBC\xC3\x9F Al!");
  ExpectPlace(text.Box(), {0, 7, 48, 0});
  EXPECT_FALSE(text.TextSelection());
  text.ReplaceText(2, 99, "");
  EXPECT_EQ(text.Text(), "Gr");
  EXPECT_THROW(Square(0, 0, 1).SetText("a"), HostError);
}

TEST_F(RareShapesTest, AParagraphWrapsInItsFrame) {
  // Five letters fit into a line, and two lines into the frame.
  const IVGShape text = layer.CreateParagraphText({0, 24, 30, 0}, "ab cd efghijk", kTenMillimetres);
  ExpectPlace(text.Box(), {0, 24, 30, 0});
  EXPECT_EQ(ShownLines(*ParagraphOf(OpenDrawing().State(text.Id()))),
            (std::vector<std::string>{"ab cd", "efghi", "jk"}));
  EXPECT_TRUE(text.TextOverflows());
  text.SetSize(30, 36);
  ExpectPlace(text.Box(), {0, 30, 30, -6});
  EXPECT_FALSE(text.TextOverflows());
  ExpectPlace(BoxOf(text.DisplayCurve().View()), {0, 27, 30, -4});
}

}  // namespace
