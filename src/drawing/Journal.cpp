#include "drawing/Journal.h"

#include <algorithm>
#include <stdexcept>

namespace {

// No two steps share a number, also not those of different drawings.
std::uint64_t NextStepNumber() {
  static std::uint64_t last = 0;
  return ++last;
}

}  // namespace

Journal::Journal(ShapeId first) : first_(first) { loose_.id = NextStepNumber(); }

Rank Journal::RankOf(ShapeId id) const {
  const Slot* slot = FindSlot(id);
  return slot ? slot->rank.value : 0;
}

// Records the old value unless this operation has done so already, and tells whether it did. A
// state is moved into the record, which leaves the cell empty.
template <class Value>
bool Journal::Remember(ShapeId id, Cell<Value>& cell, OldValues<Value>& old) {
  if (depth_ == 0) throw std::logic_error("A change outside an operation can't be undone.");
  if (cell.operation == operationNumber_) return false;
  cell.operation = operationNumber_;
  old.emplace_back(id, std::move(cell.value));
  return true;
}

void Journal::Make(ShapeId id, ObjectState state) {
  const std::size_t block = (id - first_) / kBlockSize;
  if (block >= blocks_.size()) blocks_.resize(block + 1);
  if (!blocks_[block]) blocks_[block] = std::make_unique<Block>();
  Cell<StateRef>& cell = At(id).state;
  Remember(id, cell, operation_.states);
  cell.value = std::make_unique<ObjectState>(std::move(state));
  cell.value->box.reset();
}

ObjectState& Journal::Change(ShapeId id) {
  Cell<StateRef>& cell = At(id).state;
  if (Remember(id, cell, operation_.states)) {
    cell.value = std::make_unique<ObjectState>(*operation_.states.back().second);
    cell.value->box.reset();
  }
  return *cell.value;
}

bool Journal::IsOpen(ShapeId id) const {
  return depth_ > 0 && At(id).state.operation == operationNumber_;
}

ObjectLinks& Journal::ChangeLinks(ShapeId id) {
  Cell<ObjectLinks>& cell = At(id).links;
  Remember(id, cell, operation_.links);
  return cell.value;
}

void Journal::SetRank(ShapeId id, Rank rank) {
  Cell<Rank>& cell = At(id).rank;
  Remember(id, cell, operation_.ranks);
  if (cell.value != 0) selected_.erase(cell.value);
  if (rank != 0) selected_.emplace_hint(selected_.end(), rank, id);
  cell.value = rank;
}

void Journal::Delete(ShapeId id) {
  Cell<StateRef>& cell = At(id).state;
  Remember(id, cell, operation_.states);
  cell.value.reset();
  ChangeLinks(id) = {};
}

bool Journal::Remembers(ShapeId id) const {
  const Cell<StateRef>& cell = At(id).state;
  return cell.operation == operationNumber_ || (depth_ == 1 && group_ && cell.step == group_->id);
}

ObjectState& Journal::ChangeQuietly(ShapeId id) {
  ++revision_;
  Log(id);
  At(id).state.value->box.reset();
  return *At(id).state.value;
}

void Journal::BeginOperation() {
  if (depth_++ == 0) ++operationNumber_;
}

void Journal::EndOperation(std::string_view name, bool failed) {
  if (--depth_ > 0) return;
  if (failed) {
    TakeBack(operation_);
    return;
  }
  Prune(operation_);
  if (group_) {
    Commit(*group_);
  } else if (operation_.OnlySelection()) {
    Commit(loose_);
  } else {
    BeginGroup(name);
    Commit(*group_);
    EndGroup();
  }
}

template <class Value>
void Journal::Pass(OldValues<Value>& from, Cell<Value> Slot::*cell, OldValues<Value>& to,
                   std::uint64_t step) {
  for (auto& [id, old] : from) {
    if (std::exchange((At(id).*cell).step, step) != step) to.emplace_back(id, std::move(old));
  }
  from.clear();
}

void Journal::Commit(Step& step) {
  if (operation_.OnlySelection() && operation_.ranks.empty()) return;
  Log(operation_);
  Pass(operation_.states, &Slot::state, step.changes.states, step.id);
  Pass(operation_.links, &Slot::links, step.changes.links, step.id);
  Pass(operation_.ranks, &Slot::rank, step.changes.ranks, step.id);
}

// An object may be in the list twice, so undo must go through it backwards and redo forwards.
template <class Value>
void Journal::Exchange(OldValues<Value>& old, Cell<Value> Slot::*cell) {
  std::reverse(old.begin(), old.end());
  for (auto& [id, value] : old) std::swap((At(id).*cell).value, value);
}

