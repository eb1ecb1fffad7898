/*
 * Draws a jigsaw puzzle into the active layer, either as one curve with all cut lines or as a
 * closed curve for each piece. BuildPuzzle makes the random lines once, so the fallback to one
 * curve shows the very lines that could not be separated.
 */
#include "effects/puzzle/Puzzle.h"

#include <cmath>

#include "base/Message.h"
#include "base/Translate.h"
#include "effects/EffectJob.h"
#include "effects/puzzle/Pieces.h"

namespace effects {

namespace {

constexpr double kOutlineWidth = 1;  // mm

IVGShape Draw(CurveData curve) {
  const IVGShape shape =
      ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(curve)));
  shape.Outline().SetWidth(kOutlineWidth);
  return shape;
}

void DrawCombined(const CutLines& lines) {
  CurveData curve;
  for (const CutLine& line : lines.vertical) AppendCutLine(curve, line);
  for (const CutLine& line : lines.horizontal) AppendCutLine(curve, line);
  const EffectJob job;
  IVGShapeRange({Draw(std::move(curve))}).Select();
}

void DrawPieces(const PuzzleSettings& puzzle, const PuzzleEdges& edges, Progress& progress) {
  EffectJob job;
  for (int column = 0; column < puzzle.columns; ++column) {
    const double done = static_cast<double>(column) / puzzle.columns;
    if (!progress.Step(std::lerp(kBreakingShare, 1.0, done))) return job.TakeBack();
    for (int row = 0; row < puzzle.rows; ++row) Draw(PieceAt(edges, column, row));
  }
}

}  // namespace

void BuildPuzzle(const PuzzleSettings& puzzle, Progress& progress) {
  const CutLines lines = RandomCutLines(puzzle);
  if (puzzle.separate) {
    const std::optional<PuzzleEdges> edges = BreakAtCrossings(lines, progress);
    // A missing result has two causes: a stop, which must leave nothing drawn, and lines that
    // don't cross exactly once, which lead to the message and the combined drawing. Hence the stop
    // is tested first.
    if (progress.Stopped()) return;
    if (edges) return DrawPieces(puzzle, *edges, progress);
    ShowError(TranslateText("Cannot separate puzzle!"));
  }
  DrawCombined(lines);
}

}  // namespace effects
