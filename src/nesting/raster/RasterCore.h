// The raster on which shapes are nested: what a shape covers, where its outline meets occupied
// cells, and the lowest place for it on a sheet.
//
// Shapes come in as polygons in cells, already turned. Both generations of the engine share this
// core; what differs between them (which lines tie the parts of a shape together, where a search
// starts) is in what they pass.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "nesting/raster/Grid.h"

namespace nesting {

struct TNestRectInt {
  int Left = 0;
  int Right = 0;
  int Bottom = 0;
  int Top = 0;

  int Width() const { return Right - Left; }
  int Height() const { return Top - Bottom; }
  friend bool operator==(const TNestRectInt&, const TNestRectInt&) = default;
};

// One part of a shape, in cells from the shape's centre. A closed one ends with its first node.
struct CellPath {
  std::vector<Cell> nodes;
  bool closed = false;
  int solid = 0;  // paths with the same number fill even-odd; each number covers what it fills
};
struct CellLine {
  Cell from;
  Cell to;
};

TNestRectInt BoundsOf(std::span<const CellPath> paths);

// The cells of a shape's outline: the nodes first, then those along the edges.
//
// Where an edge runs exactly between two cells, it takes the one with the even number on the sheet.
// Such a cell therefore depends on where the shape lies.
//
// An outline that reaches further than any sheet has no cells.
class Outline {
 public:
  struct Item {
    std::int16_t x;
    std::int16_t y;
    std::int8_t betweenColumns = 0;  // 1: between this cell and the next one
    std::int8_t betweenRows = 0;

    bool IsFixed() const { return !betweenColumns && !betweenRows; }
    Cell At(int centreX, int centreY) const {
      const int column = centreX + x, row = centreY + y;
      return {column + (column & betweenColumns), row + (row & betweenRows)};
    }
  };

  Outline() = default;
  // `probes` are nodes that come before all others. With `linked`, a line from the start of each
  // closed path to that of the one before counts as an edge.
  explicit Outline(std::span<const CellPath> paths, std::span<const Cell> probes = {},
                   bool linked = false);

  const std::vector<Item>& Items() const { return items_; }
  const std::vector<Item>& Between() const { return between_; }  // those between two cells

  // The first item, in their order, that is occupied when the centre lies at (x, y).
  const Item* FirstHit(const Grid& grid, int x, int y) const;

  // A few fixed items from all along the outline: mostly they are enough to rule a place out.
  using Few = std::array<Cell, 24>;
  const Few& Samples() const { return samples_; }

 private:
  void AddEdge(Cell from, Cell to);
  void TakeSamples();

  std::vector<Item> items_;
  std::vector<Item> between_;
  Few samples_;
};

enum class Cover {
  kWidened,  // the shape, its links and the distance around it
  kShrunk,   // its inside, less its links and the distance from its outline
  kInside,   // its inside, less its links
  kBorder,   // only the distance on both sides of its outline
};
struct FootprintRule {
  int distance = 1;           // cells kept free around the shape
  bool fillEnclosed = false;  // nothing may lie in the shape's holes
  Cover cover = Cover::kWidened;
  enum Links { kBlocks, kCrosses } links = kCrosses;
};
// What a shape covers, from its centre. `box` is the shape's at the angle that the search tried.
// `links` tie the parts of the shape together; no other outline can pass between them.
Footprint FootprintOf(std::span<const CellPath> paths, const TNestRectInt& box,
                      std::span<const CellLine> links, const FootprintRule& rule);

// A line two cells thick; its ends are pulled onto the sheet.
void DrawSheetLine(Grid& grid, Cell from, Cell to);

// A shape at one of the angles that a search tries.
struct Candidate {
  double Value = 0;  // the angle
  TNestRectInt Rect;
  Outline outline;
};

struct SearchRule {
  int angleLimit = 56;   // tries no more angles than these, evenly spread
  int startRow = 1;      // the lowest row that the shape may reach
  bool fromLeft = true;  // tries columns from the left
  int alignPercent = 30;
  bool centreOnShape = false;
  std::uint64_t without = 0;  // a bit for each angle that is not to be tried
};

struct Spot {
  int x = 0;
  int y = 0;
  int angle = 0;   // index of the candidate
  int lowest = 0;  // the lowest row that the shape reached on the way to this spot
};

// The spot with the lowest top edge; between equal ones the earlier angle, then the column nearer
// to the origin. A spot further right than one found before must be a good deal lower.
std::optional<Spot> FindLowestSpot(const Grid& grid, std::span<const Candidate> candidates,
                                   const SearchRule& rule);

// Whether any of the places that such a search looks at is free. When none is, it never will be.
bool HasFreeSpot(const Grid& grid, std::span<const Candidate> candidates, const SearchRule& rule);

// A shape at one angle, to be tried here and there.
struct PlacedOutline {
  const Outline& outline;
  TNestRectInt Rect;
  bool centreOnShape = false;

  // The cell that is hit first when the centre lies at (x, y).
  std::optional<Cell> FirstHit(const Grid& grid, int x, int y) const;
};
// The search takes coarse steps. This closes the gaps that they leave: it moves the shape down,
// towards the origin side, and down again.
void RefinePlacement(const Grid& grid, const PlacedOutline& shape, bool fromLeft, Cell& centre);
// Lets the shape sink between its neighbours, as long as it gains more height than it moves aside.
void CompactDown(const Grid& grid, const PlacedOutline& shape, Cell& centre);

}  // namespace nesting
