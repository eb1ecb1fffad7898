#include "nesting/session/NestingForm.h"

#include "base/IniFile.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "ui/LoadSelection.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace nesting {

namespace {

constexpr std::string_view kConfig = "C:/Zelk/Zelk/ini/TNesting2014Fm/config.ini";

// A row of controls that keep their size.
QHBoxLayout* AddLine(Rows rows) {
  auto* line = new QHBoxLayout(rows.Add("", {}, new QWidget));
  line->setContentsMargins({});
  return line;
}

class Notice : public TextLabel {
 public:
  void Show(std::string_view text) override {
    TextLabel::Show(text);
    setVisible(!text.empty());
  }
};

}  // namespace

bool ShowsMessages() { return ReadSetting(kConfig, "Form", "ShowMessages", 1) == 1; }

ColorSource StoredColorSource() {
  return static_cast<ColorSource>(
      std::clamp(ReadSetting(kConfig, "Form", "TakeColorFrom", 0), 0, 2));
}

bool LoadSelectionToNest(TZelkShapes& shapes, int unmentioned) {
  if (!LoadSelectionWithWaitWindow(shapes, true)) return false;
  if (ConvertedShapeCount > unmentioned && ShowsMessages()) Warn(texts::kWasConverted);
  return true;
}

TextLabel* AddNotice(Rows rows, const char* name, const QColor& ground) {
  TextLabel* notice = rows.Add(name, {}, new Notice);
  notice->setWordWrap(true);
  notice->setStyleSheet("background: " + ground.name() +
                        "; color: black; border: 1px solid black; padding: 3px");
  return notice;
}

NestingForm::NestingForm(Nesting& nesting, FormOptions options)
    : TForm("Nesting", options), nesting_(nesting) {
  nesting.TakeColorFrom = StoredColorSource();
}

void NestingForm::AddPicture(Rows rows, const char* name, NestingPicture* picture) {
  picture_ = rows.Fill(name, picture);
  picture_->setMinimumWidth(350);  // also on a small screen
  picture_->OnMenu = [this](int shape) {
    menuShape_ = shape;
    picture_->ShowShape(shape, true);
    shapeMenu_->OpenAtMouse();
  };
  rows.Bar("ProgressBar1");
  AddStatus(*AddLine(rows));
  NotPlaced = AddNotice(rows, "NotPlaced", {255, 255, 153});
  history_ = AddLine(rows);
  history_->addStretch();
  AddHistory();
}

