// The window of the jigsaw puzzle.
#include "effects/EffectForm.h"
#include "effects/puzzle/Puzzle.h"

namespace effects {

// Binds its fields to one PuzzleSettings, which Work hands to BuildPuzzle.
class TFXPuzzleFm : public ApplyForm {
 public:
  TFXPuzzleFm() : ApplyForm("Effects", {.saveOn = SaveOn::kByHand}) {
    auto rows = Group("Puzzle");
    rows.Length("BlockWidth", "Width", &puzzle_.width, {10, 10000});
    rows.Length("BlockHeight", "Height", &puzzle_.height, {10, 10000});
    // Two is the least for both counts, so there is an inner line of each kind; CrossingFinder
    // takes the number of segments in a line from the first inner one.
    rows.Whole("ColCount", "Column count", &puzzle_.columns, {2, 256});
    rows.Whole("RowCount", "Row count", &puzzle_.rows, {2, 256});
    rows.Slider("Wavy", "Wave", &puzzle_.wave, {0, 150}, "WavyVal");
    rows.Slider("LeafSizeVal", "Leaf", &puzzle_.leaf, {20, 33}, "LeafSizeValVal");
    rows.Check("SeparateCheckBox", "Separate puzzles (process can be very slow)",
               &puzzle_.separate);
    rows.Units("ecUnits", kUnits, {2, 0, 1, 1});
    Bar("ProgressBar1");
    AddApply("Button3");
    Buttons(OK.Named("Button2"));
    AddCancel("Button1", AfterCancel::kClose);
  }

  void Work(Progress& progress) override {
    // Saving is set to be done by hand, so it happens here, before the build and whatever becomes
    // of that.
    SaveValues();
    BuildPuzzle(puzzle_, progress);
  }

 private:
  PuzzleSettings puzzle_;
};

void StartPuzzleEffect() {
  if (RequireDocument()) TFXPuzzleFm().Run();
}

}  // namespace effects
