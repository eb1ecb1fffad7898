/*
 * Brackets work on the active document in one undo group: the constructor saves the settings and
 * applies the options, and the destructor ends or takes back the group and restores what was
 * saved.
 */
#include "host/DocumentJob.h"

#include <exception>
#include <utility>

#include "host/Drawing.h"

DocumentJob::DocumentJob(std::string undoName, JobOptions options)
    : options_(std::move(options)),
      document_(OpenDrawing().Root()),
      savedDocumentUnit_(ActiveDocument().Unit()),
      savedReferencePoint_(ActiveDocument().ReferencePoint()),
      optimization_(IVGApplication().Optimization()),
      exceptions_(std::uncaught_exceptions()) {
  const IVGDocument document;
  document.BeginUndoGroup(undoName);
  document.SetUnit(options_.unit.value_or(savedDocumentUnit_));
  document.SetReferencePoint(options_.referencePoint.value_or(savedReferencePoint_));
  if (options_.batch) IVGApplication().SetOptimization(true);
}

DocumentJob::~DocumentJob() {
  const Drawing* drawing = FindDrawing();
  // Root ids are never used again, so a drawing opened since can't match by chance.
  if (drawing && drawing->Root() == document_) {  // else the user closed it meanwhile
    const IVGDocument document;
    // Compared with the count at the start, as a job may begin while another exception unwinds.
    const bool failed = std::uncaught_exceptions() > exceptions_;
    if (options_.takeBack || (failed && options_.takeBackOnError)) document.CancelUndoGroup();
    document.EndUndoGroup();
    document.SetUnit(savedDocumentUnit_);
    document.SetReferencePoint(savedReferencePoint_);
  }
  if (options_.batch) IVGApplication().SetOptimization(optimization_);
  if (options_.redraw) IVGApplication().Redraw();
}
