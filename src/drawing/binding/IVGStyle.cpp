#include "host/IVGStyle.h"

#include <algorithm>
#include <cmath>

#include "drawing/Drawing.h"
#include "host/IVGShape.h"

namespace {

// Reduces `common` to what it shares with the style of another member of the group.
void Mix(FillStyle& common, const FillStyle& other) {
  if (common == other) return;
  common.type = VGFillType::Other;
  if (!(common.color == other.color)) common.color = {};
}
void Mix(OutlineStyle& common, const OutlineStyle& other) {
  if (common.IsLike(other)) return;
  common.type = VGOutlineType::Other;
  if (!(common.color == other.color)) common.color = {};
  if (common.width != other.width) common.width = 0;
}

// The shapes that make up the style of a group: all that are no group, but for live contours.
std::vector<ShapeId> StyledShapes(const Drawing& drawing, ShapeId top) {
  const std::vector<ShapeId> shapes = drawing.WithMembers(top);
  std::vector<ShapeId> styled;
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    const ObjectState& state = drawing.State(shapes[i]);
    if (state.isEffect && i > 0) {
      i += drawing.WithMembers(shapes[i]).size() - 1;
    } else if (state.type != VGShapeType::Group) {
      styled.push_back(shapes[i]);
    }
  }
  return styled;
}

// `style` is the member of ObjectState that is read or changed.
template <class Style>
Style CommonStyle(ShapeId shape, Style ObjectState::*style) {
  const Drawing& drawing = OpenDrawing();
  std::optional<Style> common;
  for (const ShapeId id : StyledShapes(drawing, shape)) {
    const ObjectState& state = drawing.State(id);
    if (common) {
      Mix(*common, state.*style);
    } else {
      common = state.*style;
    }
  }
  return *common;  // no group is empty
}

template <class Style, class Edit>
void ChangeStyles(const char* operation, ShapeId shape, Style ObjectState::*style,
                  const Edit& edit) {
  const Operation change(operation);
  Drawing& drawing = OpenDrawing();
  for (const ShapeId id : StyledShapes(drawing, shape)) {
    const ObjectState& state = drawing.State(id);
    const Style& old = state.*style;
    Style changed = old;
    edit(changed);
    if (changed == old && changed.color.IsIdentical(old.color)) continue;
    drawing.Change(id).*style = std::move(changed);
  }
}

}  // namespace

template <class Edit>
void IVGFill::Change(const char* operation, const Edit& edit) {
  if (shape_) {
    ChangeStyles(operation, *shape_, &ObjectState::fill, edit);
  } else {
    edit(style_);
  }
}

FillStyle IVGFill::Style() const {
  return shape_ ? CommonStyle(*shape_, &ObjectState::fill) : style_;
}

VGFillType IVGFill::Type() const { return Style().type; }
IVGColor IVGFill::Color() const { return Style().color; }

void IVGFill::SetColor(const IVGColor& color) {
  Change("SetColor", [&](FillStyle& fill) { fill = {VGFillType::Uniform, color}; });
}

void IVGFill::Remove() {
  Change("Remove", [](FillStyle& fill) { fill = {}; });
}

void IVGFill::Assign(const IVGFill& other) {
  const FillStyle style = other.Style();
  if (style.type == VGFillType::Other) return;  // a mixture can't be put on one shape
  Change("Assign", [&](FillStyle& fill) { fill = style; });
}

template <class Edit>
void IVGOutline::Change(const char* operation, const Edit& edit) {
  if (shape_) {
    ChangeStyles(operation, *shape_, &ObjectState::outline, edit);
  } else {
    edit(style_);
  }
}

OutlineStyle IVGOutline::Style() const {
  return shape_ ? CommonStyle(*shape_, &ObjectState::outline) : style_;
}

VGOutlineType IVGOutline::Type() const { return Style().type; }
IVGColor IVGOutline::Color() const { return Style().color; }

double IVGOutline::Width() const {
  const OutlineStyle style = Style();
  return style.type == VGOutlineType::None ? 0 : FromMillimetres(style.width);
}

void IVGOutline::SetWidth(double width) {
  const double millimetres = ToMillimetres(width);
  if (!(millimetres >= 0 && millimetres < kFarthest)) {
    throw HostError("An outline can't have this width.");
  }
  Change("SetWidth", [&](OutlineStyle& outline) {
    outline.type = VGOutlineType::Plain;
    outline.width = millimetres;
  });
}

void IVGOutline::SetColor(const IVGColor& color) {
  Change("SetColor", [&](OutlineStyle& outline) {
    outline.type = VGOutlineType::Plain;
    outline.color = color;
  });
}

void IVGOutline::SetCap(VGCap cap) {
  Change("SetCap", [&](OutlineStyle& outline) { outline.cap = cap; });
}

void IVGOutline::SetJoin(VGJoin join) {
  Change("SetJoin", [&](OutlineStyle& outline) { outline.join = join; });
}

void IVGOutline::SetArrows(int start, int end) {
  for (const int arrow : {start, end}) {
    if (arrow != 0 && arrow != 3 && arrow != 4) throw HostError("There is no such arrowhead.");
  }
  Change("SetArrows", [&](OutlineStyle& outline) {
    outline.startArrow = static_cast<std::uint8_t>(start);
    outline.endArrow = static_cast<std::uint8_t>(end);
  });
}

void IVGOutline::Remove() {
  Change("Remove", [](OutlineStyle& outline) {
    outline = {};
    outline.type = VGOutlineType::None;
  });
}

void IVGOutline::Assign(const IVGOutline& other) {
  const OutlineStyle style = other.Style();
  if (style.type == VGOutlineType::Other) return;
  Change("Assign", [&](OutlineStyle& outline) { outline = style; });
}

// A group answers with the value of its frontmost member.
double IVGShape::Transparency() const {
  const Drawing& drawing = OpenDrawing();
  ShapeId id = id_;
  while (drawing.State(id).type == VGShapeType::Group) id = drawing.Links(id).front;
  return drawing.State(id).transparency;
}

void IVGShape::SetTransparency(double percent) const {
  const Operation operation("SetTransparency");
  if (!(percent >= 0 && percent <= 100)) throw HostError("Transparency lies between 0 and 100 %.");
  Drawing& drawing = OpenDrawing();
  for (const ShapeId id : drawing.WithMembers(id_)) {
    const ObjectState& state = drawing.State(id);
    if (state.curve && state.transparency != percent) drawing.Change(id).transparency = percent;
  }
}
