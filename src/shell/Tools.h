// The tools by their numbers. Each trade lists its own in its Tools.cpp:
//
//   void StartCreateGrid(int subIndex);  // GridForm.cpp
//   static const ToolList tools{{26, StartCreateGrid}, {37, StartEyelets2021, StartEyelets}};
//
// To begin a new one, read cutaids/Grid.h, Grid.cpp and GridForm.cpp: they are a whole tool.
#pragma once

#include <initializer_list>

using Launcher = void (*)(int subIndex);

struct ToolEntry {
  int id;
  Launcher start;
  Launcher older = nullptr;  // in the older functions set; null: the same
};

struct ToolList {
  ToolList(std::initializer_list<ToolEntry> tools);
};

// In the functions set that the user has chosen. Null: no tool has that number.
Launcher LauncherOf(int tool);
