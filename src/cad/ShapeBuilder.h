// Draws shapes from numbers: the flat pattern of a cone, and lists of rectangles or circles.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Progress.h"

namespace cad {

struct Cone {
  double radius1 = 100;
  double radius2 = 20;
  double height = 50;
};

// A cylinder or a flat ring has no apex, and draws nothing.
void CreateConeDevelopment(const Cone& cone);

enum class ListedKind { kRectangles, kCircles };

// One line of a list.
struct TOneR {
  double Width = 0, Height = 0;  // mm
  int Count = 0;
  int Color = 0;  // packed
  std::string Caption;
};

// Fields are parted by tabs. Lines without a size or a count are left out. `unit` is the length of
// 1 in millimetres.
std::vector<TOneR> ReadShapeLines(std::string_view text, ListedKind kind, double unit);

// Refuses sizes and counts that were meant as numbers but can't be read, or not for sure. Lines
// with words in place of a number are headings.
void RequirePlainNumbers(std::string_view text, ListedKind kind);

// Without `group` the captions go to a layer of their own.
void CreateShapesFromLines(ListedKind kind, const std::vector<TOneR>& lines, bool group,
                           Progress& progress);

std::int64_t CountOf(const std::vector<TOneR>& lines);

}  // namespace cad
