// The frame round every change that a tool makes to the drawing.
#pragma once

#include <optional>
#include <string>

#include "base/ToolNames.h"
#include "host/IVGDocument.h"

struct JobOptions {
  std::optional<VGUnit> unit = VGUnit::Millimetre;  // Empty keeps the user's unit.
  std::optional<VGReferencePoint> referencePoint = {};
  bool batch = true;      // Nothing is painted while the job runs.
  bool redraw = true;     // The drawing is repainted when the job ends.
  bool takeBack = false;  // The job only reads: its changes are undone and leave no step.
};

// Opens the undo step, sets unit and reference point, holds back painting, and puts everything back
// on every way out. An exception undoes what the job has done so far.
//
// A job inside another one joins it: it has its own unit and reference point, but its work belongs
// to the outer job's step. So it can't be taken back alone, and asking for that is a logic_error.
class DocumentJob {
 public:
  explicit DocumentJob(std::string undoName = UndoName(), JobOptions options = {});
  ~DocumentJob();
  DocumentJob(const DocumentJob&) = delete;
  DocumentJob& operator=(const DocumentJob&) = delete;

  void TakeBack();  // Nothing of the work will stay, for instance when the user has stopped it.

  static bool IsOpen();  // A job is at work on the active document.

 private:
  JobOptions options_;
  ShapeId document_;
  VGUnit savedDocumentUnit_;
  VGReferencePoint savedReferencePoint_;
  bool optimization_;
  int exceptions_;
  ShapeId outerDocument_;  // The job around this one works on it; kNoShape when there is none.
};
