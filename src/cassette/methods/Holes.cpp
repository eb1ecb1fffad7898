#include "cassette/methods/Holes.h"

#include <numbers>

#include "base/Rounding.h"
#include "base/Translate.h"
#include "cassette/methods/Fit.h"

namespace cassette {
namespace {

constexpr int kByCentre = 9;         // as a reference point
constexpr double kEarHoleWidth = 1;  // mm, of the outline

double NarrowestFirstPass(const CassetteParameters& p) {
  return std::min({p.PL, p.PT, p.PR, p.PB});
}

double NarrowestSecondPass(const CassetteParameters& p) {
  return std::min({p.ZL, p.ZT, p.ZR, p.ZB});
}

// A plate keeps this clear of the folds.
double PlateMargin(const CassetteParameters& p) { return p.DCW + 1; }

void AddRivetHoles(TZelkOneShape& shape, const CassetteParameters& p,
                   const TNodeSimpleArr& centres) {
  for (const TNodeSimple centre : centres) shape.Curve.AddPathCircle(centre, p.DOD / 2);
}

void AddRectangle(TZelkOneShape& shape, const TRectDbl& box) {
  shape.AddPath(TZelkOnePath::CreatePathRectangle(box));
}

// What the top right corner has, and its mirror images at the other three.
struct FourCorners {
  FourCorners(const CassetteParameters& p, const TZelkOneShape& group)
      : topRight(group), topLeft(group), bottomLeft(group), bottomRight(group) {
    const TNodeSimple middle{(p.X2 + p.X3) / 2, (p.Y2 + p.Y3) / 2};
    for (TZelkOneShape* left : {&topLeft, &bottomLeft}) left->Flip(middle, kLeftAndRight);
    for (TZelkOneShape* low : {&bottomLeft, &bottomRight}) low->Flip(middle, kTopAndBottom);
  }

  TZelkOneShape Joined(bool clockwise) const {
    TZelkOneShape all = topRight;
    for (const TZelkOneShape* corner :
         {clockwise ? &bottomRight : &topLeft, &bottomLeft, clockwise ? &topLeft : &bottomRight}) {
      for (const TZelkOnePath& path : corner->Curve.Path) all.AddPath(path);
    }
    return all;
  }

