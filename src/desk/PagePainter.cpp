#include "desk/PagePainter.h"

#include <QCoreApplication>
#include <algorithm>
#include <unordered_set>

#include "drawing/Paint.h"
#include "drawing/PrintedLines.h"
#include "ui/QtValues.h"

namespace {

constexpr int kPieceSide = 512;
constexpr int kOverviewSide = 1024;
constexpr std::size_t kMostDirtyAreas = 64;
constexpr int kFirst = 1000;  // the overview, which stands in for all that isn't ready

// Pixels far beyond the screen are all the same.
int Floor(double value) { return static_cast<int>(std::floor(std::clamp(value, -1e9, 1e9))); }

TRectDbl PaintedBox(const PaintedShape& shape) {
  const OutlineStyle& outline = shape.outline;
  if (outline.type == VGOutlineType::None) return shape.box;
  const double arrow = outline.startArrow || outline.endArrow ? kArrowLength + kArrowWidth : 0;
  return Widened(shape.box, std::max(outline.width * arrow, ReachOf(outline)));
}

// In pixels from the page's lower left corner, y down, with a pixel round it.
QRect PixelsOf(const TRectDbl& box, double scale) {
  return QRect(QPoint(Floor(box.Left * scale) - 1, Floor(-box.Top * scale) - 1),
               QPoint(Floor(box.Right * scale) + 2, Floor(-box.Bottom * scale) + 2));
}

}  // namespace

void PagePainter::Piece::Cancel() {
  if (wanted) *wanted = false;
  wanted.reset();
}

PagePainter::PagePainter(std::function<void()> onProgress)
    : onProgress_(std::move(onProgress)), scene_(std::make_shared<Scene>()) {
  zooming_.setSingleShot(true);
  zooming_.setInterval(40);
  connect(&zooming_, &QTimer::timeout, this, [this] { onProgress_(); });
  pool_.setMaxThreadCount(std::max(1, QThread::idealThreadCount() - 1));  // one for the window
}

PagePainter::~PagePainter() {
  for (auto& [place, piece] : pieces_) piece.Cancel();
  overview_.Cancel();
  pool_.clear();
  pool_.waitForDone();
}

bool PagePainter::Show(std::vector<PaintedShape> shapes, const TRectDbl& page,
                       const std::optional<std::vector<ShapeId>>& changed) {
  auto scene = std::make_shared<Scene>();
  scene->page = page;
  scene->content = page;
  scene->colors = scene_->colors;
  scene->boxes.reserve(shapes.size());
  for (const PaintedShape& shape : shapes) {
    scene->boxes.push_back(PaintedBox(shape));
    scene->content.Grow(scene->boxes.back());
  }
  scene->shapes = std::move(shapes);

  std::vector<TRectDbl> areas;
  if (changed && page == scene_->page) {
    const std::unordered_set<ShapeId> ids(changed->begin(), changed->end());
    const auto add = [&](const Scene& one) {
      for (std::size_t i = 0; i < one.shapes.size(); ++i) {
        if (ids.contains(one.shapes[i].id)) areas.push_back(one.boxes[i]);
      }
    };
    add(*scene_);
    add(*scene);
  } else {
    areas.push_back(scene_->content);
    areas.push_back(scene->content);
  }
  const bool differs = scene->shapes != scene_->shapes;
  scene_ = std::move(scene);
  Invalidate(areas);
  return differs;
}

void PagePainter::SetColors(const PageColors& colors) {
  if (colors == scene_->colors) return;
  auto scene = std::make_shared<Scene>(*scene_);
  scene->colors = colors;
  scene_ = std::move(scene);
  for (auto& [place, piece] : pieces_) piece.Cancel();
  pieces_.clear();
  former_.clear();
  overview_.Cancel();
  overview_ = {};
}

void PagePainter::Invalidate(const std::vector<TRectDbl>& areas) {
  if (areas.empty()) return;
  TRectDbl all = TRectDbl::Empty();
  for (const TRectDbl& area : areas) all.Grow(area);
  const bool onlyAll = areas.size() > kMostDirtyAreas;
  for (auto& [place, piece] : pieces_) {
    const auto touched = [&](const TRectDbl& area) {
      return PixelsOf(area, piece.scale).intersects(piece.area);
    };
    if (!touched(all)) continue;
    if (!onlyAll && std::none_of(areas.begin(), areas.end(), touched)) continue;
    piece.Cancel();
    piece.valid = false;
  }
  former_.clear();
  overview_.Cancel();
  overview_.valid = false;
}

QImage PagePainter::PaintPiece(const Scene& scene, const QRect& area, double scale,
                               const std::atomic<bool>& wanted) {
  QImage image(area.size(), QImage::Format_RGB32);
  image.fill(scene.colors.around);
  QPainter painter(&image);
  painter.translate(-area.topLeft());
  painter.scale(scale, -scale);
  QPen edge(scene.colors.edge, 1);
  edge.setCosmetic(true);
  painter.setPen(edge);
  painter.setBrush(scene.colors.sheet);
  painter.drawRect(RectOf(scene.page));
  painter.setRenderHint(QPainter::Antialiasing);
  const double margin = 1 / scale;
  const TRectDbl seen{area.left() / scale - margin, -area.top() / scale + margin,
                      area.right() / scale + margin, -area.bottom() / scale - margin};
  for (std::size_t i = 0; i < scene.shapes.size(); ++i) {
    if (!RectsOverlap(seen, scene.boxes[i])) continue;
    if (!wanted) return {};
    PaintShape(painter, scene.shapes[i]);
  }
  return image;
}

