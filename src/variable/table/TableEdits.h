// What the user does to a table as a whole, or to a block of its cells.
#pragma once

#include <set>
#include <tuple>

#include "variable/table/VariableClass.h"

namespace variable {

inline constexpr const char* kTableFilter = "CSV, TXT|*.csv;*.txt";
inline constexpr const char* kImageFilter = "Images|*.jpg;*.bmp;*.png";

// Whether the table has other texts than `filed`, which is how a file holds it. The types of its
// columns are soon chosen again.
bool IsTyped(const TVariableBase& table, const TVariableBase& filed);
bool AgreesToReplaceTyped();

// These tell the user of a failure, and then return false. The table stays as it was. Of empty rows
// at the end of a file, only those are opened that were typed and saved here.
bool OpenTable(TVariableBase& table, bool isTyped, const std::filesystem::path& file);
bool SaveTable(const TVariableBase& table, const std::filesystem::path& file);

// All four sides belong to it.
struct CellBlock {
  int left = 0, top = 0, right = 0, bottom = 0;
};

enum class NumberedCells { kAll, kFromStart, kToEnd, kSelected };

struct Generator {
  NumberedCells cells = NumberedCells::kAll;
  double start = 1;
  double increment = 1;
  int quantity = 0;  // With kToEnd, so many rows are numbered, and added where they are missing.
  std::string prefix = {};
  std::string suffix = {};
};

// The column, the row and the text of each cell that got a number.
using GeneratedCells = std::set<std::tuple<int, int, std::string>>;

// The numbers run down each column of the block, and go on in the next one. Asks before they
// replace a text, but not where it was generated.
void GenerateNumbers(TVariableBase& table, const CellBlock& block, const Generator& generator,
                     GeneratedCells& generated);

// Replaces the first find in every cell.
void ReplaceInCells(TVariableBase& table, std::string_view find, std::string_view with);

// A kind takes the place of the whole type; the link flag is added to the kind.
void SetColumnTypes(TVariableBase& table, const CellBlock& block, int type);

struct CollectedImage {
  std::filesystem::path file;
  bool ticked = true;
};
enum class FileNames { kNone, kShort, kFull };
TVariableBase TableOfImages(const std::vector<CollectedImage>& images, FileNames names);

}  // namespace variable
