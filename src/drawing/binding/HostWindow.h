// The state of the application's window, which outlives the documents that it shows.
#pragma once

#include <deque>
#include <optional>

#include "drawing/binding/Desk.h"

struct HostWindow {
  desk::Hooks hooks;
  std::deque<std::optional<TNodeSimple>> clicks;  // queued by tests; an empty one is Escape
  std::deque<std::optional<TRectDbl>> drags;
  bool optimization = false;
  bool refusesConnection = false;
};
HostWindow& TheHostWindow();
