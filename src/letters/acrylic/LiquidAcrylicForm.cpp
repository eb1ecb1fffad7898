// The window of the liquid acrylic: its preview shows what OK will draw, its list what that takes.
#include <QKeyEvent>
#include <array>
#include <map>
#include <variant>

#include "base/Numbers.h"
#include "base/Translate.h"
#include "base/Units.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/WriteShapes.h"
#include "letters/acrylic/LiquidAcrylic.h"
#include "ui/Form.h"
#include "ui/PresetList.h"
#include "ui/Preview.h"
#include "ui/RowTable.h"
#include "ui/Settings.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace letters {

namespace {

// The units in the order of their lists. Figures come in mm, mm², mm³ and kg.
struct FigureUnit {
  const char* name;
  double size;
  int decimals;
  std::string Text(double value) const { return FixedText(value / size, decimals) + " " + name; }
};
using FigureUnits = std::vector<FigureUnit>;
const FigureUnits kLengths{{"mm", 1, 0}, {"M", 1000, 2}, {"inch", kInch, 2}, {"CM", 10, 1}};
const FigureUnits kAreas{{"mm2", 1, 0}, {"M2", 1e6, 2}, {"inch2", 645.16, 2}, {"CM2", 100, 1}};
const FigureUnits kVolumes{{"mL", 1000, 0}, {"L", 1e6, 2}};
const FigureUnits kMasses{{"g", 0.001, 0}, {"kg", 1, 3}};

std::vector<std::string> NamesOf(const FigureUnits& units) {
  std::vector<std::string> names;
  for (const FigureUnit& unit : units) names.push_back(unit.name);
  return names;
}

}  // namespace

class TLiquidAcrylicFm : public TForm {
 public:
  explicit TLiquidAcrylicFm(TZelkShapes selection)
      : TForm("Liquid acrylic", {.keepsPlace = true, .size = {1000, 640}}),
        selection_(std::move(selection)) {
    AddPreview(Column());
    Rows options = Column();
    auto* presets = options.Presets(
        "preset_CB",
        {.file = "TLiquidAcrylicFm/Profiles.ini",
         .sorted = true,
         .names = {"ButtonOptions", "ProfileSave", "ProfileAdd", "ProfileDelete", "ProfileEdit"}});
    const Rows contours = options.Group("Contours"), holes = options.Group("Holes");
    AddContours(contours);
    AddHoles(holes);
    QTabWidget* pages = AddPages(options);
    presets->Hold({contours, holes, pages, perimeterUnits});
    Action("ButtonClear", "Clear", [this] {
      for (const List list : {kOutside, kInside, kHoles}) lists_[list] = {};
      madeFrom_ = {};
      FillPreviewImage();
    });
    Buttons(OK, Close.Named("ButtonCancel"));
  }

  // The pieces take the colour of the preset with which the window opens.
  void Loaded() override {
    if (selection_.Shape.empty()) return;
    AcrylicPieces pieces = PrepareAcrylicShapes(std::exchange(selection_, {}), holes_.color);
    lists_[kPieces] = std::move(pieces.shapes);
    if (pieces.openPaths > 0) ShowError(TranslateText(texts::kPathsMustBeClosed));
    AcrylicPerimeter = TotalLength(lists_[kPieces]);
    AcrylicArea = NetArea(lists_[kPieces]);
    FillPreviewImage();
  }

  void ValuesChanged() override { PList->Refresh(); }

  bool Confirm() override {
    if (lists_[kPieces].Shape.empty()) Refuse(texts::kPathsMustBeClosed);
    for (const List list : {kOutside, kInside, kHoles}) {
      if (!Renewed(list)) return false;
    }
    const DocumentJob job;
    for (const TZelkShapes& list : lists_) CreateShapeInDocument(list, false);
    return true;
  }

 protected:
  // Enter after a number shows its result. It never draws and closes.
  void keyPressEvent(QKeyEvent* event) override {
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (Busy() || !enter || !qobject_cast<TZelkSpinEdit*>(focusWidget()))
      return TForm::keyPressEvent(event);
    const auto number = listOf_.find(focusWidget());
    if (number == listOf_.end()) return;
    if (madeFrom_[number->second])  // It keeps its corners.
      Guarded([&] { Generate(number->second); });
    else
      generators_[number->second]->click();
  }

