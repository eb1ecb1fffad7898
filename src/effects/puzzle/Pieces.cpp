/*
 * Splits the cut lines of a puzzle at their crossings and chains the resulting edges into closed
 * piece outlines. BreakAtCrossings collects a grid of points, one for each meeting of a vertical
 * and a horizontal line, then cuts the lines of both kinds at those same points. PieceAt later
 * looks up the four edges round a cell and strings them together. This works because each pair of
 * lines shares one stored point, so the edges meet exactly at the corners.
 */
#include "effects/puzzle/Pieces.h"

#include "curves/CurveMeasure.h"
#include "model/BoxTree.h"

namespace effects {

namespace {

// Entry [i][j] is where vertical line i meets horizontal line j.
using Crossings = std::vector<TNodeSimpleArr>;

// Finds where a vertical line meets the inner horizontal ones.
class CrossingFinder {
 public:
  explicit CrossingFinder(const std::vector<CutLine>& horizontal)
      : lines_(horizontal), segmentsInLine_(static_cast<int>(horizontal[1].size())) {
    std::vector<TRectDbl> hulls;
    for (std::size_t j = 1; j + 1 < lines_.size(); ++j) {
      for (const Bezier& segment : lines_[j]) hulls.push_back(HullOf(segment));
    }
    tree_ = BoxTree(hulls);
  }

  // From the bottom of the frame to its top. There are none unless each line is met exactly once.
  std::optional<TNodeSimpleArr> Along(const CutLine& vertical) const {
    std::vector<TNodeSimpleArr> met(lines_.size());
    met.front() = {vertical.front().start};
    met.back() = {vertical.back().end};
    for (const Bezier& segment : vertical) {
      tree_.Visit(HullOf(segment), 0, [&](int other) {
        const int j = 1 + other / segmentsInLine_;
        const TNodeSimpleArr points = CrossingsOf(segment, lines_[j][other % segmentsInLine_]);
        met[j].insert(met[j].end(), points.begin(), points.end());
      });
    }
    TNodeSimpleArr crossings;
    for (const TNodeSimpleArr& points : met) {
      if (points.size() != 1) return std::nullopt;
      crossings.push_back(points[0]);
    }
    return crossings;
  }

 private:
  // Only a reference is kept, so the lines must outlive the finder.
  const std::vector<CutLine>& lines_;
  int segmentsInLine_;
  BoxTree tree_;
};

// The crossings begin and end with the line's own ends. The others lie on the runs between two
// tabs, because no line wanders as far as the tabs beside it.
std::vector<CutLine> BreakLine(const CutLine& line, const TNodeSimpleArr& crossings) {
  std::vector<CutLine> edges;
  double from = 0;
  for (std::size_t n = 1; n < crossings.size(); ++n) {
    if (line.front().line) {
      edges.push_back({StraightLine(crossings[n - 1], crossings[n])});
      continue;
    }
    // Crossing n lies on the run at index 5n, behind the n-th tab. Two edges share that run: the
    // one before takes the part up to the crossing, the next one the rest, from the parameter that
    // `from` carries over.
    const auto nextRun = line.begin() + static_cast<std::ptrdiff_t>(n) * kSegmentsPerCell;
    const double to = n + 1 == crossings.size() ? 1 : NearestParameter(*nextRun, crossings[n]);
    CutLine& edge = edges.emplace_back(nextRun - kSegmentsPerCell, nextRun + 1);
    edge.front() = PartOf(edge.front(), from, 1);
    edge.front().start = crossings[n - 1];
    edge.back() = PartOf(edge.back(), 0, to);
    // Both lines take the stored point here, not their own nearly equal cut, or the corners would
    // differ by rounding.
    edge.back().end = crossings[n];
    from = to;
  }
  return edges;
}

void AppendBackwards(CutLine& outline, const CutLine& edge) {
  for (auto segment = edge.rbegin(); segment != edge.rend(); ++segment) {
    outline.push_back(
        {segment->end, segment->control2, segment->control1, segment->start, segment->line});
  }
}

}  // namespace

std::optional<PuzzleEdges> BreakAtCrossings(const CutLines& lines, Progress& progress) {
  const std::size_t columns = lines.vertical.size() - 1;
  Crossings crossings(columns + 1);
  for (const CutLine& line : lines.horizontal) {
    crossings.front().push_back(line.front().start);
    crossings.back().push_back(line.back().end);
  }
  const CrossingFinder finder(lines.horizontal);
  for (std::size_t i = 1; i < columns; ++i) {
    std::optional<TNodeSimpleArr> along = finder.Along(lines.vertical[i]);
    if (!along || !progress.Step(kBreakingShare * i / columns)) return std::nullopt;
    crossings[i] = std::move(*along);
  }
  PuzzleEdges edges;
  for (std::size_t i = 0; i <= columns; ++i) {
    edges.vertical.push_back(BreakLine(lines.vertical[i], crossings[i]));
  }
  for (std::size_t j = 0; j < lines.horizontal.size(); ++j) {
    TNodeSimpleArr along;
    for (const TNodeSimpleArr& ofVertical : crossings) along.push_back(ofVertical[j]);
    edges.horizontal.push_back(BreakLine(lines.horizontal[j], along));
  }
  return edges;
}

// The left edge runs upwards and the top to the right; the right and the bottom are turned round.
// The last point equals the first exactly, which makes AppendCutLine close the path.
CurveData PieceAt(const PuzzleEdges& edges, int column, int row) {
  CutLine outline = edges.vertical[column][row];
  const CutLine& top = edges.horizontal[row + 1][column];
  outline.insert(outline.end(), top.begin(), top.end());
  AppendBackwards(outline, edges.vertical[column + 1][row]);
  AppendBackwards(outline, edges.horizontal[row][column]);
  CurveData piece;
  AppendCutLine(piece, outline);
  return piece;
}

}  // namespace effects
