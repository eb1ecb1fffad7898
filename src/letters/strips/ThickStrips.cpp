/*
 * Turns each path of the letters into flat strips of thick material, with lines to cut, zones to
 * mill for the bends and small pictures that tell where a strip belongs. RunEdgeRollWithThickness
 * gives every path a row, in which CreateEdgeRollForPath lays one strip after the other. The runs
 * and cuts of a strip are measured first; outline, bend marks and legend are then drawn from them
 * in the strip's own coordinates. All three must add the same gap of one depth per cut, or they
 * would no longer lie on each other.
 */
#include "letters/strips/ThickStrips.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Watch.h"
#include "model/Containment.h"

namespace letters {

namespace {

// A strip is drawn from (0, 0), with its pieces a depth apart.
struct Strip {
  const TEdgeRollThicknessParameters& parameters;
  TSegmentsOrder runs;
  // Initialised from the two members above, so it must stay declared after them.
  StripSections sections = MeasureStripSections(runs, parameters);
};

// The cutter's centre runs this far outside a piece.
double CutterRadius(const TEdgeRollThicknessParameters& parameters) {
  return parameters.UseToolsD ? parameters.ToolCuttingD / 2 : 0;
}

// With depth 90, no tools, a length of 250 and cuts at 100 and 200, the pieces span 0 to 100, 190
// to 290 and 380 to 430.
TZelkOneCurve CreateStripOutline(const Strip& strip) {
  const double depth = strip.parameters.Depth, aside = CutterRadius(strip.parameters);
  std::vector<double> ends = strip.sections.CutPositions;
  ends.push_back(strip.sections.TotalLength);
  TZelkOneCurve pieces;
  double start = 0, gaps = 0;
  for (const double end : ends) {
    pieces.AddPathRectangle({start + gaps - aside, -aside}, {end + gaps + aside, depth + aside});
    start = end;
    gaps += depth;
  }
  return pieces;
}

// The passes that clear a zone with the milling tool; a zone narrower than the tool gets one.
std::vector<double> PassesOver(double from, double middle, double to, double tool) {
  const auto count = static_cast<double>(::PiecesOf(to - from, tool));
  // The halves of a bend can differ, so its middle need not be that of the zone. The return also
  // keeps count - 1 below from being zero.
  if (count <= 1) return {middle};
  std::vector<double> passes;
  // The outer passes touch the borders of the zone and the others are spread evenly: three passes
  // of a 4 mm tool from 0 to 10 run at 2, 5 and 8.
  for (int pass = 0; pass < count; ++pass)
    passes.push_back(from + tool / 2 + pass * (to - from - tool) / (count - 1));
  return passes;
}

TZelkOneCurve CreateStripBendMarks(const Strip& strip) {
  const TEdgeRollThicknessParameters& parameters = strip.parameters;
  const std::vector<double>& cuts = strip.sections.CutPositions;
  // These are swapped after each pass and live outside the loop, so a pass begins on the side
  // where the last one ended, even from one bend to the next.
  double enter = parameters.Depth + CutterRadius(parameters), leave = -CutterRadius(parameters);
  TZelkOneCurve marks;
  double along = 0;
  for (std::size_t i = 1; i < strip.runs.size(); ++i) {
    along += strip.runs[i - 1].Length();
    // Counts the cuts before the bend, each of which has moved it by a gap. With depth 90 and a
    // cut at 100, a bend at 150 is drawn at 240. A cut exactly at the bend does not count.
    const auto gaps = std::ranges::lower_bound(cuts, along) - cuts.begin();
    const double middle = along + static_cast<double>(gaps) * parameters.Depth;
    const double from = middle - strip.runs[i - 1].BendEnd, to = middle + strip.runs[i].BendStart;
    if (!parameters.UseToolsD) {
      marks.AddPathRectangle({from, 0}, {to, parameters.Depth});
      continue;
    }
    TNodeSimpleArr serpentine;
    for (const double x : PassesOver(from, middle, to, parameters.ToolMillingD)) {
      serpentine.insert(serpentine.end(), {{x, enter}, {x, leave}});
      std::swap(enter, leave);
    }
    marks.AddPolyLineFromNodesArray(serpentine);
  }
  return marks;
}

// How far from the start of its piece a picture stands. It looks for room before the next bend.
double IconIndent(const Strip& strip, std::size_t piece, double width) {
  const double third = strip.parameters.Depth / 3;
  const TSegmentsOrderOne& first = strip.runs.front();
  // Centres the picture before the first bend, but at most a third of the depth in. At depth 90
  // and width 20, a free length of 50 gives 15, and one of 200 gives 30.
  if (piece == 0) return std::clamp((first.Length() - first.BendEnd - width) / 2, 0.0, third);
  const double cut = strip.sections.CutPositions[piece - 1];
  double passed = 0, room = strip.parameters.Depth, skipped = 0;
  for (const TSegmentsOrderOne& run : strip.runs) {
    if (cut > passed + run.Length()) {
      passed += run.Length();
      continue;
    }
    room = passed + run.Length() - run.BendEnd - cut;
    if (room > width + third) break;
    skipped += std::exchange(room, 0);
  }
  // No stretch had room, so the picture goes back to the start of the piece, less than a third of
  // the depth in or a milling tool's diameter.
  if (room == 0) skipped = 0;
  return skipped + std::min(third, std::max(strip.parameters.ToolMillingD, (room - width) / 2));
}

// Strokes that would run off their piece move closer together: the piece would show too few.
void AddTally(TZelkOneCurve& icon, const TRectDbl& box, std::size_t strokes, double pitch,
              double pieceLength) {
  constexpr double kClosest = 0.5;  // mm
  // One pitch more than there are strokes keeps the last one off the edge. A piece of 30 with a
  // picture of 20 and 4 strokes gives 10 / 5 = 2. Below kClosest the given pitch stays.
  const double fitting = (pieceLength - box.Width()) / static_cast<double>(strokes + 1);
  if (fitting >= kClosest) pitch = std::min(pitch, fitting);
  icon.Path.reserve(icon.Path.size() + strokes);
  for (std::size_t stroke = 1; stroke <= strokes; ++stroke) {
    const double x = box.Right + static_cast<double>(stroke) * pitch;
    icon.AddPathLine({x, box.Bottom}, {x, box.Top});
  }
}

// One picture for each piece. Where there are several, strokes beside it count the piece.
std::vector<TZelkOneCurve> CreateStripLegend(const Strip& strip, const TZelkOneCurve& letter) {
  const double depth = strip.parameters.Depth, pitch = 1.2 * strip.parameters.ToolMillingD;
  const std::vector<double>& cuts = strip.sections.CutPositions;
  const TRectDbl box = letter.BoundBox();
  std::vector<TZelkOneCurve> icons;
  for (std::size_t piece = 0; piece <= cuts.size(); ++piece) {
    const double start = piece == 0 ? 0 : cuts[piece - 1];
    const double end = piece < cuts.size() ? cuts[piece] : strip.sections.TotalLength;
    const double indent =
        IconIndent(strip, piece, box.Width() + static_cast<double>(piece) * pitch);
    TZelkOneCurve& icon = icons.emplace_back(letter);
    if (!cuts.empty()) AddTally(icon, box, piece + 1, pitch, end - start);
    // The last stroke stands farthest right. Without strokes the last path is one of the letter's
    // own, so the whole box must count too.
    const double width = std::max(box.Right, icon.Path.back().BoundBox().Right) - box.Left;
    // The search for room must not lead the picture off its piece.
    const double left =
        std::max(start, std::min(start + indent, end - width)) + static_cast<double>(piece) * depth;
    MoveBy(icon, {left - box.Left, depth / 3 - box.Bottom});
  }
  return icons;
}

// Nobody sees more nodes than these in a picture.
TZelkOnePath Sketched(const TZelkOnePath& path) {
  constexpr std::size_t kMostNodes = 250;
  if (path.Segment.size() <= kMostNodes) return path;
  TNodeSimpleArr nodes;
  // The step grows by half until few enough nodes remain: an outline 1000 wide tries 4, then 6,
  // then 9. Only end nodes are kept, so curves become chords.
  for (double step = std::max(path.Width(), path.Height()) / kMostNodes;; step *= 1.5) {
    nodes = {path.Segment.front().StartNode};
    for (const TZelkOneSegment& segment : path.Segment) {
      if (Distance(segment.EndNode, nodes.back()) >= step) nodes.push_back(segment.EndNode);
    }
    if (nodes.size() <= kMostNodes) break;
  }
  // The skipping may have dropped the last node, without which a closed outline would show a gap.
  const TNodeSimple end = path.Segment.back().EndNode;
  if (nodes.back() != end) nodes.push_back(end);
  TZelkOneCurve sketch;
  sketch.AddPolyLineFromNodesArray(nodes);
  return std::move(sketch.Path.front());
}

// Tells to which letter a path belongs, in a shape that may hold a whole word.
class LettersOfShape {
 public:
  explicit LettersOfShape(const std::vector<TZelkOnePath>& paths) : inside_(paths.size()) {
    std::vector<const TZelkOnePath*> all;
    for (const TZelkOnePath& path : paths) {
      all.push_back(&path);
      sketches_.push_back(Sketched(path));
    }
    around_ = PathsAround(all);
    // Rising order keeps every list in inside_ sorted, which the binary search in LetterOf relies
    // on.
    for (std::size_t path = 0; path < paths.size(); ++path) {
      for (const std::size_t outer : around_[path]) inside_[outer].push_back(path);
    }
  }

