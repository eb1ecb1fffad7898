#include "bridge/DocumentJob.h"

#include <exception>
#include <stdexcept>
#include <utility>

namespace {

ShapeId documentInWork = kNoShape;

}  // namespace

DocumentJob::DocumentJob(std::string undoName, JobOptions options)
    : options_(std::move(options)),
      document_(ActiveDocument().Id()),
      savedDocumentUnit_(ActiveDocument().Unit()),
      savedReferencePoint_(ActiveDocument().ReferencePoint()),
      optimization_(IVGApplication().Optimization()),
      exceptions_(std::uncaught_exceptions()),
      outerDocument_(documentInWork) {
  if (options_.takeBack) TakeBack();
  const IVGDocument document;
  if (outerDocument_ != document_) document.BeginUndoGroup(undoName);
  document.SetUnit(options_.unit.value_or(savedDocumentUnit_));
  document.SetReferencePoint(options_.referencePoint.value_or(savedReferencePoint_));
  if (options_.batch) IVGApplication().SetOptimization(true);
  documentInWork = document_;
}

void DocumentJob::TakeBack() {
  if (outerDocument_ == document_) {
    throw std::logic_error(
        "A DocumentJob inside another one can't be taken back alone: end the outer job first.");
  }
  options_.takeBack = true;
}

bool DocumentJob::IsOpen() {
  const auto document = IVGApplication().ActiveDocument();
  return document && document->Id() == documentInWork;
}

DocumentJob::~DocumentJob() {
  documentInWork = outerDocument_;
  const bool joined = outerDocument_ == document_;
  const auto open = IVGApplication().ActiveDocument();
  if (open && open->Id() == document_) {  // The user may have closed it meanwhile.
    const IVGDocument document = *open;
    const bool failed = std::uncaught_exceptions() > exceptions_;
    if (!joined) {
      if (options_.takeBack || failed) document.CancelUndoGroup();
      document.EndUndoGroup();
    }
    document.SetUnit(savedDocumentUnit_);
    document.SetReferencePoint(savedReferencePoint_);
  }
  if (options_.batch) IVGApplication().SetOptimization(optimization_);
  if (options_.redraw && !joined) IVGApplication().Redraw();
}
