#include <gtest/gtest.h>

#include "base/IniFile.h"
#include "desk/ToolRun.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/ToolIcon.h"

namespace {

struct Sample {
  double width = 100;
  int side = 1;
  int wave = 5;
  int outline = 255;
  int fill = 0;
  bool locked = false;
  std::string lines;
  friend bool operator==(const Sample&, const Sample&) = default;
};

class TSampleFm : public TForm {
 public:
  TSampleFm() : TForm("Sample") {
    auto row = Row();
    auto* width = row.Length("Width", "Width", &sample.width, {1, 10000});
    row.Toggle("Lock", "Lock the width", Picture("Lock"), &sample.locked);
    Choice("Side", "Side", {"Left", "Top", "Right"}, &sample.side);
    auto* wave = Slider("Wavy", "Wave", &sample.wave, {0, 150}, "WavyVal");
    auto* outline = ColorNumber("Outline", "Outline", &sample.outline);
    Color("Fill", "Fill", &sample.fill);
    Memo("Lines", "Lines", &sample.lines);
    half = Figure("Half", "Half the width");
    Buttons(OK);
    On(width, [this] { ++handled; });
    EnableWhen({wave, outline}, [this] { return sample.width < 500; });
  }

  void ValuesChanged() override {
    ++follows;
    half->Show(std::to_string(static_cast<int>(sample.width / 2)));
  }

  Sample sample;
  TextLabel* half;
  int handled = 0, follows = 0;
};

constexpr std::string_view kSampleSettings = "C:/Zelk/Zelk/ini/TSampleFm/config.ini";

Sample SampleIn(ToolRun& run) {
  Sample sample;
  run.Do([&] { sample = FindForm<TSampleFm>()->sample; });
  return sample;
}

TEST(Rows, KeepTheirVariablesAndAreStored) {
  ToolRun run;
  run.Do([] { OpenBeside<TSampleFm>(); });
  run.Set("Lock the width", "1");
  run.Set("Wavy", "120");
  run.Answer("#00ff00");
  run.Press("OutlineImage");
  run.Answer("#0000ff");
  run.Press("Fill");
  run.Answer("Cancel");
  run.Press("Fill");
  run.Set("Lines", "a\nb");
  Sample expected{
      .wave = 120, .outline = 0x00ff00, .fill = 0xff0000, .locked = true, .lines = "a\nb"};
  EXPECT_EQ(SampleIn(run), expected);
  EXPECT_EQ(run.Get("Outline"), "65280");
  run.Press("OK");
  EXPECT_EQ(IniReadInteger(kSampleSettings, "Form", "WavyVal", 0), 120);

  IniWriteInteger(kSampleSettings, "Form", "Side", -5);
  run.Do([] { OpenBeside<TSampleFm>(); });
  expected.lines = "";
  EXPECT_EQ(SampleIn(run), expected) << "a stored 'no item' is the default";
  EXPECT_EQ(run.Get("Side"), "Top");
  EXPECT_EQ(run.Get("Wavy"), "120");
  EXPECT_EQ(run.Get("OutlineImage"), "#00ff00");
}

TEST(Rows, ShowVariablesThatTheToolChanged) {
  ToolRun run;
  run.Do([] {
    auto& form = OpenBeside<TSampleFm>();
    form.follows = form.handled = 0;
    form.sample = {.width = 20000, .side = 2, .wave = 7, .fill = 255, .locked = true, .lines = "x"};
    form.ShowVariables();
    EXPECT_EQ(form.sample.width, 10000);
    EXPECT_EQ(form.follows, 1);
    EXPECT_EQ(form.handled, 0);
  });
  const std::pair<const char*, const char*> shown[] = {{"Side", "Right"},   {"Wavy", "7"},
                                                       {"Fill", "#ff0000"}, {"Lock", "1"},
                                                       {"Lines", "x"},      {"Half", "5000"}};
  for (const auto& [name, value] : shown) EXPECT_EQ(run.Get(name), value);
  EXPECT_THROW(run.Set("WavyVal", "9"), StepError) << "off with its slider";
  EXPECT_THROW(run.Press("OutlineImage"), StepError);
  run.Set("Width", "10");
  run.Set("WavyVal", "9");
  EXPECT_EQ(run.Get("Wavy"), "9");
}

TEST(Rows, ThousandsAreNeverTakenForDecimals) {
  ToolRun run;
  run.Do([] { OpenBeside<TSampleFm>(); });
  const struct {
    const char* typed;
    double width;
    bool refused;
  } cases[] = {{"1,000", 100, true},  {"2,500.5", 100, true}, {"1,000,000", 100, true},
               {"12,5", 12.5, false}, {"3.000", 3, false},    {"1234,500", 1234.5, false},
               {"0,125", 1, false}};
  for (const auto& one : cases) {
    run.Set("Width", one.typed);
    EXPECT_EQ(SampleIn(run).width, one.width) << one.typed;
    EXPECT_EQ(run.Messages().size(), one.refused ? 1u : 0u) << one.typed;
  }
}

TEST(Rows, AWholeNumberNeverSwallowsAPoint) {
  ToolRun run;
  run.Do([] { OpenBeside<TSampleFm>(); });
  run.Set("WavyVal", "9");
  for (const char* typed : {"2.0", "1,5"}) {
    run.Set("WavyVal", typed);
    EXPECT_EQ(SampleIn(run).wave, 9) << typed;
    EXPECT_EQ(run.Messages(),
              std::vector<std::string>{"error: Type a whole number, in digits only."});
  }
}

}  // namespace
