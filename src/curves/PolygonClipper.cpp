// Whenever the clipper joins a piece to a ring of its result it walks all of that ring, so its time
// grows with the square of a long one. A job of many points is therefore done in upright slabs, and
// the results are sewn together where they cross the seams.
#include "curves/PolygonClipper.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>
#include <utility>

#include "base/HostError.h"
#include "base/Parallel.h"
#include "base/Watch.h"
#include "curves/RingSides.h"

namespace {

using ClipperLib::cInt;
using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;

Paths ClippedAtOnce(ClipperLib::ClipType operation, const Polygons& subject,
                    const Polygons& others) {
  ClipperLib::Clipper clipper(ClipperLib::ioPreserveCollinear);
  const bool any = clipper.AddPaths(subject.rings, ClipperLib::ptSubject, true);
  if (!clipper.AddPaths(others.rings, ClipperLib::ptClip, true) && !any) return {};
  Paths result;
  if (!clipper.Execute(operation, result, subject.fill, others.fill)) {
    throw HostError("These shapes can't be combined.");
  }
  return WithAreaOnLeft(std::move(result));
}

// Slab n holds the points from seam n - 1 up to, but without, seam n.
class Slabs {
 public:
  Slabs(const Paths& subject, const Paths& others) {
    constexpr std::size_t kPointsPerSlab = 8000;
    std::vector<cInt> places;
    for (const Paths* rings : {&subject, &others}) {
      for (const Path& ring : *rings) {
        for (const IntPoint& point : ring) places.push_back(point.X);
      }
    }
    std::ranges::sort(places);
    for (std::size_t i = kPointsPerSlab; i + kPointsPerSlab < places.size(); i += kPointsPerSlab) {
      // A seam keeps clear of these points, since shapes often touch there.
      const cInt seam = (places[i - 1] + places[i]) / 2;
      if (seam > places[i - 1] + 1) seams_.push_back(seam);
    }
  }

  std::size_t Count() const { return seams_.size() + 1; }
  std::size_t Of(cInt x) const { return std::ranges::upper_bound(seams_, x) - seams_.begin(); }
  double Seam(std::size_t index) const { return static_cast<double>(seams_[index]) - 0.5; }
  void Drop(std::size_t seam) { seams_.erase(seams_.begin() + static_cast<std::ptrdiff_t>(seam)); }

  // Each slab gets the rings that reach into it. While a ring runs beside a slab, only the first
  // and the last point there count. There is no result when so many points would be repeated that
  // slabs save no time.
  std::optional<std::vector<Polygons>> Share(const Polygons& all) const {
    constexpr std::size_t kMostRepeats = 3, kFewPoints = 1000;
    std::size_t allowed = kFewPoints * Count();
    for (const Path& ring : all.rings) allowed += kMostRepeats * ring.size();
    std::vector<Polygons> shares(Count(), {{}, all.fill});
    for (const Path& ring : all.rings) {
      GoOn();
      if (ring.empty()) continue;
      const auto [left, right] = std::ranges::minmax(ring, {}, &IntPoint::X);
      const std::size_t first = Of(left.X), last = Of(right.X);
      for (std::size_t slab = first; slab <= last; ++slab) shares[slab].rings.emplace_back();
      std::size_t before = Of(ring.back().X), here = Of(ring.front().X);
      for (std::size_t i = 0; i < ring.size(); ++i) {
        const std::size_t after = Of(ring[(i + 1) % ring.size()].X);
        const auto [from, to] = std::minmax({before, here, after});
        if (to - from >= allowed) return std::nullopt;
        allowed -= to - from + 1;
        for (std::size_t slab = from; slab <= to; ++slab) {
          shares[slab].rings.back().push_back(ring[i]);
        }
        before = std::exchange(here, after);
      }
    }
    return shares;
  }

 private:
  std::vector<cInt> seams_;
};

// Collects of each slab's result what lies in that slab, and joins these chains into rings.
class Stitcher {
 public:
  explicit Stitcher(const Slabs& slabs) : slabs_(slabs) {}

  void Add(std::size_t slab, Path ring) {
    const auto isInside = [&](const IntPoint& point) { return slabs_.Of(point.X) == slab; };
    const auto outside = std::ranges::find_if_not(ring, isInside);
    if (outside == ring.end()) return rings_.push_back(std::move(ring));
    std::ranges::rotate(ring, outside);
    for (std::size_t i = 0; i < ring.size(); ++i)
      AddEdge(slab, ring[i], ring[(i + 1) % ring.size()]);
  }

