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

class IVGPage;

class IVGLayer {
 public:
  IVGLayer() = default;
  explicit IVGLayer(ShapeId id) : id_(id) {}
  explicit operator bool() const { return id_ != kNoShape; }
  ShapeId Id() const { return id_; }

  std::string Name() const;
  int Index() const;
  IVGPage Page() const;
  void Activate() const;
  IVGShapeRange Shapes() const;  // directly on the layer, front to back
  // Moves this layer to the page of the other one, directly in front of it. A page that loses its
  // last layer gets a new, empty one.
  void MoveTo(const IVGLayer& other) const;

  // New shapes land in front, with a thin black outline and no fill, and leave the selection alone.
  // Texts are black and have no outline, which would make small ones hard to read.
  // Where this layer is hidden or locked, they land on another one of its name, made when missing.
  IVGShape CreateCurve(const IVGCurve& curve) const;
  IVGShape CreateLine(double x1, double y1, double x2, double y2) const;
  // The roundness is in percent: at 100 the corners meet in the middle of the shorter sides.
  IVGShape CreateRectangle(double x1, double y1, double x2, double y2, int roundness = 0) const;
  IVGShape CreateEllipse(double x, double y, double rx, double ry = 0) const;
  IVGShape CreateText(double x, double y, std::string_view text, std::string_view font = {},
                      double points = 0) const;
  // The text wraps in its frame, which is the shape's box: SetSize changes the frame and keeps the
  // size of the letters. Lines that don't fit are shown below the frame.
  IVGShape CreateParagraphText(const TRectDbl& frame, std::string_view text,
                               double points = 0) const;
  // A closed sector of the type Ellipse, counter-clockwise from one angle to the other.
  IVGShape CreatePie(double x, double y, double radius, double from, double to) const;
  // An open curve of even pitch that runs counter-clockwise from the centre to (x + radius, y).
  IVGShape CreateSpiral(double x, double y, double radius, int turns) const;
  // A group of extension lines, a line with arrowheads and a text, centred on `textCentre`, that
  // tells the distance of the two points. Lines and arrowheads grow with the text; 0 points are 12.
  IVGShape CreateDimension(TNodeSimple first, TNodeSimple second, TNodeSimple textCentre,
                           VGUnit unit, double points = 0) const;
  // Adds a picture (PNG, JPEG, BMP) in its own resolution, or else 96 dpi, or the first page of a
  // drawing as one group, in the middle of the page. `leftOut` receives a sentence for the user on
  // what of a drawing can't be shown.
  IVGShape Import(const std::filesystem::path& file, std::string* leftOut = nullptr) const;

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
  IVGShapeRange SelectableShapes() const;             // on layers that are shown and not locked
  void Activate() const;
  std::string Name() const;
  void SetName(std::string_view name) const;
  void Delete() const;  // with all that lies on it; throws HostError for the only page

  friend bool operator==(IVGPage, IVGPage) = default;

 private:
  ShapeId id_ = kNoShape;
};

// The open document. Only one is open at a time, so this reference needs to hold nothing.
class IVGDocument {
 public:
  ShapeId Id() const;  // differs for every document that is opened
  VGUnit Unit() const;
  void SetUnit(VGUnit unit) const;
  VGReferencePoint ReferencePoint() const;
  void SetReferencePoint(VGReferencePoint point) const;
  VGUnit RulerUnit() const;
  double Scale() const;  // of the drawing to the real thing; 1 when it is not scaled
  std::string FileName() const;

  // One named group is one undo step, also when nothing happens inside it. Never nested.
  void BeginUndoGroup(std::string_view name) const;
  void EndUndoGroup() const;
  void CancelUndoGroup() const;  // takes the open group back and leaves no step
  void Undo(int steps = 1) const;
  // Steps are named by numbers that no other step of any document has; 0 means none.
  std::uint64_t NewestStep() const;
  std::uint64_t StepJustMade() const;  // 0 once it was taken back, or another group was opened

  // What the user sees selected: the part that lies on the open page. Whatever changes, deletes or
  // exports the selection takes this. The shape selected last comes first.
  IVGShapeRange Selection() const;
  IVGShapeRange SelectionOnAllPages() const;  // as a search leaves it, for counting and measuring
  void ClearSelection() const;                // on all pages
  IVGShapeRange SelectableShapes() const;     // of all pages
  VGList<IVGPage> Pages() const;
  IVGPage ActivePage() const;
  IVGLayer ActiveLayer() const;
  IVGPage InsertPage(const IVGPage& after, double width, double height) const;  // not activated
  std::vector<VGGuideline> Guidelines() const;

  // `width` and `height` are the pixels of a BMP file. They cover exactly the selection's box, and
  // show the selected shapes alone on a white ground.
  void ExportSelection(const std::filesystem::path& file, VGFilter filter, int width = 0,
                       int height = 0) const;
  // These return nothing when the user presses Escape.
  std::optional<TNodeSimple> WaitForClick() const;
  std::optional<TRectDbl> WaitForDrag() const;  // sides may be 0
};

class IVGApplication {
 public:
  std::optional<IVGDocument> ActiveDocument() const;
  bool Optimization() const;
  void SetOptimization(bool on) const;  // while on, nothing is painted; reads stay right
  void Redraw() const;
  TRectDbl VisibleArea() const;               // the part of the drawing that the window shows
  std::vector<VGPageSize> PageSizes() const;  // the usual ones, always in the same order
};

// Returns nothing while there is no application to talk to; the next call tries again.
std::optional<IVGApplication> HostApplication();

// The open document. Throws HostError when there is none.
IVGDocument ActiveDocument();
