#include "cad/Common.h"

#include "base/Message.h"
#include "base/Texts.h"
#include "base/ToolNames.h"
#include "bridge/Selection.h"

namespace cad {

std::string CadStepName() {
  constexpr int kCadTools = 42;
  return UndoName(kCadTools);
}

void ConvertSelection() {
  if (ConvertSelectionToCurves(false) < 0) Refuse(texts::kNotConverted);
}

std::string_view RulerUnitName() {
  switch (ActiveDocument().RulerUnit()) {
    case VGUnit::Inch:
      return "inch";
    case VGUnit::Centimetre:
      return "cm";
    case VGUnit::Metre:
      return "M";
    case VGUnit::Millimetre:
      break;
  }
  return {};
}

}  // namespace cad
