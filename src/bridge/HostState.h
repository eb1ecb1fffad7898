// Is there a drawing, is the right thing selected? What every launcher asks first. The Require
// functions tell the user what is missing.
#pragma once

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

// Of the selected shapes themselves, not of what groups hold. Each line is translated alone.
bool RequireNoGroups(std::initializer_list<std::string_view> lines = {texts::kUngroup});
bool RequireCurves(std::initializer_list<std::string_view> lines = {texts::kConvertToCurves});

bool RequireDocument();     // "Create document"
void CheckDocumentScale();  // warns when the drawing is not 1:1
