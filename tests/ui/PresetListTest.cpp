#include "ui/PresetList.h"

#include <gtest/gtest.h>

#include "ScratchFolder.h"
#include "base/IniFile.h"
#include "base/Message.h"
#include "base/Paths.h"
#include "desk/BesideWindows.h"
#include "ui/Form.h"

namespace {

constexpr std::string_view kFile = "C:\\Zelk\\Zelk\\ini\\TDoorPanels\\Profiles.ini";

class TDoorPanelsFm : public TForm {
 public:
  explicit TDoorPanelsFm(FormOptions options = {}) : TForm("Door panels", options) {
    preset_CB = Presets("preset_CB", {.file = "TDoorPanels/Profiles.ini", .sorted = true});
    auto size = Group("Size");
    DW = size.Length("DW", "Width", 1000, {1, 10000});
    Buttons(OK, Cancel);
    preset_CB->Hold({size});
  }
  void Menu(const char* item) { preset_CB->Menu()->findChild<QAction*>(item)->trigger(); }
  void Choose(const QString& preset) {
    preset_CB->setCurrentText(preset);
    Q_EMIT preset_CB->activated(preset_CB->currentIndex());
  }

  PresetList* preset_CB;
  TZelkSpinEdit* DW;
};

// It saves nothing unless it is closed with OK, and turning its page chooses the method.
class TPagesFm : public TDoorPanelsFm {
 public:
  TPagesFm() : TDoorPanelsFm({.saveOn = SaveOn::kOk}) {
    auto* method = Choice("Method", "Method", {"1", "2"});
    pages = Pages("MethodPage");
    for (const char* caption : {"1", "2"}) Page(pages, caption);
    InStep(method, pages);
    units = Units("ecUnits", {"mm", "inch"}, 2);
    preset_CB->Hold({DW, method, units});
  }

  QTabWidget* pages;
  UnitList* units;
};

class Presets : public testing::Test {
 protected:
  Presets() {
    CurrentQuestioner().text = [this](auto, std::string_view proposal) {
      proposed = proposal;
      return name;
    };
    CurrentQuestioner().message = [this](auto, auto, auto) { return answer; };
    CurrentQuestioner().person = [this](auto text, ::Buttons buttons, auto) {
      question = text;
      enter = buttons == ::Buttons::kNoYesCancel ? "No" : "Yes";
      return answer;
    };
  }
  ~Presets() override { CurrentQuestioner() = {}; }

  // Opens the window, works in it and closes it.
  template <class Form = TDoorPanelsFm>
  void Use(const auto& work) {
    InWindowsThread([&] {
      Form form;
      form.ShowBeside();
      work(form);
      form.close();
    });
  }
  static double Width(std::string_view preset) { return IniReadFloat(kFile, preset, "DW", -1); }

  const ScratchFolder scratch;
  std::optional<std::string> name;
  std::string proposed, question, enter;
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
  scratch.Write(kFile, "; ours\r\n[a]\r\nDW=1\r\n");
  name = "b";
  Use([&](TDoorPanelsFm& form) {
    form.Menu("PresetDelete");
    form.Menu("PresetDelete");
    form.Menu("PresetEdit");
    EXPECT_EQ(form.preset_CB->count(), 0);
    EXPECT_EQ(proposed, "");
  });
  EXPECT_EQ(scratch.Read(kFile), "; ours\r\n[Form]\r\nDW=1\r\n");
  Use([&](TDoorPanelsFm& form) {
    EXPECT_EQ(form.preset_CB->Name(), "Form");
    form.Menu("PresetDelete");
    form.DW->SetValue(2);
    question = "";
    form.Menu("PresetAdd");
    EXPECT_EQ(question, "");
  });
  EXPECT_EQ(scratch.Read(kFile), "; ours\r\n[b]\r\nDW=2\r\n");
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

TEST_F(Presets, AskBeforeWhatWasTypedIsLost) {
  using Work = std::function<void(TPagesFm&)>;
  const Work chooseOther = [](TPagesFm& form) { form.Choose("b"); };
  const Work chooseSame = [](TPagesFm& form) { form.Choose("a"); };
  const Work add = [](TPagesFm& form) { form.Menu("PresetAdd"); };
  const Work look = [](TPagesFm& form) {
    form.pages->setCurrentIndex(1);
    form.units->setCurrentIndex(1);
    form.Choose("b");
  };
  const struct {
    Work leave;
    double typed;
    Answer answer;
    std::string enter;     // what it answers, if there is a question
    double stored, shown;  // in the former preset, and in the window
    const char* next;      // opens next time
  } cases[] = {{chooseOther, 600, Answer::kYes, "Yes", 600, 2, "a"},
               {chooseOther, 600, Answer::kNo, "Yes", 1.5, 2, "a"},
               {chooseOther, 600, Answer::kCancel, "Yes", 1.5, 600, "a"},
               {chooseOther, 1.5, Answer::kCancel, "", 1.5, 2, "a"},
               {chooseSame, 600, Answer::kCancel, "", 1.5, 600, "a"},
               {add, 600, Answer::kYes, "No", 600, 600, "Bath"},
               {add, 600, Answer::kNo, "No", 1.5, 600, "Bath"},
               {add, 600, Answer::kCancel, "No", 1.5, 600, "a"},
               {look, 1.5, Answer::kCancel, "", 1.5, 2, "a"}};
  name = "Bath";
  for (const auto& row : cases) {
    SCOPED_TRACE(&row - cases);
    scratch.Write(kFile, "[a]\r\nDW=1.50\r\n[b]\r\nDW=2\r\n");  // without the other values
    IniWriteInteger("C:\\Zelk\\Zelk\\ini\\TDoorPanels\\Config.ini", "Main", "Selected", 0);
    answer = row.answer;
    question = enter = "";
    Use<TPagesFm>([&](TPagesFm& form) {
      form.DW->SetValue(row.typed);
      row.leave(form);
      EXPECT_EQ(form.DW->Value(), row.shown);
    });
    EXPECT_EQ(question, row.enter.empty() ? "" : "Save the changes to \"a\"?");
    EXPECT_EQ(enter, row.enter);
    EXPECT_EQ(Width("a"), row.stored);
    Use<TPagesFm>([&](TPagesFm& form) { EXPECT_EQ(form.preset_CB->Name(), row.next); });
  }
}

TEST_F(Presets, TheFirstOneStaysWhenAnotherIsAdded) {
  name = "Door";
  Use([&](TDoorPanelsFm& form) {
    form.DW->SetValue(700);
    form.Menu("PresetAdd");
    EXPECT_EQ(enter, "Yes") << "It has no former values, and would go from the list.";
    EXPECT_EQ(form.preset_CB->count(), 2);
  });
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

TEST_F(Presets, TellWhenTheyCanNotBeKeptUnlessTheWindowCloses) {
  scratch.Write(kFile, "[a]\r\nDW=1\r\n");
  std::filesystem::permissions(ProductPath(kFile), std::filesystem::perms::owner_read);
  int told = 0;
  CurrentQuestioner().message = [&](auto, auto, auto) { return ++told, answer; };
  name = "b";
  Use([&](TDoorPanelsFm& form) {
    for (const char* item : {"PresetAdd", "PresetSave", "PresetEdit", "PresetDelete"}) {
      form.DW->SetValue(form.DW->Value() + 1);
      answer = Answer::kYes;
      told = 0;
      form.Menu(item);
      EXPECT_GT(told, 0) << item;
      EXPECT_EQ(form.preset_CB->Name(), "a") << item;
    }
    told = 0;
  });
  EXPECT_EQ(told, 0);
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
