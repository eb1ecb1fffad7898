// Shapes and ranges as parts of the drawing: names, layers, groups, stacking, selection.
#include <algorithm>

#include "drawing/Drawing.h"
#include "host/IVGDocument.h"
#include "host/IVGShape.h"

VGShapeType IVGShape::Type() const { return OpenDrawing().State(id_).type; }

std::string IVGShape::Name() const { return OpenDrawing().State(id_).name; }

void IVGShape::SetName(std::string_view name) const {
  Operation operation("SetName");
  if (Name() != name) OpenDrawing().Change(id_).name = name;
}

std::string IVGShape::Hyperlink() const { return OpenDrawing().State(id_).hyperlink; }

void IVGShape::SetHyperlink(std::string_view address) const {
  Operation operation("SetHyperlink");
  if (Hyperlink() != address) OpenDrawing().Change(id_).hyperlink = address;
}

IVGLayer IVGShape::Layer() const { return IVGLayer(OpenDrawing().LayerOf(id_)); }

void IVGShape::MoveToLayer(const IVGLayer& layer) const {
  Operation operation("MoveToLayer");
  OpenDrawing().MoveInto(id_, OpenDrawing().LayerInReach(layer.Id()));
}

IVGShapeRange IVGShape::Members() const { return IVGShapeRange(OpenDrawing().FrontToBack(id_)); }

IVGShape IVGShape::ParentGroup() const { return IVGShape(OpenDrawing().GroupOf(id_)); }

void IVGShape::PutInside(const IVGShape& container) const {
  Operation operation("PutInside");
  Drawing& drawing = OpenDrawing();
  if (!drawing.State(container.id_).curve) throw HostError("A group can't be a container.");
  const TNodeSimple way = container.Box().Centre() - Box().Centre();
  drawing.MoveInto(id_, container.id_);
  Move(way.X, way.Y);
  for (const ShapeId id : drawing.WithMembers(id_)) drawing.Deselect(id);
}

IVGShape IVGShape::Container() const {
  const Drawing& drawing = OpenDrawing();
  for (ShapeId id = id_; drawing.State(id).kind == ObjectKind::kShape;) {
    const ShapeId parent = drawing.Links(id).parent;
    if (drawing.State(parent).curve) return IVGShape(parent);
    id = parent;
  }
  return {};
}

IVGShapeRange IVGShape::Contents() const {
  std::vector<ShapeId> contents = OpenDrawing().ContentsOf(id_);
  std::ranges::reverse(contents);
  return IVGShapeRange(contents);
}

IVGShape IVGShape::Effect() const { return IVGShape(OpenDrawing().EffectOf(id_)); }

bool IVGShape::HasEffect() const { return static_cast<bool>(Effect()); }

IVGShapeRange IVGShape::SeparateEffect() const {
  Operation operation("SeparateEffect");
  Drawing& drawing = OpenDrawing();
  const IVGShape effect = Effect();
  if (!effect) throw HostError("This shape has no effect.");
  drawing.PlaceBehind(effect.id_, id_);
  return IVGShapeRange({effect, *this});
}

IVGShapeRange IVGShape::Ungroup(bool all) const {
  return IVGShapeRange(std::vector{*this}).Ungroup(all);
}

IVGShape IVGShape::Duplicate(double dx, double dy) const {
  return IVGShapeRange(std::vector{*this}).Duplicate(dx, dy).Shape(1);
}

void IVGShape::Delete() const { IVGShapeRange(std::vector{*this}).Delete(); }

bool IVGShape::IsInFrontOf(const IVGShape& other) const {
  return OpenDrawing().IsInFront(id_, other.id_);
}

void IVGShape::PlaceBehind(const IVGShape& other) const {
  Operation operation("PlaceBehind");
  OpenDrawing().PlaceBehind(id_, other.id_);
}

void IVGShape::BringToFront() const {
  Operation operation("BringToFront");
  OpenDrawing().MoveInto(id_, OpenDrawing().Links(id_).parent);
}

void IVGShape::AddToSelection() const {
  Operation operation("AddToSelection");
  OpenDrawing().Select(id_);
}

