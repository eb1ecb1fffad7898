/*
 * Measures how far a placed shape can slide left, down or right before it meets the edge of the
 * sheet or another shape. SlideView turns the three directions into one task, a slide towards
 * smaller `along`. TravelTo works its way from the boxes of paths and pieces down to pairs of
 * sides. It carries the least travel found so far with it, so that MayStop can rule out more and
 * more. Against another shape the moving one counts with its contour, against the edge with its
 * outline.
 */
#include "nesting/ExactSlide.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <utility>

namespace {

// Gaps below this are none.
constexpr double kTouching = 0.001;

// A point as the slide sees it: along its direction, and across. A shape slides towards smaller
// values of `along`.
struct SlidePoint {
  float across;
  float along;
};

// A box as the slide sees it: `near` is the side that leads, with the smaller `along`.
struct SlideBox {
  float near;
  float far;
  float from;  // across
  float to;
};

class SlideView {
 public:
  SlideView(SlideDirection direction, const FinePlace& place)
      : direction_(direction), x_(place.x), y_(place.y) {}

  SlidePoint operator()(TNodeSimple point) const {
    const float x = static_cast<float>(point.X + x_), y = static_cast<float>(point.Y + y_);
    switch (direction_) {
      case SlideDirection::kLeft:
        return {y, x};
      case SlideDirection::kRight:
        // The sign makes a move to the right one towards smaller values. `across` keeps its sign
        // in every direction.
        return {y, -x};
      default:
        return {x, y};
    }
  }
  SlideBox operator()(const TRectDbl& box) const {
    const SlidePoint a = (*this)(TNodeSimple{box.Left, box.Bottom});
    const SlidePoint b = (*this)(TNodeSimple{box.Right, box.Top});
    // The two `along` values need sorting because a slide to the right swaps them. The `across`
    // values are in order already, unless the box is empty.
    return {std::min(a.along, b.along), std::max(a.along, b.along), a.across, b.across};
  }

 private:
  SlideDirection direction_;
  double x_;
  double y_;
};

bool SpansOverlap(float from1, float to1, float from2, float to2) {
  // Spans that only touch do not overlap, so that shapes can slide past each other edge to edge.
  return from1 < to2 && from2 < to1;
}

// Whether anything in the second box can stop the first one within `travel`.
bool MayStop(const SlideBox& moving, const SlideBox& fixed, double travel) {
  // With 15 to travel, a box whose far side is 20 ahead cannot stop the slide. One that lies
  // wholly behind cannot either, but boxes that reach into each other stay in, since their
  // outlines may still interlock.
  return SpansOverlap(moving.from, moving.to, fixed.from, fixed.to) &&
         moving.near - fixed.far <= travel + kTouching && fixed.near - moving.far <= kTouching;
}

// How far the point lies ahead of the segment; none when it passes by.
std::optional<double> PointGap(SlideDirection direction, SlidePoint point, SlidePoint start,
                               SlidePoint end) {
  if (start.across > end.across) std::swap(start, end);
  if (point.across < start.across || point.across > end.across) return std::nullopt;
  float along;
  // A side that runs along the slide has no single value here and would lead to a division by 0,
  // so its end nearer to the point is taken.
  if (start.across == end.across) {
    const bool startIsNearer =
        std::abs(point.along - start.along) < std::abs(point.along - end.along);
    along = startIsNearer ? start.along : end.along;
  } else {
    // For a side from across 0, along 10 to across 4, along 18, a point at across 1 is a quarter
    // of the way, at along 12. If the point's own `along` is 20, the gap is 8.
    const double part = (static_cast<double>(point.across) - start.across) /
                        (static_cast<double>(end.across) - start.across);
    along = static_cast<float>(start.along + part * (static_cast<double>(end.along) - start.along));
  }
  const double gap = static_cast<double>(point.along) - along;
  // Down and to the right, a tiny gap of either sign becomes 0 and stops the slide. To the left
  // the sign is kept, so SegmentGap passes over a slightly negative one for a moving point.
  return std::abs(gap) < kTouching && direction != SlideDirection::kLeft ? 0 : gap;
}

// The gap between two straight sides is least at an end of one of them, so it is enough to test
// the four ends. A fixed side ahead gives a positive gap for the moving ends and a negative one
// for the fixed ends. What lies behind is left out.
double SegmentGap(SlideDirection direction, SlidePoint a1, SlidePoint a2, SlidePoint b1,
                  SlidePoint b2, double nearest) {
  for (const SlidePoint a : {a1, a2})
    if (const auto gap = PointGap(direction, a, b1, b2); gap && *gap >= 0)
      nearest = std::min(nearest, *gap);
  for (const SlidePoint b : {b1, b2})
    if (const auto gap = PointGap(direction, b, a1, a2); gap && *gap <= 0)
      nearest = std::min(nearest, -*gap);
  return nearest;
}

std::vector<SlidePoint> Seen(const SlideView& view, const FineOutline::Piece& piece) {
  std::vector<SlidePoint> points;
  points.reserve(piece.points.size());
  for (const TNodeSimple point : piece.points) points.push_back(view(point));
  return points;
}

// Calls visit(from, to) for each side of a piece, which counts as closed.
template <class Visit>
void ForEachSide(std::span<const SlidePoint> points, Visit&& visit) {
  for (std::size_t i = 1; i < points.size(); ++i) visit(points[i - 1], points[i]);
  // With two points the closing side would only be the same side again.
  if (points.size() > 2) visit(points.back(), points.front());
}

double PieceGap(SlideDirection direction, std::span<const SlidePoint> moving,
                std::span<const SlidePoint> fixed, double nearest) {
  ForEachSide(moving, [&](SlidePoint a1, SlidePoint a2) {
    const auto [from, to] = std::minmax(a1.across, a2.across);
    ForEachSide(fixed, [&, from = from, to = to](SlidePoint b1, SlidePoint b2) {
      if (SpansOverlap(from, to, std::min(b1.across, b2.across), std::max(b1.across, b2.across)))
        nearest = SegmentGap(direction, a1, a2, b1, b2, nearest);
    });
  });
  return nearest;
}

// The nodes are given by length and angle, so turning them is an addition: length 10 at angle 0,
// turned by pi / 2, comes to (0, 10). The boxes start empty and grow with the points.
FineOutline::Line TurnedLine(const std::vector<TNestNodeArr>& pieces, double angle) {
  FineOutline::Line line{{}, TRectDbl::Empty()};
  for (const TNestNodeArr& nodes : pieces) {
    FineOutline::Piece piece{{}, TRectDbl::Empty()};
    for (const TNestNode node : nodes) {
      piece.points.push_back(
          {node.q * std::cos(node.a + angle), node.q * std::sin(node.a + angle)});
      piece.box.Grow(piece.points.back());
    }
    line.box.Grow(piece.box);
    line.pieces.push_back(std::move(piece));
  }
  return line;
}

}  // namespace

