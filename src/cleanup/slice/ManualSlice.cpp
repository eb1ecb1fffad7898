#include "cleanup/slice/ManualSlice.h"

#include <algorithm>
#include <array>

#include "bridge/DocumentJob.h"
#include "cleanup/BreakPath.h"
#include "curves/Areas.h"
#include "curves/CurveEdit.h"
#include "curves/ModelData.h"
#include "curves/Winding.h"
#include "model/Containment.h"

namespace cleanup {

namespace {

constexpr double kSamePoint = 0.000001;  // mm

bool IsClockwise(const CurvePath& path) {
  double area = 0;
  for (int i = 0; i < path.SegmentCount(); ++i)
    area += AreaSweptBy(SegmentOf(path, i), path.nodes.front().position);
  return area <= 0;
}

void AppendRunning(CurveData& piece, const CurvePath& path, bool clockwise) {
  AppendPath(piece, path);
  if (IsClockwise(path) != clockwise) ReversePath(piece, static_cast<int>(piece.paths.size()) - 1);
}

// A hole that lies in no outer path becomes a piece of its own, after all others.
SlicePieces PiecesOf(const CurveData& curve, HoleRule rule) {
  std::vector<TZelkOnePath> outlines;
  for (const CurvePath& path : curve.paths) outlines.push_back(ModelOf(path));
  const ContourGroups found = GroupHoles(outlines, rule);
  SlicePieces pieces;
  for (const ContourGroup& group : found.groups) {
    AppendRunning(pieces.emplace_back(), curve.paths[group.outer], true);
    for (const std::size_t hole : group.holes)
      AppendRunning(pieces.back(), curve.paths[hole], false);
  }
  for (const std::size_t hole : found.looseHoles)
    AppendRunning(pieces.emplace_back(), curve.paths[hole], false);
  return pieces;
}

SlicePieces PiecesByNesting(const CurveData& curve) {
  return PiecesOf(curve, {.test = HoleTest::kWiderPaths});
}

SlicePieces SplitShapeByOrientation(const CurveData& curve) {
  return PiecesOf(curve, {HoleTest::kAreaSign, ContourOrder::kAsGiven});
}

void ReplaceByParts(SlicePieces& pieces, std::size_t index, const SlicePieces& parts) {
  pieces[index] = parts.front();
  pieces.insert(pieces.end(), parts.begin() + 1, parts.end());
}

CurveData PolygonOf(const TNodeSimpleArr& corners) {
  CurveData polygon;
  AddSubPath(polygon, corners.front());
  for (const TNodeSimple corner : corners) AppendLine(polygon, 0, corner);
  SetClosed(polygon, 0, true);
  return polygon;
}

// A crossing of the slice line with path `p` of piece `s`.
struct TNodeIntersection {
  PathPlace place;
  std::size_t s, p;
};

// Between two neighbours of these parameters the segment only nears the line, or only leaves it.
std::vector<double> TurnsOf(const Bezier& segment, TNodeSimple way) {
  std::vector<double> turns{0, 1};
  if (segment.line) return turns;
  const Velocity velocity(segment);
  const double a = Cross(way, velocity.square), b = Cross(way, velocity.linear),
               c = Cross(way, velocity.constant);
  const double q = -(b + std::copysign(std::sqrt(b * b - 4 * a * c), b)) / 2;  // NaN without a root
  for (const double t : {q / a, c / q}) {
    if (t > 0 && t < 1) turns.push_back(t);
  }
  std::ranges::sort(turns);
  return turns;
}

// The places where the path changes from one side of the line to the other. CrossingsOf would take
// the two edges of a hair-thin tip for one, and the line would seem to end in material.
std::vector<PathPlace> SideChangesOf(const CurvePath& path, SliceLine line) {
  const TNodeSimple way = line.end - line.start;
  std::vector<PathPlace> places;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    const auto isLeft = [&](double t) { return Cross(way, PointOf(segment, t) - line.start) > 0; };
    const std::vector<double> turns = TurnsOf(segment, way);
    for (std::size_t k = 1; k < turns.size(); ++k) {
      double from = turns[k - 1], to = turns[k];
      const bool startsLeft = isLeft(from);
      if (startsLeft == isLeft(to)) continue;
      while (to - from > 1e-15) {
        const double middle = (from + to) / 2;
        (isLeft(middle) == startsLeft ? from : to) = middle;
      }
      const TNodeSimple point = PointOf(segment, to);
      if (Dot(point - line.start, way) >= 0 && Dot(point - line.end, way) <= 0)
        places.push_back({i, to, point});
    }
  }
  return places;
}

// The crossings with the given pieces, in the order of the line.
std::vector<TNodeIntersection> HitsOf(const SlicePieces& pieces,
                                      const std::vector<std::size_t>& given, SliceLine line) {
  std::vector<TNodeIntersection> hits;
  for (const std::size_t s : given) {
    for (std::size_t p = 0; p < pieces[s].paths.size(); ++p) {
      for (const PathPlace& place : SideChangesOf(pieces[s].paths[p], line))
        hits.push_back({place, s, p});
    }
  }
  std::ranges::stable_sort(hits, {}, [&](const TNodeIntersection& hit) {
    return SquaredDistance(line.start, hit.place.point);
  });
  return hits;
}

// At a node, or where two outlines touch, the hits don't tell where the material lies.
bool AreClear(const std::vector<TNodeIntersection>& hits, const SlicePieces& pieces) {
  for (std::size_t i = 0; i < hits.size(); ++i) {
    const auto& [place, s, p] = hits[i];
    const Bezier segment = SegmentOf(pieces[s].paths[p], place.segment);
    const auto liesAt = [&](TNodeSimple point) {
      return Distance(point, place.point) < kSamePoint;
    };
    if (liesAt(segment.start) || liesAt(segment.end)) return false;
    if (i > 0 && liesAt(hits[i - 1].place.point)) return false;
  }
  return !hits.empty() && hits.size() % 2 == 0;
}

// Makes one path of an outer path and its hole, by a bridge along the line and back. The next pair
// of hits then cuts this path, and each part keeps one side of the bridge.
void JoinWithBridge(CurveData& piece, const TNodeIntersection& outer,
                    const TNodeIntersection& hole) {
  CurveData joined = BrokenAt(piece.paths[outer.p], {outer.place});
  const CurvePath inner = BrokenAt(piece.paths[hole.p], {hole.place}).paths.front();
  AppendLine(joined, 0, inner.nodes.front().position);
  ContinueAlong(joined, inner);
  SetClosed(joined, 0, true);
  piece.paths[outer.p] = std::move(joined.paths.front());
  DeletePath(piece, static_cast<int>(hole.p));
}

// The part that runs from the second hit to the first comes first.
SlicePieces CutPath(const CurveData& piece, const TNodeIntersection& first,
                    const TNodeIntersection& second) {
  CurveData parts = BrokenAt(piece.paths[first.p], {first.place, second.place});
  std::ranges::sort(parts.paths, {}, [&](const CurvePath& part) {
    return SquaredDistance(part.nodes.front().position, second.place.point);
  });
  for (int i = 0; i < std::ssize(parts.paths); ++i) SetClosed(parts, i, true);
  for (std::size_t i = 0; i < piece.paths.size(); ++i) {
    if (i != first.p) AppendPath(parts, piece.paths[i]);
  }
  return SplitShapeByOrientation(parts);
}

// Returns false when the cut would add material, or give one part the hole of another.
bool CutBetween(SlicePieces& pieces, const TNodeIntersection& a, const TNodeIntersection& b) {
  const bool aIsOuter = IsClockwise(pieces[a.s].paths[a.p]);
  const bool bIsOuter = IsClockwise(pieces[b.s].paths[b.p]);
  const bool cuts = a.s == b.s && a.p == b.p && aIsOuter;
  const TNodeSimple middle = Between(a.place.point, b.place.point, 0.5);
  if (a.s != b.s || (!cuts && aIsOuter == bIsOuter) ||
      PlaceOf(pieces[a.s], middle, 0) != VGPlace::Inside)
    return false;
  if (cuts)
    ReplaceByParts(pieces, a.s, CutPath(pieces[a.s], a, b));
  else
    JoinWithBridge(pieces[a.s], aIsOuter ? a : b, aIsOuter ? b : a);
  return true;
}

// A piece that the line misses is its only part. Nothing is returned where the line can't cut it.
// Each pass handles the first two hits, and leaves the rest of the line to the next one.
std::optional<SlicePieces> PartsBesideLine(const CurveData& piece, SliceLine line) {
  SlicePieces parts{piece};
  std::vector<std::size_t> ahead{0};  // the parts that the line may still cross
  constexpr std::size_t kAll = std::numeric_limits<std::size_t>::max();
  for (std::size_t most = kAll; most > 0;) {
    const std::vector<TNodeIntersection> hits = HitsOf(parts, ahead, line);
    if (hits.empty() && most == kAll) return parts;
    std::size_t added = parts.size();
    if (hits.size() > most || !AreClear(hits, parts) || !CutBetween(parts, hits[0], hits[1]))
      return std::nullopt;
    most = hits.size() - 2;
    if (most > 0) line.start = Between(hits[1].place.point, hits[2].place.point, 0.5);
    std::erase_if(ahead, [&](std::size_t s) {
      return std::ranges::find(hits, s, &TNodeIntersection::s) == hits.end();
    });
    while (added < parts.size()) ahead.push_back(added++);
  }
  return parts;
}

bool OutlinesMeet(const CurveData& one, const CurveData& other) {
  for (const CurvePath& a : one.paths) {
    for (const CurvePath& b : other.paths) {
      if (RectsOverlap(BoxOf(a), BoxOf(b), kSameNode) && !MeetingsOf(a, b).empty()) return true;
    }
  }
  return false;
}

// The strips are what the band has covered of the piece. The part gets those that it borders on.
SlicePieces ExtendOverCutBand(const CurveData& part, const SlicePieces& strips) {
  std::vector<const CurveData*> areas{&part};
  for (const CurveData& strip : strips) {
    if (OutlinesMeet(part, strip)) areas.push_back(&strip);
  }
  return PiecesByNesting(Welded(areas));
}

SlicePieces PartsBesideBand(const CurveData& piece, const CurveData& band, bool extended) {
  SlicePieces parts = PiecesByNesting(Trimmed(piece, std::array{&band}));
  if (!extended) return parts;
  const SlicePieces strips = PiecesByNesting(Intersected(piece, std::array{&band}));
  SlicePieces longer;
  for (const CurveData& part : parts)
    std::ranges::move(ExtendOverCutBand(part, strips), std::back_inserter(longer));
  return longer;
}

}  // namespace

