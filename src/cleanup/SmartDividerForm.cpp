#include "base/Translate.h"
#include "bridge/HostState.h"
#include "cleanup/SmartDivider.h"
#include "ui/WaitForm.h"

namespace cleanup {

void StartSmartDivider(int) {
  if (!RequireSelection()) return;
  static const Answer SaveColorsAnswer =  // The user is asked once in a session.
      ShowMessage(MessageKind::kInformation, TranslateText("Save fill and outline color?"),
                  Buttons::kYesNo);
  RunStoppable("Smart divider", [](Progress& progress) {
    SplitCompoundCurves(SaveColorsAnswer == Answer::kYes, progress);
  });
}

}  // namespace cleanup
