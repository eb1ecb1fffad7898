// The geometry that every tool computes with: segments, paths, curves, shapes, lists of shapes. All
// are values: copying a shape copies it whole. Millimetres, y up, angles in radians.
//
// Lengths, areas, boxes and hits are those of the flattening, a polyline through points on the
// curve. A query flattens what has changed since the last one, so points may be assigned freely.
// Several threads may query a shape once it is flattened.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "model/SegmentList.h"
#include "model/ShapeId.h"
#include "model/ZelkMath.h"

// How a shape looks, and what the cost calculator found out about it. Colours are packed as
// red + 256 green + 65536 blue; -1 is none.
struct TShapeColor {
  int Fill = -1;
  int Outline = -1;
  double Width = -1;  // of the outline in mm, or -1 when it was not read
  int Layer = 0;
  std::string FillName;
  std::string OutlineName;
  // The cost calculator owns the rest: "m" stands for the material and "s" for the service.
  double mPrice = 0;
  double sPrice = 0;
  int mIndex = 0;
  int sIndex = 0;
  double sArea = -1;  // Area, perimeter and time are -1 until they are measured.
  double sPerimeter = -1;
  double sTime = -1;
  double sTimePrice = 0;
};

inline constexpr double kHairline = 0.001;  // mm; the width of lines to be cut

// The look of a new path: black, as thin as can be, without fill.
inline TShapeColor BlackOutline() {
  TShapeColor color;
  color.Outline = 0;
  color.Width = 0;
  return color;
}

// Segments in a row, each starting where the one before it ends.
class TZelkOnePath {
 public:
  SegmentList Segment;
  // 0 open, 1 outer contour, -1 hole. It is set when a shape is read or added to a list, and by
  // ApproximateCurve, which must be called after paths were added, removed or moved apart.
  std::int8_t Type_ = 0;
  bool ClosedFromCDR = false;
  double LengthFromCDR = 0;
  int Tag = 0;    // the tool's own
  int Solid = 0;  // after reading: a number for each member of a group that is solid, 0 for lines
  double TagFloat = 0;
  int ParentCount = 0;  // see TZelkShapes::CalculateParentCount
  std::string Name;
  TShapeColor Color = BlackOutline();

  static TZelkOnePath CreatePathFromTwoPoints(TNodeSimple start, TNodeSimple end);
  static TZelkOnePath CreatePathCircle(TNodeSimple centre, double radius);  // counter-clockwise
  static TZelkOnePath CreatePathRectangle(const TRectDbl& box);             // counter-clockwise

  int SegmentCount() const { return static_cast<int>(Segment.size()); }
  void AddSegment(TZelkOneSegment segment) { Segment.push_back(std::move(segment)); }
  void ClosePath();  // It adds a line when the ends lie apart.
  void ColorSet(int fill, int outline, double width);

  void ApproximatePath(int depth = kFlatteningDepth, double tolerance = kFlatteningTolerance) const;
  bool Approximated() const { return Segment.IsMeasured(); }

  bool Closed() const;  // A path is closed when its ends are exactly equal.
  double Length() const;
  double Area() const;  // positive clockwise; 0 for open paths
  const TRectDbl& BoundBox() const;
  double Width() const { return BoundBox().Width(); }
  double Height() const { return BoundBox().Height(); }

  // The array holds the start point, then two control points and the end for every segment.
  int ArrayOfNodesCount() const { return Segment.empty() ? 0 : 3 * SegmentCount() + 1; }
  TNodeSimple ArrayOfNodes(int item) const;

  void Move(double dx, double dy);
  void Flip(TNodeSimple about, int direction);
  void Rotate(TNodeSimple centre, double alpha);
  void Transform(const std::function<TNodeSimple(TNodeSimple)>& map);  // The map must be affine.
  void ReverseDirection();

  // Node i is the start of segment i; the last one of an open path is its end.
  void MoveNode(int index, double dx, double dy);
  void MovePoint(int index, TNodeSimple position);
  struct AddedPoint {
    TNodeSimple position;
    int index;
  };
  // Inserts a node at the nearest point of the path, unless one lies there already, and returns it.
  AddedPoint AddPoint(TNodeSimple near);

  // The offset is a length along the path. One outside the path, also below 0, means its end.
  struct PlaceOnPath {
    TNodeSimple position;
    double direction = 0;  // of the flattening, in radians
    int segment = 0;
    double segmentOffset = 0;  // length along that segment
  };
  PlaceOnPath PlaceAt(double offset) const;
  TNodeSimple GetPointPositionAt_New(double offset) const;
  double GetTangentAt_New(double offset) const;  // degrees

  TNodeSimpleArr GetIntersections(const TZelkOnePath& other, double hotArea) const;
  bool IsPointInsidePath(TNodeSimple point) const;
  double DistanceToPoint(TNodeSimple point) const;

  struct NearestPoint {
    double distance = kNothing;
    TNodeSimple position;
    double offset = 0;  // length along the path
    int segment = 0;
    double segmentOffset = 0;  // length along that segment
  };
  NearestPoint GetNearestPoint(TNodeSimple point) const;

