/*
 * Measures the area and centre of mass of shapes by counting grid cells. The flattened edges of
 * all paths first flip marks in one shared grid; a sweep along each row from the left then changes
 * between outside and inside at every marked cell. Marks are flipped, not set, so the order of the
 * paths has no effect, but all of them must be marked before the count.
 */
#include "model/ParityRaster.h"

#include <cstdint>

namespace {

class Grid {
 public:
  // A point on the far side of the box falls into cell `cells`, hence one more row and column. A
  // box 50 mm wide with 1000 cells gets 20 cells in a millimetre. The 1.0 prevents a division by
  // zero when the box has no size.
  Grid(const TRectDbl& box, int cells)
      : corner_{box.Left, box.Bottom},
        cells_(cells),
        scale_(cells / std::max({box.Width(), box.Height(), 1.0})),
        edges_(static_cast<std::size_t>(cells + 1) * static_cast<std::size_t>(cells + 1)) {}

  void MarkPathEdges(const TZelkOnePath& path) {
    for (const TZelkOneSegment& segment : path.Segment) {
      const auto nodes = segment.ApproxNode();
      for (std::size_t i = 1; i < nodes.size(); ++i)
        MarkEdge(CellOf(nodes[i - 1]), CellOf(nodes[i]));
    }
  }

  ParityRaster Count() const {
    std::int64_t count = 0, columns = 0, rows = 0;
    auto edge = edges_.begin();
    for (int y = 0; y <= cells_; ++y) {
      bool inside = false;
      for (int x = 0; x <= cells_; ++x) {
        inside ^= *edge++;
        if (!inside) continue;
        ++count;
        columns += x;
        rows += y;
      }
    }
    if (count == 0) return {0, corner_};
    const auto filled = static_cast<double>(count);
    const TNodeSimple mean{static_cast<double>(columns) / filled,
                           static_cast<double>(rows) / filled};
    return {filled / scale_ / scale_, corner_ + mean * (1 / scale_)};
  }

 private:
  RasterCell CellOf(TNodeSimple point) const {
    const TNodeSimple place = (point - corner_) * scale_;
    return {static_cast<int>(place.X), static_cast<int>(place.Y)};
  }

  void MarkEdge(RasterCell a, RasterCell b) {
    ForEachRowCrossing(
        a, b, [&](int x, int y) { edges_[static_cast<std::size_t>(y * (cells_ + 1) + x)] ^= 1; });
  }

  TNodeSimple corner_;
  int cells_;
  double scale_;  // cells in a millimetre
  std::vector<std::uint8_t> edges_;
};

}  // namespace

ParityRaster RasterOf(const TZelkShapes& shapes, int cells) {
  Grid grid(shapes.BoundBox(), cells);
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) grid.MarkPathEdges(path);
  }
  return grid.Count();
}
