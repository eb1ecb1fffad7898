// A tool's memory of its last undo step, so that it can take its own work back, and only that.
#pragma once

#include <cstdint>

class OwnStep {
 public:
  // Call it right after the work's DocumentJob has ended. A job that was taken back left no step,
  // so there is nothing to remember.
  void Remember();
  // Undoes the step while it is still the newest one of its document; otherwise it does nothing and
  // returns false.
  bool TakeBack();
  bool IsNewest() const;  // No later step has been made in its document.
  bool Remembered() const { return step_ != 0; }

 private:
  std::uint64_t step_ = 0;
};
