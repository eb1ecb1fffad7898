// Removes or copies the segments and paths that the user clicks.
#include "bridge/DocumentJob.h"
#include "bridge/Marks.h"
#include "bridge/Pick.h"
#include "cad/Common.h"
#include "cad/panel/Commands.h"
#include "cad/panel/OneCurve.h"

namespace cad {

namespace {

enum class Taking { kDelete, kDuplicate, kExtract };

// The user must see what each click has done, so painting goes on.
constexpr JobOptions kWhileClicking{.unit = std::nullopt, .batch = false};
constexpr double kUsualReach = -1;

// The part is a segment or a sub-path.
void Take(const auto& part, Taking taking) {
  if (taking != Taking::kDelete)
    StyleHelper(ActiveDocument().ActiveLayer().CreateCurve(part.Copy()));
  if (taking != Taking::kDuplicate) part.Delete();
}

void TakeSegments(Taking taking) {
  const IVGCurve curve = TheSelectedCurve().Curve();
  const DocumentJob job(CadStepName(), kWhileClicking);
  while (GetHostState().HasSelection) {  // The shape goes with its last segment.
    const auto click = ActiveDocument().WaitForClick();
    if (!click) break;
    if (const auto hit = curve.SegmentAt(click->X, click->Y, kUsualReach))
      Take(hit->segment, taking);
  }
}

void TakePath(Taking taking) {
  const IVGCurve curve = TheSelectedCurve().Curve();
  const auto click = ActiveDocument().WaitForClick();
  const auto hit = click ? curve.SegmentAt(click->X, click->Y, kUsualReach) : std::nullopt;
  if (!hit) return;
  const DocumentJob job(CadStepName(), kWhileClicking);
  Take(hit->segment.SubPath(), taking);
}

}  // namespace

void CadDeleteSegment() {
  ShowEscapeHint("Delete segment");
  TakeSegments(Taking::kDelete);
}

void CadExtractSegment() {
  ShowEscapeHint("Extract segment");
  TakeSegments(Taking::kExtract);
}

void CadDuplicatePath() { TakePath(Taking::kDuplicate); }
void CadDeletePath() { TakePath(Taking::kDelete); }
void CadExtractPath() { TakePath(Taking::kExtract); }

}  // namespace cad
