// Lines are worked out as horizontal ones, with x along the line and y across it, and mirrored in
// the diagonal to make them vertical.
#include "effects/puzzle/CutLines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Random.h"
#include "curves/CurveEdit.h"

namespace effects {

namespace {

constexpr double kSizeJitter = 0.02;   // of a cell's smaller side
constexpr double kPlaceJitter = 0.03;  // of the cell's side in the same direction

double RandomUpTo(double most) {
  constexpr double kSteps = 10000;
  return Random(static_cast<int>(most * kSteps)) / kSteps;
}

double RandomBetween(double a, double b) { return std::min(a, b) + RandomUpTo(std::abs(a - b)); }

struct Tab {
  double start, end;       // along the line
  double base, neck, tip;  // across it
};

// One row of cells, seen from the line that runs along it.
struct Strip {
  double length;
  int cells;
  double cellAcross;
  double CellAlong() const { return length / cells; }
};

Tab RandomTab(const PuzzleSettings& puzzle, const Strip& strip, int line, int cell) {
  const double along = strip.CellAlong(), across = strip.cellAcross;
  const double side = Random(2) == 0 ? 1 : -1;
  const double size = (puzzle.leaf / 100.0 + RandomUpTo(kSizeJitter)) * std::min(along, across);
  const double base = across * (line + (Random(puzzle.wave) - puzzle.wave / 2.0) / 1000);
  const double middle = along * (cell + 0.5);
  const double start = middle + along * RandomBetween(-kPlaceJitter, kPlaceJitter) - size / 2;
  const double end = middle + along * RandomBetween(-kPlaceJitter, kPlaceJitter) + size / 2;
  const double neck = size / 2 + RandomUpTo(kPlaceJitter) * across;
  const double tip = size + RandomUpTo(kPlaceJitter) * across;
  // In a long cell the jitter is larger than the tab, and could turn it inside out.
  const double lacking = std::max(size / 2 - (end - start), 0.0);
  return {start - lacking / 2, end + lacking / 2, base, base + side * neck,
          base + side * std::max(tip, neck + size / 4)};
}

// A run leaves one tab and meets the next in the direction of the line.
Bezier Run(TNodeSimple from, TNodeSimple to) {
  const TNodeSimple handle{(to.X - from.X) / 3, 0};
  return {from, from + handle, to - handle, to};
}

// The handles at the foot of a tab reach under its head, and so make the neck. At every node the
// two handles lie in one line: a knife need not stop anywhere.
void AppendTab(CutLine& line, const Tab& tab) {
  constexpr double kRound = std::numbers::sqrt2 / 3;  // a third of the chord of a quarter circle
  const double middle = (tab.start + tab.end) / 2;
  const TNodeSimple foot1{tab.start, tab.base}, neck1{tab.start, tab.neck}, tip{middle, tab.tip};
  const TNodeSimple neck2{tab.end, tab.neck}, foot2{tab.end, tab.base};
  const TNodeSimple stem{0, (tab.neck - tab.base) / 3};
  const TNodeSimple rise{0, (tab.tip - tab.neck) * kRound}, crown{(middle - tab.start) * kRound, 0};
  const TNodeSimple waist1{RandomBetween((tab.start + middle) / 2, middle), tab.base};
  const TNodeSimple waist2{RandomBetween((tab.end + middle) / 2, middle), tab.base};
  line.push_back({foot1, waist1, neck1 - stem, neck1});
  line.push_back({neck1, neck1 + rise, tip - crown, tip});
  line.push_back({tip, tip + crown, neck2 + rise, neck2});
  line.push_back({neck2, neck2 - stem, waist2, foot2});
}

CutLine InnerLine(const PuzzleSettings& puzzle, const Strip& strip, int index) {
  std::vector<Tab> tabs;
  for (int cell = 0; cell < strip.cells; ++cell) {
    tabs.push_back(RandomTab(puzzle, strip, index, cell));
  }
  CutLine line;
  TNodeSimple reached{0, tabs.front().base};
  for (const Tab& tab : tabs) {
    line.push_back(Run(reached, {tab.start, tab.base}));
    AppendTab(line, tab);
    reached = line.back().end;
  }
  line.push_back(Run(reached, {strip.length, reached.Y}));
  return line;
}

// The lines that divide `extent` into so many strips.
std::vector<CutLine> LinesAcross(const PuzzleSettings& puzzle, double extent, int strips,
                                 double length, int cells) {
  std::vector<CutLine> lines{{StraightLine({0, 0}, {length, 0})}};
  for (int index = 1; index < strips; ++index) {
    lines.push_back(InnerLine(puzzle, {length, cells, extent / strips}, index));
  }
  lines.push_back({StraightLine({0, extent}, {length, extent})});
  return lines;
}

void MirrorInDiagonal(CutLine& line) {
  for (Bezier& segment : line) {
    for (TNodeSimple* point :
         {&segment.start, &segment.control1, &segment.control2, &segment.end}) {
      std::swap(point->X, point->Y);
    }
  }
}

}  // namespace

CutLines RandomCutLines(const PuzzleSettings& puzzle) {
  CutLines lines;
  lines.vertical = LinesAcross(puzzle, puzzle.width, puzzle.columns, puzzle.height, puzzle.rows);
  for (CutLine& line : lines.vertical) MirrorInDiagonal(line);
  lines.horizontal = LinesAcross(puzzle, puzzle.height, puzzle.rows, puzzle.width, puzzle.columns);
  return lines;
}

void AppendCutLine(CurveData& curve, const CutLine& line) {
  const int path = AddSubPath(curve, line.front().start);
  curve.paths[path].nodes.reserve(line.size() + 1);
  for (const Bezier& segment : line) {
    AppendBezier(curve, path, segment);
  }
  if (line.back().end == line.front().start) SetClosed(curve, path, true);
  FindSmoothNodes(curve.paths[path]);
}

}  // namespace effects