SlicePieces SeparateOuterAndHoles(const TZelkShapes& shapes) {
  SlicePieces pieces;
  for (const TZelkOneShape& shape : shapes.Shape)
    std::ranges::move(PiecesByNesting(DataOf(shape.Curve)), std::back_inserter(pieces));
  return pieces;
}

bool CutShapesAlongLine(SlicePieces& pieces, SliceLine line) {
  if (line.start == line.end) return false;
  SlicePieces cut = pieces;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const std::optional<SlicePieces> parts = PartsBesideLine(pieces[i], line);
    if (!parts) return false;
    ReplaceByParts(cut, i, *parts);
  }
  if (cut == pieces) return false;
  pieces = std::move(cut);
  return true;
}

TNodeSimpleArr MakeBandAroundLine(SliceLine line, double overlap) {
  const double angle = VectorAngle(line.start, line.end);
  const TNodeSimple left = TNodeSimple{-std::sin(angle), std::cos(angle)} * std::abs(overlap);
  return {line.start + left, line.end + left, line.end - left, line.start - left};
}

void CutShapesByBand(SlicePieces& pieces, SliceLine line, double overlap) {
  if (line.start == line.end) return;
  const CurveData band = PolygonOf(MakeBandAroundLine(line, overlap));
  for (std::size_t i = 0, count = pieces.size(); i < count; ++i) {
    if (!OutlinesMeet(pieces[i], band)) continue;
    const SlicePieces parts = PartsBesideBand(pieces[i], band, overlap > 0);
    if (!parts.empty()) ReplaceByParts(pieces, i, parts);
  }
}

void WritePieces(const SlicePieces& pieces, bool leaveOriginal) {
  const DocumentJob job(UndoName(), {.referencePoint = VGReferencePoint::BottomLeft});
  const IVGShapeRange sources = ActiveDocument().Selection();
  IVGShapeRange written;
  for (const CurveData& piece : pieces) {
    const IVGShape shape = ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(piece));
    shape.Outline().SetWidth(0.001);
    shape.Outline().SetColor(IVGColor::Rgb(0, 0, 255));
    written.Add(shape);
  }
  if (leaveOriginal)
    written.SetPosition(sources.Box().Left + 1.2 * written.Box().Width(), sources.Box().Bottom);
  else
    sources.Delete();
}

}  // namespace cleanup
