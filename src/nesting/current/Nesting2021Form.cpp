#include <QToolButton>

#include "base/IniFile.h"
#include "base/Numbers.h"
#include "base/Translate.h"
#include "nesting/current/NestingView.h"
#include "nesting/current/Result.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace nesting {

namespace {

constexpr std::string_view kConfig = "C:/Zelk/Zelk/ini/TNesting2014Fm/config.ini";

bool ShowsMessages() { return ReadSetting(kConfig, "Form", "ShowMessages", 1) == 1; }

// A row of controls that keep their size.
QHBoxLayout* AddLine(Rows rows) {
  auto* line = new QHBoxLayout(rows.Add("", {}, new QWidget));
  line->setContentsMargins({});
  return line;
}

// Containers aside, which have their places from the beginning.
bool HasPlaces(const Nesting& nesting) {
  for (int i = 0; i < nesting.RunShapes.ShapeCount(); ++i)
    if (nesting.layout.Place[i].placed && !nesting.job.IsContainer(i)) return true;
  return false;
}

}  // namespace

class TNesting2021Fm : public TForm {
 public:
  explicit TNesting2021Fm(Nesting& nesting);

  // Nests with a preset and writes the result, without the user.
  void RunPreset(int number);

  void ValuesChanged() override;
  bool Stopping() override;
  bool Confirm() override;

 private:
  void AddPicture(Rows rows);
  void AddStatus(QHBoxLayout& line);
  void AddHistory(QHBoxLayout& line);
  void AddSize(Rows size);
  void AddOptions(Rows options);
  void AddLayout(Rows layout);
  void AddExactDistance(Rows exact);
  void AddMultiply(Rows options);
  void AddPresetItems();
  void AddShapeItems();

  TNestParameters Parameters() const;
  bool Apply();
  void StartAgain();  // with nothing but containers on the sheets
  void ShowOriginal();

  void ShowStored(std::optional<int> index);
  void ClearStored();

  void ShowLayout();
  void ShowTexts();  // round the picture

  Nesting& nesting_;
  NestingSettings settings_;
  bool usesPage_ = false;
  bool lastIsContainer_ = false;  // the shape selected last, by the settings
  bool hadContainer_ = false;     // the same, as the picture shows it
  bool applied_ = false;          // OK has something to write

  PresetList* preset_CB;
  TZelkSpinEdit* Distance;
  UnitList* ecUnits;
  QCheckBox* Use_Last_As_Container;
  NestingPicture* PCC;
  QLabel* StatusText;
  QLabel* NotPlaced;
  QPushButton* ButtonStop;
  QToolButton *ButtonPrev, *ButtonBest, *ButtonNext, *ButtonClear, *ButtonDelete;
  PopupMenu* shapeMenu_;
  int menuShape_ = 0;
};

TNesting2021Fm::TNesting2021Fm(Nesting& nesting)
    : TForm("Nesting", {.keepsPlace = true, .size = {1000, 800}}), nesting_(nesting) {
  AddPicture(Column());
  Rows settings = Column();
  preset_CB = settings.Presets("preset_CB", {.file = "TNesting2014Fm/preset.ini",
                                             .chosen = "TNesting2014Fm/config.ini",
                                             .section = "Form",
                                             .key = "preset_CB",
                                             .save = {},  // "Apply" does it
                                             .add = "Add profile",
                                             .remove = "Delete profile",
                                             .rename = "Edit profile name"});
  auto* pages = settings.Pages("PageControl1");
  Rows main = settings.Page(pages, "Main");
  AddSize(main.Group("Sheet size"));
  AddOptions(main.Group("Nesting options"));
  Rows layout = settings.Page(pages, "Layout");
  AddLayout(layout.Group("Layout"));
  AddExactDistance(layout.Group("ZERO distance option (experimental)"));
  Rows multiply = settings.Page(pages, "Multiply");
  AddMultiply(multiply.Group("Options"));
  pages->setTabVisible(pages->indexOf(multiply), false);  // its values are kept with the presets
  preset_CB->Hold(pages);
  AddPresetItems();
  AddShapeItems();
  Action("ButtonApply", "Apply", [this] { Apply(); });
  Buttons(OK, Cancel);
}