  TZelkOneShape topRight, topLeft, bottomLeft, bottomRight;
};

// True when the user wants holes in the second pass and it has room for them.
bool SecondPassGetsHoles(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.DOE == Holes::kNo) return false;
  const double needed = 3 * p.DCW + (p.DOD + p.DCW) * static_cast<int>(p.DOE) + 2;
  if (HasAllFlanges(p) && Fits(needed, NarrowestSecondPass(p))) return true;
  pattern.AddRefusal(kHolesRefused);
  return false;
}

// A plate that lies behind the top right corner. What lies beyond `inner` on both sides is left
// out: it would stick out from under the second pass.
TZelkOnePath NotchedPlate(const TRectDbl& box, TNodeSimple inner) {
  const TNodeSimple corners[] = {{inner.X, box.Bottom}, {box.Right, box.Bottom},
                                 {box.Right, box.Top},  {box.Left, box.Top},
                                 {box.Left, inner.Y},   inner,
                                 {inner.X, box.Bottom}};
  return PathThrough(corners);
}

// The plate as it lies behind the face's corner once it is riveted on.
TZelkOnePath ClassicPlate(const CassetteParameters& p, double flange, double side) {
  const double margin = PlateMargin(p);
  const TRectDbl square{p.X3 - side + margin, p.Y3 - margin, p.X3 - margin, p.Y3 - side + margin};
  const TRectDbl open{p.X2 + flange, p.Y3 - flange, p.X3 - flange, p.Y2 + flange};
  if (!RectsOverlap(square, open)) return TZelkOnePath::CreatePathRectangle(square);
  return NotchedPlate(square, {open.Right, open.Top});
}

TZelkOneShape ClassicCorner(const CassetteParameters& p) {
  const double s = NarrowestSecondPass(p), side = s * std::numbers::sqrt2;
  // Each hole by its distance from the end of the flange (X) and from the fold (Y).
  const TNodeSimpleArr places = p.DOE == Holes::kOne
                                    ? TNodeSimpleArr{{s, s / 2}}
                                    : TNodeSimpleArr{{s, 2 * s / 3}, {2 * s / 3, s / 3}};
  TZelkOneShape group;
  const auto hole = [&](TNodeSimple centre) { AddRivetHoles(group, p, {centre}); };
  group.AddPath(ClassicPlate(p, s, side));
  for (const auto [along, across] : places) hole({p.X3 - along, p.Y3 - across});
  for (const auto [along, across] : places) hole({p.X3 - across, p.Y3 - along});
  group.SetPosition({p.X3 + side / 2, p.Y3 + side / 2}, kByCentre);
  for (const auto [along, across] : places) hole({p.X3 - along, p.Y4 + across});
  for (const auto [along, across] : places) hole({p.X4 + across, p.Y3 - along});
  return group;
}

double NarrowestFlange(const CassetteParameters& p) {
  return std::min(NarrowestFirstPass(p), NarrowestSecondPass(p));
}

// One hole in the tab, one in the second pass of the side, and a plate that joins them.
TZelkOneShape HoleOnEdgeCorner(const CassetteParameters& p, double margin) {
  const double m = NarrowestFlange(p);
  TZelkOneShape group;
  AddRivetHoles(group, p, {{p.X4 - m / 3, p.Y4 + m / 3}, {p.X4 + m / 3, p.Y3 - p.PT - m / 3}});
  AddRectangle(group, Widened({p.X5 - m, p.Y5, p.X5, p.Y5 - 5 * m / 3}, -margin));
  AddRivetHoles(group, p, {{p.X5 - m / 3, p.Y5 - 2 * m / 3}, {p.X5 - m / 3, p.Y5 - 4 * m / 3}});
  return group;
}

// One hole in the flap and one in the side, and a plate beyond the corner of the blank.
TZelkOneShape OverlapCorner(const CassetteParameters& p) {
  const double third = NarrowestFirstPass(p) / 3;
  const TNodeSimple corner{p.X5, p.Y5};
  TZelkOneShape group;
  const TNodeSimple upper = corner + TNodeSimple{third, 2 * third};
  const TNodeSimple lower = corner + TNodeSimple{2 * third, third};
  AddRivetHoles(group, p, {upper, lower});
  const TNodeSimple near = corner + TNodeSimple{PlateMargin(p), PlateMargin(p)};
  AddRectangle(group, MakeRect(near, upper + lower - near));  // The holes lie about its centre.
  AddRivetHoles(group, p, {{p.X3 + third, p.Y3 + 2 * third}, {p.X3 + third, p.Y3 - 2 * third}});
  return group;
}

TZelkOneShape CustomCornerHoles(const CassetteParameters& p) {
  TZelkOneShape holes;
  AddRivetHoles(holes, p,
                {{p.X2 - p.NCCV1, p.Y2 - p.NCCV2},
                 {p.X2 - p.NCCV4, p.Y2 + p.NCCV3},
                 {p.X2 - p.NCCV1, p.Y3 + p.NCCV2},
                 {p.X2 - p.NCCV4, p.Y3 - p.NCCV3},
                 {p.X3 + p.NCCV1, p.Y3 + p.NCCV2},
                 {p.X3 + p.NCCV4, p.Y3 - p.NCCV3},
                 {p.X3 + p.NCCV1, p.Y2 - p.NCCV2},
                 {p.X3 + p.NCCV4, p.Y2 + p.NCCV3}});
  return holes;
}

TZelkOneShape Openings(const CassetteParameters& p, double y) {
  TZelkOneShape openings;
  const TRectDbl right = RightOpening(p, y, p.NTM);
  if (p.NTM) {
    AddRectangle(openings, right);
  } else {
    openings.Curve.AddPathCircle(right.Centre(), p.NTD / 2);
  }
  AddRectangle(openings, LeftOpening(p, y));
  return openings;
}

void AddRivets(Pattern& pattern, TZelkOneShape rivets) {
  pattern.AddShape(WithRoom(pattern, std::move(rivets), kHolesRefused));
}

// Two holes lie in the side flanges and two in the ears. `reach` leads from the edge of the face at
// `y` to the middle of the flange.
TNodeSimpleArr EarHoles(const CassetteParameters& p, double y, double reach) {
  const double aside = std::abs(reach);
  return {{p.X2 - aside, y - reach},
          {p.X3 + aside, y - reach},
          {p.X2 + p.DCW - aside, y + reach},
          {p.X3 - p.DCW + aside, y + reach}};
}

}  // namespace

