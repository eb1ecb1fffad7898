#include "curves/Parallel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "curves/CurveMeasure.h"

namespace {

constexpr int kProbes = 8;  // places at which a span is looked at

double ProbeAt(int index) { return (index + 0.5) / kProbes; }

double TurnBetween(TNodeSimple way, TNodeSimple next) {
  return std::atan2(Cross(way, next), Dot(way, next));
}

// The parameter between the two at which the test stops being true; it is true at `inside`.
template <class Test>
double Bisect(double inside, double outside, const Test& holds) {
  for (int step = 0; step < 40; ++step) {
    const double middle = (inside + outside) / 2;
    (holds(middle) ? inside : outside) = middle;
  }
  return inside;
}

// The size below which a detail of something in this box is passed over. Tiny things keep their
// form.
double HookSize(const TRectDbl& box) {
  return std::min(kHairsbreadth, std::max(box.Width(), box.Height()) / 1000);
}

// The handles move with their ends.
Bezier WithEnds(const Bezier& segment, TNodeSimple start, TNodeSimple end) {
  if (segment.line) return StraightLine(start, end);
  return {start, segment.control1 + (start - segment.start), segment.control2 + (end - segment.end),
          end};
}

// The parameters at which a cubic all but stops and turns round. It has two at most.
std::vector<double> CuspsOf(const Bezier& cubic, double hook) {
  constexpr int kSteps = 16;
  const Velocity velocity(cubic);
  const auto slowsDown = [&](double t) { return Dot(velocity.At(t), velocity.ChangeAt(t)) < 0; };
  std::vector<double> cusps;
  for (double step = 0; step < kSteps; ++step) {
    if (!slowsDown(step / kSteps) || slowsDown((step + 1) / kSteps)) continue;
    const double slowest = Bisect(step / kSteps, (step + 1) / kSteps, slowsDown);
    // At the least speed, the radius of curvature is the square of the speed over the acceleration.
    const TNodeSimple way = velocity.At(slowest), point = PointOf(cubic, slowest);
    const bool isSharp = Dot(way, way) <= hook * Distance({}, velocity.ChangeAt(slowest));
    const bool isAtStart = slowest < 0.5 && Distance(point, cubic.start) < hook;
    const bool isAtEnd = slowest >= 0.5 && Distance(point, cubic.end) < hook;
    if (isSharp && !isAtStart && !isAtEnd) cusps.push_back(slowest);
  }
  return cusps;
}

// Where the cubic has left the hook at one end (0 or 1); that end itself when there is no hook.
double EndOfHook(const Bezier& cubic, double end, double hook) {
  constexpr double kLeastTurn = 0.1;  // radians
  const TNodeSimple node = PointOf(cubic, end);
  const auto isNear = [&](double t) { return Distance(PointOf(cubic, t), node) < hook; };
  const TNodeSimple handle = end == 0 ? cubic.control1 : cubic.control2;
  const TRectDbl hull = HullOf(cubic);
  if (Distance(node, handle) > (hull.Width() + hull.Height()) / 8 || isNear(0.5)) return end;
  const double beyond = Bisect(end, 0.5, isNear);
  const double turn = TurnBetween(DirectionOf(cubic, end), DirectionOf(cubic, beyond));
  return std::abs(turn) > kLeastTurn ? beyond : end;
}

// The ends stay where they are, so that the path stays connected.
Bezier WithoutHooks(Bezier cubic, double hook) {
  // A very short handle that makes a hook was meant to lie on its node. Putting it there moves the
  // cubic by less than 0.01 mm.
  const auto isStray = [&](double end, TNodeSimple handle) {
    return Distance(PointOf(cubic, end), handle) < 10 * hook && EndOfHook(cubic, end, hook) != end;
  };
  if (isStray(0, cubic.control1)) cubic.control1 = cubic.start;
  if (isStray(1, cubic.control2)) cubic.control2 = cubic.end;
  const Bezier rest = PartOf(cubic, EndOfHook(cubic, 0, hook), EndOfHook(cubic, 1, hook));
  return WithEnds(rest, cubic.start, cubic.end);
}

// A segment as short as a rounding error has a direction that means nothing. Its neighbour takes
// its place.
std::vector<Bezier> WithoutCrumbs(const std::vector<Bezier>& segments) {
  TRectDbl box = TRectDbl::Empty();
  for (const Bezier& segment : segments) box.Grow(HullOf(segment));
  const double crumb = HookSize(box) / 2;
  std::vector<Bezier> result;
  TNodeSimple start = segments.front().start;
  for (const Bezier& segment : segments) {
    TRectDbl hull = HullOf(segment);
    hull.Grow(start);
    if (std::max(hull.Width(), hull.Height()) < crumb) continue;
    result.push_back(WithEnds(segment, start, segment.end));
    start = segment.end;
  }
  if (result.empty()) return segments;
  result.back() = WithEnds(result.back(), result.back().start, segments.back().end);
  return result;
}

}  // namespace

