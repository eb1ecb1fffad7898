#include "nesting/raster/Preparation.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "model/Containment.h"
#include "model/Flatten.h"
#include "model/PathWalk.h"
#include "nesting/raster/Polygons.h"

namespace nesting {

namespace {

// The points are measured from the centre, and no two in a row are the same.
std::vector<TNodeSimple> FineLine(const TZelkOnePath& path, TNodeSimple centre, double tolerance) {
  std::vector<TNodeSimple> points{path.Segment[0].StartNode - centre};
  const auto add = [&](TNodeSimple point) {
    if (point != points.back()) points.push_back(point);
  };
  for (const TZelkOneSegment& segment : path.Segment) {
    if (segment.Type_ != 0)
      SubdivideCubic(segment.StartNode - centre, segment.StartControlNode - centre,
                     segment.EndControlNode - centre, segment.EndNode - centre,
                     {.depth = 10, .tolerance = tolerance * tolerance}, add);
    add(segment.EndNode - centre);
  }
  return points;
}

TNestNodeArr Polar(const std::vector<TNodeSimple>& points) {
  TNestNodeArr nodes;
  for (const TNodeSimple point : points) nodes.push_back(PolarNode(point));
  return nodes;
}

// A line has no inside that would keep others off, so two that touch are cut as one. This much on
// either side counts as its inside; the raster leaves room for twice as much.
constexpr double kLineRoom = 0.25;

bool IsBareLine(const TZelkOnePath& path, const TZelkOneShape& shape) {
  return !path.Closed() &&
         !shape.Curve.IsPointInsideCurve(path.GetPointPositionAt_New(path.Length() / 2));
}

// The points are measured from the centre of the shape.
std::vector<TNodeSimple> FineOutlineOf(const TZelkOnePath& path, const TZelkOneShape& shape,
                                       const TNestParameters& parameters) {
  // With a tenth of the tolerance, two outlines that meet overlap by less than a cutter's step.
  std::vector<TNodeSimple> line =
      FineLine(path, shape.OriginalPointerPosition, parameters.DistanceTol / 10);
  const bool dot = line.size() == 1;
  if (dot) line.push_back(line[0] + TNodeSimple{kLineRoom, 0});  // without sides nothing stops it
  if (parameters.DistanceD > 0 || !(dot || IsBareLine(path, shape))) return line;
  return ContourAt(kLineRoom, line).front();
}

// How many of these sizes are about equal to one of them.
int CountOfAlike(std::vector<double> sizes) {
  std::ranges::sort(sizes);
  std::ptrdiff_t count = 0;
  auto first = sizes.begin(), last = first;
  for (const double size : sizes) {
    const auto isAlike = [&](double other) { return std::abs(size - other) / size < 0.15; };
    while (*first < size && !isAlike(*first)) ++first;
    while (last != sizes.end() && (*last <= size || isAlike(*last))) ++last;
    count = std::max(count, last - first);
  }
  return static_cast<int>(count);
}

}  // namespace

int ColorOf(const TZelkOneShape& shape, ColorSource source) {
  const bool fill =
      source == ColorSource::kFill || (source == ColorSource::kAuto && shape.Color.Fill >= 0);
  return std::max(0, fill ? shape.Color.Fill : shape.Color.Outline);
}

std::vector<TRectDbl> MergedBoxes(const std::vector<TZelkOnePath>& paths) {
  std::vector<TRectDbl> boxes;
  for (const TZelkOnePath& path : paths) boxes.push_back(path.BoundBox());
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    for (std::size_t other = i + 1; other < boxes.size();) {
      if (!RectsOverlap(boxes[i], boxes[other])) {
        ++other;
        continue;
      }
      boxes[i].Grow(boxes[other]);
      boxes.erase(boxes.begin() + other);
      other = i + 1;
    }
  }
  return boxes;
}

std::vector<TZelkOnePath> OutlinesFor(const TZelkOneShape& shape, int mode) {
  if (mode == kHigh) return shape.Curve.Path;
  TZelkOneCurve boxes;
  for (const TRectDbl& box :
       mode == kMiddle ? MergedBoxes(shape.Curve.Path) : std::vector{shape.Curve.BoundBox()})
    boxes.AddPathRectangle({box.Left, box.Bottom}, {box.Right, box.Top});
  boxes.ApproximateCurve();
  return boxes.Path;
}

int ChosenApproximation(const TNestParameters& parameters, const UserClick& options) {
  if (options.UseShapeAsContainer) return kHigh;
  return options.Approximation != 0 ? options.Approximation : parameters.Approximation;
}

