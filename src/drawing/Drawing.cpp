// The tree of a drawing's objects. Selection and undo steps are in DrawingSteps.cpp.
#include "drawing/Drawing.h"

#include <algorithm>

#include "curves/CurveMeasure.h"
#include "drawing/Journal.h"
#include "drawing/Paragraphs.h"

namespace {

// No id is used twice, even across drawings, so that a stale reference never names a new object.
ShapeId NextId() {
  static ShapeId last = kNoShape;
  return ++last;
}

// New heights leave this much room, so that others can later be put in between.
constexpr std::int64_t kHeightStep = 1 << 20;

}  // namespace

Drawing::Drawing() : Drawing(TRectDbl{0, 297, 210, 0}) {}

Drawing::Drawing(const TRectDbl& page) : root_(NextId()) {
  journal_ = std::make_unique<Journal>(root_);
  {
    Operation operation(*this, "New");
    ObjectState document;
    document.kind = ObjectKind::kDocument;
    journal_->Make(root_, std::move(document));
    activePage_ = AddPage(page);
  }
  journal_->ForgetSteps();  // the empty drawing is where undo ends
}

Drawing::~Drawing() = default;

const ObjectState* Drawing::Find(ShapeId id) const { return journal_->Find(id); }

const ObjectState& Drawing::State(ShapeId id) const {
  const ObjectState* state = Find(id);
  if (!state) throw HostError(id == kNoShape ? "There is no object." : "This object was deleted.");
  return *state;
}

const ObjectLinks& Drawing::Links(ShapeId id) const {
  State(id);
  return journal_->Links(id);
}

ObjectState& Drawing::Change(ShapeId id) {
  State(id);
  return journal_->Change(id);
}

CurveData* Drawing::OwnCurve(ShapeId id) {
  State(id);
  return journal_->Remembers(id) ? &Writable(journal_->ChangeQuietly(id).curve) : nullptr;
}

ShapeId Drawing::Add(ObjectState state, ShapeId parent) {
  State(parent);
  const ShapeId id = NextId();
  journal_->Make(id, std::move(state));
  Link(id, parent, kNoShape);
  return id;
}

ShapeId Drawing::AddBehind(ObjectState state, ShapeId sibling) {
  const ShapeId parent = Links(sibling).parent;
  const ShapeId id = NextId();
  state.isEffect = false;
  journal_->Make(id, std::move(state));
  Link(id, parent, sibling);
  return id;
}

ShapeId Drawing::AddCopy(const Drawing& from, ShapeId shape, ShapeId parent) {
  ObjectState state = from.State(shape);
  state.isEffect = false;
  const ShapeId copy = Add(std::move(state), parent);
  for (ShapeId id = from.Links(shape).back; id != kNoShape; id = from.Links(id).inFront) {
    const ShapeId child = AddCopy(from, id, copy);
    if (from.State(id).isEffect) Change(child).isEffect = true;
  }
  return copy;
}

ShapeId Drawing::AddPage(const TRectDbl& box) {
  ObjectState page;
  page.kind = ObjectKind::kPage;
  page.page = box;
  const ShapeId id = Add(std::move(page), root_);
  ObjectState layer;
  layer.kind = ObjectKind::kLayer;
  layer.name = "Layer 1";
  Add(std::move(layer), id);
  return id;
}

// Links the object directly behind `inFront`, or in front of all when that is kNoShape. A live
// contour is the backmost member of its group, so it becomes a plain one when something lands
// behind it.
void Drawing::Link(ShapeId id, ShapeId parent, ShapeId inFront) {
  ShapeId behind = Links(parent).front;
  std::int64_t height = behind == kNoShape ? 0 : Links(behind).height + kHeightStep;
  if (inFront != kNoShape) {
    if (State(inFront).isEffect) Change(inFront).isEffect = false;
    height = HeightBehind(inFront);
    behind = Links(inFront).behind;
  }
  ObjectLinks& links = journal_->ChangeLinks(id);
  links.parent = parent;
  links.behind = behind;
  links.inFront = inFront;
  links.height = height;
  (behind == kNoShape ? journal_->ChangeLinks(parent).back
                      : journal_->ChangeLinks(behind).inFront) = id;
  (inFront == kNoShape ? journal_->ChangeLinks(parent).front
                       : journal_->ChangeLinks(inFront).behind) = id;
}