FineOutline::FineOutline(const TNShape& shape, double angle) {
  for (const TNestSbpOneRec& path : shape.Sbp)
    paths_.push_back({TurnedLine(path.HighResNode, angle), TurnedLine(path.HighResContour, angle)});
}

double TravelToEdge(SlideDirection direction, const FinePlace& moving, int sheetWidth) {
  const SlideView view(direction, moving);
  // Seen to the right, x is negated and so is the edge: on a sheet 100 wide, an outline that
  // reaches x 30 has -30 + 100 = 70 to go. The other two directions end at 0.
  const double edge = direction == SlideDirection::kRight ? -sheetWidth : 0;
  double nearest = std::numeric_limits<double>::max();
  for (const FineOutline::Path& path : moving.outline.Paths())
    nearest = std::min(nearest, view(path.outline.box).near - edge);
  return nearest;
}

double TravelTo(SlideDirection direction, const FinePlace& moving, const FinePlace& fixed,
                double nearest) {
  const SlideView seen(direction, moving), seenFixed(direction, fixed);
  for (const FineOutline::Path& path : moving.outline.Paths()) {
    const SlideBox pathBox = seen(path.contour.box);
    for (const FineOutline::Path& other : fixed.outline.Paths()) {
      if (!MayStop(pathBox, seenFixed(other.outline.box), nearest)) continue;
      for (const FineOutline::Piece& piece : path.contour.pieces) {
        const SlideBox pieceBox = seen(piece.box);
        if (!MayStop(pieceBox, seenFixed(other.outline.box), nearest)) continue;
        // Worked out once for this piece, after its box has passed, and then used against all the
        // other shape's pieces.
        const std::vector<SlidePoint> points = Seen(seen, piece);
        for (const FineOutline::Piece& otherPiece : other.outline.pieces)
          if (MayStop(pieceBox, seenFixed(otherPiece.box), nearest))
            nearest = PieceGap(direction, points, Seen(seenFixed, otherPiece), nearest);
      }
    }
  }
  return nearest;
}
