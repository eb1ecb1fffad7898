/*
 * Computes the new geometry for the corners of a path and leaves the document itself alone.
 * CornerAfter reduces the node between two segments to a direction and a signed opening, and the
 * public functions decide by these what to add there. WithLeads looks at the start node alone,
 * while the others walk along all segments. The sign tells outer corners from inner ones only if
 * the contours run the way the header demands. On open paths, loops and cut-outs are made at
 * corners of either sign.
 */
#include "cad/corners/CornerShapes.h"

#include "cad/Common.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "model/Corner.h"

namespace cad {

namespace {

using std::numbers::pi;

// Directions are angles, and lead away from the node along the two segments.
struct Corner {
  TNodeSimple node;
  // A path that arrives eastwards has its way back at 180°. If it turns right to the south, the
  // way on is 270° and the opening +90°; if it turns left to the north, the opening is -90°.
  double back = 0;
  double opening = 0;  // from `back` to the way on; positive at an outer corner
  double shorterSide = 0;

  double On() const { return back + opening; }
  bool TurnsMoreThan(double degrees) const { return ::TurnsMoreThan(degrees, opening); }
};

// The corner at the end of a segment. The end of an open path counts as straight.
Corner CornerAfter(const TZelkOnePath& path, int segment) {
  const TZelkOneSegment& arriving = path.Segment[segment];
  // After the last segment the index wraps to the first, so a closed path yields the corner at its
  // start node.
  const TZelkOneSegment& leaving = path.Segment[(segment + 1) % path.SegmentCount()];
  const Bezier exact = arriving.Type_ == 0 ? StraightLine(arriving.StartNode, arriving.EndNode)
                                           : Bezier{arriving.StartNode, arriving.StartControlNode,
                                                    arriving.EndControlNode, arriving.EndNode};
  return {arriving.EndNode, VectorAngle(DirectionOf(exact, 1), {}), AngleAt(path, segment + 1),
          std::min(arriving.ApproxLength(), leaving.ApproxLength())};
}

// Both leads run away from the node.
struct Leads {
  TZelkOneSegment in, out;
};

Leads StraightLeads(const Corner& corner, const CornerFeatureSettings& settings) {
  // Material fills the opening of an outer corner, so leads there point the opposite way. At an
  // inner corner the opening itself is free. Reversing swaps the two cases.
  const bool overshoots = (corner.opening > 0) != settings.reverseLeads;
  // For the arc type, a spread of pi prolongs both sides past the node. Otherwise the leads divide
  // the opening into thirds: with `back` at 0° and an opening of 90°, the lead-in lies at 60° and
  // the lead-out at 30°.
  double spread = overshoots ? pi : corner.opening / 3;
  // At a lead angle of 0 both leads lie on the bisector or opposite to it. With `back` at 0°, an
  // opening of 90°, no overshoot and a lead angle of 10°, the spread is 55°, which puts the
  // lead-in at 35° and the lead-out at 55°.
  if (settings.leadType == LeadType::kLine)
    spread = corner.opening / 2 + (overshoots ? pi : 0) + Radians(settings.leadAngle);
  const auto lead = [&](double angle) {
    return TZelkOneSegment::MakeLine(corner.node,
                                     corner.node + Towards(angle) * settings.Chosen().size);
  };
  return {lead(corner.On() - spread), lead(corner.back + spread)};
}

Leads CurvedLeads(const Corner& corner, const CornerFeatureSettings& settings) {
  const double size = settings.Chosen().size, turn = settings.reverseLeads ? -pi / 2 : pi / 2;
  // A hook leaves the node along the path's tangent and ends at a right angle to it, `size` ahead
  // and `size` aside. The two bends have opposite signs because the hooks start in opposite
  // directions and must end on the same side of the path.
  const auto hook = [&](double angle, double bend) {
    const TNodeSimple along = Towards(angle) * size, aside = Towards(angle + bend) * size;
    const TNodeSimple end = corner.node + along + aside;
    return TZelkOneSegment::MakeCurve(corner.node, corner.node + along * 0.5, end - aside * 0.5,
                                      end);
  };
  return {hook(corner.On() + pi, -turn), hook(corner.back + pi, turn)};
}

// A slot with round ends, or a circle when its length is 0. It has a node exactly at `tip`, so that
// no splinter of material stays in the corner that it touches there.
CurveData Slot(TNodeSimple tip, TNodeSimple along, double radius, double length) {
  const TNodeSimple near = tip + along * radius, far = near + along * length;
  const TNodeSimple left = LeftOf(along) * radius;
  CurveData slot;
  const int path = AddSubPath(slot, tip);
  const auto addArc = [&](TNodeSimple centre, TNodeSimple start, TNodeSimple end, double sweep) {
    for (const Bezier& arc : ArcAbout(centre, start, end, sweep))
      AppendCurve(slot, path, arc.end, arc.control1, arc.control2);
  };
  // A quarter, a half and a quarter turn add up to a full circle, which brings the outline back to
  // `tip`. At length 0 `near` and `far` coincide, so the straight sides are left out rather than
  // added without length.
  addArc(near, tip, near - left, pi / 2);
  if (length > 0) AppendLine(slot, path, far - left);
  addArc(far, far - left, far + left, pi);
  if (length > 0) AppendLine(slot, path, near + left);
  addArc(near, near + left, tip, pi / 2);
  SetClosed(slot, path, true);
  return slot;
}

// The slot reaches out to where the corner has become as wide as the cutter.
double SlotLength(const Corner& corner, double diameter) {
  constexpr double kHairpin = 0.01, kDiametersInHairpin = 5;
  // Near an opening of 0 the formula below grows without bound, so a hairpin gets a fixed length.
  // Elsewhere, a diameter of 6 at an opening of -90° gives tan(-45°) = -1 and thus a length of 3,
  // unless a side is shorter.
  if (corner.opening >= -kHairpin) return kDiametersInHairpin * diameter;
  return std::min(-diameter / (2 * std::tan(corner.opening / 2)), corner.shorterSide);
}

}  // namespace

TZelkOnePath WithLeads(const TZelkOnePath& path, const CornerFeatureSettings& settings) {
  if (!path.Closed()) return path;
  const Corner corner = CornerAfter(path, path.SegmentCount() - 1);
  // Where the path runs on almost straight there is no corner to prolong, so arc leads become
  // hooks there.
  const bool straight =
      settings.leadType == LeadType::kLine || corner.TurnsMoreThan(settings.Chosen().leastTurn);
  Leads leads = straight ? StraightLeads(corner, settings) : CurvedLeads(corner, settings);
  constexpr double kSamePoint = 1e-10;  // Leads that end at one point close the path.
  // Leads on one bisector may differ by rounding, so their ends are made equal. This must come
  // before the reversal, after which the lead-in ends at the corner.
  if (Distance(leads.in.EndNode, leads.out.EndNode) < kSamePoint)
    leads.out.EndNode = leads.in.EndNode;
  leads.in.ReverseDirection();

  TZelkOnePath led;
  if (settings.leadEnds != LeadEnds::kOut) led.AddSegment(leads.in);
  for (const TZelkOneSegment& segment : path.Segment) led.AddSegment(segment);
  if (settings.leadEnds != LeadEnds::kIn) led.AddSegment(leads.out);
  if (settings.Chosen().closeLeaf && settings.leadEnds == LeadEnds::kBoth) led.ClosePath();
  return led;
}

std::vector<TZelkOnePath> WithLoops(const TZelkOnePath& path,
                                    const CornerFeatureSettings& settings) {
  const CornerFeatureSettings::Own& own = settings.Chosen();
  std::vector<TZelkOnePath> pieces(1);
  for (int i = 0; i < path.SegmentCount(); ++i) {
    pieces.back().AddSegment(path.Segment[i]);
    const Corner corner = CornerAfter(path, i);
    if (!corner.TurnsMoreThan(own.leastTurn) || (path.Closed() && corner.opening <= 0)) continue;
    // `beyond` prolongs the arriving side past the node. `before` lies where the leaving side
    // would have begun earlier, so the way back meets the node already in the direction of that
    // side.
    const TNodeSimple beyond = corner.node - Towards(corner.back) * own.size;
    const TNodeSimple before = corner.node - Towards(corner.On()) * own.size;
    const TZelkOneSegment wayBack = TZelkOneSegment::MakeLine(before, corner.node);
    pieces.back().AddSegment(TZelkOneSegment::MakeLine(corner.node, beyond));
    if (own.closeLeaf) {
      // A closed loop stays within the piece as a triangle, so the path is not parted here.
      pieces.back().AddSegment(TZelkOneSegment::MakeLine(beyond, before));
      pieces.back().AddSegment(wayBack);
    } else if (i + 1 < path.SegmentCount()) {
      // An open loop ends the piece at `beyond` and starts the next at `before`. A closed square
      // with four outer corners gives four pieces, each made of a way back, a side and an overrun.
      pieces.emplace_back().AddSegment(wayBack);
    } else {  // This corner is the path's start.
      // The side that follows is already in the first piece, so the way back goes in front of it.
      // If no other corner has parted the path, the first piece is also the last and gets both
      // ends.
      pieces.front().Segment.insert(pieces.front().Segment.begin(), wayBack);
    }
  }
  return pieces;
}

std::vector<CurveData> CutOutsOf(const TZelkOnePath& path, const CornerFeatureSettings& settings) {
  const double diameter = settings.Chosen().size, radius = diameter / 2;
  std::vector<CurveData> cutOuts;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Corner corner = CornerAfter(path, i);
    if (!corner.TurnsMoreThan(settings.Chosen().leastTurn)) continue;
    if (path.Closed() && corner.opening >= 0) continue;
    // The kerf circle is centred on the node, whereas a dog-bone only touches the node with its
    // edge.
    if (settings.feature == CornerFeature::kKerf) {
      cutOuts.push_back(DataOf(TZelkOnePath::CreatePathCircle(corner.node, radius)));
    } else {
      const double length = settings.extendBones ? SlotLength(corner, diameter) : 0;
      const TNodeSimple bisector = Towards(corner.back + corner.opening / 2);
      cutOuts.push_back(Slot(corner.node, bisector, radius, length));
    }
  }
  return cutOuts;
}

std::vector<std::uint32_t> NodesToFillet(const CurveData& curve,
                                         const CornerFeatureSettings& settings) {
  const bool outer = settings.feature == CornerFeature::kFilletOuter;
  std::vector<std::uint32_t> nodes;
  for (const CurvePath& exact : curve.paths) {
    const TZelkOnePath path = ModelOf(exact);
    for (int i = 0; i < path.SegmentCount(); ++i) {
      // The corner is measured on the model but the id comes from the exact path, so both must
      // number their segments alike.
      const Corner corner = CornerAfter(path, i);
      if (corner.TurnsMoreThan(settings.Chosen().leastTurn) && (corner.opening > 0) == outer)
        nodes.push_back(exact.SegmentEnd(i).id);
    }
  }
  return nodes;
}

}  // namespace cad
