// Letters that are cast in liquid acrylic: their pieces laid out in a column, contours for the
// mould, rows of holes, and how much acrylic they take.
#pragma once

#include <optional>

#include "base/Progress.h"
#include "model/ShapesClass.h"

namespace letters {

// Reads the selected letters, with one outline for strokes that overlap. It tells of a failure, and
// then returns false.
bool ReadAcrylicLetters(TZelkShapes& letters);

struct AcrylicPieces {
  TZelkShapes shapes;  // Each is an outer contour with its holes.
  int openPaths = 0;   // They were left out.
};

// The pieces stand left of x = 0, from y = 0 upwards, with the smallest paths first.
AcrylicPieces PrepareAcrylicShapes(TZelkShapes selection, int color);

double TotalLength(const TZelkShapes& shapes);
double NetArea(const TZelkShapes& pieces);

struct AcrylicContour {
  bool outside = true;
  double distance = 2;
  bool round = false;
  int color = 0;

  friend bool operator==(const AcrylicContour&, const AcrylicContour&) = default;
};

enum class HolesMethod { kCenterLine, kAdvancedContour };

struct AcrylicHoleRows {
  double distance = 20;  // roughly, from one hole to the next
  double size = 20;
  double helpContour = 20;  // The centre line is that of a contour this far inside.
  HolesMethod method = HolesMethod::kCenterLine;
  int color = 0;

  friend bool operator==(const AcrylicHoleRows&, const AcrylicHoleRows&) = default;
};

// Both give none when they were stopped. A piece that is too narrow gets no contour, and no hole is
// placed where it would break the edge.
std::optional<TZelkShapes> AcrylicContours(const TZelkShapes& pieces, const AcrylicContour& contour,
                                           Progress& progress);
std::optional<TZelkShapes> AcrylicHolesIn(const TZelkShapes& pieces, const AcrylicHoleRows& rows,
                                          Progress& progress);

}  // namespace letters
