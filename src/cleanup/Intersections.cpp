#include "cleanup/Intersections.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/Marks.h"
#include "cleanup/BreakPath.h"
#include "cleanup/Conversion.h"
#include "curves/CurveEdit.h"
#include "curves/IndexedPath.h"

namespace cleanup {

namespace {

TNodeSimpleArr OwnCrossingsOf(const CurveData& curve) {
  TNodeSimpleArr points;
  for (const CurvePath& path : curve.paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) {
      if (const auto point = OwnCrossingOf(SegmentOf(path, i))) points.push_back(*point);
    }
  }
  return points;
}

// A segment whose handles cross may loop. Crossings of neighbours near their node don't count, but
// a loop may really come back there, which its far half shows.
void SplitLoops(CurveData& curve, int path) {
  std::optional<int> start = 0;
  for (int pass = 0; pass < 4 && start; ++pass) {
    const int count = curve.paths[path].SegmentCount();
    for (int i = *std::exchange(start, std::nullopt); i < count; ++i) {
      const Bezier at = SegmentOf(curve.paths[path], i);
      if (at.line || !SegmentIntersection(at.start, at.control1, at.control2, at.end, 0.00001))
        continue;
      InsertNode(curve, path, i, 0.5);
      start = start.value_or(i);
    }
  }
}

ScatteredBoxes IndexOf(const TNodeSimpleArr& points) {
  std::vector<TRectDbl> spots;
  for (const TNodeSimple point : points) spots.push_back(MakeRect(point, point));
  return ScatteredBoxes(spots);
}

bool AreNear(TNodeSimple a, TNodeSimple b) { return SquaredDistance(a, b) < 0.1; }

// Neighbours always meet at their node, and where the path turns back there, they run together.
void RemoveMeetingAt(TNodeSimple node, std::vector<Meeting>& meetings) {
  std::erase_if(meetings, [&](const Meeting& meeting) {
    return AreNear(meeting.start, node) || AreNear(meeting.end, node);
  });
}

// Collects the crossings, and moves the bar by the segments that it has been through.
class Collector {
 public:
  Collector(const std::vector<CurveData>& curves, Progress& progress)
      : found{.crossed = std::vector<bool>(curves.size())}, progress_(progress) {
    for (const CurveData& curve : curves) {
      for (const CurvePath& path : curve.paths) total_ += 3 * path.SegmentCount();
    }
  }

  void InsidePath(const IndexedPath& indexed) {
    const CurvePath& path = indexed.Path();
    const auto isEnd = [&](TNodeSimple point) {
      return std::min(Distance(point, path.nodes.front().position),
                      Distance(point, path.nodes.back().position)) < kSamePlace;
    };
    for (int m = 0; m < path.SegmentCount() && GoesOn(1); ++m) {
      const Bezier one = SegmentOf(path, m);
      for (const int l : indexed.SegmentsNear(HullOf(one))) {
        if (l <= m) continue;
        const Bezier other = SegmentOf(path, l);
        std::vector<Meeting> meetings = MeetingsOf(one, other);
        const bool firstAndLast = m == 0 && l + 1 == path.SegmentCount();
        if (l == m + 1) RemoveMeetingAt(one.end, meetings);
        if (firstAndLast && AreNear(one.start, other.end)) RemoveMeetingAt(one.start, meetings);
        // A line may end at its own neighbour, as in a P that is drawn in one stroke.
        if (!path.closed && (l == m + 1 || firstAndLast)) {
          std::erase_if(meetings, [&](const Meeting& meeting) {
            return isEnd(meeting.start) && isEnd(meeting.end);
          });
        }
        std::ranges::copy(EndsOf(meetings), std::back_inserter(found.points));
      }
    }
  }

  void InsideCurve(std::size_t p, const IndexedCurve& curve, const TNodeSimpleArr& loops) {
    const auto& paths = curve.Paths();
    const std::size_t before = found.points.size();
    for (const IndexedPath& path : paths) InsidePath(path);
    const ScatteredBoxes known = IndexOf({found.points.begin() + before, found.points.end()});
    for (const TNodeSimple loop : loops) {
      if (BoxesNear(known, MakeRect(loop, loop), kSamePlace).empty()) found.points.push_back(loop);
    }
    for (std::size_t k = 0; k < paths.size() && GoesOn(paths[k].Path().SegmentCount()); ++k) {
      for (const std::size_t m : curve.PathsNear(paths[k].Box())) {
        if (m > k) Cross(paths[k], paths[m]);
      }
    }
    if (found.points.size() > before) found.crossed[p] = true;
  }

