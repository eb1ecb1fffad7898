// Blanks whose corners are cut away square, and the plain grid, which keeps them.
#include "cassette/methods/Blanks.h"
#include "cassette/methods/Mounts.h"

namespace cassette {
namespace {

using enum LockHalf;

// A second pass with bevelled ends. When it is too short for both bevels, it is a triangle.
struct Bevelled {
  // True when the two bevels leave a piece of the outer edge between them.
  bool fits;
  // In the direction of the outline, so `first` belongs to the corner that it comes from.
  TNodeSimple first, second;  // the ends of the outer edge
  TNodeSimple apex;           // of the triangle
};

// Expects the outline to stand at the near end of the fold and takes it to the far end, `end`.
void AddSecondPass(Pattern& pattern, const Bevelled& flange, TNodeSimple end, LockHalf half) {
  // The triangle has no outer edge, and `half` plays no part in it.
  if (!flange.fits) return pattern.AddOutlineNodes({flange.apex, end});
  pattern.LeaveCorner(flange.first, half);
  pattern.AddOutlineNode(flange.second);
  pattern.ReachCorner(end, half);
}

// Goes clockwise from the lower left corner of the face, one flange after another, and ends there.
// Between two flanges it returns to a corner of the face, which leaves out the square beyond it.
// The sides pass the knob and the top and bottom the socket, so flanges that are neighbours get
// opposite halves.
void AddClassicOutline(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const double t = p.HalfAngleTan;
  const double middleX = p.X2 + p.PW / 2, middleY = p.Y2 + p.PH / 2;
  // A bevel moves along the fold by HalfAngleTan for each unit away from it. Two bevels therefore
  // meet over the middle of the fold, at HalfAngleCot times half its length.
  const double sideApex = p.HalfAngleCot * p.PH / 2, endApex = p.HalfAngleCot * p.PW / 2;
  // With PH 100, ZL 20 and a tangent of 1, each bevel takes 20 and the outer edge keeps 60. With
  // PH 30 the bevels would need 40, so the flange becomes a triangle whose apex lies 15 beyond the
  // fold.
  const Bevelled left{.fits = p.PH > 2 * t * p.ZL,
                      .first = {0, p.Y2 + t * p.ZL},
                      .second = {0, p.Y3 - t * p.ZL},
                      .apex = {p.X1 - sideApex, middleY}};
  const Bevelled top{.fits = p.PW > 2 * t * p.ZT,
                     .first = {p.X2 + t * p.ZT, p.Y5},
                     .second = {p.X3 - t * p.ZT, p.Y5},
                     .apex = {middleX, p.Y4 + endApex}};
  // The outline comes down the right side and back along the bottom, so `first` is the upper end
  // here and the right-hand end below.
  const Bevelled right{.fits = p.PH > 2 * t * p.ZR,
                       .first = {p.X5, p.Y3 - t * p.ZR},
                       .second = {p.X5, p.Y2 + t * p.ZR},
                       .apex = {p.X4 + sideApex, middleY}};
  const Bevelled bottom{.fits = p.PW > 2 * t * p.ZB,
                        .first = {p.X3 - t * p.ZB, 0},
                        .second = {p.X2 + t * p.ZB, 0},
                        .apex = {middleX, p.Y1 - endApex}};
  pattern.AddOutlineNodes({{p.X2, p.Y2}, {p.X1, p.Y2}});
  AddSecondPass(pattern, left, {p.X1, p.Y3}, kKnob);
  pattern.AddOutlineNodes({{p.X2, p.Y3}, {p.X2, p.Y4}});
  AddSecondPass(pattern, top, {p.X3, p.Y4}, kSocket);
  pattern.AddOutlineNodes({{p.X3, p.Y3}, {p.X4, p.Y3}});
  AddSecondPass(pattern, right, {p.X4, p.Y2}, kKnob);
  pattern.AddOutlineNodes({{p.X3, p.Y2}, {p.X3, p.Y1}});
  AddSecondPass(pattern, bottom, {p.X2, p.Y1}, kSocket);
  pattern.AddOutlineNode({p.X2, p.Y2});
  pattern.OutlineToShape();
}

void AddCornerEdges(Pattern& pattern, TNodeSimple from, TNodeSimple corner, TNodeSimple to) {
  pattern.AddFold(from, corner);
  pattern.AddFold(corner, to);
}

// An ear folds inside the side flange, so it keeps the sheet's thickness away from the face.
void AddTopWithEars(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  // The first pass is narrowed by w at both ends, and the folds of the ears move in with it. An
  // ear still has the width of the side's first pass, as it reaches from X1 + w to X2 + w.
  const double w = p.DCW, left = p.X2 + w, right = p.X3 - w;
  // A gap of height w, centred on the second fold, parts the ear from the second pass. For w 2 and
  // Y4 150 it goes from 149 to 151.
  const double below = p.Y4 - w / 2, above = p.Y4 + w / 2;
  // Without a second pass there is nothing to part from, and the ear goes up to Y4.
  const double earTop = p.ZT > 0 ? below : p.Y4;
  pattern.AddOutlineNodes(
      {{left, p.Y3}, {left, p.Y3 + w}, {p.X1 + w, p.Y3 + w}, {p.X1 + w, earTop}});
  if (p.ZT > 0) pattern.AddOutlineNodes({{left, below}, {left, above}, {p.X2, above}});
  // Beyond the gap the second pass has the full width of the face again.
  pattern.AddOutlineNodes({{p.X2, p.Y5}, {p.X3, p.Y5}});
  if (p.ZT > 0) pattern.AddOutlineNodes({{p.X3, above}, {right, above}, {right, below}});
  pattern.AddOutlineNodes(
      {{p.X4 - w, earTop}, {p.X4 - w, p.Y3 + w}, {right, p.Y3 + w}, {right, p.Y3}});
}

// Mirrors AddTopWithEars, but runs from right to left, because the outline arrives from the right
// side and must go on clockwise.
void AddBottomWithEars(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const double w = p.DCW, left = p.X2 + w, right = p.X3 - w;
  const double below = p.Y1 - w / 2, above = p.Y1 + w / 2;
  const double earBottom = p.ZB > 0 ? above : p.Y1;
  pattern.AddOutlineNodes(
      {{right, p.Y2}, {right, p.Y2 - w}, {p.X4 - w, p.Y2 - w}, {p.X4 - w, earBottom}});
  if (p.ZB > 0) pattern.AddOutlineNodes({{right, above}, {right, below}, {p.X3, below}});
  pattern.AddOutlineNodes({{p.X3, 0}, {p.X2, 0}});
  if (p.ZB > 0) pattern.AddOutlineNodes({{p.X2, below}, {left, below}, {left, above}});
  pattern.AddOutlineNodes(
      {{p.X1 + w, earBottom}, {p.X1 + w, p.Y2 - w}, {left, p.Y2 - w}, {left, p.Y2}});
}

// The fold of a side comes in three pieces. Beside the face it lies on X2 or X3, but above and
// below it moves in by DCW to the foot of the ears, where the long lines of AddTallFolds would
// miss it.
void AddFoldsWithEars(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const double left = p.X2 + p.DCW, right = p.X3 - p.DCW;
  if (p.PT > 0) pattern.AddFold({p.X2, p.Y3}, {p.X3, p.Y3});
  if (p.PB > 0) pattern.AddFold({p.X3, p.Y2}, {p.X2, p.Y2});
  if (p.PL > 0) {
    pattern.AddFold({left, p.Y1}, {left, p.Y2});
    pattern.AddFold({p.X2, p.Y2}, {p.X2, p.Y3});
    pattern.AddFold({left, p.Y3}, {left, p.Y4});
  }
  if (p.ZT > 0) pattern.AddFold({p.X2, p.Y4}, {p.X3, p.Y4});
  if (p.PR > 0) {
    pattern.AddFold({right, p.Y4}, {right, p.Y3});
    pattern.AddFold({p.X3, p.Y3}, {p.X3, p.Y2});
    pattern.AddFold({right, p.Y2}, {right, p.Y1});
  }
  if (p.ZB > 0) pattern.AddFold({p.X3, p.Y1}, {p.X2, p.Y1});
}

}  // namespace

// The folds of the top and bottom flanges run on past the face to X1 and X4. Where the corners are
// cut away square, these stretches lie on the edges of the side flanges. Each line depends on the
// width of its own flange.
void AddWideFolds(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.ZL > 0) pattern.AddFold({p.X1, p.Y2}, {p.X1, p.Y3});
  if (p.PT > 0) pattern.AddFold({p.X1, p.Y3}, {p.X4, p.Y3});
  if (p.ZR > 0) pattern.AddFold({p.X4, p.Y3}, {p.X4, p.Y2});
  if (p.PB > 0) pattern.AddFold({p.X4, p.Y2}, {p.X1, p.Y2});
}