  // Returns the seams about which two slabs disagree, as rounding can make them do.
  std::vector<std::size_t> TornSeams() {
    constexpr double kRounding = 200;  // grid units along a seam, which steep edges cross vaguely
    std::ranges::sort(entries_, {}, &Passage::Place);
    std::ranges::sort(exits_, {}, &Passage::Place);
    std::vector<std::size_t> torn;
    for (std::size_t seam = 0; seam + 1 < slabs_.Count(); ++seam) {
      const auto in = std::ranges::equal_range(entries_, seam, {}, &Passage::seam);
      const auto out = std::ranges::equal_range(exits_, seam, {}, &Passage::seam);
      const bool fit = std::ranges::equal(in, out, [&](const Passage& a, const Passage& b) {
        return a.rightwards == b.rightwards && std::abs(a.y - b.y) <= kRounding;
      });
      if (!fit) torn.push_back(seam);
    }
    return torn;
  }

  Paths Rings() {  // after TornSeams, when there are none
    std::vector<std::size_t> next(chains_.size());
    for (std::size_t i = 0; i < exits_.size(); ++i) next[exits_[i].chain] = entries_[i].chain;
    std::vector<bool> used(chains_.size());
    for (std::size_t first = 0; first < chains_.size(); ++first) {
      if (used[first]) continue;
      Path& ring = rings_.emplace_back();
      for (std::size_t chain = first; !used[chain]; chain = next[chain]) {
        used[chain] = true;
        ring.insert(ring.end(), chains_[chain].begin(), chains_[chain].end());
      }
    }
    return std::move(rings_);
  }

 private:
  // Where a chain comes in or goes out through a seam.
  struct Passage {
    std::size_t seam;
    bool rightwards;
    double y;
    std::size_t chain;
    std::tuple<std::size_t, bool, double> Place() const { return {seam, rightwards, y}; }
  };

  void AddEdge(std::size_t slab, IntPoint a, IntPoint b) {
    const std::size_t from = slabs_.Of(a.X), to = slabs_.Of(b.X);
    if (std::min(from, to) > slab || std::max(from, to) < slab) return;
    const bool rightwards = to > from;
    const auto passage = [&](bool onTheLeft) -> Passage {
      const std::size_t seam = onTheLeft ? slab - 1 : slab;
      const double slope = static_cast<double>(b.Y - a.Y) / static_cast<double>(b.X - a.X);
      const double rise = (slabs_.Seam(seam) - static_cast<double>(a.X)) * slope;
      return {seam, rightwards, static_cast<double>(a.Y) + rise, chains_.size() - 1};
    };
    if (from != slab) {
      chains_.emplace_back();
      entries_.push_back(passage(rightwards));
    }
    if (to == slab) {
      chains_.back().push_back(b);
    } else {
      exits_.push_back(passage(!rightwards));
    }
  }

  const Slabs& slabs_;
  Paths rings_, chains_;
  std::vector<Passage> entries_, exits_;
};

// Slabs that disagree are done again as one.
std::optional<Paths> ClippedInSlabs(ClipperLib::ClipType operation, const Polygons& subject,
                                    const Polygons& others) {
  Slabs slabs(subject.rings, others.rings);
  std::vector<std::optional<Paths>> results(slabs.Count());
  while (slabs.Count() > 1) {
    const auto subjects = slabs.Share(subject), cutters = slabs.Share(others);
    if (!subjects || !cutters) return std::nullopt;
    ForAll(static_cast<int>(results.size()), [&](int slab) {
      if (!results[slab])
        results[slab] = ClippedAtOnce(operation, (*subjects)[slab], (*cutters)[slab]);
    });
    Stitcher stitcher(slabs);
    for (std::size_t slab = 0; slab < results.size(); ++slab) {
      for (const Path& ring : *results[slab]) stitcher.Add(slab, ring);
    }
    const std::vector<std::size_t> torn = stitcher.TornSeams();
    if (torn.empty()) return stitcher.Rings();
    for (auto seam = torn.rbegin(); seam != torn.rend(); ++seam) {
      slabs.Drop(*seam);
      results.erase(results.begin() + static_cast<std::ptrdiff_t>(*seam));
      results[*seam].reset();
    }
  }
  return std::nullopt;
}

}  // namespace

Paths Clipped(ClipperLib::ClipType operation, const Polygons& subject, const Polygons& others) {
  std::optional<Paths> result = ClippedInSlabs(operation, subject, others);
  return result ? std::move(*result) : ClippedAtOnce(operation, subject, others);
}
