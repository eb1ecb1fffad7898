/*
 * Holds the drawing as a tree of pages, layers and shapes, together with its selection and undo
 * history. Editing happens inside an Operation: Change remembers an object's old state once and
 * hands out a copy to write to. When the outermost Operation ends, the remembered states become an
 * undo step, join the open group or, if an exception is leaving, are swapped back. Undo and redo
 * are the same exchange run on the same record. Revision numbers and a bounded log tell callers
 * what changed since they last looked.
 */
#include "host/Drawing.h"

#include <algorithm>
#include <deque>
#include <exception>
#include <map>
#include <utility>

namespace {

// Ids are never used twice, also not by the next drawing.
ShapeId NextId() {
  static ShapeId last = kNoShape;
  return ++last;
}

using StateRef = std::shared_ptr<ObjectState>;
using SelectionRef = std::shared_ptr<std::vector<ShapeId>>;  // the shape selected last stands LAST

// The states that some work replaced: enough to take it back, and once taken back, to do it again.
struct Changes {
  std::vector<std::pair<ShapeId, StateRef>> states;  // null: the object did not exist
  SelectionRef selection;
};

struct Step {
  std::uint64_t id = 0;
  Drawing::StepInfo info;
  Changes changes;
};

// The transparent comparison lets a string_view be looked up without building a string.
std::map<std::string, int, std::less<>>& CallCounts() {
  static std::map<std::string, int, std::less<>> counts;
  return counts;
}

std::map<std::string, int, std::less<>>& CallsToFail() {  // how many calls are still to come
  static std::map<std::string, int, std::less<>> calls;
  return calls;
}

}  // namespace

// The slot of a deleted object stays, empty, so that undo can fill it again under the same id.
struct Drawing::Journal {
  struct Slot {
    StateRef state;               // null: deleted
    std::uint64_t operation = 0;  // the one that last remembered the state
    std::uint64_t step = 0;       // the undo step that last remembered the state
    bool selected = false;
  };

  ShapeId first = 0;  // the id of slots[0]
  std::vector<Slot> slots;
  SelectionRef selection = std::make_shared<std::vector<ShapeId>>();

  std::uint64_t operationNumber = 0;
  int depth = 0;      // of operations
  Changes operation;  // what the running one has replaced

  std::uint64_t stepNumber = 0;
  std::optional<Step> group;  // the open one
  std::vector<Step> done;     // newest last
  std::vector<Step> undone;   // the next one last

  std::uint64_t revision = 0;
  std::deque<std::pair<std::uint64_t, ShapeId>> log;  // oldest first
  std::uint64_t logStart = 0;                         // nothing is known of changes up to here

  ShapeId activePage = kNoShape;
  std::map<ShapeId, ShapeId> activeLayers;  // by page

  // Ids only rise, so the place follows from the id: with first at 40, id 43 is slots[3].
  Slot* Find(ShapeId id) {
    return id >= first && id - first < slots.size() ? &slots[id - first] : nullptr;
  }
  // A new id grows the table, which can move the slots, so don't keep a Slot reference across such
  // a call. Ids given out before this drawing existed lie below first.
  Slot& At(ShapeId id) {
    if (id < first) throw HostError("This object belongs to a drawing that is closed.");
    if (id - first >= slots.size()) slots.resize(id - first + 1);
    return slots[id - first];
  }

  void Log(ShapeId id) {
    constexpr std::size_t kLongest = 4096;
    log.emplace_back(revision, id);
    if (log.size() > kLongest) {
      // Others of the same revision may remain, but the set is no longer complete. Once an entry
      // of revision 12 is dropped, changes since 12 are still known, those since 11 are not.
      logStart = log.front().first;
      log.pop_front();
    }
  }

  // The flags mirror the list, so that IsSelected needn't search it.
  void SetSelected(const SelectionRef& next) {
    if (next == selection) return;
    for (const ShapeId id : *selection) At(id).selected = false;
    selection = next;
    for (const ShapeId id : *selection) At(id).selected = true;
  }

  // Exchanges the drawing's states with the remembered ones.
  void Swap(Changes& changes) {
    ++revision;
    // Running this twice restores what was there, so one record serves both undo and redo. An id
    // stands in a record only once, so the order of the exchanges doesn't matter.
    for (auto& [id, state] : changes.states) {
      std::swap(At(id).state, state);
      Log(id);
    }
    if (changes.selection) {
      const SelectionRef now = selection;
      SetSelected(changes.selection);
      changes.selection = now;
    }
  }