void TNesting2021Fm::AddPicture(Rows rows) {
  PCC = rows.Fill("PCC", new NestingPicture(*this, nesting_));
  PCC->setMinimumWidth(500);  // also on a small screen
  PCC->OnDropped = [this] { ShowTexts(); };
  PCC->OnMenu = [this](int shape) {
    menuShape_ = shape;
    PCC->ShowShape(shape, true);
    shapeMenu_->OpenAtMouse();
  };
  rows.Bar("ProgressBar1");
  AddStatus(*AddLine(rows));
  NotPlaced = rows.Add("NotPlaced", {}, new QLabel);
  NotPlaced->setTextFormat(Qt::PlainText);
  NotPlaced->setWordWrap(true);
  NotPlaced->setStyleSheet(
      "background: #ffff99; color: black; border: 1px solid black; padding: 3px");
  AddHistory(*AddLine(rows));
}

void TNesting2021Fm::AddStatus(QHBoxLayout& line) {
  StatusText = new QLabel;
  StatusText->setObjectName("StatusText");
  QFont bold = font();
  bold.setBold(true);
  StatusText->setFont(bold);
  ButtonStop = new QPushButton;
  ButtonStop->setObjectName("ButtonStop");
  QSizePolicy keepsRoom = ButtonStop->sizePolicy();
  keepsRoom.setRetainSizeWhenHidden(true);
  ButtonStop->setSizePolicy(keepsRoom);
  ButtonStop->hide();
  line.addWidget(StatusText, 1);
  line.addWidget(ButtonStop);
}

void TNesting2021Fm::AddHistory(QHBoxLayout& line) {
  const auto add = [&](const char* name, std::string_view caption, std::function<void()> press) {
    auto* button = new QToolButton;
    button->setObjectName(name);
    button->setText(Caption(caption));
    button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
    On(button, std::move(press));
    line.addWidget(button);
    return button;
  };
  add("ButtonShowOriginal", "Show original", [this] { ShowOriginal(); });
  ButtonPrev = add("ButtonNestingResultPrev", "<<",
                   [this] { ShowStored(NextResult(nesting_.NestingResults, -1)); });
  ButtonBest = add("ButtonNestingResultBest", "Best (by height)",
                   [this] { ShowStored(BestResult(nesting_.NestingResults)); });
  ButtonNext = add("ButtonNestingResultNext", ">>",
                   [this] { ShowStored(NextResult(nesting_.NestingResults, 1)); });
  ButtonClear = add("ButtonNestingResultClear", "Clear", [this] { ClearStored(); });
  ButtonDelete = add("ButtonNestingResultDelete", "-", [this] {
    TNestingResults& results = nesting_.NestingResults;
    results.Results[results.Current].Enabled = false;
    ShowStored(NextResult(results, 1));
  });
  line.addStretch();
}

void TNesting2021Fm::AddSize(Rows size) {
  auto* width = size.Length("Media_Width", "Sheet width", &settings_.Media_Width, {50, 10000});
  auto* height = size.Length("Media_Height", "Sheet height", &settings_.Media_Height, {50, 10000});
  auto* page = size.Check("Use_Paper_Size", "Use active page size", &usesPage_);
  EnableWhen({width, height}, page, false);
  size.Length("Margin", "Reduce sheet size", &settings_.Margin, {0, 200});
  size.Length("Padding", "Edge padding", &settings_.Padding, {0, 200});
}

