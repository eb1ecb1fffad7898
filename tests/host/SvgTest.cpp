/*
 * Checks that a drawing written as SVG and read back is still the same. MakeRichDrawing replaces
 * the open drawing with one that holds curves, rectangles, ellipses, texts, pictures, nested
 * groups and a second page with hidden layers. The test then writes it, reads the result and
 * compares both through WholeDrawing. The ruler unit is compared on its own, because that text
 * does not hold it, and a second writing must give the same bytes as the first.
 */
#include <gtest/gtest.h>

#include <QBuffer>
#include <QImage>

#include "host/SameDrawing.h"
#include "host/Files.h"
#include "host/IVGDocument.h"

namespace {

std::string SmallPicture(const char* format) {
  QImage image(4, 2, QImage::Format_RGB32);
  image.fill(Qt::red);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  // The buffer need not be opened before: Qt opens a closed device for writing when it saves an
  // image to it.
  image.save(&buffer, format);
  return bytes.toStdString();
}

// Builds the shape by hand: a closed frame of the picture's four corners, each sent through the
// placement, next to the source, which keeps its unplaced size. The source must hold a
// PictureSource, or std::get throws.
ShapeId AddPicture(ShapeId layer, std::shared_ptr<const ShapeSource> source, const Affine& place) {
  const auto& picture = std::get<PictureSource>(*source);
  const auto corner = [&](double x, double y) -> CurveNode {
    const TNodeSimple point = place({x, y});
    // Both handles lie on the node, so the sides of the frame are straight.
    return {point, point, point};
  };
  CurveData frame;
  frame.paths.push_back({{corner(0, 0), corner(0, picture.height),
                          corner(picture.width, picture.height), corner(picture.width, 0)},
                         0,
                         true});
  ObjectState state;
  state.type = VGShapeType::Bitmap;
  state.curve = std::make_shared<CurveData>(std::move(frame));
  state.source = std::move(source);
  state.place = place;
  state.outline.type = VGOutlineType::None;
  const Operation operation("Add");
  return OpenDrawing().Add(std::move(state), layer);
}

// Everything that a drawing can hold, at coordinates that no short number tells.
void MakeRichDrawing() {
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 297.1, 210.7, 0}));
  Drawing& drawing = OpenDrawing();
  drawing.rulerUnit = VGUnit::Inch;
  const IVGPage page = ActiveDocument().ActivePage();
  const IVGLayer layer = ActiveDocument().ActiveLayer();

  IVGCurve curve = IVGCurve::Create();
  IVGSubPath path = curve.AddSubPath(1.0 / 3, 10.1);
  path.AppendCurve({50.7, 20.3}, {10.9, 33.3}, {40.1, 1.0 / 7});
  path.AppendLine(70, 80.123456789012345);
  path.SetClosed(true);
  path = curve.AddSubPath(5, 5);
  path.AppendLine(6.6, 1e-7);
  const IVGShape shape = layer.CreateCurve(curve);
  // The name holds characters that XML has to escape, a letter of two bytes in UTF-8, and a tab,
  // which an XML reader turns into a space when it stands unescaped in an attribute.
  shape.SetName("R&D <\"cut\"> \xC3\xA9\t1");
  // The semicolon in the colour's name would end a declaration in a CSS style.
  shape.Fill().SetColor(IVGColor::Cmyk(0, 99.5, 100, 1.25).Named("Signal; red"));
  shape.Outline().SetColor(IVGColor::Rgb(1, 2, 3).Named("Cut"));
  shape.Outline().SetWidth(0.0762);
  shape.Outline().SetCap(VGCap::Round);
  shape.Outline().SetJoin(VGJoin::Round);
  IVGShape turned = layer.CreateCurve(curve);
  turned.Rotate(30);
  turned.Outline().Remove();

  const IVGShape rectangle = layer.CreateRectangle(10.1, 20.2, 30.3, 40.4);
  rectangle.Move(0.1, 0.7);
  layer.CreateRectangle(1.1, 2.2, 8.3, 4.4, 100).Rotate(33);
  layer.CreateEllipse(10.1, 20.2, 30.3, 40.4).Scale(-1.1, 1);
  layer.CreateEllipse(0.1, 0.2, 0.3).Outline().SetWidth(0);

  // Double spaces, an empty paragraph and a space at the end get lost where white space is
  // collapsed.
  const IVGShape text = layer.CreateText(12.3, 45.6, "Two  lines\r\r & more ", "DejaVu Sans", 17.3);
  text.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  layer.CreateText(0, 0, "");

  const IVGLayer second = page.EnsureLayer("Second layer");
  const auto picture =
      std::make_shared<ShapeSource>(PictureSource{SmallPicture("png"), 40.1, 20.05});
  // A turn without scaling, since 0.6 * 0.6 + 0.8 * 0.8 = 1. The same source also serves the next
  // picture, so two shapes share it.
  const IVGShape member(AddPicture(second.Id(), picture, {0.6, 0.8, -0.8, 0.6, 100.1, 50.3}));
  AddPicture(second.Id(), picture, {1, 0, 0, 1, 7.7, 3.3});
  AddPicture(second.Id(),
             std::make_shared<ShapeSource>(PictureSource{SmallPicture("jpeg"), 10, 20}),
             {1, 0, 0, 1, 0.1, 0.2});
  const IVGShape inner = IVGShapeRange({member, second.CreateLine(1, 2, 3.3, 4.4)}).Group();
  const IVGShape outer = IVGShapeRange({inner}).Group();
  outer.SetName("Outer");
  outer.Rotate(12.5);

  const Operation operation("Pages");
  ObjectState state = drawing.State(page.Id());
  state.name = "Back";
  state.page = {0, 100.3, 50.1, 0};
  const ShapeId back = drawing.Add(state, drawing.Root());
  // The copied state of the first layer becomes a new, hidden and locked layer on the back page;
  // the first layer stays as it is.
  state = drawing.State(layer.Id());
  state.visible = false;
  state.locked = true;
  state.name = "Hidden";
  const IVGLayer hidden(drawing.Add(state, back));
  hidden.CreateLine(0.1, 0.2, 0.3, 0.4);
  // The last layer has neither a name nor shapes.
  state.name.clear();
  drawing.Add(state, back);
}

TEST(SvgTest, BringsBackTheSameDrawing) {
  MakeRichDrawing();
  const std::string file = WriteSvg(OpenDrawing());
  const ReadDrawing read = ReadSvg(file);
  EXPECT_EQ(read.leftOut, "");
  EXPECT_EQ(WholeDrawing::Difference(*read.drawing, OpenDrawing()), "");
  EXPECT_EQ(read.drawing->rulerUnit, VGUnit::Inch);
  // A plain comparison keeps two whole files out of the message when it fails.
  EXPECT_TRUE(WriteSvg(*read.drawing) == file);
}

}  // namespace
