#include <gtest/gtest.h>

#include <QFontDatabase>

#include "base/Units.h"
#include "curves/CurveText.h"
#include "drawing/Outlines.h"
#include "drawing/files/Files.h"

namespace {

// A font with an axis for its weight and a "P" of two strokes: the hole of one begins in the other.
constexpr char kStrokes[] =
    "AAEAAAALAIAAAwAwT1MvMkFHQ3wAAAE4AAAAYGNtYXAADACjAAABoAAAADRmdmFyfVVpkgAAApgAAAAkZ2x5ZjySY9EA"
    "AAHcAAAANmhlYWQxTHSuAAAAvAAAADZoaGVhB20ETgAAAPQAAAAkaG10eAPoAAAAAAGYAAAABmxvY2EAGwAAAAAB1AAA"
    "AAZtYXhwAAYADgAAARgAAAAgbmFtZW/l0E8AAAIUAAAAZHBvc3QAAwAAAAACeAAAACAAAQAAAAEAAO9Uge9fDzz1AAMD"
    "6AAAAADnWRglAAAAAOdZGCUAAAAAA4QDhAAAAAMAAgAAAAAAAAABAAAD6AAAAAAD6AAAAGQDhAABAAAAAAAAAAAAAAAA"
    "AAAAAQABAAAAAgAMAAMAAAAAAAIAAAAAAAAAAAAAAAAAAAAAAAMD6AGQAAUABAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAQAAAAAAAAAAAAAAAD8/Pz8AAABQAFAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAIAAAA+gAAAAA"
    "AAAAAAACAAAAAwAAABQAAwABAAAAFAAEACAAAAAEAAQAAQAAAFD//wAAAFD///+xAAEAAAAAAAAAAAAbAAAAAwAAAAAD"
    "hAOEAAMABwALAAAxESERAREhESUhNSEBLP7UA4T9RAH0/gwDhPx8ASwCWP2oyMgAAAAAAAQANgABAAAAAAEAAAYAAAAD"
    "AAEECQABAA4ABgADAAEECQACAA4AFAADAAEECQEAAAwAIldlaWdodABTAHQAcgBvAGsAZQBzAFIAZQBnAHUAbABhAHIA"
    "VwBlAGkAZwBoAHQAAwAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAABAAAAEAACAAEAFAAAAAh3Z2h0AZAAAAGQ"
    "AAACvAAAAAABAA==";

class VariableFont : public testing::Test {
 protected:
  ~VariableFont() override { QFontDatabase::removeApplicationFont(font_); }

  int font_ = QFontDatabase::addApplicationFontFromData(QByteArray::fromBase64(kStrokes));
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

}  // namespace
