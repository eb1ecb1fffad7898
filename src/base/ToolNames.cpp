#include "base/ToolNames.h"

#include <algorithm>

#include "base/Translate.h"

const std::array<std::string_view, 71> ToolNames = {
    "Nesting",
    "Cut/plot",
    "Perimeter",
    "Area",
    "Cost calculator",
    "Time calculator",
    "Weeding lines",
    "Multiply",
    "About",
    "Cost calculator",
    "Rectangle nesting",
    "LED",
    "Neon",
    "Create draft",
    "Make center line",
    "Smart divider",
    "CAD tools",
    "Connect open paths",
    "Fillet curve",
    "CAD tools",
    "Show intersection",
    "Find duplicates",
    "Search",
    "Search",
    "Create cassette",
    "Create lines",
    "Create grid",
    "Create simple cropmarks",
    "Reduce nodes",
    "CAD tools",
    "Search",
    "Effects",
    "Edge roll",
    "Create contour cutting",
    "Separate curve",
    "Remove duplicate edges",
    "Slice",
    "Eyelets",
    "Create carrier",
    "Align",
    "Search",
    "Set size",
    "CAD tools",
    "CAD tools",
    "CAD tools",
    "CAD tools",
    "DXF export",
    "Replace",
    "Reference scale",
    "Create links",
    "Variables",
    "Hotwire cutting",
    "Route optimizer",
    "Finger joint box",
    "Finger joint shape",
    "Volume calculator",
    "Door panels",
    "G-codes",
    "Liquid acrylic",
};

int CurrentTool = 8;

std::string UndoName(int tool) {
  const int last = static_cast<int>(ToolNames.size()) - 1;
  const auto name = ToolNames[static_cast<std::size_t>(std::clamp(tool, 0, last))];
  return std::string(ProductCaption) + " " + TranslateText(name);
}
