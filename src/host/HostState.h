// Is there a drawing, is something selected? What every launcher asks first.
#pragma once

#include <string_view>

#include "base/Message.h"

struct THostState {
  bool Connected = false;
  bool HasDocument = false;
  bool HasSelection = false;
  int SelectionCount = 0;
  int SelectionRangeCount = 0;
};
THostState GetHostState();

// "Select shapes." unless that many shapes are selected.
struct SelectionRule {
  MessageKind kind = MessageKind::kError;
  int least = 1;
};
bool RequireSelection(const SelectionRule& rule = {});
bool RequireDocument();     // "Create document"
void CheckDocumentScale();  // warns when the drawing is not 1:1
