#include "bridge/HostState.h"
#include "cleanup/SeparateCurve.h"
#include "ui/Form.h"
#include "ui/Labels.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace cleanup {

namespace {

constexpr QSize kPicture{250, 80};

QIcon PictureOf(SeparateMethod method) {
  return Sketch(
      method == SeparateMethod::kBlockHeight
          ? "<path d='M80 76L112 4h26l32 72h-24l-7-16h-28l-7 16zM117 44h16l-8-22z'/>"
            "<path class='new' d='M50 52h150M50 28h150'/>"
          : "<rect x='45' y='12' width='160' height='56' rx='28'/>"
            "<path class='new' d='M89 4v16M161 4v16M197 40h16M161 60v16M89 60v16M37 40h16'/>",
      kPicture);
}

}  // namespace

class TSeparateCurveFm : public TForm {
 public:
  TSeparateCurveFm() : TForm("Separate curve", {.saveOn = SaveOn::kOk}) {
    auto* method = Choice("Method", {.title = "Method"}, {"Block height", "Curve length"},
                          &separation_.method);
    ShowWhen(Image("Image0", PictureOf(SeparateMethod::kBlockHeight), kPicture), method, {0});
    ShowWhen(Image("Image1", PictureOf(SeparateMethod::kCurveLength), kPicture), method, {1});
    auto options = Group("Options");
    options.Length("BlockLength", "Height/Length", &separation_.blockSize, {1, 10000});
    options.Check("LeaveOriginal", "Leave original", &separation_.leaveOriginal);
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, 0);
    Buttons(OK.Named("Button1"));
  }

  // Without a selection there is nothing to stay open for.
  bool Confirm() override {
    return !RequireSelection() || RunStoppable({}, [this](Progress& progress) {
      RunCurveSeparation(separation_, progress);
    });
  }

 private:
  Separation separation_;
};

void StartSeparateCurve(int) { TSeparateCurveFm().Run(); }

}  // namespace cleanup
