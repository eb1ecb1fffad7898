// A drawing as text: two that look and measure the same, bit for bit, have the same one.
#pragma once

#include <cstdio>
#include <sstream>
#include <string>

#include "host/Drawing.h"

// Walks the tree from the root and appends one line per object, plus one line per path of its
// curve, to a single string. Of is the way in: it builds a short-lived instance that refers to the
// drawing and gives back the text, and Difference compares two such texts line by line. The Add
// overloads fix how a number, point, word, colour or curve is spelled. The drawing's ruler unit is
// not part of the text, so a caller who cares about it has to compare it apart.
class WholeDrawing {
 public:
  static std::string Of(const Drawing& drawing) {
    WholeDrawing text(drawing);
    text.AddWithMembers(drawing.Root(), 0);
    return text.text_;
  }

  // The first line that is another one, from both; empty when the drawings are the same.
  static std::string Difference(const Drawing& a, const Drawing& b) {
    std::istringstream linesOfA(Of(a)), linesOfB(Of(b));
    while (linesOfA || linesOfB) {
      // Declared inside the loop, so a text that has run out yields an empty line instead of
      // repeating its last one. The longer drawing's next line is then reported as the difference.
      std::string lineOfA, lineOfB;
      std::getline(linesOfA, lineOfA);
      std::getline(linesOfB, lineOfB);
      if (lineOfA != lineOfB) return lineOfA + "\n" + lineOfB;
    }
    return {};
  }

 private:
  explicit WholeDrawing(const Drawing& drawing) : drawing_(drawing) {}

  void Add(double number) {
    // The longest finite number in this format, such as -1.7976931348623157e+308, takes 24
    // characters and the space one more.
    char digits[40];
    std::snprintf(digits, sizeof digits, " %.17g", number + 0.0);  // no minus before a zero
    text_ += digits;
  }
  void Add(TNodeSimple point) {
    Add(point.X);
    Add(point.Y);
  }
  void Add(const std::string& word) { text_ += " '" + word + "'"; }
  void Add(const IVGColor& color) {
    Add(color.Name());
    for (const int part : {color.Red(), color.Green(), color.Blue()}) Add(part);
    // A CMYK colour gives its three RGB parts first and then its own parts; other colours end
    // here.
    if (!color.IsCmyk()) return;
    for (const double part : color.CmykParts()) Add(part);
  }

  void Add(const CurveData& curve) {
    for (const CurvePath& path : curve.paths) {
      text_ += path.closed ? "\n  closed" : "\n  open";
      for (const CurveNode& node : path.nodes) {
        text_ += " |" + std::to_string(static_cast<int>(node.type));
        Add(node.position);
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
      text_ += text->bold ? " bold" : "";
      text_ += text->italic ? " italic" : "";
    } else if (const auto* picture = std::get_if<PictureSource>(&source)) {
      // The hash stands for the bytes to keep the line short. Equal bytes have equal hashes within
      // one run of the program, and Difference makes both texts in the same run.
      Add(static_cast<double>(std::hash<std::string>()(picture->bytes)));
      Add(TNodeSimple{picture->width, picture->height});
    } else if (const auto* rectangle = std::get_if<RectangleSource>(&source)) {
      Add(TNodeSimple{rectangle->width, rectangle->height});
      Add(rectangle->radius);
    } else if (const auto* ellipse = std::get_if<EllipseSource>(&source)) {
      Add(TNodeSimple{ellipse->rx, ellipse->ry});
    }
  }

  void AddWithMembers(ShapeId id, int depth) {
    const ObjectState& state = drawing_.State(id);
    // The depth as indentation tells a child from a sibling. Without it, a group with two members
    // would read like a group with one member and a shape after it.
    text_ += "\n" + std::string(static_cast<std::size_t>(depth), ' ');
    text_ += std::to_string(static_cast<int>(state.kind)) + "/" +
             std::to_string(static_cast<int>(state.type));
    Add(state.name);
    text_ += state.visible ? "" : " hidden";
    text_ += state.locked ? " locked" : "";
    if (state.kind == ObjectKind::kPage) Add(TNodeSimple{state.page.Width(), state.page.Height()});
    Add(state.rotation);
    if (state.rotationCentre) Add(*state.rotationCentre);
    if (state.curve) {
      text_ += " fill " + std::to_string(static_cast<int>(state.fill.type));
      Add(state.fill.color);
      text_ += " outline " + std::to_string(static_cast<int>(state.outline.type)) +
               std::to_string(static_cast<int>(state.outline.cap)) +
               std::to_string(static_cast<int>(state.outline.join));
      Add(state.outline.width);
      Add(state.outline.color);
      Add(*state.curve);
    }
    // The placement is written just for objects with a source, in front of the source's own sizes.
    if (state.source) {
      for (const double part : {state.place.a, state.place.b, state.place.c, state.place.d,
                                state.place.e, state.place.f}) {
        Add(part);
      }
      AddSource(*state.source);
    }
    for (const ShapeId child : drawing_.Children(id)) AddWithMembers(child, depth + 1);
  }

  const Drawing& drawing_;
  std::string text_;
};
