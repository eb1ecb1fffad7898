// Each path is cut where it runs along the direction of the sweep. Between two such places it
// passes over a band that does not overlap itself; the solid is the union of the bands and the
// front.
#include "curves/Extrude.h"

#include <numbers>

#include "base/Watch.h"
#include "curves/Areas.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"

namespace {

// A point p of the front lies at p * scale + shift on the back.
struct Sweep {
  double scale = 1;
  TNodeSimple shift;

  TNodeSimple operator()(TNodeSimple point) const { return point * scale + shift; }
  TNodeSimple WayOf(TNodeSimple point) const { return (*this)(point)-point; }
};

// 1 or -1 for the side of the segment to which the sweep leaves, 0 when it runs along it.
int SideAt(const Bezier& segment, double parameter, const Sweep& sweep) {
  constexpr double kNoWidth = 1e-9;  // mm
  const double across =
      Cross(DirectionOf(segment, parameter), sweep.WayOf(PointOf(segment, parameter)));
  return across > kNoWidth ? 1 : across < -kNoWidth ? -1 : 0;
}

double ChangeOfSide(const Bezier& segment, double low, double high, const Sweep& sweep) {
  constexpr int kHalvings = 40;
  const int side = SideAt(segment, low, sweep);
  for (int i = 0; i < kHalvings; ++i) {
    const double middle = (low + high) / 2;
    (SideAt(segment, middle, sweep) == side ? low : high) = middle;
  }
  return low;
}

// The parts of a segment along each of which the sweep stays on one side.
std::vector<Bezier> OneSidedParts(const Bezier& segment, const Sweep& sweep) {
  if (segment.line) return {segment};
  constexpr int kProbes = 64;
  std::vector<Bezier> parts;
  double from = 0;
  for (int i = 0; i < kProbes; ++i) {
    const double low = static_cast<double>(i) / kProbes, high = (i + 1.0) / kProbes;
    const int side = SideAt(segment, low, sweep);
    if (side == 0 || side == SideAt(segment, high, sweep)) continue;
    const double cut = ChangeOfSide(segment, low, high, sweep);
    const TNodeSimple point = PointOf(segment, cut);
    const bool atAnEnd = Distance(point, PointOf(segment, from)) < kSameNode ||
                         Distance(point, segment.end) < kSameNode;
    if (atAnEnd) continue;
    parts.push_back(PartOf(segment, from, cut));
    from = cut;
  }
  parts.push_back(from == 0 ? segment : PartOf(segment, from, 1));
  return parts;
}

// The band runs along the edge on the front, and back along the same edge on the solid's back.
CurveData BandOf(const std::vector<Bezier>& edge, const Sweep& sweep) {
  CurveData band;
  AddSubPath(band, edge.front().start);
  for (const Bezier& part : edge) AppendBezier(band, 0, part);
  AppendLine(band, 0, sweep(edge.back().end));
  for (auto part = edge.rbegin(); part != edge.rend(); ++part) {
    AppendBezier(band, 0,
                 {sweep(part->end), sweep(part->control2), sweep(part->control1),
                  sweep(part->start), part->line});
  }
  SetClosed(band, 0, true);
  return band;
}

void AddBands(const CurvePath& path, const Sweep& sweep, std::vector<CurveData>& bands) {
  std::vector<Bezier> edge;
  int edgeSide = 0;
  double turned = 0;  // about the vanishing point: a band that went all round would overlap itself
  const auto endEdge = [&] {
    if (edgeSide != 0) bands.push_back(BandOf(edge, sweep));
    edge.clear();
    turned = 0;
  };
  for (int i = 0; i < path.SegmentCount(); ++i) {
    GoOn();
    for (const Bezier& part : OneSidedParts(SegmentOf(path, i), sweep)) {
      const int side = SideAt(part, 0.5, sweep);
      if (side != edgeSide || turned > std::numbers::pi / 2) endEdge();
      edgeSide = side;
      edge.push_back(part);
      const TNodeSimple first = sweep.WayOf(part.start), last = sweep.WayOf(part.end);
      turned += std::abs(std::atan2(Cross(first, last), Dot(first, last)));
    }
  }
  endEdge();
}

CurveData Swept(const CurveData& front, const Sweep& sweep) {
  std::vector<CurveData> faces(1);  // the first is the front, without its open paths
  for (const CurvePath& path : front.paths) {
    if (path.closed) faces[0].paths.push_back(path);
    AddBands(path, sweep, faces);
  }
  std::vector<const CurveData*> areas;
  for (const CurveData& face : faces) areas.push_back(&face);
  return Welded(areas);
}

}  // namespace

CurveData ExtrudedInParallel(const CurveData& front, TNodeSimple way) {
  return Swept(front, {1, way});
}

CurveData ExtrudedInPerspective(const CurveData& front, TNodeSimple vanishingPoint, double depth) {
  return Swept(front, {1 - depth, vanishingPoint * depth});
}
