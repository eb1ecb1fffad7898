// Computing with shapes, reading them from the drawing, and showing them in a tool window.
#include <benchmark/benchmark.h>

#include <cmath>

#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "desk/BesideWindows.h"
#include "drawing/binding/HostTest.h"
#include "ui/Preview.h"

namespace {

// A round letter with a hole: two closed paths of smooth curves.
TZelkOneShape Letter(TNodeSimple at, double size) {
  TZelkOneShape shape;
  // The outer edge has a radius of half the size, the hole a quarter.
  for (const double radius : {size / 2, size / 4}) {
    TZelkOnePath path;
    constexpr int kCurves = 12;
    // The point at an angle and a distance from the centre of the letter.
    const auto node = [&](double turn, double r) {
      return at + TNodeSimple{std::cos(turn), std::sin(turn)} * r;
    };
    constexpr double kStep = 2 * 3.141592653589793 / kCurves;
    for (int i = 0; i < kCurves; ++i) {
      // The modulo brings the end of the last curve back to angle 0 instead of a full turn, whose
      // sine is not exactly zero in floating point. So the path ends exactly where it began.
      path.AddSegment(TZelkOneSegment::MakeCurve(
          node(i * kStep, radius), node((i + 0.3) * kStep, radius * 1.1),
          node((i + 0.7) * kStep, radius * 1.1), node((i + 1) % kCurves * kStep, radius)));
    }
    shape.AddPath(std::move(path));
  }
  return shape;
}

TZelkShapes Page(int letters) {
  TZelkShapes shapes;
  // About as many rows as columns: 5000 letters stand in rows of 70. Rounding down is harmless,
  // since the rest goes into further rows.
  const int row = static_cast<int>(std::sqrt(letters));
  for (int i = 0; i < letters; ++i) {
    // The control points lie at 1.1 times the radius, so a letter of size 5 is at most 5.5 wide
    // and does not touch its neighbour 6 further on.
    shapes.AddShape(Letter({i % row * 6.0, i / row * 8.0}, 5));
  }
  return shapes;
}

void FlattenAndMeasure(benchmark::State& state) {
  TZelkShapes page = Page(static_cast<int>(state.range(0)));
  for (auto _ : state) {
    page.ApproximateShapes();
    double sum = 0;
    for (const TZelkOneShape& shape : page.Shape) {
      for (const TZelkOnePath& path : shape.Curve.Path) sum += path.Length() + path.Area();
    }
    // Keeps the compiler from dropping the lengths and areas, whose sum nobody reads.
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(FlattenAndMeasure)->Arg(5000)->Unit(benchmark::kMillisecond);

// Letters inside one large frame.
TZelkShapes FramedPage(int contours) {
  // A letter has two contours, so 10,000 contours are 5000 letters, and the frame comes on top.
  TZelkShapes shapes = Page(contours / 2);
  const TRectDbl box = shapes.BoundBox();
  // Top is the larger value here, as y grows upwards, so adding to it and subtracting from Bottom
  // widens the frame by 1 on each side. All letters then lie inside it, which makes three levels:
  // frame, letter, hole.
  shapes.AddShapeRectangle({box.Left - 1, box.Top + 1, box.Right + 1, box.Bottom - 1});
  return shapes;
}

void FixDirections(benchmark::State& state) {
  const TZelkShapes page = FramedPage(static_cast<int>(state.range(0)));
  for (auto _ : state) {
    state.PauseTiming();
    // The call changes the shapes. Without a fresh copy the later passes would get paths whose
    // directions are already right. The copy itself is not timed.
    TZelkShapes shapes = page;
    state.ResumeTiming();
    shapes.FixDirections(true);
  }
}
// Four times the contours: about four times the time means linear growth, sixteen times means
// quadratic.
BENCHMARK(FixDirections)->Arg(10000)->Arg(40000)->Unit(benchmark::kMillisecond);

void NestingDepth(benchmark::State& state) {
  TZelkShapes page = FramedPage(static_cast<int>(state.range(0)));
  for (auto _ : state) page.CalculateParentCount();
}
BENCHMARK(NestingDepth)->Arg(10000)->Arg(40000)->Unit(benchmark::kMillisecond);

// A traced outline: short curves round a circle, in and out.
TZelkOnePath Traced(int segments, double phase) {
  TZelkOnePath path;
  const auto node = [&](int i) {
    // The modulo makes the node after the last one equal to the first, so the path closes exactly.
    const double turn = i % segments * 2 * 3.141592653589793 / segments;
    // The radius swings between 295 and 305 in 200 waves. With 10,000 segments that is 50 nodes to
    // a wave.
    const double radius = 300 + 5 * std::sin(turn * 200 + phase);
    return TNodeSimple{std::cos(turn) * radius, std::sin(turn) * radius};
  };
  for (int i = 0; i < segments; ++i) {
    const TNodeSimple a = node(i), b = node(i + 1);
    // The control points lie on the line between the nodes, so each segment is straight in shape
    // but is still handled as a curve.
    path.AddSegment(TZelkOneSegment::MakeCurve(a, a + (b - a) * 0.3, a + (b - a) * 0.7, b));
  }
  return path;
}

void Crossings(benchmark::State& state) {
  const TZelkOnePath a = Traced(static_cast<int>(state.range(0)), 0);
  // The other phase shifts the waves along the circle, so the two outlines cross about twice a
  // wave, some 400 times in all.
  const TZelkOnePath b = Traced(static_cast<int>(state.range(0)), 1);
  std::size_t count = 0;
  for (auto _ : state) count = a.GetIntersections(b, 1e-6).size();
  state.counters["crossings"] = static_cast<double>(count);
}
BENCHMARK(Crossings)->Arg(10000)->Arg(40000)->Unit(benchmark::kMillisecond);

// A tool that edits a long path while it walks along it asks the path something at every segment.
void WalkAlong(benchmark::State& state) {
  TZelkOnePath path = Traced(static_cast<int>(state.range(0)), 0);
  for (auto _ : state) {
    double walked = 0;
    for (TZelkOneSegment& segment : path.Segment) {
      // The length is asked for at each segment, right after a segment was open to change. If it
      // were summed anew each time, 40,000 segments would cost 1.6 billion additions.
      segment.Tag = walked < path.Length() / 2;
      benchmark::DoNotOptimize(path.GetPointPositionAt_New(walked));
      // The walk advances by the approximate length of each segment, so the next question is about
      // the start of the next one.
      walked += segment.ApproxLength();
    }
  }
}
BENCHMARK(WalkAlong)->Arg(10000)->Arg(40000)->Unit(benchmark::kMillisecond);

void ReadSelectedShapes(benchmark::State& state, ReadMode mode) {
  HostTest::NewDocument();
  CreateShapeInDocument(Page(static_cast<int>(state.range(0))));
  // The page has to be selected here. Ungrouping makes its letters single shapes, as the count
  // below expects one shape for each letter.
  ActiveDocument().Selection().Ungroup();
  for (auto _ : state) {
    TZelkShapes shapes;
    // A reading that loses shapes would look fast, so it ends the benchmark with an error instead
    // of a time.
    if (!ReadSelection(shapes, mode) || shapes.ShapeCount() != state.range(0)) {
      return state.SkipWithError("Not all shapes were read");
    }
  }
  HostTest::CloseDocument();
}
BENCHMARK_CAPTURE(ReadSelectedShapes, Directly, ReadMode::kDirect)
    ->Arg(5000)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ReadSelectedShapes, ThroughCmx, ReadMode::kThroughCmx)
    ->Arg(5000)
    ->Unit(benchmark::kMillisecond);

void WriteShapes(benchmark::State& state) {
  const TZelkShapes page = Page(static_cast<int>(state.range(0)));
  for (auto _ : state) {
    // A new document for each pass, so the pages don't pile up. Opening it is part of the time.
    HostTest::NewDocument();
    CreateShapeInDocument(page);
  }
  HostTest::CloseDocument();
}
BENCHMARK(WriteShapes)->Arg(5000)->Unit(benchmark::kMillisecond);

// One step of the user in a preview of 100,000 segments, until it is on the screen.
template <class Step>
void Redraw(benchmark::State& state, const Step& step) {
  // Qt widgets may be used only in the GUI thread, so the whole loop runs there and not just the
  // single steps.
  InWindowsThread([&] {
    TZelkPreviewImage preview;
    preview.resize(900, 700);
    // A letter has two paths of 12 curves, 24 segments, so 4166 letters make 99,984.
    preview.Show(Page(100000 / 24));
    QImage screen(preview.size(), QImage::Format_RGB32);
    // The first painting happens before the loop, so that what it has to prepare is not counted as
    // a step of the user.
    preview.render(&screen);
    for (auto _ : state) {
      step(preview);
      // Rendering into an image paints at once, where an update would wait for the event loop.
      preview.render(&screen);
    }
  });
}
void RedrawZoomed(benchmark::State& state) {
  bool in = false;
  Redraw(state, [&](TZelkPreviewImage& preview) {
    in = !in;
    // Zooming in and out by turns keeps the scale near its start, however many passes are run.
    preview.Zoom(in ? preview.ZoomStep : 1 / preview.ZoomStep, {400, 300});
  });
}
BENCHMARK(RedrawZoomed)->Unit(benchmark::kMillisecond);
void RedrawPanned(benchmark::State& state) {
  int way = 5;
  Redraw(state, [&](TZelkPreviewImage& preview) {
    // Moves by -5 and 5 in turn, so the picture stays in view.
    way = -way;
    preview.Pan({way, way});
  });
}
BENCHMARK(RedrawPanned)->Unit(benchmark::kMillisecond);

}  // namespace
