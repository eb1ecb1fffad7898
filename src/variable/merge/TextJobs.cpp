#include "variable/merge/TextJobs.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "variable/merge/Merge.h"

namespace variable {

namespace {

bool IsText(const IVGShape& shape) { return shape.Type() == VGShapeType::Text; }

std::optional<int> NumberOf(const IVGShape& shape) {
  if (!IsText(shape)) return std::nullopt;
  std::string text = shape.Text();
  text.erase(0, text.find_first_not_of(' '));
  const bool hasSign = text.starts_with('+') || text.starts_with('-');
  if (text.find_first_not_of("0123456789", hasSign ? 1 : 0) != std::string::npos)
    return std::nullopt;
  return ReadInteger(text.substr(text.starts_with('+') ? 1 : 0));
}

}  // namespace

void NumberPagesJob() {
  if (!GetHostState().HasDocument) return;
  if (!RequireSelection({.kind = MessageKind::kWarning, .text = "Select shape with number"}))
    return;
  const IVGDocument document = ActiveDocument();
  const IVGShapeRange selected = document.Selection();
  const auto counter =
      std::ranges::find_if(selected, [](IVGShape shape) { return NumberOf(shape).has_value(); });
  if (counter == selected.end()) return Warn("There is no number in selection");
  std::int64_t number = *NumberOf(*counter);
  const DocumentJob job(VariablesStepName(), {.unit = {}});
  const IVGShape original = selected.Group();
  const VGList<IVGPage> pages = document.Pages();
  for (int page = document.ActivePage().Index(); page <= pages.Count(); ++page) {
    pages(page).Activate();
    counter->SetText(std::to_string(number++));
    original.Duplicate().MoveToLayer(document.ActiveLayer());
  }
  original.Delete();
}

void FindAndReplaceJob() {
  if (!GetHostState().HasDocument) return;
  const IVGShapeRange selected = ActiveDocument().Selection();
  if (selected.Count() != 1 || !IsText(selected.Shape(1))) return Warn("Select text shape");
  const std::string old = selected.Shape(1).Text();
  const std::string with = AskText(TranslateText("Replace string:") + " " + old, old).value_or(old);
  if (with.empty()) return;
  const DocumentJob job(VariablesStepName(), {.unit = {}});
  for (const IVGShape& shape : ActiveDocument().SelectableShapes().AllShapes()) {
    if (IsText(shape) && shape.Text() == old) shape.SetText(with);
  }
}

}  // namespace variable
