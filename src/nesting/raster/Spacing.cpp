#include "nesting/raster/Spacing.h"

#include <cmath>
#include <optional>
#include <vector>

#include "base/Parallel.h"
#include "base/Rounding.h"
#include "model/Sides.h"

namespace nesting {

namespace {

// A placed shape. Its outline is seen from its centre.
struct Body {
  int shape = 0;
  const TZelkOneShape* source = nullptr;
  double turn = 0;
  Sides outline;
  TNodeSimple centre;   // on the sheet
  TRectDbl room;        // for the centre
  double distance = 0;  // to be kept from others
  bool isContainer = false;
  bool fixed = false;
  bool moved = true;

  // Whether a point of the sheet lies where no other shape may be.
  bool Covers(TNodeSimple point) const {
    const TNodeSimple inDrawing =
        source->OriginalPointerPosition + RotatePoint({}, point - centre, -turn);
    return source->Curve.IsPointInsideCurve(inDrawing) != isContainer;
  }
};

Sides OutlineOf(const TZelkOneShape& shape, double turn) {
  std::vector<Side> sides;
  const double cosine = std::cos(turn), sine = std::sin(turn);
  const auto turned = [&](TNodeSimple point) {
    const TNodeSimple arm = point - shape.OriginalPointerPosition;
    return TNodeSimple{arm.X * cosine - arm.Y * sine, arm.X * sine + arm.Y * cosine};
  };
  for (const TZelkOnePath& path : shape.Curve.Path) {
    for (const TZelkOneSegment& segment : path.Segment) {
      TNodeSimple before = turned(segment.StartNode);
      for (const TNodeSimple point : segment.ApproxNode().subspan(1)) {
        sides.push_back({before, turned(point)});
        before = sides.back().to;
      }
    }
  }
  return Sides(std::move(sides));
}

void Move(Body& body, TNodeSimple way) {
  if (body.fixed) return;
  const TNodeSimple before = body.centre;
  body.centre = {std::clamp(before.X + way.X, body.room.Left, body.room.Right),
                 std::clamp(before.Y + way.Y, body.room.Bottom, body.room.Top)};
  if (body.centre != before) body.moved = true;
}

// Where the centre may be, so that the shape lies on its sheet.
TRectDbl RoomFor(const TRectDbl& box, const TNestParameters& sheet) {
  const int padding = sheet.Padding;
  const TRectDbl room{padding - box.Left, sheet.Media_H - padding - box.Top,
                      sheet.Media_W - padding - box.Right, padding - box.Bottom};
  const TNodeSimple middle = room.Centre();  // for a shape that just doesn't fit
  return {std::min(room.Left, middle.X), std::max(room.Top, middle.Y),
          std::max(room.Right, middle.X), std::min(room.Bottom, middle.Y)};
}

std::vector<Body> PlacedBodies(const TZelkShapes& selection, const NestingJob& job,
                               const Layout& layout, const std::vector<int>& shapes, int dropped) {
  std::vector<Body> bodies;
  for (const int i : shapes) {
    const TNestPlacedShape& place = layout.Place[i];
    Body& body = bodies.emplace_back();
    body.shape = i;
    body.centre = {place.RealX, place.RealY};
    body.isContainer = job.IsContainer(i);
    body.distance = body.isContainer ? place.placedDistance : job.NestParams.DistanceD;
    // Shapes that were nested at another distance stay fixed, or they would be pushed all over the
    // sheet.
    const bool nestedOtherwise =
        dropped >= 0 && layout.Sheets[place.sheetNo].NP.DistanceD != job.NestParams.DistanceD;
    body.fixed = ((place.placedManually || nestedOtherwise) && i != dropped) || body.isContainer;
    body.source = &selection.Shape[i];
    body.turn = place.a + job.NestShapes[i]->OptimalAngle;
    body.outline = OutlineOf(*body.source, body.turn);
    body.room = RoomFor(body.outline.Box(), layout.Sheets[place.sheetNo].NP);
    Move(body, {});
  }
  return bodies;
}

struct Pair {
  Body* a;
  Body* b;
  double distance;  // to be kept between them
};

std::vector<Pair> Neighbours(std::vector<Body>& bodies) {
  constexpr double kMostMovement = 2;
  std::vector<Pair> pairs;
  for (Body& a : bodies) {
    for (Body* b = &a + 1; b < bodies.data() + bodies.size(); ++b) {
      const double distance = b->isContainer ? b->distance : a.distance;
      if (!(a.fixed && b->fixed) && GapBetween(a.outline.Box(), b->outline.Box(),
                                               a.centre - b->centre) < distance + kMostMovement)
        pairs.push_back({&a, b, distance});
    }
  }
  return pairs;
}

// Where two outlines are nearest: on the sheet, at a corner of `of`.
struct Approach {
  const Body* of;
  TNodeSimple corner;
  const Body* to;
  TNodeSimple point;
};

// None when they are as far apart as `reach`.
std::optional<Approach> NearestPoints(const Body& a, const Body& b, double reach) {
  std::optional<Approach> nearest;
  const auto measure = [&](const Body& of, TNodeSimple corner, const Body& to, const Side& side) {
    const NearestOnChord found = NearestTo(corner, side.from, side.to);
    if (found.squaredDistance >= reach * reach) return;
    reach = std::sqrt(found.squaredDistance);
    nearest = {&of, corner, &to, Between(side.from, side.to, found.fraction)};
  };
  const TNodeSimple apart = a.centre - b.centre;
  a.outline.LeastOfPairs(
      b.outline, reach,
      [&](const TRectDbl& mine, const TRectDbl& theirs) { return GapBetween(mine, theirs, apart); },
      [&](const Side& sideOfA, const Side& sideOfB) {
        const Side mine{sideOfA.from + a.centre, sideOfA.to + a.centre};
        const Side theirs{sideOfB.from + b.centre, sideOfB.to + b.centre};
        for (const TNodeSimple corner : {mine.from, mine.to}) measure(a, corner, b, theirs);
        for (const TNodeSimple corner : {theirs.from, theirs.to}) measure(b, corner, a, mine);
        return reach;
      });
  return nearest;
}

void PushApart(const Pair& pair) {
  constexpr double kSpare = 0.01;
  constexpr double kDoubt = 0.002;  // by which flattened outlines may lie too far inside
  auto& [a, b, distance] = pair;
  const std::optional<Approach> nearest = NearestPoints(*a, *b, distance + kDoubt);
  if (!nearest || nearest->corner == nearest->point) return;
  // Where the outlines cross, the corner has to come out on the other side.
  const double gap = Distance(nearest->corner, nearest->point);
  const double signedGap = nearest->to->Covers(nearest->corner) ? -gap : gap;
  TNodeSimple way =
      (nearest->point - nearest->corner) * ((distance + kSpare - signedGap) / signedGap);
  if (nearest->of == b) way = way * -1;
  const double share = a->fixed ? 1 : b->fixed ? 0 : 0.5;
  Move(*a, way * (share - 1));
  Move(*b, way * share);
}

void PushAllApart(std::vector<Body>& bodies) {
  const std::vector<Pair> neighbours = Neighbours(bodies);
  std::vector<Pair> changed = neighbours;
  for (int round = 0; round < 200 && !changed.empty(); ++round) {
    for (Body& body : bodies) body.moved = false;
    for (const Pair& pair : changed) PushApart(pair);
    changed.clear();
    for (const Pair& pair : neighbours)
      if (pair.a->moved || pair.b->moved) changed.push_back(pair);
  }
}

}  // namespace

void KeepDistance(const TZelkShapes& selection, const NestingJob& job, Layout& layout,
                  int dropped) {
  if (job.NestParams.ExactDistance()) return;  // the exact slide has kept it
  const std::vector<std::vector<int>> shapesOn = layout.ShapesOnSheets();
  ForAll(static_cast<int>(shapesOn.size()), [&](int sheet) {
    std::vector<Body> bodies = PlacedBodies(selection, job, layout, shapesOn[sheet], dropped);
    PushAllApart(bodies);
    for (const Body& body : bodies) {
      TNestPlacedShape& place = layout.Place[body.shape];
      place.RealX = static_cast<float>(body.centre.X);
      place.RealY = static_cast<float>(body.centre.Y);
      place.x = static_cast<int>(Round(place.RealX));
      place.y = static_cast<int>(Round(place.RealY));
    }
  });
}

}  // namespace nesting
