#include "curves/CurveMeasure.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "curves/IndexedPath.h"
#include "curves/Winding.h"

namespace {

constexpr double kSlack = 1e-6;  // mm; the rounding error allowed in sums of lengths
constexpr double kTouch = 1e-4;  // mm; the precision with which files keep lines that meet
constexpr double kFlat = 1e-6;   // mm; a part that strays less from its chord counts as flat

// Chords this near each other meet, since both flat parts may stray from their chords.
constexpr double kChordsMeet = 4 * kFlat;

std::array<TNodeSimple, 4> PointsOf(const Bezier& segment) {
  return {segment.start, segment.control1, segment.control2, segment.end};
}

struct Halves {
  Bezier first, second;
};

Halves Split(const Bezier& segment, double parameter) {
  const auto [start, control1, control2, end] = PointsOf(segment);
  if (segment.line) {
    const TNodeSimple middle = Between(start, end, parameter);
    return {StraightLine(start, middle), StraightLine(middle, end)};
  }
  const TNodeSimple a = Between(start, control1, parameter);
  const TNodeSimple b = Between(control1, control2, parameter);
  const TNodeSimple c = Between(control2, end, parameter);
  const TNodeSimple ab = Between(a, b, parameter), bc = Between(b, c, parameter);
  const TNodeSimple middle = Between(ab, bc, parameter);
  return {{start, a, ab, middle}, {middle, bc, c, end}};
}

// Returns a bound on how far the segment strays from a point moving evenly along its chord. It is 0
// below the rounding error of doubles, so that subdivision ends.
double Bend(const Bezier& segment) {
  if (segment.line) return 0;
  const auto [start, control1, control2, end] = PointsOf(segment);
  const TNodeSimple third = (end - start) * (1.0 / 3);
  const double bend = std::max(Distance(control1, start + third), Distance(control2, end - third));
  const double noise = 1e-14 * (Distance({}, start) + Distance({}, end));
  return bend > noise ? bend : 0;
}

// Integrates the speed by Gauss-Legendre quadrature with eight points.
double RoughLength(const Velocity& velocity, double from, double to) {
  static constexpr std::array<double, 4> kPlaces{0.1834346424956498, 0.5255324099163290,
                                                 0.7966664774136267, 0.9602898564975363};
  static constexpr std::array<double, 4> kWeights{0.3626837833783620, 0.3137066458778873,
                                                  0.2223810344533745, 0.1012285362903763};
  const double middle = (from + to) / 2, half = (to - from) / 2;
  double sum = 0;
  for (std::size_t i = 0; i < kPlaces.size(); ++i) {
    const double offset = half * kPlaces[i];
    sum += kWeights[i] * (velocity.SpeedAt(middle - offset) + velocity.SpeedAt(middle + offset));
  }
  return sum * half;
}

// Halves the interval until the sum of its halves agrees with the whole.
double ExactLength(const Velocity& velocity, double from, double to, double rough) {
  const double middle = (from + to) / 2;
  const double first = RoughLength(velocity, from, middle);
  const double second = RoughLength(velocity, middle, to);
  const bool differ = std::abs(first + second - rough) > 1e-8 + 1e-13 * rough;
  if (!differ) return first + second;
  return ExactLength(velocity, from, middle, first) + ExactLength(velocity, middle, to, second);
}

double LengthUpTo(const Velocity& velocity, double parameter) {
  return ExactLength(velocity, 0, parameter, RoughLength(velocity, 0, parameter));
}

}  // namespace

double LengthOf(const Bezier& segment) { return LengthUpTo(segment, 1); }

double LengthOf(const CurvePath& path) {
  double length = 0;
  for (int i = 0; i < path.SegmentCount(); ++i) length += LengthOf(SegmentOf(path, i));
  return length;
}

double LengthOf(const CurveData& curve) {
  double length = 0;
  for (const CurvePath& path : curve.paths) length += LengthOf(path);
  return length;
}

double LengthUpTo(const Bezier& segment, double parameter) {
  if (segment.line) return Distance(segment.start, segment.end) * parameter;
  return LengthUpTo(Velocity(segment), parameter);
}

