// Shows the open page and takes the mouse: selecting, moving, zooming, and the clicks that tools
// ask for.
#pragma once

#include <QEventLoop>
#include <QPainterPath>
#include <QWidget>
#include <functional>
#include <optional>
#include <string>
#include <unordered_set>

#include "desk/PagePainter.h"

class PageView : public QWidget {
 public:
  enum class Pointer { kShapes, kNodes };

  explicit PageView(QWidget* parent = nullptr);

  void ShowDrawing();    // paints only what has changed
  void ShowWholePage();  // as large as the window allows
  void ShowSelection();
  void ZoomBy(double factor);  // about the middle
  double PixelsPerMillimetre() const;
  TRectDbl VisibleArea() const;

  void SetPointer(Pointer pointer);
  Pointer CurrentPointer() const { return pointer_; }
  bool HasNodesSelected() const;  // of the curve whose nodes are shown
  void LeaveNodes();              // Unseen, they must not be selected: tools would change them.

  // Wait for the user, who may also zoom and pan meanwhile. None: Escape.
  std::optional<TNodeSimple> WaitForClick();
  std::optional<TRectDbl> WaitForDrag();
  bool IsWaiting() const { return question_ != nullptr; }
  void EndWaiting();            // as Escape does
  double PickDistance() const;  // between a line and a click that means it, in mm

  const TRectDbl& SelectionBox() const { return selection_.box; }  // empty: nothing is selected
  void FinishPainting() { painter_.Finish(); }                     // for pictures of the window

  std::function<void()> onDrawingShown;  // after a change, also of the selection
  std::function<void(TNodeSimple)> onMouseMoved;
  std::function<void()> onZoomed;
  std::function<void()> onPointerChanged;
  std::function<void()> onTextChosen;          // by a double click
  std::function<void(const QString&)> onHint;  // what the user is asked for; empty when it is done

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  void changeEvent(QEvent* event) override;

 private:
  // What the mouse does between press and release. Points are in the screen's own pixels.
  struct Gesture {
    enum Kind { kNone, kPan, kFrame, kMove, kClick } kind = kNone;
    QPointF start;
    QPointF now;
    bool moved = false;  // far enough to be meant
    bool adds = false;   // Shift
    bool twice = false;  // begun by a double click
  };
  struct SelectionLook {
    TRectDbl box = TRectDbl::Empty();
    std::unordered_set<ShapeId> all;  // with the members of groups
    QPainterPath frames;              // of groups: their outlines would hide what they enclose
    QPainterPath shapes;              // outlines; left out when there are too many
    QPainterPath members;             // of groups, seen while they are moved
    ShapeId curve = kNoShape;         // the only shape selected, when it is a curve
    CurveRef nodes;
  };
  struct Question {
    bool drag = false;
    QString hint;
    std::optional<TRectDbl> answer;
    QEventLoop loop;
  };

  QPointF Pixel(QPointF position) const { return position * devicePixelRatio(); }
  QSize PixelSize() const;
  TNodeSimple PageOffset() const;  // how far the selection is being moved
  TRectDbl GestureFrame() const;
  void SetPlace(double scale, QPointF origin);
  void ShowBox(const TRectDbl& box);
  void ReadSelection();
  void ShowPageAndShapes();
  bool IsInSight(const PaintedShape& shape) const;
  bool SeesChangeBesideSelection(const std::vector<ShapeId>& changed) const;
  bool SeesFillOfOne(const std::vector<PaintedShape>& shapes,
                     const std::vector<PaintedShape>& others) const;
  void KeepSelectionInSight(const TRectDbl& before, const std::vector<PaintedShape>& former,
                            bool seesOtherChange);
  void ReadColors();

  void Begin(Gesture::Kind kind, const QMouseEvent& event);
  void EndGesture();
  void PressOnPage(const QMouseEvent& event);
  void OpenSelected();
  void EndFrame();
  void SelectNodesIn(const TRectDbl& frame, bool add);
  void MoveSelection(TNodeSimple offset);

  std::optional<TRectDbl> Ask(bool drag);
  void AnswerQuestion();

  void PaintGuidelines(QPainter& painter) const;
  void PaintSelection(QPainter& painter) const;
  void PaintNodes(QPainter& painter) const;
  void PaintHint(QPainter& painter) const;

  PagePainter painter_;
  ScreenPlace place_;
  std::optional<TRectDbl> fitted_;  // fills the view, also after its size changed
  std::uint64_t revision_ = 0;
  ShapeId page_ = kNoShape;
  std::vector<VGGuideline> guidelines_;
  SelectionLook selection_;
  Pointer pointer_ = Pointer::kShapes;
  Gesture gesture_;
  TNodeSimple keyOffset_;  // arrow keys held down
  Question* question_ = nullptr;
  bool answered_ = false;  // The last press has answered the question of a tool.
};
