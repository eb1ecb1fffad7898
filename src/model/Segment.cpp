// Making, flattening, moving and splitting one segment.
#include "model/Segment.h"

#include <array>
#include <cmath>
#include <cstring>
#include <numbers>

#include "model/Flatten.h"

using std::numbers::pi;

namespace {

// De Casteljau's construction at parameter t: the handles of both halves, and the point itself.
struct CurveSplit {
  // The order of these fields matters: each is built from ones declared before it.
  TNodeSimple p01, p12, p23, p012, p123, middle;

  CurveSplit(const TZelkOneSegment& curve, double t)
      : p01(Between(curve.StartNode, curve.StartControlNode, t)),
        p12(Between(curve.StartControlNode, curve.EndControlNode, t)),
        p23(Between(curve.EndControlNode, curve.EndNode, t)),
        p012(Between(p01, p12, t)),
        p123(Between(p12, p23, t)),
        middle(Between(p012, p123, t)) {}
};

// A curve is measured between evenly spread samples.
constexpr int kSamples = 512;

// Where a share of a curve's length ends: on the chord after a sample.
struct SampledPlace {
  double parameter = 0;  // of that sample
  double rest = 0;       // the length from there on
  double chord = 1;
  double length = 1;  // of the whole curve
};

// Adds up the chords between the samples, then looks for the chord in which the wanted length
// ends.
SampledPlace PlaceOfShare(const TZelkOneSegment& curve, double share) {
  std::array<double, kSamples + 1> lengths{};  // up to each sample
  TNodeSimple before = curve.StartNode;
  for (std::size_t k = 1; k <= kSamples; ++k) {
    const TNodeSimple sample = CurveSplit(curve, static_cast<double>(k) / kSamples).middle;
    lengths[k] = lengths[k - 1] + Distance(before, sample);
    before = sample;
  }
  const double target = share * lengths.back();
  // The first sample beyond the target is taken, not one equal to it, so the chord before it has a
  // length and can be divided by.
  const auto beyond = std::upper_bound(lengths.begin(), lengths.end(), target);
  // The target is the whole length, or the curve has none. The defaults leave `rest` at 0 and both
  // divisors at 1, so the share itself becomes the parameter.
  if (beyond == lengths.end()) return {share};
  const auto sample = beyond - 1;
  return {static_cast<double>(sample - lengths.begin()) / kSamples, target - *sample,
          *beyond - *sample, lengths.back()};
}

// After the last sample, this takes the curve to run at its mean speed.
double ParameterAt(const TZelkOneSegment& curve, double share) {
  // If the sample at 0.5 is followed by a chord of 0.2 mm on a curve of 100 mm, a rest of 0.1 mm
  // gives 0.5 + 0.1 / 100 = 0.501. ExactParameterAt divides by the chord instead: 0.5 + 0.5 / 512,
  // or about 0.50098.
  const SampledPlace place = PlaceOfShare(curve, share);
  return place.parameter + place.rest / place.length;
}

double ExactParameterAt(const TZelkOneSegment& curve, double share) {
  // The ends need no sampling and come out exactly.
  if (share <= 0 || share >= 1) return std::clamp(share, 0.0, 1.0);
  const SampledPlace place = PlaceOfShare(curve, share);
  return place.parameter + place.rest / place.chord / kSamples;
}

// Unlike ==, this finds a NaN equal to itself.
bool SameBits(const TNodeSimple& a, const TNodeSimple& b) {
  // With ==, a segment that has a NaN node would be flattened again at every query. That 0 and -0
  // differ here costs no more than one extra flattening.
  return std::memcmp(&a, &b, sizeof a) == 0;
}

}  // namespace

// Both handles lie at the middle of the line, and the node types stay at cusp.
TZelkOneSegment TZelkOneSegment::MakeLine(TNodeSimple start, TNodeSimple end) {
  TZelkOneSegment line;
  line.StartNode = start;
  line.EndNode = end;
  line.StartControlNode = line.EndControlNode = Midpoint(start, end);
  line.LengthFromCDR = Distance(start, end);
  return line;
}

TZelkOneSegment TZelkOneSegment::MakeCurve(TNodeSimple start, TNodeSimple control1,
                                           TNodeSimple control2, TNodeSimple end) {
  TZelkOneSegment curve;
  curve.Type_ = 1;
  curve.StartNodeType = curve.EndNodeType = 1;
  curve.StartNode = start;
  curve.StartControlNode = control1;
  curve.EndControlNode = control2;
  curve.EndNode = end;
  // Measured on the flattening, which this call makes and keeps.
  curve.LengthFromCDR = curve.ApproxLength();
  return curve;
}

