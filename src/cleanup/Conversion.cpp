#include "cleanup/Conversion.h"

#include <stdexcept>

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/Selection.h"
#include "host/IVGDocument.h"

namespace cleanup {

int ConvertSelection() {
  const int converted = ConvertSelectionToCurves(false);
  if (converted < 0) RefuseUnconverted();
  return converted;
}

IVGShapeRange ConvertAndUngroupSelection() {
  ConvertSelection();
  return ActiveDocument().Selection().Ungroup(true);
}

void RefuseUnconverted() {
  throw std::runtime_error(TranslateLines({texts::kNotConverted, texts::kUnableToProceed}));
}

void WarnOfConversion(int converted) {
  if (converted > 0) Warn(texts::kWasConverted);
}

}  // namespace cleanup
