// A tool's memory of its last undo step, so that it can take its own work back, and only that.
#pragma once

#include <string>

class OwnStep {
 public:
  // Call it right after the work's DocumentJob has ended.
  void Remember();
  // Undoes the step while it is still the newest one of its document; else does nothing and says
  // so.
  bool TakeBack();
  bool Remembered() const { return revision_ != 0; }

 private:
  unsigned long long revision_ = 0;
};