TZelkOneSegment TZelkOneSegment::MakeARC(TNodeSimple start, TNodeSimple end, double alpha) {
  // So small an angle would bring the division below close to 0 / 0. The line gets smooth nodes
  // and its handles at its ends.
  if (std::abs(alpha) < 1e-5) {
    TZelkOneSegment line = MakeLine(start, end);
    line.StartNodeType = line.EndNodeType = 1;
    line.StartControlNode = start;
    line.EndControlNode = end;
    return line;
  }
  alpha = std::clamp(alpha, -pi / 2, pi / 2);
  // At both ends the handle turns off the chord by half the angle; it is 4/3 r tan(alpha / 4) long,
  // where the chord is 2 r sin(alpha / 2).
  const TNodeSimple chord = end - start;
  // For a quarter turn this is 2/3 * 0.4142 / 0.7071 = 0.3905 of the chord, which makes a handle
  // of 0.552 r. The share is the same for a negative angle; only `across` changes its sign and
  // puts the bulge on the other side.
  const double share = 2.0 / 3 * std::tan(alpha / 4) / std::sin(alpha / 2);
  const double along = share * std::cos(alpha / 2), across = share * std::sin(alpha / 2);
  const TNodeSimple aside = TNodeSimple{chord.Y, -chord.X} * across;
  return MakeCurve(start, start + chord * along + aside, end - chord * along + aside, end);
}

void TZelkOneSegment::ApproximateSegment(int depth, double tolerance) const {
  // The offset of a parallel segment exists only in its flattening and could not be made again
  // from the nodes.
  if (IsParallel()) return;
  thread_local std::vector<TNodeSimple> nodes;  // With this buffer a segment allocates only once.
  nodes.assign(1, StartNode);
  if (Type_ != 0 && depth > 0) {
    const FlatRule rule{.depth = depth, .tolerance = tolerance, .bothHandles = false};
    SubdivideCubic(GridNode::At(StartNode), GridNode::At(StartControlNode),
                   GridNode::At(EndControlNode), GridNode::At(EndNode), rule,
                   [](GridNode node) { nodes.push_back(Millimetres(node)); });
  }
  // Both ends are added as they are, without going through the grid, so they equal the segment's
  // nodes bit by bit.
  nodes.push_back(EndNode);
  flat_.nodes = nodes;
  flat_.tangents.clear();
  // Marks a flattening made with another depth or tolerance. It still counts as valid for the
  // segment's own queries.
  flat_.otherRule = depth != kFlatteningDepth || tolerance != kFlatteningTolerance;
  AdoptNodes();
}

// Needs the nodes in place. It recomputes length and box from them and notes the present points,
// after which Approximated() holds.
void TZelkOneSegment::AdoptNodes() const {
  flat_.type = Type_;
  flat_.start = StartNode;
  flat_.end = EndNode;
  flat_.control1 = StartControlNode;
  flat_.control2 = EndControlNode;
  flat_.length = 0;
  flat_.box = TRectDbl::Empty();
  for (std::size_t i = 0; i < flat_.nodes.size(); ++i) {
    flat_.box.Grow(flat_.nodes[i]);
    if (i > 0) flat_.length += Distance(flat_.nodes[i - 1], flat_.nodes[i]);
  }
}

// The points are public and may be changed without notice, so they are compared with those noted
// by AdoptNodes. The handles of a line don't matter, as its flattening ignores them.
bool TZelkOneSegment::Approximated() const {
  if (flat_.nodes.empty() || flat_.type != Type_) return false;
  if (!SameBits(flat_.start, StartNode) || !SameBits(flat_.end, EndNode)) return false;
  return Type_ == 0 ||
         (SameBits(flat_.control1, StartControlNode) && SameBits(flat_.control2, EndControlNode));
}

TNodeSimple TZelkOneSegment::GetApproxNode(int item) const {
  const auto nodes = ApproxNode();
  return item >= 0 && item < std::ssize(nodes) ? nodes[static_cast<std::size_t>(item)] : nodes[0];
}

void TZelkOneSegment::SetApproxNode(int item, TNodeSimple node) {
  // Asking for the nodes here also flattens an outdated segment, so the point is replaced in a
  // current flattening.
  if (item < 0 || item >= std::ssize(ApproxNode())) return;
  flat_.nodes[static_cast<std::size_t>(item)] = node;
  flat_.otherRule = false;  // The path's first query must not flatten the new point away.
  AdoptNodes();
}

