// The memory of a drawing: what its objects are now, and the undo steps that bring back what they
// were. It doesn't know what the values mean; Drawing, its only user, does.
//
// An operation remembers the old value of all that it touches, once. When it ends, its undo step
// takes over what that step doesn't know yet. Undoing exchanges the drawing's values with the
// remembered ones, so the same record serves for doing it again.
#pragma once

#include <array>
#include <map>
#include <utility>

#include "drawing/Drawing.h"

// The place of a shape in the selection: the one selected last has the highest. 0: not selected.
using Rank = std::uint64_t;

class Journal {
 public:
  using StateRef = std::unique_ptr<ObjectState>;
  template <class Value>
  using OldValues = std::vector<std::pair<ShapeId, Value>>;
  struct Changes {
    OldValues<StateRef> states;  // null: the object did not exist
    OldValues<ObjectLinks> links;
    OldValues<Rank> ranks;  // oldest first; an object may be in it again

    bool OnlySelection() const { return states.empty() && links.empty(); }
  };
  struct Step {
    std::uint64_t id = 0;
    Drawing::StepInfo info;
    Changes changes;
  };

  explicit Journal(ShapeId first);  // the lowest id there will be

  const ObjectState* Find(ShapeId id) const {  // null: deleted, or never there
    const Slot* slot = FindSlot(id);
    return slot ? slot->state.value.get() : nullptr;
  }
  const ObjectLinks& Links(ShapeId id) const { return At(id).links.value; }  // of a living object
  Rank RankOf(ShapeId id) const;
  const std::map<Rank, ShapeId>& Selected() const { return selected_; }

  // Inside an operation.
  void Make(ShapeId id, ObjectState state);
  ObjectState& Change(ShapeId id);
  ObjectLinks& ChangeLinks(ShapeId id);
  bool IsOpen(ShapeId id) const;  // somebody may still be writing to its state
  void SetRank(ShapeId id, Rank rank);
  void Delete(ShapeId id);  // its neighbours and the selection have let go of it

  // Whether the running operation, or the group around it, holds an older state than the present.
  bool Remembers(ShapeId id) const;
  ObjectState& ChangeQuietly(ShapeId id);  // no undo step will know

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
    std::uint64_t operation = 0;  // the one that last remembered the value
    std::uint64_t step = 0;       // the one that last did
  };
  struct Slot {
    Cell<StateRef> state;
    Cell<ObjectLinks> links;
    Cell<Rank> rank;
    bool lost = false;  // deleted, and no step can bring it back
  };
  // Ids are never used again: a block of lost objects is given back.
  static constexpr std::size_t kBlockSize = 64;
  struct Block {
    std::array<Slot, kBlockSize> slots;
    std::size_t lost = 0;
  };

  Slot* FindSlot(ShapeId id) const {
    const std::size_t place = id - first_;  // huge for those before the first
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

  int depth_ = 0;  // of operations
  std::uint64_t operationNumber_ = 0;
  Changes operation_;

  std::optional<Step> group_;  // the open one
  std::vector<Step> done_;
  std::vector<Step> undone_;
  std::uint64_t justMade_ = 0;
  Step loose_;  // selecting outside a group, since the newest step was made, undone or redone

  std::uint64_t revision_ = 0;
  std::vector<std::pair<std::uint64_t, ShapeId>> log_;  // oldest first
  std::uint64_t logStart_ = 0;                          // nothing is known of changes up to here
};