  // All paths share one index, so that curves of many paths cost no more than loose ones.
  void BetweenCurves(const std::vector<IndexedCurve>& curves) {
    std::vector<std::pair<std::size_t, const IndexedPath*>> paths;  // with the index of the curve
    std::vector<TRectDbl> boxes;
    for (std::size_t p = 0; p < curves.size(); ++p) {
      for (const IndexedPath& path : curves[p].Paths()) {
        paths.emplace_back(p, &path);
        boxes.push_back(path.Box());
      }
    }
    const ScatteredBoxes index(boxes);
    for (std::size_t p = 0; p < curves.size(); ++p) {
      std::vector<std::tuple<std::size_t, const IndexedPath*, const IndexedPath*>> pairs;
      for (const IndexedPath& path : curves[p].Paths()) {
        if (!GoesOn(path.Path().SegmentCount())) return;
        index.Visit(path.Box(), 0, [&](std::size_t near) {
          const auto [q, other] = paths[near];
          if (q > p) pairs.emplace_back(q, &path, other);
        });
      }
      std::ranges::sort(pairs);
      for (const auto& [q, one, other] : pairs) {
        if (Cross(*one, *other)) found.crossed[p] = found.crossed[q] = true;
      }
    }
  }

  Intersections found;

 private:
  bool GoesOn(int segments) { return progress_.Step((done_ += segments) / total_); }

  bool Cross(const IndexedPath& one, const IndexedPath& other) {
    if (!GoesOn(0)) return false;
    const std::vector<TNodeSimple> points = one.CrossingsWith(other);
    found.points.insert(found.points.end(), points.begin(), points.end());
    return !points.empty();
  }

  Progress& progress_;
  double done_ = 0, total_ = 0;
};

std::vector<CurveData> ReadSelectedCurves() {
  const DocumentJob job(UndoName(), {.takeBack = true});
  std::vector<CurveData> curves;
  for (const IVGShape& shape : ConvertAndUngroupSelection()) {
    if (shape.Type() != VGShapeType::Curve) RefuseUnconverted();
    curves.push_back(shape.Curve().View());
  }
  return curves;
}

// Each point breaks a path once, so a path that crosses itself is cut on one strand. A letter that
// nothing crosses stays whole, or it would lose its holes.
void BreakSelectionAt(const Intersections& found) {
  constexpr double kMargin = 0.1;
  const ScatteredBoxes index = IndexOf(found.points);
  const DocumentJob job;
  IVGShapeRange pieces;
  auto crossed = found.crossed.begin();  // The shapes come in the order in which they were read.
  for (const IVGShape& shape : ConvertAndUngroupSelection()) {
    if (!*crossed++) {
      pieces.Add(shape);
      continue;
    }
    CurveData broken;
    for (const CurvePath& path : shape.Curve().View().paths) {
      const IndexedPath indexed(path);
      std::vector<PathPlace> places;
      index.Visit(indexed.Box(), kMargin, [&](std::size_t spot) {
        const auto place = indexed.NearestPlace(found.points[spot], kMargin);
        if (place) places.push_back(*place);
      });
      AppendCurveData(broken, BrokenAt(path, std::move(places)));
    }
    shape.SetCurve(IVGCurve::Create(std::move(broken)));
    pieces.Add(shape.BreakApart());
  }
  pieces.Select();
}

void MarkPoints(const TNodeSimpleArr& points) {
  const DocumentJob job;
  IVGShapeRange marks;
  for (const TNodeSimple point : points) {
    CurveData cross;
    for (const TNodeSimple arm : {TNodeSimple{5, 5}, {5, -5}})
      AppendLine(cross, AddSubPath(cross, point - arm), point + arm);
    const IVGShape mark =
        ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(cross)));
    StyleHelper(mark, 0.1);
    marks.Add(mark);
  }
  IVGShapeRange({marks.Group()}).Select();
}

}  // namespace

Intersections IntersectionsOf(std::vector<CurveData> curves, Progress& progress) {
  std::vector<TNodeSimpleArr> loops;
  for (CurveData& curve : curves) {
    loops.push_back(OwnCrossingsOf(curve));
    for (int path = 0; path < std::ssize(curve.paths); ++path) SplitLoops(curve, path);
  }
  const std::vector<IndexedCurve> indexed(curves.begin(), curves.end());
  Collector collector(curves, progress);
  for (std::size_t p = 0; p < indexed.size(); ++p) collector.InsideCurve(p, indexed[p], loops[p]);
  collector.BetweenCurves(indexed);
  return std::move(collector.found);
}

void FindIntersections(Progress& progress) {
  const Intersections found = IntersectionsOf(ReadSelectedCurves(), progress);
  if (found.points.empty()) return;
  const Answer answer = ShowMessage(
      MessageKind::kWarning,
      TranslateText("Found intersections:") + " " + std::to_string(found.points.size()) + "\r" +
          TranslateLines({"Press YES to break curves.", "Press NO to show intersection."}),
      Buttons::kYesNoCancel);
  if (answer == Answer::kYes) BreakSelectionAt(found);
  if (answer == Answer::kNo) MarkPoints(found.points);
}

}  // namespace cleanup
