#include "output/gcode/GCodeJob.h"

#include <numeric>
#include <set>
#include <stdexcept>

#include "base/Parallel.h"
#include "base/Texts.h"
#include "model/Containment.h"
#include "output/gcode/Compensation.h"
#include "output/order/ContentsFirst.h"

namespace output {

namespace {

constexpr int kProgramDepth = 8;
constexpr std::string_view kNotChosen = "Choose a job for each head, and a tool for each job.";
constexpr double kPathsShare = 0.8;  // of the bar; the rest is for the text

// Only a file that was edited by hand can hold what the window's fields refuse.
bool IsSound(const TOneJob& job, const TOneTool& tool) {
  return job.Depth >= 0 && job.PassConut >= 1 && job.BridgeCount >= 0 && job.BridgeLength >= 0 &&
         job.BridgeThickness >= 0 && tool.ToolD > 0 && tool.UpDistance >= 0 &&
         tool.ParkingDistance >= 0;
}

void PutContentsFirst(TZelkShapes& shapes, const ContentRule& rule) {
  std::vector<int> order(shapes.Shape.size());
  std::iota(order.begin(), order.end(), 0);
  const std::vector<int> first = ContentsFirst(shapes, order, rule);
  if (first == order) return;
  std::vector<TZelkOneShape> sorted;
  for (const int i : first) sorted.push_back(std::move(shapes.Shape[i]));
  shapes.Shape = std::move(sorted);
}

// The paths of the head's colours, colour by colour, in their place on the table. Unless they will
// be sorted, what was drawn before the part around it stays before it, whatever its colour.
TZelkShapes PathsOfHead(const GCodeSource& source, const GCodePlan& plan, int head, bool sorted) {
  TZelkShapes paths;
  std::vector<const TZelkOneShape*> drawn;
  for (std::size_t i = 0; i < source.ColorList.size(); ++i) {
    if (plan.ColorHead[i] != head) continue;
    for (const TZelkOneShape& shape : source.SourceShapes.Shape) {
      TZelkOneShape chosen;
      for (const TZelkOnePath& path : shape.Curve.Path) {
        if (path.Color.Outline == source.ColorList[i]) chosen.AddPath(path);
      }
      chosen.Move(plan.machine.Gap().X, plan.machine.Gap().Y);
      if (!chosen.Curve.HasPath()) continue;
      paths.Shape.push_back(std::move(chosen));
      drawn.push_back(&shape);
    }
  }
  // The paths are flattened here on all cores; the first query would do it on one.
  ForAll(paths.ShapeCount(), [&](int i) { paths.Shape[i].ApproximateShape(); });
  const auto wasFirst = [&](int content, int around) { return drawn[content] < drawn[around]; };
  if (!sorted && !std::ranges::is_sorted(drawn)) PutContentsFirst(paths, {.mayMove = wasFirst});
  return paths;
}

void Orient(TZelkShapes& shapes, CutDirection direction) {
  if (direction == CutDirection::kAsDrawn) return;
  shapes.FixDirections(true);
  if (direction != CutDirection::kCounterclockwise) return;
  for (TZelkOneShape& shape : shapes.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) path.ReverseDirection();
  }
}

// Every path is followed by those that lie directly in it. Where closed paths touch or overlap,
// this walk may miss some: they come last, the large ones first.
std::vector<std::size_t> ParentsFirst(std::span<const TZelkOnePath* const> paths) {
  auto containers = PathsAround(paths);
  std::vector<std::vector<std::size_t>> inside(paths.size());
  for (std::size_t i = 0; i < paths.size(); ++i) {
    for (const std::size_t outer : containers[i]) inside[outer].push_back(i);
  }
  std::vector<std::size_t> order;
  std::vector<bool> reached(paths.size());
  const auto AddChildPaths = [&](const auto& self, std::size_t key) -> void {
    reached[key] = true;
    order.push_back(key);
    for (const std::size_t child : inside[key]) {
      if (!reached[child] && containers[child].size() == containers[key].size() + 1)
        self(self, child);
    }
  };
  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (containers[i].empty()) AddChildPaths(AddChildPaths, i);
  }
  const std::size_t missed = order.size();
  for (std::size_t i = paths.size(); i-- > 0;) {
    if (!reached[i]) order.push_back(i);
  }
  std::ranges::stable_sort(order.begin() + missed, order.end(), std::greater(),
                           [&](std::size_t i) { return std::abs(paths[i]->Area()); });
  return order;
}

