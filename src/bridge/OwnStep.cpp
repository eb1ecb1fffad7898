#include "bridge/OwnStep.h"

#include <stdexcept>

#include "bridge/DocumentJob.h"
#include "host/IVGDocument.h"

namespace {

// An open job has made no step yet, and undoing inside it would hit its own work.
void RequireNoOpenJob() {
  if (DocumentJob::IsOpen()) {
    throw std::logic_error("An OwnStep can't be used inside a DocumentJob: end the job first.");
  }
}

}  // namespace

void OwnStep::Remember() {
  RequireNoOpenJob();
  const auto document = IVGApplication().ActiveDocument();
  step_ = document ? document->StepJustMade() : 0;
}

bool OwnStep::IsNewest() const {
  const auto document = IVGApplication().ActiveDocument();
  return document && Remembered() && document->NewestStep() == step_;
}

bool OwnStep::TakeBack() {
  const bool isNewest = IsNewest();
  if (isNewest) {
    RequireNoOpenJob();
    ActiveDocument().Undo(1);
  }
  step_ = 0;
  return isNewest;
}
