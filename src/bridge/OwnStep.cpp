#include "bridge/OwnStep.h"

#include "host/IVGDocument.h"

void OwnStep::Remember() {
  const auto document = IVGApplication().ActiveDocument();
  step_ = document ? document->StepJustMade() : 0;
}

bool OwnStep::IsNewest() const {
  const auto document = IVGApplication().ActiveDocument();
  return document && Remembered() && document->NewestStep() == step_;
}

bool OwnStep::TakeBack() {
  const bool isNewest = IsNewest();
  if (isNewest) ActiveDocument().Undo(1);
  step_ = 0;
  return isNewest;
}
