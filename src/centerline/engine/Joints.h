// Merging chords, and later curves, means to look again and again for the two neighbours that fit
// together best. A merge changes few pairs, so the fit of all others is kept.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "centerline/engine/Run.h"

namespace centerline {

// The point that two chords share, of those that are `usable`.
std::optional<int> SharedEnd(Link a, Link b, const auto& usable) {
  for (const int end : {b.first, b.second}) {
    if (a.Has(end) && usable(end)) return end;
  }
  return std::nullopt;
}

template <class Fit>
class Joints {
 public:
  // Tells how well two chords that share an end would do as one; none when they can't be merged.
  using Measure = std::function<std::optional<Fit>(const Edge& a, const Edge& b)>;
  struct Joint {
    int later;
    Fit fit;
  };

  Joints(std::vector<Edge>& edges, Measure measure)
      : edges_(edges), measure_(std::move(measure)), known_(edges.size()) {}

  // The joints of a chord with those that come later in the list, in their order.
  const std::vector<Joint>& Of(int edge) {
    if (known_[edge]) return *known_[edge];
    std::vector<Joint>& joints = known_[edge].emplace();
    for (int later = edge + 1; later < std::ssize(edges_); ++later) {
      if (!Touch(edges_[edge], edges_[later])) continue;
      if (auto fit = measure_(edges_[edge], edges_[later])) joints.push_back({later, *fit});
    }
    return joints;
  }

  // `merged` takes the place of `edge`, and the last chord that of `later`.
  void Merge(int edge, int later, Edge merged) {
    for (const int changed : {edge, later, static_cast<int>(edges_.size()) - 1}) {
      for (std::size_t i = 0; i < edges_.size(); ++i) {
        if (Touch(edges_[i], edges_[changed])) known_[i].reset();
      }
    }
    edges_[edge] = std::move(merged);
    std::swap(edges_[later], edges_.back());
    edges_.pop_back();
  }

 private:
  static bool Touch(Link a, Link b) { return a.Has(b.first) || a.Has(b.second); }

  std::vector<Edge>& edges_;
  Measure measure_;
  std::vector<std::optional<std::vector<Joint>>> known_;
};

}  // namespace centerline