  void OpenStep(std::string_view name) {
    group.emplace();
    group->id = ++stepNumber;
    group->info = {std::string(name), true};
    // Sharing the list is enough: OwnSelection copies it before the next change.
    group->changes.selection = selection;
  }

  void CloseStep() {
    group->info.empty = group->changes.states.empty();
    done.push_back(std::move(*group));
    group.reset();
    undone.clear();
  }

  // What the operation replaced becomes part of the open step, unless the step knows an older
  // state.
  void Commit() {
    for (auto& [id, state] : operation.states) {
      Slot& slot = At(id);
      Log(id);
      // Undoing a group must lead back to its start. If two operations take an object from A to B
      // and then to C, the step keeps A and drops B.
      if (slot.step == group->id) continue;
      slot.step = group->id;
      group->changes.states.emplace_back(id, std::move(state));
    }
    // This also drops the operation's selection; the step has had its own since it was opened.
    operation = {};
  }

  // A selection that something else still remembers is copied before it changes.
  std::vector<ShapeId>& OwnSelection() {
    ++revision;
    // Only the first change in an operation remembers the selection. The reference this adds
    // forces the copy below.
    if (depth > 0 && !operation.selection) operation.selection = selection;
    if (selection.use_count() > 1) selection = std::make_shared<std::vector<ShapeId>>(*selection);
    return *selection;
  }
};

Drawing::Drawing() : Drawing(TRectDbl{0, 297, 210, 0}) {}

Drawing::Drawing(const TRectDbl& page) : journal_(std::make_unique<Journal>()) {
  ObjectState document;
  document.kind = ObjectKind::kDocument;
  root_ = NextId();
  // Must be set before At is called, which refuses smaller ids.
  journal_->first = root_;
  journal_->At(root_).state = std::make_shared<ObjectState>(std::move(document));
  {
    // The drawing is passed explicitly, as it can't be the open one while it is being constructed.
    Operation operation(*this, "New");
    ObjectState first;
    first.kind = ObjectKind::kPage;
    first.page = page;
    const ShapeId pageId = Add(std::move(first), root_);
    ObjectState layer;
    layer.kind = ObjectKind::kLayer;
    layer.name = "Layer 1";
    Add(std::move(layer), pageId);
    journal_->activePage = pageId;
  }
  journal_->done.clear();  // the empty drawing is where undo ends
}

Drawing::~Drawing() = default;

const ObjectState* Drawing::Find(ShapeId id) const {
  const Journal::Slot* slot = journal_->Find(id);
  return slot ? slot->state.get() : nullptr;
}

const ObjectState& Drawing::State(ShapeId id) const {
  const ObjectState* state = Find(id);
  if (!state) throw HostError(id == kNoShape ? "There is no object." : "This object was deleted.");
  return *state;
}

// The first call in an operation moves the old state into the record and puts a copy in the slot;
// later calls return that same copy. The reference points to the state, not the slot, so it
// survives growth of the table.
ObjectState& Drawing::Change(ShapeId id) {
  if (journal_->depth == 0)
    throw std::logic_error("A change outside an operation can't be undone.");
  State(id);
  Journal::Slot& slot = journal_->At(id);
  if (slot.operation != journal_->operationNumber) {
    slot.operation = journal_->operationNumber;
    StateRef copy = std::make_shared<ObjectState>(*slot.state);
    journal_->operation.states.emplace_back(id, std::exchange(slot.state, std::move(copy)));
  }
  return *slot.state;
}

ShapeId Drawing::Add(ObjectState state, ShapeId parent) {
  State(parent);
  const ShapeId id = NextId();
  Journal::Slot& slot = journal_->At(id);
  // Marks the object as remembered, so that Change won't record it again. The null recorded next
  // makes undo delete it.
  slot.operation = journal_->operationNumber;
  journal_->operation.states.emplace_back(id, nullptr);
  state.links = {};
  slot.state = std::make_shared<ObjectState>(std::move(state));
  LinkInFront(id, parent);
  return id;
}

