// A coarse grid of samples finds the roomiest region, and a fine one the best point in it. A shape
// that is too thin for the coarse grid is searched on a raster.
#include "cad/LabelPoint.h"

#include "model/ParityRaster.h"

namespace cad {

namespace {

constexpr double kLeastRoom = 0.1;  // mm

struct Effort {
  int samples;     // along each side
  int rasterSide;  // cells
};
constexpr Effort kEfforts[] = {{20, 320}, {10, 192}, {5, 64}};

// The largest closed path, with the paths that start inside it.
TZelkOneCurve MainPartOf(const TZelkOneShape& shape) {
  const auto size = [](const TZelkOnePath& path) { return std::max(path.Width(), path.Height()); };
  const TZelkOnePath* largest = nullptr;
  for (const TZelkOnePath& path : shape.Curve.Path) {
    if (path.Closed() && (!largest || size(path) > size(*largest))) largest = &path;
  }
  TZelkOneCurve part;
  if (!largest) return part;
  part.AddPath(*largest);
  for (const TZelkOnePath& path : shape.Curve.Path) {
    if (&path != largest && largest->IsPointInsidePath(path.ArrayOfNodes(0))) part.AddPath(path);
  }
  return part;
}

// Keeps the sample inside the curve that lies farthest from its outline.
struct BestSample {
  const TZelkOneCurve& curve;
  TNodeSimple point = {};
  double room = 0;

  // Returns the distance within which no other sample can be better than the best one.
  double Try(TNodeSimple sample) {
    const double distance = curve.DistanceToPoint(sample);
    if (distance > room && curve.IsPointInsideCurve(sample)) {
      point = sample;
      room = distance;
    }
    return room - distance;
  }
};

// The window of the search follows the best point as that moves.
void Refine(BestSample& best, TNodeSimple window, double step) {
  for (double x = best.point.X - window.X; x < best.point.X + window.X; x += step) {
    for (double y = best.point.Y - window.Y; y < best.point.Y + window.Y;) {
      const double hopeless = best.Try({x, y});
      y += step * std::max(1.0, std::floor(hopeless / step));
    }
  }
}

class TBooleanMatrix {
 public:
  explicit TBooleanMatrix(int side) : side_(side), cells_((side + 1) * (side + 1)) {}

  void MarkPathCrossings(const TZelkOnePath& path, TNodeSimple corner, double scale) {
    const auto cellOf = [&](TNodeSimple point) {
      const TNodeSimple place = (point - corner) * scale;
      return RasterCell{static_cast<int>(place.X), static_cast<int>(place.Y)};
    };
    const auto toggle = [this](int x, int y) {
      if (x >= 0 && y >= 0 && x <= side_ && y <= side_) cells_[Index(x, y)] ^= 1;
    };
    for (const TZelkOneSegment& segment : path.Segment) {
      const auto nodes = segment.ApproxNode();
      for (std::size_t i = 1; i < nodes.size(); ++i)
        ForEachRowCrossing(cellOf(nodes[i - 1]), cellOf(nodes[i]), toggle);
    }
  }

  void FillBetweenCrossings() {
    for (int y = 0; y < side_; ++y) {
      for (int x = 0; x < side_; ++x) cells_[Index(x + 1, y)] ^= cells_[Index(x, y)];
    }
  }

  // A few far-apart starts find a large square early, so that the second pass can skip much.
  RasterCell CentreOfLargestSquare(RasterCell centre) const {
    int span = 1;  // from the first cell of the best square to its last one
    for (const int step : {side_ / 3 + 1, 1}) {
      for (int y = 0; y < side_ - span; ++y) {
        for (int x = 0; x < side_ - span; x += step) {
          if (const auto clear = FirstClearColumn({x, y}, span)) {
            x = *clear;
            continue;
          }
          while (std::max(x, y) + span + 1 < side_ && IsRimSet({x, y}, span + 1)) {
            ++span;
            centre = {x + span / 2, y + span / 2};
          }
        }
      }
    }
    return centre;
  }

 private:
  int Index(int x, int y) const { return y * (side_ + 1) + x; }

  std::optional<int> FirstClearColumn(RasterCell corner, int span) const {
    for (int y = corner.y; y <= corner.y + span; ++y) {
      for (int x = corner.x; x <= corner.x + span; ++x) {
        if (!cells_[Index(x, y)]) return x;
      }
    }
    return std::nullopt;
  }

  // The rim is the top row and the right column of the square.
  bool IsRimSet(RasterCell corner, int span) const {
    for (int i = 0; i <= span; ++i) {
      if (!cells_[Index(corner.x + i, corner.y + span)]) return false;
      if (!cells_[Index(corner.x + span, corner.y + i)]) return false;
    }
    return true;
  }

  int side_;
  std::vector<std::uint8_t> cells_;
};

TNodeSimple FindLargestInscribedSquare(const TZelkOneCurve& curve, int side) {
  const TRectDbl box = curve.BoundBox();
  const TNodeSimple corner{box.Left, box.Bottom};
  const double scale = side / std::max({box.Width(), box.Height(), 1.0});
  TBooleanMatrix matrix(side);
  for (const TZelkOnePath& path : curve.Path) matrix.MarkPathCrossings(path, corner, scale);
  matrix.FillBetweenCrossings();
  const RasterCell centre = matrix.CentreOfLargestSquare(
      {static_cast<int>(scale * box.Width() / 2), static_cast<int>(scale * box.Height() / 2)});
  return corner + TNodeSimple{centre.x / scale, centre.y / scale};
}

}  // namespace

TNodeSimple FindLabelPointInside(const TZelkOneShape& shape, LabelQuality quality) {
  const Effort& effort = kEfforts[static_cast<int>(quality)];
  TZelkOneCurve curve = MainPartOf(shape);
  if (!curve.HasPath()) return shape.BoundBox().Centre();
  curve.ApproximateCurve(kFlatteningDepth, kLeastRoom * kLeastRoom);
  const TRectDbl box = curve.BoundBox();
  const TNodeSimple step{std::max(box.Width(), kLeastRoom) / effort.samples,
                         std::max(box.Height(), kLeastRoom) / effort.samples};
  BestSample best{curve};
  for (double x = box.Left; x < box.Right; x += step.X) {
    for (double y = box.Bottom; y < box.Top; y += step.Y) best.Try({x, y});
  }
  if (best.room < kLeastRoom) return FindLargestInscribedSquare(curve, effort.rasterSide);
  Refine(best, step, step.X / effort.samples);
  return best.point;
}

}  // namespace cad
