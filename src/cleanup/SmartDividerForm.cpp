#include <optional>

#include "base/Translate.h"
#include "bridge/HostState.h"
#include "cleanup/SmartDivider.h"
#include "ui/WaitForm.h"

namespace cleanup {

void StartSmartDivider(int) {
  if (!RequireSelection()) return;
  static std::optional<bool> SavesColors;  // The user decides once in a session.
  if (!SavesColors) {
    const Answer answer =
        ShowMessage(MessageKind::kInformation, TranslateText("Save fill and outline color?"),
                    Buttons::kYesNoCancel);
    if (answer == Answer::kCancel) return;
    SavesColors = answer == Answer::kYes;
  }
  RunStoppable("Smart divider",
               [](Progress& progress) { SplitCompoundCurves(*SavesColors, progress); });
}

}  // namespace cleanup
