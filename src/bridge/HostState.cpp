#include "bridge/HostState.h"

#include <algorithm>
#include <functional>

#include "base/Translate.h"
#include "host/IVGDocument.h"

THostState GetHostState() {
  THostState state;
  const std::optional<IVGApplication> application = HostApplication();
  state.Connected = application.has_value();
  state.HasDocument = application && application->ActiveDocument();
  if (!state.HasDocument) return state;
  state.SelectionCount = ActiveDocument().Selection().Count();
  state.SelectionRangeCount = state.SelectionCount;
  state.HasSelection = state.SelectionCount != 0;
  return state;
}

bool RequireSelection(const SelectionRule& rule) {
  const int count = GetHostState().SelectionCount;
  if (count >= rule.least && count <= rule.most) return true;
  ShowMessage(rule.kind, TranslateText(rule.text));
  return false;
}

namespace {

bool RequireOfEach(const std::function<bool(VGShapeType)>& isRight,
                   std::initializer_list<std::string_view> lines) {
  const IVGShapeRange shapes = ActiveDocument().Selection();
  const auto hasRightType = [&](const IVGShape& shape) { return isRight(shape.Type()); };
  if (std::all_of(shapes.begin(), shapes.end(), hasRightType)) return true;
  ShowError(TranslateLines(lines));
  return false;
}

}  // namespace

bool RequireNoGroups(std::initializer_list<std::string_view> lines) {
  return RequireOfEach([](VGShapeType type) { return type != VGShapeType::Group; }, lines);
}

bool RequireCurves(std::initializer_list<std::string_view> lines) {
  return RequireOfEach([](VGShapeType type) { return type == VGShapeType::Curve; }, lines);
}

bool RequireDocument() {
  if (GetHostState().HasDocument) return true;
  ShowError(TranslateText(texts::kCreateDocument));
  return false;
}

void CheckDocumentScale() {
  if (!GetHostState().HasDocument || ActiveDocument().Scale() == 1.0) return;
  ShowError(
      TranslateText("Document is scaled! Function can show wrong result. To get proper result set "
                    "document scale to 1:1."));
}

bool AgreesToCount(std::int64_t count, std::string_view caption) {
  constexpr int kMostUnasked = 10000;
  if (count <= kMostUnasked) return true;
  const std::string question =
      TranslateText(caption) + " " + std::to_string(count) + "\r" + TranslateText("Continue?");
  return ShowMessage(MessageKind::kQuestion, question, Buttons::kYesNo) == Answer::kYes;
}
