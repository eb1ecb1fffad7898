/*
 * Asks for the pattern, size and number of parallel cut lines and has them drawn on OK. The fields
 * write straight into one Strips value, and ValuesChanged then works out whichever of quantity and
 * total height is not typed in. Confirm checks the quantity once more before it hands that same
 * value to CreateLines.
 */
#include "base/Message.h"
#include "bridge/HostState.h"
#include "cutaids/Strips.h"
#include "ui/Form.h"

namespace cutaids {

namespace {

TZelkOneCurve StripSample(int pattern) {
  return StripLines(
      {.pattern = static_cast<StripPattern>(pattern), .width = 30, .height = 10, .count = 3});
}

}  // namespace

class TLapshFm : public TForm {
 public:
  TLapshFm() : TForm("Create lines", {.saveOn = SaveOn::kOk}) {
    auto options = Group("Options");
    // The captions stand in the order of StripPattern, since StripSample turns the index into the
    // enum value.
    options.Choice("Method", {.title = "Method", .picture = 34, .sample = StripSample},
                   {"Snake", "Grid", "Simple lines"}, &strips_.pattern);
    options.Length("LW", "Width", &strips_.width, {0, 10000});
    options.Length("LH", "Height", &strips_.height, {0.01, 1000});
    LC = options.Whole("LC", "Quantity", &strips_.count, {1, 5000});
    auto fill = options.Row();
    auto* fills = fill.Check("FFill", "Fill", &fills_);
    LF = fill.Length("LF", {}, &total_, {0, 10000});
    options.Units("elUnits", {"mm", "M", "inch", "cm"}, 2);
    Buttons(OK, Cancel);

    EnableWhen(LC, fills, false);
    EnableWhen(LF, fills);
  }

  // The quantity and the total height follow each other.
  void ValuesChanged() override {
    // A total below one strip's height would hold no strip.
    LF->MinValue = strips_.height;
    if (fills_)
      LC->SetValue(StripsThatFit(total_, strips_.height));
    else
      LF->SetValue(strips_.count * strips_.height);
  }

  bool Confirm() override {
    // Filling 10000 with strips of 0.01 would take a million lines, but the quantity field ends at
    // 5000, so the two numbers differ and nothing is drawn.
    if (fills_ && strips_.count != StripsThatFit(total_, strips_.height))
      Refuse("The height to fill must hold 1 to 5000 lines.");
    CreateLines(strips_);
    return true;
  }

 private:
  Strips strips_;
  bool fills_ = false;
  double total_ = 1000;
  TZelkSpinEdit *LC, *LF;
};

void StartCreateLines(int) {
  if (RequireDocument()) TLapshFm().Run();
}

}  // namespace cutaids
