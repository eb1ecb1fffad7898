#include "drawing/files/svg/SvgNotes.h"

#include <algorithm>

#include "curves/CurveEdit.h"
#include "drawing/Outlines.h"
#include "drawing/Paragraphs.h"
#include "drawing/files/svg/SvgPaint.h"
#include "drawing/files/svg/SvgPath.h"

namespace {

std::string NoteOf(std::initializer_list<double> numbers) {
  std::string note;
  for (const double number : numbers) {
    if (!note.empty()) note += ' ';
    AppendNumber(note, number);
  }
  return note;
}

bool ReadNote(std::string_view note, std::initializer_list<double*> numbers) {
  NumberScanner scanner(note);
  for (double* number : numbers) {
    const std::optional<double> next = scanner.Next();
    if (!next) return false;
    *number = *next;
  }
  return true;
}

bool HaveSameNodes(const CurveData& a, const CurveData& b, double rounding) {
  const auto isSame = [&](const CurveNode& p, const CurveNode& q) {
    return std::max({Distance(p.position, q.position), Distance(p.in, q.in),
                     Distance(p.out, q.out)}) < rounding;
  };
  return std::ranges::equal(a.paths, b.paths, [&](const CurvePath& p, const CurvePath& q) {
    return p.closed == q.closed && std::ranges::equal(p.nodes, q.nodes, isSame);
  });
}

// Another program may have changed the opacity, and then left the note as it was.
void ApplyTransparency(ObjectState& shape, std::string_view note) {
  constexpr double kRounding = 0.001;  // percent
  double percent = 0;
  if (!ReadNote(note, {&percent})) return;
  percent = std::clamp(percent, 0.0, 100.0);
  if (std::abs(100 * (1 - WrittenOpacity(percent)) - shape.transparency) < kRounding)
    shape.transparency = percent;
}

// Returns the map that brings one outline onto another one with the same nodes, if there is any.
// Nodes that lie far apart tell it best, since other programs round them.
std::optional<Affine> MapBetween(const CurveData& from, const CurveData& to) {
  if (from.paths.empty() || to.paths.empty()) return std::nullopt;
  const std::vector<CurveNode>&nodes = from.paths[0].nodes, &others = to.paths[0].nodes;
  if (nodes.size() != others.size()) return std::nullopt;
  const auto farthest = [&](const auto& measure) {
    const auto found = std::ranges::max_element(nodes, {}, [&](const CurveNode& node) {
      return measure(node.position - nodes[0].position);
    });
    return static_cast<std::size_t>(found - nodes.begin());
  };
  const std::size_t x = farthest([](TNodeSimple way) { return std::hypot(way.X, way.Y); });
  const TNodeSimple base = nodes[x].position - nodes[0].position;
  const std::size_t y = farthest([&](TNodeSimple way) { return std::abs(Cross(base, way)); });
  const auto frame = [&](const std::vector<CurveNode>& corners) -> Affine {
    const TNodeSimple origin = corners[0].position;
    const TNodeSimple right = corners[x].position - origin, up = corners[y].position - origin;
    return {right.X, right.Y, up.X, up.Y, origin.X, origin.Y};
  };
  const Affine start = frame(nodes);
  if (Determinant(start) == 0) return std::nullopt;
  const Affine map = frame(others) * Inverse(start);
  constexpr double kRounding = 1e-3;  // mm
  return HaveSameNodes(Mapped(from, map), to, kRounding) ? std::optional(map) : std::nullopt;
}

// The path is taken for the outline of the source, unless another program has given it another
// form. It may have moved or stretched it.
void ApplySource(ObjectState& shape, VGShapeType type, ShapeSource source, Affine place) {
  constexpr double kRounding = 1e-6;  // mm
  if (!shape.curve) return;
  const CurveData outline = OutlineOf(source);
  if (!HaveSameNodes(*shape.curve, Mapped(outline, place), kRounding)) {
    const std::optional<Affine> moved = MapBetween(outline, *shape.curve);
    if (!moved) return;
    place = *moved;
  }
  shape.type = type;
  shape.source = std::make_shared<ShapeSource>(std::move(source));
  shape.place = place;
}

void ApplyEllipse(ObjectState& shape, std::string_view note) {
  EllipseSource ellipse;
  Affine place;
  const bool complete =
      ReadNote(note, {&ellipse.rx, &ellipse.ry, &ellipse.start, &ellipse.sweep, &place.a, &place.b,
                      &place.c, &place.d, &place.e, &place.f});
  if (complete && ellipse.sweep >= 0 && ellipse.sweep <= 360)
    ApplySource(shape, VGShapeType::Ellipse, ellipse, place);
}

void ApplyRectangle(ObjectState& shape, std::string_view note) {
  RectangleSource rectangle;
  Affine place;
  if (ReadNote(note, {&rectangle.width, &rectangle.height, &rectangle.radius, &place.a, &place.b,
                      &place.c, &place.d, &place.e, &place.f}))
    ApplySource(shape, VGShapeType::Rectangle, rectangle, place);
}

std::string WithoutBlanks(std::string text) {
  std::erase_if(text, [](unsigned char c) { return c <= ' '; });
  return text;
}

// The element shows the wrapped lines; "data-text" holds the text as it was typed.
void ApplyFrame(ObjectState& shape, const XmlNode& element) {
  const auto* shown = std::get_if<TextSource>(shape.source.get());
  if (!shown || shown->align != TextAlign::kLeft) return;
  TextSource paragraph = *shown;
  paragraph.text = element.Get("data-text");
  ReadNote(element.Get("data-frame"), {&paragraph.frameWidth, &paragraph.frameHeight});
  const auto isSide = [](double side) { return side > 0 && side < kFarthest; };
  if (!isSide(paragraph.frameWidth) || !isSide(paragraph.frameHeight)) return;
  if (WithoutBlanks(paragraph.text) != WithoutBlanks(shown->text)) return;
  // Other programs, which name every shape, keep the lines when they change the letters.
  if (!element.Get("id").empty() && ShownLines(paragraph) != ShownLines(*shown)) return;
  shape.source = std::make_shared<ShapeSource>(std::move(paragraph));
}

// The last member takes the place of the group, which goes with it.
ShapeId Unwrapped(Drawing& drawing, ShapeId group) {
  const ShapeId member = drawing.Links(group).front;
  drawing.PlaceBehind(member, group);
  return member;
}

// A link wraps one shape. A live contour is followed by its group, and a container by a clipped
// group of its contents.
ShapeId ApplyWrapper(Drawing& drawing, const XmlNode& element, ShapeId group) {
  const std::string_view holds = element.Get("data-holds");
  const std::vector<ShapeId> members = drawing.Children(group);
  if (element.name == "a" && members.size() == 1) {
    drawing.Change(members[0]).hyperlink = ReferenceOf(element);
  } else if (holds == "effect" && members.size() == 2 &&
             drawing.State(members[1]).type == VGShapeType::Group) {
    drawing.AttachEffect(members[0], members[1]);
  } else if (holds == "container" && members.size() == 2 && drawing.State(members[0]).curve &&
             !drawing.State(members[1]).curve) {
    for (const ShapeId inside : drawing.Children(members[1])) drawing.MoveInto(inside, members[0]);
  } else {
    return group;
  }
  return Unwrapped(drawing, group);
}

}  // namespace