std::vector<Bezier> SegmentsWithoutHooks(const std::vector<Bezier>& segments) {
  std::vector<Bezier> result;
  for (const Bezier& segment : WithoutCrumbs(segments)) {
    if (segment.line) {
      result.push_back(segment);
      continue;
    }
    const double hook = HookSize(HullOf(segment));
    std::vector<double> ends = CuspsOf(segment, hook);
    ends.push_back(1);
    double from = 0;
    for (const double to : ends) {
      Bezier part = PartOf(segment, from, to);
      if (from > 0) part.start = result.back().end;
      result.push_back(WithoutHooks(part, hook));
      from = to;
    }
  }
  return result;
}

std::vector<Bezier> Parallel::Between(TNodeSimple start, TNodeSimple end) const {
  if (curve_.line) return {StraightLine(start, end)};
  std::vector<Bezier> pieces;
  Add({0, 1, start, end}, 0, pieces);
  return pieces;
}

TNodeSimple Parallel::PointAt(double t) const {
  const double stretch = StretchAt(t);
  const double reach = stretch >= 0 ? distance_ : distance_ / (1 - stretch);
  return PointOf(curve_, t) + RightOf(DirectionOf(curve_, t)) * reach;
}

double Parallel::StretchAt(double t) const {
  const Velocity velocity(curve_);
  const TNodeSimple way = velocity.At(t);
  const double speed = std::sqrt(Dot(way, way));
  constexpr double kStandstill = 1e-5;  // a handle lies on its node, but for rounding
  if (curve_.line || speed < kStandstill) return 1;
  return 1 + distance_ * Cross(way, velocity.ChangeAt(t)) / (speed * speed * speed);
}

bool Parallel::IsPoint(const Span& span) const {
  if (Distance(span.start, span.end) >= kHairsbreadth) return false;
  for (int i = 0; i < kProbes; ++i) {
    if (Distance(span.start, PointAt(span.At(ProbeAt(i)))) >= kHairsbreadth) return false;
  }
  return true;
}

// Whether the tangent swings between two probes much more than between the next two. The parallel
// then makes an arc there that the probes don't see.
bool Parallel::TurnsSuddenly(const Span& span) const {
  // A chord strays from an arc by the radius times the square of the angle over 8.
  const double unseen = std::sqrt(8 * kParallelFit / std::abs(distance_));
  TNodeSimple way = DirectionOf(curve_, span.from);
  double turnBefore = 0;
  for (int i = 1; i <= kProbes; ++i) {
    const TNodeSimple next = DirectionOf(curve_, span.At(static_cast<double>(i) / kProbes));
    const double turn = TurnBetween(way, next);
    const double lesser = std::min(std::abs(turn), std::abs(turnBefore));
    if (i > 1 && std::abs(turn - turnBefore) > unseen + lesser / 2) return true;
    turnBefore = turn;
    way = next;
  }
  return false;
}

// The first parameter at which the parallel begins or ceases to run backwards.
std::optional<double> Parallel::ReversalIn(const Span& span) const {
  const bool back = RunsBackAt(span.At(ProbeAt(0)));
  const auto isAsBefore = [&](double t) { return RunsBackAt(t) == back; };
  // Close to a short handle the segment bends so tightly that the probes would miss it.
  if (!back && span.from == 0 && RunsBackAt(0)) return Bisect(span.At(ProbeAt(0)), 0, isAsBefore);
  for (int i = 1; i < kProbes; ++i) {
    const double probe = span.At(ProbeAt(i));
    if (!isAsBefore(probe)) return Bisect(span.At(ProbeAt(i - 1)), probe, isAsBefore);
  }
  if (!back && span.to == 1 && RunsBackAt(1))
    return Bisect(span.At(ProbeAt(kProbes - 1)), 1, isAsBefore);
  return std::nullopt;
}

