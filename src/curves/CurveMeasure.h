// Measuring curves exactly: lengths, boxes, points at a length, nearest points, crossings.
#pragma once

#include <optional>
#include <vector>

#include "curves/CurveData.h"

double LengthOf(const Bezier& segment);
double LengthOf(const CurvePath& path);
double LengthOf(const CurveData& curve);

TRectDbl HullOf(const Bezier& segment);  // the box of its control points, which is quicker to find
TRectDbl BoxOf(const Bezier& segment);   // of the curve itself, not of its control points
TRectDbl BoxOf(const CurvePath& path);
TRectDbl BoxOf(const CurveData& curve);

TNodeSimple PointOf(const Bezier& segment, double parameter);
TNodeSimple DirectionOf(const Bezier& segment, double parameter);  // the unit tangent
Bezier PartOf(const Bezier& segment, double from, double to);      // by parameters
double ParameterAt(const Bezier& segment, double length);
double LengthUpTo(const Bezier& segment, double parameter);
double NearestParameter(const Bezier& segment, TNodeSimple point);

// The first and second derivatives of a cubic by its parameter.
struct Velocity {
  explicit Velocity(const Bezier& cubic)
      : constant((cubic.control1 - cubic.start) * 3),
        linear((cubic.start - cubic.control1 * 2 + cubic.control2) * 6),
        square((cubic.end - cubic.start + (cubic.control1 - cubic.control2) * 3) * 3) {}

  TNodeSimple At(double t) const { return constant + (linear + square * t) * t; }
  TNodeSimple ChangeAt(double t) const { return linear + square * (2 * t); }
  double SpeedAt(double t) const { return Distance({}, At(t)); }

  TNodeSimple constant, linear, square;
};

// A place on a path by its length from the start.
struct PathPlace {
  int segment = 0;       // from 0
  double parameter = 0;  // on that segment
  TNodeSimple point;
};
// These throw HostError for a length below 0 or beyond the path's end.
PathPlace PlaceAt(const CurvePath& path, double length);
double TangentAt(const CurvePath& path, double length);  // degrees, (-180, 180]

struct CurveHit {
  int path = 0;     // from 0
  int segment = 0;  // from 0
  double parameter = 0;
  TNodeSimple point;
  double gap = 0;       // from the point asked for
  double distance = 0;  // along the path, from its start
};
// The nearest point of the curve, when it lies within the tolerance.
std::optional<CurveHit> HitAt(const CurveData& curve, TNodeSimple point, double tolerance);
std::optional<CurveHit> HitAt(const CurvePath& path, TNodeSimple point, double tolerance);

// The paths fill even-odd; an open path has no inside.
VGPlace PlaceOf(const CurveData& curve, TNodeSimple point, double tolerance);
VGPlace PlaceOf(const CurvePath& path, TNodeSimple point, double tolerance);

// A stretch that a path shares with another. For a crossing, both its ends are the same.
struct Meeting {
  double from = 0, to = 0;  // the segment's index plus the parameter on it
  TNodeSimple start, end;
};
std::vector<Meeting> MeetingsOf(const CurvePath& path, const CurvePath& other);
std::vector<Meeting> MeetingsOf(const Bezier& a, const Bezier& b);  // each once, in order
std::vector<TNodeSimple> EndsOf(const std::vector<Meeting>& meetings);

inline constexpr double kSamePlace = 0.01;  // mm; crossings nearer than this are one

// Returns the crossings in the order of the first path, each once, also one at a node. A shared
// stretch gives its two ends.
std::vector<TNodeSimple> CrossingsOf(const CurvePath& a, const CurvePath& b);
std::vector<TNodeSimple> CrossingsOf(const Bezier& a, const Bezier& b);

// Where a segment crosses itself, or an end of it touches its middle. Ends that meet, and a cusp,
// are no crossing.
std::optional<TNodeSimple> OwnCrossingOf(const Bezier& segment);
