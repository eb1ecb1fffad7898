#include "curves/Areas.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/Watch.h"
#include "curves/Clipping.h"
#include "curves/CurveEdit.h"
#include "curves/IndexedPath.h"

namespace {

constexpr double kOnEdge = 1e-4;  // mm; the precision with which files keep lines that meet

// A path of the result. One without an id is given new ids; an unchanged path keeps its own.
struct Result {
  CurvePath path;
  double order = 0;  // its position, counted in the closed paths that were given
};

void Combine(std::span<const OwnedPath> paths, Cover cover, std::vector<Result>& results) {
  std::vector<OwnedPath> meeting;  // the paths that lie near those of another owner
  std::vector<int> placeOf;
  for (const std::vector<int>& near : Neighbourhoods(paths)) {
    const int owner = paths[near[0]].owner;
    const bool anyFirst = std::ranges::any_of(near, [&](int i) { return paths[i].owner == 0; });
    const bool alone = std::ranges::all_of(near, [&](int i) { return paths[i].owner == owner; });
    if ((cover != Cover::Union && !anyFirst) || (alone && cover == Cover::Intersection)) continue;
    for (const int path : near) {
      if (alone) {
        results.push_back({*paths[path].path, static_cast<double>(path)});
        if (owner != 0) results.back().path.id = 0;
      } else {
        meeting.push_back(paths[path]);
        placeOf.push_back(path);
      }
    }
  }
  for (Boundary& boundary : BoundariesOf(meeting, cover)) {
    results.push_back({std::move(boundary.path), static_cast<double>(placeOf[boundary.source])});
  }
}

// A place on a path where it is cut.
struct CutPlace {
  double at = 0;  // the segment's index plus the parameter on it
  TNodeSimple point;
};

CurvePath PartBetween(const CurvePath& path, const CutPlace& from, const CutPlace& to) {
  CurvePath part;
  part.nodes.push_back({from.point, from.point, from.point});
  const int first = static_cast<int>(from.at);
  const int last = std::min(static_cast<int>(std::ceil(to.at)), path.SegmentCount()) - 1;
  for (int i = first; i <= last; ++i) {
    const Bezier piece =
        PartOf(SegmentOf(path, i), std::max(from.at - i, 0.0), std::min(to.at - i, 1.0));
    const bool ends = i == last;
    CurveNode node = path.SegmentEnd(i);
    node.position = ends ? to.point : node.position;
    node.in = piece.line ? node.position : piece.control2;
    node.out = node.position;
    node.segment = VGSegmentType::Line;
    if (!piece.line) {
      part.nodes.back().segment = VGSegmentType::Curve;
      part.nodes.back().out = piece.control1;
    }
    part.nodes.push_back(node);
  }
  return part;
}

// The areas that lie near one line.
class NearAreas {
 public:
  NearAreas(const std::vector<IndexedPath>& outlines, const TRectDbl& line) {
    for (const IndexedPath& outline : outlines) {
      if (RectsOverlap(outline.Box(), line, kOnEdge)) paths_.push_back(&outline);
    }
  }
  std::vector<CutPlace> CutsOf(const CurvePath& line) const {
    const CurveNode& end = line.nodes.back();
    std::vector<CutPlace> cuts{{0, line.nodes.front().position},
                               {static_cast<double>(line.SegmentCount()), end.position}};
    for (const IndexedPath* path : paths_) {
      for (const Meeting& meeting : MeetingsOf(line, *path)) {
        cuts.push_back({meeting.from, meeting.start});
        cuts.push_back({meeting.to, meeting.end});
      }
    }
    std::ranges::sort(cuts, {}, &CutPlace::at);
    return cuts;
  }
  bool Hold(TNodeSimple point) const {  // a point on the edge counts as outside
    bool inside = false;
    for (const IndexedPath* path : paths_) {
      const VGPlace place = path->PlaceOf(point, kOnEdge);
      if (place == VGPlace::OnEdge) return false;
      inside = inside != (place == VGPlace::Inside);
    }
    return inside;
  }

