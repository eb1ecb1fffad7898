#include "base/Progress.h"

#include <algorithm>

bool Progress::Step(double fraction) {
  if (!show_ || stopped_) return !stopped_;
  const int percent = static_cast<int>(std::clamp(fraction, 0.0, 1.0) * 100);
  if (percent == shown_) return true;
  shown_ = percent;
  stopped_ = !show_(percent);
  return !stopped_;
}
