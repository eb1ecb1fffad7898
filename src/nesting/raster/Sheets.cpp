#include "nesting/raster/Sheets.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "nesting/raster/Polygons.h"

namespace nesting {

namespace {

// Where the sheet will stand in the drawing: below the selection, or beside the sheet before it.
TRectDbl BoundBoxOf(const NestingJob& job, const TBlock& sheets, int sheet) {
  const TNestParameters& own = sheets[sheet].NP;
  if (job.rules.cornerOfSheet) {
    const TNodeSimple corner = job.rules.cornerOfSheet(job, sheet);
    return MakeRect(corner, {corner.X + own.Media_W, corner.Y + own.Media_H});
  }
  const int gap = job.NestParams.Orientation_Dis;
  TRectDbl box;
  box.Left = job.SelectionBox.Left;
  box.Bottom = job.SelectionBox.Bottom - own.Media_H - gap;
  if (sheet > 0) {
    const TRectDbl& previous = sheets[sheet - 1].BoundBox;
    switch (job.NestParams.Orientation_CB) {
      case 1:
        box.Left = previous.Left - own.Media_W - gap;
        break;
      case 2:
        box.Bottom = previous.Top + gap;
        break;
      case 3:
        box.Bottom = previous.Bottom - own.Media_H - gap;
        break;
      default:
        box.Left = previous.Right + gap;
    }
  }
  box.Right = box.Left + own.Media_W;
  box.Top = box.Bottom + own.Media_H;
  return box;
}

void OccupyPadding(Grid& grid, int padding) {
  const int top = grid.Height() - padding;
  for (int x = 0; x <= grid.Width() && padding > 0; ++x) {
    if (x < padding || x >= grid.Width() - padding) {
      grid.OccupyRun(x, 0, grid.Height());
    } else {
      grid.OccupyRun(x, 0, std::min(padding - 1, grid.Height()));
      grid.OccupyRun(x, std::max(0, top), grid.Height());
    }
  }
}

std::optional<int> ContainerOf(const NestingJob& job, const Layout& layout, int sheet) {
  for (int i = 0; i < static_cast<int>(layout.Place.size()); ++i)
    if (job.IsContainer(i) && layout.Place[i].sheetNo == sheet) return i;
  return std::nullopt;
}

Cell Moved(Cell cell, const TNestPlacedShape& place) {
  return {cell.x + place.x, cell.y + place.y};
}

Footprint FootprintAt(const NestingJob& job, int shape, const TNestPlacedShape& place,
                      Cover cover) {
  const TNShape& prepared = *job.NestShapes[shape];
  const std::vector<CellPath> nodes = NodeTurner(prepared).At(place.a);
  return FootprintOf(nodes, prepared.AnglesSRR[place.AngC].Rect, TurnedEdges(prepared, nodes),
                     {.distance = place.placedDistance,
                      .fillEnclosed = !job.NestParams.PlaceInside_Enable && nodes.size() > 1 &&
                                      !job.IsContainer(shape),
                      .cover = cover,
                      .links = FootprintRule::kBlocks});
}

void FreeInsideOnly(const NestingJob& job, int container, const TNestPlacedShape& place,
                    Grid& grid) {
  grid.Occupy(FootprintAt(job, container, place, Cover::kShrunk), place.x, place.y);
  grid.Invert();
  const TNShape& shape = *job.NestShapes[container];
  for (const CellLine& line : TurnedEdges(shape, NodeTurner(shape).At(place.a)))
    DrawSheetLine(grid, Moved(line.from, place), Moved(line.to, place));
}

void MoveTo(double left, double bottom, TBlockSingle& sheet) {
  sheet.BoundBox = {left, bottom + sheet.NP.Media_H, left + sheet.NP.Media_W, bottom};
}

// Moves the sheets, which stand right of and above or below (0, 0), so that `middle` is in the
// middle of their right and upper edge.
void Centre(TBlock& sheets, TNodeSimple middle) {
  double right = 0, top = 0;
  for (const TBlockSingle& sheet : sheets) {
    right = std::max(right, sheet.BoundBox.Right);
    top = std::max(top, sheet.BoundBox.Top);
  }
  for (TBlockSingle& sheet : sheets)
    MoveTo(sheet.BoundBox.Left - right / 2 + middle.X, sheet.BoundBox.Bottom - top / 2 + middle.Y,
           sheet);
}

void ArrangeInGrid(int gap, TBlock& sheets) {
  int width = 1, height = 1;
  for (const TBlockSingle& sheet : sheets) {
    width = std::max(width, sheet.NP.Media_W + gap);
    height = std::max(height, sheet.NP.Media_H + gap);
  }
  const double ratio = std::max(0.001, 1.0 * height / width);
  const int columns = std::max(1, static_cast<int>(std::sqrt(sheets.size() * ratio)));
  for (int i = 0; i < static_cast<int>(sheets.size()); ++i)
    MoveTo(1.0 * (i % columns) * width, 1.0 * (i / columns) * height, sheets[i]);
}

void ArrangeInRows(int gap, TBlock& sheets) {
  constexpr double kLongestRow = 40000;
  double x = 0, y = 0;
  for (TBlockSingle& sheet : sheets) {
    if (x + sheet.NP.Media_W > kLongestRow) {
      x = 0;
      y -= sheet.NP.Media_H + gap;
    }
    MoveTo(x, y, sheet);
    x += sheet.NP.Media_W + gap;
  }
}

// A line that keeps others from being placed around a fixed shape.
struct Anchor {
  Cell from;
  Cell to;
  float length;
};

struct FixedShape {
  std::vector<Cell> nodes;  // on the sheet
  TRectDbl box;
  bool connected = false;
};

FixedShape FixedShapeAt(const TNShape& shape, const TNestPlacedShape& place) {
  FixedShape fixed;
  for (const CellPath& path : NodeTurner(shape).At(place.a))
    for (const Cell node : path.nodes) fixed.nodes.push_back(Moved(node, place));
  const TNestRectInt& box = shape.AnglesSRR[place.AngC].Rect;
  fixed.box = {1.0 * place.x + box.Left, 1.0 * place.y + box.Top, 1.0 * place.x + box.Right,
               1.0 * place.y + box.Bottom};
  return fixed;
}

double GapToEdge(const FixedShape& shape, const Grid& grid) {
  return std::min({shape.box.Left, grid.Width() - shape.box.Right, shape.box.Bottom,
                   grid.Height() - shape.box.Top});
}

Anchor ShortestToEdge(const FixedShape& shape, const Grid& grid) {
  const int width = grid.Width(), height = grid.Height();
  Anchor best{{}, {}, std::numeric_limits<float>::max()};
  for (const Cell node : shape.nodes) {
    const Anchor lines[] = {{node, {0, node.y}, 1.0f * node.x},
                            {node, {width - 1, node.y}, 1.0f * width - node.x},
                            {node, {node.x, 0}, 1.0f * node.y},
                            {node, {node.x, height - 1}, 1.0f * height - node.y}};
    for (const Anchor& line : lines)
      if (line.length < best.length) best = line;
  }
  return best;
}

const Cell* NearestTo(Cell point, const std::vector<Cell>& nodes, double& distance) {
  const Cell* nearest = nullptr;
  for (const Cell& node : nodes) {
    const double other = std::hypot(node.x - point.x, node.y - point.y);
    if (other >= distance) continue;
    distance = other;
    nearest = &node;
  }
  return nearest;
}

// The line to the connected shape that is nearer than any edge of the sheet, else to that edge.
Anchor ShortestAnchor(const FixedShape& shape, const std::vector<FixedShape>& all,
                      const Grid& grid) {
  Anchor best = ShortestToEdge(shape, grid);
  for (const FixedShape& other : all) {
    if (!other.connected || !RectsOverlap(other.box, shape.box, best.length)) continue;
    double distance = std::numeric_limits<double>::max();
    const Cell end = *NearestTo(shape.nodes.front(), other.nodes, distance);
    const Cell* nearer = NearestTo(end, shape.nodes, distance);
    if (distance < best.length)
      best = {nearer ? *nearer : shape.nodes.front(), end, static_cast<float>(distance)};
  }
  return best;
}

void AnchorShapes(std::vector<FixedShape>& shapes, Grid& grid) {
  const auto nearer = [&](const FixedShape& a, const FixedShape& b) {
    return GapToEdge(a, grid) < GapToEdge(b, grid);
  };
  const auto anchor = std::min_element(shapes.begin(), shapes.end(), nearer);
  const auto connect = [&](FixedShape& shape) {
    const Anchor line = ShortestAnchor(shape, shapes, grid);
    DrawSheetLine(grid, line.from, line.to);
    shape.connected = true;
  };
  if (anchor != shapes.end()) connect(*anchor);
  for (FixedShape& shape : shapes)
    if (!shape.connected) connect(shape);
}

}  // namespace

void CreateSheet(const NestingJob& job, const TNestParameters& parameters, Layout& layout) {
  layout.Sheets.push_back({.NP = parameters});
  const int sheet = static_cast<int>(layout.Sheets.size()) - 1;
  TBlockSingle& created = layout.Sheets.back();
  created.m = Grid(parameters.Media_W, parameters.Media_H);
  OccupyPadding(created.m, parameters.Padding);
  created.BoundBox = BoundBoxOf(job, layout.Sheets, sheet);
}

void ClearSheet(const NestingJob& job, Layout& layout, int index) {
  TBlockSingle& sheet = layout.Sheets[index];
  sheet.EnableToPlace = true;
  sheet.Boxes.clear();
  sheet.m = Grid(sheet.NP.Media_W, sheet.NP.Media_H);
  if (const std::optional<int> container = ContainerOf(job, layout, index)) {
    FreeInsideOnly(job, *container, layout.Place[*container], sheet.m);
  } else {
    OccupyPadding(sheet.m, sheet.NP.Padding);
  }
}

void RasterizeShape(const NestingJob& job, Layout& layout, int shape) {
  const TNestPlacedShape& place = layout.Place[shape];
  if (!place.placed) return;
  TBlockSingle& sheet = layout.Sheets[place.sheetNo];
  sheet.m.Occupy(FootprintAt(job, shape, place, Cover::kWidened), place.x, place.y);
  sheet.Boxes.push_back(job.BoxOf(shape, place));
}

void RebuildSheet(const NestingJob& job, Layout& layout, int sheet, int without) {
  ClearSheet(job, layout, sheet);
  for (int i = 0; i < static_cast<int>(layout.Place.size()); ++i)
    if (i != without && layout.Place[i].sheetNo == sheet && !job.IsContainer(i))
      RasterizeShape(job, layout, i);
}

void AnchorFixedShapes(const NestingJob& job, Layout& layout) {
  for (std::size_t sheet = 0; sheet < layout.Sheets.size(); ++sheet) {
    std::vector<FixedShape> fixed;
    for (std::size_t i = 0; i < layout.Place.size(); ++i) {
      const TNestPlacedShape& place = layout.Place[i];
      if (place.placedManually && place.sheetNo == static_cast<int>(sheet))
        fixed.push_back(FixedShapeAt(*job.NestShapes[i], place));
    }
    AnchorShapes(fixed, layout.Sheets[sheet].m);
  }
}

void ArrangeSheets(const NestingJob& job, const TRectDbl& page, TBlock& sheets) {
  for (int i = 0; i < static_cast<int>(sheets.size()); ++i)
    sheets[i].BoundBox = BoundBoxOf(job, sheets, i);
  if (job.NestParams.IsOnPage()) {
    ArrangeInGrid(job.NestParams.Orientation_Dis, sheets);
    Centre(sheets, page.Centre());
  }
  constexpr double kFar = 20000;
  const auto tooFar = [](const TBlockSingle& sheet) {
    const TRectDbl& box = sheet.BoundBox;
    return box.Left < -kFar || box.Right > kFar || box.Bottom < -kFar || box.Top > kFar;
  };
  if (std::none_of(sheets.begin(), sheets.end(), tooFar)) return;
  ArrangeInRows(job.NestParams.Orientation_Dis, sheets);
  Centre(sheets, {0, 0});
}

}  // namespace nesting
