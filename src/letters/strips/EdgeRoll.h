// What all methods of the edge roll share: the outlines of channel letters with their marked nodes,
// and the lists that their strips are drawn into.
//
// Outer contours run clockwise and holes counter-clockwise, so the letter always lies to the right,
// and a right turn is an outside corner.
#pragma once

#include "model/ShapesClass.h"

namespace letters {

// The mark of a node is the Tag of the segment that ends there.
enum RollNode { kPlainNode, kBendNode, kCutNode };

// Node i is the start of segment i. The first node of an open path is plain, and stays so.
RollNode MarkAt(const TZelkOnePath& path, int node);
void SetMark(TZelkOnePath& path, int node, RollNode mark);

void OrientEdgeRollPaths(TZelkShapes& shapes);
void MarkEdgeRollBendNodes(TZelkShapes& shapes, double degrees);
void SetFirstNode(TZelkOnePath& closedPath, int node);

// Colours are packed.
inline constexpr int kCutColor = 0, kMillColor = 255, kLegendColor = 65025;

struct EdgeRollResult {
  TZelkShapes EdgeRollCutShapes, EdgeRollMillShapes, EdgeRollLegendShapes;
  TZelkShapes EdgeRollProblemShapes, EdgeRollBendShapes;  // Only the preview shows these two.
  int BendsBesideCurves = 0;  // So many of the problems are such bends, which FixFace solves.
};

void AddCross(TZelkShapes& problems, TNodeSimple centre, double arm);
void AddLines(TZelkShapes& list, TZelkOneCurve lines, int color);  // Without paths it adds nothing.
void MoveBy(TZelkOneCurve& curve, TNodeSimple way);

// A small picture of a letter, with a ring round the node at which a strip begins.
class Thumbnail {
 public:
  Thumbnail(TZelkOneCurve letter, double size);  // Its box starts at (0, 0).
  TZelkOneCurve WithRing(TNodeSimple nodeOfLetter, double radius) const;

 private:
  TNodeSimple Shrunk(TNodeSimple point) const { return (point - corner_) * scale_; }

  TZelkOneCurve picture_;
  TNodeSimple corner_;
  double scale_;
};

// Puts cut lines, mill lines and legend on their three layers, each as a group, in one undo step.
void WriteEdgeRoll(const EdgeRollResult& result);

}  // namespace letters