ShapeId Drawing::AddBehind(ObjectState state, ShapeId sibling) {
  const ShapeId id = Add(std::move(state), State(sibling).links.parent);
  PlaceBehind(id, sibling);
  return id;
}

// Siblings form a list linked both ways, whose ends the parent holds. With A behind B, adding C
// sets C.behind to B, B.inFront to C and the parent's front to C, while its back stays A. An
// object that already has a place must be unlinked first.
void Drawing::LinkInFront(ShapeId id, ShapeId parent) {
  const ShapeId front = State(parent).links.front;
  ObjectLinks& links = Change(id).links;
  links.parent = parent;
  links.behind = front;
  links.inFront = kNoShape;
  if (front != kNoShape) Change(front).links.inFront = id;
  ObjectLinks& holder = Change(parent).links;
  holder.front = id;
  if (holder.back == kNoShape) holder.back = id;
}

void Drawing::LinkBehind(ShapeId id, ShapeId sibling) {
  // A copy, because changing the sibling overwrites the link behind it, which is still needed
  // afterwards.
  const ObjectLinks next = State(sibling).links;
  ObjectLinks& links = Change(id).links;
  links.parent = next.parent;
  links.inFront = sibling;
  links.behind = next.behind;
  Change(sibling).links.behind = id;
  if (next.behind != kNoShape) {
    Change(next.behind).links.inFront = id;
  } else {
    Change(next.parent).links.back = id;
  }
}

// Leaves the object's own links as they were, so the caller must link it anew or delete it. Where
// it has no neighbour on one side, the parent's end moves instead.
void Drawing::Unlink(ShapeId id) {
  const ObjectLinks links = State(id).links;
  if (links.behind != kNoShape) {
    Change(links.behind).links.inFront = links.inFront;
  } else {
    Change(links.parent).links.back = links.inFront;
  }
  if (links.inFront != kNoShape) {
    Change(links.inFront).links.behind = links.behind;
  } else {
    Change(links.parent).links.front = links.behind;
  }
}

namespace {

bool IsEmptyGroup(const ObjectState& state) {
  return state.kind == ObjectKind::kShape && state.type == VGShapeType::Group &&
         state.links.front == kNoShape;
}

}  // namespace

void Drawing::MoveInto(ShapeId id, ShapeId parent) {
  const ShapeId before = State(id).links.parent;
  Unlink(id);
  LinkInFront(id, parent);
  // Checked only after linking: moving the sole member of a group within that group must not
  // remove the group.
  if (IsEmptyGroup(State(before))) Remove(before);
}

void Drawing::PlaceBehind(ShapeId id, ShapeId sibling) {
  if (id == sibling || State(sibling).links.behind == id) return;
  const ShapeId before = State(id).links.parent;
  Unlink(id);
  LinkBehind(id, sibling);
  if (IsEmptyGroup(State(before))) Remove(before);
}

void Drawing::Remove(ShapeId id) {
  const ShapeId parent = State(id).links.parent;
  Unlink(id);
  // The whole subtree is collected before any of it is deleted, since Children reads living
  // states. An index is used because the vector grows during the loop.
  std::vector<ShapeId> doomed{id};
  for (std::size_t i = 0; i < doomed.size(); ++i) {
    const std::vector<ShapeId> children = Children(doomed[i]);
    doomed.insert(doomed.end(), children.begin(), children.end());
  }
  for (const ShapeId dead : doomed) {
    Deselect(dead);
    // Remembers the state, links included, before the slot is emptied; undo thus brings back the
    // subtree in its old order.
    Change(dead);
    journal_->At(dead).state.reset();
  }
  // Continues upwards as long as this leaves another group empty.
  if (IsEmptyGroup(State(parent))) Remove(parent);
}

std::vector<ShapeId> Drawing::Children(ShapeId parent) const {
  std::vector<ShapeId> children;
  for (ShapeId id = State(parent).links.back; id != kNoShape; id = State(id).links.inFront) {
    children.push_back(id);
  }
  return children;
}

