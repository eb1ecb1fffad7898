#include <fontconfig/fontconfig.h>
#include <gtest/gtest.h>

#include <unistd.h>

#include <QByteArray>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "base/Units.h"
#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"
#include "drawing/Outlines.h"

namespace {

// A font with a "P" of two strokes: the hole of one begins in the other. The heaviest P, of weight
// 900, is half as wide again as the normal one. "PP" is joined to one letter. What the font lacks
// is a square.
constexpr char kStrokes[] =
    "AAEAAAANAIAAAwBQR1NVQrECtAgAAALQAAAAUE9TLzJBR0N+AAABWAAAAGBjbWFwAAwAowAAAcAAAAA0ZnZhcnzxaZIAAA"
    "MgAAAAJGdseWZkrZhpAAAB/AAAAE5ndmFynqm4ygAAA0QAAAA4aGVhZDFMdK4AAADcAAAANmhoZWEHbQROAAABFAAAACRo"
    "bXR4A+gAAAAAAbgAAAAGbG9jYQAnAAwAAAH0AAAABm1heHAABgAOAAABOAAAACBuYW1lb+XQTwAAAkwAAABkcG9zdAADAA"
    "AAAAKwAAAAIAABAAAAAQAAUal/f18PPPUAAwPoAAAAAOdZGCUAAAAA51kYJQAAAAADhAOEAAAAAwACAAAAAAAAAAEAAAPo"
    "AAAAAAPoAAAAZAOEAAEAAAAAAAAAAAAAAAAAAAABAAEAAAACAAwAAwAAAAAAAgAAAAAAAAAAAAAAAAAAAAAAAwPoAZAABQ"
    "AEAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAABAAAAAAAAAAAAAAAAPz8/PwAAAFAAUAAAAAAAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAAAgAAID6AAAAAAAAAAAAAIAAAADAAAAFAADAAEAAAAUAAQAIAAAAAQABAABAAAAUP//AAAAUP///7"
    "EAAQAAAAAAAAAMACcAAAABAAAAAAOEA4QAAwAAMREhEQOEA4T8fAADAAAAAAOEA4QAAwAHAAsAADERIREBESERJSE1IQEs"
    "/tQDhP1EAfT+DAOE/HwBLAJY/ajIyAAAAAAABAA2AAEAAAAAAQAABgAAAAMAAQQJAAEADgAGAAMAAQQJAAIADgAUAAMAAQ"
    "QJAQAADAAiV2VpZ2h0AFMAdAByAG8AawBlAHMAUgBlAGcAdQBsAGEAcgBXAGUAaQBnAGgAdAADAAAAAAAAAAAAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAAAAAAEAAAAKAB4ALAABREZMVAAIAAQAAAAA//8AAQAAAAFsaWdhAAgAAAABAAAAAQAEAAQAAAABAA"
    "gAAQASAAEACAABAAQAAQACAAEAAQABAAEAAQAAABAAAgABABQAAAAId2dodABkAAABkAAAA4QAAAAAAQAAAQAAAAEAAAAA"
    "ABoAAgAAAAAAGgAAAAAAD4ABAAoAEoAAQAAAhUEB9AH0gEEB9AH0gUAB9IGPAA==";

// A font for engraving. The stem of its "d" runs there and back, with a loop between.
constexpr char kLines[] =
    "AAEAAAAKAIAAAwAgT1MvMkFAQZwAAAEoAAAAYGNtYXAAkQCLAAABkAAAADxnbHlmLeJTUAAAAdQAAAA0aGVhZGBCRGQAAA"
    "CsAAAANmhoZWEEsgJaAAAA5AAAACRobXR4AfQAAAAAAYgAAAAIbG9jYQAJABoAAAHMAAAACG1heHAABQAIAAABCAAAACBu"
    "YW1lAOIFRAAAAggAAAAccG9zdAADAAAAAAIkAAAAIAABAAAAAQAA9nrZu18PPPUAAwPoAAAAAAAAAAAAAAAAAAAAAAAAAA"
    "ABLAOEAAAAAwACAAAAAAAAAAEAAAOE/5wAAAH0AAAAyAEsAAEAAAAAAAAAAAAAAAAAAAABAAEAAAADAAYAAQAAAAAAAgAA"
    "AAAAAAAAAAAAAAAAAAAAAwH0AZAABQAEAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAABAAAAAAAAAAAAAA"
    "AAPz8/PwAAAEkAZAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAgAAAB9AAAAAAAAAAAAAIAAAADAAAAFAADAAEAAAAUAAQA"
    "KAAAAAYABAABAAIASQBk//8AAABJAGT///+4/54AAQAAAAAAAAAAAAAACQAaAAEAAAAAAAADhAABAAAxEQOEAAEAAAAAAS"
    "wDhAAFAAABESERIREBLP7UASwDhPx8ASz+1AAAAAEAEgADAAEECQABAAoAAABMAGkAbgBlAHMAAwAAAAAAAAAAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAAAAAA==";

// A font in colours, whose heart is a triangle. Desktops bring one of the same name.
constexpr char kColors[] =
    "AAEAAAAMAIAAAwBAQ09MUgACACUAAAJwAAAAGENQQUwAAAAQAAACiAAAABJPUy8y6FpqkAAAAUgAAABgY21hcAAMJ7cAAA"
    "GwAAAANGdseWaJhTSaAAAB7AAAABhoZWFkYppEZAAAAMwAAAA2aGhlYQdtBE4AAAEEAAAAJGhtdHgD6AAAAAABqAAAAAZs"
    "b2NhAAwAAAAAAeQAAAAGbWF4cAAEAAUAAAEoAAAAIG5hbWUEmgyWAAACBAAAAExwb3N0AAMAAAAAAlAAAAAgAAEAAAABAA"
    "BV4tArXw889QADA+gAAAAAAAAAAAAAAAAAAAAAAAAAAAOEA4QAAAADAAIAAAAAAAAAAQAAA+gAAAAAA+gAAABkA4QAAQAA"
    "AAAAAAAAAAAAAAAAAAEAAQAAAAIAAwABAAAAAAACAAAAAAAAAAAAAAAAAAAAAAADA+gBkAAFAAQAAAAAAAAAAAAAAAAAAA"
    "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAIAAAAAAAAAAAAA/Pz8/AAAnZCdkAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAACAA"
    "AAPoAAAAAAAAAAAAAgAAAAMAAAAUAAMAAQAAABQABAAgAAAABAAEAAEAACdk//8AACdk///YnQABAAAAAAAAAAAADAAAAA"
    "EAAAAAA4QDhAACAAAxEQEDhAOE/HwAAAAAAgAeAAMAAQQJAAEAIAAAAAMAAQQJAAIADgAgAE4AbwB0AG8AIABDAG8AbABv"
    "AHIAIABFAG0AbwBqAGkAUgBlAGcAdQBsAGEAcgADAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAQAAAA4AAA"
    "AUAAEAAQAAAAEAAQAAAAAAAQABAAEAAAAOAAAAAP//AAA=";

// Programs look for fonts only when they need the first one.
class TestFonts : public testing::Environment {
  void SetUp() override {
    std::filesystem::create_directory(folder_);
    for (const auto& [name, font] :
         {std::pair("Strokes", kStrokes), {"Lines", kLines}, {"Colors", kColors}}) {
      const QByteArray bytes = QByteArray::fromBase64(font);
      std::ofstream(folder_ / name, std::ios::binary).write(bytes.data(), bytes.size());
    }
    ASSERT_TRUE(FcConfigAppFontAddDir(nullptr, reinterpret_cast<const FcChar8*>(folder_.c_str())));
  }
  void TearDown() override { std::filesystem::remove_all(folder_); }