std::string EllipseNote(const EllipseSource& ellipse, const Affine& place) {
  return NoteOf({ellipse.rx, ellipse.ry, ellipse.start, ellipse.sweep, place.a, place.b, place.c,
                 place.d, place.e, place.f});
}

std::string RectangleNote(const RectangleSource& rectangle, const Affine& place) {
  return NoteOf({rectangle.width, rectangle.height, rectangle.radius, place.a, place.b, place.c,
                 place.d, place.e, place.f});
}

std::string FrameNote(const TextSource& paragraph) {
  return NoteOf({paragraph.frameWidth, paragraph.frameHeight});
}

double WrittenOpacity(double transparency) {
  constexpr double kFaintest = 0.001;  // a shape with no opacity at all would not be read again
  return std::max(1 - transparency / 100, kFaintest);
}

ShapeId ApplyNotes(Drawing& drawing, const XmlNode& element, ShapeId shape) {
  if (drawing.State(shape).type == VGShapeType::Group) return ApplyWrapper(drawing, element, shape);
  ObjectState& state = drawing.Change(shape);
  ApplyTransparency(state, element.Get("data-transparency"));
  if (!element.Get("data-pie").empty()) ApplyEllipse(state, element.Get("data-pie"));
  if (!element.Get("data-rectangle").empty()) ApplyRectangle(state, element.Get("data-rectangle"));
  if (!element.Get("data-frame").empty()) ApplyFrame(state, element);
  return shape;
}
