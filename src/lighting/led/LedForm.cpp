// The window of the LED tool: on the left which LED, on the right where. It stays open beside the
// drawing.
#include <QBoxLayout>
#include <set>

#include "base/IniFile.h"
#include "base/Numbers.h"
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "lighting/DrawnLights.h"
#include "lighting/ProgressShare.h"
#include "lighting/led/CatalogForm.h"
#include "lighting/led/Commands.h"
#include "lighting/led/CostForm.h"
#include "lighting/led/Layout.h"
#include "lighting/led/PreviewForm.h"
#include "ui/PageClicks.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace lighting {

namespace {

const std::vector<std::string> kCorners{"Sharp", "Bevel", "Round"};
constexpr Range kDistance{0.1, 1000};
constexpr Range kGap{0, 1000};
constexpr Range kSteps{1, 100};
constexpr Range kAngle{-90, 90};

// The picture of a method: an outline, and an LED at each of the points.
QIcon Lit(std::string_view outline, const TNodeSimpleArr& leds) {
  std::string svg = "<path stroke-width='1' d='" + std::string(outline) + "'/>";
  for (const TNodeSimple led : leds) {
    svg += "<circle class='new' r='0.9' cx='" + GeneralText(led.X, 3, '.') + "' cy='" +
           GeneralText(led.Y, 3, '.') + "'/>";
  }
  return Sketch(svg);
}

std::vector<QIcon> CurvePictures() {
  constexpr std::string_view kArch = "M3 24Q16 4 29 24";
  return {Lit(kArch, {{3, 24}, {9, 17}, {16, 14}, {23, 17}, {29, 24}}),
          Lit("M10 10h12v12H10z",
              {{5, 5}, {16, 5}, {27, 5}, {5, 16}, {27, 16}, {5, 27}, {16, 27}, {27, 27}}),
          Lit(kArch, {{3, 24}, {9, 17}, {16, 14}, {23, 17}, {29, 24}, {5, 11}, {16, 7}, {27, 11}})};
}

std::vector<QIcon> FillPictures() {
  constexpr std::string_view kBox = "M2 2h28v28H2z";
  return {Lit(kBox,
              {{8, 8}, {16, 8}, {24, 8}, {8, 16}, {16, 16}, {24, 16}, {8, 24}, {16, 24}, {24, 24}}),
          Lit(kBox, {{8, 8}, {16, 8}, {24, 8}, {12, 16}, {20, 16}, {8, 24}, {16, 24}, {24, 24}}),
          Lit("M2 2h28v28H2zM7 7h18v18H7z",
              {{7, 7}, {16, 7}, {25, 7}, {7, 16}, {16, 16}, {25, 16}, {7, 25}, {16, 25}, {25, 25}}),
          Lit("M4 2h11v17h14v11H4z", {{9.5, 8}, {9.5, 16}, {9.5, 24.5}, {17, 24.5}, {24, 24.5}}),
          Lit(kBox, {{16, 16}, {25, 16}, {20.5, 8}, {11.5, 8}, {7, 16}, {11.5, 24}, {20.5, 24}}),
          Lit(kBox, {{7, 9}, {17, 6}, {25, 12}, {14, 15}, {8, 23}, {22, 20}, {17, 26}})};
}

}  // namespace

class TLED2014Fm : public TForm {
 public:
  TLED2014Fm() : TForm("LED", {.keepsPlace = true}) {
    Rows filter = Column();
    filterColumn_ = filter;
    AddFilter(filter.Group("Filter", "Panel1"));
    Rows tools = Column().Group("Tools", "Panel2");
    toolPages_ = tools.Pages("FunctionPageControl");
    AddCurvePage(tools.Page(toolPages_, "Along curve"));
    AddFillPage(tools.Page(toolPages_, "Fill"));
    AddEditPage(tools.Page(toolPages_, "Edit and search"));
  }