 private:
  std::vector<const IndexedPath*> paths_;
};

// Returns the pieces of an open path that lie inside the areas, or those that lie outside.
std::vector<CurvePath> PiecesOf(const CurvePath& line, const NearAreas& areas, bool inside) {
  std::vector<CurvePath> pieces;
  const std::vector<CutPlace> cuts = areas.CutsOf(line);
  const auto pointAt = [&](double at) {
    const int segment = std::min(static_cast<int>(at), line.SegmentCount() - 1);
    return PointOf(SegmentOf(line, segment), at - segment);
  };
  std::optional<CutPlace> start;
  CutPlace last = cuts.front();
  const auto finish = [&] {
    if (!start) return;
    const bool whole = start->at == 0 && last.at == line.SegmentCount();
    CurvePath piece = whole ? line : PartBetween(line, *start, last);
    if (whole || LengthOf(piece) >= kSameNode) pieces.push_back(std::move(piece));
    start.reset();
  };
  for (const CutPlace& cut : cuts) {
    if (cut.at <= last.at) continue;
    if (areas.Hold(pointAt((last.at + cut.at) / 2)) != inside) {
      finish();
    } else if (!start) {
      start = last;
    }
    last = cut;
  }
  finish();
  return pieces;
}

void CutLines(const CurveData& subject, std::span<const CurveData* const> areas, bool inside,
              std::vector<Result>& results) {
  const auto isOpen = [](const CurvePath& path) { return !path.closed; };
  if (std::ranges::none_of(subject.paths, isOpen)) return;
  const CurveData joined = areas.size() == 1 ? CurveData() : Welded(areas);
  const CurveData& area = areas.size() == 1 ? *areas[0] : joined;
  std::vector<IndexedPath> outlines;
  for (const CurvePath& path : area.paths) {
    if (path.closed) outlines.emplace_back(path);
  }
  double order = -0.5;  // a line keeps its place between the closed paths
  for (const CurvePath& line : subject.paths) {
    if (line.closed) {
      ++order;
    } else if (line.nodes.size() > 1) {
      GoOn();
      for (CurvePath& piece : PiecesOf(line, NearAreas(outlines, BoxOf(line)), inside)) {
        results.push_back({std::move(piece), order});
      }
    }
  }
}

void AddClosedPaths(const CurveData& curve, int owner, std::vector<OwnedPath>& paths) {
  for (const CurvePath& path : curve.paths) {
    if (path.closed && path.nodes.size() > 1) paths.push_back({&path, owner});
  }
}

CurveData InOrder(std::vector<Result> results) {
  std::ranges::stable_sort(results, {}, &Result::order);
  CurveData curve;
  for (Result& result : results) {
    if (result.path.id != 0) {
      curve.paths.push_back(std::move(result.path));
    } else {
      AppendPath(curve, std::move(result.path));
    }
  }
  return curve;
}

CurveData CutBy(const CurveData& subject, std::span<const CurveData* const> areas, Cover cover) {
  std::vector<OwnedPath> paths;
  AddClosedPaths(subject, 0, paths);
  for (std::size_t i = 0; i < areas.size(); ++i) {
    AddClosedPaths(*areas[i], static_cast<int>(i) + 1, paths);
  }
  std::vector<Result> results;
  Combine(paths, cover, results);
  CutLines(subject, areas, cover == Cover::Intersection, results);
  return InOrder(std::move(results));
}

}  // namespace

CurveData Trimmed(const CurveData& subject, std::span<const CurveData* const> cutters) {
  return CutBy(subject, cutters, Cover::Difference);
}

CurveData Intersected(const CurveData& subject, std::span<const CurveData* const> areas) {
  return CutBy(subject, areas, Cover::Intersection);
}

// Open paths pass into the result unchanged.
CurveData Welded(std::span<const CurveData* const> areas) {
  std::vector<OwnedPath> paths;
  std::vector<Result> results;
  for (std::size_t i = 0; i < areas.size(); ++i) {
    for (const CurvePath& path : areas[i]->paths) {
      if (path.nodes.size() < 2) continue;
      if (path.closed) {
        paths.push_back({&path, static_cast<int>(i)});
      } else {
        results.push_back({path, static_cast<double>(paths.size()) - 0.5});
        if (i > 0) results.back().path.id = 0;
      }
    }
  }
  Combine(paths, Cover::Union, results);
  return InOrder(std::move(results));
}
