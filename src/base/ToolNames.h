// Which tool runs, and how its undo steps are called.
#pragma once

#include <array>
#include <string>
#include <string_view>

inline constexpr std::string_view ProductCaption = "Zelk";

// English names by tool id; the ids from 59 on have none.
extern const std::array<std::string_view, 71> ToolNames;

// The tool that was called last; windows of earlier tools may still be open.
extern int CurrentTool;

// The name of an undo step: "Zelk" and the translated name of the tool.
std::string UndoName(int tool = CurrentTool);