// Lists each object before its members, and members from front to back: a group with A behind B
// gives group, B, A. Where nothing lies behind, it climbs until something does. Reaching top again
// ends the walk, so the siblings of top are never entered.
std::vector<ShapeId> Drawing::WithMembers(ShapeId top) const {
  std::vector<ShapeId> shapes{top};
  ShapeId id = top;
  while (true) {
    const ObjectState* state = &State(id);
    if (state->links.front != kNoShape) {
      id = state->links.front;
    } else {
      while (id != top && state->links.behind == kNoShape) {
        id = state->links.parent;
        state = &State(id);
      }
      if (id == top) return shapes;
      id = state->links.behind;
    }
    shapes.push_back(id);
  }
}

ShapeId Drawing::LayerOf(ShapeId shape) const {
  while (State(shape).kind == ObjectKind::kShape) shape = State(shape).links.parent;
  return shape;
}

ShapeId Drawing::PageOf(ShapeId shapeOrLayer) const {
  return State(LayerOf(shapeOrLayer)).links.parent;
}

// Removal and undo don't update activePage, so it may name a page that is gone. Then the rearmost
// page counts.
ShapeId Drawing::ActivePage() const {
  return Find(journal_->activePage) ? journal_->activePage : State(root_).links.back;
}

ShapeId Drawing::ActiveLayer() const {
  const ShapeId page = ActivePage();
  const auto chosen = journal_->activeLayers.find(page);
  if (chosen != journal_->activeLayers.end()) {
    const ObjectState* layer = Find(chosen->second);
    // The chosen layer may have been deleted or moved since; then the front layer of the page
    // counts.
    if (layer && layer->links.parent == page) return chosen->second;
  }
  return State(page).links.front;
}

// Takes effect at once and is not part of the undo history. Activating a page keeps the layer last
// chosen on it.
void Drawing::Activate(ShapeId pageOrLayer) {
  const ObjectState& state = State(pageOrLayer);
  if (state.kind == ObjectKind::kPage) {
    journal_->activePage = pageOrLayer;
  } else {
    journal_->activePage = state.links.parent;
    journal_->activeLayers[state.links.parent] = pageOrLayer;
  }
}

std::vector<ShapeId> Drawing::Selection() const {
  return {journal_->selection->rbegin(), journal_->selection->rend()};
}

int Drawing::SelectionCount() const { return static_cast<int>(journal_->selection->size()); }

bool Drawing::IsSelected(ShapeId shape) const {
  const Journal::Slot* slot = journal_->Find(shape);
  return slot && slot->selected;
}

// Expects the order that Selection returns, the shape selected last coming first. From A, B, A it
// stores B, A, and Selection then returns A, B. Deleted objects are skipped.
void Drawing::SetSelection(std::vector<ShapeId> shapes) {
  // Called for its side effect: within an operation it remembers the old selection before an empty
  // one replaces it.
  journal_->OwnSelection();
  journal_->SetSelected(std::make_shared<std::vector<ShapeId>>());
  std::vector<ShapeId>& selection = journal_->OwnSelection();
  // Of a repeated entry the first one counts, so it is looked at from the front.
  for (const ShapeId id : shapes) {
    if (!Find(id) || IsSelected(id)) continue;
    journal_->At(id).selected = true;
    selection.push_back(id);
  }
  std::reverse(selection.begin(), selection.end());
}

void Drawing::Select(ShapeId shape) {
  State(shape);
  if (IsSelected(shape)) return;
  journal_->OwnSelection().push_back(shape);
  journal_->At(shape).selected = true;
}

void Drawing::Deselect(ShapeId shape) {
  if (!IsSelected(shape)) return;
  std::vector<ShapeId>& selection = journal_->OwnSelection();
  // Work goes through a selection from one of its ends.
  if (selection.back() == shape) {
    selection.pop_back();
  } else {
    selection.erase(std::find(selection.begin(), selection.end(), shape));
  }
  journal_->At(shape).selected = false;
}

// The successors take the place of the first replaced shape: with 5, 7, 9 selected, replacing 7
// and 9 by 12 and 13 gives 5, 12, 13. Call it before removing the shapes, as Remove deselects
// them, and after adding the successors, as SetSelection skips ids without an object.
void Drawing::ReplaceInSelection(std::vector<ShapeId> shapes,
                                 const std::vector<ShapeId>& successors) {
  if (std::none_of(shapes.begin(), shapes.end(), [&](ShapeId id) { return IsSelected(id); })) {
    return;
  }
  std::sort(shapes.begin(), shapes.end());
  std::vector<ShapeId> selection;
  bool placed = false;
  for (const ShapeId id : Selection()) {
    if (!std::binary_search(shapes.begin(), shapes.end(), id)) {
      selection.push_back(id);
    } else if (!std::exchange(placed, true)) {
      selection.insert(selection.end(), successors.begin(), successors.end());
    }
  }
  SetSelection(std::move(selection));
}

