#include "bridge/DocumentJob.h"

#include <exception>
#include <utility>

DocumentJob::DocumentJob(std::string undoName, JobOptions options)
    : options_(std::move(options)),
      document_(ActiveDocument().Id()),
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
  const auto open = IVGApplication().ActiveDocument();
  if (open && open->Id() == document_) {  // else the user closed it meanwhile
    const IVGDocument document = *open;
    const bool failed = std::uncaught_exceptions() > exceptions_;
    if (options_.takeBack || (failed && options_.takeBackOnError)) document.CancelUndoGroup();
    document.EndUndoGroup();
    document.SetUnit(savedDocumentUnit_);
    document.SetReferencePoint(savedReferencePoint_);
  }
  if (options_.batch) IVGApplication().SetOptimization(optimization_);
  if (options_.redraw) IVGApplication().Redraw();
}
