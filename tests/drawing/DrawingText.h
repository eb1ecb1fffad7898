// Drawings as text: what looks and measures the same, bit for bit, has the same one.
#pragma once

#include <gtest/gtest.h>

#include <sstream>
#include <string>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "drawing/Drawing.h"
#include "drawing/Paragraphs.h"
#include "drawing/files/svg/SvgPath.h"

// Walks the objects from the root and writes one line for each, with a further line for each path
// of a curve. It also checks the drawing on its way, so writing a broken one fails the running
// test.
class DrawingWriter {
 public:
  // Keeps only a reference, so the drawing must outlive the writer. `withIds` adds the ids and
  // also leaves the outlines of texts unrounded.
  explicit DrawingWriter(const Drawing& drawing, bool withIds = false)
      : drawing_(drawing), withIds_(withIds) {}

  // Moves the text out, so a writer serves for one call.
  std::string Write() {
    AddWithMembers(drawing_.Root(), 0);
    return std::move(text_);
  }

 private:
  // The result stays scaled, which does no harm as both drawings get the same treatment:
  // 1.00000004 and 1 both become 1000000.
  static TNodeSimple ToNanometres(TNodeSimple point) {
    return {std::round(point.X * 1e6), std::round(point.Y * 1e6)};
  }
  void Add(double number) {
    text_ += ' ';
    AppendNumber(text_, number + 0.0);  // no minus before a zero
  }
  void Add(TNodeSimple point) {
    Add(point.X);
    Add(point.Y);
  }
  // The quotes keep an empty word visible between its neighbours.
  void Add(const std::string& word) { text_ += " '" + word + "'"; }
  void Add(const IVGColor& color) {
    Add(color.Name());
    for (const int part : {color.Red(), color.Green(), color.Blue()}) Add(part);
    // A CMYK colour writes its own parts after red, green and blue, so it differs from an RGB
    // colour that merely looks the same.
    if (!color.IsCmyk()) return;
    for (const double part : color.CmykParts()) Add(part);
  }

  void Add(const CurveData& curve) {
    for (const CurvePath& path : curve.paths) {
      // A path needs two nodes at least; a shorter one fails the test but is still written.
      EXPECT_GT(path.nodes.size(), 1u);
      text_ += path.closed ? "\n  closed" : "\n  open";
      for (const CurveNode& node : path.nodes) {
        text_ += " |" + std::to_string(static_cast<int>(node.type));
        Add(node.position);
        // A handle that lies on its node is left out, so straight pieces stay short.
        if (node.in != node.position) Add(node.in);
        if (node.out != node.position) Add(node.out);
      }
    }
  }

  void AddSource(const ShapeSource& source) {
    if (const auto* text = std::get_if<TextSource>(&source)) {
      Add(text->text);
      Add(text->font);
      Add(text->points);
      Add(static_cast<double>(text->weight));
      text_ += text->italic ? " italic" : "";
      for (const std::string& look : {text->stretch, text->axes, text->features}) Add(look);
      Add(TNodeSimple{text->spacing, text->wordSpacing});
      text_ += " align" + std::to_string(static_cast<int>(text->align));
      text_ += " run" + std::to_string(static_cast<int>(text->run));
      Add(TNodeSimple{text->frameWidth, text->frameHeight});
    } else if (const auto* picture = std::get_if<PictureSource>(&source)) {
      // A hash stands in for the bytes. The standard promises equal hashes only within one run of
      // the program, so these texts are to be compared, not stored.
      Add(static_cast<double>(std::hash<std::string>()(picture->bytes)));
      Add(TNodeSimple{picture->width, picture->height});
    } else if (const auto* rectangle = std::get_if<RectangleSource>(&source)) {
      Add(TNodeSimple{rectangle->width, rectangle->height});
      Add(rectangle->radius);
    } else if (const auto* ellipse = std::get_if<EllipseSource>(&source)) {
      Add(TNodeSimple{ellipse->rx, ellipse->ry});
      Add(TNodeSimple{ellipse->start, ellipse->sweep});
    }
  }

