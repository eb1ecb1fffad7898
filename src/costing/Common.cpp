#include "costing/Common.h"

#include "base/TextFile.h"
#include "base/Units.h"

namespace costing {

double ToOutputUnit(double millimetres, CostUnits units) {
  return millimetres / (units == CostUnits::kMetres ? 1000 : kInch);
}

int CompareNames(std::string_view a, std::string_view b) {
  if (a == b) return 0;
  return Encode(a, Encoding::kUtf16BigEndian) < Encode(b, Encoding::kUtf16BigEndian) ? 1 : 2;
}

}  // namespace costing
