#include "drawing/files/svg/FadedGroups.h"

#include <QImage>
#include <QPainter>
#include <algorithm>
#include <bit>
#include <map>

#include "drawing/Pictures.h"
#include "model/BoxTree.h"

namespace {

constexpr int kSide = 400;  // of the pictures, in pixels

// Compares the shapes as they were painted at once, and faded on white paper, with those that were
// faded one by one.
bool Differ(const QImage& atOnce, double opacity, const QImage& oneByOne) {
  QImage difference(kSide, kSide, QImage::Format_RGB32);
  difference.fill(Qt::white);
  QPainter painter(&difference);
  painter.setOpacity(opacity);
  painter.drawImage(0, 0, atOnce);
  painter.setOpacity(1);
  painter.setCompositionMode(QPainter::CompositionMode_Difference);
  painter.drawImage(0, 0, oneByOne);
  const auto isSeen = [](QRgb pixel) {
    constexpr int kLeast = 12;  // of 255
    return std::max({qRed(pixel), qGreen(pixel), qBlue(pixel)}) > kLeast;
  };
  constexpr int kFew = 10;
  const auto* const pixels = reinterpret_cast<const QRgb*>(difference.constBits());
  return std::count_if(pixels, pixels + kSide * kSide, isSeen) > kFew;
}

// Painting a photo takes long.
void RemoveLoosePhotos(std::vector<PaintedShape>& shapes) {
  std::vector<TRectDbl> boxes;
  for (const PaintedShape& shape : shapes) boxes.push_back(shape.box);
  const ScatteredBoxes all(boxes);
  std::erase_if(shapes, [&](const PaintedShape& shape) {
    int count = 0;  // with itself
    if (shape.picture) all.Visit(shape.box, 0, [&](std::size_t) { ++count; });
    return count == 1;
  });
}

// Edges are not smoothed, so shapes that only touch share no pixel.
bool LooksOtherwise(std::vector<PaintedShape>& shapes, double opacity) {
  TRectDbl box = TRectDbl::Empty();
  for (const PaintedShape& shape : shapes) box.Grow(shape.box);
  const double scale = kSide / std::max({box.Width(), box.Height(), 1e-6});
  QImage atOnce(kSide, kSide, QImage::Format_ARGB32_Premultiplied);
  QImage oneByOne(kSide, kSide, QImage::Format_RGB32);
  atOnce.fill(Qt::transparent);
  oneByOne.fill(Qt::white);
  QPainter first(&atOnce), second(&oneByOne);
  for (QPainter* painter : {&first, &second}) {
    painter->scale(scale, scale);
    painter->translate(-box.Left, -box.Bottom);
  }
  unsigned painted = 0;
  for (PaintedShape& shape : shapes) {
    if (shape.picture && MediaTypeOf(*shape.picture) == "image/jpeg") {
      shape.picture = nullptr;  // A photo covers its whole frame, and takes long to unpack.
      shape.fill = {VGFillType::Uniform, {}};
    }
    // An outline overlaps its own fill, and thin lines would be painted wider than they are.
    const bool isArea = shape.fill.type != VGFillType::None || shape.picture;
    if (isArea) shape.outline.type = VGOutlineType::None;
    if (!isArea && shape.outline.width * scale < 1) continue;
    PaintShape(second, shape);
    shape.transparency = std::max(100 - (100 - shape.transparency) / opacity, 0.0);
    PaintShape(first, shape);
    // In a heap of many shapes, a few are enough.
    if (std::has_single_bit(painted++) && Differ(atOnce, opacity, oneByOne)) return true;
  }
  return Differ(atOnce, opacity, oneByOne);
}

}  // namespace

int FadedGroups::Add(double opacity, int outer) {
  groups_.push_back({opacity, outer});
  return static_cast<int>(groups_.size());
}

bool FadedGroups::LookOtherwise(const Drawing& drawing) const {
  if (groupOf_.empty()) return false;
  constexpr int kMost = 100, kDeepest = 3;  // groups
  int seen = 0;
  for (const ShapeId page : drawing.Children(drawing.Root())) {
    std::map<int, std::vector<PaintedShape>> onPage;
    for (const PaintedShape& shape : PaintingOrder(drawing, page)) {
      const auto found = groupOf_.find(shape.id);
      int group = found == groupOf_.end() ? 0 : found->second;
      for (int depth = 0; group > 0 && depth < kDeepest; ++depth, group = groups_[group - 1].outer)
        onPage[group].push_back(shape);
    }
    for (auto& [group, shapes] : onPage) {
      RemoveLoosePhotos(shapes);
      if (shapes.size() > 1 && ++seen <= kMost &&
          LooksOtherwise(shapes, groups_[group - 1].opacity))
        return true;
    }
  }
  return false;
}
