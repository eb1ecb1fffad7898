// The window of Multiply.
#include "bridge/HostState.h"
#include "nesting/multiply/Multiply.h"
#include "ui/Form.h"
#include "ui/ToolIcon.h"
#include "ui/TypedChoice.h"
#include "ui/UnattendedStep.h"
#include "ui/WaitForm.h"

namespace nesting {

class TZelkMultFm : public TForm {
 public:
  TZelkMultFm() : TForm("Multiply", {.saveOn = SaveOn::kOk}) {
    Rows rows = Group("Multiply");
    rows.Length("emMW", "Block width", &block_.width, kLength);
    Rows height = rows.Row();
    auto* fill = height.Check("emFillE", "Fill area", &block_.fill);
    TypedChoice::KeepByHand(fill);
    // A height may also be typed after the count, and then so many are wanted.
    new TypedChoice(height.Length("emMH", {}, &block_.height, kLength), fill,
                    [this](double) { return countTyped_ ? std::nullopt : std::optional(true); });
    auto* count = rows.Whole("emCC", "Copy count", &block_.count, {1, 5000});
    new TypedChoice(count, fill, [this](double) {
      countTyped_ = true;
      return false;
    });
    EnableWhen(count, fill, false);
    // Where only typing has ticked the box, the count stays open, and a step that sets it means it.
    connect(count, &TZelkSpinEdit::Changed, this, [=] {
      if (UnattendedStep::SetsValue() && count->Typing()) fill->setChecked(false);
    });
    rows.Length("emDist", "Minimum distance", &block_.distance, kLength);
    auto* method = rows.Choice("MethodCB", {.title = "Method", .boldTitle = true, .picture = 64},
                               {"Simple", "Complex"}, &isComplex_);
    method->setItemIcon(0, Sketch(kSimplePicture));
    method->setItemIcon(1, Sketch(kComplexPicture));
    QTabWidget* pages = rows.Pages("MethodPage");
    AddSimple(rows.Page(pages, "Simple"));
    AddComplex(rows.Page(pages, "Complex"));
    InStep(method, pages);
    rows.Units("emUnits", {"mm", "M", "inch", "cm"}, 2);
    Buttons(OK.Named("Button1"), Cancel.Named("Button2"));
  }

  bool Confirm() override {
    return RunStoppable("Multiply", [&](Progress& progress) {
      if (isComplex_)
        MultiplyShape(block_, complex_, progress);
      else
        MultiplyBox(block_, simple_, progress);
    });
  }

 private:
  static constexpr Range kLength{0, 10000};
  static constexpr std::string_view kSimplePicture =
      "<path d='M3 18h11v11H3z'/>"
      "<path class='new' d='M18 18h11v11H18zM3 3h11v11H3zM18 3h11v11H18z'/>";
  static constexpr std::string_view kComplexPicture =
      "<path d='M2 28h13L8.5 18z'/>"
      "<path class='new' d='M14 18h13l-6.5 10zM2 14h13L8.5 4zM14 4h13l-6.5 10z'/>";

  void AddSimple(Rows rows) {
    auto* fixAngle = rows.Check("emFixAngle", "Fix angle", &simple_.fixAngle);
    rows.Check("emPreserveLayers", "Preserve layers", &simple_.preserveLayers);
    EnableWhen(fixAngle, rows.Check("emTwoDir", "Allow two directions", &simple_.twoDirections),
               false);
    auto* crosses = rows.Check("emCrossE", "Draw crosses", &simple_.crosses);
    auto* size = rows.Length("emCrossW", "Cross size", &simple_.crossSize, kLength);
    auto* width =
        rows.Length("emCrossOutlineW", "Outline width", &simple_.crossOutlineWidth, {0.001, 100});
    ChooseWhenTyped({size, width}, crosses);
  }

  void AddComplex(Rows rows) {
    rows.Check("emcFixAngle", "Fix angle", &complex_.fixAngle);
    rows.Check("emcPreserveLayers", "Preserve layers", &complex_.preserveLayers);
    rows.Choice("emcRowShift", "With row shift", {"Auto", "Yes", "No"}, &complex_.rowShift);
  }

  MultiplyBlock block_;
  bool countTyped_ = false;
  bool isComplex_ = false;
  SimpleMultiply simple_;
  ComplexMultiply complex_;
};

void StartMultiply(int) {
  if (RequireSelection({.kind = MessageKind::kWarning})) TZelkMultFm().Run();
}

}  // namespace nesting
