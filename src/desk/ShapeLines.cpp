/*
 * Turns the shapes of the active document into text, one JSON object per shape and line. The walk
 * goes from pages to layers to shapes, and from each shape down into its members and contents, so
 * a parent's line comes before those of the shapes inside it. Small helpers each return a finished
 * piece of JSON, which the caller joins with plain string addition. Commas and brackets are
 * therefore shared out between the functions: optional fields bring their own leading comma, and
 * the closing brace is added last.
 */
#include "desk/ShapeLines.h"

#include <cmath>
#include <cstdio>

#include "base/Numbers.h"
#include "desk/InMillimetres.h"

namespace {

// A nanometre is finer than any machine; it hides the last digits' noise.
std::string Number(double value) {
  // Adding 0.0 turns a negative zero into a plain one: -0.0000002 rounds to -0.0, and would
  // otherwise keep its sign.
  return GeneralText(std::round(value * 1e6) / 1e6 + 0.0, 15, '.');
}

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char letter : text) {
    if (letter == '"' || letter == '\\') {
      quoted += '\\';
      quoted += letter;
    } else if (static_cast<unsigned char>(letter) < ' ') {
      char code[8];
      std::snprintf(code, sizeof code, "\\u%04x", letter);
      quoted += code;
    } else {
      quoted += letter;
    }
  }
  return quoted + '"';
}

const char* KindOf(VGShapeType type) {
  switch (type) {
    case VGShapeType::Rectangle:
      return "rectangle";
    case VGShapeType::Ellipse:
      return "ellipse";
    case VGShapeType::Curve:
      return "curve";
    case VGShapeType::Bitmap:
      return "bitmap";
    case VGShapeType::Text:
      return "text";
    case VGShapeType::Group:
      return "group";
  }
  // Reached only by a value outside the cases above; the kind is then an empty string.
  return "";
}

// Starts with a comma, as a point always follows the letter or another point in the same array.
void AddPoint(std::string& text, TNodeSimple point) {
  text += ',' + Number(point.X) + ',' + Number(point.Y);
}

// The path must have a node, as the first one is read unasked. Each segment closes the array
// before it and opens its own, so the last one stays open until the end. An open path with one
// line gives {"closed":false,"nodes":[["M",0,0],["L",10,0]]}.
std::string PathText(const CurvePath& path) {
  std::string text =
      std::string("{\"closed\":") + (path.closed ? "true" : "false") + ",\"nodes\":[[\"M\"";
  AddPoint(text, path.nodes.front().position);
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    text += segment.line ? "],[\"L\"" : "],[\"C\"";
    if (!segment.line) {
      AddPoint(text, segment.control1);
      AddPoint(text, segment.control2);
    }
    AddPoint(text, segment.end);
  }
  return text + "]]}";
}

std::string PathsText(const CurveData& curve) {
  std::string text;
  for (const CurvePath& path : curve.paths) {
    // PathText can't take a path without nodes. Leaving it out doesn't shift the numbers of
    // selected nodes, since it adds none to the count.
    if (path.nodes.empty()) continue;
    text += (text.empty() ? "" : ",") + PathText(path);
  }
  return '[' + text + ']';
}

// Nothing when no node is selected. They count from 1, through all paths.
std::string SelectedNodesField(const CurveData& curve) {
  std::string numbers;
  int number = 0;
  for (const CurvePath& path : curve.paths) {
    for (const CurveNode& node : path.nodes) {
      ++number;
      if (node.selected) numbers += (numbers.empty() ? "" : ",") + std::to_string(number);
    }
  }
  return numbers.empty() ? "" : ",\"selectedNodes\":[" + numbers + ']';
}

// The fields that are printed only for shapes that have them.
std::string RareFields(const IVGShape& shape) {
  std::string fields;
  if (shape.Type() == VGShapeType::Text) fields += ",\"text\":" + Quoted(shape.Text());
  if (shape.HasEffect()) fields += ",\"effect\":" + std::to_string(shape.Effect().Id());
  if (shape.Container()) fields += ",\"container\":" + std::to_string(shape.Container().Id());
  if (shape.Transparency() > 0) fields += ",\"transparency\":" + Number(shape.Transparency());
  if (!shape.Hyperlink().empty()) fields += ",\"hyperlink\":" + Quoted(shape.Hyperlink());
  const OutlineStyle outline = shape.Outline().Style();
  // One arrow is enough to print both values, so that the position in the pair tells which end is
  // meant.
  if (outline.startArrow || outline.endArrow) {
    fields += ",\"arrows\":[" + Number(outline.startArrow) + ',' + Number(outline.endArrow) + ']';
  }
  return fields;
}

struct Place {
  int page;
  std::string layer;  // quoted
};

// The parent is inserted as it stands, so it must be valid JSON already: an id or null. Members
// and contents both get this shape's id as their parent, and inherit the page and layer of the
// outermost shape.
void AddShape(const IVGShape& shape, const std::string& parent, const Place& place,
              std::vector<std::string>& lines) {
  const VGShapeType type = shape.Type();
  const TRectDbl box = shape.Box();
  const IVGFill fill = shape.Fill();
  const IVGOutline outline = shape.Outline();
  const std::string id = std::to_string(shape.Id());
  std::string line = "{\"id\":" + id + ",\"name\":" + Quoted(shape.Name()) + ",\"kind\":\"" +
                     KindOf(type) + "\",\"parent\":" + parent +
                     ",\"page\":" + std::to_string(place.page) + ",\"layer\":" + place.layer;
  line += ",\"box\":[" + Number(box.Left) + ',' + Number(box.Bottom) + ',' + Number(box.Right) +
          ',' + Number(box.Top) + ']';
  // Any fill but a uniform one becomes null, so null doesn't prove that the shape is unfilled.
  line += ",\"fill\":" + (fill.Type() == VGFillType::Uniform ? Quoted(fill.Color().Hex()) : "null");
  line += ",\"outline\":" +
          (outline.Type() == VGOutlineType::Plain ? Quoted(outline.Color().Hex()) : "null");
  line += ",\"width\":" + Number(outline.Width());
  line += std::string(",\"selected\":") + (shape.Selected() ? "true" : "false");
  if (type == VGShapeType::Curve) {
    const CurveRef curve = IVGCurve(shape.Id()).Data();
    line += ",\"paths\":" + PathsText(*curve) + SelectedNodesField(*curve);
  }
  line += RareFields(shape);
  lines.push_back(line + '}');
  for (const IVGShape& member : shape.Members()) AddShape(member, id, place, lines);
  for (const IVGShape& inside : shape.Contents()) AddShape(inside, id, place, lines);
}

}  // namespace

std::vector<std::string> ShapeLines() {
  // Must live until the walk is over, because boxes, widths and nodes are read during it.
  const InMillimetres unit;
  std::vector<std::string> lines;
  for (const IVGPage& page : ActiveDocument().Pages()) {
    for (const IVGLayer& layer : page.Layers()) {
      const Place place{page.Index(), Quoted(layer.Name())};
      for (const IVGShape& shape : layer.Shapes()) AddShape(shape, "null", place, lines);
    }
  }
  return lines;
}
