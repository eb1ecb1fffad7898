// Blanks whose corners are closed by flaps. At each corner one flange runs on over the corner field
// up to its diagonal, and the other one ends in a mitre that meets this diagonal. Beyond the fold
// of the second pass every flap has a tab.
#include "cassette/methods/Blanks.h"

namespace cassette {
namespace {

using enum LockHalf;

// From the end of the left mitre round the top to the end of the right one.
void AddUpperHalf(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  pattern.AddOutlineNode({p.X1, p.Y3 - p.PL});
  pattern.ReachCorner({p.X2, p.Y3}, kSocket);
  pattern.LeaveCorner({p.X1, p.Y4}, kKnob);
  pattern.AddOutlineNode({p.X1, p.Y4 + std::min(p.PL, p.ZL)});
  if (p.PL > p.ZL) pattern.AddOutlineNode({p.X2 - p.ZL, p.Y4 + p.ZL});
  pattern.AddOutlineNodes({{p.X2, p.Y4}, {p.X2 + p.ZT, p.Y5}, {p.X3 - p.ZT, p.Y5}, {p.X3, p.Y4}});
  if (p.PR > p.ZR) pattern.AddOutlineNode({p.X3 + p.ZR, p.Y4 + p.ZR});
  pattern.AddOutlineNodes({{p.X4, p.Y4 + std::min(p.PR, p.ZR)}, {p.X4, p.Y4}});
  pattern.ReachCorner({p.X3, p.Y3}, kKnob);
  pattern.LeaveCorner({p.X4, p.Y3 - p.PR}, kSocket);
}

// The second pass of a mitred flange has a chamfer at each end when it is wider than the first.
void AddUpperLeftEnd(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  pattern.AddOutlineNode({0, p.Y3 - std::max(p.PL, p.ZL)});
  if (p.ZL > p.PL) pattern.AddOutlineNode({p.ZL - p.PL, p.Y3 - p.PL});
}

void AddUpperRightEnd(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.ZR > p.PR) pattern.AddOutlineNode({p.X4 + p.PR, p.Y3 - p.PR});
  pattern.AddOutlineNode({p.X5, p.Y3 - std::max(p.PR, p.ZR)});
}

// The folds of the sides run on through the flaps, and so do those of the second pass.
void AddFolds(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.ZL > 0) pattern.AddFold({p.X1, p.Y2 + p.PL}, {p.X1, p.Y3 - p.PL});
  if (p.PL > 0) pattern.AddFold({p.X2, p.Y1}, {p.X2, p.Y4});
  if (p.ZR > 0) pattern.AddFold({p.X4, p.Y2 + p.PR}, {p.X4, p.Y3 - p.PR});
  if (p.PR > 0) pattern.AddFold({p.X3, p.Y1}, {p.X3, p.Y4});
  if (p.ZB > 0) pattern.AddFold({p.X1, p.Y1}, {p.X4, p.Y1});
  if (p.PB > 0) pattern.AddFold({p.X2, p.Y2}, {p.X3, p.Y2});
  if (p.ZT > 0) pattern.AddFold({p.X1, p.Y4}, {p.X4, p.Y4});
  if (p.PT > 0) pattern.AddFold({p.X2, p.Y3}, {p.X3, p.Y3});
  pattern.FoldsToShape();
}

}  // namespace

// The top and bottom flanges carry all four flaps.
void DrawHoleOnEdge(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  pattern.AddOutlineNode({p.X2, p.Y2});
  pattern.LeaveCorner({p.X1, p.Y2 + p.PL}, kSocket);
  if (p.ZL > p.PL) pattern.AddOutlineNode({p.ZL - p.PL, p.Y2 + p.PL});
  pattern.AddOutlineNode({0, p.Y2 + std::max(p.PL, p.ZL)});
  AddUpperLeftEnd(pattern);
  AddUpperHalf(pattern);
  AddUpperRightEnd(pattern);
  pattern.AddOutlineNode({p.X5, p.Y2 + std::max(p.PR, p.ZR)});
  if (p.ZR > p.PR) pattern.AddOutlineNode({p.X4 + p.PR, p.Y2 + p.PR});
  pattern.AddOutlineNode({p.X4, p.Y2 + p.PR});
  pattern.ReachCorner({p.X3, p.Y2}, kSocket);
  pattern.LeaveCorner({p.X4, p.Y1}, kKnob);
  pattern.AddOutlineNode({p.X4, p.Y1 - std::min(p.PR, p.ZR)});
  if (p.PR > p.ZR) pattern.AddOutlineNode({p.X3 + p.ZR, p.Y1 - p.ZR});
  pattern.AddOutlineNodes({{p.X3, p.Y1}, {p.X3 - p.ZB, 0}, {p.X2 + p.ZB, 0}, {p.X2, p.Y1}});
  if (p.PL > p.ZL) pattern.AddOutlineNode({p.X2 - p.ZL, p.Y1 - p.ZL});
  pattern.AddOutlineNodes({{p.X1, p.Y1 - std::min(p.PL, p.ZL)}, {p.X1, p.Y1}});
  pattern.ReachCorner({p.X2, p.Y2}, kKnob);
  pattern.OutlineToShape();
  AddFolds(pattern);
}