TNShape MeasureShape(const TZelkOneShape& shape, ColorSource colorSource) {
  TNShape measured;
  measured.Color = ColorOf(shape, colorSource);
  measured.Layer = shape.Color.Layer;
  measured.Width = shape.Width();
  measured.Height = shape.Height();
  return measured;
}

TNestSbpOneRec PreparePath(TNestNodeArr polygon, const TZelkOnePath& path,
                           const TZelkOneShape& shape, const TNestParameters& parameters,
                           const UserClick& options) {
  TNestSbpOneRec prepared{path.Closed(), std::move(polygon), {}, {}};
  // What is drawn inside a container, filled or not, takes room from it.
  if (!options.UseShapeAsContainer) prepared.Solid = path.Solid;
  if (!parameters.ExactDistance()) return prepared;
  const std::vector<TNodeSimple> outline = FineOutlineOf(path, shape, parameters);
  prepared.HighResNode = Polar(outline);
  for (const std::vector<TNodeSimple>& line : ContourAt(parameters.DistanceD, outline))
    prepared.HighResContour.push_back(Polar(line));
  return prepared;
}

bool AreLikeLetters(const std::vector<TRectDbl>& boxes) {
  if (boxes.size() < 7) return false;
  std::vector<double> widths, heights;
  for (const TRectDbl& box : boxes) {
    widths.push_back(box.Width());
    heights.push_back(box.Height());
  }
  return std::max(CountOfAlike(widths), CountOfAlike(heights)) > 0.7 * boxes.size();
}

TNShape PrepareShape(const TZelkOneShape& shape, const TNestParameters& parameters,
                     const UserClick& options, ColorSource colorSource) {
  constexpr int kManyAngles = 48;
  TNShape prepared = MeasureShape(shape, colorSource);
  for (const TZelkOnePath& path : shape.Curve.Path) prepared.Area += path.Area();

  int mode = ChosenApproximation(parameters, options);
  if (mode == kByShape) mode = AutoApproximation(shape);
  const TNodeSimple centre = shape.OriginalPointerPosition;
  prepared.CenterIsOnShape =
      mode == kDraft || (mode == kHigh && shape.Curve.IsPointInsideCurve(centre));
  for (const TZelkOnePath& path : OutlinesFor(shape, mode)) {
    if (path.SegmentCount() == 0) continue;
    TNestNodeArr polygon;
    for (const TNodeSimple point : SimplifyRuns(PolylineOf(path), kPolygonTolerance))
      polygon.push_back(PolarNode(point - centre));
    prepared.Sbp.push_back(PreparePath(std::move(polygon), path, shape, parameters, options));
  }
  if (prepared.Sbp.empty()) return prepared;
  BuildSubpathEdges(prepared);
  BuildAngleTable(prepared, parameters, options, kManyAngles);
  return prepared;
}

TNShape PrepareAgain(const TNShape& before, const TZelkOneShape& shape,
                     const TNestParameters& parameters, UserClick options,
                     ColorSource colorSource) {
  options.FixAngle = kNoTurn + 1;
  TNShape prepared = PrepareShape(shape, parameters, options, colorSource);
  TakeAngleTable(before, prepared);
  return prepared;
}

int AutoApproximation(const TZelkOneShape& shape) {
  const std::vector<TZelkOnePath>& paths = shape.Curve.Path;
  std::vector<const TZelkOnePath*> all;
  for (const TZelkOnePath& path : paths) all.push_back(&path);
  const std::vector<int> depth = NestingDepth(all);
  std::vector<TRectDbl> outer;
  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (paths[i].Area() > 0 && depth[i] == 0) outer.push_back(paths[i].BoundBox());
  }
  return AreLikeLetters(outer) ? kMiddle : kHigh;
}

int GroupKey(const TNShape& shape, int mediaByColor) {
  if (mediaByColor == kAllColorsTogether) return 0;
  return mediaByColor == kLayersOnDifferentSheets ? shape.Layer : shape.Color;
}

std::vector<std::vector<int>> BuildColorGroups(const TNShapes& shapes, int mediaByColor,
                                               int lastColorToNest) {
  std::vector<int> keys;
  std::vector<std::vector<int>> groups;
  for (int i = 0; i < static_cast<int>(shapes.size()); ++i) {
    const int key = GroupKey(*shapes[i], mediaByColor);
    const std::size_t group = std::find(keys.begin(), keys.end(), key) - keys.begin();
    if (group == keys.size()) {
      keys.push_back(key);
      groups.emplace_back();
    }
    groups[group].push_back(i);
  }
  const auto last = std::find(keys.begin(), keys.end(), lastColorToNest);
  if (mediaByColor != kAllColorsTogether && mediaByColor != kLayersOnDifferentSheets &&
      last != keys.end())
    std::swap(groups[last - keys.begin()], groups.back());
  return groups;
}

}  // namespace nesting