// Needs no operation and makes no undo step, but is logged, so ChangedSince reports it.
void Drawing::SetCurveQuietly(ShapeId shape, CurveRef curve) {
  State(shape);
  StateRef& state = journal_->At(shape).state;
  state = std::make_shared<ObjectState>(*state);  // undo steps may share the old one
  state->curve = std::move(curve);
  ++journal_->revision;
  journal_->Log(shape);
}

void Drawing::BeginGroup(std::string_view name) {
  if (journal_->group) throw HostError("An undo group is open already.");
  journal_->OpenStep(name);
}

void Drawing::EndGroup() {
  if (journal_->group) journal_->CloseStep();
}

void Drawing::CancelGroup() {
  if (!journal_->group) return;
  journal_->Swap(journal_->group->changes);
  // The record is dropped, so a cancelled group can't be redone.
  journal_->group.reset();
}

bool Drawing::InGroup() const { return journal_->group.has_value(); }

void Drawing::Undo(int steps) {
  if (journal_->group) {  // takes back what the group did so far, and leaves it open
    // Copied, because CancelGroup destroys the group. The new group has a new step number, so
    // marks left in the slots don't keep states from being recorded again.
    const std::string name = journal_->group->info.name;
    CancelGroup();
    BeginGroup(name);
    return;
  }
  for (; steps > 0 && !journal_->done.empty(); --steps) {
    Step step = std::move(journal_->done.back());
    journal_->done.pop_back();
    journal_->Swap(step.changes);
    journal_->undone.push_back(std::move(step));
  }
}

void Drawing::Redo(int steps) {
  for (; steps > 0 && !journal_->undone.empty() && !journal_->group; --steps) {
    Step step = std::move(journal_->undone.back());
    journal_->undone.pop_back();
    journal_->Swap(step.changes);
    journal_->done.push_back(std::move(step));
  }
}

namespace {

std::vector<Drawing::StepInfo> Infos(const std::vector<Step>& steps) {
  std::vector<Drawing::StepInfo> infos;
  for (auto step = steps.rbegin(); step != steps.rend(); ++step) infos.push_back(step->info);
  return infos;
}

}  // namespace

std::vector<Drawing::StepInfo> Drawing::Steps() const { return Infos(journal_->done); }
std::vector<Drawing::StepInfo> Drawing::RedoSteps() const { return Infos(journal_->undone); }

// The pointer leads into the history and holds only until steps are added or taken away.
const Drawing::StepInfo* Drawing::NextUndo() const {
  return journal_->done.empty() ? nullptr : &journal_->done.back().info;
}

const Drawing::StepInfo* Drawing::NextRedo() const {
  return journal_->undone.empty() ? nullptr : &journal_->undone.back().info;
}

// Step numbers start at 1, which leaves 0 for an empty history.
std::uint64_t Drawing::NewestStep() const {
  return journal_->done.empty() ? 0 : journal_->done.back().id;
}

int Drawing::TouchedStates() const {
  return journal_->done.empty() ? 0 : static_cast<int>(journal_->done.back().changes.states.size());
}

std::uint64_t Drawing::Revision() const { return journal_->revision; }

// Without a value, the log no longer reaches back far enough and anything may have changed. An
// empty list means that no logged change followed; the revision may still have risen through the
// selection.
std::optional<std::vector<ShapeId>> Drawing::ChangedSince(std::uint64_t revision) const {
  if (revision < journal_->logStart) return std::nullopt;
  std::vector<ShapeId> changed;
  for (auto entry = journal_->log.rbegin(); entry != journal_->log.rend(); ++entry) {
    // Revisions never fall along the log, so the first old entry ends the search.
    if (entry->first <= revision) break;
    changed.push_back(entry->second);
  }
  std::sort(changed.begin(), changed.end());
  changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
  return changed;
}

