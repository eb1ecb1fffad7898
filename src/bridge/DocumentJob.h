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
class DocumentJob {
 public:
  explicit DocumentJob(std::string undoName = UndoName(), JobOptions options = {});
  ~DocumentJob();
  DocumentJob(const DocumentJob&) = delete;
  DocumentJob& operator=(const DocumentJob&) = delete;

  void TakeBack() { options_.takeBack = true; }  // e.g. when the user stops the work

 private:
  JobOptions options_;
  ShapeId document_;
  VGUnit savedDocumentUnit_;
  VGReferencePoint savedReferencePoint_;
  bool optimization_;
  int exceptions_;
};