void Drawing::Unlink(ShapeId id) {
  const ObjectLinks links = Links(id);
  (links.behind == kNoShape ? journal_->ChangeLinks(links.parent).back
                            : journal_->ChangeLinks(links.behind).inFront) = links.inFront;
  (links.inFront == kNoShape ? journal_->ChangeLinks(links.parent).front
                             : journal_->ChangeLinks(links.inFront).behind) = links.behind;
}

// Finds a free height directly behind a sibling. When there is none, the next n siblings in front
// are spread evenly, with the smallest n that leaves a gap of more than n between them. This keeps
// the average cost of an insertion low, wherever shapes are inserted.
std::int64_t Drawing::HeightBehind(ShapeId sibling) {
  const ShapeId behind = Links(sibling).behind;
  if (behind == kNoShape) return Links(sibling).height - kHeightStep;
  const std::int64_t floor = Links(behind).height;
  std::vector<ShapeId> crowded;
  std::int64_t room = 0;
  for (ShapeId next = sibling;; next = Links(next).inFront) {
    const auto places = static_cast<std::int64_t>(crowded.size()) + 1;
    room = next == kNoShape ? places * kHeightStep : Links(next).height - floor;
    if (room > places * places) break;
    crowded.push_back(next);
  }
  const std::int64_t step = room / (static_cast<std::int64_t>(crowded.size()) + 1);
  std::int64_t height = floor;
  for (const ShapeId id : crowded) journal_->ChangeLinks(id).height = height += step;
  return floor + (Links(sibling).height - floor) / 2;
}

void Drawing::CheckPlace(ShapeId id, ShapeId parent) const {
  for (; parent != kNoShape; parent = Links(parent).parent) {
    if (parent == id) throw HostError("A shape can't be put into itself.");
  }
}

// A live contour that is taken from its group becomes a plain shape.
void Drawing::Relink(ShapeId id, ShapeId parent, ShapeId inFront) {
  const ObjectLinks before = Links(id);
  if (State(id).isEffect) Change(id).isEffect = false;
  if (id == inFront || (before.parent == parent && before.inFront == inFront)) return;
  CheckPlace(id, parent);
  Unlink(id);
  Link(id, parent, inFront);
  RemoveIfEmpty(before.parent);
}

void Drawing::MoveInto(ShapeId id, ShapeId parent) { Relink(id, parent, kNoShape); }

void Drawing::PlaceBehind(ShapeId id, ShapeId sibling) {
  Relink(id, Links(sibling).parent, sibling);
}

void Drawing::AttachEffect(ShapeId effect, ShapeId group) {
  if (State(group).type != VGShapeType::Group) {
    throw HostError("Only a group can have a live contour.");
  }
  Relink(effect, group, Links(group).back);
  Change(effect).isEffect = true;
}

ShapeId Drawing::EffectOf(ShapeId group) const {
  const ShapeId back = Links(group).back;
  return back != kNoShape && State(back).isEffect ? back : kNoShape;
}

std::vector<ShapeId> Drawing::ContentsOf(ShapeId container) const {
  std::vector<ShapeId> contents;
  if (!State(container).curve) return contents;
  for (ShapeId id = Links(container).back; id != kNoShape; id = Links(id).inFront) {
    contents.push_back(id);
  }
  return contents;
}

bool Drawing::IsAttached(ShapeId id) const { return State(Links(id).parent).curve != nullptr; }

