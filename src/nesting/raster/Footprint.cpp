#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <utility>

#include "model/ZelkMath.h"
#include "nesting/raster/RasterCore.h"

namespace nesting {

namespace {

// The cells round one shape. A column's rows are bits of the same words, so that whole columns can
// be combined.
class LocalRaster {
 public:
  LocalRaster(int columns, int rows)
      : columns_(columns), rows_(rows), words_(rows / 64 + 1), bits_(columns * words_) {}

  void Toggle(int x, int y) { Word(x, y) ^= Bit(y); }
  void PutRun(int x, int from, int to, bool occupied) {
    for (int y = from; y <= to; y = (y | 63) + 1) {
      const std::uint64_t above = ~std::uint64_t{0} << (y & 63);
      const std::uint64_t run = (y | 63) <= to ? above : above & (2 * Bit(to) - 1);
      occupied ? Word(x, y) |= run : Word(x, y) &= ~run;
    }
  }
  void Put(int x, int y, bool occupied) { occupied ? Word(x, y) |= Bit(y) : Word(x, y) &= ~Bit(y); }

  // Adds the area between the toggled cells of another raster, which loses them. In these columns,
  // each takes up where the one to its left left off.
  void AddBetweenToggles(int left, int right, LocalRaster& toggles) {
    std::vector<std::uint64_t> inside(words_);
    for (int x = left; x <= right; ++x) {
      for (int word = 0; word < words_; ++word) {
        const int i = x * words_ + word;
        inside[word] ^= std::exchange(toggles.bits_[i], 0);
        bits_[i] |= inside[word];
      }
    }
  }

  void FillEnclosed();
  Footprint Area(const TNestRectInt& window) const;

 private:
  template <class Visit>
  void ForEachChange(Visit&& visit) const;
  int NextInColumn(int x, int y, bool occupied) const;
  std::uint64_t& Word(int x, int y) { return bits_[x * words_ + y / 64]; }
  static std::uint64_t Bit(int y) { return std::uint64_t{1} << (y & 63); }

  int columns_;
  int rows_;
  int words_;
  std::vector<std::uint64_t> bits_;
};

// Columns [from, to) of one row that are free.
struct FreeRun {
  int from;
  int to;
  bool outside = false;  // connected with the outside
};
using FreeRows = std::vector<std::vector<FreeRun>>;

void MarkOutside(FreeRows& rows, std::size_t row, int columns) {
  const auto touchesOutside = [&](const FreeRun& run, std::size_t neighbour) {
    return std::any_of(rows[neighbour].begin(), rows[neighbour].end(), [&](const FreeRun& other) {
      return other.outside && other.from < run.to && run.from < other.to;
    });
  };
  const bool border = row == 0 || row + 1 == rows.size();
  for (FreeRun& run : rows[row])
    run.outside = run.outside || border || run.from == 0 || run.to == columns ||
                  touchesOutside(run, row - 1) || touchesOutside(run, row + 1);
}

// Calls visit(x, y, occupied) for each cell that differs from the one to its left, column by
// column.
template <class Visit>
void LocalRaster::ForEachChange(Visit&& visit) const {
  for (int x = 0; x < columns_; ++x) {
    for (int word = 0; word < words_; ++word) {
      const std::uint64_t here = bits_[x * words_ + word];
      const std::uint64_t before = x > 0 ? bits_[(x - 1) * words_ + word] : 0;
      for (std::uint64_t changes = here ^ before; changes != 0; changes &= changes - 1) {
        const int bit = std::countr_zero(changes);
        visit(x, word * 64 + bit, (here >> bit & 1) != 0);
      }
    }
  }
}

// Fills what can't be reached from outside in one sweep up and one down. A winding pocket that
// needs more counts as enclosed.
void LocalRaster::FillEnclosed() {
  FreeRows rows(rows_, {{0, columns_}});
  ForEachChange([&](int x, int y, bool occupied) {
    if (occupied) {
      rows[y].back().to = x;
    } else {
      rows[y].push_back({x, columns_});
    }
  });
  for (std::size_t row = 0; row < rows.size(); ++row) MarkOutside(rows, row, columns_);
  for (std::size_t row = rows.size(); row-- > 0;) MarkOutside(rows, row, columns_);
  for (int row = 0; row < rows_; ++row)
    for (const FreeRun& run : rows[row])
      for (int x = run.from; x < run.to && !run.outside; ++x) Put(x, row, true);
}

// The occupied cells within the window.
Footprint LocalRaster::Area(const TNestRectInt& window) const {
  const int left = window.Left, right = window.Right, bottom = window.Bottom, top = window.Top;
  Footprint area;
  area.columns.reserve(2 * columns_);
  area.rows.reserve(2 * rows_);
  for (int x = left; x <= right; ++x) {
    for (int from = NextInColumn(x, bottom, true); from <= top;) {
      const int end = NextInColumn(x, from, false);
      area.columns.push_back({x, from, std::min(top, end - 1)});
      from = NextInColumn(x, end, true);
    }
  }

  std::vector<int> start(rows_, columns_);  // of the run that is open in each row
  const auto close = [&](int y, int end) {
    const int from = std::max(left, start[y]), to = std::min(right, end - 1);
    if (bottom <= y && y <= top && from <= to) area.rows.push_back({y, from, to});
    start[y] = columns_;
  };
  ForEachChange([&](int x, int y, bool occupied) { occupied ? void(start[y] = x) : close(y, x); });
  for (int y = 0; y < rows_; ++y) close(y, columns_);
  return area;
}

// The first row from `y` on that is occupied, or free.
int LocalRaster::NextInColumn(int x, int y, bool occupied) const {
  for (; y < rows_; y = (y | 63) + 1) {
    const std::uint64_t word = bits_[x * words_ + y / 64];
    const std::uint64_t wanted = (occupied ? word : ~word) >> (y & 63);
    if (wanted != 0) return std::min(rows_, y + std::countr_zero(wanted));
  }
  return rows_;
}

// An edge that is neither upright nor level, as a function of its row or of its column.
struct Slope {
  double slope;
  double intercept;

