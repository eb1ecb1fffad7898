#include "output/gcode/Presets.h"

#include <limits>

#include "base/IniFields.h"
#include "base/Paths.h"

namespace output {

static void ForFields(TCNC& machine, const auto& visit) {
  visit("TableWidth", machine.TableSize.Right);
  visit("TableHeight", machine.TableSize.Top);
  visit("TableGapX", machine.TableGapX);
  visit("TableGapY", machine.TableGapY);
  visit("TableGapLock", machine.TableGapLock);
  visit("TableTol", machine.TableTol);
  visit("TableCusInCB", machine.TableCusInCB);
  visit("TableCusInLines", machine.TableCusInLines);
  visit("TableCusEnCB", machine.TableCusEnCB);
  visit("TableCusEnLines", machine.TableCusEnLines);
  visit("TableHeadCount", machine.HeadCount);
  for (int k = 0; k < kHeads; ++k)
    visit("TableHeadOrder" + std::to_string(k), machine.HeadOrder[k]);
  visit("Index", machine.Index);
  for (int k = 0; k < kHeads; ++k) visit("JobIndex" + std::to_string(k), machine.JobIndex[k]);
}

static void ForFields(TOneJob& job, const auto& visit) {
  visit("ToolIndex", job.ToolIndex);
  visit("Depth", job.Depth);
  visit("PassConut", job.PassConut);
  visit("PassDirection", job.PassDirection);
  visit("ContourMethod", job.ContourMethod);
  visit("Sorting", job.Sorting);
  visit("BridgeCount", job.BridgeCount);
  visit("BridgeLength", job.BridgeLength);
  visit("BridgeThickness", job.BridgeThickness);
  visit("LeadIn", job.LeadIn);
  visit("Index", job.Index);
}

static void ForFields(TOneTool& tool, const auto& visit) {
  visit("Speed", tool.Speed);
  visit("SpeedUse", tool.SpeedUse);
  visit("ToolD", tool.ToolD);
  visit("RPM", tool.RPM);
  visit("RPMDirection", tool.RPMDirection);
  visit("WorkingLength", tool.WorkingLength);
  visit("UpSpeed", tool.UpSpeed);
  visit("UpSpeedUse", tool.UpSpeedUse);
  visit("UpDistance", tool.UpDistance);
  visit("ParkingDistance", tool.ParkingDistance);
  visit("FeedRate", tool.FeedRate);
  visit("FeedRateUse", tool.FeedRateUse);
  visit("Index", tool.Index);
}

namespace {

constexpr int kLargestIndex = std::numeric_limits<int>::max() / 2;  // There is room for more.

std::filesystem::path PresetFile(std::string_view name) {
  return ProductPath("C:/Zelk/Zelk/ini/TGCodes/" + std::string(name));
}

template <class Preset>
int IndexOrFirst(const std::vector<Preset>& presets, int index) {
  return PositionOf(presets, index) ? index : presets.front().Index;
}

// `fillIn` sets what a preset names when its file doesn't tell.
template <class Preset>
std::vector<Preset> LoadPresets(std::string_view file, const auto& fillIn) {
  IniFile ini;
  try {
    ini = IniFile::Read(PresetFile(file));
  } catch (const std::runtime_error&) {
    // The tool works with the defaults, and the file is not written over.
  }
  std::vector<Preset> presets;
  int nextIndex = 0;
  for (const std::string& section : ini.Sections()) {
    Preset& preset = presets.emplace_back();
    preset.Name = section;
    preset.Index = nextIndex;
    fillIn(preset);
    preset = ReadFields(ini, section, preset);
    preset.Index = std::clamp(preset.Index, 0, kLargestIndex);
    nextIndex = std::max(nextIndex, preset.Index) + 1;
  }
  if (presets.empty()) fillIn(presets.emplace_back());
  return presets;
}

// Two desks give the same Index to what they add. `free` is the first one that the stored presets
// neither have nor name.
template <class Preset>
void KeepIndexesApart(GCodePresets& presets, std::vector<Preset>& kind,
                      const std::vector<Preset>& opened, int free) {
  for (Preset& added : kind) {
    const int old = added.Index;
    if (PositionOf(opened, old) || old >= free) continue;
    added.Index = std::max(NextIndex(presets, kind), free);
    ForReferencesTo<Preset>(presets, [&](int& index) {
      if (index == old) index = added.Index;
    });
  }
}

// What was changed here goes into the list that is stored by now. Presets are known by their Index.
template <class Preset>
std::vector<Preset> Joined(const std::vector<Preset>& presets, const std::vector<Preset>& opened,
                           const std::vector<Preset>& stored) {
  if (presets == opened) return stored;
  if (stored == opened) return presets;
  std::vector<Preset> joined;
  for (const Preset& preset : presets) {
    const auto before = PositionOf(opened, preset.Index), now = PositionOf(stored, preset.Index);
    if (!before || preset != opened[*before])
      AppendPreset(joined, preset);
    else if (now)
      AppendPreset(joined, stored[*now]);
  }
  for (const Preset& preset : stored) {
    if (!PositionOf(opened, preset.Index)) AppendPreset(joined, preset);
  }
  return joined.empty() ? presets : joined;
}

template <class Preset>
void SavePresets(std::string_view name, const std::vector<Preset>& presets,
                 const std::vector<Preset>& stored) {
  const std::filesystem::path file = PresetFile(name);
  if (presets == stored && std::filesystem::exists(file)) return;
  IniFile ini = IniFile::Read(file);
  for (const std::string& section : ini.Sections()) ini.Erase(section);
  for (const Preset& preset : presets) SetFields(ini, preset.Name, preset);
  ini.Write();
}

}  // namespace

void TCNC::PutHeadsInUseFirst() {
  std::ranges::stable_partition(HeadOrder, [this](int head) { return head < HeadCount; });
}

void TCNC::MoveHead(int from, int to) {
  for (; from < to; ++from) std::swap(HeadOrder[from], HeadOrder[from + 1]);
  for (; from > to; --from) std::swap(HeadOrder[from], HeadOrder[from - 1]);
}

GCodePresets LoadGCodeSettings() {
  GCodePresets presets;
  auto& [machines, jobs, tools] = presets;
  tools = LoadPresets<TOneTool>("Tool.ini", [](const TOneTool&) {});
  jobs = LoadPresets<TOneJob>(
      "Job.ini", [&](TOneJob& job) { job.ToolIndex = IndexOrFirst(tools, job.ToolIndex); });
  machines = LoadPresets<TCNC>(
      "CNC.ini", [&](TCNC& machine) { machine.JobIndex.fill(IndexOrFirst(jobs, machine.Index)); });
  for (TOneJob& job : jobs) job.ToolIndex = std::min(job.ToolIndex, kLargestIndex);
  for (TCNC& machine : machines) {
    machine.TableSize = MakeRect({0, 0}, {machine.TableSize.Right, machine.TableSize.Top});
    machine.HeadCount = std::clamp(machine.HeadCount, 1, kHeads);
    machine.PutHeadsInUseFirst();
    for (int& job : machine.JobIndex) job = std::clamp(job, 0, kLargestIndex);
  }
  return presets;
}

void SaveGCodeSettings(GCodePresets presets, const GCodePresets& opened) {
  const GCodePresets stored = LoadGCodeSettings();
  auto& [machines, jobs, tools] = presets;
  KeepIndexesApart(presets, tools, opened.GCodeTools, NextIndex(stored, stored.GCodeTools));
  KeepIndexesApart(presets, jobs, opened.GCodeJobs, NextIndex(stored, stored.GCodeJobs));
  KeepIndexesApart(presets, machines, opened.GCodeCNCs, NextIndex(stored, stored.GCodeCNCs));
  SavePresets("CNC.ini", Joined(machines, opened.GCodeCNCs, stored.GCodeCNCs), stored.GCodeCNCs);
  SavePresets("Job.ini", Joined(jobs, opened.GCodeJobs, stored.GCodeJobs), stored.GCodeJobs);
  SavePresets("Tool.ini", Joined(tools, opened.GCodeTools, stored.GCodeTools), stored.GCodeTools);
}

void RequireSectionName(std::string_view name) {
  if (name.find_first_of("]\r\n") != name.npos) Refuse("This name can't be used.");
}

}  // namespace output
