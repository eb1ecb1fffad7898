#include "output/plot/MediaView.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>

#include "ui/Form.h"
#include "ui/Settings.h"

namespace output {

namespace {

constexpr int kBorder = 25;  // pixels left round the sheet, both sides together

// Light colours are darkened, so that they can be seen on the white sheet.
QColor PenColor(int packed) {
  constexpr int kLightestGray = 150;
  const auto [red, green, blue] = UnpackColor(packed);
  const int gray = std::max(qGray(red, green, blue), kLightestGray);
  return QColor(red, green, blue).darker(100 * gray / kLightestGray);
}

// Thin lines side by side make a wide one, many times faster than a wide pen does.
void Underlay(QPainter& painter, const QPainterPath& path, const QColor& color, double width) {
  const double aside = (width - 1) / 2;
  painter.setPen(color);
  for (const QPointF shift : {QPointF(aside, 0), {-aside, 0}, {0, aside}, {0, -aside}}) {
    painter.drawPath(path.translated(shift));
  }
}

class TPlotPreviewFm : public TForm {
 public:
  TPlotPreviewFm(const PlotJob& job, const MediaSheet& sheet, std::vector<Travel> way)
      : TForm({}, {.saveOn = SaveOn::kNever, .size = {1000, 500}}),
        scroll_(Fill("ScrollBox1", new QScrollArea)),
        image_(new MediaView(job)) {
    image_->setObjectName("Image1");
    image_->DrawMediaPreview(sheet);
    image_->DrawKnifeWay(std::move(way));
    scroll_->setWidget(image_);
    scroll_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scroll_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    scroll_->viewport()->installEventFilter(this);
    Buttons(OK.Named("Button1"));
  }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    if (object == scroll_->viewport() && event->type() == QEvent::Resize) FitImage();
    return TForm::eventFilter(object, event);
  }

 private:
  // The cutting begins at the lower end, so that is shown first.
  void FitImage() {
    constexpr double kHighest = 16000;  // pixels; a narrow roll of 25 m would take gigabytes
    const QSize room = scroll_->viewport()->size();
    const TNodeSimple sheet = image_->Sheet().Size();
    const double height = std::min(room.width() / sheet.X * sheet.Y, kHighest);
    image_->resize(room.width(), std::max(room.height(), static_cast<int>(Round(height))));
    QScrollBar* bar = scroll_->verticalScrollBar();
    bar->setMaximum(image_->height() - room.height());
    bar->setValue(bar->maximum());
  }

  QScrollArea* scroll_;
  MediaView* image_;
};

}  // namespace

void MediaView::DrawMediaPreview(const MediaSheet& sheet) {
  sheet_ = sheet;
  knifeWay_.clear();
  Redraw();
}

void MediaView::DrawKnifeWay(std::vector<Travel> way) {
  knifeWay_ = std::move(way);
  Redraw();
}

void MediaView::Redraw() {
  if (!drags_) size_ = sheet_.Size();
  const double scale =
      std::min(std::max(width() - kBorder, 1) / size_.X, std::max(height() - kBorder, 1) / size_.Y);
  SetView(scale, QPointF(width() - scale * size_.X, height() + scale * size_.Y) / 2);
  image_ = {};
  update();
}

void MediaView::paintEvent(QPaintEvent*) {
  if (image_.isNull()) {
    image_ = QImage(size() * devicePixelRatio(), QImage::Format_RGB32);
    image_.setDevicePixelRatio(devicePixelRatio());
    QPainter painter(&image_);
    PaintSheet(painter);
    painter.setRenderHint(QPainter::Antialiasing, !drags_);
    for (const TCMXColorOneRec& color : job_.PlotColorOrder) {
      if (!color.Enable) continue;
      if (drags_) {
        PaintBoxes(painter, color);
      } else {
        for (const int record : color.Shape) PaintCurve(painter, job_.PlotRecords[record]);
      }
    }
    PaintKnifeWay(painter);
  }
  QPainter(this).drawImage(0, 0, image_);
}

QRectF MediaView::InPixels(const TRectDbl& box) const {
  return {ToPixel({box.Left, box.Top}), ToPixel({box.Right, box.Bottom})};
}

