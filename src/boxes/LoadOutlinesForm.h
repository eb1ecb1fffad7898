// Reads the selection for the tools that put joints on outlines or change them.
#pragma once

#include <optional>

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "ui/LoadSelection.h"

namespace boxes {

// The shapes stay converted to curves. None: the user has been told why.
inline std::optional<TZelkShapes> LoadOutlines() {
  TZelkShapes shapes;
  if (!LoadSelectionWithWaitWindow(shapes, true)) return std::nullopt;
  if (UnconvertedShapeCount == 0) return shapes;
  ShowError(TranslateText("Could not convert to curves shapes:") + " " +
            std::to_string(UnconvertedShapeCount) + "\r" +
            TranslateText("Convert all shapes to curves before processing!"));
  return std::nullopt;
}

}  // namespace boxes