  const std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() / ("Fonts-" + std::to_string(getpid()));
};
const auto* const kFonts = testing::AddGlobalTestEnvironment(new TestFonts);

TextSource Strokes(const char* text) {
  return {.text = text, .font = "Strokes", .points = 10 / kPoint};
}

std::string OutlineTextOf(const TextSource& text) {
  const auto rounded = [](TNodeSimple point) {
    return TNodeSimple{std::round(point.X * 1000) / 1000, std::round(point.Y * 1000) / 1000};
  };
  return TextOf(Mapped(TextOutline(text), rounded));
}

TEST(LettersTest, AreWhole) {
  EXPECT_EQ(OutlineTextOf(Strokes("P")),
            "M 0 0 L 0 9 L 9 9 L 9 3 L 3 3 L 3 0 Z M 3 7 L 3 5 L 7 5 L 7 7 Z");
}

TEST(LettersTest, DontShowTheSeparatorsOfLines) {
  EXPECT_EQ(OutlineTextOf(Strokes("\u2028P\u2029")), OutlineTextOf(Strokes("P")));
}

TEST(LettersTest, KeepTheirLinesForEngraving) {
  TextSource text = {.text = "d", .font = "Lines", .points = 10 / kPoint};
  EXPECT_EQ(OutlineTextOf(text), "M 3 9 L 3 0 L 0 0 L 0 3 L 3 3 L 3 0 Z");
  text.text = "dI";
  text.spacing = -0.3;  // so that they meet
  EXPECT_EQ(OutlineTextOf(text), "M 3 9 L 3 0 L 0 0 L 0 3 L 3 3 L 3 0 Z M 2 0 L 2 9 Z");
}

TEST(LettersTest, JoinWhereTheyMeet) {
  TextSource text = Strokes("PP");
  text.features = "liga=0";
  EXPECT_EQ(TextOutline(text).paths.size(), 4);
  text.spacing = -0.2;
  EXPECT_EQ(TextOutline(text).paths.size(), 3);
}

// Fonts of icons have no blank.
TEST(LettersTest, ShowBlanksThatTheirFontLacksAsBlanks) {
  EXPECT_EQ(TextOutline(Strokes("P P\u00A0P")).paths.size(), 6);
}

// Telephones ask for coloured hearts by a sign behind them.
TEST(LettersTest, AreOutlinesWhereColorsAreAskedFor) {
  EXPECT_EQ(OutlineTextOf(Strokes("\u2764\uFE0F")), OutlineTextOf(Strokes("\u2764")));
}

TEST(LettersTest, HaveTheWeightThatIsAskedFor) {
  const auto widthOf = [](int weight, const char* axes) {
    TextSource text = Strokes("P");
    text.weight = weight;
    text.axes = axes;
    return WidthOfText(text);
  };
  EXPECT_NEAR(widthOf(400, ""), 10, 1e-3);
  EXPECT_NEAR(widthOf(650, ""), 12.5, 1e-3);
  EXPECT_NEAR(widthOf(900, ""), 15, 1e-3);
  EXPECT_NEAR(widthOf(900, "wght=650"), 12.5, 1e-3);
}

// There the room behind the last letter counts in all lines but the last one.
TEST(LettersTest, EndWhereTheyDoInInkscape) {
  TextSource text = Strokes("P\rP");
  text.spacing = 0.2;
  text.align = TextAlign::kRight;
  const CurveData lines = TextOutline(text);
  EXPECT_NEAR(BoxOf(lines.paths.at(0)).Left, -12, 1e-3);
  EXPECT_NEAR(BoxOf(lines.paths.at(2)).Left, -10, 1e-3);
}

// "Strokes [urw]" is how older files name it.
TEST(LettersTest, AreOfTheFirstFontThatIsInstalled) {
  for (const auto& [fonts, isAsked] : {std::pair("Strokes", true),
                                       {"strokes, serif", true},
                                       {"Strokes [urw]", true},
                                       {"No Such Font, Strokes", false}}) {
    const std::optional<ShownFont> shown = ShownFontOf({.text = "P", .font = fonts});
    EXPECT_EQ(shown->family, "Strokes") << fonts;
    EXPECT_EQ(shown->isAsked, isAsked) << fonts;
  }
}

// Other systems tell accents apart from their letters.
TEST(LettersTest, KeepTheirAccents) {
  for (const char* word : {"e\u0301P", "e\u0301\u0323P", "\u05D1\u05BC\u05D0"}) {
    const TextSource font{.text = {}, .font = "Strokes"};
    TextSource spaced = font;
    spaced.spacing = 0.5;
    EXPECT_EQ(SetLetters(spaced, word).clusters.size(), 2) << word;
    EXPECT_NEAR(WidthOfLetters(spaced, word), WidthOfLetters(font, word) + 1, 1e-9) << word;
  }
}

// The letters of a ligature, and of words that run to the left, are found as well.
TEST(LettersTest, KnowTheirPlaces) {
  for (const char* line :
       {"PPP", "a\u05D0\u05D1\u05D2 25 (\u05D3)", "\u0645\u0631\u062D\u0628\u0627 27!"}) {
    const SetLine set = SetLetters({.text = {}, .font = "Strokes", .spacing = 0.1}, line);
    double x = 0;
    std::vector<bool> isFound(std::strlen(line));
    for (const SetCluster& cluster : set.clusters) {
      EXPECT_NEAR(cluster.start, x, 1e-9);
      x += cluster.width;
      for (std::size_t i = cluster.first; i < cluster.end; ++i) {
        EXPECT_FALSE(isFound.at(i));
        isFound[i] = true;
      }
    }
    EXPECT_NEAR(set.width, x, 1e-9);
    EXPECT_EQ(std::ranges::count(isFound, false), 0) << line;
  }
}

TEST(LettersTest, StandInTheOrderOfTheFileOrOfTheFirstWord) {
  const auto order = [](const std::string& line, TextRun run) {
    std::string seen;
    const TextSource font{.text = {}, .font = "Strokes", .run = run};
    for (const SetCluster& letter : SetLetters(font, line).clusters)
      seen += line.substr(letter.first, letter.end - letter.first);
    return seen;
  };
  const struct {
    std::string line, toRight, toLeft;
    bool beginsToLeft;
  } cases[] = {{"\u05D0\u05D1 PC", "\u05D1\u05D0 PC", "PC \u05D1\u05D0", true},
               {"\u05D0\u05D1!", "\u05D1\u05D0!", "!\u05D1\u05D0", true},
               {"\u0627\u062F 27", "27 \u062F\u0627", "27 \u062F\u0627", true},
               {"PC \u05D0\u05D1!", "PC \u05D1\u05D0!", "!\u05D1\u05D0 PC", false}};
  for (const auto& [line, toRight, toLeft, beginsToLeft] : cases) {
    EXPECT_EQ(order(line, TextRun::kRight), toRight);
    EXPECT_EQ(order(line, TextRun::kLeft), toLeft);
    EXPECT_EQ(order(line, TextRun::kAsFirstWord), beginsToLeft ? toLeft : toRight);
    EXPECT_EQ(BeginsToLeft(line), beginsToLeft);
  }
}

}  // namespace