void NestingForm::AddStatus(QHBoxLayout& line) {
  StatusText = new TextLabel;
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

QToolButton* NestingForm::AddHistoryButton(const char* name, std::string_view caption,
                                           std::function<void()> press) {
  auto* button = new QToolButton;
  button->setObjectName(name);
  button->setText(Caption(caption));
  button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
  On(button, std::move(press));
  history_->insertWidget(history_->count() - 1, button);  // before the stretch
  return button;
}

void NestingForm::AddHistory() {
  TNestingResults& results = nesting_.NestingResults;
  ButtonShowOriginal =
      AddHistoryButton("ButtonShowOriginal", "Show original", [this] { ShowOriginal(); });
  ButtonPrev = AddHistoryButton("ButtonNestingResultPrev", "<<",
                                [&] { ShowStored(NextResult(results, -1)); });
  ButtonBest = AddHistoryButton("ButtonNestingResultBest", "Best (by height)",
                                [&] { ShowStored(BestResult(results)); });
  ButtonNext = AddHistoryButton("ButtonNestingResultNext", ">>",
                                [&] { ShowStored(NextResult(results, 1)); });
  for (QToolButton* turn : {ButtonPrev, ButtonNext}) PressOften(turn);
  ButtonClear = AddHistoryButton("ButtonNestingResultClear", "Clear", [this] {
    if (AgreesToDelete(TranslateText("All results"))) ShowStored({});
  });
}

QTabWidget* NestingForm::AddPresetsAndMain(Rows rows, const PresetOptions& own) {
  preset_CB = rows.Presets("preset_CB", {.file = "TNesting2014Fm/preset.ini",
                                         .chosen = "TNesting2014Fm/config.ini",
                                         .section = "Form",
                                         .key = "preset_CB",
                                         .nameIfDeleted = "New",
                                         .replaces = own.replaces,
                                         .save = {},  // "Apply" does it
                                         .add = "Add profile",
                                         .remove = "Delete profile",
                                         .rename = "Edit profile name",
                                         .submenu = own.submenu,
                                         .names = {.button = "Button1",
                                                   .add = "Addprofile1",
                                                   .remove = "Deleteprofile1",
                                                   .rename = "Editprofilename1"}});
  auto* pages = rows.Pages("PageControl1");
  preset_CB->Hold(pages);
  Rows main = rows.Page(pages, "Main");
  AddSize(main.Group("Sheet size"));
  AddOptions(main.Group("Nesting options"));
  return pages;
}

void NestingForm::AddSize(Rows size) {
  auto* width = size.Length("Media_Width", "Sheet width", &settings_.Media_Width, {50, 10000});
  auto* height = size.Length("Media_Height", "Sheet height", &settings_.Media_Height, {50, 10000});
  auto* page = size.Check("Use_Paper_Size", "Use active page size", &usesPage_);
  EnableWhen({width, height}, page, false);
  size.Length("Margin", "Reduce sheet size", &settings_.Margin, {0, 200});
  size.Length("Padding", "Edge padding", &settings_.Padding, {0, 200});
}

void NestingForm::AddOptions(Rows options) {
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

void NestingForm::AddSheetOrder(Rows layout, const std::vector<std::string>& moreOrders) {
  layout.Check("Media_OutLine", "Create bounding box", &settings_.Media_OutLine);
  std::vector<std::string> orders{"Left -> Right", "Right -> Left", "Bottom -> Top",
                                  "Top -> Bottom"};
  orders.insert(orders.end(), moreOrders.begin(), moreOrders.end());
  layout.Choice("Orientation_CB", "Block order", orders, &settings_.Orientation_CB);
  ecUnits = layout.Units("ecUnits", {"mm", "M", "inch", "cm"}, 0);
  layout.Length("Orientation_distance", "Distance between blocks", &settings_.Orientation_distance,
                {0, 1000});
}

void NestingForm::AddOutput(Rows layout) {
  layout.Check("Group_Each_Block", "Group", &settings_.Group_Each_Block);
  layout.Choice("Horizontal_Origin", "Rotate after nesting", {"No", "90 deg", "180 deg"},
                &settings_.Horizontal_Origin);
  Use_Last_As_Container = layout.Check("Use_Last_As_Container",
                                       "Use last selected shape as container", &lastIsContainer_);
}

void NestingForm::AddExactDistance(Rows page) {
  Rows exact = page.Group("ZERO distance option (experimental)");
  auto* tolerance =
      exact.Length("DistanceTol", "Tolerance", &settings_.DistanceTol, {0.1, 0.5, 0.05});
  auto* limit = exact.Length("DistanceTolToProcess", "Apply to distance less than",
                             &settings_.DistanceTolToProcess, {0, 3});
  ecUnits->Extra({Distance, tolerance, limit}, 2);
}

void NestingForm::AddOptionItems(PopupMenu& menu, const std::string& colorItemName) {
  PopupMenu* colors = menu.Menu("Take color from");
  int number = 0;
  for (const char* caption : {"Auto", "Fill", "Outline"}) {
    const auto source = static_cast<ColorSource>(number);
    colors->Tick((colorItemName + std::to_string(number++)).c_str(), caption,
                 [=, this] { return nesting_.TakeColorFrom == source; },
                 [=, this] {
                   nesting_.TakeColorFrom = source;
                   IniWriteInteger(kConfig, "Form", "TakeColorFrom", static_cast<int>(source));
                   ShowLayout();
                 });
  }
  menu.Tick("ShowMessages1", "Show messages", ShowsMessages,
            [] { IniWriteInteger(kConfig, "Form", "ShowMessages", ShowsMessages() ? 0 : 1); });
}

void NestingForm::AddShapeItemsAndButtons(bool unticks) {
  shapeMenu_ = new PopupMenu(*this);
  connect(shapeMenu_, &QMenu::aboutToHide, this, [this] { picture_->ShowShape(menuShape_); });
  const auto options = [this]() -> UserClick& { return Choices()[menuShape_]; };
  using Item = std::pair<const char*, const char*>;
  const auto addChoice = [&](const char* caption, int UserClick::*option,
                             std::initializer_list<Item> items) {
    PopupMenu* menu = shapeMenu_->Menu(caption);
    int value = 0;
    for (const auto& [name, text] : items) {
      menu->Tick(
          name, text, [=] { return options().*option == value; },
          [=] { options().*option = unticks && options().*option == value ? 0 : value; });
      ++value;
    }
    return menu;
  };

  shapeMenu_->Tick(
      "N0001", "Process shape", [=] { return options().ProcessShape; },
      [=, this] {
        options().ProcessShape = !options().ProcessShape;
        LeaveOut(nesting_, menuShape_, !options().ProcessShape);
        KeepInResult(nesting_, false);
        ShowLayout();
      });
  addChoice("Approximation", &UserClick::Approximation,
            {{"N0010", "Default"}, {"N0020", "High"}, {"N0030", "Middle"}, {"N0040", "Low"}});
  addChoice(
      "Fix angle", &UserClick::FixAngle,
      {{"N0100", "Default"}, {"N0200", "No"}, {"N0300", "90"}, {"N0400", "180"}, {"N0500", "360"}})
      ->Item("N0200All", "No to all", [this] {
        for (UserClick& each : Choices()) each.FixAngle = kAnyAngle + 1;
      });
  shapeMenu_->Tick(
      "N1000", "Use shape as container", [=] { return options().UseShapeAsContainer; },
      [=, this] {
        options().UseShapeAsContainer = !options().UseShapeAsContainer;
        ContainerChosen(menuShape_);
      });
  shapeMenu_->Item("Nestthiscolorlast1", "Nest this color last", [this] {
    nesting_.LastColorToNest =
        ColorOf(nesting_.RunShapes.Shape[menuShape_], nesting_.TakeColorFrom);
  });
  Action("ButtonApply", "Apply", [this] { Apply(); });
  Buttons(OK, Cancel);
}

// The work.

void NestingForm::Start(int preset) {
  if (preset > 0)
    RunUnattended([=, this] { preset_CB->Choose(preset); });
  else
    Run();
}

TNestParameters NestingForm::Parameters() const {
  NestingSettings settings = settings_;
  settings.ecUnits = ecUnits->currentIndex();
  if (usesPage_) {
    settings.Media_Width = nesting_.RunShapes.ActivePageSize.Width();
    settings.Media_Height = nesting_.RunShapes.ActivePageSize.Height();
  }
  return ParametersFrom(settings, nesting_.Count());
}

void NestingForm::FollowContainerBox() {
  if (std::exchange(hadContainer_, lastIsContainer_) == lastIsContainer_) return;
  Choices()[SelectedLast()].UseShapeAsContainer = lastIsContainer_;
  ContainerChosen(SelectedLast());
}

bool NestingForm::Apply() {
  TNestParameters& parameters = nesting_.job.NestParams;
  parameters = Parameters();
  Filling([&] { Distance->SetValue(parameters.DistanceD); });
  preset_CB->Save();
  ButtonStop->setText(Caption(parameters.G_Enable ? "Skip searching." : "Stop."));
  StatusText->setText(Translated("Wait..."));
  bool stopped = true;
  try {
    RunBusy(
        [&](Progress& progress) {
          Nest(progress, [&] {
            if (parameters.G_NestCount > 1) ShowLayout();
          });
          stopped = progress.Stopped();
        },
        ButtonStop);
  } catch (const std::exception&) {
    ShowLayout();
    if (ShowsMessages()) ShowError(TranslateLines({texts::kHostError, texts::kUnableToProceed}));
    return false;
  }
  picture_->Fit();
  ShowLayout();
  return !stopped;
}

// The first press ends a search with the best result so far, the second one the run.
bool NestingForm::Stopping() {
  const TNestParameters& parameters = nesting_.job.NestParams;
  if (!parameters.G_Enable || nesting_.SearchSkipped) return true;
  nesting_.SearchSkipped = true;
  ButtonStop->setText(Caption("Stop."));
  return false;
}

// What is written is never older than the settings, unless the user wants that result.
bool NestingForm::Confirm() {
  bool seen = nesting_.Applied;
  const NestingOrder now{Parameters(), Choices(), nesting_.TakeColorFrom, nesting_.LastColorToNest};
  if (seen && IsOutdated(nesting_, now)) {
    const Answer again =
        AskPerson(TranslateText("The settings have changed since this result. Nest again?"),
                  Buttons::kYesNoCancel, Answer::kNo);
    if (again == Answer::kCancel) return false;
    seen = again == Answer::kNo;
  }
  if (!seen && !Apply()) return false;
  WriteNestingResult(nesting_);
  if (const std::string text = LeftOutText(nesting_); !seen && !text.empty() && ShowsMessages())
    ShowMessage(MessageKind::kWarning, text);
  return true;
}

void NestingForm::done(int result) {
  if (!Busy()) TZelkPreviewImage::EndShapeDrag();  // What is held counts as work too.
  const bool loses = result != Accepted && !Busy() && HoldsWork(nesting_);
  if (!loses || AgreesToLoseResult()) TForm::done(result);
}

// The results.

void NestingForm::ShowStored(std::optional<int> index) {
  if (index) return ShowResult(*index);
  ShowOriginal();
  nesting_.NestingResults = {};
  ShowTexts();
}

void NestingForm::ShowLayout() {
  // The shape's menu, or an earlier result, may have made it a part again.
  if (hadContainer_ && !Choices()[SelectedLast()].UseShapeAsContainer) {
    hadContainer_ = false;
    Filling([this] { Use_Last_As_Container->setChecked(false); });
    preset_CB->PassOver(Use_Last_As_Container);
  }
  if (nesting_.Applied) ArrangeSheets(nesting_);
  picture_->ShowLayout();
  ShowTexts();
}

void NestingForm::ShowTexts() {
  NotPlaced->Show(nesting_.Applied ? LeftOutText(nesting_) : "");
  const TNestingResults& results = nesting_.NestingResults;
  ButtonPrev->setEnabled(!Busy() && results.Current > 0);
  ButtonNext->setEnabled(!Busy() && results.Current + 1 < std::ssize(results.Results));
  ShowState();
}

}  // namespace nesting
