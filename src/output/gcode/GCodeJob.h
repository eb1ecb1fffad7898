// From the selection and the presets to the paths of each head and the program for the machine.
// The origin is the lower left corner of the table, and Z is 0 on the surface of the material.
#pragma once

#include <optional>
#include <vector>

#include "base/Progress.h"
#include "model/ShapesClass.h"
#include "output/gcode/Presets.h"
#include "output/gcode/Program.h"

namespace output {

inline constexpr int kNoHead = -1;

struct GCodeSource {
  TZelkShapes SourceShapes;    // Their box starts at the origin.
  std::vector<int> ColorList;  // the colours of their outlines, in the order of the first use

  std::optional<int> FindColor(int packed) const;  // its position in the list
};
GCodeSource SourceOf(TZelkShapes selection);

// Everything that the user has set and on which a program depends.
struct GCodePlan {
  struct Head {
    int number = 0;  // from 0
    TOneJob job;
    TOneTool tool;
    friend bool operator==(const Head&, const Head&) = default;
  };
  TCNC machine;
  std::vector<Head> heads;     // those in use, in the order in which they work
  std::vector<int> ColorHead;  // for each colour the number of its head, or kNoHead
  friend bool operator==(const GCodePlan&, const GCodePlan&) = default;
};

// Refuses a machine whose jobs or tools are missing, or have numbers that would do harm.
GCodePlan CheckGCodeParameters(const GCodePresets& presets, int machine,
                               std::vector<int> colorHead);

struct GCodeJob {
  GCodePlan plan;
  std::array<TZelkShapes, kHeads> HeadPaths =
      {};                         // by number; flattened as they are in the program
  ProgramText ProgramLines = {};  // empty when no head has a path
  int BadPathCount = 0;           // see BadPaths
  bool PartFillsOpening = false;
};

// Gives nothing when the user has stopped it.
std::optional<GCodeJob> GenerateGCode(const GCodeSource& source, const GCodePlan& plan,
                                      Progress& progress);

}  // namespace output
