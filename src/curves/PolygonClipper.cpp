// Whenever the clipper joins a piece to a ring of its result it walks all of that ring, so its time
// grows with the square of a long one. A job of many rings is therefore done in upright slabs, and
// the results are sewn together where they cross the seams.
#include "curves/PolygonClipper.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>

#include "base/HostError.h"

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
  return result;
}

// Slab n holds the points from seam n - 1 up to, but without, seam n.
class Slabs {
 public:
  Slabs(const Paths& subject, const Paths& others) {
    constexpr std::size_t kRingsPerSlab = 128;
    std::vector<cInt> places;
    for (const Paths* rings : {&subject, &others}) {
      for (const Path& ring : *rings) {
        if (!ring.empty()) places.push_back(ring[0].X);
      }
    }
    std::ranges::sort(places);
    for (std::size_t i = kRingsPerSlab; i + kRingsPerSlab < places.size(); i += kRingsPerSlab) {
      // A seam keeps clear of these points, since shapes often touch there.
      const cInt seam = (places[i - 1] + places[i]) / 2;
      if (seam > places[i - 1] + 1) seams_.push_back(seam);
    }
  }

  std::size_t Count() const { return seams_.size() + 1; }
  std::size_t Of(cInt x) const { return std::ranges::upper_bound(seams_, x) - seams_.begin(); }
  double Seam(std::size_t index) const { return static_cast<double>(seams_[index]) - 0.5; }

  // Each slab gets the rings that reach into it. There is no result when so many points would be
  // repeated that slabs save no time.
  std::optional<std::vector<Polygons>> Share(const Polygons& all) const {
    constexpr std::size_t kMostRepeats = 3, kFewPoints = 1000;
    std::size_t allowed = kFewPoints * Count();
    for (const Path& ring : all.rings) allowed += kMostRepeats * ring.size();
    std::vector<Polygons> shares(Count(), {{}, all.fill});
    for (const Path& ring : all.rings) {
      if (ring.empty()) continue;
      const auto [left, right] = std::ranges::minmax(ring, {}, &IntPoint::X);
      for (std::size_t slab = Of(left.X); slab <= Of(right.X); ++slab) {
        if (ring.size() > allowed) return std::nullopt;
        allowed -= ring.size();
        shares[slab].rings.push_back(ring);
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

  // There is no result when two slabs disagree about their seam, as rounding can make them do.
  std::optional<Paths> Rings() {
    constexpr double kRounding = 200;  // grid units along a seam, which steep edges cross vaguely
    if (entries_.size() != exits_.size()) return std::nullopt;
    std::ranges::sort(entries_, {}, &Passage::Place);
    std::ranges::sort(exits_, {}, &Passage::Place);
    std::vector<std::size_t> next(chains_.size());
    for (std::size_t i = 0; i < exits_.size(); ++i) {
      const Passage &out = exits_[i], &in = entries_[i];
      const bool isSameWay = out.seam == in.seam && out.rightwards == in.rightwards;
      if (!isSameWay || std::abs(out.y - in.y) > kRounding) return std::nullopt;
      next[out.chain] = in.chain;
    }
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

std::optional<Paths> ClippedInSlabs(ClipperLib::ClipType operation, const Polygons& subject,
                                    const Polygons& others) {
  const Slabs slabs(subject.rings, others.rings);
  if (slabs.Count() == 1) return std::nullopt;
  const auto subjects = slabs.Share(subject), cutters = slabs.Share(others);
  if (!subjects || !cutters) return std::nullopt;
  Stitcher stitcher(slabs);
  for (std::size_t slab = 0; slab < slabs.Count(); ++slab) {
    for (Path& ring : ClippedAtOnce(operation, (*subjects)[slab], (*cutters)[slab])) {
      stitcher.Add(slab, std::move(ring));
    }
  }
  return stitcher.Rings();
}

}  // namespace

Paths Clipped(ClipperLib::ClipType operation, const Polygons& subject, const Polygons& others) {
  std::optional<Paths> result = ClippedInSlabs(operation, subject, others);
  return result ? std::move(*result) : ClippedAtOnce(operation, subject, others);
}