  // The contour round the path, and all that lies in it. A plate with very many holes shows only
  // the path itself.
  TZelkOneCurve LetterOf(std::size_t path) const {
    constexpr std::size_t kMostPaths = 50;
    const std::size_t outer = OuterOf(path);
    std::vector<std::size_t> inner;
    if (inside_[outer].size() <= kMostPaths) inner = inside_[outer];
    if (path != outer && !std::ranges::binary_search(inner, path))
      inner.insert(std::ranges::lower_bound(inner, path), path);
    TZelkOneCurve letter;
    letter.AddPath(sketches_[outer]);
    for (const std::size_t other : inner) letter.AddPath(sketches_[other]);
    return letter;
  }

 private:
  // Contours are taken in their order, each around the one before.
  std::size_t OuterOf(std::size_t path) const {
    // If contours 1 and 3 lie around path 5, it moves to 1 and then looks only for contours from 2
    // on around that one. The number rises with each step, so the search ends.
    for (std::size_t first = 0;; first = path + 1) {
      const auto next = std::ranges::lower_bound(around_[path], first);
      if (next == around_[path].end()) return path;
      path = *next;
    }
  }

  std::vector<TZelkOnePath> sketches_;
  std::vector<std::vector<std::size_t>> around_, inside_;
};

// The strips of one path stand side by side, from (0, y) on.
void CreateEdgeRollForPath(const TZelkOnePath& path, const Thumbnail& letter, double y,
                           const TEdgeRollThicknessParameters& parameters, bool splitAtBends,
                           EdgeRollResult& result) {
  constexpr double kTooShort = 1e-6;  // mm; such a strip is marked as a problem
  TNodeSimple corner{0, y};
  for (int first = 0, next = 0; first < path.SegmentCount(); first = next) {
    const Strip strip{parameters, BuildStripRuns(path, first, parameters, splitAtBends, result)};
    // A strip has at least one run, so the loop moves on by one segment or more.
    next = strip.runs.back().EndSegment + 1;
    if (strip.sections.TotalLength < kTooShort) continue;
    const bool isLast = next == path.SegmentCount();
    double right = corner.X;
    const auto lay = [&](TZelkShapes& list, TZelkOneCurve lines, int color) {
      MoveBy(lines, corner);
      // Measured before the lines are moved away. Nothing stands beside the last strip, so its
      // width is not needed.
      if (!isLast) right = std::max(right, lines.BoundBox().Right);
      AddLines(list, std::move(lines), color);
    };
    lay(result.EdgeRollCutShapes, CreateStripOutline(strip), kCutColor);
    lay(result.EdgeRollMillShapes, CreateStripBendMarks(strip), kMillColor);
    const TNodeSimple start = path.Segment[first].StartNode;
    for (auto& icon : CreateStripLegend(strip, letter.WithRing(start, parameters.Depth / 80)))
      lay(result.EdgeRollLegendShapes, std::move(icon), kLegendColor);
    corner.X = right + parameters.Depth;
  }
}

// The strokes that count the pieces grow with the square of their number.
void RefuseCountlessPieces(const TZelkShapes& shapes,
                           const TEdgeRollThicknessParameters& parameters) {
  // Piece n carries n strokes, so n pieces need about n * n / 2. A path of 10000 with pieces of
  // 100 makes 100 pieces and some 5000 strokes.
  constexpr double kMostStrokes = 1e6;
  if (!parameters.UseEdgeMaxLength) return;
  double strokes = 0;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path)
      strokes += std::pow(path.Length() / parameters.EdgeMaxLength, 2) / 2;
  }
  if (strokes > kMostStrokes)
    Refuse("The strips fall into too many pieces. Choose a larger \"Edge max length\".");
}

}  // namespace