// The folds of the sides likewise run on past the face, down to Y1 and up to Y4.
void AddTallFolds(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.PL > 0) pattern.AddFold({p.X2, p.Y1}, {p.X2, p.Y4});
  if (p.ZT > 0) pattern.AddFold({p.X2, p.Y4}, {p.X3, p.Y4});
  if (p.PR > 0) pattern.AddFold({p.X3, p.Y4}, {p.X3, p.Y1});
  if (p.ZB > 0) pattern.AddFold({p.X3, p.Y1}, {p.X2, p.Y1});
}

void DrawGrid(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  // The outline is one rectangle round all flanges, so every fold can run from edge to edge of the
  // sheet.
  pattern.AddOutlineNodes({{0, 0}, {p.X5, 0}, {p.X5, p.Y5}, {0, p.Y5}, {0, 0}});
  pattern.OutlineToShape();
  using Flange = std::pair<double, double>;  // its width and its fold
  // Each flange is paired with the fold on its inner side: PL with X2 and ZL with X1, but on the
  // right PR with X3 and ZR with X4. A flange without width gets no fold.
  for (const auto& [width, x] : {Flange{p.ZL, p.X1}, {p.PL, p.X2}, {p.ZR, p.X4}, {p.PR, p.X3}}) {
    if (width > 0) pattern.AddFold({x, 0}, {x, p.Y5});
  }
  for (const auto& [width, y] : {Flange{p.ZB, p.Y1}, {p.PB, p.Y2}, {p.ZT, p.Y4}, {p.PT, p.Y3}}) {
    if (width > 0) pattern.AddFold({0, y}, {p.X5, y});
  }
  pattern.FoldsToShape();
}

