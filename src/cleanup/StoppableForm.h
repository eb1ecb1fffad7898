// The wait window behind which the clean-up tools work.
#pragma once

#include "ui/Form.h"
#include "ui/WaitForm.h"

namespace cleanup {

// Shows a bar and a Stop button. Returns false when the user has stopped it, and after an error, of
// which it tells.
inline bool RunStoppable(std::string_view title, const std::function<void(Progress&)>& work) {
  bool worked = false;
  Guarded([&] {
    RunInWaitForm({.title = title, .bar = true, .stop = "Stop"}, [&](Progress& progress) {
      work(progress);
      worked = !progress.Stopped();
    });
  });
  return worked;
}

}  // namespace cleanup
