#include "boxes/walls/Run.h"

#include "base/Rounding.h"
#include "model/Corner.h"
#include "model/PathWalk.h"

namespace boxes {

ChordIndex::ChordIndex(const TZelkOnePath& path) : chords_(path), offsets_{0} {
  for (int i = 0; i < chords_.Count(); ++i)
    offsets_.push_back(offsets_.back() + Distance(chords_[i].from, chords_[i].to));
}

std::optional<ChordIndex::Hit> ChordIndex::Nearest(TNodeSimple point, double nearerThan) const {
  const auto place = chords_.NearestPlace(point, nearerThan);
  if (!place) return std::nullopt;
  const auto& [i, nearest] = *place;
  return Hit{Between(chords_[i].from, chords_[i].to, nearest.fraction),
             std::lerp(offsets_[i], offsets_[i + 1], nearest.fraction)};
}

namespace {

// Walks the run in straight and curved stretches. A stretch reaches from one node to another.
class FingerLayout {
 public:
  FingerLayout(const Run& run, const ChordIndex& edge, const FingerShapeOptions& options)
      : run_(run),
        edge_(edge),
        options_(options),
        count_(run.line.SegmentCount()),
        narrowest_(2 * options.minFinger),
        lastEnd_(run.line.Segment.front().StartNode) {
    offsets_.push_back(0);
    for (const TZelkOneSegment& segment : run.line.Segment) {
      offsets_.push_back(offsets_.back() + segment.ApproxLength());
    }
    // The allowances belong to no stretch.
    usable_ = offsets_;
    usable_.front() += run.start.allowance;
    usable_.back() -= run.end.allowance;
  }

  TOneFingerArr Lay() {
    for (int first = 0, last; first < count_; first = last) {
      last = EndOfLines(first);
      const bool straight = last > first && HasRoom(Usable(first, last)) &&
                            (last == count_ || HasRoom(Usable(last, count_)));
      if (straight) {
        LayStraight(first, last);
      } else {
        last = EndOfCurves(first);
        LayCurved(first, last);
      }
    }
    Place();
    return std::move(periods_);
  }

 private:
  double Usable(int first, int last) const { return usable_[last] - usable_[first]; }
  bool HasRoom(double length) const { return Fits(narrowest_, length); }  // for a period
  bool IsLine(int segment) const { return run_.line.Segment[segment].Type_ == 0; }

  int EndOfLines(int first) const {
    constexpr double kStraightOn = 1;  // degrees
    int node = first;
    while (node < count_ && IsLine(node) &&
           (node == first || TurnAt(run_.line, node, CornerSight::kChords) <= kStraightOn)) {
      ++node;
    }
    return node;
  }

  // A curved stretch ends before a line that has room for a period, unless too little would be left
  // of the run.
  int EndOfCurves(int first) const {
    for (int node = first + 1; node < count_; ++node) {
      const double needed = narrowest_ - (node + 1 == count_ ? run_.end.allowance : 0);
      if (HasRoom(Usable(first, node)) && IsLine(node) &&
          Fits(needed, offsets_[node + 1] - offsets_[node])) {
        return HasRoom(Usable(node, count_)) ? node : count_;
      }
    }
    return count_;
  }

  void LayStraight(int first, int last) {
    const double usable = Usable(first, last);
    const auto count = TimesIn(usable, 2 * options_.maxFinger) + 1;
    periods_.insert(periods_.end(), count, {.Width = usable / static_cast<double>(count)});
    lastEnd_ = run_.line.GetPointPositionAt_New(usable_[last]);
  }

  // The widest of eight candidates whose first half stays within a thickness of its chord.
  double WidthOnCurve(double start, double room) const {
    double best = narrowest_;
    for (int tenths = 1; tenths <= 8; ++tenths) {
      const double width = narrowest_ + (options_.maxFinger - options_.minFinger) * 2 * tenths / 10;
      if (!Fits(width, room)) break;
      const TNodeSimple middle = run_.line.GetPointPositionAt_New(start + width / 2);
      const auto nearest = edge_.Nearest(Between(lastEnd_, middle, 0.5), options_.thickness);
      if (nearest && nearest->offset >= start && nearest->offset <= start + width) best = width;
    }
    return best;
  }

  void LayCurved(int first, int last) {
    const std::size_t before = periods_.size();
    double position = usable_[first];
    do {
      const double width = WidthOnCurve(position, usable_[last] - position);
      periods_.push_back({.Width = width, .Curve = true});
      position += width;
      lastEnd_ = run_.line.GetPointPositionAt_New(position);
    } while (HasRoom(usable_[last] - position));
    const double share = (usable_[last] - position) / static_cast<double>(periods_.size() - before);
    for (std::size_t i = before; i < periods_.size(); ++i) periods_[i].Width += share;
    lastEnd_ = run_.line.Segment[last - 1].EndNode;
  }

  // The first period and the last one also cover the allowances.
  void Place() {
    double position = run_.start.allowance;
    for (TOneFinger& period : periods_) {
      period.gOffset = position;
      period.gF1 = position + period.Width / 4;
      period.gF2 = position + 3 * period.Width / 4;
      position += period.Width;
    }
    periods_.front().gOffset = 0;
    periods_.front().Width += run_.start.allowance;
    periods_.back().Width += run_.end.allowance;
  }

  const Run& run_;
  const ChordIndex& edge_;
  const FingerShapeOptions& options_;
  const int count_;
  const double narrowest_;                // of a period
  std::vector<double> offsets_, usable_;  // of the nodes
  TNodeSimple lastEnd_;                   // of the period that was laid last
  TOneFingerArr periods_;
};

}  // namespace

TOneFingerArr LayOutFingers(const Run& run, const ChordIndex& edge,
                            const FingerShapeOptions& options) {
  return FingerLayout(run, edge, options).Lay();
}

std::vector<Period> SplitRunAtFingers(const Run& run, const TOneFingerArr& fingers) {
  const auto piece = [&](double from, double to) {
    TZelkOnePath path = PieceOf(run.line, from, to);
    path.ApproximatePath(kFineDepth);
    return path;
  };
  std::vector<Period> periods;
  periods.reserve(fingers.size());
  for (std::size_t i = 0; i < fingers.size(); ++i) {
    const TOneFinger& place = fingers[i];
    const double end = i + 1 < fingers.size() ? fingers[i + 1].gOffset : run.line.Length();
    periods.push_back({place, piece(place.gOffset, place.gF1), piece(place.gF1, place.gF2),
                       piece(place.gF2, end)});
  }
  return periods;
}

}  // namespace boxes
