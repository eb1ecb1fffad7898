/*
 * Lets weeding lines or boxes be tried on the loaded selection and draws the accepted result. Each
 * apply builds a new result from the unchanged WeedSource, stores it in result_ and shows both in
 * the preview. The bold label records which kind was applied last, and changedByPerson_ whether
 * the numbers have moved on since. Confirm builds again if they have, then writes result_.
 */
#include "cutaids/weeding/AutoWeedingForm.h"

#include "base/Translate.h"
#include "cutaids/weeding/AutoWeeding.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/Preview.h"
#include "ui/UnattendedStep.h"

namespace cutaids {

class TWeedingLinesFm : public TForm {
 public:
  explicit TWeedingLinesFm(TZelkShapes source)
      : TForm("Weeding lines", {.keepsPlace = true, .size = {860, 596}}),
        WeedSource(std::move(source)) {
    PreviewImage = Column().Fill("PreviewImage", new TZelkPreviewImage);
    Rows settings = Column();
    Rows lines = settings.Group("Auto lines");
    lines.Length("WLA_gap", "Increase outward", &settings_.WeedGap, {0, 1000});
    lines.Length("WLA_shorter", "Make shorter", &settings_.WeedShorten, {0, 100});
    lines.Choice("WLA_Separators", "Add separators", {"No", "Horizontal", "Vertical", "Both"},
                 &settings_.WeedSeparators);
    lines.Check("WLA_BB", "Draw bound box", &settings_.WeedBoundBox);
    lines.Button("WLA_Apply", "Apply lines", [this] { ApplyLines(); });
    Rows boxes = settings.Group("Auto boxes");
    boxes.Length("WBA_width", "Increase box width", &settings_.BoxGrowWidth, {0, 1000});
    boxes.Length("WBA_height", "Increase box height", &settings_.BoxGrowHeight, {0, 1000});
    boxes.Check("WBA_Auto", "Search best direction", &settings_.BoxSearchDirection);
    boxes.Button("WBA_Apply", "Apply boxes", [this] { ApplyBoxes(); });
    Rows options = settings.Group("Options");
    options.Units("ecUnits", {"mm", "M", "inch"}, 1);
    WLA_Label = options.Status("WLA_Label");
    WBA_Label = options.Status("WBA_Label");
    WLA_Label->Show(TranslateText("Lines was applied"));
    WBA_Label->Show(TranslateText("Boxes was applied"));
    Buttons(OK.Named("Button1", "Apply result"));
  }

  void ValuesChanged() override {
    // Values set by an unattended step leave the flag alone, so Confirm then writes the result
    // that is already there.
    if (!UnattendedStep::SetsValue()) changedByPerson_ = true;
  }

  // Gives result_ and the bold label a first state, on which Confirm and ApplyAgain rely.
  void Loaded() override { ApplyLines(); }

  bool Confirm() override {
    if (changedByPerson_) ApplyAgain();
    WriteWeedingResult(result_);
    return true;
  }

 protected:
  // Enter shows what the numbers give; only the button draws it.
  void keyPressEvent(QKeyEvent* event) override {
    // Return and the Enter key of the number pad both stop here and are not passed on to TForm.
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
      return TForm::keyPressEvent(event);
    Guarded([this] { ApplyAgain(); });
  }

 private:
  // The fonts set in ShowWeedingShapes are the memory here: a bold boxes label means boxes,
  // otherwise lines. Another use of bold on it would change what Enter and the button do.
  void ApplyAgain() { WBA_Label->font().bold() ? ApplyBoxes() : ApplyLines(); }
  void ApplyLines() { ShowWeedingShapes(BuildWeedingLines(WeedSource, settings_), WLA_Label); }
  void ApplyBoxes() { ShowWeedingShapes(BuildWeedingBoxes(WeedSource, settings_), WBA_Label); }

  void ShowWeedingShapes(TZelkShapes result, const QLabel* applied) {
    result_ = std::move(result);
    changedByPerson_ = false;
    PreviewImage->Replace(WeedSource);
    PreviewImage->Add(result_);
    for (QLabel* label : {WLA_Label, WBA_Label}) {
      // A fresh font drops the bold or strikeout of the last round.
      QFont font;
      font.setBold(label == applied);
      font.setStrikeOut(label != applied);
      label->setFont(font);
    }
  }

  const TZelkShapes WeedSource;
  WeedingSettings settings_;
  TZelkShapes result_;
  bool changedByPerson_ = false;  // after that
  TZelkPreviewImage* PreviewImage;
  TextLabel *WLA_Label, *WBA_Label;
};

void StartAutoWeeding() {
  TZelkShapes source;
  if (LoadSelectionViaCMXWithWaitWindow(source)) TWeedingLinesFm(std::move(source)).Run();
}

}  // namespace cutaids
