#include "output/gcode/GCodesForm.h"

#include "base/IniFile.h"
#include "base/SafeFile.h"
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "ui/LoadSelection.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/UnattendedStep.h"

namespace output {

namespace {

constexpr std::string_view kNoGap =
    "A part fills its opening exactly: leave a gap as wide as the cutter.";

std::string ConfigFile() { return SettingsFile("TGCodes/Config.ini"); }

std::string HeadName(int head) {
  if (head == kNoHead) return TranslateText("Do not process");
  return TranslateText("Head") + " #" + std::to_string(head + 1);
}

}  // namespace

TGCodes2021Fm::TGCodes2021Fm(GCodeSource source)
    : TForm("G-codes", {.saveOn = SaveOn::kNever, .keepsPlace = true, .size = {1098, 774}}),
      source_(std::move(source)),
      ColorHead(source_.ColorList.size()) {
  AddPicture(Column());
  Rows right = Column();
  AddMachineList(right);
  MethodPage = right.Pages("MethodPage");
  Rows main = right.Page(MethodPage, "Main");
  AddHeadList(main.Group("Head"));
  AddJobOptions(main.Group("Job options"));
  AddColorList(main.Group("Colors"));
  AddToolPage(right.Page(MethodPage, "Tools"));
  AddMachinePage(right.Page(MethodPage, "CNC parameters"));
  GCodeListView = right.Page(MethodPage, "G-code").Fill("GCodeListView", new RowTable(*this));
  Bar("ProgressBar1");
  ButtonGenerate = Action("ButtonGenerate", "Generate", [this] { ButtonGenerateClick(); });
  Action("ButtonExport", "Export", [this] { ButtonExportClick(); });
  Buttons(Close.Named("ButtonCancel"));

  GCodeListView->Show(
      [this] { return generated_ ? generated_->ProgramLines.Count() : 0; },
      [this](int row) { return TableRow{{std::string(generated_->ProgramLines.Line(row))}}; });
  On(MethodPage, [this] { MethodPageChange(); });
  ecUnits->StoredIn(ConfigFile(), "Main");
  SaveLoadFormSettings(*HideUnUsedColors, kLoad, ConfigFile(), "Main");
  FillLists();
}

void TGCodes2021Fm::Loaded() {
  const int last = static_cast<int>(machine_.all.size()) - 1;
  openedMachine_ = ReadSetting(ConfigFile(), "Main", "Selected", 0);
  CNCCBChange(std::clamp(openedMachine_, 0, last));
}

void TGCodes2021Fm::SaveSettings() {
  if (machine_.position != openedMachine_)
    IniWriteInteger(ConfigFile(), "Main", "Selected", machine_.position);
  SaveGCodeSettings(presets_, opened_);
}

void TGCodes2021Fm::AddHeadList(Rows group) {
  CNCHeadList = group.Add("CNCHeadList", {}, new RowTable(*this));
  CNCHeadList->SetLines(2);
  CNCHeadList->SetHeight(2, kHeads);
  const auto jobAt = [this](int row) {
    return PositionOf(job_.all, machine_.edited.JobIndex[machine_.edited.HeadAt(row)]);
  };
  CNCHeadList->Show([this] { return machine_.edited.HeadCount; },
                    [=, this](int row) {
                      const std::string head = HeadName(machine_.edited.HeadAt(row));
                      const auto job = jobAt(row);
                      return TableRow{{head + "\n" + (job ? job_.all[*job].Name : head)}};
                    });
  CNCHeadList->OnSelect = [=, this](int row) {
    shownHead_ = machine_.edited.HeadAt(row);
    JobNameCBChange(jobAt(row).value_or(-1));
  };
  const auto moveTo = [this](int position) {
    if (!CNCHeadList->Selected()) return;
    machine_.edited.MoveHead(*CNCHeadList->Selected(), position);
    CNCHeadList->Select(position);
  };
  CNCHeadList->Menu()->Item("Setfirst1", "Set first", [=] { moveTo(0); });
  CNCHeadList->Menu()->Item("Setlast1", "Set last",
                            [=, this] { moveTo(machine_.edited.HeadCount - 1); });
}

void TGCodes2021Fm::AddColorList(Rows group) {
  ColorListBox = group.Fill("ColorListBox", new RowTable(*this));
  ColorListBox->SetHeight(3, 8);
  ColorListBox->Show([this] { return static_cast<int>(ColorHead.size()); },
                     [this](int row) {
                       return TableRow{{HeadName(ColorHead[row])}, Swatch(source_.ColorList[row])};
                     });
  ColorListBox->OnOpen = [this](int row) { Highlight(source_.ColorList[row]); };
  HideUnUsedColors = group.Check("HideUnUsedColors", "Hide unused colors", true);
  On(HideUnUsedColors, [this] {
    SaveLoadFormSettings(*HideUnUsedColors, kSave, ConfigFile(), "Main");
    FillPreviewImage();
  });

  for (const int head : {0, 1, 2, 3, kNoHead}) {
    const std::string number = std::to_string(head + 1);
    QAction* item = ColorListBox->Menu()->Tick(
        head == kNoHead ? "Donotprocess1" : ("Head" + number + "1").c_str(),
        head == kNoHead ? "Do not process" : "Head #" + number,
        [=, this] {
          return ColorListBox->Selected() && ColorHead[*ColorListBox->Selected()] == head;
        },
        [=, this] {
          ColorHead[ColorListBox->Selected().value()] = head;
          ColorListBox->Refresh();
          FillPreviewImage();
        });
    ColorListBox->Menu()->OnOpening([=, this] {
      item->setVisible(head < machine_.edited.HeadCount);
      item->setEnabled(ColorListBox->Selected().has_value());
    });
  }
}

// No colour may stay with a head that is out of use: it would silently not be cut.
void TGCodes2021Fm::ShowHeads() {
  const int count = machine_.edited.HeadCount;
  for (int& head : ColorHead) head = std::min(head, count - 1);
  for (int head = count; head < kHeads; ++head) {
    if (DrawHead[head]->isChecked()) DrawOriginalShapes->setChecked(true);
  }
  ColorListBox->Refresh();
  CNCHeadList->Refresh();
  const auto order = std::span(machine_.edited.HeadOrder).first(count);
  const auto row = std::ranges::find(order, shownHead_) - order.begin();
  CNCHeadList->Select(row < count ? static_cast<int>(row) : 0);
  FillPreviewImage();
}

// The page of the tools opens with the job's own cutter. One that was chosen there stays until the
// job has got another one. Steps go on with the first head, and with the last cutter.
void TGCodes2021Fm::MethodPageChange() {
  const bool person = !UnattendedStep::SetsValue();
  if (!person) shownHead_ = machine_.edited.HeadAt(0);
  ShowHeads();
  const bool opensTools = MethodPage->currentIndex() == kToolPage;
  if (person && opensTools && jobToolBefore_ != job_.edited.ToolIndex) ShowJobTool();
}

GCodePlan TGCodes2021Fm::Plan() const {
  return CheckGCodeParameters(presets_, machine_.position, ColorHead);
}

void TGCodes2021Fm::ButtonGenerateClick() {
  const GCodePlan plan = Plan();
  Pause();
  std::optional<GCodeJob> job;
  RunBusy([&](Progress& progress) { job = GenerateGCode(source_, plan, progress); },
          ButtonGenerate);
  if (!job) return;
  generated_ = std::move(job);
  SimulationNodes.clear();
  SimulationScrollBar->setValue(0);
  GCodeListView->Refresh();
  FillPreviewImage();
  if (generated_->BadPathCount == 0) return;
  std::string message = TranslateText(texts::kBadShapes) + " (" +
                        std::to_string(generated_->BadPathCount) + ")\r" +
                        TranslateText(texts::kCheckResult);
  if (generated_->PartFillsOpening) message += "\r" + TranslateText(kNoGap);
  ShowError(message);
}

// Neither file nor simulation may be older than the numbers in the window. False: it was stopped.
bool TGCodes2021Fm::GenerateIfStale() {
  const auto fresh = [this] { return generated_ && generated_->plan == Plan(); };
  if (!fresh()) ButtonGenerateClick();
  return fresh();
}

void TGCodes2021Fm::ButtonExportClick() {
  if (!GenerateIfStale()) return;
  if (generated_->ProgramLines.Count() == 0) Refuse("Generate paths first.");
  const auto file =
      AskSave("SaveDialog1", {.filter = "CNC files (*.cnc)|*.cnc|NC files (*.nc)|*.nc",
                              .anyEnding = true,
                              .ending = ".cnc"});
  if (!file || file->empty()) return;
  WriteFileSafely(*file, Encode(generated_->ProgramLines.Text(), Encoding::kCodePage));
}

void StartGCodes(int) {
  TZelkShapes selection;
  if (!LoadSelectionViaCMXWithWaitWindow(selection) || selection.Shape.empty()) return;
  TGCodes2021Fm form(SourceOf(std::move(selection)));
  form.Run();
  Guarded([&] { form.SaveSettings(); });
}

}  // namespace output
