/*
 * Hands out part ids, makes shared curves writable, checks how far points lie and builds arcs.
 * Writable copies a curve unless the caller is its sole owner, so other holders never see the
 * edit. The reach checks all end in the test of a single point.
 */
#include "curves/CurveData.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>

std::uint32_t NewPartId() {
  static std::atomic<std::uint32_t> last = 0;
  return ++last;
}

CurveData& Writable(CurveRef& curve) {
  if (curve.use_count() == 1) {
    // Another thread may just have released the curve; its reads must be over before we write.
    std::atomic_thread_fence(std::memory_order_acquire);
  } else {
    curve = std::make_shared<CurveData>(*curve);
  }
  return const_cast<CurveData&>(*curve);
}

bool IsWithinReach(TNodeSimple point) {
  // NaN fails both comparisons, so it counts as out of reach.
  return std::abs(point.X) < kFarthest && std::abs(point.Y) < kFarthest;
}

bool IsWithinReach(const CurveData& curve) {
  for (const CurvePath& path : curve.paths) {
    for (const CurveNode& node : path.nodes) {
      if (!IsWithinReach(node.position) || !IsWithinReach(node.in) || !IsWithinReach(node.out)) {
        return false;
      }
    }
  }
  return true;
}

namespace {

void Require(bool isWithinReach) {
  if (!isWithinReach) throw HostError("A point lies too far away to be drawn.");
}

}  // namespace

void RequireWithinReach(TNodeSimple point) { Require(IsWithinReach(point)); }
void RequireWithinReach(const CurveData& curve) { Require(IsWithinReach(curve)); }

std::vector<Bezier> ArcAbout(TNodeSimple centre, TNodeSimple start, TNodeSimple end, double sweep) {
  constexpr double kQuarter = std::numbers::pi / 2;
  // The small slack keeps a quarter turn that rounding made slightly larger from becoming two
  // pieces. No sweep still gives one piece.
  const int count = std::max(1, static_cast<int>(std::ceil(std::abs(sweep) / kQuarter - 1e-6)));
  const double turn = sweep / count, handle = 4.0 / 3 * std::tan(turn / 4);  // in radii
  const auto alongAt = [&](TNodeSimple point) {
    return TNodeSimple{centre.Y - point.Y, point.X - centre.X} * handle;
  };
  std::vector<Bezier> arc;
  for (int i = 1; i <= count; ++i) {
    const TNodeSimple from = arc.empty() ? start : arc.back().end;
    // Turning from `start` each time keeps errors from adding up, and the last piece ends exactly
    // at `end`.
    const TNodeSimple to = i == count ? end : RotatePoint(centre, start, turn * i);
    arc.push_back({from, from + alongAt(from), to - alongAt(to), to, false});
  }
  return arc;
}
