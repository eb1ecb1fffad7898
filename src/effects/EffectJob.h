// The undo step of an effect. It bears the name of the effects, whichever tool opened the window.
#pragma once

#include "bridge/DocumentJob.h"

namespace effects {

inline constexpr int kEffectsTool = 31;

class EffectJob : public DocumentJob {
 public:
  explicit EffectJob(JobOptions options = {}) : DocumentJob(UndoName(kEffectsTool), options) {}
  explicit EffectJob(VGReferencePoint point) : EffectJob(JobOptions{.referencePoint = point}) {}
};

}  // namespace effects
