// A small window that shows that work goes on, for as long as it does.
#pragma once

#include <functional>
#include <string_view>

#include "base/Progress.h"

struct WaitLook {
  std::string_view title = {};  // "Zelk" alone when empty
  bool bar = false;             // how far the work is, in place of "Wait..."
  std::string_view stop = {};   // the caption of the button that ends it; none when empty
};

// Runs the job once, behind the window: the user can do nothing else meanwhile. Messages of the job
// open over it. An error of the job is thrown on once the window has closed.
void RunInWaitForm(const WaitLook& look, const std::function<void(Progress&)>& job);

// Runs the job behind a window with a bar and a Stop button. Returns false when the user has
// stopped it, and after an error, of which it tells.
bool RunStoppable(std::string_view title, const std::function<void(Progress&)>& job);