// At the lower corners the sides carry the flaps, and the bottom flange is mitred.
void DrawHoleOnEdgeX(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const double tab = std::min(p.PB, p.ZB), inset = std::max(p.PB, p.ZB);
  pattern.AddOutlineNode({p.X2, p.Y2});
  pattern.LeaveCorner({p.X1, p.Y1}, kKnob);
  pattern.AddOutlineNode({p.X1 - tab, p.Y1});
  if (p.PB > p.ZB) pattern.AddOutlineNode({p.X1 - p.ZB, p.Y2 - p.ZB});
  pattern.AddOutlineNodes({{p.X1, p.Y2}, {0, p.Y2 + p.ZL}});
  AddUpperLeftEnd(pattern);
  AddUpperHalf(pattern);
  AddUpperRightEnd(pattern);
  pattern.AddOutlineNodes({{p.X5, p.Y2 + p.ZR}, {p.X4, p.Y2}});
  if (p.PB > p.ZB) pattern.AddOutlineNode({p.X4 + p.ZB, p.Y2 - p.ZB});
  pattern.AddOutlineNodes({{p.X4 + tab, p.Y1}, {p.X4, p.Y1}});
  pattern.ReachCorner({p.X3, p.Y2}, kKnob);
  pattern.LeaveCorner({p.X3 - p.PB, p.Y1}, kSocket);
  if (p.ZB > p.PB) pattern.AddOutlineNode({p.X3 - p.PB, p.Y1 - p.PB});
  pattern.AddOutlineNodes({{p.X3 - inset, 0}, {p.X2 + inset, 0}});
  if (p.ZB > p.PB) pattern.AddOutlineNode({p.X2 + p.PB, p.Y1 - p.PB});
  pattern.AddOutlineNode({p.X2 + p.PB, p.Y1});
  pattern.ReachCorner({p.X2, p.Y2}, kSocket);
  pattern.OutlineToShape();

  if (p.ZL > 0) pattern.AddFold({p.X1, p.Y1}, {p.X1, p.Y3 - p.PL});
  if (p.PL > 0) pattern.AddFold({p.X2, p.Y2}, {p.X2, p.Y4});
  if (p.ZR > 0) pattern.AddFold({p.X4, p.Y1}, {p.X4, p.Y3 - p.PR});
  if (p.PR > 0) pattern.AddFold({p.X3, p.Y2}, {p.X3, p.Y4});
  if (p.ZB > 0) pattern.AddFold({p.X2 + p.PB, p.Y1}, {p.X3 - p.PB, p.Y1});
  if (p.PB > 0) pattern.AddFold({p.X1, p.Y2}, {p.X4, p.Y2});
  if (p.ZT > 0) pattern.AddFold({p.X1, p.Y4}, {p.X4, p.Y4});
  if (p.PT > 0) pattern.AddFold({p.X2, p.Y3}, {p.X3, p.Y3});
  pattern.FoldsToShape();
}

// The tabs are parallelograms, and the second pass of the sides is bevelled to meet them.
void DrawHoleOnEdgeV2(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  pattern.AddOutlineNode({p.X2, p.Y2});
  pattern.LeaveCorner({p.X1, p.Y2 + p.PL}, kSocket);
  pattern.AddOutlineNodes({{0, p.Y2 + p.PL + p.ZL}, {0, p.Y3 - p.PL - p.ZL}, {p.X1, p.Y3 - p.PL}});
  pattern.ReachCorner({p.X2, p.Y3}, kSocket);
  pattern.LeaveCorner({p.X1, p.Y4}, kKnob);
  pattern.AddOutlineNodes({{p.X1 - p.ZT, p.Y5}, {p.X2 - p.ZT, p.Y5}, {p.X2, p.Y4}});
  pattern.AddOutlineNodes({{p.X2 + p.ZT, p.Y5}, {p.X3 - p.ZT, p.Y5}, {p.X3, p.Y4}});
  pattern.AddOutlineNodes({{p.X3 + p.ZT, p.Y5}, {p.X4 + p.ZT, p.Y5}, {p.X4, p.Y4}});
  pattern.ReachCorner({p.X3, p.Y3}, kKnob);
  pattern.LeaveCorner({p.X4, p.Y3 - p.PR}, kSocket);
  pattern.AddOutlineNodes(
      {{p.X5, p.Y3 - p.PR - p.ZR}, {p.X5, p.Y2 + p.PR + p.ZR}, {p.X4, p.Y2 + p.PR}});
  pattern.ReachCorner({p.X3, p.Y2}, kSocket);
  pattern.LeaveCorner({p.X4, p.Y1}, kKnob);
  pattern.AddOutlineNodes({{p.X4 + p.ZB, 0}, {p.X3 + p.ZB, 0}, {p.X3, p.Y1}});
  pattern.AddOutlineNodes({{p.X3 - p.ZB, 0}, {p.X2 + p.ZB, 0}, {p.X2, p.Y1}});
  pattern.AddOutlineNodes({{p.X2 - p.ZB, 0}, {p.X1 - p.ZB, 0}, {p.X1, p.Y1}});
  pattern.ReachCorner({p.X2, p.Y2}, kKnob);
  pattern.OutlineToShape();
  AddFolds(pattern);
}

}  // namespace cassette
