// A page, or some shapes, as a picture file.
#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <cmath>
#include <string_view>
#include <unordered_map>

#include "drawing/Paint.h"
#include "drawing/Pictures.h"
#include "drawing/files/Files.h"

namespace {

// A drawing of few colours packs many times sooner with a palette. Its pixels stay the same.
QImage WithPalette(const QImage& image) {
  constexpr qsizetype kMostColors = 256;
  const int width = image.width(), height = image.height();
  QImage packed(width, height, QImage::Format_Indexed8);
  QList<QRgb> colors;
  std::unordered_map<QRgb, uchar> indexes;
  QRgb last = 0;
  uchar index = 0;
  for (int y = 0; y < height; ++y) {
    const auto* const from = reinterpret_cast<const QRgb*>(image.constScanLine(y));
    uchar* const to = packed.scanLine(y);
    if (y > 0 && std::equal(from, from + width, from - width)) {
      std::copy_n(packed.constScanLine(y - 1), width, to);
      continue;
    }
    for (int x = 0; x < width; ++x) {
      if (from[x] != last || colors.isEmpty()) {
        last = from[x];
        const auto [known, isNew] = indexes.try_emplace(last, static_cast<uchar>(colors.size()));
        if (isNew && colors.size() == kMostColors) return image;
        if (isNew) colors.append(last);
        index = known->second;
      }
      to[x] = index;
    }
  }
  packed.setColorTable(colors);
  return packed;
}

}  // namespace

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
    for (const PaintedShape& shape : PaintingOrder(drawing, top)) {
      if (shape.picture && !FitsIntoMemory(*shape.picture, /*halved=*/true)) {
        throw HostError("A picture is too large for this computer's memory: scale it down first.");
      }
      PaintShape(painter, shape);
    }
  }
  painter.end();
  if (format == std::string_view("png")) image = WithPalette(image);
  image.setDotsPerMeterX(perMetre(across));
  image.setDotsPerMeterY(perMetre(up));
  QByteArray bytes;
  QBuffer buffer(&bytes);
  constexpr int kQuick = 65;  // level 3 of 9; the usual 6 takes twice as long for the same size
  if (!image.save(&buffer, format, kQuick)) throw HostError("The picture could not be written.");
  return bytes.toStdString();
}

std::string WritePng(const Drawing& drawing, ShapeId page, double pixelsPerMillimetre) {
  const TRectDbl box = drawing.State(page).page;
  const double width = std::ceil(box.Width() * pixelsPerMillimetre);
  const double height = std::ceil(box.Height() * pixelsPerMillimetre);
  const TRectDbl covered{0, height / pixelsPerMillimetre, width / pixelsPerMillimetre, 0};
  return WritePicture(drawing, {&page, 1}, covered, width, height, "png");
}
