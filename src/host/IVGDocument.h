// The application that shows the drawing, the document, its pages and layers. Numbers are in the
// document's unit.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "host/IVGShape.h"
#include "host/VGTypes.h"

class IVGLayer {
 public:
  IVGLayer() = default;
  explicit IVGLayer(ShapeId id) : id_(id) {}
  explicit operator bool() const { return id_ != kNoShape; }
  ShapeId Id() const { return id_; }

  std::string Name() const;
  int Index() const;
  void Activate() const;
  IVGShapeRange Shapes() const;  // directly on the layer, front to back

  // New shapes land in front, with a thin black outline and no fill, and leave the selection alone.
  IVGShape CreateCurve(const IVGCurve& curve) const;
  IVGShape CreateLine(double x1, double y1, double x2, double y2) const;
  IVGShape CreateRectangle(double x1, double y1, double x2, double y2, int roundness = 0) const;
  IVGShape CreateEllipse(double x, double y, double rx, double ry = 0) const;
  IVGShape CreateText(double x, double y, std::string_view text, std::string_view font = {},
                      double points = 0) const;

  friend bool operator==(IVGLayer, IVGLayer) = default;

 private:
  ShapeId id_ = kNoShape;
};

class IVGPage {
 public:
  IVGPage() = default;
  explicit IVGPage(ShapeId id) : id_(id) {}
  explicit operator bool() const { return id_ != kNoShape; }
  ShapeId Id() const { return id_; }

  int Index() const;
  TRectDbl Box() const;
  VGList<IVGLayer> Layers() const;
  IVGLayer EnsureLayer(std::string_view name) const;  // made in front when missing
  void Activate() const;

  friend bool operator==(IVGPage, IVGPage) = default;

 private:
  ShapeId id_ = kNoShape;
};

// The open document. There is one at a time: the reference is empty and means that one.
class IVGDocument {
 public:
  ShapeId Id() const;  // differs for every document that is opened
  VGUnit Unit() const;
  void SetUnit(VGUnit unit) const;
  VGReferencePoint ReferencePoint() const;
  void SetReferencePoint(VGReferencePoint point) const;
  VGUnit RulerUnit() const;
  double Scale() const;  // 1: not scaled
  std::string FileName() const;

  // One named group is one undo step, also when nothing happens inside it. Never nested.
  void BeginUndoGroup(std::string_view name) const;
  void EndUndoGroup() const;
  void CancelUndoGroup() const;  // as if it had never begun
  void Undo(int steps = 1) const;
  // Steps are named by numbers that no other step of any document has; 0 means none.
  std::uint64_t NewestStep() const;
  std::uint64_t StepJustMade() const;  // 0 once it was taken back, or another group was opened

  IVGShapeRange Selection() const;  // the shape selected last comes first
  void ClearSelection() const;
  IVGShapeRange SelectableShapes() const;
  VGList<IVGPage> Pages() const;
  IVGPage ActivePage() const;
  IVGLayer ActiveLayer() const;

  void ExportSelection(const std::filesystem::path& file, VGFilter filter) const;
  // None: the user pressed Escape.
  std::optional<TNodeSimple> WaitForClick() const;
  std::optional<TRectDbl> WaitForDrag() const;  // sides may be 0
};

class IVGApplication {
 public:
  std::optional<IVGDocument> ActiveDocument() const;
  bool Optimization() const;
  void SetOptimization(bool on) const;  // while on, nothing is painted; reads stay right
  void Redraw() const;
};

// None while there is no application to talk to; the next call tries again.
std::optional<IVGApplication> HostApplication();

// The open document. Throws HostError when there is none.
IVGDocument ActiveDocument();