 private:
  enum List { kPieces, kOutside, kInside, kHoles };
  using Numbers = std::variant<AcrylicContour, AcrylicHoleRows>;

  void AddPreview(Rows rows) {
    PCC = rows.Fill("PCC", new TZelkPreviewImage);
    auto* menu = new PopupMenu(*this);
    menu->Item("ZoomToAll1", "Zoom to all shapes", [this] { PCC->Fit(); });
    PCC->OnClick = [menu](const PreviewMouse& mouse) {
      if (mouse.button == Qt::RightButton) menu->OpenAtMouse();
    };
    PList = rows.Group("Output").Add("PList", {},
                                     new RowTable(*this, {{{}, 80}, {{}, 125}, {{}, 130}}));
    PList->Show([] { return 4; }, [this](int row) { return OutputRow(row); });
    PList->SetHeight(4, 4);
    rows.Bar("ProgressBar1");
  }

  void AddContours(Rows rows) {
    auto* out =
        AddContour(rows.Row("Distance"), "ContourOut", "Create outside", outside_, kOutside);
    auto* in = AddContour(rows.Row("Distance"), "ContourIn", "Create inside", inside_, kInside);
    On(out, [=, this] {
      if (out->isChecked()) EndRound(in, inside_, kInside);
    });
    On(in, [=, this] {
      if (in->isChecked()) EndRound(out, outside_, kOutside);
    });
  }

  // Only one of the two buttons is down, but contours that the other has made keep their corners,
  // at any distance.
  void EndRound(QToolButton* round, AcrylicContour& contour, List list) {
    if (!round->isChecked()) return;
    round->setChecked(false);
    if (madeFrom_[list]) contour.round = std::get<AcrylicContour>(*madeFrom_[list]).round;
  }

  QToolButton* AddContour(Rows row, const std::string& name, const char* caption,
                          AcrylicContour& contour, List list) {
    auto* round =
        row.Toggle((name + "Round").c_str(), "Round",
                   Sketch("<path class='new' d='M6 28V18Q6 6 18 6H28'/>"), &contour.round);
    listOf_[row.Length((name + "Distance").c_str(), {}, &contour.distance, {0.1, 100})] = list;
    generators_[list] = row.Button((name + "Button").c_str(), caption, [=, this, &contour] {
      contour.round = round->isChecked();
      Generate(list);
    });
    return round;
  }

  void AddHoles(Rows rows) {
    Rows distance = rows.Row();
    auto* apart = distance.Length("HolesDistance", "Distance", &holes_.distance, {0, 1000});
    distance.Note("~");
    auto* size = rows.Length("HolesSize", "Size", &holes_.size, {0, 1000});
    auto* help = rows.Length("HelpContour", "Make help contour", &holes_.helpContour, {0, 1000});
    for (QWidget* number : {apart, size, help}) listOf_[number] = kHoles;
    auto* method = rows.Choice("HolesMethod", {.title = "Method"},
                               {"Center line fill", "Advanced contour"}, &holes_.method);
    EnableWhen(help, method, {static_cast<int>(HolesMethod::kCenterLine)});
    generators_[kHoles] =
        rows.Button("HolesCreateButton", "Create holes", [this] { Generate(kHoles); });
  }

  Numbers NumbersOf(List list) const {
    if (list == kHoles) return holes_;
    return list == kOutside ? outside_ : inside_;
  }

  // A list that is older than its numbers is made anew. False: the user has stopped that.
  bool Renewed(List list) {
    if (!madeFrom_[list] || *madeFrom_[list] == NumbersOf(list)) return true;
    const bool hadShapes = !lists_[list].Shape.empty();
    if (!Generate(list)) return false;
    if (hadShapes && lists_[list].Shape.empty())
      Refuse("Nothing fits with these numbers: make them smaller.");
    return true;
  }