void TNesting2021Fm::AddOptions(Rows options) {
  Distance = options.Length("Distance", "Minimum distance", &settings_.Distance, {0, 400});
  options.Check("Inside_Check", "Allow inside", &settings_.Inside_Check);
  options.Choice("Fitting_CB", "Fit shapes", {"Bottom (best)", "Corner", "Side"},
                 &settings_.Fitting_CB);
  options.Choice("Rotate_90", "Fix angle", {"Auto", "90 deg.", "180 deg.", "Do not rotate"},
                 &settings_.Rotate_90);
  options.Choice("Approximation_CB", "Approximation",
                 {"Auto", "High", "Middle (text)", "Draft (boxes)"}, &settings_.Approximation_CB);
  options.Choice("Media_ByColor", "Divide by color",
                 {"No", "On different sheets", "On same sheet", "On same sheet without mix",
                  "Divide by layer"},
                 &settings_.Media_ByColor);
  options.Choice("Origin_point", "Origin point", {"Left-bottom", "Right-bottom"},
                 &settings_.Origin_point);
  auto* search =
      options.Choice("Genetics_Check", "Search for best result",
                     {"No", "Yes (slower)", "Yes, using search timer", "Yes, use timer+count"},
                     &settings_.Genetics_Check);
  auto* time =
      options.Whole("Genetics_Time", "Search timer, sec", &settings_.Genetics_Time, {0, 3600});
  auto* count =
      options.Whole("Genetics_NestCount", "Search count", &settings_.Genetics_NestCount, {1, 100});
  EnableWhen(time, search, {2, 3});
  EnableWhen(count, search, {3});
}

void TNesting2021Fm::AddLayout(Rows layout) {
  layout.Check("Media_OutLine", "Create bounding box", &settings_.Media_OutLine);
  layout.Choice(
      "Orientation_CB", "Block order",
      {"Left -> Right", "Right -> Left", "Bottom -> Top", "Top -> Bottom", "Put selection on page"},
      &settings_.Orientation_CB);
  ecUnits = layout.Units("ecUnits", {"mm", "M", "inch", "cm"}, 0);
  layout.Length("Orientation_distance", "Distance between blocks", &settings_.Orientation_distance,
                {0, 1000});
  layout.Check("Group_Each_Block", "Group", &settings_.Group_Each_Block);
  layout.Choice("Horizontal_Origin", "Rotate after nesting", {"No", "90 deg", "180 deg"},
                &settings_.Horizontal_Origin);
  Use_Last_As_Container = layout.Check("Use_Last_As_Container",
                                       "Use last selected shape as container", &lastIsContainer_);
}

void TNesting2021Fm::AddExactDistance(Rows exact) {
  auto* tolerance =
      exact.Length("DistanceTol", "Tolerance", &settings_.DistanceTol, {0.1, 0.5, 0.05});
  auto* limit = exact.Length("DistanceTolToProcess", "Apply to distance less than",
                             &settings_.DistanceTolToProcess, {0, 3});
  ecUnits->Extra({Distance, tolerance, limit}, 2);
}

void TNesting2021Fm::AddMultiply(Rows options) {
  options.Whole("MultiplyCount", "Count", 1, {1, 100});
  options.Check("MultiplyFill", "Fill");
  options.Choice("MultiplyRowShift", "With row shift", {"Auto", "Yes", "No"});
}

void TNesting2021Fm::AddPresetItems() {
  PopupMenu* menu = preset_CB->Menu();
  menu->addSeparator();
  PopupMenu* colors = menu->Menu("Take color from");
  const auto add = [&](const char* name, const char* caption, ColorSource source) {
    colors->Tick(
        name, caption, [=, this] { return nesting_.TakeColorFrom == source; },
        [=, this] {
          nesting_.TakeColorFrom = source;
          IniWriteInteger(kConfig, "Form", "TakeColorFrom", static_cast<int>(source));
        });
  };
  add("TakeColorFro0", "Auto", ColorSource::kAuto);
  add("TakeColorFro1", "Fill", ColorSource::kFill);
  add("TakeColorFro2", "Outline", ColorSource::kOutline);
  menu->Tick("ShowMessages1", "Show messages", ShowsMessages,
             [] { IniWriteInteger(kConfig, "Form", "ShowMessages", ShowsMessages() ? 0 : 1); });
}