double ParameterAt(const Bezier& segment, double length) {
  const double whole = LengthOf(segment);
  if (length <= 0 || whole == 0) return 0;
  if (length >= whole) return 1;
  double parameter = length / whole;
  if (segment.line) return parameter;

  const Velocity velocity(segment);
  double low = 0, high = 1;
  for (int i = 0; i < 50; ++i) {
    const double error = LengthUpTo(velocity, parameter) - length;
    if (std::abs(error) < 1e-10) break;
    (error < 0 ? low : high) = parameter;
    parameter -= error / velocity.SpeedAt(parameter);
    if (!(parameter > low && parameter < high)) parameter = (low + high) / 2;
  }
  return parameter;
}

namespace {

// Grows the box by the points at which one coordinate of the cubic has an extremum.
void GrowByTurns(TRectDbl& box, const Bezier& cubic, double TNodeSimple::*axis) {
  const double p0 = cubic.start.*axis, p1 = cubic.control1.*axis;
  const double p2 = cubic.control2.*axis, p3 = cubic.end.*axis;
  const auto [low, high] = std::minmax(p0, p3);
  if (p1 >= low && p1 <= high && p2 >= low && p2 <= high) return;
  // The derivative is a - 2 b t + c t^2.
  const double a = p1 - p0, b = 2 * p1 - p0 - p2, c = p3 - p0 + 3 * (p1 - p2);
  const double root = b * b - a * c;
  if (root < 0) return;
  const double q = b + std::copysign(std::sqrt(root), b);
  for (const double t : {a / q, q / c}) {
    if (t > 0 && t < 1) box.Grow(PointOf(cubic, t));
  }
}

}  // namespace

TRectDbl HullOf(const Bezier& segment) {
  TRectDbl hull = MakeRect(segment.start, segment.end);
  if (!segment.line) hull.Grow(MakeRect(segment.control1, segment.control2));
  return hull;
}

TRectDbl BoxOf(const Bezier& segment) {
  TRectDbl box = MakeRect(segment.start, segment.end);
  if (!segment.line) {
    GrowByTurns(box, segment, &TNodeSimple::X);
    GrowByTurns(box, segment, &TNodeSimple::Y);
  }
  return box;
}

TRectDbl BoxOf(const CurvePath& path) {
  TRectDbl box = TRectDbl::Empty();
  for (const CurveNode& node : path.nodes) box.Grow(node.position);
  for (int i = 0; i < path.SegmentCount(); ++i) {
    if (path.SegmentStart(i).segment != VGSegmentType::Curve) continue;
    const Bezier segment = SegmentOf(path, i);
    if (!PointInRect(segment.control1, box) || !PointInRect(segment.control2, box))
      box.Grow(BoxOf(segment));
  }
  return box;
}

TRectDbl BoxOf(const CurveData& curve) {
  TRectDbl box = TRectDbl::Empty();
  for (const CurvePath& path : curve.paths) box.Grow(BoxOf(path));
  return box;
}

TNodeSimple PointOf(const Bezier& segment, double parameter) {
  if (parameter <= 0) return segment.start;
  if (parameter >= 1) return segment.end;
  return Split(segment, parameter).first.end;
}

Bezier PartOf(const Bezier& segment, double from, double to) {
  Bezier part = segment;
  if (to < 1) part = Split(part, to).first;
  if (from > 0) part = Split(part, from / to).second;
  return part;
}

TNodeSimple DirectionOf(const Bezier& segment, double parameter) {
  // The direction is that to the next distinct control point of the longer part. Unlike the
  // derivative, this also works where a handle has no length.
  const bool back = parameter > 0.5;
  const Bezier part = back ? PartOf(segment, 0, parameter) : PartOf(segment, parameter, 1);
  auto points = PointsOf(part);
  if (back) std::reverse(points.begin(), points.end());
  for (const TNodeSimple& point : points) {
    const double length = Distance(points[0], point);
    if (length > kSlack) {
      const TNodeSimple way = (point - points[0]) * (back ? -1 : 1);
      return {way.X / length, way.Y / length};  // exact along the axes
    }
  }
  return {};
}

