#include "variable/table/TableEdits.h"

#include <algorithm>
#include <fstream>

#include "base/Message.h"
#include "base/Numbers.h"
#include "base/TextFile.h"
#include "base/Translate.h"
#include "bridge/HostState.h"

namespace variable {

bool IsTyped(const TVariableBase& table, const TVariableBase& filed) {
  if (table.ColCount() != filed.ColCount()) return table.ColCount() > 0;
  const int rows = std::max(table.RowCount(), filed.RowCount());  // The last ones may be empty.
  for (int column = 0; column < table.ColCount(); ++column) {
    if (table.GetColName(column) != filed.GetColName(column)) return true;
    for (int row = 0; row < rows; ++row) {
      if (table.GetCell(column, row) != filed.GetCell(column, row)) return true;
    }
  }
  return false;
}

bool AgreesToReplaceTyped() {
  return AskPerson(TranslateText("This table is saved in no file. Replace it?"), Buttons::kYesNo,
                   Answer::kYes) == Answer::kYes;
}

// Our files begin with the type of the first column, and are written in UTF-16.
static bool IsSavedHere(const std::filesystem::path& file) {
  char head[6] = {};
  std::ifstream(file, std::ios::binary).read(head, sizeof head);
  const TextFile start = DecodeText({head, sizeof head});
  return start.encoding == Encoding::kUtf16LittleEndian &&
         (start.text.starts_with("[") || start.text.starts_with("\"["));
}

bool OpenTable(TVariableBase& table, bool isTyped, const std::filesystem::path& file) {
  TVariableBase loaded;
  std::string why = TranslateText("The file does not exist.");
  std::error_code unknown;
  if (std::filesystem::exists(file, unknown) && loaded.LoadFromFile(file, &why)) {
    if (!IsSavedHere(file)) loaded.RemoveRowsBelowTheLastText();
    if (isTyped && !AgreesToReplaceTyped()) return false;
    table = std::move(loaded);
    return true;
  }
  ShowMessage(MessageKind::kWarning, TranslateText("Error opening file!") + "\r" + why);
  return false;
}

bool SaveTable(const TVariableBase& table, const std::filesystem::path& file) {
  std::string why;
  if (table.SaveToFile(file, &why)) return true;
  ShowError(why);
  return false;
}

// Below the last row the editor offers an empty one, which a number would make a label of its own.
static int LastRowInUse(const TVariableBase& table) {
  const int last = table.RowCount() - 1;
  return last > 0 && table.RowIsEmpty(last) && !table.RowIsEmpty(last - 1) ? last - 1 : last;
}

// The cursor may stand in a column of names.
static bool MayNumber(const TVariableBase& table, const CellBlock& cells,
                      const GeneratedCells& generated) {
  for (int column = cells.left; column <= cells.right; ++column) {
    for (int row = cells.top; row <= cells.bottom; ++row) {
      const std::string cell = table.GetCell(column, row);
      if (cell.empty() || generated.contains({column, row, cell})) continue;
      const std::string question =
          TranslateText("Replace the texts in column") + " \"" + table.GetColName(column) + "\"?";
      return AskPerson(question, Buttons::kYesNo, Answer::kYes) == Answer::kYes;
    }
  }
  return true;
}

void GenerateNumbers(TVariableBase& table, const CellBlock& block, const Generator& generator,
                     GeneratedCells& generated) {
  const bool all = generator.cells == NumberedCells::kAll;
  const bool toEnd = generator.cells == NumberedCells::kToEnd;
  const int first = all || generator.cells == NumberedCells::kFromStart ? 0 : block.top;
  int last = all || toEnd ? std::max(first, LastRowInUse(table)) : block.bottom;
  if (toEnd && generator.quantity > 0) last = first + generator.quantity - 1;
  if (!AgreesToCount(last + 1 - table.RowCount(), "Rows to create:") ||
      !MayNumber(table, {block.left, first, block.right, last}, generated))
    return;
  while (table.RowCount() <= last) table.AddRow();
  double steps = 0;
  for (int column = block.left; column <= block.right; ++column) {
    for (int row = first; row <= last; ++row) {
      // Nine decimals are more than can be typed, and make -0.3 + 3 * 0.1 a plain 0.
      const std::string number = FixedText(generator.start + steps++ * generator.increment, 9);
      const std::string text =
          generator.prefix + GeneralText(ReadNumber(number).value_or(0)) + generator.suffix;
      table.SetCell(column, row, text);
      generated.emplace(column, row, text);
    }
  }
}

void ReplaceInCells(TVariableBase& table, std::string_view find, std::string_view with) {
  if (find.empty()) return;
  for (int column = 0; column < table.ColCount(); ++column) {
    for (int row = 0; row < table.RowCount(); ++row) {
      std::string cell = table.GetCell(column, row);
      const std::size_t at = cell.find(find);
      if (at != std::string::npos) table.SetCell(column, row, cell.replace(at, find.size(), with));
    }
  }
}

void SetColumnTypes(TVariableBase& table, const CellBlock& block, int type) {
  for (int column = block.left; column <= block.right; ++column) {
    const int kept = type == ColTypeLinkFlag ? KindOf(table.GetColType(column)) : 0;
    table.SetColType(column, kept + type);
  }
}

TVariableBase TableOfImages(const std::vector<CollectedImage>& images, FileNames names) {
  TVariableBase table;
  table.AddCol("Image");
  table.SetColType(0, ColTypeImage);
  if (names != FileNames::kNone) table.AddCol("Filename");
  for (const auto& [file, ticked] : images) {
    if (!ticked) continue;
    table.AddRow();
    const int row = table.RowCount() - 1;
    table.SetCell(0, row, file.string());
    table.SetCell(1, row, (names == FileNames::kShort ? file.filename() : file).string());
  }
  return table;
}

}  // namespace variable
