// The drawing's numbers in millimetres for a while, whatever unit the document has.
#pragma once

#include "host/IVGDocument.h"

class InMillimetres {
 public:
  InMillimetres() : unit_(ActiveDocument().Unit()) { ActiveDocument().SetUnit(VGUnit::Millimetre); }
  ~InMillimetres() { ActiveDocument().SetUnit(unit_); }
  InMillimetres(const InMillimetres&) = delete;
  InMillimetres& operator=(const InMillimetres&) = delete;

 private:
  VGUnit unit_;
};
