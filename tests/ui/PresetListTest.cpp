#include "ui/PresetList.h"

#include <gtest/gtest.h>

#include "ScratchFolder.h"
#include "base/IniFile.h"
#include "base/Message.h"
#include "desk/BesideWindows.h"
#include "ui/Form.h"

namespace {

constexpr std::string_view kFile = "C:\\Zelk\\Zelk\\ini\\TDoorPanels\\Profiles.ini";

class TDoorPanelsFm : public TForm {
 public:
  TDoorPanelsFm() : TForm("Door panels") {
    preset_CB = Presets("preset_CB", {.file = "TDoorPanels/Profiles.ini", .sorted = true});
    auto size = Group("Size");
    DW = size.Length("DW", "Width", 1000, {1, 10000});
    Buttons(OK, Cancel);
    preset_CB->Hold({size});
  }
  void Menu(const char* item) { preset_CB->Menu()->findChild<QAction*>(item)->trigger(); }

  PresetList* preset_CB;
  TZelkSpinEdit* DW;
};

class Presets : public testing::Test {
 protected:
  Presets() {
    CurrentQuestioner().text = [this](auto, std::string_view proposal) {
      proposed = proposal;
      return name;
    };
    CurrentQuestioner().message = [this](auto, auto, auto) { return answer; };
    CurrentQuestioner().person = [this](auto, auto, auto) { return answer; };
  }
  ~Presets() override { CurrentQuestioner() = {}; }

  // Opens the window, works in it and closes it.
  void Use(const std::function<void(TDoorPanelsFm&)>& work) {
    InWindowsThread([&] {
      TDoorPanelsFm form;
      form.ShowBeside();
      work(form);
      form.close();
    });
  }
  static double Width(std::string_view preset) { return IniReadFloat(kFile, preset, "DW", -1); }

  const ScratchFolder scratch;
  std::optional<std::string> name;
  std::string proposed;
  Answer answer = Answer::kYes;
};

TEST_F(Presets, BeginWithOneAndKeepTheChosen) {
  Use([&](TDoorPanelsFm& form) {
    EXPECT_EQ(form.preset_CB->Name(), "New");
    form.DW->SetValue(700);
  });
  EXPECT_EQ(Width("New"), 700);
  Use([&](TDoorPanelsFm& form) {
    EXPECT_EQ(form.DW->Value(), 700);
    name = std::nullopt;
    form.Menu("PresetAdd");
    EXPECT_EQ(form.preset_CB->count(), 1) << "cancelled";
    name = "Door";
    form.Menu("PresetAdd");
    EXPECT_EQ(proposed, "New (new)");
    EXPECT_EQ(form.preset_CB->Name(), "Door");
    form.preset_CB->setCurrentIndex(1);
    form.DW->SetValue(800);
  });
  Use([&](TDoorPanelsFm& form) {
    EXPECT_EQ(form.preset_CB->Name(), "New");
    EXPECT_EQ(form.DW->Value(), 800);
  });
}

TEST_F(Presets, DeletingLeavesTheOthersAlone) {
  scratch.Write(kFile, "[a]\r\nDW=1\r\n[b]\r\nDW=2\r\n[c]\r\nDW=3\r\n");
  Use([&](TDoorPanelsFm& form) {
    answer = Answer::kNo;
    form.Menu("PresetDelete");
    EXPECT_EQ(form.DW->Value(), 1);
    answer = Answer::kYes;
    form.Menu("PresetDelete");
    EXPECT_EQ(form.DW->Value(), 2);
  });
  EXPECT_EQ(Width("a"), -1);
  EXPECT_EQ(Width("b"), 2);
}

TEST_F(Presets, DeletingTheOnlyOneKeepsWhatTheWindowShows) {
  scratch.Write(kFile, "[a]\r\nDW=1\r\n");
  Use([&](TDoorPanelsFm& form) { form.Menu("PresetDelete"); });
  EXPECT_EQ(Width("New"), 1);
}

TEST_F(Presets, RenamingKeepsEveryValue) {
  scratch.Write(kFile, "[big]\r\nDW=1\r\nother=x\r\n[small]\r\nDW=2\r\n");
  Use([&](TDoorPanelsFm& form) {
    name = "Big";
    form.Menu("PresetEdit");
    EXPECT_EQ(form.preset_CB->Name(), "Big");
    name = "Small";  // taken
    answer = Answer::kNo;
    form.Menu("PresetEdit");
    EXPECT_EQ(Width("small"), 2);
    answer = Answer::kYes;
    form.Menu("PresetEdit");
    name = "a]\n[b";
    form.Menu("PresetEdit");
  });
  EXPECT_EQ(scratch.Read(kFile), "[Small]\r\nDW=1\r\nother=x\r\n");
}

TEST_F(Presets, StandInTheListOnceInTheirLastCapitals) {
  scratch.Write(kFile, "[Tür]\r\nDW=1\r\n[small]\r\nDW=2\r\n");
  Use([&](TDoorPanelsFm& form) {
    for (const char* again : {"Small", "TÜR"}) {  // its own name, and that of another preset
      name = again;
      form.Menu("PresetAdd");
      EXPECT_EQ(form.preset_CB->Name(), again);
      EXPECT_EQ(form.preset_CB->count(), 2);
    }
  });
  EXPECT_EQ(scratch.Read(kFile), "[TÜR]\r\nDW=2\r\n[Small]\r\nDW=2\r\n");
}

TEST_F(Presets, WhatAnotherWindowHasSavedMeanwhileStays) {
  scratch.Write(kFile, "[a]\r\nDW=1\r\n");
  Use([&](TDoorPanelsFm&) { scratch.Write(kFile, "[b]\r\nDW=2\r\n"); });
  EXPECT_EQ(scratch.Read(kFile), "[b]\r\nDW=2\r\n");
}

// A second desk chooses and deletes presets while this window is open.
TEST_F(Presets, TheOneThatWasChangedOpensNextTime) {
  scratch.Write(kFile, "[a]\r\nDW=1\r\n[b]\r\nDW=2\r\n[c]\r\nDW=3\r\n");
  Use([](TDoorPanelsFm& form) { form.preset_CB->Choose(2); });
  Use([&](TDoorPanelsFm& form) {
    scratch.Write(kFile, "[b]\r\nDW=2\r\n[c]\r\nDW=3\r\n");
    IniWriteInteger("C:\\Zelk\\Zelk\\ini\\TDoorPanels\\Config.ini", "Main", "Selected", 1);
    form.DW->SetValue(5);
  });
  Use([](TDoorPanelsFm& form) { EXPECT_EQ(form.DW->Value(), 5); });
}

TEST_F(Presets, NamesAreNeverTranslated) {
  scratch.Write("C:\\Zelk\\Zelk\\ini\\Language.ini", "[Language]\r\nDoor=Tür\r\n");
  scratch.Write(kFile, "[Door]\r\nDW=5\r\n");
  Use([&](TDoorPanelsFm& form) {
    EXPECT_EQ(form.preset_CB->Name(), "Door");
    EXPECT_EQ(form.DW->Value(), 5);
  });
}

}  // namespace