void Journal::Exchange(Changes& changes) {
  for (const auto& [id, rank] : changes.ranks) selected_.erase(RankOf(id));
  Exchange(changes.states, &Slot::state);
  Exchange(changes.links, &Slot::links);
  Exchange(changes.ranks, &Slot::rank);
  for (const auto& [id, rank] : changes.ranks) {
    if (RankOf(id) != 0) selected_.emplace(RankOf(id), id);
  }
}

// Undoes the changes and drops their records, so that they can't be redone.
void Journal::TakeBack(Changes& changes) {
  Exchange(changes);
  Log(changes);
  Forget(changes);
  changes = {};
}

void Journal::Lose(ShapeId id) {
  Slot* slot = FindSlot(id);
  if (!slot || std::exchange(slot->lost, true)) return;
  std::unique_ptr<Block>& block = blocks_[(id - first_) / kBlockSize];
  if (++block->lost == kBlockSize) block.reset();
}

// The records are about to be dropped. Objects that they name and that don't exist now can never
// come back, unless the step `newer` deleted them and may still be undone.
void Journal::Forget(const Changes& changes, const Step* newer) {
  for (const auto& [id, state] : changes.states) {
    const Slot* slot = FindSlot(id);
    const bool isThere = slot && slot->state.value;
    if (!isThere && !(slot && newer && slot->state.step == newer->id)) Lose(id);
  }
}

// Drops the records of values that are as they were, and of objects that were made and deleted
// again.
void Journal::Prune(Changes& changes) {
  std::erase_if(changes.links, [&](const auto& old) { return old.second == Links(old.first); });
  std::erase_if(changes.ranks, [&](const auto& old) { return old.second == RankOf(old.first); });
  std::erase_if(changes.states, [&](const auto& old) {
    const bool cameAndWent = !old.second && !Find(old.first);
    if (cameAndWent) Lose(old.first);
    return cameAndWent;
  });
}

void Journal::RequireIdle() const {
  if (depth_ > 0) throw std::logic_error("An operation can't open, end or undo steps.");
}

void Journal::BeginGroup(std::string_view name) {
  RequireIdle();
  justMade_ = 0;
  group_.emplace();
  group_->id = NextStepNumber();
  group_->info.name = name;
}

void Journal::EndGroup() {
  ++revision_;  // Whoever shows the steps must hear of a new one.
  for (const Step& step : undone_) Forget(step.changes, &*group_);
  undone_.clear();
  SettleSelection();
  Prune(group_->changes);
  group_->info.empty = group_->changes.OnlySelection();
  justMade_ = group_->id;
  done_.push_back(std::move(*group_));
  group_.reset();
}

void Journal::CancelGroup() {
  RequireIdle();
  TakeBack(group_->changes);
  group_.reset();
}

// Selecting outside a group is no undo step, but every step must find the selection as it left it.
// So such changes are added to the newest step. When there is a redo list, whose steps expect the
// selection without them, they are taken back instead.
void Journal::SettleSelection() {
  RequireIdle();
  if (!undone_.empty()) {
    TakeBack(loose_.changes);
  } else if (!done_.empty()) {
    OldValues<Rank>& ranks = done_.back().changes.ranks;
    ranks.insert(ranks.end(), loose_.changes.ranks.begin(), loose_.changes.ranks.end());
  }
  loose_ = {};
  loose_.id = NextStepNumber();
}

void Journal::Undo() {
  if (done_.empty()) return;
  SettleSelection();
  Move(done_, undone_);
}

void Journal::Redo() {
  if (undone_.empty()) return;
  SettleSelection();
  Move(undone_, done_);
}

void Journal::Move(std::vector<Step>& from, std::vector<Step>& to) {
  to.push_back(std::move(from.back()));
  from.pop_back();
  justMade_ = 0;
  Exchange(to.back().changes);
  Log(to.back().changes);
}

void Journal::ForgetSteps() {
  for (std::vector<Step>* steps : {&done_, &undone_}) {
    for (const Step& step : *steps) Forget(step.changes);
    steps->clear();
  }
  justMade_ = 0;
}

void Journal::Log(ShapeId id) {
  constexpr std::size_t kLongest = 10000;
  if (log_.size() == kLongest) {
    log_.clear();
    logStart_ = revision_;
  }
  log_.emplace_back(revision_, id);
}

void Journal::Log(const Changes& changes) {
  ++revision_;
  for (const auto& [id, state] : changes.states) Log(id);
  for (const auto& [id, old] : changes.links) {
    const ObjectLinks& links = Links(id);
    const bool moved = links.parent != old.parent || links.height != old.height;
    if (moved) Log(id);
  }
}

std::optional<std::vector<ShapeId>> Journal::ChangedSince(std::uint64_t revision) const {
  if (revision < logStart_) return std::nullopt;
  std::vector<ShapeId> changed;
  for (auto entry = log_.rbegin(); entry != log_.rend() && entry->first > revision; ++entry) {
    changed.push_back(entry->second);
  }
  std::sort(changed.begin(), changed.end());
  changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
  return changed;
}
