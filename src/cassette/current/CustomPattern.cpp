#include "cassette/current/CustomPattern.h"

#include <array>
#include <cmath>
#include <ranges>

namespace cassette::current {
namespace {

constexpr double kNearLine = 0.1;  // mm; nearer points count as on a line, shorter edges as none
constexpr double kOnLine = 0.01;   // mm
constexpr double kHem = 3;         // degrees; a profile that turns back so sharply is not cut back

using Line = std::array<TNodeSimple, 2>;

struct Corner {
  double angle;  // radians, positive where the face is convex
  Joint joint;
};

// Where two pieces cross, their ends included.
std::optional<TNodeSimple> Crossing(TNodeSimple a1, TNodeSimple a2, TNodeSimple b1,
                                    TNodeSimple b2) {
  constexpr double kParallel = 1e-5;  // Below this determinant two pieces count as parallel.
  return SegmentIntersection(a1, a2, b1, b2, kParallel);
}

// The polyline without the loops in which it crosses itself.
TNodeSimpleArr WithoutLoops(const TNodeSimpleArr& points) {
  TNodeSimpleArr kept{points.front()};
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    kept.push_back(points[i]);
    for (std::size_t later = i + 1; later + 1 < points.size(); ++later) {
      const auto crossing = Crossing(points[i - 1], points[i], points[later], points[later + 1]);
      if (!crossing) continue;
      kept.back() = *crossing;
      i = later;
      break;
    }
  }
  kept.push_back(points.back());
  return kept;
}

// The flange of one edge, in a frame in which the edge runs from the origin along x and the flange
// lies above it.
class Flange {
 public:
  Flange(const CassetteParameters& p, double length, Corner start, Corner end)
      : first_(p.PV), second_(p.ZV), length_(length), start_(start), end_(end) {
    points_.push_back({0, 0});
    AddStart();
    AddEnd();
    points_.push_back({length_, 0});
    points_ = WithoutLoops(points_);
    ClipConcaveCorners();
    ClipSetBackEnds();
    if (p.CustomThirdPass > 0) {
      AddThirdPass(p.CustomThirdPass);
      ClipConcaveCorners();
    }
    AddCornerFolds();
    if (second_ > 0) AddFoldAt(first_);
    if (p.CustomThirdPass > 0) AddThirdPassFolds();
  }

  const TNodeSimpleArr& Outline() const { return points_; }
  const std::vector<Line>& Folds() const { return folds_; }

 private:
  double Top() const { return first_ + second_; }
  // Half the width of the V in a second pass that is folded round the corner.
  double Notch(const Corner& at) const { return std::max(second_ / std::tan(at.angle / 2), 0.0); }
  // How far a second pass that ends at the corner is cut back.
  double Bevel(const Corner& at) const { return std::max(second_ / std::sin(at.angle / 2), 0.0); }
  void Add(std::initializer_list<TNodeSimple> points) { points_.insert(points_.end(), points); }

  void AddStart() {
    if (start_.joint == Joint::kNextSide) {
      Add({{first_, first_}, {first_, Top()}});
    } else if (start_.joint == Joint::kPrevSide) {
      Add({{-first_, first_}, {-first_, Top()}});
      Add({{-Notch(start_), Top()}, {0, first_}, {Notch(start_), Top()}});
    } else {
      Add({{0, first_}, {Bevel(start_), Top()}});
    }
  }

  void AddEnd() {
    if (end_.joint == Joint::kNextSide) {
      Add({{length_ - Notch(end_), Top()}, {length_, first_}, {length_ + Notch(end_), Top()}});
      Add({{length_ + first_, Top()}, {length_ + first_, first_}});
    } else if (end_.joint == Joint::kPrevSide) {
      Add({{length_ - first_, Top()}, {length_ - first_, first_}});
    } else {
      Add({{length_ - Bevel(end_), Top()}, {length_, first_}});
    }
  }