namespace {

std::unique_ptr<Drawing>& TheDrawing() {
  static std::unique_ptr<Drawing> drawing;
  return drawing;
}

}  // namespace

Drawing* FindDrawing() { return TheDrawing().get(); }

Drawing& OpenDrawing() {
  if (!TheDrawing()) throw HostError("There is no open document.");
  return *TheDrawing();
}

// Destroys the previous drawing, so pointers from FindDrawing end here. Null leaves no document
// open.
void ReplaceDrawing(std::unique_ptr<Drawing> drawing) { TheDrawing() = std::move(drawing); }

Operation::Operation(std::string_view name) : Operation(OpenDrawing(), name) {}

// Only the outermost operation is counted, can be made to fail and leads to an undo step. Inner
// ones share its record.
Operation::Operation(Drawing& drawing, std::string_view name)
    : drawing_(drawing),
      outermost_(drawing.journal_->depth == 0),
      exceptions_(std::uncaught_exceptions()) {
  Drawing::Journal& journal = *drawing.journal_;
  if (outermost_) {
    const auto counted = CallCounts().find(name);
    if (counted != CallCounts().end()) {
      ++counted->second;
    } else {
      CallCounts().emplace(name, 1);
    }
    if (!CallsToFail().empty()) {
      const auto failing = CallsToFail().find(name);
      // After Fail with 2, the first call lowers the number to 1 and the second to 0, which
      // throws. The entry is erased, so the third call works again.
      if (failing != CallsToFail().end() && --failing->second == 0) {
        CallsToFail().erase(failing);
        throw HostError("The drawing refused: " + std::string(name));
      }
    }
    ++journal.operationNumber;
    ++journal.revision;
  }
  // Raised last: if the constructor throws, no destructor runs to lower it.
  ++journal.depth;
}

Operation::~Operation() {
  Drawing::Journal& journal = *drawing_.journal_;
  --journal.depth;
  if (!outermost_) return;
  // A higher count than at the start means that an exception is leaving this scope. An operation
  // begun during unwinding starts at 1 and still commits if it ends normally.
  if (std::uncaught_exceptions() > exceptions_) {
    journal.Swap(journal.operation);
    journal.operation = {};
  } else if (journal.group) {
    journal.Commit();
  } else if (!journal.operation.states.empty()) {
    const SelectionRef before = journal.operation.selection;
    journal.OpenStep({});
    // OpenStep took the present selection, but undo must restore the one from before the
    // operation.
    if (before) journal.group->changes.selection = before;
    journal.Commit();
    journal.CloseStep();
  } else {
    // A change of the selection alone makes no undo step.
    journal.operation = {};
  }
}

void Operation::Fail(std::string_view name, int n) { CallsToFail()[std::string(name)] = n; }

int Operation::Calls(std::string_view name) {
  const auto counted = CallCounts().find(name);
  return counted == CallCounts().end() ? 0 : counted->second;
}

void Operation::ResetCalls() {
  CallCounts().clear();
  CallsToFail().clear();
}

namespace {

constexpr double kInch = 25.4;

// Millimetres per unit; a unit not listed counts as one millimetre.
double UnitLength(VGUnit unit) {
  switch (unit) {
    case VGUnit::Inch:
      return kInch;
    case VGUnit::Millimetre:
      return 1;
    case VGUnit::Centimetre:
      return 10;
    case VGUnit::Metre:
      return 1000;
  }
  return 1;
}

double DocumentUnit() {
  const Drawing* drawing = FindDrawing();
  return drawing ? UnitLength(drawing->unit) : 1;
}

}  // namespace

// With inches as the unit, 2 becomes 50.8. Without an open drawing the factor is 1 and values pass
// unchanged.
double ToMillimetres(double value) { return value * DocumentUnit(); }
double FromMillimetres(double value) { return value / DocumentUnit(); }

TNodeSimple ToMillimetres(TNodeSimple point) {
  const double unit = DocumentUnit();
  return {point.X * unit, point.Y * unit};
}

TNodeSimple FromMillimetres(TNodeSimple point) {
  const double unit = DocumentUnit();
  return {point.X / unit, point.Y / unit};
}

TRectDbl FromMillimetres(const TRectDbl& box) {
  const double unit = DocumentUnit();
  return {box.Left / unit, box.Top / unit, box.Right / unit, box.Bottom / unit};
}
