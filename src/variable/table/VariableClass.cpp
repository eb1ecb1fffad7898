#include "variable/table/VariableClass.h"

#include <algorithm>
#include <optional>

#include "base/Numbers.h"
#include "base/SafeFile.h"
#include "base/TextFile.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "variable/Lines.h"
#include "variable/ReplaceAll.h"

namespace variable {

namespace {

// Where the quote stands that closes the field at the start of the text. Two quotes are one letter.
std::size_t ClosingQuote(std::string_view text) {
  std::size_t at = text.find('"', 1);
  while (at != std::string_view::npos && text.substr(at).starts_with("\"\"")) {
    at = text.find('"', at + 2);
  }
  return at;
}

// Whether the quotes at the start of the text enclose a whole field.
bool IsQuoted(std::string_view text, std::size_t closingQuote, char separator) {
  if (closingQuote == text.npos) return false;
  const std::string_view rest = text.substr(closingQuote + 1);
  return rest.empty() || rest[0] == separator || rest[0] == '\r' || rest[0] == '\n';
}

// Takes the fields of a row off the text, up to the end of its last line. Quotes that don't enclose
// a whole field belong to it, as in `"Red" door`. Within its quotes a field may have many lines.
std::vector<std::string> TakeFields(std::string_view& text, std::size_t index, char separator) {
  const char ends[] = {separator, '\r', '\n', '\0'};
  std::vector<std::string> fields;
  for (bool more = !text.empty() && text[0] != '\r' && text[0] != '\n'; more;) {
    const std::size_t closing = text.starts_with('"') ? ClosingQuote(text) : 0;
    const bool quoted = closing > 0 && IsQuoted(text, closing, separator);
    const bool isClosedHere =
        closing != text.npos && text.substr(0, closing).find_first_of("\r\n") == text.npos;
    if (!quoted && !isClosedHere && separator != '\t') {
      throw FaultInLine(index, TranslateText("A quotation mark is not closed."));
    }
    const std::size_t end = quoted ? closing + 1 : std::min(text.find_first_of(ends), text.size());
    fields.push_back(quoted ? ReplaceAll(text.substr(1, closing - 1), "\"\"", "\"")
                            : std::string(text.substr(0, end)));
    more = end < text.size() && text[end] == separator;
    text.remove_prefix(more ? end + 1 : end);
  }
  return fields;
}

// Whether each line is a row of a table that was saved without quotes: a field that runs on would
// leave a line with fewer separators than the others, or else SaveToFile quotes the first name.
bool AreRows(const std::vector<std::string_view>& lines, char separator) {
  const auto count = [&](std::string_view line) { return std::ranges::count(line, separator); };
  return !lines.empty() && count(lines[0]) > 0 && !lines[0].starts_with("\"[") &&
         std::ranges::all_of(lines, [&](auto line) { return count(line) == count(lines[0]); });
}

std::string Quoted(std::string_view field) { return '"' + ReplaceAll(field, "\"", "\"\"") + '"'; }

// Only what would be read as something else is written in quotes.
std::string FieldFor(const std::string& cell) {
  const std::size_t closing = cell.starts_with('"') ? ClosingQuote(cell) : 0;
  const bool isPlain = cell.find_first_of("\t\r\n") == cell.npos && closing != cell.npos &&
                       (closing == 0 || !IsQuoted(cell, closing, '\t'));
  return isPlain ? cell : Quoted(cell);
}

// In countries where the comma is no decimal point, spreadsheets part the cells by commas. Then the
// first line holds no other separator, but for names in quotes.
char SeparatorOfCsv(std::string_view text) {
  char separator = ';';
  while (true) {
    const std::size_t closing = text.starts_with('"') ? ClosingQuote(text) : text.npos;
    const bool quoted = std::ranges::any_of(std::string_view(";\t,"), [&](char candidate) {
      return IsQuoted(text, closing, candidate);
    });
    const std::size_t end = text.find_first_of(";\t,\r\n", quoted ? closing : 0);
    if (end == text.npos || text[end] == '\r' || text[end] == '\n') return separator;
    if (text[end] != ',') return ';';
    separator = ',';
    text.remove_prefix(end + 1);
  }
}

// The separator that each of the first lines has most often.
char SeparatorOf(const std::vector<std::string_view>& lines) {
  constexpr std::size_t kSampled = 11;
  const auto leastCount = [&](char separator) {
    std::optional<std::ptrdiff_t> least;
    for (std::size_t i = 0; i < std::min(lines.size(), kSampled); ++i) {
      const std::ptrdiff_t count = std::ranges::count(lines[i], separator);
      least = std::min(count, least.value_or(count));
    }
    return least;
  };
  return std::ranges::max({';', '\t', ','}, {}, leastCount);
}

}  // namespace

std::string TVariableBase::GetCell(int col, int row) const {
  return HasCol(col) && HasRow(row) ? columns_[col].cells[row] : "";
}

void TVariableBase::SetCell(int col, int row, std::string value) {
  if (HasCol(col) && HasRow(row)) columns_[col].cells[row] = std::move(value);
}

std::string TVariableBase::GetColName(int index) const {
  return HasCol(index) ? columns_[index].name : "";
}

void TVariableBase::SetColName(int index, std::string value) {
  if (HasCol(index)) columns_[index].name = std::move(value);
}

int TVariableBase::GetColType(int index) const { return HasCol(index) ? columns_[index].type : -1; }

void TVariableBase::SetColType(int index, int value) {
  if (HasCol(index)) columns_[index].type = value;
}

std::string TVariableBase::GetRowName(int index) const {
  return HasRow(index) ? FRowNames[index] : "";
}

void TVariableBase::SetRowName(int index, std::string value) {
  if (HasRow(index)) FRowNames[index] = std::move(value);
}

void TVariableBase::AddCol(std::string_view colName) {
  const std::size_t end = colName.find(']');
  const bool bracketed = colName.starts_with('[') && end != std::string_view::npos;
  const int type = bracketed ? ReadInteger(colName.substr(1, end - 1)).value_or(-1) : -1;
  if (type >= 0) colName.remove_prefix(end + 1);
  columns_.push_back({std::string(colName), std::max(type, ColTypeString),
                      std::vector<std::string>(FRowNames.size())});
}

void TVariableBase::RemoveCol(int index) {
  if (HasCol(index)) columns_.erase(columns_.begin() + index);
}

void TVariableBase::AddRow(std::string rowName) {
  FRowNames.push_back(std::move(rowName));
  for (Column& column : columns_) column.cells.emplace_back();
}

void TVariableBase::RemoveRow(int index, int count) {
  if (!HasRow(index)) return;
  count = std::clamp(count, 0, RowCount() - index);
  for (Column& column : columns_) {
    column.cells.erase(column.cells.begin() + index, column.cells.begin() + index + count);
  }
  FRowNames.resize(RowCount() - count);
  for (int row = 0; row < RowCount(); ++row) SetRowName(row, std::to_string(row + 1));
}

bool TVariableBase::RowIsEmpty(int index) const {
  return !HasRow(index) || std::ranges::all_of(columns_, [&](const Column& column) {
    return column.cells[index].empty();
  });
}

// Fields beyond the last column land in it, so it ends up with the line's last one. Empty ones
// don't: some programs end lines with a separator.
void TVariableBase::AddLine(std::size_t index, std::vector<std::string> fields) {
  constexpr std::size_t kMostCells = 50'000'000;
  if (index == 0) {
    for (const std::string& field : fields) AddCol(field);
    return;
  }
  if (columns_.empty() && !fields.empty()) {
    throw FaultInLine(0, TranslateText("The names of the columns are missing."));
  }
  if (index * columns_.size() > kMostCells) {
    throw FaultInLine(index, TranslateText("The table is too large."));
  }
  AddRow();
  for (std::size_t i = 0; i < fields.size(); ++i) {
    if (i >= columns_.size() && Trim(fields[i]).empty()) continue;
    columns_[std::min(i, columns_.size() - 1)].cells.back() = std::move(fields[i]);
  }
}

// Spreadsheets write them for cells that were used once.
void TVariableBase::RemoveRowsBelowTheLastText() {
  int used = RowCount();
  while (used > 0 && RowIsEmpty(used - 1)) --used;
  if (used > 0 && used < RowCount()) RemoveRow(used, RowCount() - used);
}

bool TVariableBase::LoadFromFile(const std::filesystem::path& file, std::string* why) {
  *this = {};
  try {
    if (!std::filesystem::exists(file)) return true;
    const bool isCsv = SameName(file.extension().string(), ".csv");
    const std::string text = ReadTableText(file);
    const char separator = isCsv ? SeparatorOfCsv(text) : '\t';
    const std::vector<std::string_view> lines = LinesOf(text);
    for (std::size_t i = 0; i < lines.size(); ++i) RequireText(lines[i], i);
    const bool areRows = !isCsv && AreRows(lines, separator);
    for (std::size_t i = 0; i < lines.size();) {
      std::string_view rest(lines[i].data(), areRows ? lines[i].end() : lines.back().end());
      AddLine(i, TakeFields(rest, i, separator));
      while (i < lines.size() && lines[i].data() <= rest.data()) ++i;
    }
    if (isCsv) RemoveRowsBelowTheLastText();
    return true;
  } catch (const std::runtime_error& fault) {
    if (why) *why = fault.what();
    *this = {};
    return false;
  }
}

bool TVariableBase::LoadFromFileOld(const std::filesystem::path& file) {
  *this = {};
  try {
    const std::string text = ReadTableText(file);
    std::vector<std::string_view> lines = LinesOf(text);
    std::erase(lines, "");
    const char separator = SeparatorOf(lines);
    for (std::size_t i = 0; i < lines.size(); ++i) {
      if (lines[i].ends_with(separator)) lines[i].remove_suffix(1);
      AddLine(i, SplitText(lines[i], separator));
    }
    return true;
  } catch (const std::runtime_error&) {
    *this = {};
    return false;
  }
}

bool TVariableBase::SaveToFile(const std::filesystem::path& file, std::string* why) const {
  if (file.empty()) return true;
  std::string text;
  const auto addLine = [&](const auto& fieldOf) {
    for (const Column& column : columns_) {
      text.append(&column == &columns_.front() ? "" : "\t").append(FieldFor(fieldOf(column)));
    }
    text += "\r\n";
  };
  addLine([](const Column& column) {
    return std::string("[").append(std::to_string(column.type)).append("]").append(column.name);
  });
  const int rows = RowCount() - (RowIsEmpty(RowCount() - 1) ? 1 : 0);
  for (int row = 0; row < rows; ++row) {
    addLine([row](const Column& column) { return column.cells[row]; });
  }
  const std::vector<std::string_view> lines = LinesOf(text);
  if (std::ssize(lines) > rows + 1 && AreRows(lines, '\t')) {
    const std::size_t end = text.find('\t');
    text.replace(0, end, Quoted(text.substr(0, end)));
  }
  try {
    WriteFileSafely(file, Encode(text, Encoding::kUtf16LittleEndian));
    return true;
  } catch (const std::runtime_error& fault) {
    if (why) *why = fault.what();
    return false;
  }
}

}  // namespace variable
