// Before a tool starts, it checks that a drawing is open and that the right shapes are selected.
// Each Require function tells the user what is missing, and then returns false.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <limits>
#include <string_view>

#include "base/Message.h"
#include "base/Texts.h"

struct THostState {
  bool Connected = false;
  bool HasDocument = false;
  bool HasSelection = false;
  int SelectionCount = 0;
  int SelectionRangeCount = 0;
};
THostState GetHostState();

struct SelectionRule {
  MessageKind kind = MessageKind::kError;
  int least = 1;
  int most = std::numeric_limits<int>::max();
  std::string_view text = texts::kSelectShapes;
};
bool RequireSelection(const SelectionRule& rule = {});

// These two look at the selected shapes themselves, not into groups. `lines` make the message.
bool RequireNoGroups(std::initializer_list<std::string_view> lines = {texts::kUngroup});
bool RequireCurves(std::initializer_list<std::string_view> lines = {texts::kConvertToCurves});

bool RequireDocument();
void CheckDocumentScale();  // It warns when the drawing is not at the scale 1:1.

// A count that may be a slip of the finger would keep the user waiting, so this asks first.
bool AgreesToCount(std::int64_t count, std::string_view caption = "Shapes to create:");
