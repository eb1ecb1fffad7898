// What a vinyl shop waits for: from the start of the tool to the plot file, and the preview while a
// job is dragged over it.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QMouseEvent>
#include <QWidget>

#include "base/IniFile.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"
#include "output/plot/Parameters.h"

namespace output {

namespace {

// A sheet of small stickers, a hundred in a row, made in no useful order.
void SelectStickers(ToolRun& run, int count) {
  run.Do([&] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    for (int i = 0; i < count; ++i) {
      const int place = i * 7919 % count;
      layer.CreateEllipse(place % 100 * 10, place / 100 * 10, 4, 3 + i % 3 * 0.5).ConvertToCurves();
    }
  });
  run.Select("all");
  IniWriteInteger(kCommonFile, "ShowDuplicates", "ShowDuplicates", 1);
  IniWriteInteger(kProfilesFile, "Stickers", "SortCombo", 2);
  IniWriteInteger(kProfilesFile, "Stickers", "SortBlockHeight", 30);
  IniWriteString(kPlottersFile, "FILE", "KnifeOffset", "0.25");
  IniWriteInteger(kPlottersFile, "FILE", "MediaHeightAuto", 1);
}

void CutPlotToFile(benchmark::State& state) {
  ToolRun run;
  SelectStickers(run, static_cast<int>(state.range(0)));
  for (auto _ : state) {
    run.Tool(1);
    run.Set("PrinterName", "FILE");
    run.Press("ButtonPLOT");
  }
}
BENCHMARK(CutPlotToFile)
    ->Arg(20000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

// One movement of the mouse, with the new picture; or, with 0, the picture when it is let go.
void CutPlotDrag(benchmark::State& state) {
  ToolRun run;
  SelectStickers(run, 10000);
  run.Tool(1);
  run.Set("PrinterName", "FILE");
  run.Do([&] {
    QWidget* preview = QApplication::activeModalWidget()->findChild<QWidget*>("PreviewSheet");
    const auto send = [&](QEvent::Type type, int x) {
      QMouseEvent event(type, QPointF(x, 100), QPointF(), Qt::LeftButton, Qt::LeftButton, {});
      QApplication::sendEvent(preview, &event);
    };
    send(QEvent::MouseButtonPress, 200);
    int step = 0;
    for (auto _ : state) {
      send(QEvent::MouseMove, 199 - ++step % 100);
      if (state.range(0) == 0) send(QEvent::MouseButtonRelease, 100);
      preview->repaint();
      if (state.range(0) == 0) send(QEvent::MouseButtonPress, 200);
    }
  });
  run.Press("ButtonClose");
}
BENCHMARK(CutPlotDrag)
    ->ArgName("held")
    ->Arg(1)
    ->Arg(0)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace

}  // namespace output