void DrawClassic(Pattern& pattern) {
  AddClassicOutline(pattern);
  AddWideFolds(pattern);
  AddTallFolds(pattern);
  pattern.FoldsToShape();
}

// The folds stop at the corners of the face. The edges that meet there are a third tool's.
void DrawClassic3Tools(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  AddClassicOutline(pattern);
  // These lines span just the face, from Y2 to Y3 or from X2 to X3, unlike those of AddTallFolds
  // and AddWideFolds.
  if (p.PL > 0) pattern.AddFold({p.X2, p.Y2}, {p.X2, p.Y3});
  if (p.PT > 0) pattern.AddFold({p.X2, p.Y3}, {p.X3, p.Y3});
  if (p.PR > 0) pattern.AddFold({p.X3, p.Y3}, {p.X3, p.Y2});
  if (p.PB > 0) pattern.AddFold({p.X3, p.Y2}, {p.X2, p.Y2});
  if (p.ZL > 0) pattern.AddFold({p.X1, p.Y2}, {p.X1, p.Y3});
  if (p.ZR > 0) pattern.AddFold({p.X4, p.Y2}, {p.X4, p.Y3});
  if (p.ZB > 0) pattern.AddFold({p.X2, p.Y1}, {p.X3, p.Y1});
  if (p.ZT > 0) pattern.AddFold({p.X2, p.Y4}, {p.X3, p.Y4});
  // The folds so far become a shape before the corner edges are added, so that only the latter get
  // the third colour.
  pattern.FoldsToShape();
  if (p.PB <= 0) return;
  // Each call draws the two edges of a cut-out square that meet at a corner of the face. They are
  // the stretches that the folds above leave out.
  AddCornerEdges(pattern, {p.X1, p.Y2}, {p.X2, p.Y2}, {p.X2, p.Y1});
  AddCornerEdges(pattern, {p.X3, p.Y1}, {p.X3, p.Y2}, {p.X4, p.Y2});
  AddCornerEdges(pattern, {p.X4, p.Y3}, {p.X3, p.Y3}, {p.X3, p.Y4});
  AddCornerEdges(pattern, {p.X2, p.Y4}, {p.X2, p.Y3}, {p.X1, p.Y3});
  pattern.FoldsToShape(kThirdColor);
}

