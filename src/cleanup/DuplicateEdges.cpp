#include "cleanup/DuplicateEdges.h"

#include <algorithm>
#include <utility>

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "base/TypeName.h"
#include "bridge/Copies.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "cleanup/Conversion.h"
#include "cleanup/SegmentsMatch.h"
#include "curves/CurveEdit.h"
#include "curves/IndexedPath.h"
#include "curves/ModelData.h"

namespace cleanup {

namespace {

using Segments = std::vector<Bezier>;

bool RunsAlong(const Bezier& b, const Bezier& a, double tolerance) {
  const auto isBeside = [&](TNodeSimple end) {
    return std::abs(SignedDistanceToLine(a.start, a.end, end)) <= tolerance;
  };
  return a.line && b.line && isBeside(b.start) && isBeside(b.end);
}

// What is left of `b` beside `a`. There is no result when `b` stays as it is.
std::optional<Segments> RestOf(const Bezier& b, const Bezier& a, bool runsAlong, double tolerance) {
  if (SegmentsMatch(a, b, tolerance)) return Segments{};
  if (!runsAlong) return std::nullopt;
  const double length = Distance(a.start, a.end);
  const auto along = [&](TNodeSimple end) { return Dot(end - a.start, a.end - a.start) / length; };
  const double from = along(b.start), to = along(b.end);
  const auto isCovered = [&](double at) { return at >= -tolerance && at <= length + tolerance; };
  const TNodeSimple near = from < to ? a.start : a.end, far = from < to ? a.end : a.start;
  const double before = isCovered(from) ? 0 : Distance(b.start, near);
  const double after = isCovered(to) ? 0 : Distance(far, b.end);
  // Lines that only touch end to end keep their length. As every change takes some away, repeated
  // work comes to an end.
  if (before + after > std::max(0.0, Distance(b.start, b.end) - tolerance)) return std::nullopt;
  Segments rest;
  if (before > 0) rest.push_back(StraightLine(b.start, near));
  if (after > 0) rest.push_back(StraightLine(far, b.end));
  return rest;
}

// A segment of a path, and what is left of it.
struct Edge {
  std::size_t path;  // counted through all curves
  Bezier drawn;
  Segments rest{drawn};
  bool changed = false;

