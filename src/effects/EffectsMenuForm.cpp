// The menu of the effects, which stays open beside the drawing.
#include <QFrame>

#include "effects/EffectJob.h"
#include "effects/ProcessCorners.h"
#include "ui/Form.h"
#include "ui/ToolIcon.h"

namespace effects {

void StartShadowOnWallEffect();     // ShadowsForm.cpp
void StartShadowOnFloorEffect();    // ShadowsForm.cpp
void StartExtrudeEffect();          // ShadowsForm.cpp
void StartAdvancedContourEffect();  // AdvancedContourForm.cpp
void StartMagicTrimEffect();        // MagicTrimForm.cpp
void StartSliceEffect();            // SliceForm.cpp
void StartRandomCopyEffect();       // RandomCopyForm.cpp
void StartCircleFillEffect();       // circles/DrawCirclesForm.cpp
void StartPuzzleEffect();           // puzzle/PuzzleForm.cpp
void StartFitToPathEffect();        // FitToPathForm.cpp

namespace {

struct Effect {
  int number;  // the sub-index of the tool
  const char* caption;
  void (*start)();
  bool endsSection = false;
};

// In the order of the menu.
constexpr Effect kEffects[] = {{9, "Circles fill", StartCircleFillEffect},
                               {10, "Puzzle", StartPuzzleEffect, true},
                               {1, "Shadow on wall", StartShadowOnWallEffect},
                               {2, "Shadow on floor", StartShadowOnFloorEffect},
                               {3, "Extrude", StartExtrudeEffect},
                               {4, "Advanced contour", StartAdvancedContourEffect},
                               {5, "Magic trim", StartMagicTrimEffect},
                               {6, "Slice", StartSliceEffect},
                               {7, "Process sharp nodes", StartProcessCornersEffect},
                               {8, "Random copy", StartRandomCopyEffect},
                               {11, "Fit to path", StartFitToPathEffect}};

void RunEffect(int number) {
  for (const Effect& effect : kEffects) {
    if (effect.number == number) effect.start();
  }
}

}  // namespace

class TEffects2014Fm : public TForm {
 public:
  TEffects2014Fm() : TForm("Effects", {.saveOn = SaveOn::kNever}) {
    auto rows = Group("Effects");
    for (const Effect& effect : kEffects) {
      const std::string name = "Button" + std::to_string(effect.number);
      rows.Button(name.c_str(), effect.caption, ToolIcon(kEffectsTool, effect.number),
                  effect.start);
      if (effect.endsSection) rows.Separator();
    }
    Buttons(Close);
  }
};

void StartEffects(int subIndex) {
  if (subIndex > 0) {
    RunEffect(subIndex);
  } else {
    OpenKept<TEffects2014Fm>();
  }
}

}  // namespace effects
