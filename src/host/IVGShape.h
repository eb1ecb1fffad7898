// Shapes of the drawing and ordered lists of them. Both are small references: copy them freely.
// Numbers are in the document's unit, angles in degrees, counter-clockwise; boxes are those of the
// geometry, without the outline's width.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/IVGCurve.h"
#include "host/IVGStyle.h"
#include "host/VGTypes.h"
#include "model/ShapeId.h"

class IVGLayer;
class IVGShapeRange;

class IVGShape {
 public:
  IVGShape() = default;  // none: using it throws HostError, like using a deleted shape
  explicit IVGShape(ShapeId id) : id_(id) {}
  explicit operator bool() const { return id_ != kNoShape; }
  ShapeId Id() const { return id_; }

  VGShapeType Type() const;
  std::string Name() const;
  void SetName(std::string_view name) const;

  // Place and size. The document's reference point says which point Position means, and what stays
  // in place when the size is set.
  TRectDbl Box() const;
  TNodeSimple Position() const;
  void SetPosition(double x, double y) const;
  void SetSize(double width, double height) const;  // a side of 0 stays 0
  void Move(double dx, double dy) const;
  void Rotate(double degrees) const;  // about the rotation centre
  void Rotate(double degrees, TNodeSimple centre) const;
  void Scale(double fx, double fy) const;
  void Skew(double degrees) const;
  TNodeSimple RotationCentre() const;
  void SetRotationCentre(double x, double y) const;
  double Rotation() const;
  void SetRotation(double degrees) const;

  // Curves.
  IVGCurve Curve() const;  // live; HostError unless the shape is a curve
  void SetCurve(const IVGCurve& curve) const;
  IVGCurve DisplayCurve() const;  // free: the outline as shown, of any type
  void ConvertToCurves() const;
  IVGShapeRange BreakApart() const;

  IVGFill Fill() const { return IVGFill(id_); }
  IVGOutline Outline() const { return IVGOutline(id_); }

  // The tree.
  IVGLayer Layer() const;
  void MoveToLayer(const IVGLayer& layer) const;
  IVGShapeRange Members() const;  // of a group, front to back
  IVGShape ParentGroup() const;
  IVGShapeRange Ungroup(bool all = false) const;
  IVGShape Duplicate(double dx = 0, double dy = 0) const;
  void Delete() const;
  bool IsInFrontOf(const IVGShape& other) const;
  void PlaceBehind(const IVGShape& other) const;

  void AddToSelection() const;
  void RemoveFromSelection() const;
  bool Selected() const;

  // An open path is never inside. Tolerance -1: half a millimetre and half the outline's width.
  VGPlace LocatePoint(double x, double y, double tolerance = -1) const;

  // Areas: this shape is the one that is cut. None: nothing is left of it.
  std::optional<IVGShape> Trim(const IVGShape& cutter, VGKeep keep) const;
  std::optional<IVGShape> Intersect(const IVGShape& area, VGKeep keep) const;
  std::optional<IVGShape> Contour(VGSide side, double offset, VGCorner corner, int steps = 1) const;
  void OutlineToShape() const;

  friend bool operator==(IVGShape, IVGShape) = default;

 private:
  ShapeId id_ = kNoShape;
};

// What it does as a whole refers to the joint box.
class IVGShapeRange {
 public:
  IVGShapeRange() = default;
  explicit IVGShapeRange(std::vector<IVGShape> shapes) : shapes_(std::move(shapes)) {}
  explicit IVGShapeRange(const std::vector<ShapeId>& ids) : shapes_(ids.begin(), ids.end()) {}
  std::vector<ShapeId> Ids() const;

  int Count() const { return static_cast<int>(shapes_.size()); }
  IVGShape Shape(int index) const;  // from 1
  auto begin() const { return shapes_.begin(); }
  auto end() const { return shapes_.end(); }
  void Add(IVGShape shape) { shapes_.push_back(shape); }
  void Add(const IVGShapeRange& other);
  void Remove(int index);
  void Clear() { shapes_.clear(); }
  IVGShapeRange AllShapes() const;  // at every depth, groups included, parents before members

  void Select() const;  // makes the selection exactly this range, in this order

  TRectDbl Box() const;
  TNodeSimple Position() const;
  void SetPosition(double x, double y) const;
  void SetSize(double width, double height) const;
  void Move(double dx, double dy) const;
  void Rotate(double degrees) const;  // about the centre of the box
  void Rotate(double degrees, TNodeSimple centre) const;
  void Scale(double fx, double fy) const;
  void Skew(double degrees) const;
  TNodeSimple RotationCentre() const;

  IVGShapeRange Duplicate(double dx = 0, double dy = 0) const;
  void Delete() const;
  IVGShape Group() const;
  IVGShapeRange Ungroup(bool all = false) const;
  IVGShape Combine() const;
  IVGShape Weld(VGKeep keep) const;

 private:
  std::vector<IVGShape> shapes_;
};
