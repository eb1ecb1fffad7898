// Groups of an SVG file that are faded as a whole. Here each of their shapes is faded by itself, so
// shapes that overlap shine through each other.
#pragma once

#include <unordered_map>
#include <vector>

#include "drawing/Paint.h"

class FadedGroups {
 public:
  // Returns the number of the group, from 1. `outer` is that of the faded group around it, or 0.
  int Add(double opacity, int outer);
  void AddShape(ShapeId shape, int group) { groupOf_.emplace(shape, group); }
  bool LookOtherwise(const Drawing& drawing) const;  // than in the file

 private:
  struct Group {
    double opacity;
    int outer;
  };
  std::vector<Group> groups_;
  std::unordered_map<ShapeId, int> groupOf_;
};
