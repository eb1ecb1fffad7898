// Chains the fitted pieces to paths, each as long as it can be.
#include "centerline/engine/Run.h"

namespace centerline {

namespace {

TSeg SegmentOf(const Run& run, const Polynomial& piece) {
  const Cell start = run.At(piece.p1), end = run.At(piece.p2);
  if (piece.PolyOrder == 1) return {start, start, end, end};
  return {start, CellAt(piece.cp1), CellAt(piece.PolyOrder == 2 ? piece.cp1 : piece.cp2), end};
}

TSeg Reversed(const TSeg& segment) {
  return {segment.end, segment.control2, segment.control1, segment.start};
}

// The segments that are in no path yet.
class LooseSegments {
 public:
  explicit LooseSegments(const Run& run) {
    for (const Polynomial& piece : run.Polynomials) segments_.push_back(SegmentOf(run, piece));
  }
  std::size_t Count() const { return segments_.size(); }
  const std::optional<TSeg>& operator[](std::size_t index) const { return segments_[index]; }

  // The first segment with an end on the cell.
  std::optional<std::size_t> At(Cell cell, std::optional<std::size_t> except = {}) const {
    for (std::size_t i = 0; i < segments_.size(); ++i) {
      const std::optional<TSeg>& segment = segments_[i];
      if (segment && i != except && (segment->start == cell || segment->end == cell)) return i;
    }
    return std::nullopt;
  }

  // Begins at an end of a segment, and goes on for as long as another one follows.
  std::vector<TSeg> TakePath(std::size_t first, Cell start) {
    std::vector<TSeg> path;
    Cell tip = start;
    for (std::optional<std::size_t> next = first; next; next = At(tip)) {
      const TSeg segment = *segments_[*next];
      segments_[*next].reset();
      path.push_back(segment.start == tip ? segment : Reversed(segment));
      tip = path.back().end;
    }
    return path;
  }

 private:
  std::vector<std::optional<TSeg>> segments_;
};

}  // namespace

// Paths begin at free ends. What is left after them are loops.
void BuildOutputPaths(Run& run) {
  LooseSegments loose(run);
  for (std::size_t i = 0; i < loose.Count(); ++i) {
    if (!loose[i]) continue;
    const TSeg segment = *loose[i];
    if (!loose.At(segment.start, i)) {
      run.OutputCurve.push_back(loose.TakePath(i, segment.start));
    } else if (!loose.At(segment.end, i)) {
      run.OutputCurve.push_back(loose.TakePath(i, segment.end));
    }
  }
  for (std::size_t i = 0; i < loose.Count(); ++i) {
    if (loose[i]) run.OutputCurve.push_back(loose.TakePath(i, loose[i]->start));
  }
}

}  // namespace centerline