PathPlace PlaceAt(const CurvePath& path, double length) {
  double rest = std::abs(length) < kSlack ? 0 : length;
  const int count = path.SegmentCount();
  for (int i = 0; i < count && rest >= 0; ++i) {
    const Bezier segment = SegmentOf(path, i);
    const double own = LengthOf(segment);
    const bool last = i + 1 == count;
    if (rest < own - kSlack || (last && rest < own + kSlack)) {
      const double parameter = ParameterAt(segment, rest);
      return {i, parameter, PointOf(segment, parameter)};
    }
    rest = std::max(0.0, rest - own);
  }
  throw HostError("The path has no point at this length.");
}

double TangentAt(const CurvePath& path, double length) {
  const PathPlace place = PlaceAt(path, length);
  const TNodeSimple way = DirectionOf(SegmentOf(path, place.segment), place.parameter);
  const double degrees = Degrees(std::atan2(way.Y, way.X));
  return degrees <= -180 ? 180 : degrees;
}

namespace {

struct Nearest {
  double squaredDistance = std::numeric_limits<double>::infinity();
  double parameter = 0;
};

// Looks at ever smaller parts, and leaves out those that lie farther away than the best so far.
void SeekNearest(const Bezier& part, double from, double to, TNodeSimple point, Nearest& best) {
  constexpr double kRough = 1e-4;  // mm; enough to find the part, which NearestParameter refines
  const TRectDbl hull = HullOf(part);
  const TNodeSimple inHull{std::clamp(point.X, hull.Left, hull.Right),
                           std::clamp(point.Y, hull.Bottom, hull.Top)};
  if (SquaredDistance(inHull, point) >= best.squaredDistance) return;
  if (Bend(part) < kRough) {
    const NearestOnChord near = NearestTo(point, part.start, part.end);
    if (near.squaredDistance >= best.squaredDistance) return;
    best = {near.squaredDistance, from + (to - from) * near.fraction};
    return;
  }
  const Halves halves = Split(part, 0.5);
  const double middle = (from + to) / 2;
  if (SquaredDistance(part.start, point) < SquaredDistance(part.end, point)) {
    SeekNearest(halves.first, from, middle, point, best);
    SeekNearest(halves.second, middle, to, point, best);
  } else {
    SeekNearest(halves.second, middle, to, point, best);
    SeekNearest(halves.first, from, middle, point, best);
  }
}

}  // namespace

double NearestParameter(const Bezier& segment, TNodeSimple point) {
  Nearest nearest;
  SeekNearest(segment, 0, 1, point, nearest);
  double parameter = nearest.parameter;
  if (segment.line) return parameter;
  // The distance hardly changes near its minimum, so the parameter is still rough. Newton's method
  // finds where the line to the point is perpendicular to the curve.
  const Velocity velocity(segment);
  for (int i = 0; i < 4; ++i) {
    const TNodeSimple way = PointOf(segment, parameter) - point, speed = velocity.At(parameter);
    const double slope = Dot(speed, speed) + Dot(way, velocity.ChangeAt(parameter));
    if (slope <= 0) break;
    parameter = std::clamp(parameter - Dot(way, speed) / slope, 0.0, 1.0);
  }
  const bool better = SquaredDistance(PointOf(segment, parameter), point) <=
                      SquaredDistance(PointOf(segment, nearest.parameter), point);
  return better ? parameter : nearest.parameter;
}

namespace {

// The hull of a long cubic holds much that is far from it. A few halvings rule that out sooner than
// the search for the nearest point does.
bool MayComeNear(const Bezier& part, TNodeSimple point, double tolerance, int halvings = 6) {
  if (!PointInRect(point, Widened(HullOf(part), tolerance + kSlack))) return false;
  if (part.line || halvings == 0) return true;
  const Halves halves = Split(part, 0.5);
  return MayComeNear(halves.first, point, tolerance, halvings - 1) ||
         MayComeNear(halves.second, point, tolerance, halvings - 1);
}

// Finds the nearest place of a path within the tolerance. The length along the path takes longer to
// find and is left at 0.
std::optional<CurveHit> NearestPlace(const CurvePath& path, TNodeSimple point, double tolerance) {
  std::optional<CurveHit> nearest;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    if (!RectsOverlap(HullOf(segment), {point.X, point.Y, point.X, point.Y}, tolerance)) continue;
    if (!MayComeNear(segment, point, tolerance)) continue;
    const double parameter = NearestParameter(segment, point);
    const TNodeSimple place = PointOf(segment, parameter);
    const double gap = Distance(place, point);
    if (gap > tolerance || (nearest && gap >= nearest->gap)) continue;
    nearest = CurveHit{0, i, parameter, place, gap, 0};
    tolerance = gap;
  }
  return nearest;
}

