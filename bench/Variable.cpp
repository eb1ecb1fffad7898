// A thousand labels with a QR code as curves or a barcode as a picture, and a very long table.
#include <benchmark/benchmark.h>

#include "drawing/binding/HostTest.h"
#include "variable/merge/Merge.h"

namespace variable {

namespace {

TVariableBase Staff(int rows) {
  TVariableBase table;
  for (const char* name : {"Name", "[16]Web", "Room", "Department"}) table.AddCol(name);
  for (int row = 0; row < rows; ++row) {
    const std::string number = std::to_string(100000 + row);
    table.AddRow();
    table.SetCell(0, row, "Name " + number);
    table.SetCell(1, row, "https://example.com/" + number);
    table.SetCell(2, row, number);
    table.SetCell(3, row, "Signs and displays");
  }
  return table;
}

// The codes stand in the second column.
void MakeLabels(benchmark::State& state, const TVariableBase& table) {
  Progress unseen;
  for (auto _ : state) {
    state.PauseTiming();
    HostTest::NewDocument();
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    layer.CreateRectangle(0, 0, 60, 30);
    const std::vector<Assignment> assignments{
        {layer.CreateText(3, 12, "Name")}, {layer.CreateRectangle(37, 5, 57, 25)}, {}, {}};
    layer.Shapes().Select();
    state.ResumeTiming();
    MadeLabels made;
    MergeVariableData(table, assignments, {}, made, unseen);
  }
}

void LabelsWithQRCodes(benchmark::State& state) { MakeLabels(state, Staff(1000)); }
BENCHMARK(LabelsWithQRCodes)->Unit(benchmark::kMillisecond);

// These are pictures, as barcodes are by default.
void LabelsWithBarcodes(benchmark::State& state) {
  TVariableBase table = Staff(1000);
  table.SetColType(1, ColTypeBarcode);
  for (int row = 0; row < table.RowCount(); ++row)
    table.SetCell(1, row, std::to_string(400000100000 + row));
  MakeLabels(state, table);
}
BENCHMARK(LabelsWithBarcodes)->Unit(benchmark::kMillisecond);

// The window keeps a table that it has opened in a file of its own at once.
void OpenLongTable(benchmark::State& state) {
  const std::filesystem::path file =
      std::filesystem::temp_directory_path() / "zelk-bench-table.txt";
  TVariableBase table = Staff(100'000);
  table.SaveToFile(file);
  for (auto _ : state) {
    table.LoadFromFile(file);
    table.SaveToFile(file);
  }
  std::filesystem::remove(file);
}
BENCHMARK(OpenLongTable)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace variable