  Slope(Cell from, Cell to)
      : slope(static_cast<double>(to.y - from.y) / (to.x - from.x)),
        intercept(from.y - slope * from.x) {}
  int ColumnAt(int y) const { return RoundCell((y - intercept) / slope); }
  int RowAt(int x) const { return RoundCell(slope * x + intercept); }
};

// Toggles one cell of each row that the closed paths' edges cross.
void ToggleCrossings(std::span<const CellPath> paths, LocalRaster& raster) {
  for (const CellPath& path : paths) {
    for (std::size_t i = 1; path.closed && i < path.nodes.size(); ++i) {
      const Cell from = path.nodes[i - 1], to = path.nodes[i];
      const int bottom = std::min(from.y, to.y), top = std::max(from.y, to.y);
      if (from.x == to.x) {
        for (int y = bottom; y < top; ++y) raster.Toggle(from.x, y);
      } else if (from.y != to.y) {
        const Slope edge(from, to);
        for (int y = bottom; y < top; ++y) raster.Toggle(edge.ColumnAt(y), y);
      }
    }
  }
}

// Puts what the paths enclose into an empty raster; see CellPath::solid.
void FillInside(std::vector<CellPath> paths, LocalRaster& raster) {
  LocalRaster toggles = raster;
  std::ranges::stable_sort(paths, {}, &CellPath::solid);
  for (auto first = paths.begin(); first != paths.end();) {
    const auto end = std::find_if(first, paths.end(),
                                  [&](const CellPath& path) { return path.solid != first->solid; });
    const std::span<const CellPath> together(first, end);
    ToggleCrossings(together, toggles);
    const TNestRectInt box = BoundsOf(together);
    raster.AddBetweenToggles(box.Left, box.Right, toggles);
    first = end;
  }
}

// Puts everything nearer than `distance` to the outlines.
class Dilation {
 public:
  Dilation(int distance, bool occupied, LocalRaster& raster)
      : distance_(distance), occupied_(occupied), raster_(raster) {
    for (int x = 0, y = distance; x <= distance; ++x) {
      while (x * x + y * y > distance * distance) --y;
      disk_.push_back(y);
    }
  }

  void Add(const CellPath& path) {
    for (const Cell node : path.nodes)
      for (int x = -distance_; x <= distance_; ++x)
        raster_.PutRun(node.x + x, node.y - disk_[std::abs(x)], node.y + disk_[std::abs(x)],
                       occupied_);
    for (std::size_t i = 1; i < path.nodes.size(); ++i) AddEdge(path.nodes[i - 1], path.nodes[i]);
  }

 private:
  void AddEdge(Cell from, Cell to) {
    const int left = std::min(from.x, to.x), right = std::max(from.x, to.x);
    const int bottom = std::min(from.y, to.y), top = std::max(from.y, to.y);
    if (left == right) {
      for (int i = -distance_; i <= distance_; ++i)
        raster_.PutRun(left + i, bottom, top, occupied_);
    } else if (bottom == top) {
      for (int x = left; x <= right; ++x)
        raster_.PutRun(x, bottom - distance_, bottom + distance_, occupied_);
    } else {
      const Slope edge(from, to);
      MakeLineAcross(from, to);
      if (right - left < top - bottom) {
        for (int y = bottom; y <= top; ++y) Stamp(edge.ColumnAt(y), y);
      } else {
        for (int x = left; x <= right; ++x) Stamp(x, edge.RowAt(x));
      }
    }
  }

