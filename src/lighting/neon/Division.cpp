#include "lighting/neon/Division.h"

#include <algorithm>

#include "base/Rounding.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"

namespace lighting {

namespace {

double GapOf(const TNeonParameters& neon) { return std::max(neon.TubeSepLen, 1.0); }

bool HoldsTwoTubes(double length, const TNeonParameters& neon) {
  return Fits(2 * neon.TubeMinLen + GapOf(neon), length);
}

// Cuts tubes out of one path.
class TubeCutter {
 public:
  explicit TubeCutter(const CurvePath& path) : path_(path) {
    for (int i = 0; i < path.SegmentCount(); ++i)
      starts_.push_back(starts_.back() + LengthOf(SegmentOf(path, i)));
  }

  double Length() const { return starts_.back(); }

  // On a closed path the lengths may go on past the start node. A stretch without length, or one
  // that would run backwards, adds nothing.
  void AddTube(CurveData& tubes, double from, double to) const {
    CurveData tube;
    Append(tube, from, to);
    if (path_.closed) Append(tube, from - Length(), to - Length());
    if (tube.paths.empty()) return;
    FindSmoothNodes(tube.paths.front());
    AppendCurveData(tubes, tube);
  }

 private:
  void Append(CurveData& tube, double from, double to) const {
    for (int i = 0; i < path_.SegmentCount(); ++i) {
      const double first = std::max(from, starts_[i]), last = std::min(to, starts_[i + 1]);
      if (last - first < 2 * kSameNode) continue;
      const Bezier whole = SegmentOf(path_, i);
      const Bezier part =
          PartOf(whole, first == starts_[i] ? 0 : ParameterAt(whole, first - starts_[i]),
                 last == starts_[i + 1] ? 1 : ParameterAt(whole, last - starts_[i]));
      if (tube.paths.empty()) AddSubPath(tube, part.start);
      AppendBezier(tube, 0, part);
    }
  }

  const CurvePath& path_;
  std::vector<double> starts_{0};  // of each segment, and then the path's end
};

}  // namespace

CurveData DivideNeonTube(const CurveData& tube, const TNeonParameters& neon) {
  const double gap = GapOf(neon), longest = std::max(neon.TubeMaxLen, 1.0), pitch = longest + gap;
  CurveData tubes;
  for (const CurvePath& path : tube.paths) {
    const TubeCutter cutter(path);
    const double length = cutter.Length();
    if (!HoldsTwoTubes(length, neon)) {
      AppendPath(tubes, path);
      continue;
    }
    const auto full = TimesIn(length + (path.closed ? -neon.TubeMinLen : gap), pitch);
    for (int i = 0; i < full; ++i) cutter.AddTube(tubes, i * pitch, i * pitch + longest);
    const double rest = full * pitch;
    if (path.closed)
      cutter.AddTube(tubes, rest, length - gap);
    else if (Fits(neon.TubeMinLen, length - rest))
      cutter.AddTube(tubes, rest, length);
  }
  return tubes;
}

CurveData DivideNeonTube(const CurveData& tube, int path, double along,
                         const TNeonParameters& neon) {
  const bool closed = tube.paths[path].closed;
  const TubeCutter cutter(tube.paths[path]);
  const double length = cutter.Length(), gap = GapOf(neon);
  if (closed ? !HoldsTwoTubes(length, neon) : !Fits(along + gap + neon.TubeMinLen, length))
    return tube;
  CurveData tubes;
  for (int i = 0; i < std::ssize(tube.paths); ++i) {
    if (i != path)
      AppendPath(tubes, tube.paths[i]);
    else if (closed)
      cutter.AddTube(tubes, along + gap, along + length);
    else
      cutter.AddTube(tubes, 0, along);
  }
  if (!closed) cutter.AddTube(tubes, along + gap, length);
  return tubes;
}

TNodeSimpleArr SupportsAlong(const CurvePath& path, double distance) {
  if (distance <= 0) return {};
  const double length = LengthOf(path);
  const auto spans = TimesIn(length, distance);
  const double first = (length - spans * distance) / 2;
  TNodeSimpleArr supports;
  for (int i = 0; i <= spans; ++i)
    supports.push_back(PlaceAt(path, std::clamp(first + i * distance, 0.0, length)).point);
  return supports;
}

}  // namespace lighting
