#include "drawing/binding/HostTest.h"

#include "drawing/Drawing.h"
#include "drawing/Outlines.h"
#include "drawing/binding/HostWindow.h"

namespace {

struct DocumentSettings {
  VGUnit unit = VGUnit::Millimetre;
  VGReferencePoint referencePoint = VGReferencePoint::Centre;
};
DocumentSettings usersSettings;

}  // namespace

void HostTest::Click(double x, double y) { TheHostWindow().clicks.push_back(TNodeSimple{x, y}); }
void HostTest::Drag(double x1, double y1, double x2, double y2) {
  TheHostWindow().drags.push_back(MakeRect({x1, y1}, {x2, y2}));
}
void HostTest::Escape() { TheHostWindow().clicks.push_back(std::nullopt); }
void HostTest::ForgetClicks() {
  TheHostWindow().clicks.clear();
  TheHostWindow().drags.clear();
}
int HostTest::QueuedClicks() {
  return static_cast<int>(TheHostWindow().clicks.size() + TheHostWindow().drags.size());
}

void HostTest::Fail(std::string_view operation, int n) { Operation::Fail(operation, n); }
int HostTest::Calls(std::string_view operation) { return Operation::Calls(operation); }

void HostTest::ResetCounters() { Operation::ResetCalls(); }

int HostTest::TouchedStates() { return OpenDrawing().TouchedStates(); }

std::vector<std::string> HostTest::Steps() {
  std::vector<std::string> names;
  for (const Drawing::StepInfo& step : OpenDrawing().Steps()) names.push_back(step.name);
  return names;
}

void HostTest::Redo(int steps) { OpenDrawing().Redo(steps); }

void HostTest::SelectNodes(const IVGShape& shape, const std::vector<int>& nodes) {
  desk::SelectNodes(shape, nodes);
}

void HostTest::SelectText(const IVGShape& shape, int start, int end) {
  desk::SelectText(shape, {start, end});
}

void HostTest::AddGuideline(bool vertical, double position) {
  desk::AddGuideline({vertical, position});
}

void HostTest::SetUserSettings(VGUnit unit, VGReferencePoint referencePoint) {
  usersSettings = {unit, referencePoint};
  OpenDrawing().unit = unit;
  OpenDrawing().referencePoint = referencePoint;
}

void HostTest::SetRulerUnit(VGUnit unit) { OpenDrawing().rulerUnit = unit; }
void HostTest::SetScale(double scale) { OpenDrawing().scale = scale; }
void HostTest::SetFileName(std::string_view name) { OpenDrawing().file = KnownFile(name, {}); }

void HostTest::NewDocument() {
  usersSettings = {};
  ForgetClicks();
  TheHostWindow().optimization = false;
  TheHostWindow().refusesConnection = false;
  ResetCounters();
  desk::New();
}

void HostTest::CloseDocument() { desk::Close(); }
void HostTest::RefuseConnection(bool refuse) { TheHostWindow().refusesConnection = refuse; }

void HostTest::FixedFont(bool on) { UseFixedFont(on); }

std::string HostTest::LeftBehind() {
  if (TheHostWindow().optimization) return "Painting was not switched on again.";
  if (QueuedClicks() > 0) return "A click on the page was not used.";
  const Drawing* drawing = FindDrawing();
  if (!drawing) return {};
  if (drawing->InGroup()) return "An undo step was not ended.";
  if (drawing->unit != usersSettings.unit) return "The document's unit was not put back.";
  if (drawing->referencePoint != usersSettings.referencePoint) {
    return "The document's reference point was not put back.";
  }
  return {};
}