  // Two cells wide, so that no gaps stay between neighbouring stamps.
  void MakeLineAcross(Cell from, Cell to) {
    const double angle =
        VectorAngle({1.0 * from.x, 1.0 * from.y}, {1.0 * to.x, 1.0 * to.y}) + std::numbers::pi / 2;
    const double cosine = std::cos(angle), sine = std::sin(angle);
    line_.clear();
    for (int i = -distance_; i <= distance_; ++i) {
      const Cell cell{RoundCell(i * cosine), RoundCell(i * sine)};
      line_.push_back(cell);
      line_.push_back({cell.x + 1, cell.y});
    }
  }

  void Stamp(int x, int y) {
    for (const Cell cell : line_) raster_.Put(x + cell.x, y + cell.y, occupied_);
  }

  int distance_;
  bool occupied_;
  LocalRaster& raster_;
  std::vector<int> disk_;  // half its height, from the middle column on
  std::vector<Cell> line_;
};

// Calls visit(x, y) all along a line, by rows and by columns. A line without length has no cells.
template <class Visit>
void WalkLine(Cell from, Cell to, Visit&& visit) {
  const int left = std::min(from.x, to.x), right = std::max(from.x, to.x);
  const int bottom = std::min(from.y, to.y), top = std::max(from.y, to.y);
  if (from == to) return;
  if (left == right) {
    for (int y = bottom; y <= top; ++y) visit(left, y);
  } else if (bottom == top) {
    for (int x = left; x <= right; ++x) visit(x, bottom);
  } else {
    const Slope line(from, to);
    for (int y = bottom; y <= top; ++y) visit(line.ColumnAt(y), y);
    for (int x = left; x <= right; ++x) visit(x, line.RowAt(x));
  }
}

constexpr Cell kBlock[] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
constexpr Cell kCross[] = {{0, 0}, {1, 1}, {-1, -1}, {1, -1}, {-1, 1}};

std::vector<CellPath> Moved(std::span<const CellPath> paths, int dx, int dy) {
  std::vector<CellPath> moved(paths.begin(), paths.end());
  for (CellPath& path : moved)
    for (Cell& node : path.nodes) node = {node.x + dx, node.y + dy};
  return moved;
}

Footprint MovedBack(Footprint area, int dx, int dy) {
  for (Footprint::Run& run : area.columns) run = {run.line - dx, run.from - dy, run.to - dy};
  for (Footprint::Run& run : area.rows) run = {run.line - dy, run.from - dx, run.to - dx};
  return area;
}

}  // namespace

Footprint FootprintOf(std::span<const CellPath> paths, const TNestRectInt& box,
                      std::span<const CellLine> links, const FootprintRule& rule) {
  // The margin decides which of two cells an edge takes where it runs exactly between them.
  const int margin = 2 * rule.distance;
  constexpr int kSpare =
      1;  // at the right and top, for a node that rounds to a cell beyond the box
  const int dx = margin - box.Left, dy = margin - box.Bottom;
  LocalRaster raster(box.Width() + 2 * margin + 1 + kSpare, box.Height() + 2 * margin + 1 + kSpare);
  const std::vector<CellPath> local = Moved(paths, dx, dy);

  if (rule.cover != Cover::kBorder) FillInside(local, raster);
  if (rule.cover != Cover::kInside) {
    Dilation dilation(rule.distance, rule.cover != Cover::kShrunk, raster);
    for (const CellPath& path : local) dilation.Add(path);
  }
  if (rule.fillEnclosed) raster.FillEnclosed();
  const std::span<const Cell> brush =
      rule.links == FootprintRule::kBlocks ? std::span<const Cell>(kBlock) : kCross;
  for (const CellLine& link : links) {
    WalkLine({link.from.x + dx, link.from.y + dy}, {link.to.x + dx, link.to.y + dy},
             [&](int x, int y) {
               for (const Cell cell : brush)
                 raster.Put(x + cell.x, y + cell.y, rule.cover == Cover::kWidened);
             });
  }

  const int before = margin - rule.distance, beyond = margin + rule.distance + 1;
  return MovedBack(raster.Area({before, box.Width() + beyond, before, box.Height() + beyond}), dx,
                   dy);
}

void DrawSheetLine(Grid& grid, Cell from, Cell to) {
  const auto pulled = [&](Cell end) {
    return Cell{std::max(1, std::min(end.x, grid.Width() - 2)),
                std::max(1, std::min(end.y, grid.Height() - 2))};
  };
  WalkLine(pulled(from), pulled(to), [&](int x, int y) {
    for (const Cell cell : kBlock) grid.Occupy(x + cell.x, y + cell.y);
  });
}

}  // namespace nesting
