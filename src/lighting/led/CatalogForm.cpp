#include "lighting/led/CatalogForm.h"

#include "base/Numbers.h"
#include "base/Translate.h"
#include "ui/Settings.h"
#include "ui/ToolIcon.h"
#include "ui/UnattendedStep.h"

namespace lighting {

namespace {

constexpr QSize kPictureSize{240, 120};
constexpr std::string_view kModulePicture =
    "<rect x='40' y='24' width='160' height='70' rx='3'/>"
    "<g class='new'><circle cx='80' cy='47' r='8'/><circle cx='120' cy='47' r='8'/>"
    "<circle cx='160' cy='47' r='8'/><circle cx='80' cy='71' r='8'/>"
    "<circle cx='120' cy='71' r='8'/><circle cx='160' cy='71' r='8'/></g>"
    "<path stroke-width='1' d='M40 99v8M40 103h160M200 99v8M27 24h8M31 24v70M27 94h8"
    "M80 20v-4h80v4M204 47h4v24h-4M152 82v6M152 85h16M168 82v6'/>"
    "<g stroke='none' fill='currentColor' font-family='sans-serif' font-size='13'>"
    "<text x='114' y='118'>W</text><text x='14' y='64'>H</text><text x='111' y='12'>Cn</text>"
    "<text x='212' y='64'>Rn</text><text x='173' y='90'>D</text></g>";

// The list starts with the colour of this code.
QComboBox* AddColors(Rows rows, const char* name, std::string_view caption, int first,
                     FirstValue<int> chosen) {
  const std::vector<std::string> names{"All",  "White",  "Red",    "Green",
                                       "Blue", "Yellow", "Orange", "RGB"};
  auto* list = rows.Choice(name, caption, {names.begin() + first, names.end()}, chosen);
  for (int code = 1; code < std::ssize(LEDColors); ++code)
    list->setItemIcon(code - first, Swatch(LEDColors[code]));
  return list;
}

class TLED2014CatalogFm : public TForm {
 public:
  TLED2014CatalogFm(TLedList& catalog, const LengthUnit& unit)
      : TForm("LED", {.saveOn = SaveOn::kNever}), catalog_(catalog), list_(catalog) {
    Rows filter = Column().Group("Filter", "GroupBox1");
    list_.AddTo(*this, filter, 12);
    Rows buttons = filter.Tiles(2);
    PressOften(buttons.Button("ButtonAddLED", "Add LED", Picture("Add"), [this] { AddEntry(); }));
    auto* remove = buttons.Button("ButtonDeleteLED", "Delete LED", Picture("Delete"),
                                  [this] { DeleteEntry(); });
    const std::vector<QWidget*> fields =
        AddParameters(Column().Group("LED parameters", "GroupBox2"));
    Buttons(Close);
    SetFormUnits(*this, unit, 2);

    const auto isChosen = [this] { return list_.Chosen().has_value(); };
    EnableWhen(remove, isChosen);
    for (QWidget* field : fields) {
      EnableWhen(field, isChosen);
      On(field, [this] { TakeEdits(); });
      if (auto* number = qobject_cast<TZelkSpinEdit*>(field))
        connect(number, &TZelkSpinEdit::Typed, this, &TLED2014CatalogFm::NoteTyping);
      else if (auto* text = qobject_cast<QLineEdit*>(field))
        connect(text, &QLineEdit::textEdited, this, &TLED2014CatalogFm::NoteTyping);
    }
    list_.Table()->OnSelect = [this](int) { ShowEntry(catalog_.Item[*list_.Chosen()]); };
  }

  int TypedID = -1;  // of the entry into which a person typed last

  // After a failed write the user can mend its cause and try again.
  void done(int result) override {
    try {
      SaveLEDCatalog(catalog_, opened_);
    } catch (const std::runtime_error& error) {
      const std::string question = error.what() + ("\r" + TranslateText("Close without saving?"));
      if (ShowMessage(MessageKind::kError, question, Buttons::kYesNo) != Answer::kYes) return;
      catalog_.Item = opened_;
    }
    TForm::done(result);
  }

