// Blanks for a face that is an equilateral triangle, and for one that is a T.
#include "cassette/methods/Blanks.h"

namespace cassette {
namespace {

// What the T lacks at a lower corner. Without an area the corner is whole.
struct CutOut {
  double width = 0, height = 0;
  explicit operator bool() const { return width * height > 0; }
};

// A cut-out with only one size, say 200 wide and 0 high, comes back as 0 by 0. AddTOutline and
// AddTFolds add its width to X2 or take it from X3 without asking, so a leftover 200 would narrow
// the stem of a whole corner.
CutOut LeftCutOut(const CassetteParameters& p) {
  const CutOut cut{p.PWTL, p.PWTBL};
  return cut ? cut : CutOut{};
}

CutOut RightCutOut(const CassetteParameters& p) {
  const CutOut cut{p.PWTR, p.PWTBR};
  return cut ? cut : CutOut{};
}

// Every edge of the T must have room for the mitres at both of its ends.
bool Fits(const CassetteParameters& p, CutOut cut) {
  if (!cut) return true;
  // With flanges of 50 and a cut-out 200 high in a face 1000 high, the upright edges are 200 and
  // 800 long, and both have room for 2 * 50.
  return 2 * std::max(p.PL, p.PR) <= std::min(cut.height, p.PH - cut.height) &&
         2 * p.PB <= std::min(cut.width, p.PW - cut.width);
}

// A lower outer corner of the T: the mitre of the side, and the flap of the flange below.
void AddRightCorner(Pattern& pattern, double x, double y) {
  const CassetteParameters& p = pattern.Parameters;
  // The flap's slanted edge runs at 45 degrees, so the narrower flange limits it. With PB 50 and
  // PR 30 it goes out to (x + 30, y - 30), back to x, then straight down to y - 50.
  const double flap = std::min(p.PB, p.PR);
  pattern.AddOutlineNodes({{x + p.PR, y + p.PR}, {x, y}, {x + flap, y - flap}, {x, y - flap}});
  pattern.AddOutlineNode({x, y - p.PB});
}

// Mirrors AddRightCorner in the opposite order, because the outline goes down the right side and
// up the left one.
void AddLeftCorner(Pattern& pattern, double x, double y) {
  const CassetteParameters& p = pattern.Parameters;
  const double flap = std::min(p.PB, p.PL);
  pattern.AddOutlineNode({x, y - p.PB});
  pattern.AddOutlineNodes({{x, y - flap}, {x - flap, y - flap}, {x, y}, {x - p.PL, y + p.PL}});
}

// At an inner corner both flanges are cut along one diagonal, which leaves a slit without width.
void AddTOutline(Pattern& pattern, CutOut left, CutOut right) {
  const CassetteParameters& p = pattern.Parameters;
  const double leftFlap = std::min(p.PT, p.PL), rightFlap = std::min(p.PT, p.PR);
  const double stemLeft = p.X2 + left.width, stemRight = p.X3 - right.width;
  pattern.AddOutlineNodes({{p.X2, p.Y3}, {p.X2 - leftFlap, p.Y3 + leftFlap}});
  pattern.AddOutlineNodes({{p.X2, p.Y3 + leftFlap}, {p.X2, p.Y4}, {p.X2, p.Y5}});
  pattern.AddOutlineNodes({{p.X3, p.Y5}, {p.X3, p.Y4}, {p.X3, p.Y3 + rightFlap}});
  pattern.AddOutlineNodes({{p.X3 + rightFlap, p.Y3 + rightFlap}, {p.X3, p.Y3}});
  pattern.AddOutlineNode({p.X4, p.Y3 - p.PR});
  if (right) {
    const double arm = p.Y2 + right.height;
    AddRightCorner(pattern, p.X3, arm);
    // The inner corner is reached along the end of the flange under the arm and left along the end
    // of the stem's flange. The two diagonals differ in length when PB and PR do.
    pattern.AddOutlineNodes(
        {{stemRight + p.PB, arm - p.PB}, {stemRight, arm}, {stemRight + p.PR, arm - p.PR}});
  }
  AddRightCorner(pattern, stemRight, p.Y2);
  pattern.AddOutlineNodes({{stemRight, 0}, {stemLeft, 0}});
  AddLeftCorner(pattern, stemLeft, p.Y2);
  if (left) {
    const double arm = p.Y2 + left.height;
    pattern.AddOutlineNodes(
        {{stemLeft - p.PL, arm - p.PL}, {stemLeft, arm}, {stemLeft - p.PB, arm - p.PB}});
    AddLeftCorner(pattern, p.X2, arm);
  }
  pattern.AddOutlineNodes({{p.X1, p.Y3 - p.PL}, {p.X2, p.Y3}});
  pattern.OutlineToShape();
}

void AddTFolds(Pattern& pattern, CutOut left, CutOut right) {
  const CassetteParameters& p = pattern.Parameters;
  const double stemLeft = p.X2 + left.width, stemRight = p.X3 - right.width;
  const double leftArm = p.Y2 + left.height, rightArm = p.Y2 + right.height;
  if (p.ZT > 0) pattern.AddFold({p.X2, p.Y4}, {p.X3, p.Y4});
  if (p.PT > 0) pattern.AddFold({p.X2, p.Y3}, {p.X3, p.Y3});
  // Takes in the flaps at both ends: it starts at Y4, above the face, and ends PB below the arm,
  // since Y1 is Y2 - PB. Without a cut-out that end is Y1, and this one fold does the whole side.
  if (p.PR > 0) pattern.AddFold({p.X3, p.Y4}, {p.X3, p.Y1 + right.height});
  if (right && (p.PR > 0 || p.PB > 0)) pattern.AddFold({p.X3, rightArm}, {stemRight, rightArm});
  if (right && p.PR > 0) pattern.AddFold({stemRight, rightArm}, {stemRight, p.Y1});
  if (p.PB > 0) pattern.AddFold({stemRight, p.Y2}, {stemLeft, p.Y2});
  if (p.ZB > 0) pattern.AddFold({stemRight, p.Y1}, {stemLeft, p.Y1});
  if (left) {
    pattern.AddFold({stemLeft, p.Y1}, {stemLeft, leftArm});
    pattern.AddFold({stemLeft, leftArm}, {p.X2, leftArm});
  }
  pattern.AddFold({p.X2, p.Y1 + left.height}, {p.X2, p.Y4});
  pattern.FoldsToShape();
}

}  // namespace

// Each flange is a plain rectangle, first and second pass in one, set off square to its side. At a
// corner the face takes 60 degrees and the two flanges 90 each, so 120 stay open and no mitres are
// needed. PH plays no part.
void DrawTriangle(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const TNodeSimple left{p.X2, p.Y2}, right{p.X3, p.Y2};
  const TNodeSimple apex = left + Towards(Radians(60)) * p.PW;
  const auto offLeft = [](double width) { return Towards(Radians(150)) * width; };
  const auto offRight = [](double width) { return Towards(Radians(30)) * width; };
  const TNodeSimple leftFlange = offLeft(p.PL + p.ZL), rightFlange = offRight(p.PR + p.ZR);
  pattern.AddOutlineNodes({left, left + leftFlange, apex + leftFlange});
  pattern.AddOutlineNodes({apex, apex + rightFlange, right + rightFlange});
  pattern.AddOutlineNodes({right, {p.X3, 0}, {p.X2, 0}, left});
  pattern.OutlineToShape();
  if (p.PL > 0) pattern.AddFold(left, apex);
  if (p.PR > 0) pattern.AddFold(apex, right);
  if (p.PB > 0) pattern.AddFold(right, left);
  if (p.ZL > 0) pattern.AddFold(left + offLeft(p.PL), apex + offLeft(p.PL));
  if (p.ZR > 0) pattern.AddFold(apex + offRight(p.PR), right + offRight(p.PR));
  if (p.ZB > 0) pattern.AddFold({p.X3, p.Y1}, {p.X2, p.Y1});
  pattern.FoldsToShape();
}

bool CutOutsFit(const CassetteParameters& p) {
  const CutOut left = LeftCutOut(p), right = RightCutOut(p);
  // Two cut-outs can each fit and still leave no stem, as 500 and 500 do in a face 1000 wide.
  return Fits(p, left) && Fits(p, right) && p.PW - left.width - right.width > 0;
}

void DrawTCorner(Pattern& pattern) {
  const CutOut left = LeftCutOut(pattern.Parameters), right = RightCutOut(pattern.Parameters);
  AddTOutline(pattern, left, right);
  AddTFolds(pattern, left, right);
}

}  // namespace cassette
