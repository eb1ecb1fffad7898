// Tools edit curves through small references to a curve, its sub-paths, segments and nodes.
//
// A curve is either that of a shape, where every change shows in the drawing and can be undone, or
// a free one, which lives as long as a reference to it. References name one path or node for good.
// Coordinates and lengths are in the document's unit.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "curves/CurveData.h"
#include "curves/CurveEdit.h"
#include "host/VGTypes.h"
#include "model/ShapeId.h"

class IVGSubPath;
class IVGSegment;
class IVGNode;
struct IVGSegmentHit;

class IVGCurve {
 public:
  IVGCurve() = default;  // refers to no curve
  explicit IVGCurve(ShapeId shape) : shape_(shape) {}
  static IVGCurve Create();  // a free curve without paths
  static IVGCurve Create(CurveData data);
  explicit operator bool() const { return shape_ != kNoShape || free_ != nullptr; }

  VGList<IVGSubPath> SubPaths() const;
  VGList<IVGNode> Nodes() const;
  VGList<IVGNode> SelectedNodes() const;
  double Length() const;

  IVGSubPath AddSubPath(double x, double y) const;
  void Append(const IVGCurve& other) const;

  // A tolerance of -1 is that of a click: half a millimetre, or more where the window shows the
  // page small, plus half the outline's width.
  std::optional<IVGSegmentHit> SegmentAt(double x, double y, double tolerance) const;
  VGPlace LocatePoint(double x, double y, double tolerance = -1) const;

  void Fillet(std::span<const IVGNode> nodes, double radius) const;
  void Scallop(std::span<const IVGNode> nodes, double radius) const;
  void Chamfer(std::span<const IVGNode> nodes, double arriving, double leaving) const;
  // Drops nodes as long as the outline moves by no more than the tolerance, which is in millimetres
  // whatever the document's unit. Corners and the ends of paths stay.
  void ReduceNodes(double tolerance) const;

  // Returns the curve's geometry, in millimetres.
  CurveRef Data() const;
  const CurveData& View() const;  // as Data, but valid only until the next change
  // Changes the geometry as one operation. `edit` must either succeed, or throw before it has
  // changed anything.
  void Edit(std::string_view operation, const std::function<void(CurveData&)>& edit) const;
  double Tolerance(double given) const;  // in millimetres

  friend bool operator==(const IVGCurve&, const IVGCurve&) = default;

 private:
  const CurveRef& Held() const;

  ShapeId shape_ = kNoShape;
  std::shared_ptr<CurveRef> free_;
};

class IVGSubPath {
 public:
  IVGSubPath() = default;
  // `near` is the index at which the search for the path starts. Segments and nodes keep such a
  // hint too, so that finding them takes no time while the curve is unchanged.
  IVGSubPath(IVGCurve curve, std::uint32_t id, int near = 0)
      : curve_(std::move(curve)), id_(id), near_(near) {}
  explicit operator bool() const { return id_ != 0; }
  std::uint32_t Id() const { return id_; }

  IVGCurve Curve() const { return curve_; }
  int Index() const;
  bool Closed() const;
  void SetClosed(bool closed) const;
  VGList<IVGSegment> Segments() const;
  VGList<IVGNode> Nodes() const;
  IVGNode FirstNode() const;
  IVGNode LastNode() const;  // of a closed path: its first node
  double Length() const;
  TRectDbl Box() const;

  void AppendLine(double x, double y, bool atStart = false) const;
  // Control 1 lies next to the old end, control 2 next to the new node, at both ends of the path.
  void AppendCurve(TNodeSimple end, TNodeSimple control1, TNodeSimple control2,
                   bool atStart = false) const;
  void Reverse() const;
  void Delete() const;
  IVGCurve Copy() const;

  TNodeSimple PointAt(double distance) const;
  double TangentAt(double distance) const;  // degrees
  IVGNode AddNodeAt(double distance) const;
  std::vector<TNodeSimple> Crossings(const IVGSubPath& other) const;
  std::optional<IVGSegmentHit> SegmentAt(double x, double y, double tolerance) const;
  VGPlace LocatePoint(double x, double y, double tolerance = -1) const;

  friend bool operator==(const IVGSubPath& a, const IVGSubPath& b) {
    return a.id_ == b.id_ && a.curve_ == b.curve_;
  }

 private:
  int Find() const;  // from 0
  const CurvePath& View() const;

  IVGCurve curve_;
  std::uint32_t id_ = 0;
  int near_ = 0;
};

// A segment is identified by its start node, so after a split the reference means the first half.
class IVGSegment {
 public:
  IVGSegment() = default;
  IVGSegment(IVGCurve curve, std::uint32_t id, NodePlace near = {})
      : curve_(std::move(curve)), id_(id), near_(near) {}
  explicit operator bool() const { return id_ != 0; }

  int Index() const;
  IVGSubPath SubPath() const;
  VGSegmentType Type() const;
  void SetType(VGSegmentType type) const;
  double Length() const;
  IVGNode StartNode() const;
  IVGNode EndNode() const;
  TNodeSimple Control1() const;
  TNodeSimple Control2() const;
  void SetControl1(TNodeSimple control) const;
  void SetControl2(TNodeSimple control) const;

  TNodeSimple PointAt(double distance) const;
  IVGNode AddNode(double parameter) const;
  void Delete() const;    // a closed path opens there; an open one gets shorter or splits
  IVGCurve Copy() const;  // a free curve of this segment alone
  std::vector<TNodeSimple> Crossings(const IVGSegment& other) const;

  friend bool operator==(const IVGSegment& a, const IVGSegment& b) {
    return a.id_ == b.id_ && a.curve_ == b.curve_;
  }

 private:
  NodePlace Find() const;  // of its start node
  Bezier View() const;

  IVGCurve curve_;
  std::uint32_t id_ = 0;
  NodePlace near_;
};

class IVGNode {
 public:
  IVGNode() = default;
  IVGNode(IVGCurve curve, std::uint32_t id, NodePlace near = {})
      : curve_(std::move(curve)), id_(id), near_(near) {}
  explicit operator bool() const { return id_ != 0; }
  std::uint32_t Id() const { return id_; }

  TNodeSimple Position() const;
  void SetPosition(TNodeSimple position) const;
  VGNodeType Type() const;
  void SetType(VGNodeType type) const;
  std::optional<IVGSegment> SegmentBefore() const;
  std::optional<IVGSegment> SegmentAfter() const;
  bool Selected() const;
  int Index() const;
  IVGSubPath SubPath() const;
  void Break() const;
  // Joins the node's neighbours: two lines become one line, anything else one cubic with the outer
  // handles. The end node of an open path goes with its segment.
  void Delete() const;
  void Join(const IVGNode& other) const;

  friend bool operator==(const IVGNode& a, const IVGNode& b) {
    return a.id_ == b.id_ && a.curve_ == b.curve_;
  }

 private:
  NodePlace Find() const;
  const CurveNode& View() const;

  IVGCurve curve_;
  std::uint32_t id_ = 0;
  NodePlace near_;
};

struct IVGSegmentHit {
  IVGSegment segment;
  double parameter = 0;  // 0 to 1
  TNodeSimple point;     // on the curve
  double distance = 0;   // from the start of the sub-path
};
