#include "base/Progress.h"

#include <algorithm>

bool Progress::Step(double fraction) {
  if (!show_ || stopped_) return !stopped_;
  const int percent = static_cast<int>(std::clamp(fraction, 0.0, 1.0) * 100);
  const Clock::time_point now = Clock::now();
  if (percent == shown_ && now - shownAt_ < std::chrono::milliseconds(50)) return true;
  shown_ = percent;
  shownAt_ = now;
  stopped_ = !show_(percent);
  return !stopped_;
}
