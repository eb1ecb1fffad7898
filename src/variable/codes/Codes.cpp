#include "variable/codes/Codes.h"

#include <zint.h>

#include <algorithm>
#include <memory>

#include "base/Translate.h"
#include "base/Utf8.h"
#include "variable/Lines.h"
#include "variable/ReplaceAll.h"

namespace variable {

namespace {

constexpr std::string_view kDigits = "0123456789";
constexpr std::string_view kCode39 = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ $%+-./";
constexpr std::string_view kQRAlphanumeric = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ $%+-./*:";

constexpr std::string_view kBadCharacter = "The text has a character that this code can't hold.";
constexpr std::string_view kBadLength = "The text has the wrong length for this code.";
constexpr std::string_view kOddLength = "This code needs an even number of digits.";
constexpr std::string_view kNoText = "There is no text for the code.";

void Require(bool holds, std::string_view otherwise) {
  if (!holds) throw CodeError(otherwise);
}

bool HasOnly(std::string_view text, std::string_view characters) {
  return text.find_first_not_of(characters) == std::string_view::npos;
}

bool HasOnly(std::string_view text, int lowest, int highest) {
  return std::ranges::all_of(text, [=](unsigned char c) { return c >= lowest && c <= highest; });
}

// What the encoder is asked for. The options mean something else for each symbology.
struct Request {
  int symbology;
  std::string data;
  int inputMode = DATA_MODE;
  int option1 = -1;
  int option2 = 0;
  int eci = 0;  // It names the character set for the scanner.
};

class Symbol {
 public:
  explicit Symbol(const Request& request) {
    if (!symbol_) throw std::bad_alloc();
    Require(!request.data.empty(), kNoText);
    symbol_->symbology = request.symbology;
    symbol_->input_mode = request.inputMode;
    symbol_->option_1 = request.option1;
    symbol_->option_2 = request.option2;
    symbol_->eci = request.eci;
    const int result =
        ZBarcode_Encode(symbol_.get(), reinterpret_cast<const unsigned char*>(request.data.data()),
                        static_cast<int>(request.data.size()));
    Require(result != ZINT_ERROR_TOO_LONG, "The text is too long for this code.");
    Require(result != ZINT_ERROR_INVALID_CHECK, "The check digit is wrong.");
    Require(result < ZINT_ERROR, kBadCharacter);
  }

  int Rows() const { return symbol_->rows; }
  int Columns() const { return symbol_->width; }
  bool IsDark(int row, int column) const {
    return symbol_->encoded_data[row][column / 8] >> (column % 8) & 1;
  }
  std::string Text() const { return reinterpret_cast<const char*>(symbol_->text); }

 private:
  std::unique_ptr<zint_symbol, void (*)(zint_symbol*)> symbol_{ZBarcode_Create(), ZBarcode_Delete};
};

Code MatrixOf(const Symbol& symbol, int quietZone, const CodeLook& look) {
  Code code{.size = {symbol.Columns() + 2.0 * quietZone, symbol.Rows() + 2.0 * quietZone},
            .look = look};
  for (int row = 0; row < symbol.Rows(); ++row) {
    for (int column = 0; column < symbol.Columns(); ++column) {
      const double left = quietZone + column, top = code.size.Y - quietZone - row;
      if (symbol.IsDark(row, column)) code.dark.push_back({left, top, left + 1, top - 1});
    }
  }
  return code;
}

std::string WithLineBreaks(std::string_view given) {
  std::string text = ReplaceAll(ReplaceAll(given, "\\R", "\\r"), "\\N", "\\n");
  for (const char* escape : {"\\r\\n", "\\n\\r", "\\r", "\\n"})
    text = ReplaceAll(text, escape, "\r");
  return text;
}

std::string Latin1Of(std::string_view text) {
  std::string bytes;
  while (!text.empty()) {
    const auto character = TakeCharacter(text);
    Require(character && *character < 256, kBadCharacter);
    bytes += static_cast<char>(*character);
  }
  return bytes;
}

// The encoder takes the kind of EAN or UPC from the length, and fills a short number up with zeros.
Request ArticleNumber(std::string_view text, std::size_t digits, bool addsCheck, int without,
                      int withCheck) {
  Require(HasOnly(text, kDigits), kBadCharacter);
  Require(text.size() == digits || (addsCheck && text.size() == digits - 1), kBadLength);
  return {text.size() == digits ? withCheck : without, std::string(text)};
}

// The number system may stand before the whole number, as scanners tell it.
Request ShortUpc(std::string_view text, char system, bool addsCheck) {
  constexpr std::size_t kWhole = 8;
  const bool whole = text.size() == kWhole && text.front() == system;
  return ArticleNumber(std::string(whole ? 0 : 1, system).append(text), kWhole, addsCheck,
                       BARCODE_UPCE, BARCODE_UPCE_CHK);
}

// The encoder chooses the set of Code 128 itself, so the text is checked against the user's.
void RequireSet(std::string_view text, int set) {
  constexpr std::pair<int, int> kSets[] = {{0, '_'}, {' ', 127}, {'0', '9'}};
  Require(HasOnly(text, kSets[set].first, kSets[set].second), kBadCharacter);
  Require(set != 2 || text.size() % 2 == 0, kOddLength);
}

// A text may name its application identifiers in square brackets; a bare one gets an empty pair.
Request Ean128(const std::string& text, int set) {
  const bool bare = !text.starts_with('[');
  const std::string content = ReplaceAll(ReplaceAll(text, "[", ""), "]", "");
  Require(!bare || content == text, kBadCharacter);
  RequireSet(content, set);
  return {BARCODE_GS1_128, bare ? "[]" + text : text, GS1_MODE | GS1NOCHECK_MODE};
}

Request Codabar(const std::string& text) {
  Require(HasOnly(text, "0123456789-$:/.+ABCD"), kBadCharacter);
  const bool framed = text.front() >= 'A';
  return {BARCODE_CODABAR, framed ? text : "A" + text + "B"};
}

Request RequestOf(const std::string& text, TBarcodeType type, bool checksum) {
  const auto checked = [&](int symbology) {
    return Request{.symbology = symbology, .data = text, .option2 = checksum ? 1 : 0};
  };
  switch (type) {
    case bcCode_2_5_interleaved:  // The encoder would put a zero before an odd number of digits.
      Require(text.size() % 2 == (checksum ? 1 : 0),
              checksum ? "With a checksum this code needs an odd number of digits." : kOddLength);
      return checked(BARCODE_C25INTER);
    case bcCode_2_5_industrial:
      return checked(BARCODE_C25IND);
    case bcCode_2_5_matrix:
      return checked(BARCODE_C25STANDARD);
    case bcCode39:  // It would turn small letters into capitals.
      Require(HasOnly(text, kCode39), kBadCharacter);
      return checked(BARCODE_CODE39);
    case bcCode39Extended:
      return checked(BARCODE_EXCODE39);
    case bcCode128A:
    case bcCode128B:
    case bcCode128C:
      RequireSet(text, type - bcCode128A);
      return {BARCODE_CODE128, text};
    case bcCode93:
    case bcCode93Extended:
      Require(type == bcCode93Extended || HasOnly(text, kCode39), kBadCharacter);
      return {BARCODE_CODE93, text};
    case bcCodeMSI:
      return checked(BARCODE_MSI_PLESSEY);
    case bcCodePostNet:
      return {BARCODE_POSTNET, text};
    case bcCodeCodabar:
      return Codabar(text);
    case bcCodeEAN8:
      return ArticleNumber(text, 8, checksum, BARCODE_EANX, BARCODE_EANX_CHK);
    case bcCodeEAN13:
      return ArticleNumber(text, 13, checksum, BARCODE_EANX, BARCODE_EANX_CHK);
    case bcCodeUPC_A:
      return ArticleNumber(text, 12, checksum, BARCODE_UPCA, BARCODE_UPCA_CHK);
    case bcCodeUPC_E0:
    case bcCodeUPC_E1:
      return ShortUpc(text, type == bcCodeUPC_E0 ? '0' : '1', checksum);
    case bcCodeUPC_Supp2:
    case bcCodeUPC_Supp5:
      return ArticleNumber(text, type == bcCodeUPC_Supp2 ? 2 : 5, false, BARCODE_EANX,
                           BARCODE_EANX);
    default:
      return Ean128(text, type - bcCodeEAN128A);
  }
}

// The bars of PostNet stand in two rows: the short ones are missing in the upper.
std::vector<TRectDbl> BarsOf(const Symbol& symbol, const TRectDbl& field) {
  constexpr double kShortBar = 0.4;
  const double module = field.Width() / symbol.Columns();
  const int lowest = symbol.Rows() - 1;
  std::vector<TRectDbl> bars;
  for (int column = 0; column < symbol.Columns(); ++column) {
    if (!symbol.IsDark(lowest, column)) continue;
    const double height = field.Height() * (symbol.IsDark(0, column) ? 1 : kShortBar);
    const double left = field.Left + column * module;
    if (column == 0 || !symbol.IsDark(lowest, column - 1)) {
      bars.push_back({left, field.Bottom + height, left, field.Bottom});
    }
    bars.back().Right += module;
  }
  return bars;
}

}  // namespace

CodeError::CodeError(std::string_view english) : std::runtime_error(TranslateText(english)) {}

std::vector<std::string> BarcodeNames() {
  return {"Code_2_5_interleaved",
          "Code_2_5_industrial",
          "Code_2_5_matrix",
          "Code39",
          "Code39Extended",
          "Code128A",
          "Code128B",
          "Code128C",
          "Code93",
          "Code93Extended",
          "CodeMSI",
          "CodePostNet",
          "CodeCodabar",
          "CodeEAN8",
          "CodeEAN13",
          "CodeUPC_A",
          "CodeUPC_E0",
          "CodeUPC_E1",
          "CodeUPC_Supp2",
          "CodeUPC_Supp5",
          "CodeEAN128A",
          "CodeEAN128B",
          "CodeEAN128C"};
}

Code EncodeQRCode(std::string_view given, const QRSettings& settings) {
  constexpr int kLatin1 = 3, kUtf8 = 26;
  const std::string broken = WithLineBreaks(given);
  std::string lines;
  for (const std::string_view line : LinesOf(broken)) lines.append(line) += "\r\n";
  std::string text(Trim(lines));
  Require(!text.empty(), kNoText);
  const QREncoding encoding = settings.encoding;
  Require(encoding != QREncoding::kNumeric || HasOnly(text, kDigits), kBadCharacter);
  Require(encoding != QREncoding::kAlphanumeric || HasOnly(text, kQRAlphanumeric), kBadCharacter);
  if (encoding == QREncoding::kUtf8WithMark) text = "\xEF\xBB\xBF" + text;
  // Scanners guess the character set unless it is named, and often guess wrong.
  const int eci = HasOnly(text, 0, 127) ? 0 : encoding == QREncoding::kLatin1 ? kLatin1 : kUtf8;
  const Symbol symbol({BARCODE_QRCODE, text, UNICODE_MODE, settings.errorLevel + 1, 0, eci});
  return MatrixOf(symbol, settings.quietZone, settings.look);
}

Code EncodeDataMatrix(std::string_view text, const DataMatrixSettings& settings) {
  const Symbol symbol({BARCODE_DATAMATRIX, Latin1Of(WithLineBreaks(Trim(text)))});
  return MatrixOf(symbol, settings.quietZone, settings.look);
}

Code EncodeBarcode(std::string_view text, const BarcodeSettings& settings) {
  constexpr double kBarHeight = 30, kTextBand = 13, kAroundText = 2;
  Require(!text.empty(), kNoText);
  const Symbol symbol(RequestOf(std::string(text), settings.symbology, settings.checksum));
  const double margin = settings.margin, width = symbol.Columns() * settings.module;
  const double band = settings.showText && settings.module == 1 ? kTextBand : 0;
  Code code{.size = {width + 2 * margin, kBarHeight + band + 2 * margin}, .look = settings.look};
  TRectDbl field{margin, code.size.Y - margin, margin + width, margin + band};
  if (settings.look.method == CodeMethod::kVector) {
    field.Bottom = code.size.Y * margin / 100;
    field.Top = code.size.Y - field.Bottom;
  } else if (band > 0) {
    // An article number is printed with its check digit.
    const bool article = settings.symbology >= bcCodeEAN8 && settings.symbology <= bcCodeUPC_E1;
    code.text = article ? symbol.Text() : text;
    code.textBox = {field.Left, field.Bottom - kAroundText, field.Right, margin + kAroundText};
  }
  code.dark = BarsOf(symbol, field);
  return code;
}

}  // namespace variable
