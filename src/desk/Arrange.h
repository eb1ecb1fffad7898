// The commands of the menu Arrange, with which the user prepares shapes for the tools.
#pragma once

#include <span>

#include "host/IVGShape.h"

struct ArrangeCommand {
  const char* name;     // of the menu item, and of its undo step
  const char* caption;  // the name with its mnemonic
  const char* key;
  bool (*isPossible)(const IVGShapeRange& selection);
  void (*work)(const IVGShapeRange& selection);

  void Perform() const;  // on the selection, as one undo step; the result is selected
};
std::span<const ArrangeCommand> ArrangeCommands();
