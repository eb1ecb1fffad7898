#include "bridge/HostState.h"
#include "cutaids/CropMarks.h"
#include "ui/Form.h"

namespace cutaids {

namespace {

// Marks look largest round small work, but two methods need room for them.
TRectDbl SampleWork(CropMethod method) {
  if (method == CropMethod::kVersa) return {0, 12, 50, 0};
  if (method == CropMethod::kContourCutting) return {0, 32, 32, 0};
  return {0, 12, 12, 0};
}

TZelkOneCurve SampleOf(int item) {
  const auto method = static_cast<CropMethod>(item);
  TZelkOneCurve sample;
  for (const CropMarkGroup& marks : CropMarksRound(SampleWork(method), {.method = method})) {
    for (const CropMark& mark : marks) {
      for (TZelkOnePath path : mark.curve.Path) {
        if (mark.outline == 0) path.Color.Fill = 0;
        sample.AddPath(path);
      }
    }
  }
  return sample;
}

}  // namespace

class TCropMarks2014Fm : public TForm {
 public:
  TCropMarks2014Fm() : TForm("Create simple cropmarks") {
    auto* method = Choice("Method", {.title = "Method", .picture = 28, .sample = SampleOf},
                          {"Standard", "Roland", "Mimaki (Suma)", "Standard for c/cutting",
                           "Fotoba", "Print", "Versa", "Simple 1"},
                          &marks_.method);
    auto options = Group("Options");
    options.Length("Gap", "Gap", &marks_.gap, {-1000, 1000});
    auto* size = options.Length("Size", "Cropmark size", &marks_.size, {0.1, 1000});
    auto* width = options.Length("OutlineWidth", "Outline width", &marks_.outlineWidth, {0.001, 2});
    auto* shape = options.Choice("MarkShape", "Type", {"Rectangle", "Circle", "Circle additional"},
                                 &marks_.shape);
    auto* distance = options.Length("MinDistance", "Add if distance bigger then",
                                    &marks_.mostDistance, {0, 10000});
    auto* origin = options.Check("Origin", "Show origin", &marks_.origin);
    auto* fileName = options.Check("MarkWithFilename", "Add filename", &marks_.fileName);
    auto* time = options.Check("MarkWithTime", "Add time", &marks_.time);
    options.Choice("ProcessEach", "Process each", {"Selection", "Shape"}, &eachShape_);
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, 1)->Extra({width}, 2);
    Buttons(OK.Named("Button1"));

    EnableWhen(size, method, kMethodsWithSize);
    EnableWhen(shape, method, kMethodsWithShape);
    EnableWhen(distance, method, kMethodsWithDistance);
    EnableWhen({origin, fileName, time}, method, kMethodsWithLabel);
    EnableWhen(time, fileName);
  }

  bool Confirm() override {
    MarkSelection(marks_, eachShape_);
    return true;
  }

 private:
  CropMarkSettings marks_;
  bool eachShape_ = false;
};

void StartCropMarks(int) {
  if (RequireSelection()) TCropMarks2014Fm().Run();
}

}  // namespace cutaids
