#include "letters/strips/Face.h"

#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "curves/Contours.h"
#include "curves/Corners.h"
#include "curves/CurveMeasure.h"
#include "curves/IndexedPath.h"
#include "letters/strips/EdgeRoll.h"
#include "model/Corner.h"
#include "model/PathWalk.h"

namespace letters {

namespace {

class BendNodes {
 public:
  explicit BendNodes(const TZelkOnePath& path) {
    for (const TZelkOneSegment& segment : path.Segment) {
      if (segment.Tag == kBendNode) nodes_.push_back(segment.EndNode);
    }
    std::ranges::sort(nodes_, {}, &TNodeSimple::X);
  }

  bool Contain(TNodeSimple point) const {
    constexpr double kSame = 0.00001;
    auto node = std::ranges::lower_bound(nodes_, point.X - kSame, {}, &TNodeSimple::X);
    while (node != nodes_.end() && node->X < point.X + kSame) {
      if (Distance(*node++, point) < kSame) return true;
    }
    return false;
  }

 private:
  TNodeSimpleArr nodes_;
};

// The bends to this side that are still sharp: 1 stands for outside corners and -1 for inside ones.
// The first node is where the ends of the strip meet, so it stays sharp.
std::vector<int> SharpBends(const CurvePath& outline, int side, const BendNodes& marked,
                            const TEdgeRollThicknessParameters& parameters, FaceRule rule) {
  std::vector<int> bends;
  for (int i = 1; i < outline.SegmentCount(); ++i) {
    const TNodeSimple back = DirectionOf(SegmentOf(outline, i - 1), 1) * -1;
    const double angle = AngleBetween(back, {}, DirectionOf(SegmentOf(outline, i), 0));
    if (angle * side <= 0) continue;
    if (rule == FaceRule::kEveryCorner ? TurnsMoreThan(parameters.THAngle, angle)
                                       : marked.Contain(outline.nodes[i].position))
      bends.push_back(i);
  }
  return bends;
}

// The two runs of a bend up to its circle, and the arc between them.
struct RoundedBend {
  TZelkOnePath before, arc, after;
};

RoundedBend RoundedBy(const TIntersectionNode& circle, const TZelkOnePath& before,
                      const TZelkOnePath& after) {
  RoundedBend bend{PieceOf(before, 0, before.Length() - circle.OffsetTarget),
                   {},
                   PieceOf(after, circle.OffsetSource, after.Length())};
  const SegmentList &arriving = bend.before.Segment, &leaving = bend.after.Segment;
  const TNodeSimple from =
      arriving.empty() ? before.Segment.front().StartNode : arriving.back().EndNode;
  const TNodeSimple to = leaving.empty() ? after.Segment.back().EndNode : leaving.front().StartNode;
  for (const Bezier& part : ArcAbout(circle.Node, from, to, AngleBetween(from, circle.Node, to)))
    bend.arc.AddSegment(
        TZelkOneSegment::MakeCurve(part.start, part.control1, part.control2, part.end));
  return bend;
}

// An arc begins and ends on the outline. In a narrow letter, a wide one may cross another side too.
bool CrossesOutline(const TZelkOnePath& arc, const IndexedPath& outline, double radius) {
  const CurveData line = DataOf(arc);
  if (line.paths.empty()) return false;
  const auto isInside = [&](TNodeSimple crossing) {
    return Distance(crossing, arc.Segment.front().StartNode) > radius / 4 &&
           Distance(crossing, arc.Segment.back().EndNode) > radius / 4;
  };
  return std::ranges::any_of(IndexedPath(line.paths.front()).CrossingsWith(outline), isInside);
}

// Rounds bends that reach beyond the segments beside them.
TZelkOnePath RoundedAcrossNodes(const CurvePath& outline, const std::vector<int>& bends,
                                double offset) {
  const IndexedPath sides(outline);
  TZelkOnePath face = ModelOf(outline);
  const std::vector<TZelkOneSegment>& given = face.Segment;
  std::vector<TZelkOnePath> runs(bends.size() + 1), arcs(bends.size());
  for (std::size_t i = 0; i < runs.size(); ++i) {
    const auto from = i > 0 ? given.begin() + bends[i - 1] : given.begin();
    runs[i].Segment.assign(from, i < bends.size() ? given.begin() + bends[i] : given.end());
  }
  for (std::size_t i = bends.size(); i-- > 0;) {
    if (runs[i + 1].Segment.empty()) continue;  // The next arc begins here.
    const auto circle = FindBendIntersection(runs[i + 1], runs[i], offset);
    if (!circle) continue;
    RoundedBend bend = RoundedBy(*circle, runs[i], runs[i + 1]);
    if (CrossesOutline(bend.arc, sides, std::abs(offset))) continue;
    runs[i] = std::move(bend.before);
    arcs[i] = std::move(bend.arc);
    runs[i + 1] = std::move(bend.after);
  }
  std::vector<TZelkOneSegment> segments;
  const auto append = [&](const std::vector<TZelkOneSegment>& more) {
    segments.insert(segments.end(), more.begin(), more.end());
  };
  for (std::size_t i = 0; i < runs.size(); ++i) {
    append(runs[i].Segment);
    if (i < arcs.size()) append(arcs[i].Segment);
  }
  face.Segment = std::move(segments);
  return face;
}

// Outside and inside corners take turns twice, since a corner may find room once its neighbour has
// none.
CurveData Rounded(const TZelkOnePath& path, const TEdgeRollThicknessParameters& parameters,
                  FaceRule rule) {
  CurveData face = DataOf(path);
  if (face.paths.empty()) return face;
  const BendNodes marked(path);
  for (const int side : {1, -1, 1, -1}) {
    const CurvePath& outline = face.paths.front();
    std::vector<std::uint32_t> corners;
    for (const int bend : SharpBends(outline, side, marked, parameters, rule))
      corners.push_back(outline.nodes[bend].id);
    try {
      FilletNodes(face, corners, parameters.RadiusAt(side));
    } catch (const HostError&) {
      // Another node lies within each of these bends.
    }
  }
  for (const int side : {1, -1}) {
    const CurvePath& outline = face.paths.front();
    const std::vector<int> bends = SharpBends(outline, side, marked, parameters, rule);
    if (bends.empty()) continue;
    face = DataOf(RoundedAcrossNodes(outline, bends, side * parameters.RadiusAt(side)));
  }
  return face;
}

// Returns the contour. An outline that is too narrow for the material has none.
std::optional<IVGShape> DrawFace(const TZelkOnePath& path,
                                 const TEdgeRollThicknessParameters& parameters, FaceRule rule) {
  const CurveData face = Rounded(path, parameters, rule);
  if (face.paths.empty()) return std::nullopt;
  CreateShapeInDocument(ModelOf(face.paths.front()));
  const std::vector<CurveData> contours =
      ContoursOf(face, path.Area() > 0 ? VGSide::Inside : VGSide::Outside, parameters.MaterialWidth,
                 rule == FaceRule::kEveryCorner ? VGCorner::Round : VGCorner::Square);
  if (contours.empty()) return std::nullopt;
  return CreateShapeInDocument(Outlined(ModelOf(contours.front()), kMillColor, 0));
}

}  // namespace

void CreateEdgeRollFace(const TZelkShapes& shapes, const TEdgeRollThicknessParameters& parameters,
                        FaceRule rule) {
  const DocumentJob job;
  IVGShapeRange letters;
  for (const TZelkOneShape& shape : shapes.Shape) {
    IVGShapeRange contours;
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (!path.Closed()) continue;
      if (const auto contour = DrawFace(path, parameters, rule)) contours.Add(*contour);
    }
    if (contours.Count() > 0) letters.Add(contours.Group());
  }
  if (letters.Count() > 0) letters.Group();
}

}  // namespace letters
