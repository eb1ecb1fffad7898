// The settings of the catalogue edition, and the window that edits them and the catalogue.
#pragma once

#include "costing/table/CostTable.h"

namespace costing {

struct CostOptions {
  ColumnSwitches ShowColumns = kAllColumns;
  CostUnits units = CostUnits::kInches;
  bool sortByName = true;  // It is only stored: the table is always sorted.
  bool showDuplicates = true;
  bool startNewFunction = true;  // The tool starts this edition, not that of the price lists.
};
CostOptions ReadCostOptions();

// It saves everything, however it is closed. True: the catalogue was changed.
bool ShowCatalogOptions();

}  // namespace costing