// A part is cut loose only after all that lies in it. The cutter runs `aside` of the drawn parts.
void SortToolPaths(TZelkShapes& shapes, double aside) {
  std::vector<TZelkOnePath*> paths;
  for (TZelkOneShape& shape : shapes.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) paths.push_back(&path);
  }
  std::vector<std::size_t> order = ParentsFirst({paths.data(), paths.size()});
  std::ranges::reverse(order);
  std::vector<TZelkOneShape> sorted(order.size());
  for (std::size_t i = 0; i < order.size(); ++i) sorted[i].AddPath(std::move(*paths[order[i]]));
  shapes.Shape = std::move(sorted);
  PutContentsFirst(shapes, {.aside = aside});
}

// Chords beside a part cut into it, so there they must keep well within the machine's tolerance.
void FlattenForProgram(TZelkShapes& shapes, double tolerance, bool compensated) {
  constexpr double kShareBesideParts = 0.25;
  const double square = std::pow(compensated ? kShareBesideParts * tolerance : tolerance, 2);
  ForAll(shapes.ShapeCount(), [&](int i) {
    for (const TZelkOnePath& path : shapes.Shape[i].Curve.Path)
      path.ApproximatePath(kProgramDepth, square);
  });
}

}  // namespace

std::optional<int> GCodeSource::FindColor(int packed) const {
  const auto found = std::ranges::find(ColorList, packed);
  if (found == ColorList.end()) return std::nullopt;
  return static_cast<int>(found - ColorList.begin());
}

GCodeSource SourceOf(TZelkShapes selection) {
  GCodeSource source{std::move(selection), {}};
  const TRectDbl box = source.SourceShapes.BoundBox();
  std::set<int> known;
  for (TZelkOneShape& shape : source.SourceShapes.Shape) {
    shape.Move(-box.Left, -box.Bottom);
    for (TZelkOnePath& path : shape.Curve.Path) {
      int& color = path.Color.Outline;
      if (color < 0) color = std::max(path.Color.Fill, 0);
      if (known.insert(color).second) source.ColorList.push_back(color);
    }
  }
  return source;
}

GCodePlan CheckGCodeParameters(const GCodePresets& presets, int machine,
                               std::vector<int> colorHead) {
  GCodePlan plan{presets.GCodeCNCs[machine], {}, std::move(colorHead)};
  if (!std::ranges::is_permutation(plan.machine.HeadOrder, TCNC().HeadOrder))
    Refuse(texts::kBadParameters);
  for (int slot = 0; slot < plan.machine.HeadCount; ++slot) {
    const int head = plan.machine.HeadOrder[slot];
    const auto job = PositionOf(presets.GCodeJobs, plan.machine.JobIndex[head]);
    const auto tool =
        job ? PositionOf(presets.GCodeTools, presets.GCodeJobs[*job].ToolIndex) : std::nullopt;
    if (!tool) throw std::runtime_error(TranslateLines({texts::kBadParameters, kNotChosen}));
    if (!IsSound(presets.GCodeJobs[*job], presets.GCodeTools[*tool])) Refuse(texts::kBadParameters);
    plan.heads.push_back({head, presets.GCodeJobs[*job], presets.GCodeTools[*tool]});
  }
  return plan;
}

std::optional<GCodeJob> GenerateGCode(const GCodeSource& source, const GCodePlan& plan,
                                      Progress& progress) {
  GCodeJob result{plan};
  std::vector<HeadWork> work;
  const double share = kPathsShare / static_cast<double>(plan.heads.size());
  BarStretch stretch{0, share};
  for (const auto& [number, job, tool] : plan.heads) {
    const bool sorted = job.Sorting == CutOrder::kChildParent;
    TZelkShapes& paths = result.HeadPaths[number] = PathsOfHead(source, plan, number, sorted);
    const bool compensated =
        job.ContourMethod == CutSide::kOutside || job.ContourMethod == CutSide::kInside;
    if (compensated) {
      const BadPaths bad = CompensateToolRadius(paths, job, tool.ToolD / 2, progress, stretch);
      result.BadPathCount += bad.count;
      result.PartFillsOpening |= bad.fillOpening;
    } else {
      Orient(paths, job.PassDirection);
    }
    if (!progress.Step(stretch.to)) return std::nullopt;
    const bool runsOutside = job.ContourMethod == CutSide::kOutside;
    if (sorted) SortToolPaths(paths, runsOutside ? tool.ToolD / 2 : 0);
    FlattenForProgram(paths, plan.machine.TableTol, compensated);
    if (!paths.Shape.empty()) work.push_back({number, job, tool, paths});
    stretch = {stretch.to, stretch.to + share};
  }
  result.ProgramLines = WriteGCodeProgram(plan.machine, work, progress, {kPathsShare, 1});
  if (progress.Stopped()) return std::nullopt;
  return result;
}

}  // namespace output
