// Blanks whose left or right side does not stand square on the face. Such a side is wider, so that
// the cassette keeps its depth. A fold that is sharper than the V tool can be cut as a row of
// grooves: the first fold of a side below 90 degrees, the second fold of a side above.
#include <cmath>
#include <numbers>

#include "base/Rounding.h"
#include "cassette/methods/Blanks.h"

namespace cassette {
namespace {

using std::numbers::pi;

// How many grooves side by side take out enough for a fold of `angle` radians.
int GrooveCount(const CassetteParameters& p, double angle) {
  constexpr double kSkin = 0.5;  // mm that the tool leaves of the sheet
  const double depth = p.DCW - kSkin, bottom = p.PassAngleMPWidth;
  const double toolHalf = Radians(p.PassAngleMPAngle) / 2;
  const double opening = bottom + 2 * depth * std::tan(toolHalf);
  const double wall = depth / std::cos(toolHalf);
  const double radius =
      std::tan(angle / 2) * depth * (1 / std::tan(angle / 2) - std::tan(toolHalf));
  const double missing = (pi - angle) * radius + 2 * wall - opening;
  return std::max(1, static_cast<int>(Trunc(missing / bottom + 1)));
}

struct SideAngle {
  double sine = 1, cosine = 0;  // of its angle to the face
  int firstGrooves = 1, secondGrooves = 1;
};

SideAngle SideOf(const CassetteParameters& p, bool angled, double degrees) {
  if (!angled || degrees == 90) return {};
  const double angle = Radians(degrees);
  SideAngle side{std::sin(angle), std::cos(angle)};
  if (p.PassAngleMPCB && degrees < 90) side.firstGrooves = GrooveCount(p, angle);
  if (p.PassAngleMPCB && degrees > 90) side.secondGrooves = GrooveCount(p, pi - angle);
  return side;
}

// A row of grooves `step` apart along x. The first one lies `first` steps from the given line.
void AddGrooves(Pattern& pattern, TNodeSimple from, TNodeSimple to, int count, int first,
                double step) {
  for (int i = first; i < first + count; ++i) {
    const TNodeSimple shift{i * step, 0};
    pattern.AddFold(from + shift, to + shift);
  }
}

// One corner of the blank with flaps. The flap with its tab is turned about the corner of the face
// by the side's angle.
struct FlapCorner {
  TNodeSimple face;
  // These lie on the side: at its second fold, where its second pass becomes wider than the mitre
  // is long, and at its outer edge.
  TNodeSimple mitreEnd, chamferStart, sideEnd;
  TNodeSimple flapEnd, flapRoot;  // the ends of the fold between flap and tab
  TNodeSimple tabEnd, tabRoot;    // the ends of the tab's outer edge
  TNodeSimple bevelEnd;           // of the top or bottom second pass
};

// `outward` is (1, 1) at the top right corner, (-1, -1) at the bottom left one.
FlapCorner CornerOf(TNodeSimple face, TNodeSimple outward, const SideAngle& side, double depth,
                    double sidePass, double endPass) {
  const double width = depth / side.sine;
  // The mitre follows the side's angle, but rises by 45 degrees at most.
  const double rise = side.sine < std::abs(side.cosine) ? depth / std::abs(side.cosine) : width;
  const double tab = std::min(sidePass, rise);  // A deeper tab would run past its own end.
  const auto at = [&](double x, double y) {
    return face + TNodeSimple{x * outward.X, y * outward.Y};
  };
  const auto turned = [&](double along, double across) {
    return at(across * side.sine - along * side.cosine, along * side.sine + across * side.cosine);
  };
  const TNodeSimple flapRoot = turned(width, 0);
  return {.face = face,
          .mitreEnd = at(width, -rise),
          .chamferStart = at(width + tab, -rise),
          .sideEnd = at(width + sidePass, -std::max(sidePass, rise)),
          .flapEnd = turned(width, rise),
          .flapRoot = flapRoot,
          .tabEnd = turned(width + tab, rise),
          .tabRoot = turned(width + tab, tab),
          .bevelEnd = flapRoot + TNodeSimple{-outward.X, outward.Y} * endPass};
}

void AddFlapOutline(Pattern& pattern, const FlapCorner& topLeft, const FlapCorner& topRight,
                    const FlapCorner& bottomRight, const FlapCorner& bottomLeft) {
  const auto sideToFlap = [&](const FlapCorner& c) {
    pattern.AddOutlineNodes({c.sideEnd, c.chamferStart, c.mitreEnd, c.face});
    pattern.AddOutlineNodes({c.flapEnd, c.tabEnd, c.tabRoot, c.flapRoot, c.bevelEnd});
  };
  const auto flapToFace = [&](const FlapCorner& c) {
    pattern.AddOutlineNodes({c.bevelEnd, c.flapRoot, c.tabRoot, c.tabEnd, c.flapEnd, c.face});
  };
  const auto faceToSide = [&](const FlapCorner& c) {
    pattern.AddOutlineNodes({c.face, c.mitreEnd, c.chamferStart, c.sideEnd});
  };
  faceToSide(bottomLeft);
  sideToFlap(topLeft);
  flapToFace(topRight);
  faceToSide(topRight);
  sideToFlap(bottomRight);
  flapToFace(bottomLeft);
  pattern.OutlineToShape();
}

// The grooves across a flap are slanted, and so lie farther apart along x.
double FlapStep(const CassetteParameters& p, const SideAngle& side) {
  return side.secondGrooves > 1 ? p.PassAngleMPWidth / side.cosine : 0;
}

}  // namespace

void DrawClassicWithAngles(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const SideAngle left = SideOf(p, p.PassAngleLeftCB, p.PassAngleLeft);
  const SideAngle right = SideOf(p, p.PassAngleRightCB, p.PassAngleRight);
  const double x1 = p.X2 - p.PL / left.sine, x4 = p.X3 + p.PR / right.sine;
  const double leftLean = left.cosine / left.sine, rightLean = right.cosine / right.sine;
  const TNodeSimple topLeft{p.X2 + p.PT * leftLean, p.Y4}, topRight{p.X3 - p.PT * rightLean, p.Y4};
  const TNodeSimple bottomLeft{p.X2 + p.PB * leftLean, p.Y1};
  const TNodeSimple bottomRight{p.X3 - p.PB * rightLean, p.Y1};
  pattern.AddOutlineNodes({{p.X2, p.Y2}, {x1, p.Y2}, {x1 - p.ZL, p.Y2 + p.ZL}});
  pattern.AddOutlineNodes({{x1 - p.ZL, p.Y3 - p.ZL}, {x1, p.Y3}, {p.X2, p.Y3}});
  pattern.AddOutlineNodes({topLeft, {topLeft.X + p.ZT, p.Y5}, {topRight.X - p.ZT, p.Y5}, topRight});
  pattern.AddOutlineNodes({{p.X3, p.Y3}, {x4, p.Y3}, {x4 + p.ZR, p.Y3 - p.ZR}});
  pattern.AddOutlineNodes({{x4 + p.ZR, p.Y2 + p.ZR}, {x4, p.Y2}, {p.X3, p.Y2}});
  pattern.AddOutlineNodes({bottomRight, {bottomRight.X - p.ZB, 0}, {bottomLeft.X + p.ZB, 0}});
  pattern.AddOutlineNodes({bottomLeft, {p.X2, p.Y2}});
  pattern.OutlineToShape();

  const auto grooves = [&](double x, double fromY, double toY, int count, int first) {
    AddGrooves(pattern, {x, fromY}, {x, toY}, count, first, p.PassAngleMPWidth);
  };
  if (p.ZL > 0) grooves(x1, p.Y2, p.Y3, left.secondGrooves, 1 - left.secondGrooves);
  if (p.PT > 0) pattern.AddFold({x1, p.Y3}, {x4, p.Y3});
  if (p.ZR > 0) grooves(x4, p.Y3, p.Y2, right.secondGrooves, 0);
  if (p.PB > 0) pattern.AddFold({x4, p.Y2}, {x1, p.Y2});
  if (p.PL > 0) grooves(p.X2, p.Y2, p.Y3, left.firstGrooves, -(left.firstGrooves / 2));
  if (p.PT > 0) pattern.AddFold({p.X2, p.Y3}, topLeft);
  if (p.ZT > 0) pattern.AddFold(topLeft, topRight);
  if (p.PT > 0) pattern.AddFold(topRight, {p.X3, p.Y3});
  const bool upwards = p.PassAngleMPCB && right.cosine > 0;  // A row of grooves is cut upwards.
  if (p.PR > 0) grooves(p.X3, upwards ? p.Y2 : p.Y3, upwards ? p.Y3 : p.Y2, right.firstGrooves, 0);
  if (p.PB > 0) pattern.AddFold({p.X3, p.Y2}, bottomRight);
  if (p.ZB > 0) pattern.AddFold(bottomRight, bottomLeft);
  if (p.PB > 0) pattern.AddFold(bottomLeft, {p.X2, p.Y2});
  pattern.FoldsToShape();
}

void DrawHoleOnEdgeWithAngles(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const SideAngle left = SideOf(p, p.PassAngleLeftCB, p.PassAngleLeft);
  const SideAngle right = SideOf(p, p.PassAngleRightCB, p.PassAngleRight);
  const FlapCorner topLeft = CornerOf({p.X2, p.Y3}, {-1, 1}, left, p.PB, p.ZL, p.ZT);
  const FlapCorner topRight = CornerOf({p.X3, p.Y3}, {1, 1}, right, p.PB, p.ZR, p.ZT);
  const FlapCorner bottomRight = CornerOf({p.X3, p.Y2}, {1, -1}, right, p.PB, p.ZR, p.ZB);
  const FlapCorner bottomLeft = CornerOf({p.X2, p.Y2}, {-1, -1}, left, p.PB, p.ZL, p.ZB);
  AddFlapOutline(pattern, topLeft, topRight, bottomRight, bottomLeft);

  const double step = p.PassAngleMPWidth;
  const double leftStep = FlapStep(p, left), rightStep = -FlapStep(p, right);
  const int leftCount = left.secondGrooves, rightCount = right.secondGrooves;
  if (p.ZL > 0) {
    AddGrooves(pattern, bottomLeft.mitreEnd, topLeft.mitreEnd, leftCount, 1 - leftCount, step);
  }
  if (p.PL > 0) {
    pattern.AddFold(bottomLeft.flapRoot, bottomLeft.face);
    AddGrooves(pattern, bottomLeft.face, topLeft.face, left.firstGrooves, 1 - left.firstGrooves,
               step);
    pattern.AddFold(topLeft.face, topLeft.flapRoot);
  }
  if (p.ZR > 0) AddGrooves(pattern, topRight.mitreEnd, bottomRight.mitreEnd, rightCount, 0, step);
  if (p.PR > 0) {
    pattern.AddFold(topRight.flapRoot, topRight.face);
    AddGrooves(pattern, topRight.face, bottomRight.face, right.firstGrooves, 0, step);
    pattern.AddFold(bottomRight.face, bottomRight.flapRoot);
  }
  if (p.ZB > 0) {
    AddGrooves(pattern, bottomRight.flapEnd, bottomRight.flapRoot, rightCount, 0, rightStep);
    pattern.AddFold(bottomRight.flapRoot, bottomLeft.flapRoot);
    AddGrooves(pattern, bottomLeft.flapRoot, bottomLeft.flapEnd, leftCount, 0, leftStep);
  }
  if (p.PB > 0) pattern.AddFold(bottomRight.face, bottomLeft.face);
  if (p.ZT > 0) {
    AddGrooves(pattern, topLeft.flapEnd, topLeft.flapRoot, leftCount, 0, leftStep);
    pattern.AddFold(topLeft.flapRoot, topRight.flapRoot);
    AddGrooves(pattern, topRight.flapRoot, topRight.flapEnd, rightCount, 0, rightStep);
  }
  if (p.PT > 0) pattern.AddFold(topLeft.face, topRight.face);
  pattern.FoldsToShape();
}

}  // namespace cassette