void MediaView::PaintSheet(QPainter& painter) const {
  constexpr QColor kGround(0x88, 0x88, 0x88), kShadow(0x55, 0x55, 0x55);
  constexpr int kShadowWidth = 5, kOriginSide = 5;  // pixels
  const QRectF sheet = InPixels(MakeRect({}, size_)).adjusted(-1, -1, 1, 1);
  painter.fillRect(rect(), kGround);
  painter.fillRect(sheet.translated(kShadowWidth, kShadowWidth), kShadow);
  painter.fillRect(sheet, Qt::white);
  painter.setPen(Qt::black);
  painter.drawRect(sheet);
  painter.drawRect(rect().adjusted(0, 0, -1, -1));
  const double originLeft = sheet_.OriginOnTheRight() ? sheet.right() : sheet.left() - kOriginSide;
  painter.fillRect(QRectF(originLeft, sheet.bottom(), kOriginSide, kOriginSide), Qt::red);
}

void MediaView::PaintBoxes(QPainter& painter, const TCMXColorOneRec& color) const {
  QList<QRect> boxes;
  for (const int record : color.Shape) {
    boxes << InPixels(sheet_.Place(job_.PlotRecords[record].PointRect)).toRect();
  }
  painter.setPen(PenColor(color.Color));
  painter.drawRects(boxes);
}

// Duplicates lie on black, what sticks out of the media on red.
void MediaView::PaintCurve(QPainter& painter, const TCMXOneRecord& record) const {
  const auto node = [&](std::size_t i) { return ToPixel(sheet_.Place(record.Node[i])); };
  QPainterPath path(node(0));
  for (std::size_t i = 3; i < record.Node.size(); i += 3) {
    path.cubicTo(node(i - 2), node(i - 1), node(i));
  }
  if (record.SbpIsDuplicate) Underlay(painter, path, Qt::black, 2);
  if (!sheet_.Holds(record.PointRect)) Underlay(painter, path, Qt::red, 3);
  painter.setPen(PenColor(record.Color()));
  painter.drawPath(path);
}

void MediaView::PaintKnifeWay(QPainter& painter) const {
  constexpr double kHeadLength = 6, kHeadAngle = 25;  // pixels, degrees
  const auto pixel = [&](TCMXPoint point) {
    return ToPixel(sheet_.FromPlotter(Millimetres(point)));
  };
  QList<QLineF> ways, heads;
  for (const auto& [from, to] : knifeWay_) {
    ways << QLineF(pixel(from), pixel(to));
    const QLineF back(pixel(to), pixel(from));
    const double length = std::min(kHeadLength, back.length());
    for (const double side : {-kHeadAngle, kHeadAngle}) {
      heads << QLineF::fromPolar(length, back.angle() + side).translated(back.p1());
    }
  }
  painter.setPen(QPen(Qt::red, 1, Qt::DashLine));
  painter.drawLines(ways);
  painter.setPen(Qt::red);
  painter.drawLines(heads);
}

void MediaView::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !OnDragBegin) return;
  press_ = event->position();
  OnDragBegin();
}

void MediaView::mouseMoveEvent(QMouseEvent* event) {
  if (!press_) return;
  if (event->buttons() == Qt::NoButton) {  // A window that opened meanwhile has taken the release.
    EndDrag();
    return;
  }
  const QPointF moved = event->position() - *press_;
  drags_ = drags_ || moved.manhattanLength() >= QApplication::startDragDistance();
  if (!drags_) return;
  const TNodeSimple way = ToModel(event->position()) - ToModel(*press_);
  OnDrag({std::nearbyint(way.X), std::nearbyint(way.Y)});
}

void MediaView::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::RightButton && OnMenu && !press_) OnMenu(ToModel(event->position()));
  if (event->button() == Qt::LeftButton) EndDrag();
}

bool MediaView::EndDrag() {
  press_.reset();
  if (!std::exchange(drags_, false)) return false;
  DrawMediaPreview(sheet_);
  return true;
}

void MediaView::wheelEvent(QWheelEvent* event) { event->ignore(); }

void ShowEnlargedPreview(const PlotJob& job, const MediaSheet& sheet, std::vector<Travel> way) {
  TPlotPreviewFm(job, sheet, std::move(way)).Run();
}

}  // namespace output
