// The older window of the smooth edge. Every corner is a bend, and every path one strip.
#include "base/Translate.h"
#include "letters/strips/RollForm.h"
#include "ui/LoadSelection.h"

namespace letters::older {

class TEdgeRoll2018Fm : public RollForm {
 public:
  explicit TEdgeRoll2018Fm(TZelkShapes selection)
      : RollForm(std::move(selection), {.size = {1050, 640}}) {
    Rows options = Column().Group("Options");
    AddSmoothEdge(options, "", "MainDepth", 1);
    options.Number("MainTHAngle", "Min. angle to process", &smooth_.THAngle, {5, 180});
    options
        .Note(
            "Note: Before using this function, suggest you to read manual on site. It will help "
            "you to prepare objects properly.")
        ->setObjectName("Memo1");
    options.Units("ecUnits", {"mm", "M", "inch"}, 2);
    AddBarAndApply(options, [this] { Apply(); });
    Buttons(OK, Cancel);

    PreviewImage->SetOverlay([this](QPainter& painter) {
      PaintNodes(painter, *PreviewImage, EdgeRollShapes,
                 [](const TZelkOnePath&, int node) { return NodeMark{node == 0 ? 5 : 3}; });
    });
    hint_ = CaptionOver(PreviewImage, "Hint", Qt::AlignTop | Qt::AlignHCenter, {255, 208, 208});
    FillEdgeRollPreview();
    hint_->Show(TranslateText("It is strongly recommended to prepare shapes as shown on site!"));
  }

  bool Confirm() override {
    return Apply() && Write(createFace_ ? std::optional(FaceRule::kEveryCorner) : std::nullopt);
  }

 private:
  void FillEdgeRollPreview() override {
    hint_->Show({});
    RollForm::FillEdgeRollPreview();
  }

  bool Apply() {
    MarkEdgeRollBendNodes(EdgeRollShapes, smooth_.THAngle);
    PreviewImage->Fit();
    return ShowStrips([this](Progress& progress) { return SmoothStrips(progress); });
  }

  TextLabel* hint_;
};

void StartSmoothedEdgeRoll() {
  TZelkShapes selection;
  if (LoadSelectionWithWaitWindow(selection, true)) TEdgeRoll2018Fm(std::move(selection)).Run();
}

}  // namespace letters::older