  // The pieces end at the corners of other edges, which may turn a short one a little. So only the
  // edges as drawn tell whether one runs along the other.
  void GiveWayTo(const Edge& other, double tolerance) {
    const bool runsAlong = RunsAlong(drawn, other.drawn, tolerance);
    for (const Bezier& a : other.rest) {
      for (auto piece = rest.begin(); piece != rest.end();) {
        const auto left = RestOf(*piece, a, runsAlong, tolerance);
        if (!left) {
          ++piece;
          continue;
        }
        piece = rest.insert(rest.erase(piece), left->begin(), left->end()) + std::ssize(*left);
        changed = true;
      }
    }
  }
};

// An edge depends on earlier paths alone, which are finished by the time its turn comes.
std::vector<Edge> ComparedEdges(const std::vector<CurveData>& curves, double tolerance,
                                Progress& progress) {
  std::vector<Edge> edges;
  std::vector<TRectDbl> hulls;
  std::size_t paths = 0;
  for (const CurveData& curve : curves) {
    for (const CurvePath& path : curve.paths) {
      for (int i = 0; i < path.SegmentCount(); ++i) {
        edges.push_back({paths, SegmentOf(path, i)});
        hulls.push_back(HullOf(edges.back().drawn));
      }
      ++paths;
    }
  }
  const ScatteredBoxes index(hulls);
  const double reach = 4 * tolerance;  // A shortened line may end a little beside the old one.
  for (std::size_t i = 0; i < edges.size(); ++i) {
    if (!progress.Step(static_cast<double>(i) / static_cast<double>(edges.size()))) break;
    for (const std::size_t near : BoxesNear(index, hulls[i], reach)) {
      if (edges[near].path >= edges[i].path) break;
      edges[i].GiveWayTo(edges[near], tolerance);
    }
  }
  return edges;
}

// Adds a path for each run of segments without a gap, unless it is shorter than the tolerance.
void AppendRuns(CurveData& curve, Segments segments, double tolerance) {
  const auto gap = [](const Bezier& a, const Bezier& b) { return a.end != b.start; };
  const auto firstGap = std::ranges::adjacent_find(segments, gap);
  if (firstGap != segments.end()) std::ranges::rotate(segments, firstGap + 1);
  TZelkOnePath run;
  for (std::size_t i = 0; i < segments.size(); ++i) {
    const Bezier& at = segments[i];
    run.AddSegment(at.line
                       ? TZelkOneSegment::MakeLine(at.start, at.end)
                       : TZelkOneSegment::MakeCurve(at.start, at.control1, at.control2, at.end));
    if (i + 1 < segments.size() && !gap(at, segments[i + 1])) continue;
    const CurveData finished = DataOf(std::exchange(run, {}));
    if (LengthOf(finished) >= tolerance) AppendCurveData(curve, finished);
  }
}

// Takes one edge for each segment. A curve of which only crumbs would be left stays as it is.
bool Rebuild(CurveData& curve, std::vector<Edge>::const_iterator& edge, double tolerance) {
  std::vector<Segments> paths;
  bool changed = false, anyLeft = false;
  for (const CurvePath& path : curve.paths) {
    Segments& left = paths.emplace_back();
    for (int i = 0; i < path.SegmentCount(); ++i, ++edge) {
      left.insert(left.end(), edge->rest.begin(), edge->rest.end());
      changed = changed || edge->changed;
    }
    anyLeft = anyLeft || !left.empty();
  }
  if (!changed) return false;
  CurveData rebuilt;
  for (Segments& left : paths) AppendRuns(rebuilt, std::move(left), tolerance);
  if (anyLeft && rebuilt.paths.empty()) return false;
  curve = std::move(rebuilt);
  return true;
}

std::vector<bool> ProcessOrRefuse(std::vector<CurveData>& curves, double tolerance,
                                  Progress& progress) try {
  return ProcessDuplicatedEdges(curves, tolerance, progress);
} catch (const std::exception& error) {
  throw std::runtime_error(TranslateLines({texts::kCannotProcess, texts::kTryToChange}) + "\r" +
                           TypeName(typeid(error)) + "(" + error.what() + ")");
}

}  // namespace

// A path is never compared with itself, but the pieces into which it falls are. So the work is
// repeated until it finds nothing more, and a second run has nothing left to do.
std::vector<bool> ProcessDuplicatedEdges(std::vector<CurveData>& curves, double tolerance,
                                         Progress& progress) {
  std::vector<bool> changed(curves.size());
  for (bool again = true; std::exchange(again, false);) {
    const std::vector<Edge> edges = ComparedEdges(curves, tolerance, progress);
    if (progress.Stopped()) break;
    auto edge = edges.begin();
    for (std::size_t i = 0; i < curves.size(); ++i) {
      if (Rebuild(curves[i], edge, tolerance)) changed[i] = again = true;
    }
  }
  return changed;
}

void RemoveDuplicateEdges(const EdgeRule& rule, Progress& progress) {
  DocumentJob job;
  const IVGShapeRange SourceRange = ActiveDocument().Selection();
  if (rule.leaveOriginal) CopyBeside(SourceRange).Select();
  ConvertSelection();
  std::vector<IVGShape> shapes = CurvesOfSelection();
  if (shapes.empty()) Refuse(texts::kSelectShapes);
  std::ranges::reverse(shapes);
  std::vector<CurveData> curves;
  for (const IVGShape& shape : shapes) curves.push_back(shape.Curve().View());

  const std::vector<bool> ShapeChanged =
      ProcessOrRefuse(curves, rule.tolerance + kRounding, progress);
  if (progress.Stopped()) return job.TakeBack();
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    if (curves[i].paths.empty())
      shapes[i].Delete();
    else if (ShapeChanged[i])
      shapes[i].SetCurve(IVGCurve::Create(std::move(curves[i])));
  }
  if (rule.leaveOriginal) SourceRange.Select();
}

}  // namespace cleanup
