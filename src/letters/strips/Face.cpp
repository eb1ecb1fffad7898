#include "letters/strips/Face.h"

#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "curves/Contours.h"
#include "curves/Corners.h"
#include "curves/CurveMeasure.h"
#include "letters/strips/EdgeRoll.h"

namespace letters {

namespace {

bool IsBendNode(const TZelkOnePath& path, TNodeSimple point) {
  return std::ranges::any_of(path.Segment, [&](const TZelkOneSegment& segment) {
    return segment.Tag == kBendNode && Distance(segment.EndNode, point) < 0.00001;
  });
}

// The first node is where the ends of the strip meet, so it stays sharp. Outside and inside corners
// take turns twice, since a corner may find room once its neighbour has none.
CurveData Rounded(const TZelkOnePath& path, const TEdgeRollThicknessParameters& parameters,
                  FaceRule rule) {
  CurveData face = DataOf(path);
  if (face.paths.empty()) return face;
  for (const double side : {1, -1, 1, -1}) {
    const CurvePath& outline = face.paths.front();
    std::vector<std::uint32_t> corners;
    for (int i = 1; i < outline.SegmentCount(); ++i) {
      const TNodeSimple back = DirectionOf(SegmentOf(outline, i - 1), 1) * -1;
      const double angle = AngleBetween(back, {}, DirectionOf(SegmentOf(outline, i), 0));
      if (angle * side <= 0) continue;
      if (rule == FaceRule::kEveryCorner ? TurnsMoreThan(parameters.THAngle, angle)
                                         : IsBendNode(path, outline.nodes[i].position))
        corners.push_back(outline.nodes[i].id);
    }
    try {
      FilletNodes(face, corners, parameters.RadiusAt(side));
    } catch (const HostError&) {
      // These corners have no room for the radius and stay sharp. The strip marks them as problems.
    }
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
