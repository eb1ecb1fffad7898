/*
 * Compares a remembered step number with the drawing's newest one before undoing anything.
 */
#include "host/OwnStep.h"

#include "host/Drawing.h"

void OwnStep::Remember() {
  const Drawing* drawing = FindDrawing();
  step_ = drawing ? drawing->StepJustMade() : 0;
}

bool OwnStep::TakeBack() {
  Drawing* drawing = FindDrawing();
  const bool isNewest = drawing && Remembered() && drawing->NewestStep() == step_;
  if (isNewest) drawing->Undo(1);
  // Forgotten even when nothing was undone.
  step_ = 0;
  return isNewest;
}
