// The merge copies the selection once for each row of the table, fills the copies of the assigned
// shapes from the row's cells, and lays the labels out on the pages.
#pragma once

#include <optional>

#include "base/Progress.h"
#include "variable/codes/CodeShapes.h"
#include "variable/merge/MadeLabels.h"
#include "variable/merge/PageLayout.h"
#include "variable/table/VariableClass.h"

namespace variable {

// The name of an undo step. It is fixed, because other tools may be started while the window stays
// open.
std::string VariablesStepName();

// What a column fills: a shape of the template, or some characters of a text.
struct Assignment {
  IVGShape shape = {};
  std::optional<VGTextRange> characters = {};
  std::string text = {};  // that of the shape when it was assigned
};

enum class TextKind { kArtistic, kParagraph, kGrowingParagraph };
enum class ImageFit { kLongestEdge, kStretch, kAsIs };

struct MergeSettings {
  int CopyCount = 1;
  bool ReplaceShapesWithText = false;
  TextKind textKind = TextKind::kGrowingParagraph;
  FitMode ArtisticTextFit = FitMode::kAsIs;
  ImageFit imageFit = ImageFit::kLongestEdge;
  bool CodeFitSize = false;  // Every code is stretched to both sides of its placeholder.
  CodeSettings codes = {};
  LayoutSettings layout = {};
};

// It tells the user what a merge lacks. There is one assignment for each column.
bool RequireTemplate(const TVariableBase& table, const std::vector<Assignment>& assignments);

// One undo step, or none when it is stopped. A cell that can't be shown leaves its placeholder in
// the label: the result tells the user of these rows, of those whose drawing was imported with
// something left out, whose letters the font lacks, or that push the crop marks off the plate, and
// of earlier labels under the new ones, which join `made`. It is empty when there are none.
std::string MergeVariableData(const TVariableBase& table,
                              const std::vector<Assignment>& assignments,
                              const MergeSettings& settings, MadeLabels& made, Progress& progress);

}  // namespace variable
