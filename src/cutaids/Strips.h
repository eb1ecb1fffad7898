// Parallel cut lines, for strips of equal height ("lapsha" are noodles).
#pragma once

#include "model/ShapesClass.h"

namespace cutaids {

enum class StripPattern {
  kSnake,  // one line that goes to and fro
  kGrid,   // a ladder
  kLines,
};

struct Strips {
  StripPattern pattern = StripPattern::kSnake;
  double width = 1000;
  double height = 5;  // of each
  int count = 50;
};

TZelkOneCurve StripLines(const Strips& strips);  // from (0, 0) to the right and upwards
int StripsThatFit(double total, double height);
void CreateLines(const Strips& strips);  // in an undo step of its own

}  // namespace cutaids
