#include "base/Numbers.h"
#include "base/Rounding.h"
#include "base/Translate.h"
#include "costing/CuttingTime.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/Preview.h"
#include "ui/Settings.h"

namespace costing {

class TTime2014Fm : public TForm {
 public:
  TTime2014Fm() : TForm("Time", {.keepsPlace = true}) {
    PreviewImage = Fill("PreviewImage", new TZelkPreviewImage);
    carriage_ = CaptionOver(PreviewImage, "CarriageTimes", Qt::AlignTop);
    auto below = Tiles(1);  // It leaves all spare room to the preview.
    auto results = below.Column();
    AddResults(results.Group("Time", "GroupBox2"));
    results.Bar("ProgressBar1");
    FormView = results.Choice("FormView", "", {"Compact", "Extended"});
    auto parameters = below.Column();
    AddParameters(parameters.Group("Adjustable parameters", "GroupBox1"));
    ShowWhen({PreviewImage, parameters}, FormView, {kExtended});
    CloseButton = AddButton(Close.Named("CloseButton"));
  }

  // The model runs once: parameters that are changed afterwards count from the next start.
  void Estimate(TZelkShapes shapes) {
    shapes_ = std::move(shapes);
    RunBusy(
        [this](Progress& progress) {
          TCuttingTimeResult time = RunCuttingTimeModel(shapes_.Shape, parameters_, progress);
          if (!progress.Stopped()) time_ = std::move(time);
        },
        CloseButton);
    if (!time_) return reject();
    ShowTimes();
    FollowValues();
  }

  void ValuesChanged() override {
    if (!time_) return;
    const double price = CostOfTime(time_->Total, pricePerHour_);
    const TRectDbl box = shapes_.BoundBox();
    const double squareMetres = std::max(box.Width() * box.Height() / 1e6, 1e-10);
    etPrice->SetValue(price);
    EditPerHour->Show(GeneralText(std::trunc(price / squareMetres * 100) / 100) + " $/m2");
    if (FormView->currentIndex() == kExtended && PreviewImage->Shapes.empty()) FillPreview();
  }

 private:
  static constexpr int kExtended = 1;

  void AddResults(Rows group) {
    EditTime = group.Figure("EditTime", "Estimated processing time");
    EditEfficiency = group.Figure("EditEfficiency", "Efficiency ratio");
    for (TextLabel* figure : {EditTime, EditEfficiency})
      figure->Show(TranslateText("Processing..."));
    auto rate = group.Row();
    rate.Number("etCost", "Price per hour", &pricePerHour_);
    EditPerHour = rate.Figure("EditPerHour", "=>");
    EditPerHour->setMinimumWidth(Scaled(100));  // keeps the window's width at every price
    etPrice = group.Add("etPrice", "Total", new TZelkNumericEdit)->OnlyShows();
    etPrice->WholeNumber = false;
    etPrice->setFont(EditTime->font());
  }

  void AddParameters(Rows group) {
    constexpr Range kRange{0.001, 100, 0.1};
    group.Number("etUSK", "Carriage up factor", &parameters_.upFactor, kRange, 4);
    group.Number("etDSK", "Carriage down factor", &parameters_.downFactor, kRange, 4);
    group.Number("etOFF", "Knife offset, mm", &parameters_.knifeOffset, kRange);
    group.Number("etUD", "Up/down time, sec", &parameters_.upDownTime, kRange);
  }

  void ShowTimes() {
    EditTime->Show(DurationText(time_->Total));
    EditEfficiency->Show(GeneralText(time_->Efficiency) + "%");
    if (time_->Efficiency < 50) {
      QPalette red;
      red.setColor(QPalette::WindowText, WarningColor());
      EditEfficiency->setPalette(red);
    }
    const double down = time_->Efficiency / 100;
    carriage_->Show(TranslateText("Carriage down") + "   " + DurationText(time_->Total * down) +
                    "\n" + TranslateText("Carriage up") + "   " +
                    DurationText(time_->Total * (1 - down)));
  }

  // The first shape holds the moves with the knife up.
  void FillPreview() {
    constexpr PreviewPen kRapid{{255, 204, 204}};
    const TRectDbl box = shapes_.BoundBox();
    TNodeSimple from{box.Left, box.Bottom};
    std::vector<PreviewShape>& shown = PreviewImage->Shapes;
    shown.resize(shapes_.Shape.size() + 1);
    for (std::size_t s = 0; s < shapes_.Shape.size(); ++s) {
      const TZelkOneShape& shape = shapes_.Shape[s];
      for (std::size_t p = 0; p < shape.Curve.Path.size(); ++p) {
        const TZelkOnePath& path = shape.Curve.Path[p];
        if (path.Segment.empty()) continue;
        const TNodeSimple to = path.Segment.front().StartNode;
        const auto move = TZelkOnePath::CreatePathFromTwoPoints(std::exchange(from, to), to);
        shown[0].Path.push_back(PathForPreview(move, kRapid));
        shown[s + 1].Path.push_back(PathForPreview(path, {Shade(shape, time_->PathSpeeds[s][p])}));
      }
    }
    PreviewImage->Refresh();
    PreviewImage->Fit();
  }

  // The slower a path is cut, the darker it is. Speeds that differ only by rounding are the same.
  Rgb Shade(const TZelkOneShape& shape, double speed) const {
    const double spread = time_->MaxSpeed - time_->MinSpeed;
    if (spread < 1e-9)
      return PreviewColor(shape.Color,
                          shape.Color.Fill > 0 ? ColorRule::kFill : ColorRule::kOutline);
    const int grey = static_cast<int>(Round((speed - time_->MinSpeed) / spread * 200)) + 30;
    return {grey, grey, grey};
  }

  TZelkShapes shapes_;
  CuttingParameters parameters_;
  double pricePerHour_ = 100;
  std::optional<TCuttingTimeResult> time_;
  TZelkPreviewImage* PreviewImage;
  TextLabel *EditTime, *EditEfficiency, *EditPerHour, *carriage_;
  TZelkSpinEdit* etPrice;
  QComboBox* FormView;
  QPushButton* CloseButton;
};

void StartTimeCalculator(int) {
  TZelkShapes shapes;
  if (LoadSelectionViaCMXWithWaitWindow(shapes, ReadPages::kAll))
    OpenAnew<TTime2014Fm>().Estimate(std::move(shapes));
}

}  // namespace costing
