// The selection and the undo steps of a drawing, both of which its journal stores.
#include <algorithm>

#include "drawing/Drawing.h"
#include "drawing/Journal.h"

namespace {

// New ranks leave this much room, so that the members of a selected group can later take its place.
constexpr Rank kRankStep = 1 << 12;

}  // namespace

std::vector<ShapeId> Drawing::Selection() const {
  std::vector<ShapeId> shapes;
  shapes.reserve(journal_->Selected().size());
  for (auto entry = journal_->Selected().rbegin(); entry != journal_->Selected().rend(); ++entry) {
    shapes.push_back(entry->second);
  }
  return shapes;
}

std::vector<ShapeId> Drawing::SelectionOnPage() const {
  std::vector<ShapeId> shapes = Selection();
  const ShapeId page = ActivePage();
  const bool isOnlyPage = Links(root_).back == Links(root_).front;
  if (!isOnlyPage) std::erase_if(shapes, [&](ShapeId shape) { return PageOf(shape) != page; });
  return shapes;
}

bool Drawing::IsSelected(ShapeId shape) const { return journal_->RankOf(shape) != 0; }

void Drawing::SetSelection(const std::vector<ShapeId>& shapes) {
  const auto& selected = journal_->Selected();
  const Rank before = selected.empty() ? 0 : selected.rbegin()->first;
  Rank rank = before;
  for (auto id = shapes.rbegin(); id != shapes.rend(); ++id) {
    if (Find(*id)) journal_->SetRank(*id, rank += kRankStep);
  }
  while (!selected.empty() && selected.begin()->first <= before) {
    journal_->SetRank(selected.begin()->second, 0);
  }
}

void Drawing::Select(ShapeId shape) {
  State(shape);  // refuses a deleted one
  if (IsSelected(shape)) return;
  const auto& selected = journal_->Selected();
  journal_->SetRank(shape, (selected.empty() ? 0 : selected.rbegin()->first) + kRankStep);
}

void Drawing::Deselect(ShapeId shape) {
  if (IsSelected(shape)) journal_->SetRank(shape, 0);
}

void Drawing::ReplaceInSelection(const std::vector<ShapeId>& shapes,
                                 const std::vector<ShapeId>& successors) {
  Rank place = 0;
  for (const ShapeId id : shapes) {
    place = std::max(place, journal_->RankOf(id));
    Deselect(id);
  }
  if (place == 0) return;
  const auto& selected = journal_->Selected();
  const auto next = selected.lower_bound(place);
  const Rank floor = next == selected.begin() ? 0 : std::prev(next)->first;
  const Rank step = (place - floor) / (successors.size() + 1);
  if (step > 0) {
    for (std::size_t i = 0; i < successors.size(); ++i) {
      journal_->SetRank(successors[i], place - i * step);
    }
    return;
  }
  // There are too few free ranks for the successors, so the whole selection is ranked anew.
  std::vector<ShapeId> all = Selection();
  const auto at = std::find_if(all.begin(), all.end(),
                               [&](ShapeId id) { return journal_->RankOf(id) < place; });
  all.insert(at, successors.begin(), successors.end());
  SetSelection(all);
}

void Drawing::SetCurveQuietly(ShapeId shape, CurveRef curve) {
  State(shape);
  journal_->ChangeQuietly(shape).curve = std::move(curve);
}

void Drawing::BeginGroup(std::string_view name) {
  if (InGroup()) throw HostError("An undo group is open already.");
  journal_->BeginGroup(name);
}

void Drawing::EndGroup() {
  if (InGroup()) journal_->EndGroup();
}

void Drawing::CancelGroup() {
  if (InGroup()) journal_->CancelGroup();
}

bool Drawing::InGroup() const { return journal_->Group().has_value(); }

bool Drawing::InChangedGroup() const {
  return InGroup() && !journal_->Group()->changes.OnlySelection();
}

