// The window of rectangle nesting: the sheet and the options, kept in presets.
#include "bridge/HostState.h"
#include "nesting/rectangles/RectNesting.h"
#include "ui/Form.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"
#include "ui/WaitForm.h"

namespace nesting {

class TZelkBinFm : public TForm {
 public:
  TZelkBinFm() : TForm("Rectangle nesting", {.saveOn = SaveOn::kOk}) {
    preset_CB = Presets("preset_CB", {.file = BinProfilesFile,
                                      .chosen = BinConfigFile,
                                      .section = "ZELKNEST",
                                      .nameIfNone = "Form",
                                      .proposal = " (New)",
                                      .save = {},  // "OK" does it
                                      .names = {.add = "N2", .remove = "N1", .rename = "N3"}});
    Rows size = Group("Sheet size", "GroupBox4");
    size.Length("Media_Width", "Sheet width", &settings_.SheetWidth, {10, 15000});
    size.Length("Media_Height", "Sheet height", &settings_.SheetHeight, {10, 15000});
    Rows options = Group("Nesting options", "GroupBox5");
    auto* distance =
        options.Length("BinDistance", "Minimum distance", &settings_.BinDistance, {0, 1000});
    options.Check("BinFixAngle", "Fix angle", &settings_.BinFixAngle);
    options.Whole("Genetics_BinCount", "Iterations", &settings_.Genetics_BinCount, {1, 1000});
    options.Check("Media_OutLine", "Create sheet contours", &settings_.Media_OutLine);
    enUnits = options.Units("enUnits", {"mm", "M", "inch", "cm"}, 0)->Extra({distance}, 3);
    enUnits->setCurrentIndex(1);
    enUnits->StoredIn(SettingsFile(BinConfigFile), "Units");
    preset_CB->Hold({size, options});
    Buttons(OK.Named("Button1"), Cancel.Named("Button2"));
  }

  // With a number from 1 on, it nests with that preset without the user.
  void Start(int preset) {
    if (preset > 0)
      RunUnattended([=, this] { preset_CB->Choose(preset); });
    else
      Run();
  }

  bool Confirm() override {
    std::string leftOut;
    const auto nest = [&](Progress& progress) { leftOut = NestRectangles(settings_, progress); };
    if (!RunStoppable("Rectangle nesting", nest)) return false;
    if (!leftOut.empty()) ShowMessage(MessageKind::kWarning, leftOut);
    SaveLoadFormSettings(*enUnits, kSave, SettingsFile(BinProfilesFile), preset_CB->Name());
    return true;
  }

 private:
  static constexpr const char* BinProfilesFile = "TBin/Profiles.ini";
  static constexpr const char* BinConfigFile = "TBin/Config.ini";

  RectNestSettings settings_;
  PresetList* preset_CB;
  UnitList* enUnits;
};

void RunRectNesting(int subIndex) {
  if (RequireSelection()) TZelkBinFm().Start(subIndex);
}

}  // namespace nesting
