// Reading the CMX files in which the drawing hands over its selection.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "model/ShapesClass.h"

struct CmxCurve {
  std::span<const TNodeSimple> points;  // in file units, 1/10000 mm
  std::span<const std::uint8_t> kinds;  // as in the file
  int fill = -1;                        // packed colours, -1 none
  int outline = -1;
  double width = 0;  // mm
};
class CmxSink {
 public:
  virtual ~CmxSink() = default;
  virtual void Curve(const CmxCurve& curve) = 0;
};

// Throws std::runtime_error when it is no CMX file. A damaged page ends; it never hangs.
void WalkCmx(std::string_view file, CmxSink& sink);