void PagePainter::Request(Piece& piece, int priority) {
  if (piece.valid || piece.wanted) return;
  piece.wanted = std::make_shared<std::atomic<bool>>(true);
  // The piece may be gone when its picture is ready: `wanted` tells it apart.
  const auto deliver = [this, wanted = piece.wanted](QImage image) {
    const auto take = [&](Piece& candidate) {
      if (candidate.wanted != wanted) return false;
      candidate.image = std::move(image);
      candidate.valid = true;
      candidate.wanted.reset();
      return true;
    };
    const bool taken = take(overview_) || std::any_of(pieces_.begin(), pieces_.end(),
                                                      [&](auto& p) { return take(p.second); });
    if (taken) onProgress_();
  };
  pool_.start(
      [this, deliver, scene = scene_, area = piece.area, scale = piece.scale,
       wanted = piece.wanted] {
        if (!*wanted) return;
        QImage image = PaintPiece(*scene, area, scale, *wanted);
        if (!*wanted) return;
        QMetaObject::invokeMethod(
            this, [deliver, image = std::move(image)] { deliver(image); }, Qt::QueuedConnection);
      },
      priority);
}

void PagePainter::ChangeScale(double scale) {
  // A half painted picture is worse than the one before it.
  const bool complete =
      !pieces_.empty() && std::none_of(pieces_.begin(), pieces_.end(),
                                       [](const auto& one) { return one.second.image.isNull(); });
  for (auto& [place, piece] : pieces_) piece.Cancel();
  if (scale_ != 0) zooming_.start();  // pieces of a scale that is seen for a moment are a waste
  if (complete) former_ = std::move(pieces_);
  pieces_.clear();
  scale_ = scale;
}

void PagePainter::RequestOverview() {
  const TRectDbl& content = scene_->content;
  const double side = std::max({content.Width(), content.Height(), 1.0});
  const double scale = kOverviewSide / side;
  const QRect area = PixelsOf(content, scale);
  if (area != overview_.area) {
    overview_.Cancel();
    overview_ = {};
    overview_.area = area;
    overview_.scale = scale;
  }
  Request(overview_, kFirst);
}

void PagePainter::DrawScaled(QPainter& painter, const Piece& piece, const ScreenPlace& place,
                             QSize size) {
  if (piece.image.isNull()) return;
  // Only the part that is seen: enlarged a hundredfold, the whole would be too large to draw.
  const double factor = place.scale / piece.scale;
  const QPointF corner = place.origin + QPointF(piece.area.topLeft()) * factor;
  const QRectF shown =
      QRectF(corner, QSizeF(piece.area.size()) * factor) & QRectF(QPointF(), QSizeF(size));
  if (shown.isEmpty()) return;
  const QRectF source((shown.topLeft() - corner) / factor, shown.size() / factor);
  painter.drawImage(shown, piece.image, source);
}

PagePainter::Piece& PagePainter::PieceAt(int row, int column) {
  Piece& piece = pieces_[{row, column}];
  piece.area = QRect(column * kPieceSide, row * kPieceSide, kPieceSide, kPieceSide);
  piece.scale = scale_;
  return piece;
}

void PagePainter::Paint(QPainter& painter, const ScreenPlace& place, QSize size) {
  if (place.scale != scale_) ChangeScale(place.scale);
  const QRect seen(-place.origin, size);
  const auto cell = [](int pixel) { return Floor(static_cast<double>(pixel) / kPieceSide); };
  const QRect cells(QPoint(cell(seen.left()), cell(seen.top())),
                    QPoint(cell(seen.right()), cell(seen.bottom())));
  std::vector<Piece*> pieces;
  for (int row = cells.top(); row <= cells.bottom(); ++row) {
    for (int column = cells.left(); column <= cells.right(); ++column) {
      pieces.push_back(&PieceAt(row, column));
    }
  }
  const auto missing = [](const Piece* piece) { return piece->image.isNull(); };
  if (std::any_of(pieces.begin(), pieces.end(), missing)) PaintStandIn(painter, place, size);
  for (Piece* piece : pieces) {
    const int distance = (piece->area.center() - seen.center()).manhattanLength() / kPieceSide;
    if (!zooming_.isActive()) Request(*piece, std::max(0, kFirst - 1 - distance));
    if (!missing(piece)) painter.drawImage(place.origin + piece->area.topLeft(), piece->image);
  }
  RequestOverview();
  DropFarPieces(cells);
}

void PagePainter::PaintStandIn(QPainter& painter, const ScreenPlace& place, QSize size) const {
  painter.fillRect(QRect(QPoint(), size), scene_->colors.around);
  painter.fillRect(place.ToScreen(scene_->page), scene_->colors.sheet);
  DrawScaled(painter, overview_, place, size);
  for (const auto& [cell, piece] : former_) DrawScaled(painter, piece, place, size);
}

void PagePainter::DropFarPieces(const QRect& needed) {
  const QRect kept = needed.adjusted(-2, -2, 2, 2);
  for (auto one = pieces_.begin(); one != pieces_.end();) {
    if (kept.contains(one->first.second, one->first.first)) {
      ++one;
    } else {
      one->second.Cancel();
      one = pieces_.erase(one);
    }
  }
}

void PagePainter::Finish() {
  zooming_.stop();
  for (auto& [place, piece] : pieces_) Request(piece, 0);
  pool_.waitForDone();
  QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
}
