#include "shell/Tools.h"

namespace effects {

void StartEffects(int subIndex);  // EffectsMenuForm.cpp

static const ToolList tools{{31, StartEffects}};

}  // namespace effects
