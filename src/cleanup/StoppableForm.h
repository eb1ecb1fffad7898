// The wait window behind which the clean-up tools work.
#pragma once

#include "ui/Form.h"
#include "ui/WaitForm.h"

namespace cleanup {

// Shows a bar and a Stop button. An error is told to the user, and then false is returned.
inline bool RunStoppable(std::string_view title, const std::function<void(Progress&)>& work) {
  bool worked = false;
  Guarded([&] {
    RunInWaitForm({.title = title, .bar = true, .stop = "Stop"}, work);
    worked = true;
  });
  return worked;
}

}  // namespace cleanup
