// The grid of copies, the strip of turned ones beside it, and their crosses.
#include <algorithm>
#include <cmath>

#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "nesting/multiply/Limits.h"
#include "nesting/multiply/Multiply.h"

namespace nesting {

namespace {

// A copy leaves out the arms that its neighbours to the left and below have drawn.
enum class CornerCrossKind { kFirst = 1, kFirstRow, kFirstColumn, kOther };

struct Copy {
  TNodeSimple corner;  // the lower left one, from that of the selection
  CornerCrossKind kind;
};

struct CopyPlan {
  std::vector<std::vector<Copy>> CopyGrid;  // row by row; the first one is the selection
  std::vector<Copy> TurnedStrip;
  int count = 0;
};

double PlacesIn(double room, double step) { return static_cast<double>(TimesIn(room, step)); }

TNodeSimple Turned(TNodeSimple size) { return {size.Y, size.X}; }

// The columns and rows of the grid; without a place, one of them is 0.
TNodeSimple GridOf(TNodeSimple size, const MultiplyBlock& block) {
  const double gap = block.distance, columns = PlacesIn(block.width + gap, size.X + gap);
  if (block.fill) return {columns, PlacesIn(block.height + gap, size.Y + gap)};
  return {std::min<double>(columns, block.count),
          columns > 0 ? std::ceil(block.count / columns) : 0};
}

bool HasPlace(TNodeSimple size, const MultiplyBlock& block) {
  const TNodeSimple grid = GridOf(size, block);
  return grid.X * grid.Y > 0;
}

CopyPlan PlanCopies(TNodeSimple size, const MultiplyBlock& block, bool twoDirections) {
  using enum CornerCrossKind;
  const auto [columns, rows] = GridOf(size, block);
  RequireFewCopies(columns * rows);
  const TNodeSimple step = size + TNodeSimple{block.distance, block.distance};
  const double stripLeft = columns * step.X;
  const double stripColumns =
      twoDirections ? PlacesIn(block.width - stripLeft + block.distance, step.Y) : 0;
  CopyPlan plan;
  const auto wanted = [&] { return block.fill || plan.count < block.count; };
  const auto add = [&](std::vector<Copy>& copies, TNodeSimple corner, CornerCrossKind kind) {
    copies.push_back({corner, kind});
    RequireFewCopies(++plan.count);
  };
  for (int row = 0, stripRow = 0; row < rows && wanted(); ++row) {
    std::vector<Copy>& copies = plan.CopyGrid.emplace_back();
    for (int column = 0; column < columns && wanted(); ++column) {
      add(copies, {column * step.X, row * step.Y},
          row == 0 ? (column == 0 ? kFirst : kFirstRow) : (column == 0 ? kFirstColumn : kOther));
    }
    // The strip grows with the grid and stays below its top.
    const double stripBottom = stripRow * step.X;
    if (row == 0 || stripBottom + size.X + kFitting > row * step.Y + size.Y) continue;
    for (int column = 0; column < stripColumns && wanted(); ++column) {
      add(plan.TurnedStrip, {stripLeft + column * step.Y, stripBottom},
          stripRow == 0 ? kFirstRow : kOther);
    }
    ++stripRow;
  }
  return plan;
}

// More copies in the block are better, or less height for the count.
bool IsBetterTurned(TNodeSimple size, const MultiplyBlock& block, bool twoDirections) {
  if (!HasPlace(size, block)) return true;
  if (!HasPlace(Turned(size), block)) return false;
  const auto merit = [&](TNodeSimple one) -> double {
    const CopyPlan plan = PlanCopies(one, block, twoDirections);
    return block.fill ? plan.count : -std::ssize(plan.CopyGrid) * (one.Y + block.distance);
  };
  return merit(Turned(size)) > merit(size) + kFitting;
}

// The corners of the box are the middles of the crosses.
IVGShape DrawCornerCrosses(const TRectDbl& box, CornerCrossKind kind,
                           const SimpleMultiply& options) {
  using enum CornerCrossKind;
  const bool left = kind == kFirst || kind == kFirstColumn;
  const bool bottom = kind == kFirst || kind == kFirstRow;
  const double arm = options.crossSize;
  TZelkOneCurve curve;
  const auto add = [&](TNodeSimple corner, double up, double along) {
    TNodeSimpleArr nodes{corner};
    if (up != 0) nodes.insert(nodes.begin(), corner + TNodeSimple{0, up});
    if (along != 0) nodes.push_back(corner + TNodeSimple{along, 0});
    if (nodes.size() > 1) curve.AddPolyLineFromNodesArray(nodes);
  };
  add({box.Left, box.Bottom}, left ? arm : 0, bottom ? arm : 0);
  add({box.Left, box.Top}, left ? -arm : 0, arm);
  add({box.Right, box.Bottom}, arm, bottom ? -arm : 0);
  add({box.Right, box.Top}, -arm, -arm);
  const IVGShape shape = ActiveDocument().ActiveLayer().CreateCurve(CurveOf(curve));
  shape.Outline().SetWidth(options.crossOutlineWidth);
  return shape;
}

class CopyWriter {
 public:
  CopyWriter(const IVGShapeRange& source, double distance, const SimpleMultiply& options)
      : source_(source), box_(source.Box()), distance_(distance), options_(options) {}

