#include "costing/table/CostTable.h"

#include "base/Csv.h"
#include "base/Numbers.h"
#include "base/TextFile.h"
#include "base/Translate.h"

namespace costing {

std::vector<std::size_t> ShownColumns(const ColumnSwitches& switches) {
  std::vector<std::size_t> shown;
  for (std::size_t column = 0; column < switches.size(); ++column) {
    if (column < 2 || switches[column]) shown.push_back(column);
  }
  return shown;
}

void CostTable::Add(CostRow row) {
  totals.materialCost += row.materialCost;
  totals.serviceCost += row.serviceCost;
  rows.push_back(std::move(row));
}

std::array<std::string, kCostColumns.size()> CostTable::Cells(std::size_t line) const {
  if (line == rows.size()) return {};
  const bool ofShape = line < rows.size();
  const CostRow& row = ofShape ? rows[line] : totals;
  return {ofShape ? std::to_string(line + 1) : "",
          ofShape ? row.name : TranslateText("Common"),
          row.materialSize,
          row.materialName,
          AmountText(row.materialCost),
          row.serviceSize,
          row.serviceName,
          AmountText(row.serviceCost),
          AmountText(row.materialCost + row.serviceCost)};
}

// Rounding to ten digits first keeps the noise of measuring from deciding half a cent.
std::string AmountText(double amount) {
  return FixedText(ReadNumber(GeneralText(amount, 10)).value_or(amount), 2);
}

std::string CsvOf(const CostTable& table) {
  const std::vector<std::size_t> shown = ShownColumns(table.switches);
  std::vector<std::string> fields;
  for (const std::size_t column : shown)
    fields.push_back(column == 0 ? "" : TranslateText(kCostColumns[column].header));
  std::string text = CsvLine(fields) + "\r\n";
  for (std::size_t line = 0; line < table.LineCount(); ++line) {
    const auto cells = table.Cells(line);
    fields.clear();
    for (const std::size_t column : shown)
      fields.push_back(kCostColumns[column].isName ? AsPlainText(cells[column]) : cells[column]);
    text += CsvLine(fields) + "\r\n";
  }
  // The code page lacks the numero sign, which alone is no reason to leave it.
  const std::string bytes = Encode(text, Encoding::kCodePage);
  if (DecodeText(bytes).text == text) return "No." + bytes;
  return Encode(kCostColumns[0].header + text, Encoding::kUtf8WithMark);
}

}  // namespace costing