void TZelkOneSegment::Transform(const std::function<TNodeSimple(TNodeSimple)>& map) {
  // Must be asked before the points change, since IsParallel() compares them with the noted ones.
  const bool parallel = IsParallel();
  for (TNodeSimple* node : {&StartNode, &StartControlNode, &EndControlNode, &EndNode}) {
    *node = map(*node);
  }
  // Empty nodes make the next query flatten again.
  if (!parallel) return flat_.nodes.clear();
  for (std::size_t i = 0; i < flat_.nodes.size(); ++i) {
    const TNodeSimple along = Towards(flat_.tangents[i]);
    // The tangent is carried over by mapping a second point one step along it. This has to happen
    // before the node itself is overwritten.
    const TNodeSimple ahead = map(flat_.nodes[i] + along);
    flat_.nodes[i] = map(flat_.nodes[i]);
    flat_.tangents[i] = VectorAngle(flat_.nodes[i], ahead);
  }
  AdoptNodes();
}

void TZelkOneSegment::Move(double dx, double dy) {
  Transform([&](TNodeSimple node) { return node + TNodeSimple{dx, dy}; });
}

// With `about` at X = 5, direction 1 takes a node from X = 8 to X = 2. Directions other than 1 and
// 2 leave the points as they are.
void TZelkOneSegment::Flip(TNodeSimple about, int direction) {
  Transform([&](TNodeSimple node) {
    if (direction == 1) node.X = about.X - (node.X - about.X);
    if (direction == 2) node.Y = about.Y - (node.Y - about.Y);
    return node;
  });
}

void TZelkOneSegment::Rotate(TNodeSimple centre, double alpha) {
  Transform([&](TNodeSimple node) { return RotatePoint(centre, node, alpha); });
}

void TZelkOneSegment::ReverseDirection() {
  // Asked before the swap, after which the noted points no longer match. A parallel segment then
  // reverses its stored line, and any other one is flattened anew.
  const bool parallel = IsParallel();
  std::swap(StartNode, EndNode);
  std::swap(StartControlNode, EndControlNode);
  std::swap(StartNodeType, EndNodeType);
  if (!parallel) return flat_.nodes.clear();
  std::ranges::reverse(flat_.nodes);
  std::ranges::reverse(flat_.tangents);
  AdoptNodes();
}

// Both halves use the same middle point, so they meet exactly. They keep the tag, but their node
// types are those that MakeLine or MakeCurve gives.
TZelkOneSegment::Halves TZelkOneSegment::BreakAtPoint(double relativeOffset) const {
  const double share = std::clamp(relativeOffset, 0.0, 1.0);
  Halves halves;
  if (Type_ == 0) {
    const TNodeSimple middle = Between(StartNode, EndNode, share);
    halves = {MakeLine(StartNode, middle), MakeLine(middle, EndNode)};
  } else {
    const CurveSplit at(*this, ParameterAt(*this, share));
    halves = {MakeCurve(StartNode, at.p01, at.p012, at.middle),
              MakeCurve(at.middle, at.p123, at.p23, EndNode)};
  }
  halves.first.Tag = halves.second.Tag = Tag;
  return halves;
}

TZelkOneSegment TZelkOneSegment::Part(double from, double to) const {
  const bool atStart = from <= 0, atEnd = to >= 1;
  // A full copy also keeps the node types and the flattening, which the pieces made below don't.
  if (atStart && atEnd) return *this;
  TZelkOneSegment part;
  if (Type_ == 0) {
    part = MakeLine(atStart ? StartNode : Between(StartNode, EndNode, from),
                    atEnd ? EndNode : Between(StartNode, EndNode, to));
  } else {
    // Each handle lies on the tangent that de Casteljau's construction gives at its end.
    const double first = ExactParameterAt(*this, from), last = ExactParameterAt(*this, to);
    // The construction at `first` gives the tangent there, and going along it by `last` gives the
    // first handle; the second is found the other way round. With `first` at 0 the handle is the
    // p01 of a split at `last`, as for a plain first half. Outer ends use the segment's own nodes,
    // so they still meet the neighbours.
    const CurveSplit start(*this, first), end(*this, last);
    part = MakeCurve(atStart ? StartNode : start.middle, Between(start.p012, start.p123, last),
                     Between(end.p012, end.p123, first), atEnd ? EndNode : end.middle);
  }
  part.Tag = Tag;
  return part;
}

// Uses the same parameter as BreakAtPoint, so both give the same point for the same share.
TNodeSimple TZelkOneSegment::GetPointPosition(double relativeOffset) const {
  const double share = std::clamp(relativeOffset, 0.0, 1.0);
  if (Type_ == 0) return Between(StartNode, EndNode, share);
  return CurveSplit(*this, ParameterAt(*this, share)).middle;
}

// Measures to the flattening, so a parallel segment is measured at its offset. The root is taken
// once, after the smallest square is found.
double TZelkOneSegment::GetDistanceToSegment(TNodeSimple point) const {
  const auto nodes = ApproxNode();
  double nearest = kNothing * kNothing;
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    nearest = std::min(nearest, NearestTo(point, nodes[i - 1], nodes[i]).squaredDistance);
  }
  return std::sqrt(nearest);
}
