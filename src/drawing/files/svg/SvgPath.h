// Numbers and path data as SVG writes them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "curves/CurveData.h"
#include "curves/PathBuilder.h"
#include "drawing/files/svg/Decimal.h"
#include "drawing/files/svg/XmlTree.h"

// Where a page has its lower left corner in the file. There y points down, and on the page up.
struct SvgCorner {
  Decimal x, y;
};

// Reads numbers one after the other, whatever stands between them.
class NumberScanner {
 public:
  explicit NumberScanner(std::string_view text) : text_(text) {}

  std::optional<double> Next();      // empty when no number follows that a double can hold
  std::optional<double> NextFlag();  // 0 or 1, with or without a blank behind it
  char NextLetter();                 // a command; 0 when something else comes
  bool SkipMark(char mark);          // returns false when something else comes
  void SkipBlanks();                 // skips commas too
  std::string_view Rest() const { return text_; }

  std::optional<double> NextFrom(Decimal origin);  // takes the origin off the next number

 private:
  std::string_view text_;
};

// Reads up to the first mistake, as SVG demands. All points are measured from the corner, if there
// is one, so that no rounding touches them.
void ReadPathData(std::string_view data, PathBuilder& path, const SvgCorner* corner = nullptr);

// Rectangles and ellipses have path data where Inkscape's path effects changed them. It is empty
// where the element's own measures hold.
std::string_view PathDataOf(const XmlNode& element);

void AppendNumber(std::string& text, double value);  // the shortest that reads back bit for bit
void AppendPathData(std::string& text, const CurveData& curve, const SvgCorner* corner = nullptr);
