// Blanks with a V cut out of every corner: the side flanges end in mitres, and the top and bottom
// flanges carry triangular flaps that fold onto them.
#include "cassette/methods/Blanks.h"
#include "cassette/methods/Mounts.h"

namespace cassette {
namespace {

using enum LockHalf;

// From the lower left corner of the face up to the second fold of the top flange. The top flap ends
// `shortening` below its full height.
void AddLeftSide(Pattern& pattern, double shortening = 0) {
  const CassetteParameters& p = pattern.Parameters;
  const double mitre = p.HalfAngleTan * p.PL;
  const double full = std::min(p.PL, p.PT), flap = full - shortening;
  pattern.LeaveCorner({p.X1, p.Y2 + mitre}, kSocket);
  pattern.AddOutlineNode({0, p.Y2 + mitre});
  AppendLeftNotches(pattern);
  pattern.AddOutlineNodes({{0, p.Y3 - mitre}, {p.X1, p.Y3 - mitre}});
  pattern.ReachCorner({p.X2, p.Y3}, kSocket);
  pattern.LeaveCorner({p.X2 - p.HalfAngleCot * flap, p.Y3 + flap}, kKnob);
  pattern.AddOutlineNodes({{p.X2, p.Y3 + flap}, {p.X2, p.Y3 + full}, {p.X2, p.Y4}});
}

// From the second fold of the top flange down to that of the bottom flange.
void AddRightSide(Pattern& pattern, double shortening = 0) {
  const CassetteParameters& p = pattern.Parameters;
  const double mitre = p.HalfAngleTan * p.PR;
  const double full = std::min(p.PR, p.PT), flap = full - shortening;
  const double lowerFlap = std::min(p.PR, p.PB), lowerEdge = p.Y1 + (p.PB - lowerFlap);
  pattern.AddOutlineNodes({{p.X3, p.Y4}, {p.X3, p.Y3 + full}, {p.X3, p.Y3 + flap}});
  pattern.AddOutlineNode({p.X3 + p.HalfAngleCot * flap, p.Y3 + flap});
  pattern.ReachCorner({p.X3, p.Y3}, kKnob);
  pattern.LeaveCorner({p.X4, p.Y3 - mitre}, kSocket);
  pattern.AddOutlineNode({p.X5, p.Y3 - mitre});
  AppendRightNotches(pattern);
  pattern.AddOutlineNodes({{p.X5, p.Y2 + mitre}, {p.X4, p.Y2 + mitre}});
  pattern.ReachCorner({p.X3, p.Y2}, kSocket);
  pattern.LeaveCorner({p.X3 + p.HalfAngleCot * lowerFlap, lowerEdge}, kKnob);
  pattern.AddOutlineNodes({{p.X3, lowerEdge}, {p.X3, p.Y1}});
}

// From the second fold of the bottom flange back to where the outline began.
void AddLowerLeftFlap(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const double flap = std::min(p.PB, p.PL), edge = p.Y1 + (p.PB - flap);
  pattern.AddOutlineNodes({{p.X2, p.Y1}, {p.X2, edge}, {p.X2 - p.HalfAngleCot * flap, edge}});
  pattern.ReachCorner({p.X2, p.Y2}, kKnob);
}

// The bottom second pass hooks into the cassette below, between the side flanges of that one.
double Setback(const CassetteParameters& p) { return p.DCW + std::max(p.NBExtra, 0.0); }

void AddFaceFolds(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.PB > 0) pattern.AddFold({p.X2, p.Y2}, {p.X3, p.Y2});
  if (p.PT > 0) pattern.AddFold({p.X2, p.Y3}, {p.X3, p.Y3});
}

// The V between the flanges of two faces that meet at `x`.
void AddTopSplit(Pattern& pattern, double x) {
  const CassetteParameters& p = pattern.Parameters;
  const double end = x - p.PT - (p.ZT > 0 && p.PW2MC ? p.DCW : 0);
  pattern.AddOutlineNodes({{end, p.Y5}, {end, p.Y4}, {x - p.PT, p.Y4}, {x, p.Y3}});
  pattern.AddOutlineNodes({{x + p.PT, p.Y4}, {x + p.PT, p.Y5}});
}

void AddBottomSplit(Pattern& pattern, double x) {
  const CassetteParameters& p = pattern.Parameters;
  const double end = x - p.PB - (p.ZB > 0 && p.PW2MC ? p.DCW : 0);
  pattern.AddOutlineNodes({{x + p.PB, 0}, {x + p.PB, p.Y1}});
  pattern.AddOutlineNodes({{x, p.Y2}, {x - p.PB, p.Y1}, {end, p.Y1}, {end, 0}});
}

}  // namespace

