// The tools that exist. Each trade lists its own in its Tools.cpp:
//
//   void StartCreateGrid(int subIndex);  // GridForm.cpp
//   static const ToolList tools{{26, StartCreateGrid}};
#pragma once

#include <initializer_list>

using Launcher = void (*)(int subIndex);

struct ToolEntry {
  int id;
  Launcher start;
};

struct ToolList {
  ToolList(std::initializer_list<ToolEntry> tools);
};

Launcher LauncherOf(int tool);  // null: there is no such tool yet