// Divides the span until each part runs one way, turns evenly and is met by one cubic.
void Parallel::Add(const Span& span, int depth, std::vector<Bezier>& pieces) const {
  constexpr int kDeepest = 20;
  if (depth > kDeepest || IsPoint(span)) {
    return pieces.push_back(StraightLine(span.start, span.end));
  }
  const std::optional<double> reversal = ReversalIn(span);
  if (!reversal && !TurnsSuddenly(span)) {
    if (RunsBackAt(span.At(0.5))) return AddCentres(span, pieces);
    if (const auto whole = Fit(span)) return pieces.push_back(*whole);
  }
  const double cut = reversal.value_or(span.At(0.5));
  const TNodeSimple point = PointAt(cut);
  Add({span.from, cut, span.start, point}, depth + 1, pieces);
  Add({cut, span.to, point, span.end}, depth + 1, pieces);
}

// Centres of curvature lie within the distance and never show in a contour, so a few lines do.
void Parallel::AddCentres(const Span& span, std::vector<Bezier>& pieces) const {
  TNodeSimple last = span.start;
  const auto lineTo = [&](TNodeSimple next) {
    pieces.push_back(StraightLine(std::exchange(last, next), next));
  };
  // A joint may have moved the span's ends. The lines pass the true ones, or a wedge would stay
  // open.
  lineTo(PointAt(span.from));
  for (int i = 0; i < kProbes; ++i) lineTo(PointAt(span.At(ProbeAt(i))));
  lineTo(PointAt(span.to));
  lineTo(span.end);
}

// One cubic with the parallel's tangents at both ends. The Gauss-Newton method finds the lengths of
// its handles, so that it passes through some points of the parallel.
std::optional<Bezier> Parallel::Fit(const Span& span) const {
  const auto [from, to, start, end] = span;
  constexpr int kPoints = 7;
  struct Aim {
    TNodeSimple point;
    double at;  // the parameter of the nearest point of the new cubic
  };
  std::array<Aim, kPoints> aims;
  for (int i = 0; i < kPoints; ++i) {
    const double part = (i + 1.0) / (kPoints + 1);
    aims[i] = {PointAt(span.At(part)), part};
  }
  const TNodeSimple leaves = DirectionOf(curve_, from), arrives = DirectionOf(curve_, to);
  const double chord = Distance(start, end);
  const auto handle = [&](double t) {
    const TNodeSimple way = Velocity(curve_).At(t);
    const double length = std::sqrt(Dot(way, way)) * StretchAt(t) * (span.to - span.from) / 3;
    return std::clamp(length, chord * 0.01, chord);
  };
  double first = handle(from), second = handle(to);
  for (int round = 0;; ++round) {
    const Bezier fit{start, start + leaves * first, end - arrives * second, end};
    const Velocity velocity(fit);
    // The sums of the normal equations: f and s stand for the two handles, e for the error.
    double ff = 1e-9, fs = 0, ss = 1e-9, fe = 0, se = 0, worst = 0;
    for (Aim& aim : aims) {
      TNodeSimple way = velocity.At(aim.at);
      const double square = std::max(Dot(way, way), 1e-18);
      aim.at += Dot(aim.point - PointOf(fit, aim.at), way) / square;
      aim.at = std::clamp(aim.at, 0.0, 1.0);
      way = velocity.At(aim.at);
      const TNodeSimple aside = RightOf(way) * (1 / std::sqrt(std::max(Dot(way, way), 1e-18)));
      const double error = Dot(aim.point - PointOf(fit, aim.at), aside);
      const double rest = 1 - aim.at;
      const double byFirst = 3 * aim.at * rest * rest * Dot(leaves, aside);
      const double bySecond = -3 * aim.at * aim.at * rest * Dot(arrives, aside);
      ff += byFirst * byFirst;
      fs += byFirst * bySecond;
      ss += bySecond * bySecond;
      fe += byFirst * error;
      se += bySecond * error;
      worst = std::max(worst, std::abs(error));
    }
    if (worst < kParallelFit / 4 || (round == 5 && worst < kParallelFit)) return fit;
    const double across = ff * ss - fs * fs;
    if (round == 5 || across < 1e-16) return std::nullopt;
    first += (fe * ss - se * fs) / across;
    second += (se * ff - fe * fs) / across;
    if (!std::isfinite(first + second)) return std::nullopt;
    // With a handle longer than the chord, the cubic could shoot past its end between the aims.
    first = std::clamp(first, chord * 0.01, chord);
    second = std::clamp(second, chord * 0.01, chord);
  }
}