 private:
  std::vector<QWidget*> AddParameters(Rows rows) {
    rows.Image("Image1", Sketch(kModulePicture, kPictureSize), kPictureSize);
    rows.Status("LEDMemo")->Show(TranslateText("D - diameter of single diode") + "\n" +
                                 TranslateText("W - width of rectangle module") + "\n" +
                                 TranslateText("H - height of rectangle module") + "\n" +
                                 TranslateText("Cn - diodes in one line") + "\n" +
                                 TranslateText("Rn - number of lines of diodes"));
    Rows module = rows.Group("LED module parameters", "SRF_Label1");
    constexpr Range kDiodes{1, kMostDiodesInLine};
    name_ = module.Text("LName", "Module Name", &edited_.Name);
    return {
        name_,
        module.Choice("LType", "Module type", {"Rectangle module", "Single diode"}, &edited_.type_),
        AddColors(module, "LColor", "Module color", 1, &colorItem_),
        module.Length("LDiameter", "Single diode diameter (D)", &edited_.Diameter, {0.1, 250}),
        module.Length("LWidth", "Width (W)", &edited_.Width, {0.1, 500}),
        module.Length("LHeight", "Height (H)", &edited_.Height, {0.1, 500}),
        module.Whole("LCn", "Diodes in line (Cn)", &edited_.Cn, kDiodes),
        module.Whole("LRn", "Number of lines of diodes (Rn)", &edited_.Rn, kDiodes),
        module.Number("LPower", "Power", &edited_.Power, {0, 500}),
        module.Number("LPrice", "Cost", &edited_.Price, {0, 10000})};
  }

  void ShowEntry(const TSingleLED& entry) {
    edited_ = entry;
    colorItem_ = entry.Color >= 1 && entry.Color < std::ssize(LEDColors) ? entry.Color - 1 : -1;
    ShowVariables();
  }

  void TakeEdits() {
    const auto chosen = list_.Chosen();
    if (!chosen) return;
    if (colorItem_ >= 0) edited_.Color = colorItem_ + 1;
    catalog_.Item[*chosen] = edited_;
    list_.Table()->Refresh();
  }

  void NoteTyping() {
    const auto chosen = list_.Chosen();
    if (chosen && !UnattendedStep::SetsValue()) TypedID = catalog_.Item[*chosen].ID;
  }

  void AddEntry() {
    AddLEDEntry(catalog_, list_.Chosen(), list_.Color());
    list_.Refilter();
    list_.Choose(static_cast<int>(catalog_.Item.size()) - 1);
    name_->setFocus(Qt::TabFocusReason);  // What is typed next is its name.
  }

  void DeleteEntry() {
    list_.Table()->setFocus();  // Else the next blank could press a button.
    const auto entry = catalog_.Item.begin() + list_.Chosen().value();
    if (!AgreesToDelete(entry->Name)) return;
    if (entry->ID == TypedID) TypedID = -1;
    catalog_.Item.erase(entry);
    list_.Refilter();
  }

  TLedList& catalog_;
  const std::vector<TSingleLED> opened_ = catalog_.Item;
  CatalogList list_;
  QLineEdit* name_;
  TSingleLED edited_{.Width = 30, .Height = 20, .Cn = 3, .Rn = 2, .Power = 30, .Price = 30};
  int colorItem_ = 0;
};

}  // namespace

void CatalogList::AddTo(TForm& form, Rows rows, int leastRows) {
  color_ = AddColors(rows, "FColors", {}, 0, 0);
  table_ = rows.Fill("FList", new RowTable(form, {{"Name", 180}, {"Power", 70, kNumbers}}));
  table_->SetHeight(leastRows, leastRows);
  table_->setMinimumWidth(Scaled(260));
  table_->Show(rows_, [this](int index) -> TableRow {
    if (index >= std::ssize(catalog_.Item)) return {};  // The catalogue is being edited.
    const TSingleLED& entry = catalog_.Item[index];
    return {{entry.Name, FixedText(entry.Power, 2)},
            Swatch(ColorOfLED(entry), entry.type_ == kSingleDiode)};
  });
  form.On(color_, [this] { Refilter(); });
  Refilter();
}

void CatalogList::Refilter() {
  rows_ = FilterLEDCatalog(catalog_, Color());
  table_->Refresh();
  table_->Select(-1);
}

std::optional<int> CatalogList::Chosen() const {
  const auto row = table_->Selected();
  return row ? std::optional(rows_[*row]) : std::nullopt;
}

void CatalogList::Choose(int index) {
  table_->Select(static_cast<int>(std::ranges::find(rows_, index) - rows_.begin()));
}

void CatalogList::ShowAll() {
  color_->setCurrentIndex(0);
  Refilter();
}

int ShowLEDCatalog(TLedList& catalog, const LengthUnit& unit) {
  TLED2014CatalogFm form(catalog, unit);
  form.Run();
  return form.TypedID;
}

}  // namespace lighting
