// How fast and how densely shapes are nested.
//
// Besides letters it nests the strip packing instances in the folder $ZELK_NESTING_DATA (JSON, as
// published at github.com/JeroenGar/sparrow), each on a sheet 1000 mm wide: one run, and a search
// of ten seconds.
#include <benchmark/benchmark.h>

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <numbers>

#include "base/Paths.h"
#include "bridge/Selection.h"
#include "drawing/binding/HostTest.h"
#include "nesting/current/Nesting2021.h"
#include "nesting/older/Nesting2014.h"

namespace nesting {

namespace {

// Times the nesting and reports how dense the result is. Each source of shapes, be it text, traced
// outlines or an instance file, becomes a Nesting whose parameters are set before it goes to Run.
// Run nests a copy in each pass and derives its counters from the last result. The older
// generation has a loop of its own and shares only the measuring of the length. Instances from the
// folder are registered while the program starts, before the benchmarks are run.
double AreaOf(const Nesting& nesting) {
  double area = 0;
  for (const auto& shape : nesting.job.NestShapes) area += shape->Area;
  return area;
}

// How far up the first sheet the shapes reach.
double UsedLength(const Nesting& nesting) {
  double length = 0;
  // Places and shapes go by the same index: place i belongs to shape i.
  for (std::size_t i = 0; i < nesting.layout.Place.size(); ++i) {
    const TNestPlacedShape& place = nesting.layout.Place[i];
    // Nodes are stored as a distance q and an angle a, so turning a shape only adds to the angle.
    // A node with q 10 and a 0, turned by a quarter, lies 10 above RealY.
    for (const TNestSbpOneRec& path : nesting.job.NestShapes[i]->Sbp)
      for (const TNestNode node : path.Node)
        length = std::max(length, place.RealY + node.q * std::sin(node.a + place.a));
  }
  return length;
}

void Run(benchmark::State& state, const Nesting& start) {
  // Declared outside the loop, because the counters below read the result of the last pass.
  Nesting nesting;
  for (auto _ : state) {
    state.PauseTiming();
    // Nesting works in place, so each pass starts again from the state before it. The copying is
    // not timed.
    nesting = start;
    state.ResumeTiming();
    Progress progress;
    ApplyNesting(nesting, progress);
  }
  state.counters["sheets"] = static_cast<double>(nesting.layout.Sheets.size());
  // Tripling the sum before each place makes the order count, and the factor 7 tells x from y: a
  // place at 1, 2 adds 15, one at 2, 1 adds 9. The remainder keeps the number short.
  double sum = 0;  // changes when any shape is placed otherwise
  for (const TNestPlacedShape& place : nesting.layout.Place)
    sum = std::fmod(3 * sum + place.x + 7 * place.y + place.AngC + place.sheetNo, 997);
  state.counters["checksum"] = sum;
  state.counters["length"] = UsedLength(nesting);
  // The area of the shapes as a share of a strip as wide as the sheet and as long as the length
  // used. At least one shape must have been placed, as the length is a divisor.
  state.counters["density%"] =
      100 * AreaOf(nesting) / (nesting.job.NestParams.Media_W * UsedLength(nesting));
}

// Letters of a text, 60 to 150 mm high.
TZelkShapes LettersOfAText(int count) {
  constexpr std::string_view kText =
      "Sphinx of black quartz, judge my vow. WE CUT SIGNS 0123456789!";
  HostTest::NewDocument();
  TZelkShapes shapes;
  // Counts shapes and not characters, as spaces are skipped while i goes on. The text size runs
  // through 360 values from 240 to 599 before it repeats, since 37 and 360 have no common factor.
  for (int i = 0; shapes.ShapeCount() < count; ++i) {
    const std::string letter(1, kText[i % kText.size()]);
    if (letter == " ") continue;
    AddShapeFromCDR(shapes, ActiveDocument().ActiveLayer().CreateText(i * 200, 0, letter, "",
                                                                      240 + i * 37 % 360));
  }
  return shapes;
}

void Letters(benchmark::State& state) {
  const int count = static_cast<int>(state.range(0));
  Nesting nesting = StartNesting(LettersOfAText(count));
  // The arguments are 64-bit integers, and braces refuse to narrow them to double, hence the
  // factor 1.0.
  nesting.job.NestParams = ParametersFrom({.Media_Width = 1.0 * state.range(1),
                                           .Media_Height = 1.0 * state.range(2),
                                           .Distance = 1.0 * state.range(3)},
                                          count);
  Run(state, nesting);
}
BENCHMARK(Letters)
    ->ArgNames({"count", "width", "height", "distance"})
    ->Args({50, 1000, 1000, 5})
    ->Args({200, 1500, 3000, 5})
    ->Args({500, 3000, 3000, 5})
    ->Args({10000, 1000, 1000, 5})
    ->Args({10000, 1500, 3000, 5})
    ->Args({2000, 10000, 10000, 5})
    ->Args({500, 3000, 3000, 0})  // moved together exactly
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

// It should take two seconds.
void SearchByTimer(benchmark::State& state) {
  constexpr int kCount = 2000;
  Nesting nesting = StartNesting(LettersOfAText(kCount));
  nesting.job.NestParams = ParametersFrom({.Genetics_Check = 2, .Genetics_Time = 2}, kCount);
  Run(state, nesting);
}
// A single pass, since the search runs for a set time and more passes would only multiply the
// wait.
BENCHMARK(SearchByTimer)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

void LettersOfTheOlderGeneration(benchmark::State& state) {
  constexpr int kCount = 200;
  older::Nesting2014 nesting = older::LoadNestRecords2014(LettersOfAText(kCount));
  // The sheet and the number of letters match one case of Letters, while the distance stays at its
  // default.
  nesting.job.NestParams = ParametersFrom({.Media_Width = 1500, .Media_Height = 3000}, kCount);
  Progress progress;
  for (auto _ : state) older::ApplyNesting2014(nesting, progress);
  state.counters["length"] = UsedLength(nesting);
}
BENCHMARK(LettersOfTheOlderGeneration)->Unit(benchmark::kMillisecond)->UseRealTime();

// Outlines as a tracer leaves them, with thousands of nodes.
void TracedShapes(benchmark::State& state) {
  constexpr int kCount = 60, kNodes = 5000;
  TZelkShapes shapes;
  for (int i = 0; i < kCount; ++i) {
    std::vector<TNodeSimple> outline;
    // One step more than there are nodes: the modulo makes the last point equal to the first,
    // which closes the outline exactly.
    for (int node = 0; node <= kNodes; ++node) {
      const double angle = 2 * std::numbers::pi * (node % kNodes) / kNodes;
      // Three to six lobes with two fine ripples on them. The radius stays between 27.6 and 82.4,
      // so an outline never runs through its centre and does not reach its neighbour 200 further
      // on.
      const double radius = 40 + i % 7 * 5 + 12 * std::sin(angle * (3 + i % 4)) +
                            0.3 * std::sin(angle * 200) + 0.1 * std::sin(angle * 900);
      outline.push_back({i * 200 + radius * std::cos(angle), radius * std::sin(angle)});
    }
    TZelkOneShape shape;
    shape.Curve.AddPolyLineFromNodesArray(outline);
    shapes.AddShape(shape);
  }
  Nesting nesting = StartNesting(std::move(shapes));
  nesting.job.NestParams = ParametersFrom({.Distance = 1.0 * state.range(0)}, kCount);
  Run(state, nesting);
}
BENCHMARK(TracedShapes)
    ->ArgName("distance")
    ->Arg(5)
    ->Arg(0)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

Nesting ReadInstance(const std::filesystem::path& file) {
  constexpr double kWidth = 1000;
  QFile source(QString::fromStdString(file.string()));
  // Stops the program, so that a file that cannot be opened does not pass for an empty instance.
  if (!source.open(QIODevice::ReadOnly)) std::abort();
  const QJsonObject instance = QJsonDocument::fromJson(source.readAll()).object();
  // The fixed height of the strip becomes the width of the sheet. A strip height of 4000 gives a
  // scale of 0.25, which is applied to all points.
  const double scale = kWidth / instance["strip_height"].toDouble();
  TZelkShapes shapes;
  int turns = 4;
  for (const QJsonValue& item : instance["items"].toArray()) {
    // One setting holds for all shapes, so the item with the fewest orientations decides: 4 and 2
    // give 2. An item without the list counts as 0 and leads to the last choice below.
    turns = std::min<int>(turns, item["allowed_orientations"].toArray().size());
    std::vector<TNodeSimple> outline;
    for (const QJsonValue& point : item["shape"]["data"].toArray())
      outline.push_back({point[0].toDouble() * scale, point[1].toDouble() * scale});
    TZelkOneShape shape;
    shape.Curve.AddPolyLineFromNodesArray(outline);
    // Each demanded piece becomes a shape of its own; a demand of 0 adds none.
    for (int i = item["demand"].toInt(); i > 0; --i) shapes.AddShape(shape);
  }
  // Read before the shapes are moved away, as the parameters below still need it.
  const int count = shapes.ShapeCount();
  Nesting nesting = StartNesting(std::move(shapes));
  nesting.job.NestParams = ParametersFrom({.Media_Width = kWidth,
                                           .Media_Height = 6 * kWidth,
                                           .Distance = 0,
                                           .Rotate_90 = turns == 4   ? 1
                                                        : turns == 2 ? 2
                                                                     : 3},
                                          count);
  return nesting;
}

// The value is never needed: initialising it runs the registration before main starts the
// benchmarks.
const bool instancesRegistered = [] {
  // Without the variable the list of files is empty and nothing is registered.
  const char* folder = std::getenv("ZELK_NESTING_DATA");
  for (const std::filesystem::path& file :
       folder ? FilesIn(folder) : std::vector<std::filesystem::path>()) {
    if (file.extension() != ".json") continue;
    const std::string name = file.stem().string();
    // The file name is captured by value, because the benchmark runs long after this loop has
    // ended. The instance is read only then, so one that is filtered out costs nothing.
    benchmark::RegisterBenchmark(
        ("Instance/" + name).c_str(),
        [file](benchmark::State& state) { Run(state, ReadInstance(file)); })
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime();
    benchmark::RegisterBenchmark(("Search/" + name).c_str(),
                                 [file](benchmark::State& state) {
                                   Nesting nesting = ReadInstance(file);
                                   nesting.job.NestParams.G_Enable = true;
                                   // Milliseconds, so ten seconds.
                                   nesting.job.NestParams.G_Time = 10000;
                                   Run(state, nesting);
                                 })
        ->Iterations(1)
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime();
  }
  return true;
}();

}  // namespace

}  // namespace nesting
