// How lengths become whole numbers.
#pragma once

#include <cstdint>

std::int64_t Round(double value);  // to the nearest, halves to the even neighbour

// Cuts towards zero. A value that lies less than `slack` below the next whole number counts as that
// number: 0.7 m are 700 mm, not 699.
std::int64_t Trunc(double value, double slack = 0);

// What is too long by no more than this still fits, in millimetres. Most drawings are saved in
// pixels or points with few decimals, so that 100 mm come back as 100.00015, and ten of them are
// off ten times as much. Nobody types so small a length.
inline constexpr double kFitting = 0.009;

inline bool Fits(double length, double room) { return length <= room + kFitting; }

// Cuts a measure in millimetres to so many decimals of its unit, as it is read off a ruler. What a
// drawing can't tell is rounded first, so that 119.99999 mm are 120 and not 119.99.
double CutToDecimals(double measure, int decimals, double unit = 1);

// How often a step goes into a length: four times 250 mm into 999.99999 mm.
std::int64_t TimesIn(double length, double step);

// How many pieces of at most `longest` make up a length: one of 250 mm for 250.00001 mm.
std::int64_t PiecesOf(double length, double longest);
