#include "base/Numbers.h"
#include "costing/Area.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace costing {

namespace {

// A part of 2 x 2 mm has 0.000004 square metres, which would become "4E-6".
std::string PlainText(double area) {
  std::string text = GeneralText(area);
  if (text.find('E') == std::string::npos) return text;
  text = FixedText(area, 8);
  return text.substr(0, text.find_last_not_of('0') + 1);
}

}  // namespace

class TArea2014Fm : public TForm {
 public:
  explicit TArea2014Fm(const AreaValues& areas)
      : TForm("Area", {.keepsPlace = true}), areas_(areas) {
    auto group = Group("Area");
    auto* rows = new QGridLayout(group.Add("PList", {}, new QWidget));
    rows->setContentsMargins({});
    rows->setColumnMinimumWidth(2, Scaled(100));  // keeps the window's width in every unit
    QFont bold;
    bold.setBold(true);
    for (const char* caption : AreaRowCaptions) {
      const int row = static_cast<int>(values_.size());
      auto* picture = new QLabel;
      picture->setPixmap(Picture(caption).pixmap(Scaled(36)));
      auto* value = new QLabel;
      value->setObjectName(caption);
      value->setFont(bold);
      value->setTextInteractionFlags(Qt::TextSelectableByMouse);
      rows->addWidget(picture, row, 0);
      rows->addWidget(new QLabel(Translated(caption)), row, 1);
      rows->addWidget(value, row, 2, Qt::AlignRight);
      values_.push_back(value);
    }
    ecUnits = group.Units("ecUnits", {"mm", "M", "inch", "dm", "cm", "feet"}, 0);
    Action("Button2", "Update", [this] {
      TZelkShapes shapes;
      LoadSelectionViaCMXWithWaitWindow(shapes, ReadPages::kAll);
      areas_ = CalculateAreas(shapes);
      FollowValues();
    });
    Buttons(Close.Named("Button1"));
  }

  void ValuesChanged() override {
    const AreaValues areas = ConvertAreas(areas_, ecUnits->Unit());
    for (std::size_t row = 0; row < areas.size(); ++row)
      values_[row]->setText(FromUtf8(PlainText(areas[row])));
  }

 private:
  AreaValues areas_;
  std::vector<QLabel*> values_;
  UnitList* ecUnits;
};

void StartArea(int) {
  TZelkShapes shapes;
  if (LoadSelectionViaCMXWithWaitWindow(shapes, ReadPages::kAll))
    OpenAnew<TArea2014Fm>(CalculateAreas(shapes));
}

}  // namespace costing