bool HasAllFlanges(const CassetteParameters& p) { return NarrowestFlange(p) > 0; }

void RefuseUnequalFirstPass(Pattern& pattern) {
  pattern.AddRefusal(kHolesRefused);
  pattern.Refusals.back() +=
      "\r" +
      TranslateText("To make holes on 2nd pass, please, make all sides equal (for 1st pass).");
}

void AddHolesClassic(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.D2Locks || !SecondPassGetsHoles(pattern)) return;
  if (!p.FirstPassIsEqual()) return RefuseUnequalFirstPass(pattern);
  AddRivets(pattern, FourCorners(p, ClassicCorner(p)).Joined(true));
}

void AddHolesHoleOnEdge(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.D2Locks || !SecondPassGetsHoles(pattern)) return;
  const FourCorners corners(p, HoleOnEdgeCorner(p, PlateMargin(p)));
  AddRivets(pattern, corners.Joined(pattern.CornersClockwise));
}

// At the lower corners the sides carry the flaps: there the holes are mirrored in the diagonal.
void AddHolesHoleOnEdgeX(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (!SecondPassGetsHoles(pattern)) return;
  FourCorners corners(p, HoleOnEdgeCorner(p, 2 * p.DCW));
  corners.bottomLeft.Rotate({p.X2, p.Y2}, Radians(-90));
  corners.bottomLeft.Flip({p.X2, p.Y2}, kTopAndBottom);
  corners.bottomRight.Rotate({p.X3, p.Y2}, Radians(90));
  corners.bottomRight.Flip({p.X3, p.Y2}, kTopAndBottom);
  AddRivets(pattern, corners.Joined(pattern.CornersClockwise));
}

// The tabs fill the corners of the blank, so the plates lie above and below it.
void AddHolesHoleOnEdgeV2(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (!SecondPassGetsHoles(pattern)) return;
  const double m = NarrowestFlange(p);
  // Folded in, the tab, the top and the side have their holes at these distances from the corner.
  const TNodeSimple places[] = {{m / 3, p.PT - m / 3}, {p.PT - m / 3, m / 3}, {m / 3, p.PT + m}};
  const TNodeSimple corner{p.X5, p.Y5 + 2 * m + p.PT};  // of the face, when the plate lies on it
  const TNodeSimple inner = corner - TNodeSimple{m, m};
  const TRectDbl plate = Widened({corner.X - p.PT, corner.Y, corner.X, p.Y5 + m / 2}, -2 * p.DCW);
  TZelkOneShape group;
  AddRivetHoles(group, p,
                {{p.X4 - m / 3, p.Y4 + m / 3},
                 {p.X3 - p.PT + m / 3, p.Y4 + m / 3},
                 {p.X4 + m / 3, p.Y3 - p.PT - m}});
  group.AddPath(plate.Left < inner.X ? NotchedPlate(plate, inner)
                                     : TZelkOnePath::CreatePathRectangle(plate));
  for (const TNodeSimple place : places) AddRivetHoles(group, p, {corner - place});
  AddRivets(pattern, FourCorners(p, group).Joined(pattern.CornersClockwise));
}

