// From the outline to single points on its skeleton: filling, thinning and sampling the raster.
#include <array>

#include "base/Rounding.h"
#include "centerline/engine/Run.h"
#include "model/ParityRaster.h"

namespace centerline {

namespace {

// The eight neighbours of a cell, once around it. The even ones share an edge with it.
constexpr std::array<Cell, 8> kAround = {
    {{-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}}};

// The block of 5 x 5 cells about a cell, without that cell and without the corners.
constexpr std::array<Cell, 20> kRing = [] {
  std::array<Cell, 20> ring;
  auto next = ring.begin();
  for (int row = -2; row <= 2; ++row) {
    for (int col = -2; col <= 2; ++col) {
      const int square = row * row + col * col;
      if (square > 0 && square < 8) *next++ = {row, col};
    }
  }
  return ring;
}();

int SetAmong(std::span<const Cell> offsets, const Raster& raster, Cell cell) {
  int count = 0;
  for (const Cell offset : offsets) count += raster[cell + offset] != 0;
  return count;
}
int EightNeighbourSum(const Raster& raster, Cell cell) { return SetAmong(kAround, raster, cell); }
int RingNeighbourSum(const Raster& raster, Cell cell) { return SetAmong(kRing, raster, cell); }

std::vector<Cell> SetCellsByColumn(const Raster& raster) {
  std::vector<Cell> cells = raster.SetCells();
  std::ranges::stable_sort(cells, {}, &Cell::col);
  return cells;
}

// A raster of one bit a cell, so that a pass of the thinning decides on 64 cells at once.
class Bits {
 public:
  Bits(const Raster& raster, const Bounds& bounds)
      : begin_(WordOf({bounds.MinRow, 0})), end_(WordOf({bounds.MaxRow + 1, 0})) {
    for (const Cell cell : raster.SetCells()) words_[WordOf(cell)] |= Word{1} << cell.col % kBits;
  }
  bool operator[](Cell cell) const { return words_[WordOf(cell)] >> cell.col % kBits & 1; }

  // Takes away the cells on the edge whose other neighbours all touch one inner cell, so that
  // nothing falls apart. False when there is none: all lines are one or two cells wide.
  bool Peel() {
    Words inner{};
    for (int i = begin_; i < end_; ++i) {
      inner[i] =
          Beside(words_, i, 0) & Beside(words_, i, 2) & Beside(words_, i, 4) & Beside(words_, i, 6);
    }
    return Remove([&](int i) {
      Word peeled = 0;
#pragma GCC unroll 4
      for (int edge = 0; edge < 8; edge += 2) {
        const Word openBehind = ~Beside(words_, i, edge + 4);
        const Word openAside = ~Beside(words_, i, edge + 6);
        peeled |= openBehind & (Beside(inner, i, edge) | (Beside(inner, i, edge + 1) & openAside));
      }
      return peeled;
    });
  }

  // Takes away the last cell of every line.
  void PruneLeaves() {
    Remove([&](int i) { return MatchesLeafTemplate(i); });
  }

 private:
  using Word = std::uint64_t;
  static constexpr int kBits = 64;
  static constexpr int kRowWords = GridWidth / kBits + 1;
  static constexpr int kSpareRows = 2;  // above and below, for looking beside the outermost cells
  using Words = std::array<Word, (GridHeight + 2 * kSpareRows) * kRowWords>;

  static int WordOf(Cell cell) { return (cell.row + kSpareRows) * kRowWords + cell.col / kBits; }

  // For each cell of word `i`, its neighbour in a direction of kAround.
  static Word Beside(const Words& words, int i, int direction) {
    const Cell offset = kAround[direction % 8];
    i += offset.row * kRowWords;
    if (offset.col > 0) return words[i] >> 1 | words[i + 1] << (kBits - 1);
    if (offset.col < 0) return words[i] << 1 | words[i - 1] >> (kBits - 1);
    return words[i];
  }

  // The cells of a word that have six empty neighbours in a row.
  Word MatchesLeafTemplate(int i) const {
    std::array<Word, 8> pairs;
#pragma GCC unroll 8
    for (int k = 0; k < 8; ++k) pairs[k] = Beside(words_, i, k) | Beside(words_, i, k + 1);
    Word leaves = 0;
    for (int k = 0; k < 8; ++k) leaves |= ~(pairs[k] | pairs[(k + 2) % 8] | pairs[(k + 4) % 8]);
    return leaves;
  }

  // All cells are chosen before the first one goes.
  bool Remove(const auto& choose) {
    Words kept = words_;
    for (int i = begin_; i < end_; ++i) {
      if (words_[i] != 0) kept[i] &= ~choose(i);
    }
    const bool changed = kept != words_;
    words_ = kept;
    return changed;
  }

  Words words_{};
  int begin_;  // the words of the rows in use
  int end_;
};

// How many base cells follow a cell without a gap, in both senses of a direction.
struct Reach {
  Reach(const Raster& skeleton, Cell cell, Cell step) : step(step) {
    for (Cell next = cell - step; skeleton[next] == kBase; next = next - step) ++back;
    for (Cell next = cell + step; skeleton[next] == kBase; next = next + step) ++ahead;
  }
  int Length() const { return back + ahead; }
  bool Centred() const { return ahead == back || ahead == back + 1; }