void TNesting2021Fm::AddShapeItems() {
  shapeMenu_ = new PopupMenu(*this);
  connect(shapeMenu_, &QMenu::aboutToHide, this, [this] { PCC->ShowShape(menuShape_); });
  const auto options = [this]() -> UserClick& { return nesting_.job.ShapeOptions[menuShape_]; };
  using Item = std::pair<const char*, const char*>;
  const auto addChoice = [&](const char* caption, int UserClick::*option,
                             std::initializer_list<Item> items) {
    PopupMenu* menu = shapeMenu_->Menu(caption);
    int value = 0;
    for (const auto& [name, text] : items) {
      menu->Tick(
          name, text, [=] { return options().*option == value; },
          [=] { options().*option = value; });
      ++value;
    }
    return menu;
  };

  shapeMenu_->Tick(
      "N0001", "Process shape", [=] { return options().ProcessShape; },
      [=] { options().ProcessShape = !options().ProcessShape; });
  addChoice("Approximation", &UserClick::Approximation,
            {{"N0010", "Default"}, {"N0020", "High"}, {"N0030", "Middle"}, {"N0040", "Low"}});
  addChoice(
      "Fix angle", &UserClick::FixAngle,
      {{"N0100", "Default"}, {"N0200", "No"}, {"N0300", "90"}, {"N0400", "180"}, {"N0500", "360"}})
      ->Item("N0200All", "No to all", [this] {
        for (UserClick& each : nesting_.job.ShapeOptions) each.FixAngle = 1;
      });
  shapeMenu_->Tick(
      "N1000", "Use shape as container", [=] { return options().UseShapeAsContainer; },
      [=, this] {
        options().UseShapeAsContainer = !options().UseShapeAsContainer;
        StartAgain();
      });
  shapeMenu_->Item("Nestthiscolorlast1", "Nest this color last", [this] {
    nesting_.LastColorToNest =
        ColorOf(nesting_.RunShapes.Shape[menuShape_], nesting_.TakeColorFrom);
  });
}

// The work.

TNestParameters TNesting2021Fm::Parameters() const {
  NestingSettings settings = settings_;
  settings.ecUnits = ecUnits->currentIndex();
  if (usesPage_) {
    settings.Media_Width = nesting_.RunShapes.ActivePageSize.Width();
    settings.Media_Height = nesting_.RunShapes.ActivePageSize.Height();
  }
  return ParametersFrom(settings, nesting_.RunShapes.ShapeCount());
}

// As long as nothing has been nested, the picture shows the sheet that the settings describe.
void TNesting2021Fm::ValuesChanged() {
  nesting_.job.NestParams = Parameters();
  const bool changed = hadContainer_ != lastIsContainer_;
  hadContainer_ = lastIsContainer_;
  if (changed) nesting_.job.ShapeOptions[0].UseShapeAsContainer = hadContainer_;
  if (changed || !HasPlaces(nesting_)) return StartAgain();
  ShowLayout();
}

void TNesting2021Fm::StartAgain() {
  applied_ = false;
  BuildContainerSheets(nesting_);
  ShowLayout();
}

void TNesting2021Fm::ShowOriginal() {
  if (!applied_ && !nesting_.FixedShapesMode()) return;
  applied_ = false;
  nesting::ShowOriginal(nesting_, lastIsContainer_);
  ShowLayout();
}

