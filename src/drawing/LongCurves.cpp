#include "drawing/LongCurves.h"

#include <QPainter>
#include <QPainterPath>
#include <algorithm>

#include "curves/CurveMeasure.h"

namespace {

// Parts outside the area become straight lines, and are pulled in to a frame around it. A part that
// lies wholly to one side stays on that side, so the filling within the area doesn't change.
class Cropper {
 public:
  explicit Cropper(const TRectDbl& area)
      : area_(area), frame_(Widened(area, std::max(area.Width(), area.Height()) / 4)) {}

  CurvePath Crop(const CurvePath& path) {
    nodes_.clear();
    AddNode(path.nodes[0].position);
    for (int i = 0; i < path.SegmentCount(); ++i) Add(SegmentOf(path, i), 0);
    if (path.closed && nodes_.size() > 1) {
      nodes_.front().in = nodes_.back().in;
      nodes_.pop_back();
    }
    return {std::move(nodes_), 0, path.closed};
  }

 private:
  void AddNode(TNodeSimple point) {
    point = {std::clamp(point.X, frame_.Left, frame_.Right),
             std::clamp(point.Y, frame_.Bottom, frame_.Top)};
    if (nodes_.empty() || nodes_.back().position != point) nodes_.push_back({point, point, point});
  }

  void Add(const Bezier& segment, int depth) {
    constexpr int kDeepest = 50;
    const TRectDbl hull = HullOf(segment);
    const bool fits = PointInRect({hull.Left, hull.Bottom}, frame_) &&
                      PointInRect({hull.Right, hull.Top}, frame_);
    if (!RectsOverlap(hull, area_) || (fits && segment.line) || depth > kDeepest) {
      AddNode(segment.end);
    } else if (fits) {
      nodes_.back().segment = VGSegmentType::Curve;
      nodes_.back().out = segment.control1;
      nodes_.push_back({segment.end, segment.control2, segment.end});
    } else {
      Add(PartOf(segment, 0, 0.5), depth + 1);
      Add(PartOf(segment, 0.5, 1), depth + 1);
    }
  }

  TRectDbl area_, frame_;
  std::vector<CurveNode> nodes_;
};

// The numbers of the segments of a closed path may go on into a second round.
QPainterPath PieceOf(const CurvePath& path, int first, int last) {
  QPainterPath piece(PointOf(path.SegmentStart(first).position));
  for (int i = first; i <= last; ++i) {
    const Bezier segment = SegmentOf(path, i % path.SegmentCount());
    if (segment.line) {
      piece.lineTo(PointOf(segment.end));
    } else {
      piece.cubicTo(PointOf(segment.control1), PointOf(segment.control2), PointOf(segment.end));
    }
  }
  return piece;
}

// The caps are those of a very short line at each end.
void PaintCaps(QPainter& painter, const CurvePath& path, const QPen& pen) {
  const Bezier first = SegmentOf(path, 0), last = SegmentOf(path, path.SegmentCount() - 1);
  const double length = pen.widthF() / 100;
  QPainterPath stubs(PointOf(first.start));
  stubs.lineTo(PointOf(first.start + DirectionOf(first, 0) * length));
  stubs.moveTo(PointOf(last.end));
  stubs.lineTo(PointOf(last.end - DirectionOf(last, 1) * length));
  painter.strokePath(stubs, pen);
}

}  // namespace

CurveData CroppedTo(const CurveData& curve, const TRectDbl& area) {
  Cropper cropper(area);
  CurveData cropped;
  for (const CurvePath& path : curve.paths) {
    if (path.nodes.size() < 2) continue;
    CurvePath near = cropper.Crop(path);
    if (near.nodes.size() > 1 || near.nodes[0].segment == VGSegmentType::Curve) {
      cropped.paths.push_back(std::move(near));
    }
  }
  return cropped;
}

void StrokeInPieces(QPainter& painter, const CurveData& curve, const QPen& pen) {
  constexpr int kPiece = 2;  // segments
  QPen blunt = pen;
  blunt.setCapStyle(Qt::FlatCap);
  for (const CurvePath& path : curve.paths) {
    const int count = path.SegmentCount();
    if (count < 1) continue;
    // A piece takes in the first segment of the next, so that the corner between them is painted.
    const int last = path.closed ? count : count - 1;
    for (int first = 0; first < count; first += kPiece) {
      painter.strokePath(PieceOf(path, first, std::min(first + kPiece, last)), blunt);
    }
    if (!path.closed && pen.capStyle() != Qt::FlatCap) PaintCaps(painter, path, pen);
  }
}
