// The frame round every change that a tool makes to the drawing.
#pragma once

#include <optional>
#include <string>

#include "base/ToolNames.h"
#include "host/IVGDocument.h"

struct JobOptions {
  std::optional<VGUnit> unit = VGUnit::Millimetre;  // none: left alone
  std::optional<VGReferencePoint> referencePoint = {};
  bool batch = true;            // nothing is painted meanwhile
  bool redraw = true;           // at the end
  bool takeBack = false;        // the work was only to learn something: no undo step stays
  bool takeBackOnError = true;  // an exception leaves nothing of the work
};

// Opens the undo step, sets unit and reference point, holds back painting, and puts everything back
// on every way out.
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
