// Blanks whose side flanges run on past the corners of the face and fold onto the mitred top and
// bottom flanges, with one face or with two side by side.
#include <ranges>

#include "cassette/methods/Blanks.h"
#include "cassette/methods/Mounts.h"

namespace cassette {
namespace {

using enum LockHalf;

// Faces are listed from left to right, and the right edge of one is the left edge of the next,
// because Draw goes straight from one flange to its neighbour.
struct Face {
  double left, right, width;
  double compensation = 0;  // Its second pass ends so much sooner on the right.
};

// A side that is wider than the top or bottom first pass has a second pass of its own there.
void AddLongLeftSide(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  // With PL 30 and PB 20 the cut slants only to the node at the bottom fold, 20 left of the face,
  // then drops through the second pass to 0 and runs out to the left edge. No lock half is placed
  // here, since locks are refused unless the first passes are equal.
  if (p.PL > p.PB) {
    pattern.AddOutlineNodes({{p.X2 - p.PB, p.Y1}, {p.X2 - p.PB, 0}, {0, 0}});
  } else {
    pattern.LeaveCorner({0, p.Y2 - p.PL}, kKnob);
  }
  // The left side is drawn upwards, so its notches have to come between its lower and its upper
  // end.
  AppendLeftNotches(pattern);
  if (p.PL > p.PT) {
    pattern.AddOutlineNodes({{0, p.Y5}, {p.X2 - p.PT, p.Y5}, {p.X2 - p.PT, p.Y4}});
  } else {
    pattern.AddOutlineNode({0, p.Y3 + p.PL});
  }
  pattern.ReachCorner({p.X2, p.Y3}, kKnob);
}

void AddLongRightSide(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.PR > p.PT) {
    pattern.AddOutlineNodes({{p.X3 + p.PT, p.Y4}, {p.X3 + p.PT, p.Y5}, {p.X5, p.Y5}});
  } else {
    pattern.LeaveCorner({p.X5, p.Y3 + p.PR}, kKnob);
  }
  // This side is drawn downwards, and its notches follow in that order.
  AppendRightNotches(pattern);
  if (p.PR > p.PB) {
    pattern.AddOutlineNodes({{p.X5, 0}, {p.X3 + p.PB, 0}, {p.X3 + p.PB, p.Y1}});
  } else {
    pattern.AddOutlineNode({p.X5, p.Y2 - p.PR});
  }
  pattern.ReachCorner({p.X3, p.Y2}, kKnob);
}

// On a narrow face the two mitres meet, and the flange is a triangle.
void AddTop(Pattern& pattern, const Face& face) {
  const CassetteParameters& p = pattern.Parameters;
  // A face 200 wide with PT 20 gets mitres at 20 and 180, and a compensation of 2 ends the second
  // pass at 178. A face 30 wide fails the test, and its mitres meet 15 above the fold.
  if (face.width > 2 * p.PT) {
    const double start = face.left + p.PT, mitre = face.right - p.PT;
    const double end = mitre - (p.ZT > 0 ? face.compensation : 0);
    pattern.LeaveCorner({start, p.Y4}, kSocket);
    pattern.AddOutlineNodes({{start, p.Y5}, {end, p.Y5}, {end, p.Y4}, {mitre, p.Y4}});
  } else {
    pattern.LeaveCorner({face.left + face.width / 2, p.Y3 + face.width / 2}, kSocket);
  }
  pattern.ReachCorner({face.right, p.Y3}, kSocket);
}

void AddBottom(Pattern& pattern, const Face& face) {
  const CassetteParameters& p = pattern.Parameters;
  if (face.width > 2 * p.PB) {
    // The bottom is drawn from right to left, so the compensation shifts the first node of the
    // second pass, which is still the right end of the face.
    const double mitre = face.right - p.PB, end = face.left + p.PB;
    const double start = mitre - (p.ZB > 0 ? face.compensation : 0);
    pattern.LeaveCorner({mitre, p.Y1}, kSocket);
    pattern.AddOutlineNodes({{start, p.Y1}, {start, 0}, {end, 0}, {end, p.Y1}});
  } else {
    pattern.LeaveCorner({face.left + face.width / 2, p.Y2 - face.width / 2}, kSocket);
  }
  pattern.ReachCorner({face.left, p.Y2}, kSocket);
}

void AddFolds(Pattern& pattern, const std::vector<Face>& faces) {
  const CassetteParameters& p = pattern.Parameters;
  // Both folds cross the side flanges too, because the ends of these turn over with them.
  pattern.AddFold({0, p.Y2}, {p.X5, p.Y2});
  pattern.AddFold({0, p.Y3}, {p.X5, p.Y3});
  for (const Face& face : faces) pattern.AddFold({face.left, p.Y2}, {face.left, p.Y3});
  pattern.AddFold({p.X3, p.Y2}, {p.X3, p.Y3});

  // The tests below repeat the ones that shape the outline, so that no fold is drawn across a
  // mitre or on a triangular flange. Change both together.
  const bool top = p.ZT * p.PT > 0, bottom = p.ZB * p.PB > 0;
  if (bottom && p.PL > p.PB) pattern.AddFold({0, p.Y1}, {p.X2 - p.PB, p.Y1});
  if (top && p.PL > p.PT) pattern.AddFold({0, p.Y4}, {p.X2 - p.PT, p.Y4});
  for (const auto& [left, right, width, compensation] : faces) {
    if (top && width > 2 * p.PT) pattern.AddFold({left + p.PT, p.Y4}, {right - p.PT, p.Y4});
  }
  if (top && p.PR > p.PT) pattern.AddFold({p.X3 + p.PT, p.Y4}, {p.X5, p.Y4});
  if (bottom && p.PR > p.PB) pattern.AddFold({p.X3 + p.PB, p.Y1}, {p.X5, p.Y1});
  for (const auto& [left, right, width, compensation] : faces | std::views::reverse) {
    if (bottom && width > 2 * p.PB) pattern.AddFold({right - p.PB, p.Y1}, {left + p.PB, p.Y1});
  }
  pattern.FoldsToShape();
}

// The outline is one closed round: up the left side, along the top, down the right side and back
// along the bottom. The faces are therefore taken in reverse for the bottom, and the last one ends
// at the node where the round began.
void Draw(Pattern& pattern, const std::vector<Face>& faces) {
  pattern.AddOutlineNode({pattern.Parameters.X2, pattern.Parameters.Y2});
  AddLongLeftSide(pattern);
  for (const Face& face : faces) AddTop(pattern, face);
  AddLongRightSide(pattern);
  for (const Face& face : faces | std::views::reverse) AddBottom(pattern, face);
  pattern.OutlineToShape();
  AddFolds(pattern, faces);
}

}  // namespace

void DrawOverlap2(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  Draw(pattern, {{p.X2, p.X3, p.PW}});
}

void DrawOverlapDouble(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const double between = p.X2 + p.PW2;
  // Only the left face gives way, by DCW at the line between the two, and only when PW2MC is set.
  Draw(pattern, {{p.X2, between, p.PW2, p.PW2MC ? p.DCW : 0}, {between, p.X3, p.PW}});
}

}  // namespace cassette
