// The three kinds of preset of the G-code tool, and their files. A machine names the job of each
// head, and a job its tool, by their Index: that stays when presets are renamed, added or deleted.
// Lengths are millimetres.
#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "base/Message.h"
#include "base/Utf8.h"
#include "model/ZelkMath.h"

namespace output {

inline constexpr int kHeads = 4;

enum class Spindle { kClockwise, kCounterclockwise, kStill };
enum class CutDirection { kAsDrawn, kClockwise, kCounterclockwise };
enum class CutSide { kOnLine, kOutside, kInside };
enum class CutOrder { kAsDrawn, kChildParent };
enum class Entry { kPlunge, kZigZag };

struct TOneTool {
  std::string Name = "Tool #1";
  float ToolD = 3;
  float Speed = 7000;  // while it cuts
  bool SpeedUse = true;
  int RPM = 15000;
  Spindle RPMDirection = Spindle::kClockwise;
  float WorkingLength = 20;
  float UpSpeed = 10000;  // above the material
  bool UpSpeedUse = true;
  float UpDistance = 50;
  float ParkingDistance = 50;
  float FeedRate = 5000;  // on the way down
  bool FeedRateUse = true;
  int Index = 0;

  friend bool operator==(const TOneTool&, const TOneTool&) = default;
};

struct TOneJob {
  std::string Name = "Job #1";
  int ToolIndex = 0;
  float Depth = 0;
  int PassConut = 1;
  CutDirection PassDirection = CutDirection::kAsDrawn;
  CutSide ContourMethod = CutSide::kOnLine;
  CutOrder Sorting = CutOrder::kAsDrawn;
  int BridgeCount = 0;
  float BridgeLength = 0.1f;
  float BridgeThickness = 0.1f;
  Entry LeadIn = Entry::kPlunge;
  int Index = 0;

  friend bool operator==(const TOneJob&, const TOneJob&) = default;
};

struct TCNC {
  std::string Name = "CNC #1";
  TRectDbl TableSize = MakeRect({0, 0}, {1000, 1000});
  double TableGapX = 0;
  double TableGapY = 0;
  bool TableGapLock = false;
  int HeadCount = 1;
  std::array<int, kHeads> HeadOrder{0, 1, 2, 3};  // The heads in use come first.
  float TableTol = 0.1f;
  bool TableCusInCB = false;
  std::string TableCusInLines = {};  // joined by "|"
  bool TableCusEnCB = false;
  std::string TableCusEnLines = {};
  int Index = 0;
  std::array<int, kHeads> JobIndex{};  // by the number of the head

  TNodeSimple Gap() const { return {TableGapX, TableGapLock ? TableGapX : TableGapY}; }
  int HeadAt(int position) const { return std::clamp(HeadOrder[position], 0, kHeads - 1); }
  void PutHeadsInUseFirst();        // Call it after a change of HeadCount.
  void MoveHead(int from, int to);  // by their positions in the order

  friend bool operator==(const TCNC&, const TCNC&) = default;
};

// No list is ever empty.
struct GCodePresets {
  std::vector<TCNC> GCodeCNCs{TCNC()};
  std::vector<TOneJob> GCodeJobs{TOneJob()};
  std::vector<TOneTool> GCodeTools{TOneTool()};
};

GCodePresets LoadGCodeSettings();
// Saves the presets that have changed since they were opened. The others stay as another desk may
// have saved them meanwhile. Throws std::runtime_error.
void SaveGCodeSettings(GCodePresets presets, const GCodePresets& opened);

template <class Preset>
std::optional<int> PositionOf(const std::vector<Preset>& presets, int index) {
  const auto found = std::ranges::find(presets, index, &Preset::Index);
  if (found == presets.end()) return std::nullopt;
  return static_cast<int>(found - presets.begin());
}

// A name is that of a section in a file, so it must be fit for that, and the only one of its kind.
void RequireSectionName(std::string_view name);

template <class Preset>
bool IsTaken(const std::vector<Preset>& presets, std::string_view name) {
  return std::ranges::any_of(presets, [&](const Preset& one) { return SameName(one.Name, name); });
}

// A name that is taken gets a number.
template <class Preset>
void AppendPreset(std::vector<Preset>& presets, Preset added) {
  const std::string name = added.Name;
  for (int number = 2; IsTaken(presets, added.Name); ++number)
    added.Name = name + " " + std::to_string(number);
  presets.push_back(std::move(added));
}

// Calls `visit` with every Index by which others name presets of this kind.
template <class Preset>
void ForReferencesTo(auto& presets, const auto& visit) {
  if constexpr (std::is_same_v<Preset, TOneTool>) {
    for (auto& job : presets.GCodeJobs) visit(job.ToolIndex);
  } else if constexpr (std::is_same_v<Preset, TOneJob>) {
    for (auto& machine : presets.GCodeCNCs) std::ranges::for_each(machine.JobIndex, visit);
  }
}

// What names a deleted preset must not get the next one that is added.
template <class Preset>
int NextIndex(const GCodePresets& presets, const std::vector<Preset>& kind) {
  int last = std::ranges::max(kind, {}, &Preset::Index).Index;
  ForReferencesTo<Preset>(presets, [&](int named) { last = std::max(last, named); });
  return last + 1;
}

template <class Preset>
void AddPreset(GCodePresets& presets, std::vector<Preset>& kind, Preset copy,
               const std::string& name) {
  RequireSectionName(name);
  copy.Name = name;
  copy.Index = NextIndex(presets, kind);
  AppendPreset(kind, std::move(copy));
}

template <class Preset>
void RenamePreset(std::vector<Preset>& presets, int position, const std::string& name) {
  RequireSectionName(name);
  if (!SameName(presets[position].Name, name) && IsTaken(presets, name))
    Refuse("A preset of this name exists.");
  presets[position].Name = name;
}

}  // namespace output
