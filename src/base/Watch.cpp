#include "base/Watch.h"

#include <utility>

namespace {

thread_local Watch* current = nullptr;

}  // namespace

Watch::Scope::Scope(Watch* watch) : outer_(std::exchange(current, watch)) {}

Watch::Scope::~Scope() { current = outer_; }

Watch* Watch::Current() { return current; }

void Watch::Look() {
  constexpr std::chrono::milliseconds kRest{50};
  const auto now = std::chrono::steady_clock::now();
  if (std::this_thread::get_id() == thread_ && !ended_ && now - askedAt_ >= kRest) {
    const Scope off(nullptr);  // What the watcher does meanwhile is not the work.
    if (!goesOn_()) ended_ = true;
    askedAt_ = std::chrono::steady_clock::now();
  }
  if (ended_) throw WorkStopped();
}

void GoOn() {
  if (current) current->Look();
}