  // Keeps what lies on the right of the line, and both ends of the outline.
  void ClipCustomFlange(TNodeSimple from, TNodeSimple to) {
    TNodeSimpleArr kept{points_.front()};
    for (std::size_t i = 1; i < points_.size(); ++i) {
      const TNodeSimple start = points_[i - 1], end = points_[i];
      const auto cut = Crossing(from, to, start, end);
      if (cut && Distance(*cut, start) >= kOnLine && Distance(*cut, end) >= kOnLine) {
        kept.push_back(*cut);
      }
      const bool last = i + 1 == points_.size();
      if (last || SignedDistanceToLine(from, to, end) > -kNearLine) kept.push_back(end);
    }
    points_ = std::move(kept);
  }

  // The flanges of both edges would overlap beyond the bisector of a concave corner.
  void ClipConcaveCorners() {
    const TNodeSimple end{length_, 0};
    if (start_.angle < 0) ClipCustomFlange({}, Towards(-start_.angle / 2) * (2 * length_));
    if (end_.angle < 0) ClipCustomFlange(end - Towards(end_.angle / 2) * (2 * length_), end);
  }

  // The second pass of a flange that is set back must still clear the mitre of its corner.
  void ClipSetBackEnds() {
    const TNodeSimple start{0, first_}, end{length_, first_};
    if (start_.joint == Joint::kNextSide) {
      ClipCustomFlange(start, start + Towards(start_.angle / 2) * (2 * length_));
    }
    if (end_.joint == Joint::kPrevSide) {
      ClipCustomFlange(end - Towards(-end_.angle / 2) * (2 * length_), end);
    }
  }

  bool OnOuterEdge(TNodeSimple point) const { return std::abs(point.Y - Top()) < kOnLine; }

  // Every stretch of the second pass's outer edge gets a tab.
  void AddThirdPass(double height) {
    const TNodeSimple up{0, height};
    TNodeSimpleArr points{points_.front()};
    for (std::size_t i = 1; i < points_.size(); ++i) {
      const TNodeSimple start = points_[i - 1], end = points_[i];
      const bool inner = i > 1 && i + 1 < points_.size();
      if (inner && Distance(start, end) > kNearLine && OnOuterEdge(start) && OnOuterEdge(end)) {
        points.insert(points.end(), {start + up, end + up});
      }
      points.push_back(end);
    }
    points_ = std::move(points);
  }

  // Where a flange that reaches round its corner is bent.
  void AddTabFold(double x) {
    for (std::size_t i = 2; i + 1 < points_.size(); ++i) {
      const auto end = Crossing({x, 2 * first_}, {x, 0}, points_[i - 1], points_[i]);
      if (end) return folds_.push_back({TNodeSimple{x, 0}, *end});
    }
  }

  void AddCornerFolds() {
    const auto addUpright = [this](const Corner& corner, double x) {
      if (corner.joint != Joint::kCorner || corner.angle <= 0) return;
      folds_.push_back({TNodeSimple{x, 0}, {x, first_}});
    };
    addUpright(start_, 0);
    addUpright(end_, length_);
    if (start_.joint == Joint::kPrevSide) AddTabFold(0);
    if (end_.joint == Joint::kNextSide) AddTabFold(length_);
  }

  // From where the outline first reaches this height to where it last does.
  void AddFoldAt(double y) {
    const TNodeSimple from{-2 * first_, y}, to{length_ + 2 * first_, y};
    std::vector<double> crossings;
    for (std::size_t i = 1; i < points_.size(); ++i) {
      if (const auto at = Crossing(from, to, points_[i - 1], points_[i]))
        crossings.push_back(at->X);
    }
    if (crossings.size() < 2) return;
    const auto [left, right] = std::ranges::minmax(crossings);
    folds_.push_back({TNodeSimple{left, y}, {right, y}});
  }

  // The fold below the tabs, and their upright sides.
  void AddThirdPassFolds() {
    AddFoldAt(Top());
    const auto rises = [this](TNodeSimple foot, TNodeSimple head) {
      return OnOuterEdge(foot) && head.Y > Top() - kNearLine;
    };
    for (std::size_t i = 1; i < points_.size(); ++i) {
      const TNodeSimple start = points_[i - 1], end = points_[i];
      const bool upright =
          std::abs(start.X - end.X) < kNearLine && Distance(start, end) > kNearLine;
      if (upright && (rises(start, end) || rises(end, start))) folds_.push_back({start, end});
    }
  }

