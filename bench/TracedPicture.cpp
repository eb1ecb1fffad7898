#include "TracedPicture.h"

#include <array>
#include <cmath>
#include <random>
#include <utility>

#include "curves/CurveEdit.h"

namespace {

// The brightness at the corners of a raster. What is brighter than 0 gets cut; the rim is dark.
class Brightness {
 public:
  Brightness(int columns, int rows) : columns_(columns), values_(columns * rows) {
    std::mt19937 random(1);
    for (const auto& [pitch, strength] : {std::pair(23, 0.8), {7, 1.0}, {3, 0.5}, {1, 0.25}})
      AddPatches(random, rows, pitch, strength);
    for (int row = 0; row < rows; ++row) {
      for (int column = 0; column < columns; ++column) {
        const bool rim = row % (rows - 1) == 0 || column % (columns - 1) == 0;
        if (rim) values_[row * columns + column] = -1;
      }
    }
  }

  double At(int column, int row) const { return values_[row * columns_ + column]; }

 private:
  void AddPatches(std::mt19937& random, int rows, int pitch, double strength) {
    const int across = columns_ / pitch + 2, down = rows / pitch + 2;
    std::vector<double> patches(across * down);
    for (double& patch : patches) patch = (random() / 4294967296.0 * 2 - 1) * strength;
    for (int row = 0; row < rows; ++row) {
      for (int column = 0; column < columns_; ++column) {
        const double* const patch = &patches[row / pitch * across + column / pitch];
        const double x = 1.0 * (column % pitch) / pitch, y = 1.0 * (row % pitch) / pitch;
        values_[row * columns_ + column] += std::lerp(
            std::lerp(patch[0], patch[1], x), std::lerp(patch[across], patch[across + 1], x), y);
      }
    }
  }

  int columns_;
  std::vector<double> values_;
};

// Two of three segments are curves, as a tracer fits them.
void AddTracedPath(CurveData& picture, const std::vector<TNodeSimple>& points) {
  const std::size_t count = points.size();
  const auto slope = [&](std::size_t i) {
    return (points[(i + 1) % count] - points[(i + count - 1) % count]) * (1.0 / 6);
  };
  const int path = AddSubPath(picture, points[0]);
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t next = (i + 1) % count;
    if (i % 3 == 0) {
      AppendLine(picture, path, points[next]);
    } else {
      AppendCurve(picture, path, points[next], points[i] + slope(i), points[next] - slope(next));
    }
  }
  SetClosed(picture, path, true);
}

}  // namespace

// Each cell of the raster has up to two pieces of the outlines, from one of its sides to another.
CurveData TracedPicture(int nodes) {
  constexpr double kCell = 6, kNodesPerCell = 0.287;
  const int rows = static_cast<int>(std::sqrt(nodes / kNodesPerCell / 1.5)), columns = rows * 3 / 2;
  const Brightness brightness(columns, rows);
  // Sides are numbered by the corner at which they start: twice that is the one to the right, and
  // one more the one upwards.
  std::vector<int> next(2 * columns * rows, -1);
  for (int row = 0; row + 1 < rows; ++row) {
    for (int column = 0; column + 1 < columns; ++column) {
      const int corner = row * columns + column;
      const std::array sides{2 * corner, 2 * (corner + 1) + 1, 2 * (corner + columns),
                             2 * corner + 1};
      const std::array bright{brightness.At(column, row) > 0, brightness.At(column + 1, row) > 0,
                              brightness.At(column + 1, row + 1) > 0,
                              brightness.At(column, row + 1) > 0};
      // A piece comes in where brightness begins and has it to its left.
      for (int side = 0; side < 4; ++side) {
        if (bright[side] || !bright[(side + 1) % 4]) continue;
        int out = (side + 1) % 4;
        while (!bright[out] || bright[(out + 1) % 4]) out = (out + 1) % 4;
        next[sides[out]] = sides[side];
      }
    }
  }
  const auto pointOn = [&](int side) {
    const int column = side / 2 % columns, row = side / 2 / columns, up = side % 2;
    const double from = brightness.At(column, row), to = brightness.At(column + 1 - up, row + up);
    const double part = std::clamp(from / (from - to), 0.05, 0.95);
    return TNodeSimple{column + (up ? 0 : part), row + (up ? part : 0)} * kCell;
  };
  CurveData picture;
  for (int first = 0; first < static_cast<int>(next.size()); ++first) {
    std::vector<TNodeSimple> points;
    for (int side = first; next[side] >= 0;) {
      points.push_back(pointOn(side));
      side = std::exchange(next[side], -1);
    }
    if (points.size() > 2) AddTracedPath(picture, points);
  }
  return picture;
}