void DrawOverlapHoleOnEdge(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  pattern.AddOutlineNode({p.X2, p.Y2});
  AddLeftSide(pattern);
  pattern.AddOutlineNodes({{p.X2, p.Y5}, {p.X3, p.Y5}});
  AddRightSide(pattern);
  pattern.AddOutlineNodes({{p.X3, 0}, {p.X2, 0}});
  AddLowerLeftFlap(pattern);
  pattern.OutlineToShape();
  AddTallFolds(pattern);
  AddWideFolds(pattern);
  pattern.FoldsToShape();
}

void DrawFacadeMounts(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const double left = p.X2 + Setback(p), right = p.X3 - Setback(p);
  pattern.AddOutlineNode({p.X2, p.Y2});
  AddLeftSide(pattern, p.NTY);
  pattern.AddOutlineNodes({{p.X2, p.Y5}, {p.X3, p.Y5}});
  AddRightSide(pattern, p.NTY);
  pattern.AddOutlineNodes({{right, p.Y1}, {right, 0}, {left, 0}, {left, p.Y1}});
  AddLowerLeftFlap(pattern);
  pattern.OutlineToShape();
  AddTallFolds(pattern);
  AddFaceFolds(pattern);
  pattern.FoldsToShape();
}

bool FacesCanBeSplit(const CassetteParameters& p) {
  return std::min(p.PW, p.PW2) > std::max(p.PT, p.PB);
}

// Two faces round the corner of a building. Either outer side may go without its flange.
void DrawOverlap3(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const bool left = p.HasLeftFlange(), right = p.HasRightFlange();
  const bool split = FacesCanBeSplit(p);
  const double between = p.X2 + p.PW2;
  const double hookLeft = p.X2 + (left ? Setback(p) : 0);
  const double hookRight = p.X3 - (right ? Setback(p) : 0);
  pattern.AddOutlineNode({p.X2, p.Y2});
  if (left) AddLeftSide(pattern);
  pattern.AddOutlineNode({p.X2, p.Y5});
  if (split) AddTopSplit(pattern, between);
  pattern.AddOutlineNode({p.X3, p.Y5});
  if (right) {
    AddRightSide(pattern);
    pattern.AddOutlineNode({hookRight, p.Y1});
  }
  pattern.AddOutlineNode({hookRight, 0});
  if (split) AddBottomSplit(pattern, between);
  pattern.AddOutlineNode({hookLeft, 0});
  if (left) {
    pattern.AddOutlineNode({hookLeft, p.Y1});
    AddLowerLeftFlap(pattern);
  }
  pattern.AddOutlineNode({p.X2, p.Y2});
  pattern.OutlineToShape();

  if (split) pattern.AddFold({between, p.Y2}, {between, p.Y3});
  if (left && p.PL > 0) pattern.AddFold({p.X2, p.Y1}, {p.X2, p.Y4});
  if (p.ZT > 0) pattern.AddFold({p.X2, p.Y4}, {p.X3, p.Y4});
  if (right && p.PR > 0) pattern.AddFold({p.X3, p.Y4}, {p.X3, p.Y1});
  if (p.ZB > 0) pattern.AddFold({p.X3, p.Y1}, {p.X2, p.Y1});
  AddFaceFolds(pattern);
  pattern.FoldsToShape();
}

}  // namespace cassette