  double first_, second_;  // the widths of the passes
  double length_;
  Corner start_, end_;
  TNodeSimpleArr points_;
  std::vector<Line> folds_;
};

void AddFlange(Pattern& pattern, const CustomPath& path, int edge) {
  const int next = (edge + 1) % path.EdgeCount();
  const TNodeSimple start = path.nodes[edge], way = path.nodes[edge + 1] - start;
  const double length = Distance({}, way);
  const Flange flange(pattern.Parameters, length, {path.AngleAt(edge), path.joints[edge]},
                      {path.AngleAt(next), path.joints[next]});
  const TNodeSimple along{way.X / length, way.Y / length}, outwards = LeftOf(along);
  const auto placed = [&](TNodeSimple point) {
    return start + along * point.X + outwards * point.Y;
  };
  const TNodeSimpleArr& outline = flange.Outline();  // Its last point starts the next flange.
  for (std::size_t i = 0; i + 1 < outline.size(); ++i) pattern.AddOutlineNode(placed(outline[i]));
  for (const auto& [from, to] : flange.Folds()) pattern.AddFold(placed(from), placed(to));
}

void DrawFace(Pattern& pattern, const std::vector<CustomPath>& paths) {
  if (pattern.Parameters.PV > 0) {
    for (const CustomPath& path : paths) {
      for (int i = 0; i < path.EdgeCount(); ++i) pattern.AddFold(path.nodes[i], path.nodes[i + 1]);
    }
    pattern.FoldsToShape();
  }
  for (const CustomPath& path : paths) {
    for (int edge = 0; edge < path.EdgeCount(); ++edge) AddFlange(pattern, path, edge);
    pattern.AddOutlineNode(path.nodes.front());
    pattern.OutlineToShape();
    pattern.FoldsToShape();
  }
}

// How far the flanges are cut back on either side of a node of the profile.
double CutBack(const CustomPath& profile, int node, double flange) {
  if (node == 0 || node == profile.EdgeCount()) return 0;
  const double angle = std::abs(profile.AngleAt(node));
  return angle < Radians(kHem) ? 0 : flange / std::tan(angle / 2);
}

// The strip lies along x, as high as the face. Its lower flanges are mirrored to the top.
void DrawProfile(Pattern& pattern, const CustomPath& profile) {
  const CassetteParameters& p = pattern.Parameters;
  const double fold = -p.PV, edge = -p.PV - p.ZV;
  TNodeSimpleArr lower;
  double start = 0;
  for (int i = 0; i < profile.EdgeCount(); ++i) {
    const double end = start + Distance(profile.nodes[i], profile.nodes[i + 1]);
    const double left = start + CutBack(profile, i, p.PV);
    const double right = end - CutBack(profile, i + 1, p.PV);
    lower.insert(lower.end(),
                 {{start, 0}, {left, fold}, {left, edge}, {right, edge}, {right, fold}});
    if (i > 0) pattern.AddFold({start, 0}, {start, p.PH});
    if (i + 1 == profile.EdgeCount() && p.PV + p.ZV > 0) {
      pattern.AddFold({0, 0}, {end, 0});
      pattern.AddFold({end, p.PH}, {0, p.PH});
    }
    if (p.ZV > 0 && p.PV > 0) {
      pattern.AddFold({left, fold}, {right, fold});
      pattern.AddFold({right, p.PH - fold}, {left, p.PH - fold});
    }
    start = end;
  }
  lower.push_back({start, 0});
  for (const TNodeSimple node : lower) pattern.AddOutlineNode(node);
  for (const auto [x, y] : lower | std::views::reverse) pattern.AddOutlineNode({x, p.PH - y});
  pattern.AddOutlineNode(lower.front());
  pattern.OutlineToShape();
  pattern.FoldsToShape();
}

}  // namespace

void BuildCustomShapeCassette(Pattern& pattern, CustomShape& shape) {
  shape.FollowFace(pattern.Parameters.PW, pattern.Parameters.PH);
  shape.ResetConcaveJoints();
  if (shape.IsFace()) {
    DrawFace(pattern, shape.Paths());
  } else {
    DrawProfile(pattern, shape.Paths().front());
  }
}

}  // namespace cassette::current
