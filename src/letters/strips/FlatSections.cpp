#include "letters/strips/FlatSections.h"

#include <algorithm>
#include <numbers>

#include "base/Numbers.h"
#include "base/Units.h"
#include "letters/strips/EdgeRoll.h"

namespace letters::flat {

namespace {

using std::numbers::pi;

TNodeSimpleArr FinePolyline(const TZelkOnePath& path, int first, int last) {
  constexpr int kFineDepth = 8;
  TNodeSimpleArr line{path.Segment[first].StartNode};
  for (int i = first; i <= last; ++i) {
    const TZelkOneSegment segment = path.Segment[i];  // The path keeps its own flattening.
    segment.ApproximateSegment(kFineDepth);
    line.insert(line.end(), segment.ApproxNode().begin() + 1, segment.ApproxNode().end());
  }
  return line;
}

double LengthBetween(const TNodeSimpleArr& line, std::size_t from, std::size_t to) {
  double length = 0;
  for (std::size_t i = from; i < to; ++i) length += Distance(line[i], line[i + 1]);
  return length;
}

class Simplifier {
 public:
  Simplifier(const TNodeSimpleArr& line, double tolerance) : line_(line), tolerance_(tolerance) {}

  // Each chord grows for as long as the points that it passes stay near it.
  TNodeSimpleArr Chords() const {
    std::vector<std::size_t> kept{0};
    for (std::size_t next = 2; next < line_.size(); ++next) {
      if (!IsNear(next, kept.back(), next - 1) || !Fits(kept.back(), next))
        kept.push_back(next - 1);
    }
    if (kept.size() > 1) kept.back() = BalancedJoint(kept[kept.size() - 2], kept.back());
    kept.push_back(line_.size() - 1);
    TNodeSimpleArr chords;
    for (const std::size_t point : kept) chords.push_back(line_[point]);
    return chords;
  }

 private:
  bool IsNear(std::size_t point, std::size_t from, std::size_t to) const {
    return std::abs(SignedDistanceToLine(line_[from], line_[to], line_[point])) < tolerance_;
  }

  // A tip beyond the chord's end must not be lost, though it lies on the same line.
  bool Fits(std::size_t from, std::size_t to) const {
    for (std::size_t point = from + 1; point < to; ++point) {
      if (NearestTo(line_[point], line_[from], line_[to]).squaredDistance >=
          tolerance_ * tolerance_)
        return false;
    }
    return true;
  }

  // A short last chord takes over a part of the one before it, up to half of the two.
  std::size_t BalancedJoint(std::size_t before, std::size_t joint) const {
    const std::size_t end = line_.size() - 1;
    const double earlier = LengthBetween(line_, before, joint);
    double last = LengthBetween(line_, joint, end);
    if (last >= 0.6 * earlier) return joint;
    const double half = (earlier + last) / 2;
    for (std::size_t point = joint - 1; point > before; --point) {
      last += Distance(line_[point], line_[point + 1]);
      if (last > half) break;
      if (Fits(point, end)) joint = point;
    }
    return joint;
  }

  const TNodeSimpleArr& line_;
  double tolerance_;
};

double AngleBetweenSections(const TNodeSimpleArr& arriving, const TNodeSimpleArr& leaving) {
  return AngleBetween(arriving[arriving.size() - 2], arriving.back(), leaving[1]);
}

// Half the width of the notch that closes when the strip is bent to this angle.
double NotchOffset(double angle, double depth, double increaseDegrees) {
  const double opening = std::abs(angle) - Radians(increaseDegrees);
  return std::abs(opening) < Radians(3) ? 0 : std::abs(depth / std::tan(opening / 2));
}

std::string LengthText(double length, LegendUnit unit) {
  switch (unit) {
    case LegendUnit::kMetre:
      return FixedText(length / 1000, 3) + "M";
    case LegendUnit::kInch:
      return FixedText(length / kInch, 2) + '"';
    case LegendUnit::kCentimetre:
      return FixedText(length / 10, 2) + "CM";
    default:
      return FixedText(length, 1) + "mm";
  }
}

}  // namespace

TSegmentsOrder BuildFlatSections(const TZelkOnePath& path, std::optional<double> tolerance) {
  TSegmentsOrder sections;
  for (int first = 0, last = 0; last < path.SegmentCount(); ++last) {
    if (MarkAt(path, last + 1) == kPlainNode && last + 1 < path.SegmentCount()) continue;
    TNodeSimpleArr line = FinePolyline(path, first, last);
    if (tolerance) line = Simplifier(line, *tolerance).Chords();
    const double length = LengthBetween(line, 0, line.size() - 1);
    sections.push_back({first, last, std::move(line), length, pi, pi});
    first = last + 1;
  }
  for (std::size_t i = path.Closed() ? 0 : 1; i < sections.size(); ++i) {
    TSegmentsOrderOne& before = i == 0 ? sections.back() : sections[i - 1];
    before.endAngle = sections[i].startAngle = AngleBetweenSections(before.Node, sections[i].Node);
  }
  return sections;
}

TNodeSimpleArr FlangeProfile(const TSegmentsOrder& sections, double depth, double increaseDegrees) {
  TNodeSimpleArr profile{{0, 0}};
  for (const TSegmentsOrderOne& section : sections) {
    const TNodeSimpleArr& line = section.Node;
    const auto notchAt = [&](std::size_t i) {
      const double angle = i == 0                 ? section.startAngle
                           : i + 1 == line.size() ? section.endAngle
                                                  : AngleBetween(line[i - 1], line[i], line[i + 1]);
      return NotchOffset(angle, depth, increaseDegrees);
    };
    for (std::size_t i = 1; i < line.size(); ++i) {
      const TNodeSimple start = profile.back(), end{start.X + Distance(line[i - 1], line[i]), 0};
      const TNodeSimple left{start.X + notchAt(i - 1), depth}, right{end.X - notchAt(i), depth};
      if (right.X > left.X) {
        profile.insert(profile.end(), {left, right});
      } else if (const auto tip = LineIntersection(start, left, right, end)) {
        profile.push_back(*tip);
      }
      profile.push_back(end);
    }
  }
  return profile;
}

TZelkOneCurve PolygonOf(TNodeSimpleArr corners) {
  corners.push_back(corners.front());
  corners.erase(std::unique(corners.begin(), corners.end()), corners.end());
  TZelkOneCurve polygon;
  polygon.AddPolyLineFromNodesArray(corners);
  return polygon;
}

std::string BendText(const TSegmentsOrderOne& section) {
  return std::string(section.endAngle > 0 ? "Turn=Right" : "Turn=Left") +
         "  Angle=" + FixedText(Degrees(std::abs(section.endAngle)), 0);
}

std::string LegendLine(std::size_t number, const TSegmentsOrderOne& section, LegendUnit unit) {
  return std::to_string(number) + " -  Length=" + LengthText(section.length, unit) +
         (section.endAngle > 0 ? "  " : " ") + BendText(section);
}

}  // namespace letters::flat