// A hole at each end of each flange, on its middle line.
void AddHolesOverlapClassic(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.DOE == Holes::kNo) return;
  const double narrowest = NarrowestFirstPass(p);
  if (narrowest == 0 || p.DOD > narrowest) return pattern.AddRefusal(kHolesRefused);
  TZelkOneShape holes;
  AddRivetHoles(holes, p,
                {{p.X2 + p.PB / 2, p.Y1 + p.PB / 2},
                 {p.X2 - p.PL / 2, p.Y2 + p.PL / 2},
                 {p.X2 - p.PL / 2, p.Y3 - p.PL / 2},
                 {p.X2 + p.PT / 2, p.Y3 + p.PT / 2},
                 {p.X3 - p.PT / 2, p.Y3 + p.PT / 2},
                 {p.X3 + p.PR / 2, p.Y3 - p.PR / 2},
                 {p.X3 + p.PR / 2, p.Y2 + p.PR / 2},
                 {p.X3 - p.PB / 2, p.Y1 + p.PB / 2}});
  AddRivets(pattern, std::move(holes));
}

std::optional<TZelkOneShape> OverlapHoles(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const bool locked = p.D1Locks && p.MethodIndex != Method::kOverlap3;
  if (locked || p.DOE == Holes::kNo) return std::nullopt;
  if (NarrowestFirstPass(p) < 4 * p.DCW + p.DOD + 2) {
    pattern.AddRefusal(kHolesRefused);
    return std::nullopt;
  }
  const bool custom = p.NCCE && p.MethodIndex != Method::kOverlapHoleOnEdge;
  return WithRoom(pattern,
                  custom ? CustomCornerHoles(p)
                         : FourCorners(p, OverlapCorner(p)).Joined(pattern.CornersClockwise),
                  kHolesRefused);
}

void AddHolesOverlap(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  std::optional<TZelkOneShape> holes = OverlapHoles(pattern);
  if (!holes) return;
  if (p.MethodIndex == Method::kMounts) {
    const double y = p.NCTE ? p.Y4 + p.NCTV : p.Y5 - p.ZT / 2;
    for (TZelkOnePath& opening : WithRoom(pattern, Openings(p, y), kMountsRefused).Curve.Path) {
      holes->AddPath(std::move(opening));
    }
  }
  pattern.AddShape(std::move(*holes));
}

void AddHolesFirstPass(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.ZT > p.NTD) {
    pattern.AddShape(WithRoom(pattern, Openings(p, p.Y5 - p.ZT / 2), kMountsRefused));
  }
  const auto addSingly = [&](const TNodeSimpleArr& centres) {
    for (const TNodeSimple centre : centres) {
      TZelkOneShape hole;
      hole.Curve.AddPathCircle(centre, p.NID / 2);
      if (!HasRoomFor(pattern, hole)) {
        pattern.RefuseOnce(kHolesRefused);
        continue;
      }
      pattern.AddShape(std::move(hole), kCutColor, kEarHoleWidth);
    }
  };
  if (p.N2PE && p.N2PEH && p.PT > 0) addSingly(EarHoles(p, p.Y3, p.PT / 2));
  if (p.N2PE && p.N2PEH && p.PB > 0) addSingly(EarHoles(p, p.Y2, -p.PB / 2));
  if (p.N2PH && p.PT > 0) {
    const double x = p.X2 + p.N2PHX;
    addSingly(
        {{x, p.Y2 - p.N2PHY1}, {x, p.Y1 + p.N2PHY2}, {x, p.Y3 + p.N2PHY1}, {x, p.Y4 - p.N2PHY2}});
  }
}

TRectDbl LeftOpening(const CassetteParameters& p, double y) {
  const double left = p.X2 + p.NTLX;
  return {left, y + p.NTD / 2, left + p.NTW, y - p.NTD / 2};
}

TRectDbl RightOpening(const CassetteParameters& p, double y, bool slot) {
  const double right = p.X3 - p.NTRX;
  return {right - (slot ? p.NTW : p.NTD), y + p.NTD / 2, right, y - p.NTD / 2};
}

}  // namespace cassette