void Drawing::Undo(int steps) {
  if (steps <= 0) return;
  if (InGroup()) {  // takes back what the group did so far, and leaves it open
    const std::string name = journal_->Group()->info.name;
    journal_->CancelGroup();
    journal_->BeginGroup(name);
    return;
  }
  for (; steps > 0 && !journal_->Done().empty(); --steps) {
    const std::vector<ShapeId> changed = journal_->Done().back().changes.Objects();
    journal_->Undo();
    TurnToChange(changed);
  }
}

void Drawing::Redo(int steps) {
  if (InGroup()) return;
  for (; steps > 0 && !journal_->Undone().empty(); --steps) {
    const std::vector<ShapeId> changed = journal_->Undone().back().changes.Objects();
    journal_->Redo();
    TurnToChange(changed);
  }
}

// Every shape that comes, goes or moves has also changed the links of its layer or its neighbours.
void Drawing::TurnToChange(const std::vector<ShapeId>& changed) {
  // Before the user made the page that is gone, the work was where the selection lies again.
  if (activePage_ != kNoShape && !Find(activePage_)) {
    const std::vector<ShapeId> selected = Selection();
    if (!selected.empty()) Activate(PageOf(selected.front()));
  }
  ShapeId elsewhere = kNoShape;
  for (const ShapeId id : changed) {
    const ObjectState* state = Find(id);
    if (!state || state->kind == ObjectKind::kDocument || state->kind == ObjectKind::kPage)
      continue;
    const ShapeId page = PageOf(id);
    if (page == ActivePage()) return;
    elsewhere = page;
  }
  if (elsewhere != kNoShape) Activate(elsewhere);
}

std::vector<Drawing::StepInfo> Drawing::Steps() const {
  std::vector<StepInfo> infos;
  for (auto step = journal_->Done().rbegin(); step != journal_->Done().rend(); ++step) {
    infos.push_back(step->info);
  }
  return infos;
}

namespace {

const Journal::Step* NextChange(const std::vector<Journal::Step>& steps) {
  const auto next = std::find_if(steps.rbegin(), steps.rend(),
                                 [](const Journal::Step& step) { return !step.info.empty; });
  return next == steps.rend() ? nullptr : &*next;
}

}  // namespace

bool Drawing::UndoChange() {
  const Journal::Step* change = NextChange(journal_->Done());
  if (!change || InGroup()) return false;
  Undo(static_cast<int>(&journal_->Done().back() - change) + 1);
  return true;
}

bool Drawing::RedoChange() {
  const Journal::Step* change = NextChange(journal_->Undone());
  if (!change || InGroup()) return false;
  Redo(static_cast<int>(&journal_->Undone().back() - change) + 1);
  return true;
}

const Drawing::StepInfo* Drawing::ChangeToUndo() const {
  const Journal::Step* change = NextChange(journal_->Done());
  return change ? &change->info : nullptr;
}

const Drawing::StepInfo* Drawing::ChangeToRedo() const {
  const Journal::Step* change = NextChange(journal_->Undone());
  return change ? &change->info : nullptr;
}

void Drawing::ForgetSteps() { journal_->ForgetSteps(); }

std::uint64_t Drawing::NewestStep() const {
  return journal_->Done().empty() ? 0 : journal_->Done().back().id;
}

std::uint64_t Drawing::NewestChange() const {
  const Journal::Step* change = NextChange(journal_->Done());
  return change ? change->id : 0;
}

std::uint64_t Drawing::StepJustMade() const { return journal_->StepJustMade(); }

int Drawing::TouchedStates() const {
  return journal_->Done().empty() ? 0
                                  : static_cast<int>(journal_->Done().back().changes.states.size());
}

std::uint64_t Drawing::Revision() const { return journal_->Revision(); }

std::optional<std::vector<ShapeId>> Drawing::ChangedSince(std::uint64_t revision) const {
  return journal_->ChangedSince(revision);
}