  void Loaded() override {
    ReadCatalog(ReadSetting(SettingsFileOf(*this), kSection, kModule, -1));
    toolPages_->setCurrentIndex(0);
  }

  // The user starts the tool again while the window is open. What was typed and chosen stays.
  void StartAgain() {
    ReadCatalog(ChosenID());
    toolPages_->setCurrentIndex(0);
  }

  void done(int result) override {
    TForm::done(result);
    Guarded([this] { IniWriteInteger(SettingsFileOf(*this), kSection, kModule, ChosenID()); });
  }

 private:
  using Placement = void (TLED2014Fm::*)(bool onlyPreview);
  struct LetterLEDs : LetterLights {
    bool isFill = false;                    // by a method of the page "Fill"
    std::optional<TNodeSimple> first = {};  // where its LEDs begin
  };
  static constexpr std::string_view kSection = "Main", kModule = "Module";

  int ChosenID() const {
    const auto chosen = list_.Chosen();
    return chosen ? LEDList.Item[*chosen].ID : -1;
  }

  // Another desk may have changed it.
  void ReadCatalog(int chosenID) {
    Guarded([this] { LoadLEDCatalog(LEDList); });
    list_.Refilter();
    list_.Choose(LEDIndexOfID(LEDList, chosenID));
    if (!list_.Chosen()) list_.Table()->Select(0);
  }

  void AddFilter(Rows rows) {
    ledPages_ = rows.Pages("FPageControl");
    AddCatalogPage(rows.Page(ledPages_, "Catalog"));
    AddCustomPage(rows.Page(ledPages_, "Custom shape"));
    const auto hinted = [](QWidget* control, std::string_view hint) {
      control->setToolTip(Translated(hint));
    };
    colorFrom_ = rows.Choice("FUseShapeColor", "Color", {"Diode", "Shape"});
    drawDiodes_ = rows.Choice("FDrawLEDs", "Draw diodes", {"yes", "no"});
    hinted(rows.Choice("FRotateCB", "Rotate", {"along curve", "across curve", "no", "random"},
                       &filter_.Rotate),
           "Select how to rotate stones along curve");
    fixOverlaps_ = rows.Choice("FFixIntersectionsCB", "Fix intersections", {"yes", "no"});
    hinted(fixOverlaps_, "Try to fix stones overlap");
    rows.Choice("FBetweenCenters", "Ref.", {"Edge", "Center"}, &filter_.BetweenCenters);
    units_ = rows.Units("ecUnits", {"mm", "M", "Inch", "cm"}, 2);
    Rows buttons = rows.Row();
    buttons.PictureButton("ButtonFindInFilter", "Find LED in filter", ToolIcon(22),
                          [this] { FindInFilter(); });
    buttons.PictureButton("ButtonCostCalculator", "Cost calculator", ToolIcon(4),
                          [this] { ShowLEDCost(LEDList); });
    buttons.PictureButton("ButtonToggleForm", "Tools beside or below the filter",
                          Sketch("<path d='M4 4h24v10H4z'/><path class='new' d='M4 18h24v10H4z'/>"),
                          [this] { TogglePanels(); });
  }

  void AddCatalogPage(Rows page) {
    list_.AddTo(*this, page, 5);
    details_ = page.Status("CatalogMemo");
    details_->Show(TranslateText("LED options:") + "\n" + TranslateText("Width,height") + "\n" +
                   TranslateText("Power") + "\n" + TranslateText("Price"));
    list_.Table()->OnSelect = [this](int) { ShowDetails(LEDList.Item[*list_.Chosen()]); };
    page.Button("Button1", "Show catalog", ToolIcon(kLedTool), [this] { EditCatalog(); });
  }

  void AddCustomPage(Rows page) {
    customButton_ = page.Button("ButtonCustomShape", "Set custom shape", [this] { SetCustom(); });
    Rows help = page.Group({}, "CustomShapeMemo");
    help.Note("You can use your own shape as diode in LED function.");
    help.Note(
        "To do it, you have to select your shape in document and press \"Set custom shape\" "
        "button.");
    help.Note(
        "After shape is assigned, LED function will use it in all procedures that support custom "
        "shape.");
    help.Note("Note:If you want to use many shapes as diode, you have to group them first.");
  }

