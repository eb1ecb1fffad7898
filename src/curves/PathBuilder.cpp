/*
 * Drawing commands become paths of nodes in one curve. A move only notes the place; the first line
 * or curve after it opens a path, and drawing on after a close opens one at the old start. The
 * current point stays in the file's coordinates, and points are mapped as nodes are stored. A path
 * left with one node is taken out and its place kept as a dot. Taking the curve ends the path
 * still open, so the dots are complete only then.
 */
#include "curves/PathBuilder.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "curves/CurveEdit.h"

void PathBuilder::MoveTo(TNodeSimple point) {
  EndPath();
  current_ = start_ = point;
  isNew_ = true;
}

void PathBuilder::EndPath() {
  if (open_ && curve_.paths.back().nodes.size() < 2) LeaveOutPath();
  open_ = false;
}

void PathBuilder::LeaveOutPath() {
  dots_.push_back(curve_.paths.back().nodes.front().position);
  curve_.paths.pop_back();
}

CurveNode& PathBuilder::Last() {
  if (!open_) {
    const TNodeSimple start = map_(current_);
    CurvePath& path = curve_.paths.emplace_back();
    path.id = NewPartId();
    path.nodes.push_back({start, start, start, NewPartId()});
    open_ = true;
  }
  return curve_.paths.back().nodes.back();
}

void PathBuilder::LineTo(TNodeSimple end) {
  CurveNode& last = Last();
  current_ = end;
  const TNodeSimple point = map_(end);
  // The path is open by now, so lines that go nowhere leave one node, which becomes a dot.
  if (point == last.position) return;
  curve_.paths.back().nodes.push_back({point, point, point, NewPartId()});
}

void PathBuilder::CurveTo(TNodeSimple control1, TNodeSimple control2, TNodeSimple end) {
  CurveNode& last = Last();
  current_ = end;
  const TNodeSimple out = map_(control1), in = map_(control2), point = map_(end);
  // A curve back to its own node is a loop, unless both handles lie there too.
  if (point == last.position && in == point && out == point) return;
  // The push below may move the nodes in memory, so `last` is written first.
  last.out = out;
  last.segment = VGSegmentType::Curve;
  curve_.paths.back().nodes.push_back({point, in, point, NewPartId()});
}

void PathBuilder::QuadraticTo(TNodeSimple control, TNodeSimple end) {
  const TNodeSimple start = current_;
  // In one dimension, 0, 3, 0 gives handles at 2 and 2, and both curves reach 1.5 halfway.
  CurveTo(start + (control - start) * (2.0 / 3), end + (control - end) * (2.0 / 3), end);
}

// `degrees` turns the ellipse.
void PathBuilder::ArcTo(double rx, double ry, double degrees, bool large, bool clockwise,
                        TNodeSimple end) {
  const TNodeSimple start = current_;
  rx = std::abs(rx);
  ry = std::abs(ry);
  if (start == end || !(rx > 0 && ry > 0)) return LineTo(end);

  // In the frame of the ellipse, scaled to a unit circle, the arc runs from `way` to its opposite.
  const double turn = Radians(degrees);
  const double cosine = std::cos(turn), sine = std::sin(turn);
  const TNodeSimple half = (start - end) * 0.5;
  TNodeSimple way{(cosine * half.X + sine * half.Y) / rx, (cosine * half.Y - sine * half.X) / ry};
  const double reach = std::hypot(way.X, way.Y);
  if (reach > 1) {  // the ellipse is too small to reach the end, so it is enlarged
    rx *= reach;
    ry *= reach;
    way = way * (1 / reach);
  }
  const double distance = std::min(reach, 1.0);
  // The centre lies square to `way` and one unit from both ends: at a distance of 0.6 the offset
  // is 0.8 / 0.6, which puts the centre 0.8 from the middle.
  double offset = std::sqrt(std::max(0.0, 1 - distance * distance)) / distance;
  if (large == clockwise) offset = -offset;
  const TNodeSimple centre{offset * way.Y, -offset * way.X}, opposite = way * -1;
  double sweep = AngleBetween(way, centre, opposite);
  // The sign must match the direction: -π/2 becomes 3π/2 when clockwise.
  if (clockwise && sweep < 0) sweep += 2 * std::numbers::pi;
  if (!clockwise && sweep > 0) sweep -= 2 * std::numbers::pi;
  if (!std::isfinite(sweep)) return LineTo(end);

  const TNodeSimple middle = (start + end) * 0.5;
  const auto toFile = [&](TNodeSimple p) -> TNodeSimple {
    const double x = p.X * rx, y = p.Y * ry;
    return {middle.X + cosine * x - sine * y, middle.Y + sine * x + cosine * y};
  };
  // The part that reaches `opposite` takes `end` itself, so no rounding carries over.
  for (const Bezier& part : ArcAbout(centre, way, opposite, sweep)) {
    CurveTo(toFile(part.control1), toFile(part.control2),
            part.end == opposite ? end : toFile(part.end));
  }
}

void PathBuilder::Close() {
  current_ = start_;
  if (!open_ && isNew_) dots_.push_back(map_(start_));
  isNew_ = false;
  if (!open_) return;
  open_ = false;
  CurvePath& path = curve_.paths.back();
  std::vector<CurveNode>& nodes = path.nodes;
  if (nodes.size() < 2) return LeaveOutPath();
  const bool isOneLine = nodes.size() == 2 && nodes.front().segment == VGSegmentType::Line;
  if (isOneLine && !exact_) return;
  path.closed = true;
  const TNodeSimple way = nodes.front().position - nodes.back().position;
  constexpr double kRounding = 1e-9;  // mm
  if (std::hypot(way.X, way.Y) > (exact_ ? kRounding : kSameNode)) return;
  const CurveNode last = nodes.back();
  nodes.pop_back();
  // The last node merges into the first. Its handle moves by the same gap and so keeps its length
  // and direction.
  if (nodes.back().segment == VGSegmentType::Curve) nodes.front().in = last.in + way;
  if (nodes.size() > 1) return;
  if (nodes.back().segment == VGSegmentType::Curve) {  // it forms a loop, which needs two nodes
    InsertNode(curve_, static_cast<int>(curve_.paths.size()) - 1, 0, 0.5);
  }
  if (nodes.size() < 2) LeaveOutPath();
}

CurveData PathBuilder::Take() {
  EndPath();
  return std::move(curve_);
}
