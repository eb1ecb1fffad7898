// The picture of a page on screen. It is painted in pieces by other threads; what isn't ready yet
// is shown from earlier pictures, so that moving and zooming never wait.
#pragma once

#include <QColor>
#include <QImage>
#include <QObject>
#include <QPainter>
#include <QThreadPool>
#include <QTimer>
#include <atomic>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "drawing/binding/Desk.h"

// How the page lies on the screen, in the screen's own pixels.
struct ScreenPlace {
  double scale = 1;  // pixels for a millimetre
  QPoint origin;     // the page's lower left corner

  QPointF ToScreen(TNodeSimple point) const {
    return {origin.x() + point.X * scale, origin.y() - point.Y * scale};
  }
  TNodeSimple ToPage(QPointF pixel) const {
    return {(pixel.x() - origin.x()) / scale, (origin.y() - pixel.y()) / scale};
  }
  QRectF ToScreen(const TRectDbl& box) const {
    return {ToScreen(TNodeSimple{box.Left, box.Top}), ToScreen(TNodeSimple{box.Right, box.Bottom})};
  }
};

struct PageColors {
  QColor sheet = Qt::white;
  QColor around;
  QColor edge;
  friend bool operator==(const PageColors&, const PageColors&) = default;
};

class PagePainter : public QObject {
 public:
  explicit PagePainter(std::function<void()> onProgress);  // called as pieces get ready
  ~PagePainter() override;

  // `changed` lists the shapes that may differ from those shown before. Without a list, any may.
  // Returns whether one does: a tool that only reads the drawing leaves all as they were.
  bool Show(std::vector<PaintedShape> shapes, const TRectDbl& page,
            const std::optional<std::vector<ShapeId>>& changed);
  void SetColors(const PageColors& colors);

  // Paints what is ready by now. The painter is set up for the screen's own pixels.
  void Paint(QPainter& painter, const ScreenPlace& place, QSize size);
  void Finish();  // waits until the last picture asked for is complete

  const std::vector<PaintedShape>& Shapes() const { return scene_->shapes; }
  // The list stays when others are shown.
  std::shared_ptr<const std::vector<PaintedShape>> SharedShapes() const {
    return {scene_, &scene_->shapes};
  }

 private:
  struct Scene {
    std::vector<PaintedShape> shapes;
    std::vector<TRectDbl> boxes;  // with the outlines' width
    TRectDbl page;
    TRectDbl content;  // the page and all shapes
    PageColors colors;
  };
  using SceneRef = std::shared_ptr<const Scene>;

  // A part of the page at one scale. `area` counts in pixels from the page's lower left corner.
  struct Piece {
    QRect area;
    double scale = 1;
    QImage image;  // may be out of date until `valid`
    bool valid = false;
    std::shared_ptr<std::atomic<bool>> wanted;  // while it is being painted

    void Cancel();
  };
  using Pieces = std::map<std::pair<int, int>, Piece>;  // by row and column

  static QImage PaintPiece(const Scene& scene, const QRect& area, double scale,
                           const std::atomic<bool>& wanted);
  static void DrawScaled(QPainter& painter, const Piece& piece, const ScreenPlace& place,
                         QSize size);
  Piece& PieceAt(int row, int column);
  void PaintStandIn(QPainter& painter, const ScreenPlace& place, QSize size) const;
  void Request(Piece& piece, int priority);
  void ChangeScale(double scale);
  void RequestOverview();
  void DropFarPieces(const QRect& needed);
  void Invalidate(const std::vector<TRectDbl>& areas);

  std::function<void()> onProgress_;
  SceneRef scene_;
  double scale_ = 0;
  Pieces pieces_;
  Pieces former_;   // of the scale before
  Piece overview_;  // the whole content, small
  QTimer zooming_;  // runs while the scale changes from picture to picture
  QThreadPool pool_;
};
