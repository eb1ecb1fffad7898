// The colours of a job, with a tick for those that are to be cut. The first row stands for all.
#pragma once

#include "base/Units.h"
#include "output/plot/PlotJob.h"
#include "ui/RowTable.h"

namespace output {

class ColorListView : public RowTable {
 public:
  // Calls `changed` when other colours are to be cut.
  ColorListView(TForm& form, PlotJob& job, std::function<void()> changed);

  void FillColorList(const LengthUnit& unit);

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  bool Ticked(int row) const;
  void Tick(int row, bool ticked);

  PlotJob& job_;
  std::function<void()> changed_;
};

}  // namespace output
