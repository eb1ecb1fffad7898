// The page view with many shapes: what the user waits for at each picture while panning, zooming
// and working.
#include "desk/PageView.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QImage>
#include <QMouseEvent>
#include <QWheelEvent>

#include "base/Paths.h"
#include "bridge/DocumentJob.h"
#include "desk/ToolRun.h"

namespace {

// Rounded tiles and circles, side by side on a page of 2 x 1 m.
void Fill(int count) {
  // One job around all the shapes, so they enter the drawing as one change.
  const DocumentJob job("Fill");
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  // The page is twice as wide as high, so there are about twice as many columns as rows: 1000
  // shapes give 44 columns with a step of 45.5.
  const int columns = static_cast<int>(std::sqrt(2.0 * count));
  const double step = 2000.0 / columns;
  for (int i = 0; i < count; ++i) {
    const double x = i % columns * step;
    const double y = i / columns * step;
    // The radius of 0.4 steps makes circles as wide as the tiles, 0.8 steps, which leaves a fifth
    // of each step free.
    IVGShape shape = i % 2 ? layer.CreateEllipse(x + step / 2, y + step / 2, step * 0.4)
                           : layer.CreateRectangle(x, y, x + step * 0.8, y + step * 0.8);
    shape.Fill().SetColor(IVGColor::Rgb(i % 256, 120, 200));
  }
}

// A photo of 24 megapixels.
void ImportPhoto(int) {
  QImage photo(6000, 4000, QImage::Format_RGB32);
  for (int y = 0; y < photo.height(); ++y) {
    // Red and green rise slowly to 249, while qRgb keeps only the low byte of x * y. This gives
    // the fine detail that a plain gradient would lack.
    for (int x = 0; x < photo.width(); ++x) photo.setPixel(x, y, qRgb(x / 24, y / 16, x * y));
  }
  const std::filesystem::path file = ProductPath("C:/Zelk/photo.jpg");
  photo.save(file.c_str());
  const IVGShape shape = ActiveDocument().ActiveLayer().Import(file);
  // Keeps the ratio of 3 to 2 that the 6000 by 4000 pixels have.
  shape.SetSize(1500, 1000);
  shape.SetPosition(1000, 500);
}

// Holds a page view and touches it only inside run_.Do, destruction included, since Qt widgets
// belong to the GUI thread. The constructor leaves the first picture fully painted, so Measure
// starts from a finished view.
class Window {
 public:
  explicit Window(benchmark::State& state, void (*fill)(int) = Fill) {
    run_.Do([&] {
      desk::New(2000, 1000);
      fill(static_cast<int>(state.range(0)));
      view_ = std::make_unique<PageView>();
      view_->resize(1920, 1080);
      view_->show();
      view_->ShowDrawing();
    });
    run_.Do([&] {
      view_->repaint();
      view_->FinishPainting();
    });
  }
  ~Window() {
    run_.Do([&] { view_.reset(); });
  }

  // One picture an iteration. Painting goes on in the background, as it does for the user.
  void Measure(benchmark::State& state, const std::function<void(PageView&, int)>& change) {
    double worst = 0;
    run_.Do([&] {
      int frame = 0;
      // The whole loop runs inside one Do call, so handing work to the other thread is not counted
      // in each picture.
      for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        change(*view_, frame++);
        view_->repaint();
        // Taken before the events are handled, so the worst picture covers only the change and the
        // repaint. The time of the benchmark includes the events as well.
        worst = std::max(worst, timer.nsecsElapsed() / 1e6);
        // Lets events that wait in the queue reach the view between two pictures, which a loop in
        // this thread would otherwise hold up.
        QCoreApplication::processEvents();
      }
    });
    state.counters["worst_ms"] = worst;
  }

 private:
  // Declared before the view and so destroyed after it: the destructor still needs it to delete
  // the view.
  ToolRun run_;
  std::unique_ptr<PageView> view_;
};

void Wheel(PageView& view, double notches) {
  // Qt counts 120 units for a notch of the wheel, so half a notch is 60.
  QWheelEvent event({700, 500}, view.mapToGlobal(QPointF(700, 500)), {},
                    QPoint(0, static_cast<int>(notches * 120)), Qt::NoButton, Qt::NoModifier,
                    Qt::NoScrollPhase, false);
  QCoreApplication::sendEvent(&view, &event);
}

void Move(PageView& view, QEvent::Type type, QPointF place) {
  // In Qt a move is caused by no button, and the held ones are passed separately. So the middle
  // button counts as held throughout the drag.
  const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::MiddleButton;
  QMouseEvent event(type, place, view.mapToGlobal(place), button, Qt::MiddleButton, Qt::NoModifier);
  QCoreApplication::sendEvent(&view, &event);
}

void PanPage(benchmark::State& state) {
  Window window(state);
  window.Measure(state, [](PageView& view, int frame) {
    // The first picture zooms in and presses the button. It is never released, so all later moves
    // belong to one drag.
    if (frame == 0) {
      Wheel(view, 6);
      Move(view, QEvent::MouseButtonPress, {900, 500});
    }
    // Swings between 500 and 1300 across while it goes down by one pixel a picture. The 300
    // pictures end just before the modulo would jump back.
    Move(view, QEvent::MouseMove, {900 + 400 * std::sin(frame * 0.05), 500.0 + frame % 300});
  });
}
BENCHMARK(PanPage)
    ->Arg(1000)
    ->Arg(10000)
    ->Arg(100000)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(300);

void ZoomPage(benchmark::State& state) {
  Window window(state);
  // Twenty pictures in by half a notch each, then twenty out, so the scale keeps returning to its
  // start.
  window.Measure(state,
                 [](PageView& view, int frame) { Wheel(view, frame / 20 % 2 ? -0.5 : 0.5); });
}
BENCHMARK(ZoomPage)
    ->Arg(1000)
    ->Arg(10000)
    ->Arg(100000)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(300);

void MoveOneShape(benchmark::State& state) {
  Window window(state);
  window.Measure(state, [](PageView& view, int) {
    {
      // The inner block ends the job before the drawing is shown, so the view gets the completed
      // change.
      const DocumentJob job("Move");
      ActiveDocument().ActiveLayer().Shapes().Shape(1).Move(1, 0);
    }
    view.ShowDrawing();
  });
}
BENCHMARK(MoveOneShape)
    ->Arg(1000)
    ->Arg(10000)
    ->Arg(100000)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(50);

// Until the whole page is sharp.
void ZoomUntilSharp(PageView& view, int frame) {
  // A tiny change of scale, back and forth, asks for a new picture while the view stays almost the
  // same.
  view.ZoomBy(frame % 2 ? 1.01 : 1 / 1.01);
  view.repaint();
  // Waits for the painting in the background, which the other benchmarks leave running, so its
  // time counts here.
  view.FinishPainting();
}

// The temporary window lives until the end of the full expression, and so through the whole
// measurement.
void PaintWholePage(benchmark::State& state) { Window(state).Measure(state, ZoomUntilSharp); }
BENCHMARK(PaintWholePage)
    ->Arg(1000)
    ->Arg(10000)
    ->Arg(100000)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(5);

void PaintPhoto(benchmark::State& state) {
  Window(state, ImportPhoto).Measure(state, ZoomUntilSharp);
}
// The photo ignores the argument, but Window reads one from the state, so it has to be given.
BENCHMARK(PaintPhoto)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace
