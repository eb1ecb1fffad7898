/*
 * Makes the openings by which a cassette hangs: slots in the second pass of the sides for a wall,
 * and screw holes or notches in the side flanges for a facade. Each kind is first checked against
 * the sizes of the flanges, and a failure leaves a refusal on the pattern instead of an opening.
 * Slots and screw holes become shapes of their own, but notches are part of the outline. For them
 * AddFacadeMounts only sets a flag, which the drawing function of the blank meets later through
 * the two Append functions, so it has to run before the blank is drawn. Heights count upwards from
 * the lower edge of the face.
 */
#include "cassette/methods/Mounts.h"

#include <cmath>
#include <numbers>
#include <ranges>

#include "cassette/methods/Fit.h"

namespace cassette {
namespace {

constexpr double kQuarterTurn = std::numbers::pi / 2;

// One step along a contour: a line, or an arc that turns by `sweep` radians to the left.
struct Step {
  TNodeSimple end;
  double sweep = 0;
};

TZelkOnePath PathAlong(TNodeSimple start, std::initializer_list<Step> steps) {
  TZelkOnePath path;
  for (const auto& [end, sweep] : steps) {
    // A step may have no length: when WD equals WW the arcs of the large circle shrink to nothing,
    // and they are left out here.
    if (end == start) continue;
    path.AddSegment(sweep == 0 ? TZelkOneSegment::MakeLine(start, end)
                               : TZelkOneSegment::MakeARC(start, end, sweep));
    start = end;
  }
  return path;
}

TZelkOnePath Moved(TZelkOnePath path, TNodeSimple way) {
  path.Move(way.X, way.Y);
  return path;
}

// The convex hull of two small circles and the large one between them. Its origin is the centre of
// the upper circle.
TZelkOnePath MountSlotPath(const CassetteParameters& p) {
  // With WD 8, WW 12 and WH 40 the radii are 4 and 6 and the centres lie 16 apart, so the whole is
  // 2 * 16 + 8 = 40 high. The sine is 2 / 16 = 0.125. Each flank touches both circles at this same
  // angle, which gives the end points of the arcs. The sizes must have passed WallSlotFitsFlange,
  // or the division and the root may fail.
  const double end = p.WD / 2, head = p.WW / 2, apart = p.WH / 2 - end;
  const double sine = (head - end) / apart, cosine = std::sqrt(1 - sine * sine);  // of the flanks
  const double headArc = std::asin(sine), endArc = kQuarterTurn - headArc;
  const double endX = end * cosine, endY = end * sine, headX = head * cosine, headY = head * sine;
  return PathAlong({0, end}, {{{-endX, endY}, endArc},
                              {{-headX, -apart + headY}},
                              {{-head, -apart}, headArc},
                              {{-headX, -apart - headY}, headArc},
                              {{-endX, -2 * apart - endY}},
                              {{0, -2 * apart - end}, endArc},
                              {{endX, -2 * apart - endY}, endArc},
                              {{headX, -apart - headY}},
                              {{head, -apart}, headArc},
                              {{headX, -apart + headY}, headArc},
                              {{endX, endY}},
                              {{0, end}, endArc}});
}

bool WallMountsFit(const CassetteParameters& p) {
  // The ends of the second pass are cut at a slant, and a slot there would run over the edge. In
  // kHoleOnEdgeV2 the slant starts only after the width of the first pass: with ZL 30 and PL 20 it
  // takes up 50.
  double bevel = p.MethodIndex == Method::kGrid ? 0 : std::max(p.ZL, p.ZR);  // at the flange's ends
  if (p.MethodIndex == Method::kHoleOnEdgeV2) bevel += std::max(p.PL, p.PR);
  // The origin of a slot is the centre of its upper circle, so it reaches WD / 2 above this
  // height, and the other half of WD stays as material.
  const bool tooHigh = std::max(p.WLY1 + p.WLY2, p.WRY1 + p.WRY2) + p.WD > p.PH - bevel;
  const bool tooLow = p.WMethod == WallMounts::kTwo && bevel > std::min(p.WLY1, p.WRY1) - p.WH;
  return WallSlotFitsFlange(p) && !tooHigh && !tooLow;
}

// The mounts of one side, each measured from the one below. The first two are always made.
struct MountRow {
  double first, second, third, fourth;
  bool hasThird, hasFourth;

  double Length() const {
    return first + second + (hasThird ? third : 0) + (hasFourth ? fourth : 0);
  }
  // With base 100 and distances of 50, 200 and 150 the mounts lie at 150, 350 and 500. The list
  // rises as long as no distance is negative, and both Append functions rely on this order.
  std::vector<double> Heights(double base) const {
    std::vector<double> heights{base + first, base + first + second};
    if (hasThird) heights.push_back(heights[1] + third);
    if (hasFourth) heights.push_back(heights[1] + third + fourth);
    const auto [first, last] = std::ranges::unique(heights);  // Without a distance two are one.
    heights.erase(first, last);
    return heights;
  }
};

MountRow LeftRow(const CassetteParameters& p) {
  return {p.NLY1, p.NLY2, p.NLY3, p.NLY4, p.NLY3E, p.NLY4E};
}

MountRow RightRow(const CassetteParameters& p) {
  return {p.NRY1, p.NRY2, p.NRY3, p.NRY4, p.NRY3E, p.NRY4E};
}

bool HasNotches(const CassetteParameters& p) {
  return p.NMethod == FacadeMounts::kRoundNotches || p.NMethod == FacadeMounts::kSquareNotches;
}

bool FacadeMountsFit(const CassetteParameters& p) {
  const bool mitred = p.IsOneOf({Method::kMounts, Method::kOverlap3});
  // The flange narrows towards its ends by the mitre, so mounts keep out of that stretch.
  const double mitre = mitred ? std::max(p.PL, p.PR) : 0;
  const bool tooHigh = std::max(LeftRow(p).Length(), RightRow(p).Length()) + mitre > p.PH;
  const bool tooDeep = MountReach(p) + p.DCW > std::min(p.PL, p.PR);
  const bool tooLow = HasNotches(p) && std::min(p.NLY1, p.NRY1) - kEntryBottom * p.NSR < mitre;
  // The slot is NSR / 2 wide on either side of its origin, and with a smaller NSX it would cut
  // across the fold.
  const bool inFace = HasNotches(p) && p.NSX < p.NSR / 2;
  return !tooHigh && !tooDeep && !tooLow && !inFace;
}

// The notch in a left flange: an entry from the edge, then a slot upwards. Its origin is the point
// where the stud comes to rest.
TZelkOnePath NotchPath(const CassetteParameters& p, double flangeWidth) {
  // The origin lies NSX from the fold, so with NSX 12 and a flange of 30 the outer edge is at -18.
  // The path starts and ends on that edge, lower end first, to fit into a side that is drawn
  // upwards.
  const double r = p.NSR / 2, edge = p.NSX - flangeWidth;
  // Own sizes count down from the top of the slot: with NSR 10, NSCT 25 and NSCB 12 the entry runs
  // from 5 - 25 = -20 down to -32.
  const double top = p.NSCE ? r - p.NSCT : -kEntryTop * p.NSR;
  const double bottom = p.NSCE ? top - p.NSCB : -kEntryBottom * p.NSR;
  if (p.NMethod == FacadeMounts::kSquareNotches) {
    return PathAlong({edge, bottom},
                     {{{r, bottom}}, {{r, r}}, {{-r, r}}, {{-r, top}}, {{edge, top}}});
  }
  return PathAlong({edge, bottom}, {{{0, bottom}},
                                    {{r, bottom + r}, kQuarterTurn},
                                    {{r, 0}},
                                    {{0, r}, kQuarterTurn},
                                    {{-r, 0}, kQuarterTurn},
                                    {{-r, top + r}},
                                    {{-2 * r, top}, -kQuarterTurn},
                                    {{edge, top}}});
}

// Tries notches that are a little larger, so that those that fit have some material between them.
bool NotchesFit(Pattern pattern, void (*draw)(Pattern&)) {
  // The pattern was passed by value, so neither the larger sizes nor the trial outline reach the
  // caller. Notched must be set before drawing, or the trial has no notches to test.
  for (double* size : {&pattern.Parameters.NSR, &pattern.Parameters.NSCB}) *size += 0.1;  // mm
  pattern.Notched = true;
  draw(pattern);
  return !CrossesItself(pattern.Outlines);
}

}  // namespace

bool WallSlotFitsFlange(const CassetteParameters& p) {
  // These limits keep the sine in MountSlotPath between 0 and 1 and its centres apart.
  const bool drawable = p.WD <= p.WW && p.WW <= p.WH && p.WD < p.WH;
  // WX runs from the outer edge to the middle of the slot. With WX 15, WW 12 and DCW 1 the flange
  // needs 15 + 6 + 2 = 23. The last test leaves at least WD / 2 of material on the outer side.
  return drawable && p.WX + p.WW / 2 + 2 * p.DCW <= std::min(p.ZL, p.ZR) &&
         (p.WD + p.WW) / 2 <= p.WX;
}

TZelkOneShape WallSlots(const CassetteParameters& p) {
  const TZelkOnePath slot = MountSlotPath(p);
  const double left = p.WX, right = p.X5 - p.WX;
  TZelkOneShape slots;
  slots.AddPath(Moved(slot, {left, p.Y2 + p.WLY1 + p.WLY2}));
  slots.AddPath(Moved(slot, {right, p.Y2 + p.WRY1 + p.WRY2}));
  // If either second distance is zero, a lower slot would fall on the upper one, so the lower pair
  // is left out.
  if (p.WMethod == WallMounts::kTwo && p.WLY2 * p.WRY2 > 0) {
    slots.AddPath(Moved(slot, {left, p.Y2 + p.WLY1}));
    slots.AddPath(Moved(slot, {right, p.Y2 + p.WRY1}));
  }
  return slots;
}

void AddWallMounts(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.WMethod == WallMounts::kNo) return;
  if (!WallMountsFit(p)) return pattern.AddRefusal(kMountsRefused);
  pattern.AddShape(WithRoom(pattern, WallSlots(p), kMountsRefused));
}

