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

// Texts whose letters were placed one by one come as such groups.
bool IsGroupOfLetters(const IVGShape& group) {
  const IVGShapeRange members = group.Members();
  return members.Count() > 1 && std::ranges::all_of(members, [](const IVGShape& member) {
           return IsText(member) && member.Text().size() == 1;
         });
}

std::string LettersOf(const IVGShape& group) {
  std::string letters;
  for (const IVGShape& letter : group.Members()) letters.insert(0, letter.Text());
  return letters;
}

// The texts that count up: the first one, and if the user agrees, those with the same number. None
// where the user cancels.
std::vector<IVGShape> CountersIn(const IVGShapeRange& selected, const IVGShape& first) {
  const std::optional<int> number = NumberOf(first);
  std::vector<IVGShape> equal;
  bool isSpaced = false;
  for (const IVGShape& shape : selected.AllShapes()) {
    const bool isGroup = shape.Type() == VGShapeType::Group;
    if (isGroup && IsGroupOfLetters(shape) && ReadInteger(LettersOf(shape)) == number)
      isSpaced = true;
    const IVGShape group = shape.ParentGroup();
    const bool isLetter = shape != first && group && IsGroupOfLetters(group);
    if (NumberOf(shape) == number && !isLetter) equal.push_back(shape);
  }
  if (isSpaced) {
    Warn("A number with letter spacing stays the same on all pages. Type it anew without spacing.");
  }
  // A text that is selected beside its own group is met twice.
  if (std::ranges::count(equal, first) == std::ssize(equal)) return {first};
  const std::string question =
      TranslateText("Count up every text with this number?") + " " + std::to_string(*number);
  switch (ShowMessage(MessageKind::kQuestion, question, Buttons::kYesNoCancel)) {
    case Answer::kYes:
      return equal;
    case Answer::kNo:
      return {first};
    default:
      return {};
  }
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
  const std::vector<IVGShape> counters = CountersIn(selected, *counter);
  if (counters.empty()) return;
  const DocumentJob job(VariablesStepName(), {.unit = {}});
  const IVGShape original = selected.Group();
  const VGList<IVGPage> pages = document.Pages();
  for (int page = document.ActivePage().Index(); page <= pages.Count(); ++page) {
    pages(page).Activate();
    for (const IVGShape& shape : counters) shape.SetText(std::to_string(number));
    ++number;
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
    if (IsText(shape) && shape.Text() == old && with != old) shape.SetText(with);
  }
}

}  // namespace variable
