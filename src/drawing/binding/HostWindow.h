// The window round the drawing: who paints it and who clicks on it. Not part of any document.
#pragma once

#include <deque>
#include <optional>

#include "drawing/binding/Desk.h"

struct HostWindow {
  desk::Hooks hooks;
  std::deque<std::optional<TNodeSimple>> clicks;  // laid down by tests; none: Escape
  std::deque<std::optional<TRectDbl>> drags;
  bool optimization = false;
  int redraws = 0;
  bool refusesConnection = false;
};
HostWindow& TheHostWindow();
