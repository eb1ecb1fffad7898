#include "lighting/led/PreviewForm.h"

#include "base/Translate.h"
#include "ui/Form.h"
#include "ui/Preview.h"

namespace lighting {

class TLED2014PreviewFm : public TForm {
 public:
  TLED2014PreviewFm() : TForm("LED", {.saveOn = SaveOn::kNever, .size = {830, 626}}) {}

  void Show(const TOneLEDArr& placed, double diameter, const TZelkShapes& letters) {
    PreviewShape leds;
    for (const TOneLED& led : placed)
      leds.Path.push_back(DiscForPreview(led.Centre, diameter, UnpackColor(led.CustomColor)));
    preview_->Shapes = {std::move(leds)};
    preview_->Add(letters, PenOfShape(ColorRule::kFill));
    preview_->Refresh();
    preview_->Fit();
    count_->Show(TranslateText("LEDs:") + " " + std::to_string(placed.size()));
  }

 private:
  TZelkPreviewImage* preview_ = Fill("PreviewImage", new TZelkPreviewImage);
  TextLabel* count_ = Status("StatusBar1");
};

void ShowLEDPreview(const TOneLEDArr& placed, double diameter, const TZelkShapes& letters) {
  OpenKept<TLED2014PreviewFm>().Show(placed, diameter, letters);
}

}  // namespace lighting