// A live contour that is left alone is a plain shape.
void Drawing::RemoveIfEmpty(ShapeId group) {
  const ObjectState& state = State(group);
  const bool isGroup = state.kind == ObjectKind::kShape && state.type == VGShapeType::Group;
  const ShapeId front = Links(group).front;
  if (isGroup && front == kNoShape) {
    Remove(group);
  } else if (isGroup && State(front).isEffect) {
    Change(front).isEffect = false;
  }
}

void Drawing::Remove(ShapeId id) {
  const ShapeId parent = Links(id).parent;
  Unlink(id);
  for (const ShapeId dead : WithAttached(id)) {
    Deselect(dead);
    journal_->Delete(dead);
  }
  RemoveIfEmpty(parent);
}

std::vector<ShapeId> Drawing::Children(ShapeId parent) const {
  std::vector<ShapeId> children;
  for (ShapeId id = Links(parent).back; id != kNoShape; id = Links(id).inFront) {
    if (!IsAttached(id)) children.push_back(id);
  }
  return children;
}

std::vector<ShapeId> Drawing::FrontToBack(ShapeId parent) const {
  std::vector<ShapeId> children = Children(parent);
  std::reverse(children.begin(), children.end());
  return children;
}

namespace {

bool IsInReach(const ObjectState& layer) { return layer.visible && !layer.locked; }

}  // namespace

ShapeId Drawing::LayerInReach(ShapeId layer) {
  const ObjectState& state = State(layer);
  if (IsInReach(state)) return layer;
  const ShapeId page = PageOf(layer);
  for (const ShapeId other : FrontToBack(page)) {
    if (IsInReach(State(other)) && State(other).name == state.name) return other;
  }
  ObjectState twin;
  twin.kind = ObjectKind::kLayer;
  twin.name = state.name;
  return Add(std::move(twin), page);
}

std::vector<ShapeId> Drawing::Selectable(ShapeId page) const {
  std::vector<ShapeId> shapes;
  for (const ShapeId layer : FrontToBack(page)) {
    if (!IsInReach(State(layer))) continue;
    const std::vector<ShapeId> onLayer = FrontToBack(layer);
    shapes.insert(shapes.end(), onLayer.begin(), onLayer.end());
  }
  return shapes;
}

std::vector<ShapeId> Drawing::WithMembers(ShapeId top) const { return Subtree(top, false); }
std::vector<ShapeId> Drawing::WithAttached(ShapeId top) const { return Subtree(top, true); }

std::vector<ShapeId> Drawing::Subtree(ShapeId top, bool withAttached) const {
  const auto counts = [&](ShapeId id) {
    return id != kNoShape && (withAttached || !IsAttached(id));
  };
  std::vector<ShapeId> shapes{top};
  ShapeId id = top;
  while (true) {
    if (counts(Links(id).front)) {
      id = Links(id).front;
    } else {
      while (id != top && !counts(Links(id).behind)) id = Links(id).parent;
      if (id == top) return shapes;
      id = Links(id).behind;
    }
    shapes.push_back(id);
  }
}

bool Drawing::IsInFront(ShapeId shape, ShapeId other) const {
  const auto depth = [&](ShapeId id) {
    int count = 0;
    while ((id = Links(id).parent) != kNoShape) ++count;
    return count;
  };
  if (Links(shape).parent != Links(other).parent) {
    // The order is that of the two ancestors that are siblings.
    const int deeper = depth(shape) - depth(other);
    for (int i = 0; i < deeper; ++i) shape = Links(shape).parent;
    for (int i = 0; i < -deeper; ++i) other = Links(other).parent;
    if (shape == other) return deeper > 0;
    while (Links(shape).parent != Links(other).parent) {
      shape = Links(shape).parent;
      other = Links(other).parent;
    }
  }
  return Links(shape).height > Links(other).height;
}