CurveHit WithDistance(CurveHit hit, const CurvePath& path) {
  for (int i = 0; i < hit.segment; ++i) hit.distance += LengthOf(SegmentOf(path, i));
  hit.distance += LengthUpTo(SegmentOf(path, hit.segment), hit.parameter);
  return hit;
}

}  // namespace

std::optional<CurveHit> HitAt(const CurvePath& path, TNodeSimple point, double tolerance) {
  const auto hit = NearestPlace(path, point, tolerance);
  return hit ? std::optional(WithDistance(*hit, path)) : std::nullopt;
}

std::optional<CurveHit> HitAt(const CurveData& curve, TNodeSimple point, double tolerance) {
  std::optional<CurveHit> nearest;
  for (std::size_t i = 0; i < curve.paths.size(); ++i) {
    const auto hit = NearestPlace(curve.paths[i], point, nearest ? nearest->gap : tolerance);
    if (!hit || (nearest && hit->gap >= nearest->gap)) continue;
    nearest = hit;
    nearest->path = static_cast<int>(i);
  }
  if (nearest) nearest = WithDistance(*nearest, curve.paths[nearest->path]);
  return nearest;
}

namespace {

// Whether the segment crosses the ray from the point to the right an odd number of times.
bool CrossesRay(const Bezier& segment, TNodeSimple point) {
  const TRectDbl hull = HullOf(segment);
  if (hull.Right <= point.X || hull.Top <= point.Y || hull.Bottom > point.Y) return false;
  const bool changesSide = (segment.start.Y > point.Y) != (segment.end.Y > point.Y);
  if (hull.Left > point.X) return changesSide;
  if (Bend(segment) == 0) {
    const double side = (segment.end.X - segment.start.X) * (point.Y - segment.start.Y) -
                        (segment.end.Y - segment.start.Y) * (point.X - segment.start.X);
    return changesSide && (side > 0) == (segment.end.Y > segment.start.Y);
  }
  const Halves halves = Split(segment, 0.5);
  return CrossesRay(halves.first, point) != CrossesRay(halves.second, point);
}

}  // namespace

VGPlace PlaceOf(const CurvePath& path, TNodeSimple point, double tolerance) {
  if (NearestPlace(path, point, tolerance)) return VGPlace::OnEdge;
  bool inside = false;
  for (int i = 0; path.closed && i < path.SegmentCount(); ++i) {
    inside = inside != CrossesRay(SegmentOf(path, i), point);
  }
  return inside ? VGPlace::Inside : VGPlace::Outside;
}

VGPlace PlaceOf(const CurveData& curve, TNodeSimple point, double tolerance) {
  bool inside = false;
  for (const CurvePath& path : curve.paths) {
    const VGPlace place = PlaceOf(path, point, tolerance);
    if (place == VGPlace::OnEdge) return place;
    inside = inside != (place == VGPlace::Inside);
  }
  return inside ? VGPlace::Inside : VGPlace::Outside;
}

namespace {

bool SamePlace(TNodeSimple a, TNodeSimple b) { return Distance(a, b) < kSamePlace; }

void AddCrossing(std::vector<Meeting>& meetings, double at, TNodeSimple point) {
  const auto known = [&](const Meeting& meeting) { return SamePlace(meeting.start, point); };
  if (std::ranges::none_of(meetings, known)) meetings.push_back({at, at, point, point});
}

// Finds the ends of either segment that lie on the other.
std::vector<Meeting> Touches(const Bezier& a, const Bezier& b) {
  std::vector<Meeting> touches;
  for (const double end : {0.0, 1.0}) {
    const TNodeSimple point = PointOf(a, end);
    if (Distance(PointOf(b, NearestParameter(b, point)), point) < kTouch) {
      AddCrossing(touches, end, point);
    }
  }
  for (const TNodeSimple point : {b.start, b.end}) {
    const double at = NearestParameter(a, point);
    if (Distance(PointOf(a, at), point) < kTouch) AddCrossing(touches, at, point);
  }
  std::ranges::sort(touches, {}, &Meeting::from);
  return touches;
}

bool RunTogether(const Bezier& a, const Bezier& b, double from, double to) {
  return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double part) {
    const TNodeSimple point = PointOf(a, from + (to - from) * part);
    return Distance(PointOf(b, NearestParameter(b, point)), point) < kTouch;
  });
}

