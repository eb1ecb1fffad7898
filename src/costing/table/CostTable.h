// The table of both editions of the cost calculator, as texts: on the screen and in a file.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "costing/Common.h"

namespace costing {

struct CostColumn {
  const char* header;
  int width;  // the least, in pixels at 100 percent
  bool isName = false;
};
inline constexpr std::array<CostColumn, 9> kCostColumns{{{"№", 40},
                                                         {"Material", 100, true},
                                                         {"M.Size", 60},
                                                         {"M.Name", 100, true},
                                                         {"M.Cost", 60},
                                                         {"S.Size", 60},
                                                         {"S.Name", 100, true},
                                                         {"S.Cost", 60},
                                                         {"Total", 80}}};
inline constexpr std::size_t kServiceCostColumn = 7;

using ColumnSwitches = std::array<bool, kCostColumns.size()>;
inline constexpr ColumnSwitches kAllColumns{true, true, true, true, true, true, true, true, true};
std::vector<std::size_t> ShownColumns(const ColumnSwitches& switches);  // always the first two

struct CostRow {
  std::string name = {};
  std::optional<int> color = {};  // Only the rows of shapes have one.
  bool marked = false;            // The block is too large for its material.
  std::string materialSize = {};
  std::string materialName = {};
  double materialCost = 0;
  std::string serviceSize = {};
  std::string serviceName = {};
  double serviceCost = 0;
  bool tookTime = false;
};

struct CostTable {
  std::vector<CostRow> rows;
  CostRow totals;
  ColumnSwitches switches = kAllColumns;
  CostUnits units = CostUnits::kMetres;

  void Add(CostRow row);  // Its costs join the totals, unrounded.

  // The lines below the header: the rows, an empty one, and the totals.
  std::size_t LineCount() const { return rows.size() + 2; }
  std::array<std::string, kCostColumns.size()> Cells(std::size_t line) const;
};

std::string AmountText(double amount);  // two decimals

// The bytes of the file: in the code page, unless a name needs UTF-8.
std::string CsvOf(const CostTable& table);

}  // namespace costing
