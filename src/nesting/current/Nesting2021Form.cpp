// The window of the current generation of nesting.
#include "base/Translate.h"
#include "nesting/current/Nesting2021.h"
#include "nesting/current/Nesting2021View.h"
#include "nesting/session/NestingForm.h"

namespace nesting {

namespace {

// Containers don't count: they have their places from the beginning.
bool HasPlaces(const Nesting& nesting) {
  for (int i = 0; i < nesting.Count(); ++i)
    if (nesting.layout.Place[i].placed && !nesting.job.IsContainer(i)) return true;
  return false;
}

}  // namespace

class TNesting2021Fm : public NestingForm {
 public:
  explicit TNesting2021Fm(Nesting& nesting);

  void ValuesChanged() override;

 private:
  void AddMultiply(Rows options);

  void Nest(Progress& progress, const std::function<void()>& afterRun) override {
    ApplyNesting(nesting_, progress, afterRun);
  }
  void ShowOriginal() override;
  void ShowResult(int index) override;
  void ShowState() override;
  UserClickArr& Choices() override { return nesting_.job.ShapeOptions; }
  void ContainerChosen(int) override;

  QToolButton* ButtonDelete;
};

TNesting2021Fm::TNesting2021Fm(Nesting& nesting)
    : NestingForm(nesting, {.keepsPlace = true, .size = {1000, 800}}) {
  auto* picture = new DragPicture(*this, nesting);
  picture->OnDropped = [this] {
    KeepInResult(nesting_, true);
    ShowTexts();
  };
  AddPicture(Column(), "PCC", picture);
  ButtonDelete = AddHistoryButton("ButtonNestingResultDelete", "-", [this] {
    TNestingResults& results = nesting_.NestingResults;
    if (!AgreesToDelete(TranslateText("Result") + " " + std::to_string(results.Current + 1)))
      return;
    results.Results[results.Current].Enabled = false;
    ShowStored(NextResult(results, 1));
  });

  Rows settings = Column();
  QTabWidget* pages = AddPresetsAndMain(settings, {});
  Rows page = settings.Page(pages, "Layout");
  Rows layout = page.Group("Layout");
  AddSheetOrder(layout, {"Put selection on page"});
  AddOutput(layout);
  AddExactDistance(page);
  Rows multiply = settings.Page(pages, "Multiply");
  AddMultiply(multiply.Group("Options"));
  pages->setTabVisible(pages->indexOf(multiply), false);  // its values are kept with the presets

  preset_CB->Menu()->addSeparator();
  AddOptionItems(*preset_CB->Menu(), "TakeColorFro");
  AddShapeItemsAndButtons();
}

void TNesting2021Fm::AddMultiply(Rows options) {
  options.Whole("MultiplyCount", "Count", 1, {1, 100});
  options.Check("MultiplyFill", "Fill");
  options.Choice("MultiplyRowShift", "With row shift", {"Auto", "Yes", "No"});
}

// As long as nothing has been nested, the picture shows the sheet that the settings describe.
void TNesting2021Fm::ValuesChanged() {
  nesting_.job.NestParams = Parameters();
  FollowContainerBox();
  if (!HasPlaces(nesting_)) BuildContainerSheets(nesting_);
  ShowLayout();
}

void TNesting2021Fm::ContainerChosen(int) {
  BuildContainerSheets(nesting_);
  ShowLayout();
}

void TNesting2021Fm::ShowOriginal() {
  if (!nesting_.Applied && !FixedShapesMode(nesting_)) return;
  if (HasPlaces(nesting_)) KeepAsResult(nesting_);
  nesting::ShowOriginal(nesting_, LastIsContainer());
  ShowLayout();
}

void TNesting2021Fm::ShowResult(int index) {
  if (HasPlaces(nesting_)) KeepAsResult(nesting_);
  nesting::ShowResult(nesting_, index);
  nesting_.job.NestParams = Parameters();
  ShowLayout();
}

void TNesting2021Fm::ShowState() {
  StatusText->Show(nesting_.Applied ? CountsText(nesting_) + "     " + TimeText(nesting_) : "");
  const std::size_t count = nesting_.NestingResults.Results.size();
  for (QToolButton* button : {ButtonPrev, ButtonNext, ButtonDelete}) button->setVisible(count > 1);
  ButtonClear->setVisible(count > 1 || FixedShapesMode(nesting_));
  ButtonBest->setVisible(count > 0);
}

void StartNesting2021(int subIndex) {
  TZelkShapes shapes;
  if (!LoadSelectionToNest(shapes, 1)) return;
  Nesting nesting = StartNesting(std::move(shapes));
  TNesting2021Fm(nesting).Start(subIndex);
}

}  // namespace nesting
