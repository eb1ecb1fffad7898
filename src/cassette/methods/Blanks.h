// The blank of every method: its outline, then its fold lines, as shapes of the pattern. Locks and
// notches are cut where the pattern asks for them, so both generations draw with these functions.
#pragma once

#include "cassette/methods/Pattern.h"

namespace cassette {

// Corners that are cut away square, or not at all (Classic.cpp).
void DrawGrid(Pattern& pattern);
void DrawClassic(Pattern& pattern);
void DrawClassic3Tools(Pattern& pattern);
void DrawOverlapClassic(Pattern& pattern);
void DrawFacadeMounts2(Pattern& pattern);

// Corners that are closed by a flap with a tab of its own (HoleOnEdge.cpp).
void DrawHoleOnEdge(Pattern& pattern);
void DrawHoleOnEdgeX(Pattern& pattern);
void DrawHoleOnEdgeV2(Pattern& pattern);

// Sides that don't stand square on the face (PassAngles.cpp).
void DrawClassicWithAngles(Pattern& pattern);
void DrawHoleOnEdgeWithAngles(Pattern& pattern);

// Top and bottom flanges whose flaps fold onto the mitred sides (Flaps.cpp).
void DrawOverlapHoleOnEdge(Pattern& pattern);
void DrawFacadeMounts(Pattern& pattern);
void DrawOverlap3(Pattern& pattern);
bool FacesCanBeSplit(const CassetteParameters& p);

// Side flanges that fold onto the mitred top and bottom (LongSides.cpp).
void DrawOverlap2(Pattern& pattern);
void DrawOverlapDouble(Pattern& pattern);

// Faces that are no rectangles (OtherFaces.cpp).
void DrawTriangle(Pattern& pattern);
void DrawTCorner(Pattern& pattern);
bool CutOutsFit(const CassetteParameters& p);

// The folds of both passes as two rectangles that cross: one over the side flanges, one over the
// top and bottom flanges.
void AddWideFolds(Pattern& pattern);
void AddTallFolds(Pattern& pattern);

}  // namespace cassette
