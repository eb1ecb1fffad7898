// Work for which the user clicks or drags on the page while a tool window is open.
//
//   Button("ButtonManual", "Manual", [this] {
//     ShowEscapeHint("Bridges");
//     WorkOnPage(*this, [this] { CreateBridgesManual(bridges_); }, WindowMeanwhile::kHidden);
//   });
//
// The work itself needs no window: inside a DocumentJob that paints (`.batch = false`) it loops
// `while (const auto pick = PickShape())`, or asks the document's WaitForClick or WaitForDrag.
#pragma once

#include <functional>

#include "bridge/Pick.h"

class TForm;

enum class WindowMeanwhile { kShown, kHidden };

// The user reaches the drawing, also from a modal window. The window's controls are off and it
// can't be closed meanwhile; on every way out it is back as it was.
void WorkOnPage(TForm& form, const std::function<void()>& work,
                WindowMeanwhile window = WindowMeanwhile::kShown);