  static QComboBox* AddMethods(Rows page, const char* name, std::string title,
                               const std::vector<std::string>& items,
                               const std::vector<QIcon>& pictures, FirstValue<int> chosen) {
    auto* list = page.Choice(name, ItemLook{.title = title, .picture = 48}, items, chosen);
    for (int i = 0; i < list->count(); ++i) list->setItemIcon(i, pictures[i]);
    return list;
  }

  void AddCurvePage(Rows page) {
    auto* method = AddMethods(page, "ACF_MethodCB", "Place on curve method:",
                              {"LEDs on curve", "LEDs around curve", "LEDs on offset curve"},
                              CurvePictures(), &curve_.CurveMethod);
    page.Group("Main", "ACF_MainGB")
        .Length("ACF_dx", "Distance between LEDs in row", &curve_.CurveDX, kDistance);
    Rows around = page.Group("Options", "ACF_Metod2GB");
    around.Choice("ACF_ContourDirection", "Direction", {"Inside", "Outside", "Both directions"},
                  &curve_.CurveContourDirection);
    around.Whole("ACF_ContourSteps", "Steps", &curve_.CurveContourSteps, kSteps);
    around.Choice("ACF_ContourCorner", "Corners", kCorners, &curve_.CurveContourCorner);
    around.Length("ACF_dy", "Distance between rows", &curve_.CurveDY, kDistance);
    around.Length("ACF_gap", "Gap from edge", &curve_.CurveGap, kGap);
    Rows beside = page.Group("Options", "ACF_Metod3GB");
    beside.Whole("ACF_OffsetSteps", "Steps", &curve_.CurveOffsetSteps, kSteps);
    beside.Length("ACF_OffsetDy", "Distance between rows", &curve_.CurveOffsetDY, kDistance);
    beside.Check("ACF_OffsetReverse", "Reverse direction", &curve_.CurveOffsetReverse);
    ShowWhen({around}, method, {1});
    ShowWhen({beside}, method, {2});
    AddCreateButtons(page, {"ACF_CreateLEDs", "ACF_ShowLEDs", "ACF_Undo"},
                     &TLED2014Fm::StartCurvePlacement);
  }

  void AddFillPage(Rows page) {
    auto* method = AddMethods(page, "FLF_MethodCB", "Fill type:",
                              {"Matrix fill", "Matrix fill with shift", "Island fill",
                               "Center line fill", "Shape fill", "Random fill"},
                              FillPictures(), &fill_.FillMethod);
    Rows main = page.Group("Main", "FLF_MainPosition");
    main.Length("FLF_dx", "Distance between LEDs in row", &fill_.FillDX, kDistance);
    main.Length("FLF_dy", "Distance between rows", &fill_.FillDY, kDistance);
    main.Length("FLF_gap", "Gap from edge", &fill_.FillGap, kGap);
    const auto optionsOf = [&](FillWay way, std::string_view caption, const char* name) {
      Rows group = page.Group(caption, name);
      ShowWhen({group}, method, {static_cast<int>(way)});
      return group;
    };
    Rows matrix = optionsOf(FillWay::kMatrix, "Matrix fill options", "FL1F_OptionsGB");
    matrix.Number("FL1F_Angle", "Angle", &fill_.FillMatrixAngle, kAngle);
    matrix.Check("FL1F_AutoMatch", "Auto match", &fill_.FillAutoMatch);
    optionsOf(FillWay::kShiftedMatrix, "Matrix fill with shift options", "FL2F_OptionsGB")
        .Number("FL2F_Angle", "Angle", &fill_.FillShiftAngle, kAngle);
    optionsOf(FillWay::kIsland, "Island fill options", "FL3F_OptionsGB")
        .Choice("FL3F_ContourCorners", "Corners", kCorners, &fill_.FillIslandCorners);
    AddShapeOptions(optionsOf(FillWay::kShape, "Fill with shape options", "FL6F_OptionsGB"));
    Rows random = optionsOf(FillWay::kRandom, "Random fill options", "FL7F_OptionsGB");
    auto* way = random.Choice("FL7F_MetodCB", "Method", {"Random pick", "Uniform fill"},
                              &fill_.FillRandomMethod);
    EnableWhen(random.Whole("FL7F_RandomStonesCount", "Maximum stone count", &fill_.FillRandomCount,
                            {1, 5000}),
               way, {static_cast<int>(RandomWay::kPick)});
    AddCreateButtons(page, {"FLF_CreateLEDs", "FLF_ShowLEDs", "FLF_Undo"},
                     &TLED2014Fm::StartFillPlacement);
  }

