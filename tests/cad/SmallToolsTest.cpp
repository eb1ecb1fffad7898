// Dimensions, shapes from numbers, sandwich groups and the page combiner.
#include <numbers>
#include <set>

#include "base/Numbers.h"
#include "cad/CadTest.h"
#include "cad/ShapeBuilder.h"

namespace cad {

namespace {

using SmallTools = CadTest;

TEST_F(SmallTools, DimensionsStandBesideWhatTheyMeasure) {
  Draw("M 0 0 L 100 0 L 100 50 L 0 50 Z M 20 20 L 50 20 L 50 40 Z");
  Perform("--tool 43:29 --press OK");
  ExpectNear(BoxOfCaption("50 mm").Centre(), {110, 25});
  ExpectNear(BoxOfCaption("100 mm").Centre(), {50, -10});
  Perform("--tool 43:29 --press OK");  // The first dimensions are still selected.
  EXPECT_EQ(Captions().count("100 mm"), 2u);
  Perform("--do Group --tool 43:29 --set DProcess=Group --press OK");
  EXPECT_EQ(Captions().count("100 mm"), 3u);
  Perform("--undo 4 --tool 43:29 --set DPosition=Inside --set DProcess=Path --press OK");
  EXPECT_EQ(Captions().size(), 4u);
  ExpectNear(BoxOfCaption("30 mm").Centre(), {35, 24});
}

TEST_F(SmallTools, ConeHasTheCircumferencesOfBothEnds) {
  for (const Cone cone : {Cone{100, 20, 50}, {98, 100, 300}, {50, 0, 80}}) {
    run.Do([&] { CreateConeDevelopment(cone); });
    const double slant = std::hypot(cone.radius1 - cone.radius2, cone.height);
    const double outline = 2 * std::numbers::pi * (cone.radius1 + cone.radius2) + 2 * slant;
    EXPECT_NEAR(LengthOf(Curves().front()), outline, 0.1);
  }
  for (const Cone cone : {Cone{50, 50, 10}, {50, 20, 0}, {50, 50.001, 0.1}})
    run.Do([&] { CreateConeDevelopment(cone); });
  EXPECT_EQ(Curves().size(), 3u);
}

TEST_F(SmallTools, ListedShapesLieInRowsWithTheirCaptions) {
  Perform("--tool 43:34 --set PageControl1=Rectangles --set ecUnits=cm");
  run.Set("RectMemo", "2,5 1  3 255 Door\nwide\t1\t1\n1\t1\n1.5\t2\t1");
  run.Press("OK");
  const std::vector<CurveData> curves = Curves();
  ASSERT_EQ(curves.size(), 4u);
  ExpectNear(BoxOf(curves[2]), {27.5, 10, 52.5, 0});
  ExpectNear(BoxOf(curves[0]), {27.5, 31, 42.5, 11});
  EXPECT_EQ(Captions().count("Door"), 3u);
  EXPECT_NEAR(BoxOfCaption("Door").Width(), 20, 1e-6);

  Perform("--tool 43:34 --set PageControl1=Circle");
  run.Set("CircleMemo", "5\t2000000000\n5\t2000000000");
  Perform("--answer No --press OK");
  run.Set("CircleMemo", "5\t1");
  run.Press("OK");
  ExpectNear(BoxOf(Curves().front()), {0, 50, 50, 0});
}

TEST_F(SmallTools, ListedNumbersThatCannotBeReadForSureAreRefusedByName) {
  const auto rectangles = ListedKind::kRectangles, circles = ListedKind::kCircles;
  const std::tuple<ListedKind, const char*, char, const char*> cases[] = {
      {rectangles, "W1\tH1\tQty\n1,200\t300\t2", '.', "1,200"},
      {rectangles, "300\t1 300\t2", '.', "1 300"},
      {rectangles, "300\t1\u00A0300,00\t2", ',', "1\u00A0300,00"},
      {rectangles, "300\t1300 mm\t2", '.', "1300 mm"},
      {rectangles, "300\t200\t1,200", '.', "1,200"},
      {rectangles, "۳۰۰\t۱۳۰۰ mm\t۲", '.', "۱۳۰۰ mm"},
      {rectangles, ".5\t1,200\t2", '.', "1,200"},
      {rectangles, "350.5\t1,200\t2", ',', "1,200"},
      {circles, "1.200 2", ',', "1.200"},
      {circles, "1.200 2", '.', ""},
      {rectangles, "12,125\t0,500\t1", '.', ""},
      {rectangles, "1,200 300 2 255 Door 1,200 5", ',', ""},
      {rectangles, "\n1,200\t1 300\n5 mm\tacrylic\t2\n10\t10\t1\t65,025\t1 300", '.', ""}};
  const char own = DecimalSeparator();
  for (const auto& [kind, list, separator, refused] : cases) {
    SetDecimalSeparator(separator);
    std::string message;
    try {
      RequirePlainNumbers(list, kind);
    } catch (const std::runtime_error& error) {
      message = error.what();
    }
    const std::string named = '"' + std::string(refused) + '"';
    EXPECT_EQ(message.find(named) != std::string::npos, *refused != 0) << list << message;
    EXPECT_EQ(message.empty(), *refused == 0) << list << message;
  }
  SetDecimalSeparator(own);

  Perform(
      "--tool 43:34 --set PageControl1=Rectangles --set 'RectMemo=12,125 5 1' --set RectGroup=1");
  Perform("--key Return");
  EXPECT_EQ(run.Messages().size(), 1u);
  run.Press("OK");  // A step means what it wrote.
  ExpectNear(BoxOf(Curves().front()), {0, 5, 12.125, 0});
}

TEST_F(SmallTools, SandwichTakesWhatLiesOnTheMaterialOrTouchesTheBox) {
  Draw("M 115 90 L 130 90 L 130 95 Z", "next");
  Draw("M 60 60 L 70 60 L 70 70 Z", "letter");
  Draw("M 30 30 L 40 30 L 40 40 Z", "in hole");
  Draw(kSquare + kHole);
  Draw("M 120 0 L 100 0 L 120 20 Z", "neighbour");
  Perform("--tool 43:31 --set Method=Combine --press OK");
  ASSERT_EQ(Curves().size(), 4u);
  EXPECT_EQ(Drawn()[1], kSquare + kHole + " M 60 60 L 70 60 L 70 70 Z");
  Perform("--undo 1 --tool 43:31 --set Qual=#2 --set Method=Group --press OK");
  EXPECT_EQ(Curves().size(), 1u);
}

TEST_F(SmallTools, SandwichTakesWhatBeginsOnTheOutline) {
  Draw("M 0 0 L 200 0 L 200 100 L 0 100 Z M 70 45 L 170 45 L 170 55 L 70 55 Z", "lid");
  Draw("M 70 45 L 170 45 L 170 55 L 70 55 Z", "inlay");
  Draw("M 200 20 L 300 20 L 300 40 L 200 40 Z", "neighbour");
  Draw("M 0 20 L 200 20 L 200 25 L 0 25 Z", "groove");
  Draw("M 100 100 L 100 0", "bend line");
  Perform("--tool 43:31 --press OK");
  run.Do([] {
    std::set<std::string> onLid;
    for (const IVGShape& shape : ActiveDocument().ActiveLayer().Shapes()) {
      if (shape.Type() != VGShapeType::Group) continue;
      for (const IVGShape& member : shape.Members()) onLid.insert(member.Name());
    }
    EXPECT_EQ(onLid, (std::set<std::string>{"bend line", "groove", "lid"}));
  });
}

TEST_F(SmallTools, PagesComeSideBySideWithAllTheirLayers) {
  run.Do([] {
    const IVGDocument document = ActiveDocument();
    const IVGPage first = document.ActivePage(), second = document.InsertPage(first, 200, 200);
    document.InsertPage(second, 200, 200);
    for (const char* name : {"Cut", "Print", "Crease"})
      first.EnsureLayer(name).CreateRectangle(30, 0, 130, 10);
    second.EnsureLayer("Cut").CreateRectangle(-20, 20, 30, 30);
    second.Activate();
  });
  Perform("--tool 43:36 --set Distribute=1 --set DeletePages=1 --press OK");
  run.Do([] {
    EXPECT_EQ(ActiveDocument().Pages().Count(), 2);
    std::multiset<double> lefts;
    for (const IVGLayer& layer : ActiveDocument().ActivePage().Layers()) {
      for (const IVGShape& shape : layer.Shapes()) lefts.insert(shape.Box().Left);
    }
    EXPECT_EQ(lefts, (std::multiset<double>{0, 0, 0, 100}));
  });
}

TEST_F(SmallTools, TheLayersOfACombinedPageStayTogetherInTheirOrder) {
  run.Do([] {
    const IVGDocument document = ActiveDocument();
    const IVGPage first = document.ActivePage(), second = document.InsertPage(first, 200, 200);
    for (const auto& [page, number] : {std::pair{first, "1"}, {second, "2"}}) {
      for (const char* name : {"panel", "letter", "hole"})
        page.EnsureLayer(name).CreateRectangle(0, 0, 10, 10).SetName(name + std::string(number));
    }
    first.EnsureLayer("letter").Activate();
  });
  Perform("--tool 43:36 --press OK");
  EXPECT_EQ(Stack(), "hole2 letter2 panel2 hole1 letter1 panel1 ");
}

}  // namespace

}  // namespace cad