// Puts a crossing with a vertical or horizontal line exactly on that line.
TNodeSimple Aligned(TNodeSimple point, const Bezier& segment) {
  if (segment.line && segment.start.X == segment.end.X) point.X = segment.start.X;
  if (segment.line && segment.start.Y == segment.end.Y) point.Y = segment.start.Y;
  return point;
}

// Returns where two flat parts cross or touch, as a fraction of the first.
std::optional<double> ChordsMeet(const Bezier& a, const Bezier& b) {
  constexpr double kNear = kChordsMeet * kChordsMeet;
  for (const TNodeSimple point : {b.start, b.end}) {
    const NearestOnChord near = NearestTo(point, a.start, a.end);
    if (near.squaredDistance < kNear) return near.fraction;
  }
  if (NearestTo(a.start, b.start, b.end).squaredDistance < kNear) return 0;
  if (NearestTo(a.end, b.start, b.end).squaredDistance < kNear) return 1;
  const auto crossing = SegmentIntersection(a.start, a.end, b.start, b.end, 0);
  if (!crossing) return std::nullopt;
  return NearestTo(*crossing, a.start, a.end).fraction;
}

// Whether a strip along the chord of `a` parts the two segments. The box of a slanted segment holds
// much that is far from it, and a long arc within that box would be halved down to its flat parts.
bool LiesBeside(const Bezier& a, const Bezier& b) {
  const TNodeSimple chord = a.end - a.start;
  const auto extent = [&](const Bezier& segment) {
    const auto across = [&](TNodeSimple point) { return Cross(chord, point - a.start); };
    if (segment.line) return std::minmax({across(segment.start), across(segment.end)});
    return std::minmax({across(segment.start), across(segment.control1), across(segment.control2),
                        across(segment.end)});
  };
  const auto [lowA, highA] = extent(a);
  const auto [lowB, highB] = extent(b);
  const double gap = std::max(lowB - highA, lowA - highB);  // times the chord's length
  return gap > 2 * kChordsMeet * Distance(a.start, a.end);
}

// Halves the more bent segment until both are flat. One crossing may be reported several times.
void SeekCrossings(const Bezier& a, const Bezier& b, double from, double to,
                   std::vector<double>& places) {
  if (!RectsOverlap(HullOf(a), HullOf(b), kFlat) || LiesBeside(a, b) || LiesBeside(b, a)) return;
  const double bendA = Bend(a), bendB = Bend(b);
  if (std::max(bendA, bendB) < kFlat) {
    if (const auto part = ChordsMeet(a, b)) places.push_back(from + (to - from) * *part);
  } else if (bendA > bendB) {
    const Halves halves = Split(a, 0.5);
    SeekCrossings(halves.first, b, from, (from + to) / 2, places);
    SeekCrossings(halves.second, b, (from + to) / 2, to, places);
  } else {
    const Halves halves = Split(b, 0.5);
    SeekCrossings(a, halves.first, from, to, places);
    SeekCrossings(a, halves.second, from, to, places);
  }
}

