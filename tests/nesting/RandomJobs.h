// Nesting jobs by lot, the same for the same seed.
#pragma once

#include <random>

#include "model/ShapesClass.h"
#include "nesting/raster/NestingData.h"

namespace nesting {

class Draw {
 public:
  explicit Draw(unsigned seed) : generator_(seed) {}
  int Below(int n) { return static_cast<int>(generator_() % n); }
  bool OneIn(int n) { return Below(n) == 0; }
  template <class T>
  T Of(std::initializer_list<T> choices) {
    return *(choices.begin() + Below(static_cast<int>(choices.size())));
  }

 private:
  std::mt19937 generator_;
};

TNestParameters RandomParameters(Draw& draw);

// Straight and round letters, some of them turned or the same, with every option now and then.
TZelkShapes RandomLetters(Draw& draw, UserClickArr& options);

}  // namespace nesting
