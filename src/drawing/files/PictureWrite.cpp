// A page, or some shapes, as a picture file.
#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <cmath>

#include "drawing/Paint.h"
#include "drawing/Pictures.h"
#include "drawing/files/Files.h"

std::string WritePicture(const Drawing& drawing, std::span<const ShapeId> shapes,
                         const TRectDbl& box, double width, double height, const char* format) {
  if (!(width >= 1 && height >= 1 && width * height <= kMostPixels)) {
    throw HostError("A picture can't have this size.");
  }
  const double across = width / box.Width(), up = height / box.Height();  // pixels per mm
  const auto perMetre = [](double perMillimetre) {
    constexpr double kMost = 1e9;  // fits into the file's header
    return static_cast<int>(std::lround(std::min(perMillimetre * 1000, kMost)));
  };
  QImage image(static_cast<int>(width), static_cast<int>(height), QImage::Format_RGB32);
  image.fill(Qt::white);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(across, -up);
  painter.translate(-box.Left, -box.Top);
  for (const ShapeId top : shapes) {
    for (const PaintedShape& shape : PaintingOrder(drawing, top)) PaintShape(painter, shape);
  }
  painter.end();
  image.setDotsPerMeterX(perMetre(across));
  image.setDotsPerMeterY(perMetre(up));
  QByteArray bytes;
  QBuffer buffer(&bytes);
  if (!image.save(&buffer, format)) throw HostError("The picture could not be written.");
  return bytes.toStdString();
}

std::string WritePng(const Drawing& drawing, ShapeId page, double pixelsPerMillimetre) {
  const TRectDbl box = drawing.State(page).page;
  const double width = std::ceil(box.Width() * pixelsPerMillimetre);
  const double height = std::ceil(box.Height() * pixelsPerMillimetre);
  const TRectDbl covered{0, height / pixelsPerMillimetre, width / pixelsPerMillimetre, 0};
  return WritePicture(drawing, {&page, 1}, covered, width, height, "png");
}
