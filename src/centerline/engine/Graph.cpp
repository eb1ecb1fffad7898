// Looks up neighbours, degrees and continuations among the links and the chords.
#include "centerline/engine/Graph.h"

namespace centerline {

Neighbours NeighboursOf(const Run& run) {
  Neighbours neighbours(run.SkeletonPoints.size());
  for (const Link link : run.TreeLinks) {
    neighbours[link.first].push_back(link.second);
    neighbours[link.second].push_back(link.first);
  }
  return neighbours;
}

std::vector<int> EdgesAt(const Run& run, int point) {
  std::vector<int> edges;
  for (int edge = 0; edge < std::ssize(run.GraphEdges); ++edge) {
    if (run.GraphEdges[edge].Has(point)) edges.push_back(edge);
  }
  return edges;
}

int DegreeOf(const Run& run, int point) {
  int degree = 0;
  for (const Edge& edge : run.GraphEdges) degree += (edge.first == point) + (edge.second == point);
  return degree;
}

int StraightestContinuation(const Run& run, int from, int at) {
  if (AtMostOnce(run, at)) return at;
  int straightest = 0;
  double widest = 0;
  for (const Edge& edge : run.GraphEdges) {
    if (!edge.Has(at) || edge.Other(at) == from) continue;
    const double angle = run.Angle(from, at, edge.Other(at));
    if (angle <= widest) continue;
    widest = angle;
    straightest = edge.Other(at);
  }
  return straightest;
}

std::optional<Cell> WidestCell(const Run& run, Cell from, Cell to, int first, int last) {
  std::optional<Cell> widest;
  double largest = 0;
  for (int step = first; step <= last; ++step) {
    const Cell cell = Sample(from, to, step, StepsBetween(from, to));
    const double radius = run.ShapeRaster.InscribedRadius(cell);
    if (radius <= largest) continue;
    largest = radius;
    widest = cell;
  }
  return widest;
}

}  // namespace centerline
