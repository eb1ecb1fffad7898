#include "base/Numbers.h"
#include "base/Texts.h"
#include "costing/Perimeter.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/Settings.h"

namespace costing {

namespace {

std::optional<PathTotal> ReadPaths() {
  TZelkShapes shapes;
  shapes.OnlyBounds = true;
  if (!LoadSelectionWithWaitWindow(shapes, true, ReadPages::kAll)) return {};
  return AddUpPaths(shapes);
}

}  // namespace

class TPerimeter2014Fm : public TForm {
 public:
  explicit TPerimeter2014Fm(const PathTotal& paths)
      : TForm("Perimeter", {.keepsPlace = true}), paths_(paths) {
    auto group = Group("Perimeter");
    Perimeter = group.Length("Perimeter", "Perimeter", 0)->OnlyShows();
    FPathCount = group.Whole("FPathCount", "Path count", 0)->OnlyShows();
    Price = group.Number("Price", "Price", 0);
    Cost = group.Number("Cost", "Cost", 0)->OnlyShows();
    group.Units("ecUnits", {"mm", "M", "inch", "mm.mm", "CM"}, {0, 0, 0, 2, 0});
    Price->setFocus();

    FPathCount->hide();
    SetStored(FPathCount, false);
    Label5 = Action("Label5", "More", [this] {
      Label5->hide();
      FPathCount->show();
    });
    QSizePolicy keepsRoom = Label5->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);  // the window grows taller, not narrower
    Label5->setSizePolicy(keepsRoom);
    Action("Button2", "Update", [this] {
      paths_ = ReadPaths().value_or(PathTotal());
      FollowValues();
    });
    Buttons(Close.Named("Button1"));
  }

  // The cost is computed from the length as it is shown, with its decimals and in its unit.
  void ValuesChanged() override {
    Perimeter->SetValue(paths_.length);
    Cost->SetValue(Price->Value() * ReadNumber(Perimeter->text().toStdString()).value_or(0));
    FPathCount->SetValue(paths_.count);
  }

 private:
  PathTotal paths_;
  TZelkSpinEdit *Perimeter, *FPathCount, *Price, *Cost;
  QPushButton* Label5;
};

void StartPerimeter(int) {
  const auto paths = ReadPaths();
  if (!paths) return;
  if (ConvertedShapeCount > 0) Warn(texts::kWasConverted);
  OpenAnew<TPerimeter2014Fm>(*paths);
}

}  // namespace costing
