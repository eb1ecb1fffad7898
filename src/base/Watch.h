// How calculations that take no Progress let the user stop them.
//
// Areas, contours and the like may take long, deep below the work that knows how far it is. They
// call GoOn, as often as they like. Where a watch is on, its watcher then looks whether the user
// wants the work to end.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <thread>

void GoOn();  // throws WorkStopped when the watcher wants the work to end
struct WorkStopped {};

class Watch {
 public:
  // A watch is on in the thread that makes it, for as long as it lives. Now and then it asks
  // `goesOn` whether the work may go on.
  explicit Watch(std::function<bool()> goesOn) : goesOn_(std::move(goesOn)), scope_(this) {}
  static Watch* Current();  // of this thread; null when none is on

  // Switches a watch on in a thread that helps with the work, or off with null.
  class Scope {
   public:
    explicit Scope(Watch* watch);
    ~Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    Watch* outer_;
  };

 private:
  friend void GoOn();
  void Look();

  std::function<bool()> goesOn_;  // asked only in the thread that made the watch
  std::thread::id thread_ = std::this_thread::get_id();
  std::chrono::steady_clock::time_point askedAt_ = std::chrono::steady_clock::now();
  std::atomic<bool> ended_ = false;
  Scope scope_;
};