  void AddShapeOptions(Rows rows) {
    auto* pattern =
        rows.Choice("FL6F_MethodCB", "Method", {"Circle", "Spiral", "Star", "Master-shape"},
                    &fill_.FillShapeMethod);
    EnableWhen(
        rows.Button("FL6F_SetMasterShape", "Set shape", [this] { SetMasterShape(masterShape_); }),
        pattern, {static_cast<int>(FillPattern::kMasterShape)});
    rows.Check("FL6F_CenterOnRotation", "Use rotation center", &fill_.FillUseRotationCenter);
    ShowWhen(
        rows.Whole("FL6F_MethodParameter", "Star rays count", &fill_.FillShapeParameter, kSteps),
        pattern, {static_cast<int>(FillPattern::kStar)});
  }

  void AddCreateButtons(Rows page, std::array<const char*, 3> names, Placement start) {
    Rows buttons = page.Tiles(3);
    buttons.Button(names[0], "Create LEDs", ToolIcon(kLedTool), [=, this] { Start(start, false); })
        ->setToolTip(Translated("Create stones in document"));
    buttons.Button(names[1], "Preview",
                   Sketch("<path d='M2 16q14-16 28 0q-14 16-28 0z'/>"
                          "<circle class='new' cx='16' cy='16' r='3'/>"),
                   [=, this] { Start(start, true); });
    buttons.Button(names[2], "Undo", Picture("Undo"), [this] { drawn_.TakeBack(); });
  }

  void AddEditPage(Rows page) {
    Rows edit = page.Group("Edit");
    edit.Length("EDF_IntersectionsDistance", "Intersection distance", &intersectionDistance_);
    edit.Button("EDF_FixIntersections", "Fix intersections",
                [this] { FixLEDIntersections(intersectionDistance_); });
    Rows search = page.Group("Search ");
    search.Button("SRF_SelectAllLEDs", "Select all LEDs in document", SelectAllLEDs)
        ->setToolTip(Translated("Search stones in document"));
    search.Button("SRF_SelectSameLEDs", "Find same LEDs", SelectSameLEDs);
    search.Button("SRF_SelectUnderOutline", "Select under outline",
                  [this] { SelectLEDsUnderShapes(LEDList, true); });
    search.Button("SRF_SelectUnderShape", "Select under shape",
                  [this] { SelectLEDsUnderShapes(LEDList, false); });
  }

  void ShowDetails(const TSingleLED& entry) {
    const std::string size =
        entry.type_ == kRectangleModule
            ? TranslateText("Module size(mm):") + " " + FixedText(entry.Width, 2) + " x " +
                  FixedText(entry.Height, 2)
            : TranslateText("Diode diameter(mm):") + " " + FixedText(entry.Diameter, 2);
    details_->Show(size + "\n" + TranslateText("Power:") + " " + FixedText(entry.Power, 2) + "\n" +
                   TranslateText("Price:") + " " + FixedText(entry.Price, 2));
  }

