#include "boxes/CutLine.h"

namespace boxes {

void CutLine::LineTo(TNodeSimple to) {
  constexpr double kRoundingError = 1e-9;
  if (Distance(end_, to) < kRoundingError) return;
  path_.AddSegment(TZelkOneSegment::MakeLine(end_, to));
  end_ = to;
}

void CutLine::CurveTo(TNodeSimple control1, TNodeSimple control2, TNodeSimple to) {
  path_.AddSegment(TZelkOneSegment::MakeCurve(end_, control1, control2, to));
  end_ = to;
}

void CutLine::InnerCorner(TNodeSimple corner, TNodeSimple before, TNodeSimple after,
                          TNodeSimple deeper) {
  if (cut_.overcut > 0) return Overcut(corner, before, after);
  LineTo(corner);
  if (!cut_.relief) return;
  const bool straightOn = (Dot(before, deeper) != 0) == (cut_.relief == ToolRelief::kDown);
  LineTo(corner + (straightOn ? before : after * -1) * cut_.offset);
  LineTo(corner);
}

// Three quarters of a circle round the corner, through the part.
void CutLine::Overcut(TNodeSimple corner, TNodeSimple before, TNodeSimple after) {
  constexpr double kHandle = 0.55;
  const TNodeSimple ways[] = {before * -1, after * -1, before, after};
  const auto at = [&](TNodeSimple way) { return corner + way * cut_.overcut; };
  LineTo(at(ways[0]));
  for (int i = 0; i < 3; ++i) {
    const TNodeSimple from = ways[i], to = ways[i + 1];
    CurveTo(at(from + to * kHandle), at(to + from * kHandle), at(to));
  }
}

void CutLine::Lock(TNodeSimple from, TNodeSimple to, TNodeSimple outwards) {
  if (cut_.lock == 0) return;
  const auto at = [&](double share, double height) {
    return from + (to - from) * share + outwards * height;
  };
  LineTo(at(1. / 3, 0));
  CurveTo(end_, at(3. / 8, cut_.lock), at(1. / 2, cut_.lock));
  CurveTo(at(5. / 8, cut_.lock), at(2. / 3, 0), at(2. / 3, 0));
}

TZelkOnePath CutLine::Closed() {
  if (!path_.Segment.empty()) path_.Segment.back().EndNode = path_.Segment.front().StartNode;
  return std::move(path_);
}

}  // namespace boxes
