// A drawing as text, bit for bit: everything that undo brings back.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

#include "host/CurveMeasure.h"
#include "host/Drawing.h"
#include "host/IVGDocument.h"

inline void AppendNumbers(std::string& text, std::initializer_list<double> numbers) {
  for (const double number : numbers) {
    char digits[40];
    // Hexadecimal digits give a double exactly, so a difference in the last bit shows, which
    // rounded decimals would hide.
    std::snprintf(digits, sizeof digits, " %a", number);
    text += digits;
  }
}

// Writes one line for the shape and then its members, two spaces further in. The id is part of the
// line, so undo has to bring back the same shape and not just an equal one. The shape must belong
// to the open drawing, where its state is looked up.
inline void AppendShape(std::string& text, const IVGShape& shape, int depth) {
  const ObjectState& state = OpenDrawing().State(shape.Id());
  text += std::string(static_cast<std::size_t>(depth) * 2, ' ') + std::to_string(shape.Id()) + ' ' +
          std::to_string(static_cast<int>(state.type)) + ' ' + state.name;
  text += " fill " + (state.fill.type == VGFillType::None ? "none" : state.fill.color.Name());
  text += " outline " + state.outline.color.Name();
  AppendNumbers(text, {state.outline.width, state.rotation, state.place.e, state.place.f});
  if (state.curve) {
    // Measures the curve afresh and compares it with the box the drawing keeps, so taking the text
    // also finds a box that was not renewed after a change.
    EXPECT_EQ(BoxOf(*state.curve), OpenDrawing().BoxOf(shape.Id()));  // which is remembered
    for (const CurvePath& path : state.curve->paths) {
      text += path.closed ? " closed" : " open";
      for (const CurveNode& node : path.nodes) {
        AppendNumbers(text, {node.position.X, node.position.Y, node.in.X, node.out.Y});
      }
    }
  }
  text += '\n';
  for (const IVGShape& member : shape.Members()) AppendShape(text, member, depth + 1);
}

inline std::string DrawingText() {
  std::string text;
  for (const IVGPage& page : ActiveDocument().Pages()) {
    for (const IVGLayer& layer : page.Layers()) {
      text += "layer " + layer.Name() + '\n';
      for (const IVGShape& shape : layer.Shapes()) AppendShape(text, shape, 1);
    }
  }
  // The selection follows in its own order, so a drawing with the same shapes but another
  // selection gives another text.
  text += "selected";
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    text += ' ' + std::to_string(shape.Id());
  }
  return text + '\n';
}