  // Returns the shapes of the copy, followed by its crosses.
  IVGShapeRange Write(const Copy& copy, bool turned) const {
    const TNodeSimple upright{box_.Width(), box_.Height()};
    const TNodeSimple corner = TNodeSimple{box_.Left, box_.Bottom} + copy.corner;
    const TRectDbl box = MakeRect(corner, corner + (turned ? Turned(upright) : upright));
    const TNodeSimple way = turned ? box.Centre() - box_.Centre() : copy.corner;
    IVGShapeRange shapes =
        copy.kind == CornerCrossKind::kFirst ? source_ : source_.Duplicate(way.X, way.Y);
    if (turned) shapes.Rotate(90, box.Centre());
    if (options_.crosses && options_.crossSize > 0)
      shapes.Add(DrawCornerCrosses(Widened(box, distance_ / 2), copy.kind, options_));
    return shapes;
  }

 private:
  IVGShapeRange source_;
  TRectDbl box_;
  double distance_;
  SimpleMultiply options_;
};

IVGShape AsOne(const IVGShapeRange& shapes) {
  return shapes.Count() > 1 ? shapes.Group() : shapes.Shape(1);
}

using Copies = std::vector<IVGShapeRange>;

// The shape that was made last counts as selected last.
void SelectAll(std::vector<Copies> grid, const Copies& strip) {
  grid.push_back(strip);
  std::vector<IVGShape> shapes;
  for (const Copies& row : grid)
    for (const IVGShapeRange& copy : row) shapes.insert(shapes.end(), copy.begin(), copy.end());
  std::ranges::reverse(shapes);
  IVGShapeRange(std::move(shapes)).Select();
}

// The whole is a group of the rows and the strip, and a copy with crosses is a group in these.
void GroupAndSelect(const std::vector<Copies>& grid, const Copies& strip, bool crosses) {
  ActiveDocument().ClearSelection();
  IVGShapeRange parts, turned;
  for (const Copies& row : grid) {
    IVGShapeRange members;
    for (const IVGShapeRange& copy : row) crosses ? members.Add(AsOne(copy)) : members.Add(copy);
    parts.Add(members.Group());
  }
  for (const IVGShapeRange& copy : strip) turned.Add(AsOne(copy));
  if (!strip.empty()) parts.Add(AsOne(turned));
  parts.Group().AddToSelection();
}

}  // namespace

void MultiplyBox(const MultiplyBlock& block, const SimpleMultiply& options, Progress& progress) {
  DocumentJob job;
  const IVGShapeRange source = ActiveDocument().Selection();
  const TRectDbl box = source.Box();
  RequireExtent(box, block.distance);
  TNodeSimple size{box.Width(), box.Height()};
  if ((!options.fixAngle || options.twoDirections) &&
      IsBetterTurned(size, block, options.twoDirections)) {
    source.Rotate(90);
    size = Turned(size);
  }
  if (!HasPlace(size, block)) RefuseAsTooLarge();
  const CopyPlan plan = PlanCopies(size, block, options.twoDirections);

  const CopyWriter writer(source, block.distance, options);
  int done = 0;
  const auto write = [&](const std::vector<Copy>& planned, bool turned) {
    Copies copies;
    for (const Copy& copy : planned)
      if (progress.Step(0.9 * done++ / plan.count)) copies.push_back(writer.Write(copy, turned));
    return copies;
  };
  std::vector<Copies> grid;
  for (const std::vector<Copy>& row : plan.CopyGrid) grid.push_back(write(row, false));
  const Copies strip = write(plan.TurnedStrip, true);
  if (progress.Stopped()) return job.TakeBack();
  options.preserveLayers ? SelectAll(grid, strip) : GroupAndSelect(grid, strip, options.crosses);
}

}  // namespace nesting
