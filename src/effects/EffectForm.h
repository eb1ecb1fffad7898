// What the windows of the effects have in common.
#pragma once

#include <string>
#include <string_view>

#include "bridge/HostState.h"
#include "host/IVGDocument.h"
#include "ui/ApplyForm.h"
#include "ui/ToolIcon.h"

namespace effects {

inline constexpr QSize kPictureSize{200, 80};
inline const std::vector<std::string> kUnits{"mm", "M", "inch", "cm"};
inline const std::vector<std::string> kCorners{"Bevel", "Round", "Square"};  // as VGCorner

// The picture at the top of a window, from the elements that Sketch takes.
inline QIcon EffectPicture(std::string_view elements) { return Sketch(elements, kPictureSize); }

// Apply replaces the result of the Apply before it, and Cancel takes it back. The window stays open
// after both, and closing it keeps the result.
class EffectForm : public ApplyForm {
 protected:
  EffectForm() : ApplyForm("Effects") {}

  void AddUnitsAndButtons(Rows rows) {
    rows.Units("esUnits", kUnits, 2);
    Bar("ProgressBar1");
    AddApply("Button1");
    AddCancel("Button2", AfterCancel::kStayOpen);
  }
};

// Apply does the work once and closes the window, unless the work is stopped or fails.
class OneRunForm : public TForm {
 public:
  using TForm::TForm;
  virtual void Work(Progress& progress) = 0;

  bool Confirm() override {
    return RunBusy([this](Progress& progress) { Work(progress); }, applyButton_);
  }

 protected:
  void AddBarAndApply(const char* name) {
    Bar("ProgressBar1");
    applyButton_ = AddButton(OK.Named(name, "Apply"));
  }

 private:
  QPushButton* applyButton_ = nullptr;
};

// Groups the selection and opens the window for that group. Cancel leaves the shapes grouped.
template <class Form>
void RunOnGroupedSelection() {
  if (RequireSelection()) Form(ActiveDocument().Selection().Group()).Run();
}

}  // namespace effects