std::vector<std::size_t> Drawing::BackToFront(const std::vector<ShapeId>& shapes) const {
  struct Place {
    std::size_t index;
    ShapeId parent;
    std::int64_t height;
  };
  std::vector<Place> places;
  places.reserve(shapes.size());
  for (const ShapeId id : shapes) {
    places.push_back({places.size(), Links(id).parent, Links(id).height});
  }
  const auto behind = [&](const Place& a, const Place& b) {
    if (a.parent == b.parent) return a.height < b.height;
    return IsInFront(shapes[b.index], shapes[a.index]);
  };
  std::stable_sort(places.begin(), places.end(), behind);
  std::vector<std::size_t> order;
  order.reserve(places.size());
  for (const Place& place : places) order.push_back(place.index);
  return order;
}

TRectDbl Drawing::BoxOf(ShapeId shape) const {
  const ObjectState& state = State(shape);
  if (state.type == VGShapeType::Group) {
    TRectDbl box = TRectDbl::Empty();
    for (const ShapeId id : WithMembers(shape)) {
      if (id != shape && State(id).curve) box.Grow(BoxOf(id));
    }
    return box;
  }
  if (state.box) return *state.box;
  TRectDbl box{state.place.e, state.place.f, state.place.e, state.place.f};  // a text of blanks
  if (const TextSource* paragraph = ParagraphOf(state)) {
    box = FrameBox(*paragraph, state.place);
  } else if (!state.curve->paths.empty()) {
    box = ::BoxOf(*state.curve);
  }
  if (!journal_->IsOpen(shape)) state.box = box;
  return box;
}

ShapeId Drawing::GroupOf(ShapeId shape) const {
  const ShapeId parent = Links(shape).parent;
  return State(parent).type == VGShapeType::Group ? parent : kNoShape;
}

std::vector<ShapeId> Drawing::Outermost(const std::vector<ShapeId>& shapes) const {
  if (shapes.empty()) return {};
  const auto [first, last] = std::minmax_element(shapes.begin(), shapes.end());
  const ShapeId lowest = *first;
  std::vector<bool> given(*last - lowest + 1);
  for (const ShapeId id : shapes) given[id - lowest] = true;
  const auto isGiven = [&](ShapeId id) { return id - lowest < given.size() && given[id - lowest]; };

  std::vector<ShapeId> outermost;
  std::vector<bool> taken(given.size());
  for (const ShapeId id : shapes) {
    ShapeId outer = Links(id).parent;
    while (outer != kNoShape && !isGiven(outer)) outer = Links(outer).parent;
    if (outer != kNoShape || taken[id - lowest]) continue;
    taken[id - lowest] = true;
    outermost.push_back(id);
  }
  return outermost;
}

ShapeId Drawing::LayerOf(ShapeId shape) const {
  while (State(shape).kind == ObjectKind::kShape) shape = Links(shape).parent;
  return shape;
}

ShapeId Drawing::PageOf(ShapeId shapeOrLayer) const { return Links(LayerOf(shapeOrLayer)).parent; }

ShapeId Drawing::ActivePage() const { return Find(activePage_) ? activePage_ : Links(root_).back; }

ShapeId Drawing::ActiveLayer() const {
  const ShapeId page = ActivePage();
  const auto chosen = activeLayers_.find(page);
  const bool there =
      chosen != activeLayers_.end() && Find(chosen->second) && Links(chosen->second).parent == page;
  if (there) return chosen->second;
  // Without a choice, new shapes go to the frontmost layer that is visible and not locked.
  for (const ShapeId layer : FrontToBack(page)) {
    if (IsInReach(State(layer))) return layer;
  }
  return Links(page).front;
}

void Drawing::Activate(ShapeId pageOrLayer) {
  if (State(pageOrLayer).kind == ObjectKind::kPage) {
    activePage_ = pageOrLayer;
  } else {
    activePage_ = Links(pageOrLayer).parent;
    activeLayers_[activePage_] = pageOrLayer;
  }
}
