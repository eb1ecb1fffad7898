// The old cassette generator: the first thirteen methods, without locks, angled sides or a legend.
// It has its own idea of which mounts fit, and it trims facade mounts out of the finished outline.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cassette/methods/Parameters.h"
#include "model/ShapesClass.h"

namespace cassette::older {

inline constexpr Method kLastMethod = Method::kOverlapDouble;

struct OldCassette {
  TZelkOneShape outline;             // with the facade mounts
  std::vector<TZelkOneShape> folds;  // one shape for each colour
  std::optional<TZelkOneShape> wallMounts;
  std::optional<TZelkOneShape> holes;
  std::vector<std::string> refusals;  // what could not be made, for the user and translated
};

OldCassette BuildOldCassette(const CassetteParameters& parameters);

// Into the drawing, as one selected group and one undo step.
void WriteOldCassette(const OldCassette& cassette);

}  // namespace cassette::older
