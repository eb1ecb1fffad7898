// The lists and editors of machines, jobs and tools in the G-code window.
#include "base/Numbers.h"
#include "base/Translate.h"
#include "output/gcode/GCodesForm.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/UnattendedStep.h"

namespace output {

namespace {

ItemLook BoldFirstLine() { return {.boldTitle = true}; }

std::string Replaced(std::string text, char from, char to) {
  std::ranges::replace(text, from, to);
  return text;
}

// The break after a memo's last line begins no other line.
std::string JoinedLines(std::string memo) {
  if (memo.ends_with('\n')) memo.pop_back();
  return Replaced(std::move(memo), '\n', '|');
}

std::optional<std::string> AskName(const std::string& proposal) {
  const std::string name(Trim(AskText(TranslateText("Name"), proposal).value_or("")));
  return name.empty() ? std::nullopt : std::optional(name);
}

// The items are changed in place, because this also happens while the user chooses one.
template <class Preset, class SecondLine>
void FillList(QComboBox* list, const std::vector<Preset>& presets, const SecondLine& secondLine) {
  const QSignalBlocker quiet(list);
  const int count = static_cast<int>(presets.size());
  while (list->count() > count) list->removeItem(count);
  while (list->count() < count) list->addItem({});
  for (int i = 0; i < count; ++i) {
    list->setItemText(i, FromUtf8(presets[i].Name));
    list->setItemData(i, FromUtf8(secondLine(presets[i])), kSecondLineRole);
  }
  list->update();
}

}  // namespace

template <class Preset>
void TGCodes2021Fm::AddList(Rows rows, const char* name, Shelf<Preset>& shelf) {
  shelf.list = rows.Choice(name, BoldFirstLine(), {});
  On(shelf.list, [this, &shelf] {
    const int chosen = shelf.list->currentIndex();
    if (chosen != shelf.position || UnattendedStep::SetsValue()) (this->*shelf.show)(chosen);
  });
}

template <class Preset>
void TGCodes2021Fm::AddClick(Shelf<Preset>& shelf) {
  const std::string proposal = shelf.edited.Name + " (new)";
  const auto name = shelf.asksForName ? AskName(proposal) : proposal;
  if (!name) return;
  AddPreset(presets_, shelf.all, shelf.edited, *name);
  (this->*shelf.show)(static_cast<int>(shelf.all.size()) - 1);
}

template <class Preset>
void TGCodes2021Fm::DeleteClick(Shelf<Preset>& shelf) {
  if (shelf.all.size() < 2 || !AgreesToDelete(shelf.edited.Name)) return;
  shelf.all.erase(shelf.all.begin() + shelf.position);
  (this->*shelf.show)(std::min(shelf.position, static_cast<int>(shelf.all.size()) - 1));
}

template <class Preset>
void TGCodes2021Fm::EditClick(Shelf<Preset>& shelf) {
  const auto name = AskName(shelf.edited.Name);
  if (!name) return;
  RenamePreset(shelf.all, shelf.position, *name);
  shelf.edited.Name = *name;
  FollowValues();
}

template <class Preset>
void TGCodes2021Fm::AddListButtons(Rows rows, const std::string& stem, Shelf<Preset>& shelf) {
  const auto add = [&](const char* command, const QIcon& picture, auto click) {
    return rows.PictureButton((stem + command).c_str(), command, picture,
                              [this, click, &shelf] { (this->*click)(shelf); });
  };
  add("Add", Picture("Add"), &TGCodes2021Fm::AddClick<Preset>);
  auto* remove = add("Delete", Picture("Delete"), &TGCodes2021Fm::DeleteClick<Preset>);
  auto* edit = add("Edit", Sketch("<path d='M6 26l2-7L22 5l5 5l-14 14zM19 8l5 5'/>"),
                   &TGCodes2021Fm::EditClick<Preset>);
  EnableWhen({remove, edit}, [&shelf] { return shelf.position >= 0; });
}

void TGCodes2021Fm::AddMachineList(Rows rows) {
  Rows row = rows.Tiles(2);
  AddList(row, "CNCCB", machine_);
  auto* menu = new PopupMenu(*this);
  menu->Item("ProfileAdd", "Add", [this] {
    const auto before = std::pair(ColorHead, shownHead_);  // The copy has the same heads.
    AddClick(machine_);
    std::tie(ColorHead, shownHead_) = before;
    ShowHeads();
  });
  menu->Item("ProfileDelete", "Delete", [this] { DeleteClick(machine_); });
  menu->Item("ProfileEdit", "Edit", [this] { EditClick(machine_); });
  row.PictureButton("ButtonOptions", "Options", Picture("Options"), [=] { menu->OpenAtMouse(); });
}

void TGCodes2021Fm::AddJobOptions(Rows group) {
  TOneJob& job = job_.edited;
  Rows names = group.Tiles(4);
  AddList(names, "JobNameCB", job_);
  AddListButtons(names, "JobNameButton", job_);
  QTabWidget* pages = group.Pages("JobPage");
  EnableWhen(pages, [this] { return job_.position >= 0; });

  Rows cutting = group.Page(pages, "Tool");
  Rows toolRow = cutting.Tiles(2);
  JobToolIndex = toolRow.Choice("JobToolIndex", BoldFirstLine(), {});
  On(JobToolIndex, [this] {
    job_.edited.ToolIndex = tool_.all[JobToolIndex->currentIndex()].Index;
    FollowValues();
  });
  toolRow.PictureButton("SpeedButtonJobTool", "Tools", Picture("Options"), [this] {
    ShowJobTool();
    MethodPage->setCurrentIndex(kToolPage);
  });
  auto* method =
      cutting.Choice("JobContourMethod", BoldFirstLine(),
                     {"Plotting", "2D cutting outside", "2D cutting inside"}, &job.ContourMethod);
  for (int i = 1; i < method->count(); ++i)
    method->setItemData(i, Translated("Uses CDR interactive contour tool!"), kSecondLineRole);
  cutting.Length("JobDepth", "Depth", &job.Depth, {0, 100});
  cutting.Whole("JobPassCount", "Pass count", &job.PassConut, {1, 10});
  cutting.Choice("JobPassDirection", "Pass direction",
                 {"No change", "Clockwise", "Counterclockwise"}, &job.PassDirection);
  cutting.Choice("JobSorting", "Sequence", {"No sorting", "Child-parent"}, &job.Sorting);

  Rows bridges = group.Page(pages, "Bridge parameters");
  bridges.Whole("JobBridgeCount", "Count", &job.BridgeCount, {0, 1000});
  bridges.Length("JobBridgeLength", "Length", &job.BridgeLength, {0.1, 1000});
  bridges.Length("JobBridgeThickness", "Thickness", &job.BridgeThickness, {0.1, 1000});

  group.Page(pages, "Lead in")
      .Choice("JobLeadIn", "Lead in", {"No change", "Zig-Zag"}, &job.LeadIn);
}

void TGCodes2021Fm::AddToolPage(Rows page) {
  TOneTool& tool = tool_.edited;
  Rows names = page.Tiles(4);
  AddList(names, "ToolNameCB", tool_);
  AddListButtons(names, "ToolNameButton", tool_);
  page.Length("ToolD", "Diameter", &tool.ToolD, {0.5, 50});
  Rows feeds = page.Group("Feed rate");
  const auto addFeed = [&](const std::string& name, const char* caption, float* speed, bool* used) {
    Rows row = feeds.Row();
    auto* use = row.Check((name + "Use").c_str(), caption, used);
    ChooseWhenTyped(row.Length(name.c_str(), {}, speed, {1, 25000}), use);
  };
  addFeed("ToolSpeed", "Nominal speed", &tool.Speed, &tool.SpeedUse);
  addFeed("ToolSpeeUp", "Fast speed", &tool.UpSpeed, &tool.UpSpeedUse);
  addFeed("ToolFeedRate", "Plunge feed", &tool.FeedRate, &tool.FeedRateUse);
  page.Choice("ToolRPMDirection", "Rotation direction", {"CW", "CCW", "Do not rotate"},
              &tool.RPMDirection);
  page.Whole("ToolRPM", "RPM", &tool.RPM, {1, 100000});
  page.Length("ToolUpDistance", "Up distance", &tool.UpDistance, {0, 1000});
  page.Length("ToolParkingDistance", "Parking height", &tool.ParkingDistance, {0, 1000});
  page.Length("ToolWorkingLength", "Working length", &tool.WorkingLength, {0, 500})->hide();
}

void TGCodes2021Fm::AddMachinePage(Rows page) {
  TCNC& machine = machine_.edited;
  Rows table = page.Group("Table options");
  auto* width = table.Length("TableWidth", "Width", &machine.TableSize.Right, {50, 10000});
  auto* height = table.Length("TableHeight", "Height", &machine.TableSize.Top, {50, 10000});
  On(table.Choice("TableHeadCount", "Head count", {"1", "2", "3", "4"}, &headCountItem_),
     [this] { ShowHeads(); });
  Rows gap = table.Row();
  auto* gapX = gap.Length("TableGapX", "Gap X", &machine.TableGapX, {0, 200});
  auto* lock = gap.Toggle("TableGapLock", "Lock", Picture("Lock"), &machine.TableGapLock);
  auto* gapY = table.Length("TableGapY", "Gap Y", &machine.TableGapY, {0, 200});
  EnableWhen(gapY, lock, false);
  On({width, height, gapX, lock, gapY}, [this] { FillPreviewImage(); });
  table.Length("TableTol", "Tolerance", &machine.TableTol, {0.001, 1, 0.05});
  table.Check("TableCusInCB", "Initialization", &machine.TableCusInCB);
  table.Memo("TableCusInLines", {}, &startLines_);
  table.Check("TableCusEnCB", "File end", &machine.TableCusEnCB);
  table.Memo("TableCusEnLines", {}, &endLines_);
  ecUnits = table.Units("ecUnits", {"mm", "M", "inch", "CM"}, {3, 3, 1, 2});
}

// What the editors hold goes into the presets that they show.
void TGCodes2021Fm::ValuesChanged() {
  if (!showsPresets_) return;
  TCNC& machine = machine_.edited;
  machine.HeadCount = headCountItem_ + 1;
  machine.PutHeadsInUseFirst();
  machine.TableCusInLines = JoinedLines(startLines_);
  machine.TableCusEnLines = JoinedLines(endLines_);
  machine_.Keep();
  job_.Keep();
  tool_.Keep();
  FillLists();
  CNCHeadList->Refresh();
}

void TGCodes2021Fm::FillLists() {
  const auto diameter = [](const TOneTool& tool) { return "D" + FixedText(tool.ToolD, 3); };
  FillList(machine_.list, machine_.all, [](const TCNC&) { return ""; });
  FillList(job_.list, job_.all, [this](const TOneJob& job) {
    const auto tool = PositionOf(tool_.all, job.ToolIndex);
    return TranslateText("Tool") + ": " + (tool ? tool_.all[*tool].Name : "");
  });
  FillList(tool_.list, tool_.all, diameter);
  FillList(JobToolIndex, tool_.all, diameter);
}

void TGCodes2021Fm::ShowPresets() {
  ShowVariables();
  machine_.list->setCurrentIndex(machine_.position);
  job_.list->setCurrentIndex(job_.position);
  tool_.list->setCurrentIndex(tool_.position);
  JobToolIndex->setCurrentIndex(PositionOf(tool_.all, job_.edited.ToolIndex).value_or(-1));
}

void TGCodes2021Fm::CNCCBChange(int position) {
  machine_.Take(position);
  const TCNC& machine = machine_.edited;
  headCountItem_ = machine.HeadCount - 1;
  startLines_ = Replaced(machine.TableCusInLines, '|', '\n');
  endLines_ = Replaced(machine.TableCusEnLines, '|', '\n');
  showsPresets_ = true;
  ShowPresets();
  shownHead_ = machine.HeadAt(0);
  std::ranges::fill(ColorHead, shownHead_);
  ShowHeads();
  PCC->Fit();
}

// The job that is shown is always that of the selected head.
void TGCodes2021Fm::JobNameCBChange(int position) {
  job_.Take(position);
  const auto row = CNCHeadList->Selected();
  if (row && position >= 0)
    machine_.edited.JobIndex[machine_.edited.HeadAt(*row)] = job_.edited.Index;
  ShowPresets();
}

void TGCodes2021Fm::ToolNameCBChange(int position) {
  tool_.Take(position);
  jobToolBefore_ = job_.edited.ToolIndex;
  ShowPresets();
}

void TGCodes2021Fm::ShowJobTool() {
  if (const auto tool = PositionOf(tool_.all, job_.edited.ToolIndex)) ToolNameCBChange(*tool);
}

}  // namespace output
