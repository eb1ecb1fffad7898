#include "boxes/walls/Wall.h"

#include <iterator>
#include <string>

#include "base/Rounding.h"
#include "boxes/Hairlines.h"
#include "boxes/walls/Notches.h"

namespace boxes {

namespace {

double FingerHeight(const FingerShapeOptions& options) {
  return options.fingers ? options.thickness : 0;
}

// A bent wall has one face on the edge of the floor and the other a thickness further in.
double DevelopedLength(TZelkOnePath part, const Run& run, const FingerShapeOptions& options) {
  constexpr double kSliver = 0.1;  // mm; its direction would spoil the offset
  const SegmentList& segments = part.Segment;
  if (segments.size() > 1) {
    part.ApproximatePath();
    if (segments.front().ApproxLength() < kSliver) part.Segment.erase(segments.begin());
  }
  if (segments.size() > 1 && segments.back().ApproxLength() < kSliver) part.Segment.pop_back();
  const auto lengthAt = [&](double share) {
    return part.GetParallelPath(share * options.thickness, run.materialLeft).Length();
  };
  const double onEdge = part.Length(), inside = lengthAt(1), share = options.bendingPercent / 100.0;
  if (share == 0) return std::min(onEdge, inside);
  return lengthAt(onEdge < inside ? share : 1 - share);
}

// The periods as they lie on the flat wall.
TOneFingerArr Developed(const Run& run, const std::vector<Period>& periods,
                        const FingerShapeOptions& options) {
  TOneFingerArr flat;
  for (const Period& period : periods) {
    TOneFinger place = period.place;
    const double start = flat.empty() ? 0 : flat.back().End();
    if (place.Curve) {
      place.gF1 = start + DevelopedLength(period.before, run, options);
      place.gF2 = place.gF1 + DevelopedLength(period.finger, run, options);
      place.Width = place.gF2 - start + DevelopedLength(period.after, run, options);
    } else {
      place.gF1 += start - place.gOffset;
      place.gF2 += start - place.gOffset;
    }
    place.gOffset = start;
    flat.push_back(place);
  }
  return flat;
}

// A wall runs on at a concave corner, and gives way at a convex one, which must not cost a part of
// a finger.
double EndOfWall(const TOneFinger& last, const Run& run, const FingerShapeOptions& options) {
  const double end = last.End() + options.thickness * run.end.corner;
  if (!options.fingers || !Fits(end, last.gF2)) return end;
  if (!Fits(last.gF2, end)) RefuseFinger(run, last.Curve, options);
  return last.gF2;  // No crumb is left beside a finger with which the wall ends.
}

// The middle third of a wall's end stands out to the right: a tab at its end, a notch at its start.
// At a concave corner it is the other way round.
void AddLock(TNodeSimpleArr& nodes, TNodeSimple from, TNodeSimple to, double corner,
             const FingerShapeOptions& options) {
  if (!options.locks || !options.fingers) return;
  const TNodeSimple aside{options.thickness * (corner == 0 ? 1 : -corner), 0};
  const TNodeSimple first = Between(from, to, 1. / 3), second = Between(from, to, 2. / 3);
  nodes.insert(nodes.end(), {first, first + aside, second + aside, second});
}

TZelkOnePath OutlineOf(const TOneFingerArr& flat, double end, const Run& run,
                       const FingerShapeOptions& options) {
  const double finger = FingerHeight(options);
  TNodeSimpleArr bottom;  // from left to right
  for (const TOneFinger& period : flat) {
    bottom.insert(bottom.end(), {{period.gOffset, finger},
                                 {period.gF1, finger},
                                 {period.gF1, 0},
                                 {period.gF2, 0},
                                 {period.gF2, finger}});
  }
  bottom.push_back({end, finger});

  TNodeSimpleArr nodes;
  for (const TNodeSimple node : bottom) nodes.push_back({node.X, options.depth - node.Y});
  AddLock(nodes, nodes.back(), bottom.back(), run.end.corner, options);
  nodes.insert(nodes.end(), bottom.rbegin(), bottom.rend());
  AddLock(nodes, bottom.front(), nodes.front(), run.start.corner, options);
  nodes.push_back(nodes.front());
  return PathThrough(nodes);
}

// An inset cut stays a thickness clear of both edges; a full one opens them. Where the gaps take up
// the whole height, nothing is cut.
void AddReliefCut(TZelkOneCurve& wall, double x, double margin, bool inset,
                  const FingerShapeOptions& options) {
  const double bottom = margin + (inset ? options.thickness : 0);
  const int dashes = inset ? options.dashes : options.dashes + 1;
  const double length = (options.depth - 2 * bottom - options.dashGap * (dashes - 1)) / dashes;
  for (int i = 0; length > 0 && i < dashes; ++i) {
    const double y = bottom + i * (length + options.dashGap);
    wall.AddPathLine({x, y}, {x, y + length});
  }
}

// The cuts of a period count from 1: a quarter of them before the finger, half across it, and the
// last on the period's end.
double PlaceOfCut(const TOneFinger& period, int cut, int perQuarter) {
  const double quarters = static_cast<double>(cut) / perQuarter;
  if (quarters <= 1) return std::lerp(period.gOffset, period.gF1, quarters);
  if (quarters < 3) return std::lerp(period.gF1, period.gF2, (quarters - 1) / 2);
  return std::lerp(period.gF2, period.End(), quarters - 3);
}

void AddReliefCuts(TZelkOneCurve& wall, const TOneFingerArr& flat, double end, const Run& run,
                   const FingerShapeOptions& options) {
  const int perQuarter = options.cutsPerQuarter, cuts = 4 * perQuarter;
  const bool notchAtStart = options.locks && run.start.corner <= 0;
  wall.Path.reserve(wall.Path.size() + flat.size() * cuts * (options.dashes + 1));
  for (std::size_t i = 0; i < flat.size(); ++i) {
    const TOneFinger& period = flat[i];
    const bool last = i + 1 == flat.size();
    for (int cut = 1; period.Curve && cut <= cuts; ++cut) {
      const double x = PlaceOfCut(period, cut, perQuarter);
      const bool bendEnds = cut == cuts && (last || !flat[i + 1].Curve);
      const bool givesWay =
          last && run.end.corner < 0 && options.thickness > (cuts - cut) * period.Width / cuts;
      const bool inNotch = i == 0 && notchAtStart && x <= options.thickness;
      if (bendEnds || givesWay || inNotch || x >= end) continue;
      const bool acrossFinger = cut > perQuarter && cut < 3 * perQuarter;
      AddReliefCut(wall, x, acrossFinger ? 0 : FingerHeight(options), cut % 2 == 1, options);
    }
  }
}

}  // namespace

double BuildStrip(TZelkOneCurve& walls, TNodeSimple origin, const Run& run,
                  const std::vector<Period>& periods, const FingerShapeOptions& options) {
  const TOneFingerArr flat = Developed(run, periods, options);
  const double end = EndOfWall(flat.back(), run, options);
  TZelkOneCurve wall;
  wall.AddPath(OutlineOf(flat, end, run, options));
  if (options.reliefCuts) AddReliefCuts(wall, flat, end, run, options);
  for (TZelkOnePath& path : wall.Path) path.Move(origin.X, origin.Y);
  walls.Path.insert(walls.Path.end(), std::move_iterator(wall.Path.begin()),
                    std::move_iterator(wall.Path.end()));
  return flat.back().End();
}

void AddWallNumber(TZelkOneCurve& legend, TNodeSimple origin, int number,
                   const FingerShapeOptions& options) {
  const double size = options.thickness, top = origin.Y + options.depth - FingerHeight(options);
  legend.AddPathText(std::to_string(number), size, origin.X + size,
                     top - (options.depth - 3 * size) / 4);
}

}  // namespace boxes
