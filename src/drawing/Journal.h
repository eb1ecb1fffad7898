// Stores the objects of a drawing and its undo steps. The journal only keeps and exchanges values;
// their meaning is known to Drawing, its only user.
//
// An operation records the old value of everything that it changes, at the first change. When it
// ends, the records pass to the undo step, except where the step already has an older one. Undoing
// swaps the present values with the recorded ones, so the same records then serve for redo.
#pragma once

#include <array>
#include <map>
#include <utility>

#include "drawing/Drawing.h"

// A rank orders the selection: the shape selected last has the highest, and 0 means not selected.
using Rank = std::uint64_t;

class Journal {
 public:
  using StateRef = std::unique_ptr<ObjectState>;
  template <class Value>
  using OldValues = std::vector<std::pair<ShapeId, Value>>;
  struct Changes {
    OldValues<StateRef> states;  // null where the object did not exist
    OldValues<ObjectLinks> links;
    OldValues<Rank> ranks;  // oldest first; an object may be in it again

    bool OnlySelection() const { return states.empty() && links.empty(); }
    std::vector<ShapeId> Objects() const {  // those whose state or place has changed
      std::vector<ShapeId> objects;
      for (const auto& [id, state] : states) objects.push_back(id);
      for (const auto& [id, old] : links) objects.push_back(id);
      return objects;
    }
  };
  struct Step {
    std::uint64_t id = 0;
    Drawing::StepInfo info;
    Changes changes;
  };

  explicit Journal(ShapeId first);  // no object will have a lower id

  const ObjectState* Find(ShapeId id) const {  // null when the object does not exist
    const Slot* slot = FindSlot(id);
    return slot ? slot->state.value.get() : nullptr;
  }
  const ObjectLinks& Links(ShapeId id) const { return At(id).links.value; }  // of a living object
  Rank RankOf(ShapeId id) const;
  const std::map<Rank, ShapeId>& Selected() const { return selected_; }

  // These may be called only inside an operation.
  void Make(ShapeId id, ObjectState state);
  ObjectState& Change(ShapeId id);
  ObjectLinks& ChangeLinks(ShapeId id);
  bool IsOpen(ShapeId id) const;  // the running operation has changed it, and may again
  void SetRank(ShapeId id, Rank rank);
  void Delete(ShapeId id);  // it must have been unlinked and deselected

  // Tells whether the running operation, or the group around it, holds an older state than the
  // present.
  bool Remembers(ShapeId id) const;
  ObjectState& ChangeQuietly(ShapeId id);  // the change is not recorded for undo

  void BeginOperation();
  void EndOperation(std::string_view name, bool failed);
  bool InOperation() const { return depth_ > 0; }

  void BeginGroup(std::string_view name);
  void EndGroup();
  void CancelGroup();
  const std::optional<Step>& Group() const { return group_; }
  void Undo();
  void Redo();
  void ForgetSteps();
  const std::vector<Step>& Done() const { return done_; }      // newest last
  const std::vector<Step>& Undone() const { return undone_; }  // the next one last

  std::uint64_t StepJustMade() const { return justMade_; }

  std::uint64_t Revision() const { return revision_; }
  std::optional<std::vector<ShapeId>> ChangedSince(std::uint64_t revision) const;

 private:
  template <class Value>
  struct Cell {
    Value value{};
    std::uint64_t operation = 0;  // the last operation that recorded the old value
    std::uint64_t step = 0;       // the last step that did
  };
  struct Slot {
    Cell<StateRef> state;
    Cell<ObjectLinks> links;
    Cell<Rank> rank;
    bool lost = false;  // deleted, and no step can bring it back
  };
  // Ids are never reused, so the slots lie in blocks that are freed when all their objects are
  // lost.
  static constexpr std::size_t kBlockSize = 64;
  struct Block {
    std::array<Slot, kBlockSize> slots;
    std::size_t lost = 0;
  };

  Slot* FindSlot(ShapeId id) const {
    const std::size_t place = id - first_;  // wraps to a huge number for lower ids
    if (place / kBlockSize >= blocks_.size()) return nullptr;
    Block* block = blocks_[place / kBlockSize].get();
    return block ? &block->slots[place % kBlockSize] : nullptr;
  }
  Slot& At(ShapeId id) const { return *FindSlot(id); }

  template <class Value>
  bool Remember(ShapeId id, Cell<Value>& cell, OldValues<Value>& old);
  template <class Value>
  void Pass(OldValues<Value>& from, Cell<Value> Slot::*cell, OldValues<Value>& to,
            std::uint64_t step);
  void Commit(Step& step);

  template <class Value>
  void Exchange(OldValues<Value>& old, Cell<Value> Slot::*cell);
  void Exchange(Changes& changes);
  void TakeBack(Changes& changes);
  void Lose(ShapeId id);
  void Forget(const Changes& changes, const Step* newer = nullptr);
  void Prune(Changes& changes);
  void RequireIdle() const;
  void SettleSelection();
  void Move(std::vector<Step>& from, std::vector<Step>& to);
  void Log(ShapeId id);
  void Log(const Changes& changes);

  ShapeId first_;
  std::vector<std::unique_ptr<Block>> blocks_;
  std::map<Rank, ShapeId> selected_;

  int depth_ = 0;  // how many operations are running, one inside the other
  std::uint64_t operationNumber_ = 0;
  Changes operation_;

  std::optional<Step> group_;  // the open one
  std::vector<Step> done_;
  std::vector<Step> undone_;
  std::uint64_t justMade_ = 0;
  Step loose_;  // collects changes of the selection that were made between steps

  std::uint64_t revision_ = 0;
  std::vector<std::pair<std::uint64_t, ShapeId>> log_;  // oldest first
  std::uint64_t logStart_ = 0;                          // the log no longer holds this revision
};