  void AddWithMembers(ShapeId id, int depth) {
    const ObjectState& state = drawing_.State(id);
    // One blank for each level makes the nesting part of the text: a shape taken out of its group
    // gives another line.
    text_ += "\n" + std::string(static_cast<std::size_t>(depth), ' ');
    if (withIds_) text_ += std::to_string(id) + ' ';
    text_ += std::to_string(static_cast<int>(state.kind)) + "/" +
             std::to_string(static_cast<int>(state.type));
    Add(state.name);
    text_ += state.visible ? "" : " hidden";
    text_ += state.locked ? " locked" : "";
    if (state.kind == ObjectKind::kPage) Add(TNodeSimple{state.page.Width(), state.page.Height()});
    text_ += state.isEffect ? " effect" : "";
    for (const VGGuideline& guideline : state.guidelines) {
      text_ += guideline.vertical ? " x" : " y";
      Add(guideline.position);
    }
    Add(state.hyperlink);
    Add(state.transparency);
    Add(state.rotation);
    if (state.rotationCentre) Add(*state.rotationCentre);
    if (state.curve) {
      // Measures the curve anew and compares it with the box the drawing gives, which catches a
      // box left stale by an edit. Empty curves and paragraphs are exempt.
      if (!state.curve->paths.empty() && !ParagraphOf(state)) {
        EXPECT_EQ(BoxOf(*state.curve), drawing_.BoxOf(id));  // which is remembered
      }
      text_ += " fill " + std::to_string(static_cast<int>(state.fill.type));
      Add(state.fill.color);
      text_ += " outline " + std::to_string(static_cast<int>(state.outline.type)) +
               std::to_string(static_cast<int>(state.outline.cap)) +
               std::to_string(static_cast<int>(state.outline.join));
      Add(TNodeSimple{state.outline.width, state.outline.mitreLimit});
      Add(state.outline.startArrow);
      Add(state.outline.endArrow);
      Add(state.outline.color);
      // A file keeps the letters of a text, not their outline, which moving has rounded.
      const bool rounded = state.type == VGShapeType::Text && !withIds_;
      Add(rounded ? Mapped(*state.curve, ToNanometres) : *state.curve);
    }
    if (state.source) {
      // The placement is written unrounded, even for a text whose outline is rounded above.
      for (const double part : {state.place.a, state.place.b, state.place.c, state.place.d,
                                state.place.e, state.place.f}) {
        Add(part);
      }
      AddSource(*state.source);
    }
    // A group must not outlive its last member.
    EXPECT_FALSE(state.type == VGShapeType::Group && drawing_.Children(id).empty());
    // Goes from the backmost child to the front, so shapes that only swapped their stacking order
    // give different texts.
    for (ShapeId child = drawing_.Links(id).back; child != kNoShape;
         child = drawing_.Links(child).inFront) {
      AddWithMembers(child, depth + 1);
    }
  }

  const Drawing& drawing_;
  bool withIds_;
  std::string text_;
};

// The first line that is another one, from both; empty when the drawings are the same.
inline std::string Difference(const Drawing& a, const Drawing& b) {
  // Written without ids, so two drawings that were built in different ways can still be the same.
  std::istringstream linesOfA(DrawingWriter(a).Write()), linesOfB(DrawingWriter(b).Write());
  // Runs until both are used up. When one ends early, its line stays empty and differs from the
  // next written line of the longer one.
  while (linesOfA || linesOfB) {
    std::string lineOfA, lineOfB;
    std::getline(linesOfA, lineOfA);
    std::getline(linesOfB, lineOfB);
    if (lineOfA != lineOfB) return lineOfA + "\n" + lineOfB;
  }
  return {};
}

// Of the open drawing all that undo brings back: also which object is which, and the selection.
inline std::string DrawingText() {
  std::string text = DrawingWriter(OpenDrawing(), true).Write() + "\nselected";
  // The selection is written in its own order, so the same shapes selected in another order count
  // as a change.
  for (const ShapeId shape : OpenDrawing().Selection()) text += ' ' + std::to_string(shape);
  return text + '\n';
}
