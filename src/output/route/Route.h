// The order in which a machine cuts the shapes, chosen so that it travels little between them, and
// where it enters each path.
#pragma once

#include <optional>
#include <vector>

#include "base/Progress.h"
#include "model/ShapesClass.h"

namespace output {

enum class RouteUnit { kEachPath, kSelectedGroups };
enum class RouteOrigin { kLeftBottom, kLeftTop, kRightTop, kRightBottom };
enum class RouteSearch { kHorizontal, kVertical, kNearest, kSearchPath, kManual };
enum class RouteSequence { kAny, kByColor, kInsideOutside, kParentChild, kChildParent };
enum class FirstNode { kAsDrawn, kNearest, kLeftBottom, kLeftTop, kRightTop, kRightBottom };
// The first way is that of outer contours, the second that of holes.
enum class CurveDirections { kAsDrawn, kCwCcw, kCcwCw, kCwCw, kCcwCcw };
enum class RouteBands { kSideBySide, kStacked };

struct RouteOptions {
  RouteUnit FProcessUnit = RouteUnit::kEachPath;
  RouteOrigin FOrigin = RouteOrigin::kLeftBottom;
  RouteSearch FBestDirection = RouteSearch::kHorizontal;
  RouteSequence FSequenceCB = RouteSequence::kAny;
  FirstNode FChangeFirstPoint = FirstNode::kAsDrawn;
  CurveDirections FChangeCurveDirection = CurveDirections::kAsDrawn;
  bool FUseCenter = false;
  bool FAllowReverse = false;
  bool FFirstNodeSharp = false;
  bool FReverse = false;
  bool FBlockEnable = false;
  RouteBands FBlockOrientaionCB = RouteBands::kStacked;
  double FBlockHeight = 500;

  friend bool operator==(const RouteOptions&, const RouteOptions&) = default;
};

struct Route {
  TZelkShapes RouteShapes;      // in the order of the selection, each with at least one path
  std::vector<int> RouteOrder;  // their indexes in the order of cutting
};

// The shapes as they are, in the order of the selection.
Route UnorderedRoute(const TZelkShapes& selection, RouteUnit unit);

// `searchLines` are those along which RouteSearch::kSearchPath goes. A route that is ordered by
// hand only gets its first nodes. Gives nothing when the user has stopped it.
std::optional<Route> OptimizeRoute(const TZelkShapes& selection, const RouteOptions& options,
                                   const std::vector<TZelkOnePath>& searchLines,
                                   Progress& progress);

void SetCurveDirections(TZelkShapes& shapes, CurveDirections directions);

TNodeSimple CornerOf(const TRectDbl& box, RouteOrigin corner);

// The length of all ways from the origin to the first path, and from each path to the next.
double TravelOf(const Route& route, RouteOrigin origin);

}  // namespace output
