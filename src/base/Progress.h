// How long work tells how far it is, and learns whether it should go on.
#pragma once

#include <chrono>
#include <functional>

class Progress {
 public:
  // Shows a whole percent (0 to 100) and says whether the work may go on.
  using Show = std::function<bool(int percent)>;

  Progress() = default;  // nobody watches: the work runs to its end
  explicit Progress(Show show) : show_(std::move(show)) {}

  // Call it as often as you like: the watcher hears of whole percents, and now and then in between,
  // so that it can stop slow work too. False means: stop now. Once stopped, it stays stopped.
  bool Step(double fraction);
  bool Stopped() const { return stopped_; }

 private:
  using Clock = std::chrono::steady_clock;
  Show show_;
  int shown_ = -1;
  Clock::time_point shownAt_;
  bool stopped_ = false;
};