EdgeRollResult RunEdgeRollWithThickness(const TZelkShapes& shapes,
                                        const TEdgeRollThicknessParameters& parameters,
                                        bool splitAtBends, Progress progress) {
  RefuseCountlessPieces(shapes, parameters);
  const double depth = parameters.Depth;
  EdgeRollResult result;
  double y = 0;
  for (const TZelkOneShape& shape : shapes.Shape) {
    const std::vector<TZelkOnePath>& paths = shape.Curve.Path;
    const LettersOfShape letters(paths);
    for (std::size_t i = 0; i < paths.size(); ++i) {
      const double shapesDone = static_cast<double>(&shape - shapes.Shape.data());
      const double done = shapesDone + static_cast<double>(i) / static_cast<double>(paths.size());
      if (!progress.Step(done / static_cast<double>(shapes.Shape.size()))) throw WorkStopped();
      const Thumbnail letter(letters.LetterOf(i), depth / 3);
      CreateEdgeRollForPath(paths[i], letter, y, parameters, splitAtBends, result);
      // The rows go upwards from y = 0, with about one depth free between them.
      y += depth + CutterRadius(parameters) + depth;
    }
  }
  const TRectDbl above = shapes.BoundBox(), rows = result.EdgeRollCutShapes.BoundBox();
  // The crosses and bend circles are not moved, since they lie on the letters themselves.
  for (TZelkShapes* list :
       {&result.EdgeRollCutShapes, &result.EdgeRollMillShapes, &result.EdgeRollLegendShapes}) {
    // The bottom of the rows is minus the cutter's radius and cancels it in the top, so the
    // material ends one depth below the letters. For one row at depth 90 and radius 1.5, 91.5 -
    // 1.5 = 90 makes the shift 180 below the letters' bottom, and the strip lies 90 to 180 under
    // it.
    for (TZelkOneShape& shape : list->Shape)
      shape.Move(above.Left, above.Bottom - depth - rows.Top - rows.Bottom);
  }
  return result;
}

}  // namespace letters