  // The module that was chosen stays so, unless a person has added one. After the very first one
  // was added, that is chosen.
  void EditCatalog() {
    const int id = ChosenID();
    LoadLEDCatalog(LEDList);  // Another desk may have changed it.
    const bool wasEmpty = LEDList.Item.empty();
    const int newest = LEDList.MaxID;
    const int typed = ShowLEDCatalog(LEDList, units_->Unit());
    list_.Refilter();
    const int index = LEDIndexOfID(LEDList, typed > newest ? typed : id);
    list_.Choose(wasEmpty && index < 0 ? 0 : index);
  }

  void FindInFilter() {
    ledPages_->setCurrentIndex(0);
    if (!RequireSelection({.most = 1, .text = "Select one diode in document."})) return;
    const int index = LEDIndexFromShapeName(LEDList, ActiveDocument().Selection().Shape(1).Name());
    if (index < 0) return;
    list_.ShowAll();
    list_.Choose(index);
  }

  void SetCustom() {
    if (!RequireSelection({.most = 1, .text = "Select custom shape in document."})) return;
    customShape_ = ActiveDocument().Selection().Shape(1);
    ActiveDocument().ClearSelection();
    customButton_->setText(Caption("Custom shape is set."));
  }

  void TogglePanels() {
    QWidget* filter = filterColumn_;
    // On a small screen the column lies in a scroll area.
    if (!filter->parentWidget()->layout()) filter = filter->parentWidget()->parentWidget();
    for (QBoxLayout* columns : findChildren<QBoxLayout*>()) {
      if (columns->indexOf(filter) < 0) continue;
      const bool stacked = columns->direction() == QBoxLayout::TopToBottom;
      columns->setDirection(stacked ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    }
  }

  TFilterLEDs ReadLEDFilter() const {
    TFilterLEDs filter = filter_;
    filter.UseDiodeColor = colorFrom_->currentIndex() == 0;
    filter.DrawDiodes = drawDiodes_->currentIndex() == 0;
    filter.FixIntersections = fixOverlaps_->currentIndex() == 0;
    const bool fromCatalog = ledPages_->currentIndex() == 0;
    const auto chosen = list_.Chosen();
    if (fromCatalog && chosen)
      ChooseModule(filter, LEDList.Item[*chosen]);
    else if (fromCatalog || !ChooseCustomShape(filter, customShape_))
      Refuse("Select diode from list, or set custom shape.");
    return filter;
  }

  // The LEDs that were just drawn are selected in place of their letters. A person who presses a
  // button again wants the letters lit anew.
  void Start(Placement start, bool onlyPreview) {
    ReadLEDFilter();  // refuses before anything changes
    earlier_ = drawn_.Present();
    const IVGShapeRange letters = WithoutLEDs(drawn_.LettersMeant(earlier_));
    const bool standIn = letters.Ids() != ActiveDocument().Selection().Ids();
    withLEDs_ = standIn ? ActiveDocument().SelectionOnAllPages() : IVGShapeRange();
    if (standIn) letters.Select();
    (this->*start)(onlyPreview);
    SelectLEDs();
  }

  void SelectLEDs() {
    if (withLEDs_.Count() > 0) std::exchange(withLEDs_, {}).Select();
  }

  // Takes out what the new LEDs replace: each page replaces its own last ones of the same letter.
  // But who has selected only the letters may want a second row along their outlines, which begins
  // elsewhere. For the letters of one press that is the same, although their corners differ.
  IVGShapeRange TakeReplaced(const std::vector<LetterLEDs>& lit, double diameter) {
    const auto litAgain = [&](const LetterLEDs& earlier) {
      return std::ranges::find_if(lit, [&](const LetterLEDs& now) {
        return now.first && now.letter == earlier.letter && now.isFill == earlier.isFill;
      });
    };
    std::set<std::size_t> sameRow;  // the presses that began there
    for (const LetterLEDs& earlier : earlier_) {
      const auto now = litAgain(earlier);
      if (now != lit.end() && earlier.first && Distance(*now->first, *earlier.first) < diameter)
        sameRow.insert(earlier.press);
    }
    IVGShapeRange replaced;
    std::erase_if(earlier_, [&](const LetterLEDs& earlier) {
      const bool goes = litAgain(earlier) != lit.end() &&
                        (earlier.isFill || earlier.selected != LetterLEDs::kNot ||
                         sameRow.contains(earlier.press));
      if (goes) replaced.Add(earlier.shapes);
      return goes;
    });
    return replaced;
  }

  void StartCurvePlacement(bool onlyPreview) {
    const TFilterLEDs filter = ReadLEDFilter();
    if (!RequireSelection()) return;
    Place(filter, false, onlyPreview, [&](Progress& progress) {
      return PlaceLEDsOnCurves(SelectedLetters(), filter, curve_, progress);
    });
  }

  void StartFillPlacement(bool onlyPreview) {
    const TFilterLEDs filter = ReadLEDFilter();
    if (!RequireSelection()) return;
    bool ready = true;
    if (fill_.FillMethod == FillWay::kShape)
      WorkOnPage(*this, [&] { ready = ReadMaster(fill_, masterShape_); });
    if (!ready) return;
    Place(filter, true, onlyPreview, [&](Progress& progress) {
      return RunLEDFill(SelectedLetters(), filter, fill_, progress);
    });
  }

  void Place(const TFilterLEDs& filter, bool isFill, bool onlyPreview,
             const std::function<TOneLEDArr(Progress&)>& method) {
    std::vector<LetterLEDs> lit;
    for (const IVGShape& letter : SelectedLetterShapes()) lit.push_back({{letter}, isFill});
    TOneLEDArr placed;
    const auto place = [&](Progress& progress) {
      Progress placing = ShareOf(progress, 0, onlyPreview ? 1 : 2);
      Progress writing = ShareOf(progress, 1, 2);
      placed = method(placing);
      if (progress.Stopped()) return;
      if (placed.empty())
        Refuse(
            "No LED fits. Select closed shapes such as letters, or choose a smaller module, gap or "
            "distance.");
      AssignLEDColors(placed, filter, isFill);
      if (onlyPreview) return;
      for (const TOneLED& led : placed) lit[led.Letter].first = led.First;
      const IVGShapeRange replaced = TakeReplaced(lit, filter.Diameter());
      SelectLEDs();  // Undo selects them again.
      WriteLEDsToDocument(placed, filter, writing, replaced);
    };
    if (!RunStoppable("LED", place)) return;
    if (!onlyPreview) {
      const IVGShapeRange written = ActiveDocument().Selection();
      for (std::size_t i = 0; i < placed.size(); ++i)
        lit[placed[i].Letter].shapes.Add(written.Shape(static_cast<int>(i) + 1));
      drawn_.Remember(std::exchange(earlier_, {}), std::move(lit));
      return;
    }
    TZelkShapes letters;
    for (const IVGShape& shape : ActiveDocument().Selection()) AddShapeFromCDR(letters, shape);
    ShowLEDPreview(placed, filter.Diameter(), letters);
  }

  TLedList LEDList;
  CatalogList list_{LEDList};
  TFilterLEDs filter_;
  CurveSettings curve_;
  FillSettings fill_;
  double intersectionDistance_ = 0;
  IVGShape customShape_, masterShape_;
  DrawnLights<LetterLEDs> drawn_;
  std::vector<LetterLEDs> earlier_;  // those that were there when the button was pressed
  IVGShapeRange withLEDs_;           // what was selected then, while their letters are instead

  QWidget* filterColumn_;
  QTabWidget *ledPages_, *toolPages_;
  QComboBox *colorFrom_, *drawDiodes_, *fixOverlaps_;
  UnitList* units_;
  TextLabel* details_;
  QPushButton* customButton_;
};

void StartLed(int) {
  if (auto* open = FindForm<TLED2014Fm>(); open && open->isVisible()) open->StartAgain();
  OpenKept<TLED2014Fm>();
}

}  // namespace lighting
