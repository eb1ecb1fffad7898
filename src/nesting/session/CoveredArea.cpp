#include "nesting/session/CoveredArea.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "model/Containment.h"

namespace nesting {

namespace {

// A fold line may start in a notch of its sheet, or run along its edge.
bool ReachesInto(const TZelkOnePath& line, IndexedOutline& outline) {
  return std::ranges::any_of(line.Segment, [&](const TZelkOneSegment& side) {
    const auto nodes = side.ApproxNode();
    const std::size_t last = nodes.size() - 1;
    return outline.Contains(nodes[0]) ||
           outline.Contains(Between(nodes[last / 2], nodes[(last + 1) / 2], 0.5));
  });
}

}  // namespace

double CoveredArea(const TZelkOneShape& shape) {
  std::vector<const TZelkOnePath*> paths;
  double area = 0;
  for (const TZelkOnePath& path : shape.Curve.Path) {
    if (!path.Closed()) continue;
    paths.push_back(&path);
    area += path.Area();
  }
  const auto differs = [&](auto* path) { return path->Color.Outline != paths[0]->Color.Outline; };
  if (std::ranges::none_of(paths, differs)) return area;

  // Whatever lies around a path is larger, and so is decided before it.
  std::ranges::stable_sort(paths, std::greater(),
                           [](const TZelkOnePath* path) { return path->Width() + path->Height(); });
  std::vector<TRectDbl> boxes;
  std::vector<IndexedOutline> outlines;
  for (const TZelkOnePath* path : paths) {
    boxes.push_back(path->BoundBox());
    outlines.emplace_back(*path);
  }
  const ScatteredBoxes tree(boxes);
  std::vector<int> colors;
  std::vector<bool> isLine;
  for (std::size_t i = 0; i < paths.size(); ++i) {
    const TZelkOnePath& path = *paths[i];
    std::vector<std::size_t> around;
    const TNodeSimple middle = boxes[i].Centre();
    tree.Visit(MakeRect(middle, middle), 0, [&](std::size_t outer) {
      if (outer < i && FitsWithin(path, *paths[outer]) && ReachesInto(path, outlines[outer]))
        around.push_back(outer);
    });
    std::ranges::sort(around);
    // A fill without an outline belongs to what lies round it. Alone it is cut as black.
    const int unlined = around.empty() ? 0 : colors[around.back()];
    colors.push_back(path.Color.Outline >= 0 ? path.Color.Outline : unlined);
    // The path's direction takes the lines round it for outlines.
    const auto misleads = [&](std::size_t outer) {
      return isLine[outer] && outlines[outer].Surrounds(path);
    };
    const bool reversed = std::ranges::count_if(around, misleads) % 2 == 1;
    std::erase_if(around, [&](std::size_t outer) { return isLine[outer]; });
    isLine.push_back(around.size() % 2 == 1 && colors[i] != colors[around.back()]);
    if (isLine[i])
      area -= path.Area();
    else if (reversed)
      area -= 2 * path.Area();
  }
  return area;
}

}  // namespace nesting
