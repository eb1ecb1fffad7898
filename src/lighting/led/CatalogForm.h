// The window in which the user keeps the catalogue, and the list that it shares with the LED
// window.
#pragma once

#include "base/Units.h"
#include "lighting/led/Catalog.h"
#include "ui/Form.h"
#include "ui/RowTable.h"

namespace lighting {

// A colour filter over the entries that pass it.
class CatalogList {
 public:
  explicit CatalogList(const TLedList& catalog) : catalog_(catalog) {}

  void AddTo(TForm& form, Rows rows, int leastRows);
  void Refilter();  // Afterwards no row is selected.
  int Color() const { return color_->currentIndex(); }
  std::optional<int> Chosen() const;  // an index of the catalogue
  void Choose(int index);             // An entry that the filter hides is not chosen.
  void ShowAll();
  RowTable* Table() const { return table_; }

 private:
  const TLedList& catalog_;
  std::vector<int> rows_;
  QComboBox* color_ = nullptr;
  RowTable* table_ = nullptr;
};

// Closing the window in any way saves the catalogue. Returns the ID of the entry into which a
// person has typed last; -1: none.
int ShowLEDCatalog(TLedList& catalog, const LengthUnit& unit);

}  // namespace lighting
