// The one open drawing: the frame round each call that a tool makes on it, and the document's unit.
#include <exception>

#include "base/Units.h"
#include "drawing/Drawing.h"
#include "drawing/Journal.h"

namespace {

std::unique_ptr<Drawing>& TheDrawing() {
  static std::unique_ptr<Drawing> drawing;
  return drawing;
}

}  // namespace

Drawing* FindDrawing() { return TheDrawing().get(); }

Drawing& OpenDrawing() {
  if (!TheDrawing()) throw HostError("There is no open document.");
  return *TheDrawing();
}

void ReplaceDrawing(std::unique_ptr<Drawing> drawing) { TheDrawing() = std::move(drawing); }

namespace {

constexpr std::string_view kAnyOperation = "*";

struct CallCount {
  int made = 0;
  int untilRefused = 0;  // 0: not to be refused
};

std::map<std::string, CallCount, std::less<>>& AllCalls() {
  static std::map<std::string, CallCount, std::less<>> calls;
  return calls;
}

}  // namespace

Operation::Operation(std::string_view name) : Operation(OpenDrawing(), name) {}

Operation::Operation(Drawing& drawing, std::string_view name)
    : drawing_(drawing), name_(name), exceptions_(std::uncaught_exceptions()) {
  if (!drawing.journal_->InOperation()) Count(name);
  drawing.journal_->BeginOperation();
}

Operation::~Operation() {
  drawing_.journal_->EndOperation(name_, std::uncaught_exceptions() > exceptions_);
}

void Operation::Count(std::string_view name) {
  bool refused = false;
  for (const std::string_view counted : {name, kAnyOperation}) {
    auto calls = AllCalls().find(counted);
    if (calls == AllCalls().end()) calls = AllCalls().emplace(counted, CallCount{}).first;
    ++calls->second.made;
    if (calls->second.untilRefused > 0 && --calls->second.untilRefused == 0) refused = true;
  }
  if (refused) throw HostError("The drawing refused: " + std::string(name));
}

void Operation::Fail(std::string_view name, int n) {
  AllCalls()[std::string(name)].untilRefused = n;
}

int Operation::Calls(std::string_view name) {
  const auto calls = AllCalls().find(name);
  return calls == AllCalls().end() ? 0 : calls->second.made;
}

void Operation::ResetCalls() { AllCalls().clear(); }

double UnitLength(VGUnit unit) {
  switch (unit) {
    case VGUnit::Inch:
      return kInch;
    case VGUnit::Millimetre:
      return 1;
    case VGUnit::Centimetre:
      return 10;
    case VGUnit::Metre:
      return 1000;
  }
  return 1;
}

namespace {

double DocumentUnit() {
  const Drawing* drawing = FindDrawing();
  return drawing ? UnitLength(drawing->unit) : 1;
}

}  // namespace

double ToMillimetres(double value) { return value * DocumentUnit(); }
double FromMillimetres(double value) { return value / DocumentUnit(); }

TNodeSimple ToMillimetres(TNodeSimple point) {
  point = point * DocumentUnit();
  RequireWithinReach(point);
  return point;
}

TNodeSimple FromMillimetres(TNodeSimple point) {
  const double unit = DocumentUnit();
  return {point.X / unit, point.Y / unit};
}

TRectDbl FromMillimetres(const TRectDbl& box) {
  const double unit = DocumentUnit();
  return {box.Left / unit, box.Top / unit, box.Right / unit, box.Bottom / unit};
}
