// The records of the nesting engine. Lengths are millimetres, and so are cells: a sheet has one for
// each square millimetre. Angles are radians, counter-clockwise.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "model/ZelkMath.h"
#include "nesting/raster/Grid.h"
#include "nesting/raster/RasterCore.h"
#include "nesting/raster/Rules.h"

namespace nesting {

// How sheets are shared by shapes of different colours: an item of the list "Media_ByColor".
enum SheetDivision {
  kAllColorsTogether,
  kOnDifferentSheets,
  kOnSameSheet,
  kOnSameSheetWithoutMix,
  kLayersOnDifferentSheets
};

// What stands for a shape: its outline, a box for each of its parts, or a single box.
enum Approximation { kByShape, kHigh, kMiddle, kDraft };

// The angles at which a shape may lie.
enum Turns { kAnyAngle, kQuarterTurns, kHalfTurns, kNoTurn };

// The settings of one run; see NestingSettings for what the user chooses from.
struct TNestParameters {
  int Media_W = 1000;  // the sheet
  int Media_H = 1000;
  int Padding = 0;                  // kept free along its border
  int Distance = 5;                 // between shapes, in whole cells
  double DistanceD = 5;             // as the user wants it
  bool PlaceInside_Enable = false;  // shapes may lie in the holes of others
  bool G_Enable = false;            // search for the best result
  int G_Group = 10;                 // shapes whose order is searched together
  int G_Mut = 10;                   // orders to try
  int G_Time = 0;                   // milliseconds for the orders; 0: no limit
  int G_NestCount = 1;              // runs
  int G_NestCountTimer = 0;         // milliseconds after which no further run begins
  int Media_ByColor = kAllColorsTogether;
  int Approximation = kByShape;
  int Approximation_AnglesSRR = 2;  // the angles to try, by eights; see BuildAngleTable
  int Rotate = kAnyAngle;
  bool Origin_point = true;     // the sheet fills from the left
  int Align_Left_Percent = 30;  // 30 as low as possible, 60 into the corner, 90 along the side
  double DistanceTol = 0.15;    // of the fine outlines
  double DistanceTolToProcess = 0.99;  // up to this distance shapes are moved together exactly
  bool Media_Outline = false;          // draw the sheets
  bool Group_Each_Block = false;
  int Orientation_CB = 0;  // next sheet: 0 right, 1 left, 2 above, 3 below, 4 all on the page
  int Orientation_Dis = 100;
  int Horizontal_Nesting = 0;  // turn the result: 1 by 90 degrees, 2 by 180
  int Units = 0;

  bool operator==(const TNestParameters&) const = default;
  bool ExactDistance() const { return DistanceTolToProcess >= DistanceD; }
  bool IsOnPage() const { return Orientation_CB == 4; }
  bool SheetsAreApart() const {  // by colours or layers
    return Media_ByColor == kOnDifferentSheets || Media_ByColor == kLayersOnDifferentSheets;
  }
};

// What the user chose for one shape.
struct UserClick {
  bool ProcessShape = true;
  int Approximation = 0;  // 0: as for all
  int FixAngle = 0;       // 0: as for all; else one more than the value of `Turns`
  bool UseShapeAsContainer = false;

  bool operator==(const UserClick&) const = default;
};
using UserClickArr = std::vector<UserClick>;

// A point seen from its shape's centre.
struct TNestNode {
  double q = 0;  // distance
  double a = 0;  // direction
};
using TNestNodeArr = std::vector<TNestNode>;

struct TNestSbpOneRec {
  bool AttrClosed = false;
  TNestNodeArr Node;
  // For the exact distance: the fine outline, and the lines beside it at that distance.
  TNestNodeArr HighResNode;
  std::vector<TNestNodeArr> HighResContour;
  int Solid = 0;  // see CellPath
};

// Ties two parts of a shape together.
struct TOneEdge {
  int startPath = 0;
  int startNode = 0;
  int endPath = 0;
  int endNode = 0;
};

struct NodeNumber {
  int path = 0;
  int node = 0;
};

struct TNestAngleOneRect {
  double Value = 0;
  TNestRectInt Rect;  // of the nodes at that angle
};

// A shape made ready for nesting. Its nodes stand as in the drawing, turned by OptimalAngle.
struct TNShape {
  std::vector<TNestSbpOneRec> Sbp;
  std::vector<TOneEdge> Edge;
  std::vector<NodeNumber> CPS;  // probes: nodes that are looked at before all others
  bool singlePrecision = true;  // of its nodes and of the angle at which it is placed
  double OptimalAngle = 0;
  std::vector<TNestAngleOneRect> AnglesSRR;  // to try, beside OptimalAngle
  bool CenterIsOnShape = false;
  int Color = 0;
  int Layer = 0;
  double Width = 0;
  double Height = 0;
  double Area = 0;

  double AsStored(double angle) const {
    return singlePrecision ? static_cast<float>(angle) : angle;
  }
  double MaxSize() const { return std::max(Width, Height); }
};
using TNShapes = std::vector<std::shared_ptr<const TNShape>>;

struct TNestPlacedShape {
  int x = 0;  // cell of the shape's centre
  int y = 0;
  double a = 0;  // turn beside OptimalAngle
  int AngC = 0;  // index of that angle
  bool placed = false;
  bool placedManually = false;
  bool leftOut = false;  // by the user, after it was placed here
  int placedDistance = 0;
  int sheetNo = 0;
  int VeryMinY = 0;  // the lowest row reached while it was placed
  int TopY = 0;      // its top row where the search found it, before it settled
  float RealX = 0;   // exact place of the centre, from the sheet's lower left corner
  float RealY = 0;

  bool operator==(const TNestPlacedShape&) const = default;
};

struct TBlockSingle {
  TNestParameters NP;  // the parameters with which it was made
  bool EnableToPlace = true;
  Grid m{};
  TRectDbl BoundBox{};                // in the drawing
  std::vector<TNestRectInt> Boxes{};  // of the shapes that occupy its cells
};
using TBlock = std::vector<TBlockSingle>;

// Where the shapes lie: all that changes while they are placed. A copy is a save point.
struct Layout {
  std::vector<TNestPlacedShape> Place;  // one for each shape
  TBlock Sheets;
  std::vector<int> LooksLike{};  // of each shape: its twin, as Placer::LinkTwins found it, or -1

  std::vector<std::vector<int>> ShapesOnSheets() const {
    std::vector<std::vector<int>> shapesOn(Sheets.size());
    for (int i = 0; i < std::ssize(Place); ++i)
      if (Place[i].placed) shapesOn[Place[i].sheetNo].push_back(i);
    return shapesOn;
  }
};

// What is nested, and how.
struct NestingJob {
  TNestParameters NestParams;
  TNShapes NestShapes;
  UserClickArr ShapeOptions;  // one for each shape
  TRectDbl SelectionBox;      // the sheets stand beside it in the drawing
  Rules rules;

  bool IsContainer(int shape) const { return ShapeOptions[shape].UseShapeAsContainer; }
  bool HasContainer() const {
    return std::ranges::any_of(ShapeOptions, &UserClick::UseShapeAsContainer);
  }
  TNestRectInt BoxOf(int shape, const TNestPlacedShape& place) const {  // on its sheet
    const TNestRectInt& box = NestShapes[shape]->AnglesSRR[place.AngC].Rect;
    return {place.x + box.Left, place.x + box.Right, place.y + box.Bottom, place.y + box.Top};
  }
};

}  // namespace nesting
