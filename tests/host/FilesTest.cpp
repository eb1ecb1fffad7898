/*
 * Writes a small drawing as CMX, reads the bytes back and compares both drawings as text.
 * MakeDrawing supplies fills, outlines, a hole, an open curve and a group, and Outlines turns a
 * drawing into lines that hold only what must survive the trip. Ids and names are left out of
 * them.
 */
#include "host/Files.h"

#include <gtest/gtest.h>

#include <QImage>
#include <fstream>

#include "ScratchFolder.h"
#include "base/SafeFile.h"
#include "host/Cmx.h"
#include "host/CurveText.h"
#include "host/IVGDocument.h"

namespace {

// A red square with a hole, a curve without fill in a group, and a blue ellipse in front.
void MakeDrawing() {
  // Replaced first, because the active layer fetched next has to belong to the new drawing. The
  // page is 100 wide and 80 high.
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 80, 100, 0}));
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const auto add = [&](const char* path) {
    return layer.CreateCurve(IVGCurve::Create(CurveOf(path)));
  };
  const IVGShape square =
      add("M 10 10 L 10 60 L 60 60 L 60 10 Z M 20 20 L 30 20 L 30 30 L 20 30 Z");
  square.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  square.Outline().SetWidth(0.5);
  const IVGShape curve = add("M 0 0 C 0 20 30 20.5 30 0");
  curve.Outline().SetColor(IVGColor::Rgb(0, 128, 0));
  // A group of one is enough to show whether members are written too.
  IVGShapeRange({curve}).Group();
  const IVGShape ellipse = layer.CreateEllipse(70, 50, 20, 10);
  ellipse.Fill().SetColor(IVGColor::Rgb(0, 0, 255));
  ellipse.Outline().Remove();
}

std::string ColorOf(const IVGColor& color) {
  // Six digits and the closing zero need 7 characters; 0, 128, 0 becomes 008000.
  char text[8];
  std::snprintf(text, sizeof text, "%02x%02x%02x", color.Red(), color.Green(), color.Blue());
  return text;
}

// Back to front: fill, outline, width and points in 1/100 mm.
std::string Outlines(const Drawing& drawing) {
  std::string text;
  for (const ShapeId page : drawing.Children(drawing.Root())) {
    for (const ShapeId layer : drawing.Children(page)) {
      // Members are listed together with the layer's own shapes and then reversed. Whatever has no
      // curve of its own, such as a group, is skipped below, so the text does not show how shapes
      // were grouped.
      std::vector<ShapeId> shapes = drawing.WithMembers(layer);
      std::reverse(shapes.begin(), shapes.end());
      for (const ShapeId id : shapes) {
        const ObjectState& state = drawing.State(id);
        if (!state.curve) continue;
        text += state.fill.type == VGFillType::None ? "none" : ColorOf(state.fill.color);
        text += state.outline.type == VGOutlineType::None
                    ? " none"
                    : " " + ColorOf(state.outline.color) + " " +
                          std::to_string(std::lround(state.outline.width * 100));
        for (const CurvePath& path : state.curve->paths) {
          text += path.closed ? " closed" : " open";
          for (const CurveNode& node : path.nodes) {
            for (const TNodeSimple point : {node.in, node.position, node.out}) {
              // Rounding to whole hundredths lets the file format store coordinates a little less
              // exactly: 20.5 must come back as 2050, but not to the last bit.
              text += " " + std::to_string(std::lround(point.X * 100)) + "," +
                      std::to_string(std::lround(point.Y * 100));
            }
          }
        }
        text += "\n";
      }
    }
  }
  return text;
}

TEST(FilesTest, CmxComesBackThroughTheLibraryThatOthersUse) {
  MakeDrawing();
  const Drawing& drawing = OpenDrawing();
  const ReadDrawing read =
      ReadCorelFile(WriteCmx(drawing, drawing.Children(drawing.ActiveLayer())));
  EXPECT_EQ(Outlines(*read.drawing), Outlines(drawing));
  // The page size is not part of the text and is checked apart.
  EXPECT_EQ(read.drawing->State(read.drawing->ActivePage()).page.Width(), 100);
}

}  // namespace
