// The settings for all tools, changed and found again.
#include <gtest/gtest.h>

#include <QApplication>

#include "ScratchFolder.h"
#include "base/IniFile.h"
#include "base/System.h"
#include "desk/ToolRun.h"
#include "ui/Settings.h"

namespace {

using Lines = std::vector<std::string>;

int WidthOfWindow(ToolRun& run) {
  int width = 0;
  run.Do([&] { width = QApplication::activeWindow()->width(); });
  return width;
}

TEST(CommonSettings, HoldForAllWindowsFromThenOn) {
  ToolRun run;
  // The literal is split after \x9c because the letters b and e are hex digits too and would be
  // read as part of the escape.
  ScratchFolder::Write("C:/Zelk/Zelk/ini/Lang/de.ini",
                       "[Language]\r\nLanguageName=Deutsch\r\nAbout=\xc3\x9c"
                       "ber\r\nUser interface language=Sprache\r\n");
  ScratchFolder::Write("C:/Zelk/Zelk/ini/Lang/notes.ini", "[Language]\r\nAbout=x\r\n");
  run.Tool(-1);
  run.Press("ToolButton8");
  EXPECT_EQ(run.Window(), "Zelk - About");
  EXPECT_THROW(run.Set("LanguageNamesCB", "#3"), StepError) << "a file without a name";
  const int width = WidthOfWindow(run);
  run.Set("Form scale", "150%");
  run.Set("Remember form size and position", "size and position");
  run.Set("User interface language", "Deutsch");
  run.Set("Functions set", "Zelk6");
  // The window is left without OK, and the choices are still found below, so each is kept as soon
  // as it is made.
  run.Key("Escape");
  EXPECT_EQ(run.Messages(), Lines{"information: User interface language is set to:  Deutsch"});

  run.Press("ToolButton8");
  EXPECT_EQ(run.Window(),
            "Zelk - \xc3\x9c"
            "ber");
  // The form grows by half, but only more than a third is asked for, as not every part of a width
  // need scale: from 300 it must pass 400.
  EXPECT_GT(WidthOfWindow(run), width * 4 / 3);
  EXPECT_EQ(run.Get("FormScaleFactorCB"), "150%");
  EXPECT_EQ(run.Get("FormSizeAndPositionCB"), "size and position");
  // The field is now found by its translated caption. Its text has no line in de.ini and stays
  // English.
  EXPECT_EQ(run.Get("Sprache"), "Select to set.");
  EXPECT_EQ(run.Get("FunctionsSetCB"), "Zelk6");
  run.Press("OK");
  EXPECT_EQ(run.Messages(), Lines{});

  run.Press("200%");  // in the toolbar's menu
  run.Press("ToolButton8");
  EXPECT_EQ(run.Get("FormScaleFactorCB"), "200%");
  run.Press("OK");
}

TEST(CommonSettings, UnknownValuesAreTheDefaults) {
  ToolRun run;
  ScratchFolder::Write(CommonSettings,
                       "[Main]\r\nFunctionsSet=9\r\n"
                       "[Position]\r\nFormScaleFactor=110\r\nFormSizeAndPosition=5\r\n");
  run.Tool(8);
  EXPECT_EQ(run.Get("FormScaleFactorCB"), "100%");
  EXPECT_EQ(run.Get("FormSizeAndPositionCB"), "no");
  EXPECT_EQ(run.Get("FunctionsSetCB"), "Zelk7");
  run.Press("OK");
  // OK has written the defaults over the unknown values. The fallback of -1 is none of the
  // expected numbers, so a missing entry would show.
  EXPECT_EQ(IniReadInteger(CommonSettings, "Main", "FunctionsSet", -1), 7);
  EXPECT_EQ(IniReadInteger(CommonSettings, "Position", "FormScaleFactor", -1), 100);
  EXPECT_EQ(IniReadInteger(CommonSettings, "Position", "FormSizeAndPosition", -1), 0);
}

TEST(CommonSettings, LeadToTheMakerWhereHisAddressesAreSet) {
  ToolRun run;
  run.Tool(8);
  for (const char* name : {"Label4", "Label5", "UpdatesButton"})
    EXPECT_THROW(run.Press(name), StepError) << name;
  run.Press("OK");

  ScratchFolder::Write(SettingsFile("TZelkAboutFm/config.ini"),
                       "[Contact]\r\nMail=a@b.example\r\nSite=https://b.example\r\n"
                       "EnglishSite=https://b.example/en\r\n");
  Lines opened;
  // The replacement writes to a local list by reference, so the usual function must be back in
  // place before the test ends.
  const auto usual =
      std::exchange(System().openLink, [&](std::string_view url) { opened.emplace_back(url); });
  run.Tool(8);
  run.Press("a@b.example");
  run.Press("https://b.example");
  run.Press("OK");
  System().openLink = usual;
  // The button shows the address under Site, but with the English interface the one under
  // EnglishSite is opened.
  EXPECT_EQ(opened, (Lines{"mailto:a@b.example", "https://b.example/en"}));
}

}  // namespace
