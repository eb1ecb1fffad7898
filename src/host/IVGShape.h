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
  IVGShape() = default;  // refers to no shape: using it throws HostError, as for a deleted one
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
  IVGCurve Curve() const;  // edits change the shape; throws HostError unless it is a curve
  void SetCurve(const IVGCurve& curve) const;
  IVGCurve DisplayCurve() const;  // a free copy of the outline as shown, for any type of shape
  void ConvertToCurves() const;
  IVGShapeRange BreakApart() const;

  // Replaces the shape by a picture of the same place and size, on a white ground.
  IVGShape ConvertToBitmap(double dpi) const;

  // Texts. These throw HostError for any other type of shape. Lines end with CR.
  std::string Text() const;
  void SetText(std::string_view text) const;
  // Replaces the characters of a VGTextRange, as far as the text has them.
  void ReplaceText(int start, int end, std::string_view text) const;
  std::optional<VGTextRange> TextSelection() const;  // the characters that the user has marked
  bool TextOverflows() const;                        // a paragraph text needs more than its frame
  bool FontHas(std::string_view letters) const;      // that in which the text is shown

  IVGFill Fill() const { return IVGFill(id_); }
  IVGOutline Outline() const { return IVGOutline(id_); }

  double Transparency() const;
  void SetTransparency(double percent) const;  // 0 is opaque; on a group it acts on all members
  std::string Hyperlink() const;
  void SetHyperlink(std::string_view address) const;

  // Centres this shape on a container, which must be no group, and shows only the part that lies
  // inside. From then on it moves, is copied and is deleted with the container. It adds nothing to
  // the container's box, and AllShapes leaves it out, so that no tool cuts it.
  void PutInside(const IVGShape& container) const;
  IVGShape Container() const;      // tests false when the shape lies in none
  IVGShapeRange Contents() const;  // of a container, front to back

  // Adds a live contour round a group, as its backmost member: what is done with the group is done
  // with its contour. An older one becomes a plain member. It also goes round what a fill covers
  // behind the gap of an outline, and keeps clear of lines that are too broad to be cut unless the
  // offset is as good as 0. Returns nothing where there is no area.
  std::optional<IVGShape> AddContour(VGSide side, double offset, VGCorner corner, int steps,
                                     const IVGColor& outline, const IVGColor& fill) const;
  bool HasEffect() const;
  IVGShape Effect() const;  // the live contour; tests false when there is none
  // Takes the live contour out of the group and lays it directly behind, as a plain curve or as a
  // group of its steps. Returns it followed by this shape.
  IVGShapeRange SeparateEffect() const;

  // Layers, groups and stacking.
  IVGLayer Layer() const;
  void MoveToLayer(const IVGLayer& layer) const;
  IVGShapeRange Members() const;  // of a group, front to back
  IVGShape ParentGroup() const;
  IVGShapeRange Ungroup(bool all = false) const;
  IVGShape Duplicate(double dx = 0, double dy = 0) const;
  void Delete() const;
  bool IsInFrontOf(const IVGShape& other) const;
  void PlaceBehind(const IVGShape& other) const;
  void BringToFront() const;  // of its layer or group

  void AddToSelection() const;
  void RemoveFromSelection() const;
  bool Selected() const;

  // An open path is never inside. A tolerance of -1 is that of a click, as for IVGCurve.
  VGPlace LocatePoint(double x, double y, double tolerance = -1) const;

  // Areas. This shape is the one that is cut; the result is empty when nothing is left of it.
  std::optional<IVGShape> Trim(const IVGShape& cutter, VGKeep keep) const;
  std::optional<IVGShape> Intersect(const IVGShape& area, VGKeep keep) const;
  std::optional<IVGShape> Contour(VGSide side, double offset, VGCorner corner, int steps = 1) const;
  void OutlineToShape() const;
  // Adds one curve directly behind the shape: all that the shape passes over on its way to a copy
  // moved by (vx, vy). In perspective the copy is shrunk by `depth` percent towards the vanishing
  // point, which lies at (vx, vy) from the centre of the shape's box.
  IVGShape Extrude(bool perspective, double vx, double vy, double depth) const;

  friend bool operator==(IVGShape, IVGShape) = default;

 private:
  ShapeId id_ = kNoShape;
};

// An ordered list of shapes. Place, size and turn refer to the box round all of them.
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
