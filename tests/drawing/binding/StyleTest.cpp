#include <gtest/gtest.h>

#include "drawing/Drawing.h"
#include "host/IVGDocument.h"

namespace {

TEST(StyleTest, CmykIsReadAsRgbAndStaysCmyk) {
  const struct {
    IVGColor color;
    IVGColor rgb;
  } cases[] = {
      {IVGColor::Cmyk(0, 0, 0, 0), IVGColor::Rgb(255, 255, 255)},
      {IVGColor::Cmyk(0, 0, 0, 100), IVGColor()},
      {IVGColor::Cmyk(0, 100, 100, 0), IVGColor::Rgb(255, 0, 0)},
      {IVGColor::Cmyk(50, 0, 20, 40), IVGColor::Rgb(77, 153, 122)},
      {IVGColor::Cmyk(-5, 200, 0, 0), IVGColor::Rgb(255, 0, 255)},
  };
  for (const auto& test : cases) {
    EXPECT_EQ(test.rgb, test.color) << test.color.Name();
    EXPECT_TRUE(test.color.IsCmyk());
  }
  EXPECT_EQ("R:255 G:0 B:0", IVGColor::Rgb(300, -1, 0).Name());
  EXPECT_EQ("Signal red", IVGColor::Rgb(255, 0, 0).Named("Signal red").Name());
}

TEST(StyleTest, AGroupHasTheStyleOfAllItsMembers) {
  ReplaceDrawing(std::make_unique<Drawing>());
  const IVGLayer layer(OpenDrawing().ActiveLayer());
  const IVGShape deep = layer.CreateRectangle(0, 0, 10, 10);
  const IVGShape other = layer.CreateEllipse(0, 0, 10);
  const IVGShape group = IVGShapeRange({IVGShapeRange({deep}).Group(), other}).Group();
  const IVGColor red = IVGColor::Rgb(255, 0, 0);

  EXPECT_EQ(VGFillType::None, group.Fill().Type());
  OutlineStyle pointed = deep.Outline().Style();
  pointed.mitreLimit = 4;  // The tips of corners are no difference.
  deep.Outline().Assign(IVGOutline(pointed));
  EXPECT_EQ(0.2, group.Outline().Width());
  group.Fill().SetColor(red);
  EXPECT_EQ(red, deep.Fill().Color());
  EXPECT_EQ(VGFillType::Uniform, group.Fill().Type());

  other.Fill().Remove();
  other.Outline().SetColor(red);
  EXPECT_EQ(VGFillType::Other, group.Fill().Type());
  EXPECT_EQ(VGOutlineType::Other, group.Outline().Type());
  deep.Fill().Assign(group.Fill());  // a mixture is no style for one shape
  EXPECT_EQ(red, deep.Fill().Color());

  deep.Outline().SetColor(red);
  deep.Outline().SetWidth(5);
  EXPECT_EQ(VGOutlineType::Other, group.Outline().Type());
  EXPECT_EQ(red, group.Outline().Color());
  EXPECT_EQ(0, group.Outline().Width());
  deep.Outline().SetColor(IVGColor());

  group.Outline().SetWidth(1e-9);  // and each member keeps its colour
  EXPECT_EQ(1e-9, group.Outline().Width());
  EXPECT_EQ(red, other.Outline().Color());
  EXPECT_EQ(IVGColor(), deep.Outline().Color());
  EXPECT_EQ(1e-9, other.Outline().Width());

  const IVGOutline copy = other.Outline().Copy();
  other.Outline().Remove();
  EXPECT_EQ(0, other.Outline().Width());
  other.Outline().SetWidth(3);
  EXPECT_EQ(VGOutlineType::Plain, other.Outline().Type());
  other.Outline().Assign(copy);
  EXPECT_EQ(copy, other.Outline());

  // The same colour in other parts is a change too.
  other.Fill().SetColor(IVGColor::Rgb(0, 0, 0));
  other.Fill().SetColor(IVGColor::Cmyk(0, 0, 0, 100));
  EXPECT_TRUE(other.Fill().Color().IsCmyk());
  EXPECT_THROW(IVGShape().Fill().SetColor(red), HostError);
  ReplaceDrawing(nullptr);
}

}  // namespace