  Cell step;
  int back = 0;
  int ahead = 0;
};

// Cells that hold a line together, with two neighbours or fewer, stay.
void ClearRun(Raster& skeleton, Cell middle, const Reach& run) {
  const auto clear = [&](Cell step, int count) {
    for (Cell cell = middle + step; count > 0; cell = cell + step, --count) {
      if (EightNeighbourSum(skeleton, cell) > 2) skeleton.Set(cell, 0);
    }
  };
  clear(Cell{} - run.step, run.back);
  clear(run.step, run.ahead);
}

// Where each row enters or leaves the outline.
Raster RowCrossings(const Run& run) {
  const auto cellOf = [&](TNodeSimple point) {
    const GridNode node = GridNode::At(point);
    const auto scaled = [&](std::int64_t units) {
      return static_cast<int>(Trunc(static_cast<double>(units) * run.RasterScale)) + kMargin;
    };
    return RasterCell{scaled(node.X - run.RasterOrigin.X), scaled(node.Y - run.RasterOrigin.Y)};
  };
  Raster crossings;
  const auto toggle = [&](int col, int row) { crossings.Set({row, col}, !crossings[{row, col}]); };
  for (const TZelkOnePath& path : run.InputCurve->Path) {
    for (const TZelkOneSegment& segment : path.Segment) {
      const auto nodes = segment.ApproxNode();
      for (std::size_t i = 1; i < nodes.size(); ++i)
        ForEachRowCrossing(cellOf(nodes[i - 1]), cellOf(nodes[i]), toggle);
    }
  }
  return crossings;
}

}  // namespace

bool RasterizeOutline(Run& run) {
  const TRectDbl box = run.InputCurve->BoundBox();
  const GridNode low = GridNode::At({box.Left, box.Bottom});
  const GridNode high = GridNode::At({box.Right, box.Top});
  if (high.X <= low.X || high.Y <= low.Y) return false;
  run.RasterOrigin = low;
  run.RasterScale = std::min((GridWidth - 2 * kMargin) / static_cast<double>(high.X - low.X),
                             (GridHeight - 2 * kMargin) / static_cast<double>(high.Y - low.Y));
  Raster cells = RowCrossings(run);
  for (int row = 0; row < GridHeight; ++row) {
    int inside = 0;
    for (int col = 0; col < GridWidth; ++col) {
      inside ^= cells[{row, col}];
      cells.Set({row, col}, inside);
    }
  }
  run.ShapeRaster = FilledShape(std::move(cells));
  return true;
}

// The shape is worn down twice. The second time every pass also shortens the lines, so what only
// the first time leaves are the branches that run into ends and corners: the leaves.
Raster ThinRaster(const Raster& source, const Bounds& bounds) {
  Bits worn(source, bounds);
  Bits shortened = worn;
  while (worn.Peel()) continue;
  for (bool peeled = true; peeled;) {
    peeled = shortened.Peel();
    shortened.PruneLeaves();
  }
  Raster skeleton;
  for (int row = bounds.MinRow; row <= bounds.MaxRow; ++row) {
    for (Cell cell{row, bounds.MinCol}; cell.col <= bounds.MaxCol; ++cell.col) {
      if (worn[cell] && EightNeighbourSum(source, cell) == 8)
        skeleton.Set(cell, shortened[cell] ? kBase : kLeaf);
    }
  }
  return skeleton;
}

// Of a run of cells that lies across a line, only the middle one is needed.
void ThinRuns(Raster& skeleton) {
  constexpr double kDiagonalStep = 1.4;
  for (const Cell cell : SetCellsByColumn(skeleton)) {
    if (skeleton[cell] == 0) continue;
    const Reach inRow(skeleton, cell, {0, 1}), inColumn(skeleton, cell, {1, 0});
    const Reach rising(skeleton, cell, {1, 1}), falling(skeleton, cell, {1, -1});
    const auto diagonal = Round(kDiagonalStep * std::max(rising.Length(), falling.Length()));
    const auto liesAcross = [&](const Reach& run, const Reach& other) {
      return run.Centred() && (run.Length() < other.Length() || run.Length() < diagonal);
    };
    if (liesAcross(inRow, inColumn)) ClearRun(skeleton, cell, inRow);
    if (liesAcross(inColumn, inRow)) ClearRun(skeleton, cell, inColumn);
  }
}

// The cells with the most neighbours, which are the junctions, are kept first.
void SampleSkeleton(Raster& skeleton) {
  const std::vector<Cell> cells = SetCellsByColumn(skeleton);
  int most = 0;
  for (const Cell cell : cells) most = std::max(most, RingNeighbourSum(skeleton, cell));
  for (int neighbours = most; neighbours > 0; --neighbours) {
    for (const Cell cell : cells) {
      if (skeleton[cell] == 0 || RingNeighbourSum(skeleton, cell) != neighbours) continue;
      for (const Cell offset : kRing) skeleton.Set(cell + offset, 0);
    }
  }
}

}  // namespace centerline
