// Codes as shapes on the active layer. Call these inside a DocumentJob; a text that can't be
// encoded is a CodeError and leaves nothing.
#pragma once

#include "bridge/FitInto.h"
#include "variable/codes/Codes.h"

namespace variable {

struct CodeSettings {
  QRSettings qr = {};
  DataMatrixSettings dataMatrix = {};
  BarcodeSettings barcode = {};
  bool BarcodeRotate90 = false;
};

struct CodePlace {
  TRectDbl box;
  FitMode fit = FitMode::kLongestEdge;
};

// A vector code is a group of its ground and its modules or bars.
IVGShape CreateQRCodeShape(std::string_view text, const CodeSettings& settings,
                           const CodePlace& place);
IVGShape CreateDataMatrixShape(std::string_view text, const CodeSettings& settings,
                               const CodePlace& place);
IVGShape CreateBarcodeShape(std::string_view text, const CodeSettings& settings,
                            const CodePlace& place);

}  // namespace variable
