/*
 * Runs tool 13 on a drawn shape and measures the scaled views and the captions that it leaves on
 * the page. Views() takes the bitmaps on layer Zelk for the views and reads their boxes inside
 * run.Do, as the document is reached there.
 */
#include "Examples.h"
#include "cad/CadTest.h"

namespace cad {

namespace {

class Draft : public CadTest {
 protected:
  std::vector<TRectDbl> Views() {
    std::vector<TRectDbl> views;
    run.Do([&] {
      for (const IVGShape& shape :
           ActiveDocument().ActivePage().EnsureLayer("Zelk").Shapes().AllShapes()) {
        if (shape.Type() == VGShapeType::Bitmap) views.push_back(shape.Box());
      }
    });
    return views;
  }
};

TEST_F(Draft, ViewsAreToScaleAndTellTheRealSize) {
  Draw("M 0 0 L 300.000001 0 L 300.000001 64.0999999 Z");
  Perform("--tool 13 --set eBlDPI=72 --set eBlCount=Two --set eBlUseBlank=1");
  run.Answer(Example("a4-frame.svg"));
  Perform("--press Browse --set 'PageControl1=Second image' --set ebl2w=135 --press OK");
  EXPECT_EQ(run.Messages(), Texts{"open: "});  // The frame brings no warning.
  const std::vector<TRectDbl> views = Views();
  ASSERT_EQ(views.size(), 2u);
  // Boxes are left, top, right, bottom. At M1:2.5 the first view is 300 / 2.5 = 120 by 64.1 / 2.5
  // = 25.64, at M1:2 the second is 150 by 32.05.
  ExpectNear(views[0], {27.5, 232.82, 147.5, 207.18});
  ExpectNear(views[1], {20, 86.025, 170, 53.975});
  const auto captions = Captions();
  for (const auto& [text, count] :
       {std::pair{"300 mm", 2u}, {"64.1 mm", 2u}, {"M1:2", 1u}, {"M1:2.5", 1u}, {"Customer", 1u}}) {
    EXPECT_EQ(captions.count(text), count) << text;
  }
  EXPECT_NEAR(BoxOfCaption("M1:2").Bottom, 86.025 + 12, 1e-6);
}

TEST_F(Draft, VeryLongLineGetsAViewToo) {
  Draw("M 0 0 L 140000 0");
  Perform("--tool 13 --set eBlDPI=72 --set ecUnits=inch --press OK");
  ASSERT_EQ(Views().size(), 1u);
  // 140000 mm at 1:1000 is 140 mm, and 140000 / 25.4 is 5511.81 inch.
  EXPECT_NEAR(Views()[0].Width(), 140, 1e-6);
  EXPECT_EQ(Captions().count("M1:1000") + Captions().count("5511.81 inch"), 2u);
}

}  // namespace

}  // namespace cad
