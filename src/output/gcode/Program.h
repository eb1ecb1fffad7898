// Writes the G-code for paths that are ready to be cut: passes, ramps, bridges and the way between.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Parallel.h"
#include "model/ShapesClass.h"
#include "output/gcode/Presets.h"

namespace output {

// A million lines are kept as one text, in which each ends with CR LF.
class ProgramText {
 public:
  void Reserve(std::size_t lines);
  void AddLine(std::initializer_list<std::string_view> parts);
  int Count() const { return static_cast<int>(starts_.size()); }
  std::string_view Line(int index) const;
  const std::string& Text() const { return text_; }

 private:
  std::string text_;
  std::vector<std::size_t> starts_;
};

inline constexpr int kWithoutBridges = 1;  // the Tag of paths beside which no part comes loose

struct HeadWork {
  int number;  // from 0
  const TOneJob& job;
  const TOneTool& tool;
  const TZelkShapes& paths;  // Their flattening is written.
};

// Without a head the program is empty. Stopped work leaves it unfinished.
ProgramText WriteGCodeProgram(const TCNC& machine, std::span<const HeadWork> heads,
                              Progress& progress, BarStretch stretch);

}  // namespace output