// A cross. An ear lengthens the top or bottom second pass over the second pass of the side.
void DrawOverlapClassic(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  // An ear is as long as the second pass of its side is wide: with X2 50 and ZL 20 it ends at 30.
  const double left = p.X2 - p.ZL, right = p.X3 + p.ZR;
  pattern.AddOutlineNodes({{p.X2, p.Y2}, {0, p.Y2}, {0, p.Y3}, {p.X2, p.Y3}});
  // Each ear has its own flag and spans only the second pass, from Y4 to Y5. Without it the
  // outline goes straight from (X2, Y3) to (X2, Y5).
  if (p.Ushi_LT) pattern.AddOutlineNodes({{p.X2, p.Y4}, {left, p.Y4}, {left, p.Y5}});
  pattern.AddOutlineNodes({{p.X2, p.Y5}, {p.X3, p.Y5}});
  if (p.Ushi_RT) pattern.AddOutlineNodes({{right, p.Y5}, {right, p.Y4}, {p.X3, p.Y4}});
  pattern.AddOutlineNodes({{p.X3, p.Y3}, {p.X5, p.Y3}, {p.X5, p.Y2}, {p.X3, p.Y2}});
  if (p.Ushi_RB) pattern.AddOutlineNodes({{p.X3, p.Y1}, {right, p.Y1}, {right, 0}});
  pattern.AddOutlineNodes({{p.X3, 0}, {p.X2, 0}});
  if (p.Ushi_LB) pattern.AddOutlineNodes({{left, 0}, {left, p.Y1}, {p.X2, p.Y1}});
  pattern.AddOutlineNode({p.X2, p.Y2});
  pattern.OutlineToShape();
  AddWideFolds(pattern);
  AddTallFolds(pattern);
  pattern.FoldsToShape();
}

// A cross whose sides carry the mounts. Its ears hang on the top and bottom first pass.
void DrawFacadeMounts2(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  pattern.AddOutlineNodes({{p.X2, p.Y2}, {0, p.Y2}});
  // The notches belong to the edge at x = 0 on its way up, so they must come between its lower and
  // upper end. On the right they come between Y3 and Y2, on the way down.
  AppendLeftNotches(pattern);
  pattern.AddOutlineNodes({{0, p.Y3}, {p.X2, p.Y3}});
  // Ears need a first pass to hang on, so the top and the bottom each decide for themselves.
  if (p.N2PE && p.PT > 0) {
    AddTopWithEars(pattern);
  } else {
    pattern.AddOutlineNodes({{p.X2, p.Y5}, {p.X3, p.Y5}});
  }
  pattern.AddOutlineNodes({{p.X3, p.Y3}, {p.X5, p.Y3}});
  AppendRightNotches(pattern);
  pattern.AddOutlineNodes({{p.X5, p.Y2}, {p.X3, p.Y2}});
  if (p.N2PE && p.PB > 0) {
    AddBottomWithEars(pattern);
  } else {
    pattern.AddOutlineNodes({{p.X3, 0}, {p.X2, 0}});
  }
  pattern.AddOutlineNode({p.X2, p.Y2});
  pattern.OutlineToShape();
  // The folds must match the outline: those of the ears are set in by DCW, which the shared
  // functions don't draw.
  if (p.N2PE) {
    AddFoldsWithEars(pattern);
  } else {
    AddWideFolds(pattern);
    AddTallFolds(pattern);
  }
  pattern.FoldsToShape();
}

}  // namespace cassette