  // Replaces one list. False: the user has stopped it with the list's button.
  bool Generate(List list) {
    std::optional<TZelkShapes> made;
    RunBusy(
        [&](Progress& progress) {
          const TZelkShapes& pieces = lists_[kPieces];
          made = list == kHoles
                     ? AcrylicHolesIn(pieces, holes_, progress)
                     : AcrylicContours(pieces, list == kOutside ? outside_ : inside_, progress);
        },
        generators_[list]);
    if (!made) return false;
    lists_[list] = std::move(*made);
    madeFrom_[list] = NumbersOf(list);
    FillPreviewImage();
    return true;
  }

  QTabWidget* AddPages(Rows rows) {
    QTabWidget* pages = rows.Pages("PageControl1");
    Rows material = rows.Page(pages, "Material");
    material.Length("MaterialDepth", "Thickness", &thickness_, {0, 10000});
    material.Number("MaterialDensityValue", "Density (g/mL)", &density_, {0, 1e9, 0.1});
    Rows units = rows.Page(pages, "Units");
    perimeterUnits =
        units.Add("perimeterUnits", "Perimeter", new UnitList(NamesOf(kLengths), {2, 0, 1, 0}));
    perimeterUnits->StoredIn(SettingsFile("TLiquidAcrylicFm/Config.ini"), "Main");
    units.Choice("areaUnits", "Area", NamesOf(kAreas), &areaUnit_);
    units.Choice("volumeUnits", "Volume", NamesOf(kVolumes), &volumeUnit_);
    units.Choice("massUnits", "Mass", NamesOf(kMasses), &massUnit_);
    Rows colors = rows.Page(pages, "Color");
    colors.Color("Color1", "Color", &holes_.color);
    colors.Color("Color2", "Color", &outside_.color);
    colors.Color("Color3", "Color", &inside_.color);
    return pages;
  }

  TableRow OutputRow(int row) const {
    const FigureUnit& length = kLengths[perimeterUnits->currentIndex()];
    const double volume = AcrylicArea * thickness_;
    const char* const titles[] = {"Perimeter", "Area", "Volume", "Mass"};
    const std::string figures[] = {
        length.Text(AcrylicPerimeter), kAreas[areaUnit_].Text(AcrylicArea),
        kVolumes[volumeUnit_].Text(volume), kMasses[massUnit_].Text(volume / 1e6 * density_)};
    return {{TranslateText(titles[row]),
             {figures[row], true},
             row == 0 ? TranslateText("Total") + " " + length.Text(totalLength_) : ""}};
  }

  void FillPreviewImage() {
    PCC->Shapes.clear();
    totalLength_ = 0;
    for (const TZelkShapes& list : lists_) {
      PCC->Add(list);
      totalLength_ += TotalLength(list);
    }
    PList->Refresh();
  }

  TZelkShapes selection_;
  std::array<TZelkShapes, 4> lists_;
  std::array<std::optional<Numbers>, 4> madeFrom_;
  std::array<QPushButton*, 4> generators_{};  // Each makes its list.
  std::map<QWidget*, List> listOf_;           // by the fields of its numbers
  AcrylicContour outside_{.color = PackColor({255, 0, 0})};
  AcrylicContour inside_{.outside = false, .color = PackColor({1, 254, 0})};
  AcrylicHoleRows holes_;  // The pieces take the colour of the holes.
  double thickness_ = 1, density_ = 0;
  int areaUnit_ = 0, volumeUnit_ = 0, massUnit_ = 0;
  double AcrylicPerimeter = 0, AcrylicArea = 0, totalLength_ = 0;
  TZelkPreviewImage* PCC;
  RowTable* PList;
  UnitList* perimeterUnits;
};

void StartLiquidAcrylic(int) {
  if (!RequireSelection()) return;
  TZelkShapes letters;
  bool read = false;
  RunInWaitForm({.title = "Processing"}, [&](Progress&) { read = ReadAcrylicLetters(letters); });
  if (read) TLiquidAcrylicFm(std::move(letters)).Run();
}

}  // namespace letters
