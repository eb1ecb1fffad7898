// QR codes, Data Matrix codes and barcodes as dark rectangles on a light ground. A text that a code
// can't hold exactly is refused: a code that scans to something else is worse than none.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "model/ZelkMath.h"

namespace variable {

class CodeError : public std::runtime_error {  // Its message is a sentence for the user.
 public:
  explicit CodeError(std::string_view english);
};

enum class CodeMethod { kVector, kBitmap };

struct CodeLook {
  CodeMethod method = CodeMethod::kVector;
  int light = 0xFFFFFF;  // packed, as in model/Color.h
  int dark = 0;
};

enum class QREncoding { kAuto, kNumeric, kAlphanumeric, kLatin1, kUtf8, kUtf8WithMark };

struct QRSettings {
  CodeLook look = {};
  QREncoding encoding = QREncoding::kAuto;
  int quietZone = 2;   // modules
  int errorLevel = 0;  // 0 to 3: L, M, Q, H
};

struct DataMatrixSettings {
  CodeLook look = {};
  int quietZone = 2;
};

enum TBarcodeType {
  bcCode_2_5_interleaved,
  bcCode_2_5_industrial,
  bcCode_2_5_matrix,
  bcCode39,
  bcCode39Extended,
  bcCode128A,
  bcCode128B,
  bcCode128C,
  bcCode93,
  bcCode93Extended,
  bcCodeMSI,
  bcCodePostNet,
  bcCodeCodabar,
  bcCodeEAN8,
  bcCodeEAN13,
  bcCodeUPC_A,
  bcCodeUPC_E0,
  bcCodeUPC_E1,
  bcCodeUPC_Supp2,
  bcCodeUPC_Supp5,
  bcCodeEAN128A,
  bcCodeEAN128B,
  bcCodeEAN128C
};
std::vector<std::string> BarcodeNames();  // in that order

struct BarcodeSettings {
  CodeLook look = {.method = CodeMethod::kBitmap};
  TBarcodeType symbology = bcCodeEAN13;
  bool checksum = true;  // A check digit is added where the symbology leaves the choice.
  int quality = 0;       // 0 to 2; a bitmap gets more pixels
  int module = 1;        // the width of the thinnest bar
  int margin = 10;
  bool showText = true;  // under the bars of a bitmap whose module is 1
};

// The ground reaches from the origin to `size`. A matrix code is measured in modules.
struct Code {
  TNodeSimple size;
  std::vector<TRectDbl> dark = {};
  CodeLook look = {};
  std::string text = {};  // It is printed in `textBox`.
  TRectDbl textBox = {};
};

// These throw CodeError. In a matrix code, \r and \n written with a backslash are line breaks.
Code EncodeQRCode(std::string_view text, const QRSettings& settings);
Code EncodeDataMatrix(std::string_view text, const DataMatrixSettings& settings);
Code EncodeBarcode(std::string_view text, const BarcodeSettings& settings);

}  // namespace variable
