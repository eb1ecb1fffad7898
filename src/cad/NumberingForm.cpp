#include "bridge/HostState.h"
#include "cad/Launchers.h"
#include "cad/Numbering.h"
#include "ui/Form.h"

namespace cad {

class TCAD2024NumeratorFm : public TForm {
 public:
  TCAD2024NumeratorFm() : TForm("Numbering") {
    auto options = Group("Options");
    AddPlace(options);
    options.Whole("NumStart", "Start value", &settings_.start);
    options.Text("NumPrefix", "Prefix", &settings_.prefix);
    options.Text("NumSuffix", "Suffix", &settings_.suffix);
    options.Check("CaptionFileName", "File name", &settings_.withFileName);
    options.Check("CaptionDate", "Date", &settings_.withDate);
    options.Check("CaptionTime", "Time", &settings_.withTime);
    options.Whole("NumFontSize", "Font size", &settings_.fontSize, {8, 200});
    options.Check("NumGroup", "Group", &settings_.group);
    Bar("ProgressBar1");
    AddButton(OK.Named("Button3"));
    cancel_ = AddButton(Cancel.Named("Button1"));
  }

  bool Confirm() override {
    bool done = false;
    const auto work = [&](Progress& progress) { done = NumberSelection(settings_, progress); };
    return RunBusy(work, cancel_) && done;
  }

 private:
  void AddPlace(Rows& options) {
    options.Choice("NumPosition", "Position",
                   {"Inside shape", "Center", "Left", "Top", "Right", "Bottom", "Left-Bottom",
                    "Left-Top", "Right-Top", "Right-Bottom"},
                   &settings_.position);
    auto* quality = options.Choice("Approximation_CB", "Quality", {"High", "Middle", "Low"},
                                   &settings_.quality);
    auto* side = options.Choice("Direction_CB", "Direction", {"Inside", "Outside", "On curve"},
                                &settings_.side);
    auto row = options.Row("Gap");
    auto* gap = row.Length("NumGap", {}, &settings_.gap, {0, 1000});
    row.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    EnableWhen(quality, [this] { return settings_.position == NumberPosition::kInside; });
    EnableWhen(side, [this] { return settings_.AtCorner(); });
    EnableWhen(gap, [this] { return settings_.position != NumberPosition::kInside; });
  }

  NumberingSettings settings_;
  QPushButton* cancel_;
};

void StartNumbering() {
  if (RequireSelection()) TCAD2024NumeratorFm().Run();
}

}  // namespace cad
