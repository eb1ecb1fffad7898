#include "letters/acrylic/LiquidAcrylic.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Parallel.h"
#include "base/Texts.h"
#include "centerline/CenterLine.h"
#include "curves/Contours.h"
#include "curves/ModelData.h"
#include "model/Containment.h"
#include "model/Thinning.h"

namespace letters {

namespace {

// The paths are sorted by size. A piece takes the place of its smallest path.
std::vector<ContourGroup> PiecesOf(const std::vector<TZelkOnePath>& paths) {
  ContourGroups found = GroupHoles(paths, {HoleTest::kAreaSign, ContourOrder::kSmallestFirst});
  for (const std::size_t hole : found.looseHoles) found.groups.push_back({hole});
  std::ranges::sort(found.groups, {}, [](const ContourGroup& group) {
    return group.holes.empty() ? group.outer : group.holes.front();
  });
  return std::move(found.groups);
}

CurveData Inset(const CurveData& area, double distance) {
  return ContourOf(area, VGSide::Inside, distance, VGCorner::Square);
}

// Rings at one pitch from each other, and the centre line of what is left in the middle.
TZelkOneCurve RingsIn(const TZelkOneCurve& piece, double pitch) {
  constexpr int kMostRings = 100;
  CurveData ring = Inset(DataOf(piece), pitch);
  if (ring.paths.empty()) return centerline::CenterLineOfCurve(piece);
  TZelkOneCurve lines;
  for (int round = 0; !ring.paths.empty() && round < kMostRings; ++round) {
    CurveData next = Inset(ring, pitch);
    TZelkOneCurve line = ModelOf(ring);
    if (next.paths.empty()) line = centerline::CenterLineOfCurve(line);
    for (TZelkOnePath& path : line.Path) lines.AddPath(std::move(path));
    ring = std::move(next);
  }
  return lines;
}

TZelkOneCurve GuideLines(const TZelkOneCurve& piece, const AcrylicHoleRows& rows) {
  if (rows.method == HolesMethod::kAdvancedContour)
    return RingsIn(piece, rows.size + rows.distance);
  if (rows.helpContour == 0) return centerline::CenterLineOfCurve(piece);
  const CurveData region = Inset(DataOf(piece), rows.helpContour);
  return region.paths.empty() ? TZelkOneCurve() : centerline::CenterLineOfCurve(ModelOf(region));
}

TNodeSimpleArr HoleCentres(const TZelkOneCurve& piece, const AcrylicHoleRows& rows) {
  constexpr double kMostInRow = 100000;
  TNodeSimpleArr centres;
  if (rows.size == 0) return centres;
  for (const TZelkOnePath& line : GuideLines(piece, rows).Path) {
    const double length = line.Length();
    const double steps = std::max(std::trunc(length / (rows.distance + rows.size)), 1.0);
    if (steps > kMostInRow) Refuse(texts::kBadParameters);
    for (int i = 0; length > 0 && i <= steps; ++i) {
      const TNodeSimple centre = line.GetPointPositionAt_New(i * length / steps);
      if (piece.DistanceToPoint(centre) > rows.size / 2 && piece.IsPointInsideCurve(centre))
        centres.push_back(centre);
    }
  }
  KeepApart(centres, [&](TNodeSimple centre) { return Disc{centre, rows.size / 2}; });
  return centres;
}

}  // namespace

AcrylicPieces PrepareAcrylicShapes(TZelkShapes selection, int color) {
  constexpr double kBetweenPieces = 100;
  selection.FixDirections(false);
  AcrylicPieces pieces;
  std::vector<TZelkOnePath> paths;
  for (TZelkOneShape& shape : selection.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) {
      if (path.Closed()) {
        paths.push_back(std::move(path));
      } else {
        ++pieces.openPaths;
      }
    }
  }
  std::ranges::stable_sort(paths, {},
                           [](const TZelkOnePath& path) { return path.Width() + path.Height(); });
  double bottom = 0;
  for (const ContourGroup& group : PiecesOf(paths)) {
    pieces.shapes.AddShape(Outlined(CurveOfGroup(paths, group), color, 1));
    TZelkOneShape& piece = pieces.shapes.Shape.back();
    const TRectDbl box = piece.BoundBox();
    piece.Move(-box.Right, bottom - box.Bottom);
    bottom += box.Height() + kBetweenPieces;
  }
  pieces.shapes.FixDirections(false);
  return pieces;
}

double TotalLength(const TZelkShapes& shapes) {
  double length = 0;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) length += path.Length();
  }
  return length;
}

double NetArea(const TZelkShapes& pieces) {
  double area = 0;
  for (const TZelkOneShape& piece : pieces.Shape) {
    for (const TZelkOnePath& path : piece.Curve.Path) area += path.Area();
  }
  return area;
}

std::optional<TZelkShapes> AcrylicContours(const TZelkShapes& pieces, const AcrylicContour& contour,
                                           Progress& progress) {
  std::vector<CurveData> found(pieces.Shape.size());
  const auto find = [&](int i) {
    found[i] =
        ContourOf(DataOf(pieces.Shape[i].Curve), contour.outside ? VGSide::Outside : VGSide::Inside,
                  contour.distance, contour.round ? VGCorner::Round : VGCorner::Square);
  };
  if (!ForAll(pieces.ShapeCount(), find, progress)) return std::nullopt;
  TZelkShapes contours;
  for (const CurveData& curve : found) {
    if (!curve.paths.empty()) contours.AddShape(Outlined(ModelOf(curve), contour.color, kHairline));
  }
  return contours;
}

std::optional<TZelkShapes> AcrylicHolesIn(const TZelkShapes& pieces, const AcrylicHoleRows& rows,
                                          Progress& progress) {
  std::vector<TNodeSimpleArr> found(pieces.Shape.size());
  const auto find = [&](int i) { found[i] = HoleCentres(pieces.Shape[i].Curve, rows); };
  if (!ForAll(pieces.ShapeCount(), find, progress)) return std::nullopt;
  TZelkShapes holes;
  for (const TNodeSimpleArr& centres : found) {
    for (const TNodeSimple centre : centres) {
      TZelkOneCurve circle;
      circle.AddPathCircle(centre, rows.size / 2);
      holes.AddShape(Outlined(std::move(circle), rows.color, kHairline));
    }
  }
  return holes;
}

}  // namespace letters
