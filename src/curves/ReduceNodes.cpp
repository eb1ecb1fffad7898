// From each node that stays, the longest run of segments that one segment can replace is searched
// for. Cubics are fitted by least squares, with the path's own directions at both ends.
#include "curves/ReduceNodes.h"

#include <span>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"

namespace {

// A path that turns by more at a node has a corner there. Chords that stand for an arc turn less.
constexpr double kCornerTurn = Radians(25);
constexpr double kAim = 0.9;  // of the tolerance; the rest is for what lies between the samples

using SegmentSpan = std::span<const Bezier>;

bool IsCorner(const Bezier& arriving, const Bezier& leaving) {
  return Dot(DirectionOf(arriving, 1), DirectionOf(leaving, 0)) < std::cos(kCornerTurn);
}

// Chords have no direction in common at their node: the line through its neighbours serves as one.
std::optional<TNodeSimple> DirectionBetweenChords(const Bezier& arriving, const Bezier& leaving) {
  if (!arriving.line || !leaving.line || IsCorner(arriving, leaving)) return std::nullopt;
  return (leaving.end - arriving.start) * (1 / Distance(arriving.start, leaving.end));
}

// A cubic lies within its control points, so these tell whether it is straight enough.
bool IsStraight(SegmentSpan run, double tolerance) {
  const auto isNear = [&](TNodeSimple point) {
    return NearestTo(point, run.front().start, run.back().end).squaredDistance <=
           tolerance * tolerance;
  };
  return std::ranges::all_of(run, [&](const Bezier& segment) {
    return isNear(segment.control1) && isNear(segment.control2) && isNear(segment.end);
  });
}

struct Sample {
  TNodeSimple point;
  const Bezier* segment;  // on which the way from the sample before it lies
  double at;              // the parameter of the fitted cubic that comes nearest
};

std::vector<Sample> SamplesOf(SegmentSpan run) {
  constexpr double kPerRun = 48;
  constexpr int kPerLine = 2, kPerCubic = 8;
  double whole = 0;
  for (const Bezier& segment : run) whole += ControlPolygonLength(segment);
  std::vector<Sample> samples{{run.front().start, &run.front(), 0}};
  for (const Bezier& segment : run) {
    const int count = std::max(segment.line ? kPerLine : kPerCubic,
                               static_cast<int>(kPerRun * ControlPolygonLength(segment) / whole));
    for (int i = 1; i <= count; ++i) {
      const TNodeSimple point = PointOf(segment, static_cast<double>(i) / count);
      samples.push_back(
          {point, &segment, samples.back().at + Distance(samples.back().point, point)});
    }
  }
  const double length = samples.back().at;
  for (Sample& sample : samples) sample.at /= length;
  return samples;
}

// The cubic with these directions at its ends whose handles bring it nearest to the samples. Only
// the distance across `before` counts fully: sliding along the curve costs little, so that the fit
// settles in a few rounds.
std::optional<Bezier> BestCubic(const std::vector<Sample>& samples, TNodeSimple leaves,
                                TNodeSimple arrives, const std::optional<Bezier>& before) {
  constexpr double kSlideWeight = 0.01;
  const TNodeSimple start = samples.front().point, end = samples.back().point;
  double aa = 0, ab = 0, bb = 0, ar = 0, br = 0;  // the normal equations
  for (const Sample& sample : samples) {
    const double t = sample.at, s = 1 - t;
    const TNodeSimple first = leaves * (3 * s * s * t), second = arrives * (-3 * s * t * t);
    const TNodeSimple rest = sample.point - Between(start, end, t * t * (3 - 2 * t));
    const TNodeSimple along = before ? DirectionOf(*before, t) : TNodeSimple{1, 0};
    for (const TNodeSimple axis : {{-along.Y, along.X}, along * (before ? kSlideWeight : 1)}) {
      const double a = Dot(first, axis), b = Dot(second, axis), r = Dot(rest, axis);
      aa += a * a;
      ab += a * b;
      bb += b * b;
      ar += a * r;
      br += b * r;
    }
  }
  const double determinant = aa * bb - ab * ab;
  const double out = (ar * bb - br * ab) / determinant, in = (aa * br - ab * ar) / determinant;
  if (!(determinant > 0 && out > 0 && in > 0)) return std::nullopt;
  return Bezier{start, start + leaves * out, end - arrives * in, end};
}

// Moves the samples' parameters towards the nearest points, and returns the largest distance.
double Project(std::vector<Sample>& samples, const Bezier& cubic) {
  constexpr int kNewtonSteps = 2;
  const Velocity velocity(cubic);
  double worst = 0;
  for (Sample& sample : samples) {
    for (int step = 0; step < kNewtonSteps; ++step) {
      const TNodeSimple way = velocity.At(sample.at);
      if (way == TNodeSimple{}) break;
      const double shift = Dot(sample.point - PointOf(cubic, sample.at), way) / Dot(way, way);
      sample.at = std::clamp(sample.at + shift, 0.0, 1.0);
    }
    worst = std::max(worst, Distance(sample.point, PointOf(cubic, sample.at)));
  }
  return worst;
}

// A cubic can pass near all samples and still swing out between two of them.
bool StaysNearBetween(const std::vector<Sample>& samples, const Bezier& cubic, double tolerance) {
  for (std::size_t i = 1; i < samples.size(); ++i) {
    const TNodeSimple point = PointOf(cubic, (samples[i - 1].at + samples[i].at) / 2);
    const Bezier& segment = *samples[i].segment;
    if (Distance(point, PointOf(segment, NearestParameter(segment, point))) > tolerance) {
      return false;
    }
  }
  return true;
}

std::optional<Bezier> FittedCubic(SegmentSpan run, TNodeSimple leaves, TNodeSimple arrives,
                                  double tolerance) {
  constexpr int kRounds = 30;
  constexpr double kProgress = 0.97;  // a round that leaves more of the error is the last one
  std::vector<Sample> samples = SamplesOf(run);
  std::optional<Bezier> cubic;
  double before = kFarthest;
  for (int round = 0; round < kRounds; ++round) {
    cubic = BestCubic(samples, leaves, arrives, cubic);
    if (!cubic) break;
    const double error = Project(samples, *cubic);
    if (error <= tolerance * kAim && StaysNearBetween(samples, *cubic, tolerance * kAim)) {
      return cubic;
    }
    if (error > kProgress * before) break;
    before = error;
  }
  return std::nullopt;
}

class PathReducer {
 public:
  PathReducer(const CurvePath& path, double tolerance) : path_(path), tolerance_(tolerance) {
    for (int i = 0; i < path.SegmentCount(); ++i) segments_.push_back(SegmentOf(path, i));
  }

