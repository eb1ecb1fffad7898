#include "model/Sides.h"

#include "base/Watch.h"
#include "model/PathWalk.h"

static std::vector<Side> SidesOf(std::span<const TZelkOnePath> paths) {
  std::vector<Side> sides;
  for (const TZelkOnePath& path : paths) {
    const TNodeSimpleArr points = PolylineOf(path);
    for (std::size_t i = 1; i < points.size(); ++i) sides.push_back({points[i - 1], points[i]});
  }
  return sides;
}

// It lies between the outermost crossings with the two circles and the two parallels at that
// distance.
Stretch PartNear(TNodeSimple start, TNodeSimple way, const Side& side, double reach) {
  Stretch part;
  const auto grow = [&](double along) {
    part = {std::min(part.from, along), std::max(part.to, along)};
  };
  const double fromOff = Cross(way, side.from - start), toOff = Cross(way, side.to - start);
  if (std::min(fromOff, toOff) >= reach || std::max(fromOff, toOff) <= -reach) return part;
  for (const auto& [end, off] : {std::pair(side.from, fromOff), {side.to, toOff}}) {
    if (std::abs(off) >= reach) continue;
    const double half = std::sqrt(reach * reach - off * off);
    grow(Dot(way, end - start) - half);
    grow(Dot(way, end - start) + half);
  }
  if (side.from == side.to) return part;
  const TNodeSimple across = LeftOf(DirectionOf(side));
  const double approach = Dot(across, way);
  if (std::abs(approach) < 1e-9) return part;
  for (const double off : {-reach, reach}) {
    const double along = (off - Dot(across, start - side.from)) / approach;
    const double place = Dot(start + way * along - side.from, side.to - side.from);
    if (place >= 0 && place <= SquaredDistance(side.from, side.to)) grow(along);
  }
  return part;
}

Sides::Sides(std::vector<Side> sides) : sides_(std::move(sides)) {
  std::vector<TRectDbl> boxes;
  boxes.reserve(sides_.size());
  for (const Side& side : sides_) {
    GoOn();
    boxes.push_back(MakeRect(side.from, side.to));
  }
  boxes_ = BoxTree(boxes);
}

Sides::Sides(std::span<const TZelkOnePath> paths) : Sides(SidesOf(paths)) {}

std::optional<Sides::Place> Sides::NearestPlace(TNodeSimple point, double nearerThan) const {
  std::optional<Place> place;
  double least = nearerThan * nearerThan;
  boxes_.Visit(MakeRect(point, point), nearerThan, [&](int i) {
    const NearestOnChord nearest = NearestTo(point, sides_[i].from, sides_[i].to);
    if (nearest.squaredDistance >= least) return;
    least = nearest.squaredDistance;
    place = {i, nearest};
  });
  return place;
}

namespace {

class SelfContact {
 public:
  explicit SelfContact(const TNodeSimpleArr& nodes) : nodes_(nodes) {}

  bool Exists() const {
    const std::vector<Run> runs = Runs();
    std::vector<TRectDbl> boxes;
    for (const Run run : runs) boxes.push_back(BoxOf(run));
    const BoxTree tree(boxes);
    bool exists = false;
    for (int i = 0; i < std::ssize(runs) && !exists; ++i) {
      tree.Visit(boxes[i], 0,
                 [&](int other) { exists = exists || (other > i && Meet(runs[i], runs[other])); });
    }
    return exists;
  }

 private:
  // Lines that all lead the same way, both across and up. Their box is that of the two ends, and
  // they don't meet each other.
  struct Run {
    int first, last;
    int Lines() const { return last - first; }
  };

  std::vector<Run> Runs() const {
    std::vector<Run> runs;
    for (int i = 1; i < std::ssize(nodes_); ++i) {
      const TNodeSimple line = nodes_[i] - nodes_[i - 1];
      if (!runs.empty()) {
        const TNodeSimple way = nodes_[i - 1] - nodes_[runs.back().first];
        if (way.X * line.X >= 0 && way.Y * line.Y >= 0) {
          runs.back().last = i;
          continue;
        }
      }
      runs.push_back({i - 1, i});
    }
    return runs;
  }

  TRectDbl BoxOf(Run run) const { return MakeRect(nodes_[run.first], nodes_[run.last]); }

  bool Meet(Run a, Run b) const {  // in the order of the path
    if (!RectsOverlap(BoxOf(a), BoxOf(b))) return false;
    if (a.Lines() == 1 && b.Lines() == 1) {
      const bool neighbours = a.last == b.first || b.last - a.first == std::ssize(nodes_) - 1;
      return !neighbours && SegmentIntersection(nodes_[a.first], nodes_[a.last], nodes_[b.first],
                                                nodes_[b.last], 0);
    }
    Run& longer = a.Lines() > b.Lines() ? a : b;
    const Run whole = longer;
    const int middle = (whole.first + whole.last) / 2;
    longer = {whole.first, middle};
    if (Meet(a, b)) return true;
    longer = {middle, whole.last};
    return Meet(a, b);
  }

  const TNodeSimpleArr& nodes_;
};

}  // namespace

bool MeetsItself(const TNodeSimpleArr& nodes) { return SelfContact(nodes).Exists(); }