// One place may be found several times.
std::vector<Meeting> SoughtMeetings(const Bezier& a, const Bezier& b) {
  if (!RectsOverlap(HullOf(a), HullOf(b), kTouch)) return {};
  std::vector<Meeting> meetings = Touches(a, b);
  if (meetings.size() > 1) {
    const Meeting first = meetings.front(), last = meetings.back();
    if (RunTogether(a, b, first.from, last.to)) {
      return {{first.from, last.to, first.start, last.end}};
    }
  }
  std::vector<double> places;
  SeekCrossings(a, b, 0, 1, places);
  std::ranges::sort(places);
  // Where curves touch, or cross at a small angle, they run together for a while.
  const auto same = [&](double from, double to) { return RunTogether(a, b, from, to); };
  for (std::size_t first = 0, last = 0; first < places.size(); first = last + 1) {
    last = first;
    while (last + 1 < places.size() && same(places[last], places[last + 1])) ++last;
    const double at = (places[first] + places[last]) / 2;
    const auto known = [&](const Meeting& meeting) { return same(meeting.from, at); };
    if (std::ranges::any_of(meetings, known)) continue;
    const TNodeSimple point = Aligned(Aligned(PointOf(a, at), a), b);
    meetings.push_back({at, at, point, point});
  }
  return meetings;
}

void AddMeetings(std::vector<Meeting>& meetings, const CurvePath& path, int index,
                 const IndexedPath& other) {
  const Bezier segment = SegmentOf(path, index);
  for (const int near : other.SegmentsNear(HullOf(segment))) {
    for (Meeting meeting : SoughtMeetings(segment, SegmentOf(other.Path(), near))) {
      meeting.from += index;
      meeting.to += index;
      meetings.push_back(meeting);
    }
  }
}

// Merges meetings that follow each other without a gap.
std::vector<Meeting> Merged(std::vector<Meeting> meetings, bool closed) {
  std::ranges::sort(meetings, {}, &Meeting::from);
  std::vector<Meeting> apart;
  for (const Meeting& next : meetings) {
    if (apart.empty() ||
        (next.from > apart.back().to && !SamePlace(next.start, apart.back().end))) {
      apart.push_back(next);
    } else if (next.to > apart.back().to) {
      apart.back().to = next.to;
      apart.back().end = next.end;
    }
  }
  if (closed && apart.size() > 1 && SamePlace(apart.back().end, apart.front().start)) {
    apart.front().start = apart.back().start;
    apart.pop_back();
  }
  return apart;
}

}  // namespace

std::vector<TNodeSimple> EndsOf(const std::vector<Meeting>& meetings) {
  std::vector<TNodeSimple> points;
  for (const Meeting& meeting : meetings) {
    points.push_back(meeting.start);
    if (!SamePlace(meeting.start, meeting.end)) points.push_back(meeting.end);
  }
  return points;
}

std::vector<Meeting> MeetingsOf(const Bezier& a, const Bezier& b) {
  return Merged(SoughtMeetings(a, b), false);
}

std::vector<TNodeSimple> CrossingsOf(const Bezier& a, const Bezier& b) {
  return EndsOf(MeetingsOf(a, b));
}

// A cubic a t^3 + b t^2 + c t passes a point twice, at u and v, where
// a (u^2 + u v + v^2) + b (u + v) + c = 0. The cross products of this with a and b give u + v and
// the square of u - v.
std::optional<TNodeSimple> OwnCrossingOf(const Bezier& segment) {
  if (segment.line) return std::nullopt;
  const Velocity velocity(segment);
  const TNodeSimple a = velocity.square * (1.0 / 3), b = velocity.linear * 0.5;
  const double sum = Cross(velocity.constant, a) / Cross(a, b);
  const double square = 4 * Cross(b, velocity.constant) / Cross(a, b) - 3 * sum * sum;
  if (!(square > 0)) return std::nullopt;
  const double from = std::clamp((sum - std::sqrt(square)) / 2, 0.0, 1.0);
  const double to = std::clamp((sum + std::sqrt(square)) / 2, 0.0, 1.0);
  const TNodeSimple point = PointOf(segment, from);
  if (!(Distance(point, PointOf(segment, to)) < kTouch)) return std::nullopt;
  if (SamePlace(point, segment.start) && SamePlace(point, segment.end)) return std::nullopt;
  // Rounded numbers make a tiny loop of a cusp, and a hair-thin one of a line that runs there and
  // back.
  const Bezier loop = PartOf(segment, from, to);
  const double length = LengthOf(loop);
  if (length < kSamePlace || 2 * std::abs(AreaSweptBy(loop, point)) <= kFlat * length)
    return std::nullopt;
  return point;
}