double MountReach(const CassetteParameters& p) {
  // Screw holes are measured from the outer edge and notches from the fold. The same limit in
  // FacadeMountsFit thus keeps the former off the fold and the latter off the edge.
  return p.NMethod == FacadeMounts::kScrewHoles ? p.NIX + p.NID / 2 : p.NSX + p.NSR / 2;
}

TZelkOneShape ScrewHoles(const CassetteParameters& p) {
  TZelkOneShape holes;
  for (const auto& [x, row] : {std::pair{p.X5 - p.NIX, RightRow(p)}, {p.NIX, LeftRow(p)}}) {
    for (const double y : row.Heights(p.Y2)) {
      // Each mount is a pair of holes, NIY apart, about its height.
      holes.Curve.AddPathCircle({x, y - p.NIY / 2}, p.NID / 2);
      holes.Curve.AddPathCircle({x, y + p.NIY / 2}, p.NID / 2);
    }
  }
  return holes;
}

void AddFacadeMounts(Pattern& pattern, void (*draw)(Pattern&)) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.NMethod == FacadeMounts::kNone) return;
  if (!FacadeMountsFit(p)) return pattern.AddRefusal(kMountsRefused);
  if (HasNotches(p)) {
    // When the trial fails, the flag stays false and the blank is drawn without notches.
    pattern.Notched = NotchesFit(pattern, draw);
    if (!pattern.Notched) pattern.AddRefusal(kMountsRefused);
    return;
  }
  // The holes need a finished blank to be tested against, so one is drawn on a copy. Only its cuts
  // and refusals are taken back, as its outline would otherwise be there twice. The copy started
  // with the earlier refusals, so replacing the list keeps them.
  Pattern blank = pattern;
  draw(blank);
  pattern.AddShape(WithRoom(blank, ScrewHoles(p), kMountsRefused));
  pattern.Cuts = blank.Cuts;
  pattern.Refusals = blank.Refusals;
}

void AppendLeftNotches(Pattern& pattern) {
  if (!pattern.Notched) return;
  const CassetteParameters& p = pattern.Parameters;
  const TZelkOnePath notch = NotchPath(p, p.PL);
  for (const double y : LeftRow(p).Heights(p.Y2)) {
    pattern.AppendPathToOutline(Moved(notch, {p.X2 - p.NSX, y}));
  }
}

void AppendRightNotches(Pattern& pattern) {
  if (!pattern.Notched) return;
  const CassetteParameters& p = pattern.Parameters;
  TZelkOnePath notch = NotchPath(p, p.PR);
  // Mirrored alone, the notch would still run upwards, against the right side. The flip is about
  // its origin, so the resting point of the stud stays put.
  notch.ReverseDirection();
  notch.Flip({}, kLeftAndRight);
  const std::vector<double> heights = RightRow(p).Heights(p.Y2);
  for (const double y : heights | std::views::reverse) {
    pattern.AppendPathToOutline(Moved(notch, {p.X3 + p.NSX, y}));
  }
}

}  // namespace cassette
