#include "costing/Common.h"

#include "base/Units.h"

namespace costing {

double ToOutputUnit(double millimetres, CostUnits units) {
  return millimetres / (units == CostUnits::kMetres ? 1000 : kInch);
}

int CompareNames(std::string_view a, std::string_view b) {
  if (a == b) return 0;
  return Encode(a, Encoding::kUtf16BigEndian) < Encode(b, Encoding::kUtf16BigEndian) ? 1 : 2;
}

std::string EncodeUndamaged(std::string_view text, Encoding encoding) {
  const std::string bytes = Encode(text, encoding);
  return DecodeText(bytes).text == text ? bytes : Encode(text, Encoding::kUtf8WithMark);
}

}  // namespace costing
