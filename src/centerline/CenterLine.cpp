// Splits curves into outlines, runs the engine on each, and brings its lines back to millimetres.
#include "centerline/CenterLine.h"

#include <algorithm>
#include <atomic>
#include <numbers>

#include "base/Parallel.h"
#include "centerline/engine/Run.h"
#include "model/Containment.h"
#include "model/Flatten.h"

namespace centerline {

namespace {

// An outer contour with its holes.
struct Outline {
  std::size_t curve = 0;  // which of the curves it is a part of
  TZelkOneCurve paths;
  TZelkOneCurve lines = {};
};

// A hole may touch its outline, or cross it a little.
bool ReachesOut(const TZelkOnePath& path, const TZelkOnePath& outline, IndexedOutline& inside) {
  const double little = std::max(path.Width(), path.Height()) / 20;
  const auto isOutside = [&](TNodeSimple node) {
    return !inside.Contains(node) && outline.DistanceToPoint(node) > little;
  };
  return std::ranges::any_of(path.Segment, [&](const TZelkOneSegment& segment) {
    return std::ranges::any_of(segment.ApproxNode(), isOutside);
  });
}

// In tight text, the first node of a letter may lie inside its neighbour. A path that reaches out
// of another is no hole in it, but a shape of its own.
std::vector<ContourGroup> GroupOutlines(std::span<const TZelkOnePath> paths) {
  std::vector<std::size_t> closed;  // the narrowest first
  std::vector<const TZelkOnePath*> sorted;
  for (std::size_t i = 0; i < paths.size(); ++i)
    if (paths[i].Closed()) closed.push_back(i);
  std::ranges::stable_sort(closed, {}, [&](std::size_t i) { return paths[i].Width(); });
  for (const std::size_t i : closed) sorted.push_back(&paths[i]);
  std::vector<IndexedOutline> insides;
  for (const TZelkOnePath* path : sorted) insides.emplace_back(*path);

  std::vector<std::vector<std::size_t>> around = PathsAround(sorted);
  for (std::size_t i = 0; i < sorted.size(); ++i) {
    std::erase_if(around[i], [&](std::size_t outer) {
      return ReachesOut(*sorted[i], *sorted[outer], insides[outer]);
    });
  }
  const auto isHole = [&](std::size_t i) { return around[i].size() % 2 == 1; };
  std::vector<ContourGroup> groups;
  std::vector<std::size_t> groupOf(sorted.size());
  for (std::size_t i = 0; i < sorted.size(); ++i) {
    groupOf[i] = groups.size();
    if (!isHole(i)) groups.push_back({closed[i]});
  }
  for (std::size_t i = 0; i < sorted.size(); ++i) {
    if (!isHole(i)) continue;
    const auto outer = std::ranges::find_if_not(around[i], isHole);
    if (outer != around[i].end()) groups[groupOf[*outer]].holes.push_back(closed[i]);
  }
  return groups;
}

void AddOutlines(TZelkOneCurve curve, std::size_t index, std::vector<Outline>& outlines) {
  curve.ApproximateCurve();
  for (const ContourGroup& group : GroupOutlines(curve.Path))
    outlines.push_back({index, CurveOfGroup(curve.Path, group)});
}

TZelkOneCurve InMillimetres(const Run& run) {
  const auto placed = [&](Cell cell) {
    const TNodeSimple units{(cell.col - kMargin) / run.RasterScale,
                            (cell.row - kMargin) / run.RasterScale};
    return TNodeSimple{units.X / GridNode::kUnits, units.Y / GridNode::kUnits} +
           Millimetres(run.RasterOrigin);
  };
  TZelkOneCurve lines;
  for (const std::vector<TSeg>& chain : run.OutputCurve) {
    TZelkOnePath path;
    for (const TSeg& segment : chain) {
      path.AddSegment(TZelkOneSegment::MakeCurve(placed(segment.start), placed(segment.control1),
                                                 placed(segment.control2), placed(segment.end)));
    }
    lines.AddPath(std::move(path));
  }
  return lines;
}

// `goOn` is asked before each step of the engine.
TZelkOneCurve LinesOf(const TZelkOneCurve& outline, const std::function<bool()>& goOn) {
  Run run = CenterLineInit(outline);
  for (int step = 0; step < kStepCount; ++step) {
    if (!goOn() || !CenterLineStep(run, static_cast<Step>(step))) return {};
  }
  return InMillimetres(run);
}

void FindLines(std::vector<Outline>& outlines, Progress& progress) {
  std::atomic<std::size_t> next = 0, done = 0;
  std::atomic<bool> stopped = false;
  const auto work = [&](int thread) {
    const auto goOn = [&] {
      const double share = static_cast<double>(done) / static_cast<double>(outlines.size());
      if (thread == 0 && !progress.Step(share)) stopped = true;
      return !stopped;
    };
    for (std::size_t i = next++; i < outlines.size() && !stopped; i = next++) {
      outlines[i].lines = LinesOf(outlines[i].paths, goOn);
      ++done;
    }
  };
  if (outlines.size() > 1) {
    OnAllCores(work);
  } else {
    work(0);
  }
}

// The roundness of a disc is 1, that of a square 0.79. What is less round than a dot, such as an
// apostrophe, has a line that can be seen.
bool IsDot(const Outline& outline) {
  const double area = std::abs(outline.paths.Path[0].Area());
  const double edge = outline.paths.Path[0].Length();
  const double roundness = 4 * std::numbers::pi * area / (edge * edge);
  return outline.paths.PathCount() == 1 && roundness > 0.74;
}

// The width of a long stroke, and half that of a disc or a square.
double StrokeWidth(const Outline& outline) {
  double area = 0, edge = 0;
  for (const TZelkOnePath& path : outline.paths.Path) {
    const bool isHole = edge > 0;
    area += isHole ? -std::abs(path.Area()) : std::abs(path.Area());
    edge += path.Length();
  }
  return 2 * area / edge;
}

// In a text, each dot belongs to a letter. Any other disc may be a part of a logo, and counts only
// if a stroke beside it, in the same curve or group, is from a third to twice as wide.
void DrawDots(std::vector<Outline>& outlines, const std::vector<Boxes>& letters) {
  const auto isInText = [&](const Outline& outline) {
    constexpr double kRounding = 0.001;  // mm
    const TRectDbl box = Widened(outline.paths.BoundBox(), -kRounding);
    return std::ranges::any_of(letters[outline.curve],
                               [&](const TRectDbl& letter) { return RectInRect(box, letter); });
  };
  std::vector<std::vector<double>> strokeWidths(letters.size());  // outside texts
  for (const Outline& outline : outlines) {
    if (!IsDot(outline) && !isInText(outline))
      strokeWidths[outline.curve].push_back(StrokeWidth(outline));
  }
  for (Outline& outline : outlines) {
    if (!IsDot(outline)) continue;
    const TRectDbl box = outline.paths.BoundBox();
    const double size = std::max(box.Width(), box.Height()), length = size / 4;
    const auto isSuited = [&](double width) { return width > size / 3 && width < size * 2; };
    if (!isInText(outline) && std::ranges::none_of(strokeWidths[outline.curve], isSuited)) continue;
    const auto isLong = [&](const TZelkOnePath& line) {  // as in a heart
      return line.Length() >= (outline.lines.PathCount() == 1 ? length : size * 2 / 3);
    };
    if (std::ranges::any_of(outline.lines.Path, isLong)) continue;
    const TNodeSimple half{length / 2, 0};
    outline.lines = {};
    outline.lines.AddPathLine(box.Centre() - half, box.Centre() + half);
  }
}

}  // namespace

TZelkOneCurve CenterLineOfCurve(const TZelkOneCurve& curve) {
  Progress unseen;
  return std::move(CenterLinesOfCurves({&curve, 1}, unseen).front());
}

std::vector<TZelkOneCurve> CenterLinesOfCurves(std::span<const TZelkOneCurve> curves,
                                               Progress& progress,
                                               const std::vector<Boxes>& letters) {
  std::vector<Outline> outlines;
  for (std::size_t i = 0; i < curves.size() && progress.Step(0); ++i)
    AddOutlines(curves[i], i, outlines);
  FindLines(outlines, progress);

  std::vector<TZelkOneCurve> results(curves.size());
  if (progress.Stopped()) return results;
  if (!letters.empty()) DrawDots(outlines, letters);
  for (Outline& outline : outlines) {
    for (TZelkOnePath& path : outline.lines.Path) results[outline.curve].AddPath(std::move(path));
  }
  for (TZelkOneCurve& result : results) result.ApproximateCurve();
  return results;
}

}  // namespace centerline
