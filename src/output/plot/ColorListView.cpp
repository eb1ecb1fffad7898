#include "output/plot/ColorListView.h"

#include <QKeyEvent>

#include "base/Numbers.h"
#include "ui/ColorField.h"

namespace output {

namespace {

// The size is cut to a thousandth of the unit.
std::string SizeText(JobUnits size, const LengthUnit& unit) {
  return GeneralText(std::trunc(static_cast<double>(size) / 10 / unit.millimetres) / 1000);
}

std::vector<TableCell> Cells(const TCMXRect& box, std::size_t paths, const LengthUnit& unit) {
  return {"", SizeText(box.Width(), unit), SizeText(box.Height(), unit), std::to_string(paths)};
}

}  // namespace

ColorListView::ColorListView(TForm& form, PlotJob& job, std::function<void()> changed)
    : RowTable(form, {{"Color", 90},
                      {"Width", 85, kNumbers},
                      {"Height", 85, kNumbers},
                      {"Sbp count", 85, kNumbers}}),
      job_(job),
      changed_(std::move(changed)) {
  setSelectionMode(ExtendedSelection);
  OnTick = [this](int row, bool ticked) {
    Tick(row, ticked);
    changed_();
  };
}

void ColorListView::FillColorList(const LengthUnit& unit) {
  const auto count = [this] { return 1 + static_cast<int>(job_.PlotColorOrder.size()); };
  Show(count, [this, unit](int row) -> TableRow {
    if (row == 0) {
      return {.cells = Cells(job_.PlotSelectionRect, job_.PlotRecords.size(), unit),
              .tick = Ticked(row),
              .bold = true};
    }
    const TCMXColorOneRec& color = job_.PlotColorOrder[row - 1];
    return {Cells(color.Rect, color.Shape.size(), unit), Swatch(color.Color), Ticked(row)};
  });
}

// Space turns the tick of the present row over, and the other selected rows follow it.
void ColorListView::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Space) return RowTable::keyPressEvent(event);
  const int present = std::max(currentIndex().row(), 0);
  const bool ticked = !Ticked(present);
  Tick(present, ticked);
  for (const QModelIndex& row : selectionModel()->selectedRows()) Tick(row.row(), ticked);
  Refresh();
  changed_();
}

bool ColorListView::Ticked(int row) const {
  if (row > 0) return job_.PlotColorOrder[row - 1].Enable;
  return std::ranges::all_of(job_.PlotColorOrder, &TCMXColorOneRec::Enable);
}

void ColorListView::Tick(int row, bool ticked) {
  if (row > 0) {
    job_.PlotColorOrder[row - 1].Enable = ticked;
  } else {
    for (TCMXColorOneRec& color : job_.PlotColorOrder) color.Enable = ticked;
  }
}

}  // namespace output