void IVGShape::RemoveFromSelection() const {
  Operation operation("RemoveFromSelection");
  OpenDrawing().State(id_);
  OpenDrawing().Deselect(id_);
}

bool IVGShape::Selected() const {
  OpenDrawing().State(id_);
  return OpenDrawing().IsSelected(id_);
}

std::vector<ShapeId> IVGShapeRange::Ids() const {
  std::vector<ShapeId> ids;
  ids.reserve(shapes_.size());
  for (const IVGShape& shape : shapes_) ids.push_back(shape.Id());
  return ids;
}

IVGShape IVGShapeRange::Shape(int index) const {
  if (index < 1 || index > Count()) throw HostError("There is no shape " + std::to_string(index));
  return shapes_[static_cast<std::size_t>(index) - 1];
}

void IVGShapeRange::Add(const IVGShapeRange& other) {
  const std::vector<IVGShape> added = other.shapes_;  // it may be this range
  shapes_.insert(shapes_.end(), added.begin(), added.end());
}

void IVGShapeRange::Remove(int index) {
  Shape(index);
  shapes_.erase(shapes_.begin() + index - 1);
}

IVGShapeRange IVGShapeRange::AllShapes() const {
  IVGShapeRange all;
  for (const IVGShape& shape : shapes_) {
    all.Add(IVGShapeRange(OpenDrawing().WithMembers(shape.Id())));
  }
  return all;
}

void IVGShapeRange::Select() const {
  Operation operation("Select");
  OpenDrawing().SetSelection(Ids());
}

IVGShapeRange IVGShapeRange::Duplicate(double dx, double dy) const {
  Operation operation("Duplicate");
  Drawing& drawing = OpenDrawing();
  const std::vector<ShapeId> sources = Ids();
  std::vector<ShapeId> copies(sources.size());
  for (const std::size_t i : drawing.BackToFront(sources)) {
    copies[i] = drawing.AddCopy(drawing, sources[i], drawing.LayerOf(sources[i]));
  }
  const IVGShapeRange range = IVGShapeRange(copies);
  if (dx != 0 || dy != 0) range.Move(dx, dy);
  return range;
}

void IVGShapeRange::Delete() const {
  Operation operation("Delete");
  Drawing& drawing = OpenDrawing();
  for (const ShapeId shape : drawing.Outermost(Ids())) drawing.Remove(shape);
}

IVGShape IVGShapeRange::Group() const {
  Operation operation("Group");
  if (shapes_.empty()) throw HostError("There is nothing to group.");
  Drawing& drawing = OpenDrawing();
  const std::vector<ShapeId> members = drawing.Outermost(Ids());
  const std::vector<std::size_t> order = drawing.BackToFront(members);
  ObjectState state;
  state.type = VGShapeType::Group;
  const ShapeId group = drawing.AddBehind(std::move(state), members[order.back()]);
  drawing.ReplaceInSelection(Ids(), {group});
  for (const std::size_t i : order) drawing.MoveInto(members[i], group);
  return IVGShape(group);
}

namespace {

// Lists what a group falls into, front to back.
void CollectParts(const Drawing& drawing, ShapeId group, bool all, std::vector<ShapeId>& parts) {
  for (const ShapeId member : drawing.FrontToBack(group)) {
    if (all && drawing.State(member).type == VGShapeType::Group) {
      CollectParts(drawing, member, all, parts);
    } else {
      parts.push_back(member);
    }
  }
}

}  // namespace

IVGShapeRange IVGShapeRange::Ungroup(bool all) const {
  Operation operation("Ungroup");
  Drawing& drawing = OpenDrawing();
  IVGShapeRange released;
  for (const ShapeId id : drawing.Outermost(Ids())) {
    const IVGShape shape(id);
    if (shape.Type() != VGShapeType::Group) {
      released.Add(shape);
      continue;
    }
    std::vector<ShapeId> parts;
    CollectParts(drawing, id, all, parts);
    drawing.ReplaceInSelection({shape.Id()}, parts);
    // The group goes with its last member.
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
      drawing.PlaceBehind(*part, shape.Id());
    }
    released.Add(IVGShapeRange(parts));
  }
  return released;
}
