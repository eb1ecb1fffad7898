// A page as a picture.
#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <cmath>

#include "drawing/Paint.h"
#include "drawing/Pictures.h"
#include "drawing/files/Files.h"

std::string WritePng(const Drawing& drawing, ShapeId page, double pixelsPerMillimetre) {
  const TRectDbl box = drawing.State(page).page;
  const double width = std::ceil(box.Width() * pixelsPerMillimetre);
  const double height = std::ceil(box.Height() * pixelsPerMillimetre);
  if (!(width >= 1 && height >= 1 && width * height <= kMostPixels)) {
    throw HostError("The page can't become a picture of this size.");
  }
  QImage image(static_cast<int>(width), static_cast<int>(height), QImage::Format_RGB32);
  image.setDotsPerMeterX(static_cast<int>(std::lround(pixelsPerMillimetre * 1000)));
  image.setDotsPerMeterY(image.dotsPerMeterX());
  image.fill(Qt::white);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(0, height);
  painter.scale(pixelsPerMillimetre, -pixelsPerMillimetre);
  for (const PaintedShape& shape : PaintingOrder(drawing, page)) PaintShape(painter, shape);
  painter.end();
  QByteArray png;
  QBuffer buffer(&png);
  if (!image.save(&buffer, "png")) throw HostError("The picture could not be written.");
  return png.toStdString();
}
