#include <gtest/gtest.h>

#include <QFontDatabase>

#include "base/Units.h"
#include "curves/CurveText.h"
#include "drawing/Outlines.h"
#include "drawing/files/Files.h"

namespace {

// A font with an axis for its weight and a "P" of two strokes: the hole of one begins in the other.
// It joins "PP" to one letter.
constexpr char kStrokes[] =
    "AAEAAAAMAIAAAwBAR1NVQrECtAgAAAKoAAAAUE9TLzJBR0N+AAABSAAAAGBjbWFwAAwAowAAAbAAAAA0ZnZhcn1VaZIA"
    "AAL4AAAAJGdseWY8kmPRAAAB7AAAADZoZWFkMUx0rgAAAMwAAAA2aGhlYQdtBE4AAAEEAAAAJGhtdHgD6AAAAAABqAAA"
    "AAZsb2NhABsAAAAAAeQAAAAGbWF4cAAGAA4AAAEoAAAAIG5hbWVv5dBPAAACJAAAAGRwb3N0AAMAAAAAAogAAAAgAAEA"
    "AAABAABF+sCRXw889QADA+gAAAAA51kYJQAAAADnWRglAAAAAAOEA4QAAAADAAIAAAAAAAAAAQAAA+gAAAAAA+gAAABk"
    "A4QAAQAAAAAAAAAAAAAAAAAAAAEAAQAAAAIADAADAAAAAAACAAAAAAAAAAAAAAAAAAAAAAADA+gBkAAFAAQAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAEAAAAAAAAAAAAAAAA/Pz8/AAAAUABQAAAAAAAAAAAAAAAAAAAAAAAA"
    "AAAAAAAAACAAAgPoAAAAAAAAAAAAAgAAAAMAAAAUAAMAAQAAABQABAAgAAAABAAEAAEAAABQ//8AAABQ////sQABAAAA"
    "AAAAAAAAGwAAAAMAAAAAA4QDhAADAAcACwAAMREhEQERIRElITUhASz+1AOE/UQB9P4MA4T8fAEsAlj9qMjIAAAAAAAE"
    "ADYAAQAAAAABAAAGAAAAAwABBAkAAQAOAAYAAwABBAkAAgAOABQAAwABBAkBAAAMACJXZWlnaHQAUwB0AHIAbwBrAGUA"
    "cwBSAGUAZwB1AGwAYQByAFcAZQBpAGcAaAB0AAMAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAQAAAAoAHgAs"
    "AAFERkxUAAgABAAAAAD//wABAAAAAWxpZ2EACAAAAAEAAAABAAQABAAAAAEACAABABIAAQAIAAEABAABAAIAAQABAAEA"
    "AQABAAAAEAACAAEAFAAAAAh3Z2h0AZAAAAGQAAACvAAAAAABAA==";

// The same in the old Type 1 format, with half the room for its letter.
constexpr char kOldStrokes[] =
    "JSFGb250VHlwZTEKL0ZvbnRJbmZvIDEgZGljdCBiZWdpbi9GYW1pbHlOYW1lKFN0cm9rZXMpZGVmIGVuZCBkZWYKL0Zv"
    "bnROYW1lL1N0cm9rZXMgZGVmL0VuY29kaW5nIFN0YW5kYXJkRW5jb2RpbmcgZGVmL1BhaW50VHlwZSAwIGRlZi9Gb250"
    "VHlwZSAxIGRlZi9Gb250TWF0cml4Wy4wMDEgMCAwIC4wMDEgMCAwXWRlZi9Gb250QkJveHswIDAgNTAwIDUwMH1kZWYK"
    "Y3VycmVudGZpbGUgZWV4ZWMK2dZvYzuEape2hql+RaPQqgeYbWd/Mhu96/+lyAEEcNBpHCSJhYsivLfnlLRZ8RuLkW2g"
    "qA7HBWNqVm9w9Szx2YuBNQ1uoVu2m9OdVVC3AzSPgFqOafTk4lgdiQ1gQUN54ToKs9aY8iLN+uRQuTtrpUMHluFnsukc"
    "xJry5yWe3etUjdFmZf/4";

int AddFont(const char* font) {
  return QFontDatabase::addApplicationFontFromData(QByteArray::fromBase64(font));
}

class VariableFont : public testing::Test {
 protected:
  ~VariableFont() override { QFontDatabase::removeApplicationFont(font_); }

  int font_ = AddFont(kStrokes);
};

TEST_F(VariableFont, ItsLettersAreWhole) {
  const CurveData letter = TextOutline({.text = "P", .font = "Strokes", .points = 10 / kPoint});
  const auto rounded = [](TNodeSimple point) {
    return TNodeSimple{std::round(point.X * 1000) / 1000, std::round(point.Y * 1000) / 1000};
  };
  EXPECT_EQ(TextOf(Mapped(letter, rounded)),
            "M 0 0 L 0 9 L 9 9 L 9 3 L 3 3 L 3 0 Z M 3 7 L 3 5 L 7 5 L 7 7 Z");
}

TEST_F(VariableFont, TheWeightOnItsAxisCounts) {
  for (const auto& [style, isBold] :
       {std::pair("font-variation-settings:'slnt' 0, 'wght' 700", true),
        {"font-variation-settings:'wght' 400;font-weight:bold", false},
        {"font-variation-settings:normal;font-weight:bold", true}}) {
    const std::string text = std::string("<text font-family=\"Strokes\" style=\"") + style + "\">P";
    const ReadDrawing read = ReadSvg("<svg>" + text + "</text></svg>");
    const ShapeId shape = read.drawing->Children(read.drawing->ActiveLayer()).at(0);
    EXPECT_EQ(std::get<TextSource>(*read.drawing->State(shape).source).bold, isBold) << style;
  }
}

TEST_F(VariableFont, SetsLettersApartThatItJoins) {
  const ReadDrawing read = ReadSvg(
      "<svg><text font-family='Strokes' font-size='48' letter-spacing='48'>PP</text></svg>");
  const ShapeId group = read.drawing->Children(read.drawing->ActiveLayer()).at(0);
  const auto placeOf = [&](int letter) {
    return read.drawing->State(read.drawing->Children(group).at(letter)).place.e;
  };
  EXPECT_NEAR(std::abs(placeOf(0) - placeOf(1)), 25.4, 1e-9);
}

TEST_F(VariableFont, ComesBeforeTheSameFontInTheOldFormat) {
  QFontDatabase::removeApplicationFont(font_);
  const int old = AddFont(kOldStrokes);  // which Qt finds first
  font_ = AddFont(kStrokes);
  const TextSource text{.text = "P", .font = "Strokes, serif", .points = 1 / kPoint};
  EXPECT_NEAR(WidthOfText(text), 1, 1e-9);
  EXPECT_EQ(ShownFontOf(text)->family, "Strokes");
  QFontDatabase::removeApplicationFont(old);
}

}  // namespace