  CurvePath Reduced() {
    const int count = path_.SegmentCount();
    result_ = {{path_.nodes[0]}, path_.id, path_.closed};
    for (int from = 0, corner = 0; from < count;) {
      if (corner == from) corner = NextCorner(from);
      from = AddLongestRun(from, corner);
    }
    if (path_.closed) CloseResult();
    RenewNodeTypes();
    const auto isLine = [](const CurveNode& node) { return node.segment == VGSegmentType::Line; };
    const bool collapsed =
        path_.closed && result_.nodes.size() < 3 && std::ranges::all_of(result_.nodes, isLine);
    return collapsed ? path_ : result_;
  }

 private:
  int NextCorner(int from) const {
    int node = from + 1;
    while (node < path_.SegmentCount() && !IsCorner(segments_[node - 1], segments_[node])) ++node;
    return node;
  }

  std::optional<TNodeSimple> DirectionOfChordsAt(int node) const {
    const int count = path_.SegmentCount();
    if (!path_.closed && (node == 0 || node == count)) return std::nullopt;
    return DirectionBetweenChords(segments_[(node + count - 1) % count], segments_[node % count]);
  }

  // One segment in place of those between two nodes.
  std::optional<Bezier> Replacement(int from, int to) const {
    const SegmentSpan run = SegmentSpan(segments_).subspan(from, to - from);
    if (Distance(run.front().start, run.back().end) < kSameNode) return std::nullopt;
    if (IsStraight(run, tolerance_)) return StraightLine(run.front().start, run.back().end);
    return FittedCubic(run, DirectionOfChordsAt(from).value_or(DirectionOf(run.front(), 0)),
                       DirectionOfChordsAt(to).value_or(DirectionOf(run.back(), 1)), tolerance_);
  }

  // Doubles the run while it can be replaced, then narrows down. Returns the node where it ends.
  int AddLongestRun(int from, int last) {
    int reached = from + 1, failed = last + 1;
    std::optional<Bezier> best;
    while (failed - reached > 1) {
      const int to = failed > last ? std::min(2 * reached - from, last) : (reached + failed) / 2;
      const std::optional<Bezier> replacement = Replacement(from, to);
      if (replacement) best = replacement;
      (replacement ? reached : failed) = to;
    }
    result_.nodes.push_back(path_.SegmentEnd(reached - 1));
    if (best) SetLastSegment(*best);
    return reached;
  }

  void SetLastSegment(const Bezier& segment) {
    const std::size_t last = result_.nodes.size() - 1;
    CurveNode &start = result_.nodes[last - 1], &end = result_.nodes[last];
    start.segment = segment.line ? VGSegmentType::Line : VGSegmentType::Curve;
    start.out = segment.line ? start.position : segment.control1;
    end.in = segment.line ? end.position : segment.control2;
    refitted_.insert(refitted_.end(), {last - 1, last});
  }

  void CloseResult() {  // whose last node repeats the first
    result_.nodes.front().in = result_.nodes.back().in;
    result_.nodes.pop_back();
  }

  void RenewNodeTypes() {
    CurvePath judged = result_;
    for (CurveNode& node : judged.nodes) node.type = VGNodeType::Cusp;
    FindSmoothNodes(judged);
    for (std::size_t node : refitted_) {
      node %= result_.nodes.size();
      result_.nodes[node].type = judged.nodes[node].type;
    }
  }

  const CurvePath& path_;
  double tolerance_;
  std::vector<Bezier> segments_;
  CurvePath result_;
  std::vector<std::size_t> refitted_;  // the nodes of the result that have a new handle
};

}  // namespace

void ReduceNodes(CurveData& curve, double tolerance) {
  constexpr double kRounding = 1e-9;  // mm; nodes on a straight line go also without a tolerance
  for (CurvePath& path : curve.paths) {
    if (path.nodes.size() > 2) path = PathReducer(path, std::max(tolerance, kRounding)).Reduced();
  }
}