  // A copy moved sideways, to the LEFT of the direction of travel when `rightDirection` is set.
  // Only its flattening has the offset; its segments keep the nodes of the source. The offset stays
  // when the copy is flattened, transformed, reversed or written, but not when a node is edited:
  // edit its Straightened() form.
  TZelkOnePath GetParallelPath(double offset, bool rightDirection) const;
  bool IsParallel() const;
  TZelkOnePath Straightened() const;  // The copy has a line for every piece of the flattening.
};

// The outline of one drawing object.
class TZelkOneCurve {
 public:
  std::vector<TZelkOnePath> Path;
  TShapeColor Color;

  int PathCount() const { return static_cast<int>(Path.size()); }
  bool HasPath() const { return !Path.empty(); }
  void AddPath(TZelkOnePath path) { Path.push_back(std::move(path)); }
  void AddPathLine(TNodeSimple start, TNodeSimple end);
  void AddPathRectangle(TNodeSimple corner, TNodeSimple opposite);  // clockwise
  void AddPathCircle(TNodeSimple centre, double radius);
  void AddPolyLineFromNodesArray(std::span<const TNodeSimple> nodes, double scale = 1);
  // The nodes are laid out like ArrayOfNodes. A segment whose handles lie on its ends becomes a
  // line.
  void AddPathFromNodesArray(std::span<const TNodeSimple> nodes, double scale = 1);
  // Draws with the built-in stroke font. `size` is the height of a capital letter.
  void AddPathText(std::string_view text, double size, double left, double bottom);
  void DeletePath(int index);

  // Flattens every path and tells outer contours from holes.
  void ApproximateCurve(int depth = kFlatteningDepth, double tolerance = kFlatteningTolerance);
  void TypePaths();  // It does the same, but keeps the flattenings that the paths have.
  TRectDbl BoundBox() const;
  bool IsPointInsideCurve(TNodeSimple point) const;  // holes are outside
  double DistanceToPoint(TNodeSimple point) const;
};

// One object as the tools see it.
class TZelkOneShape {
 public:
  ShapeId OriginalPointer = kNoShape;   // the shape of the drawing it was read from
  TNodeSimple OriginalPointerPosition;  // the centre of that shape when it was read
  TZelkOneCurve Curve;
  TShapeColor Color;
  std::string Name;
  int ItemIndex = 0;

  void AddPath(TZelkOnePath path) { Curve.AddPath(std::move(path)); }
  void ApproximateShape(int depth = kFlatteningDepth, double tolerance = kFlatteningTolerance);
  TRectDbl BoundBox() const { return Curve.BoundBox(); }
  double Width() const { return BoundBox().Width(); }
  double Height() const { return BoundBox().Height(); }

  void Move(double dx, double dy);
  void Flip(TNodeSimple about, int direction);
  void Rotate(TNodeSimple centre, double alpha);
  // Moves the centre of the box to the position for reference point 9, and its lower left corner
  // for any other.
  void SetPosition(TNodeSimple position, int referencePoint);
  // These scale the shape about a fixed point; a shape without extent stays as it is.
  void SetWidth(double width, TNodeSimple fixed, bool proportional);
  void SetHeight(double height, TNodeSimple fixed, bool proportional);
  void SetSize(double width, double height, TNodeSimple fixed);
  void ColorSet(int fill, int outline, double width);
};

// What a tool reads from the selection, or builds to be written.
class TZelkShapes {
 public:
  std::vector<TZelkOneShape> Shape;
  bool OnlyBounds = false;  // Paths are read with their length and closedness, but no segments.
  std::string FileName;
  TRectDbl ActivePageSize;

  int ShapeCount() const { return static_cast<int>(Shape.size()); }
  TRectDbl BoundBox() const;
  // The added shape is flattened, and its paths are typed unless all closed ones have a type.
  void AddShape(TZelkOneShape shape);
  void AddShapeFromPath(TZelkOnePath path);  // The shape takes the colours of the path.
  void AddShapeLine(TNodeSimple start, TNodeSimple end);
  void AddShapeRectangle(const TRectDbl& box);
  void AddShapeCircle(TNodeSimple centre, double radius);
  void ApproximateShapes(int depth = kFlatteningDepth, double tolerance = kFlatteningTolerance);

  // Outer contours run clockwise afterwards, holes counter-clockwise. Holes are looked for in each
  // shape by itself, or in all shapes together.
  void FixDirections(bool checkInsideAllShapes);
  // Tells every closed path how many others, of any shape, lie around it.
  void CalculateParentCount();
};

// Straight lines from node to node. There must be two nodes at least.
TZelkOnePath PathThrough(std::span<const TNodeSimple> nodes);

// A shape without fill, whose outline has this packed colour and this width.
TZelkOneShape Outlined(TZelkOneCurve curve, int color, double width);

bool AllPathsClosed(const TZelkShapes& shapes);
