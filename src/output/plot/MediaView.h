// The picture of the media with the job on it. It always shows the whole sheet; the left button
// drags the job.
#pragma once

#include <QImage>

#include "output/plot/Layout.h"
#include "output/plot/Plot.h"
#include "ui/Preview.h"

namespace output {

class MediaView : public TZelkPreviewImage {
 public:
  explicit MediaView(const PlotJob& job) : job_(job) {}

  void DrawMediaPreview(const MediaSheet& sheet);  // It also takes away the knife's way.
  void DrawKnifeWay(std::vector<Travel> way);
  const MediaSheet& Sheet() const { return sheet_; }
  std::size_t ShownCount() const override { return EnabledRecords(job_.PlotColorOrder).size(); }

  // While the job is dragged, the sheet keeps its size and only boxes are drawn. A press that moves
  // less than the system's drag distance drags nothing.
  std::function<void()> OnDragBegin;
  std::function<void(TNodeSimple way)> OnDrag;  // in whole millimetres since the beginning
  std::function<void(TNodeSimple point)> OnMenu;
  bool EndDrag();  // as if the button were released; false: nothing was dragged

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { Redraw(); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
  void wheelEvent(QWheelEvent* event) override;
  void enterEvent(QEnterEvent*) override {}  // there is no zoom, so there are no buttons for it

 private:
  void Redraw();
  QRectF InPixels(const TRectDbl& box) const;
  void PaintSheet(QPainter& painter) const;
  void PaintBoxes(QPainter& painter, const TCMXColorOneRec& color) const;
  void PaintCurve(QPainter& painter, const TCMXOneRecord& record) const;
  void PaintKnifeWay(QPainter& painter) const;

  const PlotJob& job_;
  MediaSheet sheet_;
  TNodeSimple size_{1, 1};  // of the sheet as it is drawn
  std::vector<Travel> knifeWay_;
  std::optional<QPointF> press_;  // while the button is held
  bool drags_ = false;
  QImage image_;  // null when it is out of date
};

// A window that shows the media as wide as it can, with the knife's way.
void ShowEnlargedPreview(const PlotJob& job, const MediaSheet& sheet, std::vector<Travel> way);

}  // namespace output
