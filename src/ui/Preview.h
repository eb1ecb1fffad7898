// The picture of shapes in a tool window. The wheel zooms about the mouse, dragging pans, buttons
// in the corner do for those without a wheel, and where the tool allows it the left button drags
// single shapes.
//
//   preview->Show(shapes);
//   preview->SetOverlay([&](QPainter& painter) { preview->DrawMarker(painter, node, 5); });
//   preview->OnClick = [&](const PreviewMouse& mouse) { Pick(preview->ShapeAt(mouse.point, 5)); };
//
// Shapes are in millimetres, y up. Whatever the theme, they lie on white, like paper.
#pragma once

#include <QPainterPath>
#include <QPixmap>
#include <QRegion>
#include <QWidget>
#include <functional>
#include <optional>
#include <vector>

#include "model/Color.h"
#include "model/ShapesClass.h"

struct PreviewPen {
  Rgb color;
  int width = 1;  // pixels
};

struct PreviewPath {
  TNodeSimpleArr Nodes;  // the start, then two control points and the end of every segment
  double CircleD = 0;    // above 0: a filled disc about the only node
  PreviewPen Pen;
  bool Enabled = true;
  int Tag = 0;  // the tool's own
};

struct PreviewShape {
  std::vector<PreviewPath> Path = {};
  bool Selectable = false;       // The left button can drag the shape.
  std::optional<Rgb> Fill = {};  // A filled shape is hit anywhere inside, others on their lines.
  int ShapeIndex = 0;            // It is the tool's own number. Below 0 the shape is never hit.
  bool Selected = false;         // The left button selects the shape that it presses, alone.
};

PreviewPath PathForPreview(const TZelkOnePath& path, PreviewPen pen);
PreviewPath DiscForPreview(TNodeSimple centre, double diameter, Rgb color);

using PenRule = std::function<PreviewPen(const TZelkOneShape&, const TZelkOnePath&)>;
PenRule PenOfShape(ColorRule rule = ColorRule::kFillFirst);

struct PreviewMouse {
  TNodeSimple point;
  Qt::MouseButton button = Qt::NoButton;
  Qt::KeyboardModifiers modifiers;
};

struct PreviewHit {
  int shape = -1;  // none
  int path = -1;
  explicit operator bool() const { return shape >= 0; }
};

class TZelkPreviewImage : public QWidget {
 public:
  explicit TZelkPreviewImage(QWidget* parent = nullptr);

  // What is shown, back to front. Call Refresh after a change, of one shape or of all. The latter
  // takes the dragged shape from the mouse.
  std::vector<PreviewShape> Shapes;
  virtual std::size_t ShownCount() const { return Shapes.size(); }  // A picture may paint its own.
  void Refresh();
  void Refresh(int shape);
  void Add(const TZelkShapes& shapes, const PenRule& pen = PenOfShape());
  void Show(const TZelkShapes& shapes, const PenRule& pen = PenOfShape());  // replaces and fits
  // As Show, but the view stays where the user has zoomed or panned it.
  void Replace(const TZelkShapes& shapes, const PenRule& pen = PenOfShape());

  // Shows everything, also when the window's size changes, until the user zooms or pans.
  void Fit();
  void Zoom(double factor, QPointF about);
  void Pan(QPoint way);
  double ZoomStep = 1.5;  // of one notch of the wheel
  int RoomBelow = 0;      // pixels that Fit leaves to the overlay

  double Koeff() const { return scale_; }  // pixels in a millimetre
  QPointF ToPixel(TNodeSimple point) const;
  TNodeSimple ToModel(QPointF pixel) const;
  TNodeSimple MousePoint() const { return mousePoint_; }

  // The shape whose outline passes nearest, within so many pixels, or whose filled area holds the
  // point; or, by boxes, of the shapes whose box holds the point the one with the nearest node.
  PreviewHit ShapeAt(TNodeSimple point, double pixels, bool onlySelectable = false) const;
  bool SelectByOutline = true;
  bool DrawBounds = false;  // Eight black squares stand round each shape that is Selected.

  int SelectedShape() const { return selected_; }  // while the button holds it; -1: none
  bool Moved() const { return moved_; }            // since the button was pressed
  void LetGo();                                    // as if the button were released
  static void EndShapeDrag();                      // in whatever preview the user drags a shape

  // Painted over the shapes, in pixels, at every painting; call update() when it changes.
  void SetOverlay(std::function<void(QPainter&)> overlay);
  void DrawMarker(QPainter& painter, TNodeSimple point, int diameter,
                  const QColor& fill = Qt::white) const;

  // A press with Ctrl neither pans nor takes a shape: the drag is the tool's. OnMove hears of every
  // movement, after a dragged shape has followed. A click is a release before the mouse has moved
  // as far as the system's drag distance; it counts where the button was pressed.
  std::function<void(const PreviewMouse&)> OnPress, OnMove, OnRelease, OnClick, OnDoubleClick;
  // Escape has ended a drag, which the tool takes back. No OnRelease follows.
  std::function<void()> OnCancel;

  QSize sizeHint() const override { return {400, 400}; }
  QSize minimumSizeHint() const override { return {200, 150}; }

 protected:
  void SetView(double scale, QPointF origin);  // for a picture that chooses its own

  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void enterEvent(QEnterEvent* event) override;
  void leaveEvent(QEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  // A run of segments. Short runs are painted faster, and those out of sight are left out.
  struct Piece {
    std::size_t path = 0;
    std::size_t first = 0, last = 0;  // of the path's nodes
    TRectDbl box;
  };
  struct Prepared {
    TRectDbl box = TRectDbl::Empty();
    std::vector<Piece> pieces;
    QPainterPath area;  // of a filled shape
    int pen = 1;        // the widest
  };

  void MakeZoomPanel();
  void Tell(const std::function<void(const PreviewMouse&)>& handler, const QMouseEvent& event);
  const Prepared& Ready(std::size_t shape) const;
  void MarkDirty(int shape);
  void ShowAll();
  void MoveSelected(TNodeSimple way);
  QRect PixelsOf(const TRectDbl& box, int pen) const;
  void UpdatePicture();
  void PaintShapes(QPainter& painter, const QRect& area) const;
  void PaintBounds(QPainter& painter) const;
  void TakeShapeAt(TNodeSimple point);
  void CancelDrag();

  PreviewHit OutlineAt(TNodeSimple point, double tolerance, bool onlySelectable) const;
  PreviewHit BoxAt(TNodeSimple point, double tolerance, bool onlySelectable) const;

  mutable std::vector<Prepared> prepared_;  // for each shape; no pieces until it is prepared
  double scale_ = 1;
  QPointF origin_;  // where (0, 0) lies
  bool fits_ = true;
  QPixmap picture_;
  QRegion dirty_;  // parts of the picture that are out of date

  QWidget* zoomPanel_;  // seen while the mouse is here
  std::function<void(QPainter&)> overlay_;
  TNodeSimple mousePoint_;
  QPointF pressed_;
  QPoint last_;
  bool panning_ = false;
  bool moved_ = false;
  bool cancelled_ = false;  // until the button is released
  int selected_ = -1;
};