bool TNesting2021Fm::Apply() {
  preset_CB->Save();
  TNestParameters& parameters = nesting_.job.NestParams;
  parameters = Parameters();
  Filling([&] { Distance->SetValue(parameters.DistanceD); });
  ButtonStop->setText(Caption(parameters.G_Enable ? "Skip searching." : "Stop."));
  StatusText->setText(Translated("Wait..."));
  bool stopped = false;
  try {
    RunBusy(
        [&](Progress& progress) {
          ApplyNesting(nesting_, progress, [&] {
            applied_ = true;
            if (parameters.G_NestCount > 1) ShowLayout();
          });
          stopped = progress.Stopped();
        },
        ButtonStop);
  } catch (const std::exception&) {
    ShowLayout();
    if (ShowsMessages())
      ShowError(TranslateText("CorelDRAW ERROR!") + "\r" + TranslateText("Unable to proceed."));
    return false;
  }
  PCC->Fit();
  ShowLayout();
  return !stopped;
}

// The first press ends a search with the best result so far, the second one the run.
bool TNesting2021Fm::Stopping() {
  const TNestParameters& parameters = nesting_.job.NestParams;
  if (!parameters.G_Enable || parameters.G_Mut == 1) return true;
  SkipSearching(nesting_);
  ButtonStop->setText(Caption("Stop."));
  return false;
}

bool TNesting2021Fm::Confirm() {
  const bool seen = applied_;
  if (!seen && !Apply()) return false;
  WriteNestingResult(nesting_);
  if (const std::string text = LeftOutText(nesting_); !seen && !text.empty() && ShowsMessages())
    ShowMessage(MessageKind::kWarning, text);
  return true;
}

void TNesting2021Fm::RunPreset(int number) {
  RunUnattended([=, this] { preset_CB->Choose(number); });
}

// The results.

void TNesting2021Fm::ShowStored(std::optional<int> index) {
  if (!index) return ClearStored();
  ShowResult(nesting_, *index);
  nesting_.job.NestParams = Parameters();
  applied_ = true;
  ShowLayout();
}

void TNesting2021Fm::ClearStored() {
  nesting_.NestingResults = {};
  ShowOriginal();
}

void TNesting2021Fm::ShowLayout() {
  if (lastIsContainer_ && !nesting_.job.IsContainer(0)) {  // by its menu, or in an earlier result
    hadContainer_ = false;
    Filling([this] { Use_Last_As_Container->setChecked(false); });
  }
  if (applied_) ArrangeSheets(nesting_);
  PCC->ShowLayout(applied_);
  ShowTexts();
}

void TNesting2021Fm::ShowTexts() {
  const std::string time =
      TranslateText("Time:") + " " + FixedText(nesting_.LastRunTime / 1000.0, 2) + " s.";
  StatusText->setText(applied_ ? FromUtf8(CountsText(nesting_) + "     " + time) : QString());
  const std::string leftOut = applied_ ? LeftOutText(nesting_) : "";
  NotPlaced->setText(FromUtf8(leftOut));
  NotPlaced->setVisible(!leftOut.empty());

  const TNestingResults& results = nesting_.NestingResults;
  const int count = static_cast<int>(results.Results.size());
  for (QToolButton* button : {ButtonPrev, ButtonNext, ButtonDelete}) button->setVisible(count > 1);
  ButtonClear->setVisible(count > 1 || nesting_.FixedShapesMode());
  ButtonBest->setVisible(count > 0);
  ButtonPrev->setEnabled(results.Current > 0);
  ButtonNext->setEnabled(results.Current < count - 1);
}

void StartNesting2021(int subIndex) {
  TZelkShapes shapes;
  if (!LoadSelectionWithWaitWindow(shapes, true)) return;
  if (ConvertedShapeCount > 1 && ShowsMessages())
    ShowMessage(MessageKind::kWarning, TranslateText("Selection was converted to curves!"));
  Nesting nesting = StartNesting(std::move(shapes));
  nesting.TakeColorFrom =
      static_cast<ColorSource>(std::clamp(ReadSetting(kConfig, "Form", "TakeColorFrom", 0), 0, 2));
  TNesting2021Fm form(nesting);
  if (subIndex > 0)
    form.RunPreset(subIndex);
  else
    form.Run();
}

}  // namespace nesting