std::vector<Meeting> MeetingsOf(const CurvePath& path, const IndexedPath& other) {
  std::vector<Meeting> meetings;
  for (int i = 0; i < path.SegmentCount(); ++i) AddMeetings(meetings, path, i, other);
  return meetings;
}

std::vector<Meeting> MeetingsOf(const CurvePath& path, const CurvePath& other) {
  return MeetingsOf(path, IndexedPath(other));
}

std::vector<TNodeSimple> CrossingsOf(const CurvePath& a, const CurvePath& b) {
  return EndsOf(Merged(MeetingsOf(a, b), a.closed));
}

namespace {

std::vector<TRectDbl> HullsOf(const CurvePath& path) {
  std::vector<TRectDbl> hulls;
  for (int i = 0; i < path.SegmentCount(); ++i) hulls.push_back(HullOf(SegmentOf(path, i)));
  return hulls;
}

std::vector<TRectDbl> BoxesOf(const std::vector<IndexedPath>& paths) {
  std::vector<TRectDbl> boxes;
  for (const IndexedPath& path : paths) boxes.push_back(path.Box());
  return boxes;
}

}  // namespace

IndexedPath::IndexedPath(const CurvePath& path)
    : path_(&path), box_(BoxOf(path)), hulls_(HullsOf(path)) {}

std::vector<int> IndexedPath::SegmentsNear(const TRectDbl& area) const {
  std::vector<int> near;
  hulls_.Visit(area, kTouch, [&](int segment) { near.push_back(segment); });
  return near;
}

std::optional<PathPlace> IndexedPath::NearestPlace(TNodeSimple point, double tolerance) const {
  std::optional<PathPlace> nearest;
  hulls_.Visit(MakeRect(point, point), tolerance, [&](int i) {
    const Bezier segment = SegmentOf(*path_, i);
    if (!MayComeNear(segment, point, tolerance)) return;
    const double parameter = NearestParameter(segment, point);
    const TNodeSimple place = PointOf(segment, parameter);
    const double gap = Distance(place, point);
    if (nearest ? gap >= Distance(nearest->point, point) : gap > tolerance) return;
    nearest = PathPlace{i, parameter, place};
  });
  return nearest;
}

VGPlace IndexedPath::PlaceOf(TNodeSimple point, double tolerance) const {
  if (NearestPlace(point, tolerance)) return VGPlace::OnEdge;
  if (!path_->closed) return VGPlace::Outside;
  bool inside = false;
  hulls_.Visit({point.X, point.Y, kNothing, point.Y}, 0,
               [&](int i) { inside = inside != CrossesRay(SegmentOf(*path_, i), point); });
  return inside ? VGPlace::Inside : VGPlace::Outside;
}

std::vector<TNodeSimple> IndexedPath::CrossingsWith(const IndexedPath& other) const {
  std::vector<Meeting> meetings;
  for (const int i : SegmentsNear(other.hulls_.Box())) AddMeetings(meetings, *path_, i, other);
  return EndsOf(Merged(std::move(meetings), path_->closed));
}

IndexedCurve::IndexedCurve(const CurveData& curve)
    : paths_(curve.paths.begin(), curve.paths.end()), boxes_(BoxesOf(paths_)) {}

std::vector<std::size_t> IndexedCurve::PathsNear(const TRectDbl& area) const {
  return BoxesNear(boxes_, area);
}

VGPlace IndexedCurve::PlaceOf(TNodeSimple point, double tolerance) const {
  bool inside = false, onEdge = false;
  boxes_.Visit(MakeRect(point, point), tolerance, [&](std::size_t path) {
    const VGPlace place = paths_[path].PlaceOf(point, tolerance);
    onEdge = onEdge || place == VGPlace::OnEdge;
    inside = inside != (place == VGPlace::Inside);
  });
  return onEdge ? VGPlace::OnEdge : inside ? VGPlace::Inside : VGPlace::Outside;
}

std::vector<std::size_t> BoxesNear(const ScatteredBoxes& boxes, const TRectDbl& area,
                                   double margin) {
  std::vector<std::size_t> near;
  boxes.Visit(area, margin, [&](std::size_t box) { near.push_back(box); });
  std::ranges::sort(near);
  return near;
}
