// Measuring curves exactly: lengths, boxes, points at a length, nearest points, crossings.
#pragma once

#include <optional>
#include <vector>

#include "curves/CurveData.h"

double LengthOf(const Bezier& segment);
double LengthOf(const CurvePath& path);
double LengthOf(const CurveData& curve);

TRectDbl HullOf(const Bezier& segment);  // of its control points too: found sooner
TRectDbl BoxOf(const Bezier& segment);   // of the curve itself, not of its control points
TRectDbl BoxOf(const CurvePath& path);
TRectDbl BoxOf(const CurveData& curve);

TNodeSimple PointOf(const Bezier& segment, double parameter);
TNodeSimple DirectionOf(const Bezier& segment, double parameter);  // of travel; its length is 1
Bezier PartOf(const Bezier& segment, double from, double to);      // by parameters
double ParameterAt(const Bezier& segment, double length);
double LengthUpTo(const Bezier& segment, double parameter);
double NearestParameter(const Bezier& segment, TNodeSimple point);

// How a point runs along a cubic as its parameter grows.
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
// Outside 0 to the path's length they throw HostError.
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

// Even-odd; an open path is never inside.
VGPlace PlaceOf(const CurveData& curve, TNodeSimple point, double tolerance);
VGPlace PlaceOf(const CurvePath& path, TNodeSimple point, double tolerance);

// Where a path meets another: a stretch of it, for a crossing as long as nothing.
struct Meeting {
  double from = 0, to = 0;  // segment (from 0) + parameter
  TNodeSimple start, end;
};
std::vector<Meeting> MeetingsOf(const CurvePath& path, const CurvePath& other);

// In the order of the first path. Each crossing once, also at a node; a common stretch gives its
// ends.
std::vector<TNodeSimple> CrossingsOf(const CurvePath& a, const CurvePath& b);
std::vector<TNodeSimple> CrossingsOf(const Bezier& a, const Bezier& b);
