// The table of variable data: named columns of a type, named rows, a text in every cell.
//
// Its file is UTF-16 with tabs between the cells, and "[type]name" for each column in the first
// line. Columns and rows count from 0; outside the table nothing is read and nothing is changed.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace variable {

// A column's type is a kind, to which the link flag may be added.
inline constexpr int ColTypeString = 0;
inline constexpr int ColTypeImage = 1;
inline constexpr int ColTypeQRCode = 0x10;
inline constexpr int ColTypeBarcode = 0x100;
inline constexpr int ColTypeURL = 0x1000;
inline constexpr int ColTypeDataMatrix = 0x100000;
inline constexpr int ColTypeLinkFlag = 0x10000;
inline constexpr int ColTypeKindMask = 0xF0FFFF;
inline constexpr int ColTypeFlagMask = 0xF0000;

inline int KindOf(int type) { return type & ColTypeKindMask; }
inline bool IsLinked(int type) { return (type & ColTypeFlagMask) == ColTypeLinkFlag; }

class TVariableBase {
 public:
  int ColCount() const { return static_cast<int>(columns_.size()); }
  int RowCount() const { return static_cast<int>(FRowNames.size()); }

  std::string GetCell(int col, int row) const;
  void SetCell(int col, int row, std::string value);
  std::string GetColName(int index) const;
  void SetColName(int index, std::string value);
  int GetColType(int index) const;  // -1 outside the table
  void SetColType(int index, int value);
  std::string GetRowName(int index) const;
  void SetRowName(int index, std::string value);

  void AddCol(std::string_view colName);  // A leading "[16]" gives the type.
  void RemoveCol(int index);
  void AddRow(std::string rowName);
  void AddRow() { AddRow(std::to_string(RowCount() + 1)); }
  void RemoveRow(int index, int count = 1);  // Afterwards every row is named by its number.
  bool RowIsEmpty(int index) const;
  void RemoveRowsBelowTheLastText();  // Where all are empty, they stay.

  // A failure leaves the table empty, and gives `why` a sentence for the user. A missing file is an
  // empty table. The cells of a ".csv" file are parted by ";", and its last row is not empty, but
  // where all are.
  bool LoadFromFile(const std::filesystem::path& file, std::string* why = nullptr);
  // The older layout has no quotes, and ";", a tab or "," between its cells. It must exist.
  bool LoadFromFileOld(const std::filesystem::path& file);
  // Cells that would not read back as they are get quotes. An empty last row is left out.
  bool SaveToFile(const std::filesystem::path& file, std::string* why = nullptr) const;

  friend bool operator==(const TVariableBase&, const TVariableBase&) = default;

 private:
  struct Column {
    std::string name;
    int type = ColTypeString;
    std::vector<std::string> cells;
    friend bool operator==(const Column&, const Column&) = default;
  };

  bool HasCol(int index) const { return index >= 0 && index < ColCount(); }
  bool HasRow(int index) const { return index >= 0 && index < RowCount(); }
  void AddLine(std::size_t index, std::vector<std::string> fields);

  std::vector<Column> columns_;
  std::vector<std::string> FRowNames;
};

}  // namespace variable
