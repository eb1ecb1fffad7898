#include "nesting/current/NestingView.h"

#include "base/Rounding.h"
#include "nesting/current/Result.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace nesting {

namespace {

constexpr Rgb kFrame{231, 116, 113};
constexpr Rgb kSheet{253, 248, 241};
constexpr Rgb kLeftOut{216, 32, 32};

// Light, so that the outlines stay clear; lighter still where the drawing has outlines alone.
Rgb Tint(Rgb color, bool filled) {
  const auto light = [&](int part) { return 255 - (255 - part) / (filled ? 2 : 5); };
  return {light(color.red), light(color.green), light(color.blue)};
}

PreviewShape FrameOf(const TBlockSingle& sheet) {
  return {.Path = {PathForPreview(TZelkOnePath::CreatePathRectangle(sheet.BoundBox), {kFrame})},
          .Fill = kSheet};
}

}  // namespace

NestingPicture::NestingPicture(TForm& form, Nesting& nesting) : form_(form), nesting_(nesting) {
  SetOverlay([this](QPainter& painter) { WriteCaptions(painter); });
  OnPress = [this](const PreviewMouse& mouse) {
    if (form_.Busy()) LetGo();
    pressed_ = mouse.point;
  };
  OnMove = [this](const PreviewMouse& mouse) {
    if (SelectedShape() >= 0 && Moved()) Drag(mouse.point);
  };
  OnRelease = [this](const PreviewMouse&) {
    if (dragged_ >= 0) Drop();
  };
  OnClick = [this](const PreviewMouse& mouse) {
    if (mouse.button != Qt::RightButton || form_.Busy()) return;
    PreviewHit hit = ShapeAt(mouse.point, 5, true);
    if (!hit) hit = ShapeAt(mouse.point, 5);  // a container, or a sheet
    if (hit.shape >= FirstShape()) OnMenu(hit.shape - FirstShape());
  };
}

void NestingPicture::ShowLayout(bool markLeftOut) {
  markLeftOut_ = markLeftOut;
  RoomBelow = 3 * fontMetrics().height();
  Shapes.clear();
  captions_.clear();
  for (int i = 0; i < FirstShape(); ++i) {
    const TBlockSingle& sheet = nesting_.layout.Sheets[i];
    Shapes.push_back(FrameOf(sheet));
    const QString usage = FromUtf8(UsageText(nesting_, i));
    const QString caption = Translated("Usage") + ' ' + usage + ".  " + Translated("Sheet") + ' ' +
                            QString::number(i + 1);
    const QString room = FromUtf8(RoomText(nesting_, i));
    captions_.push_back({sheet.BoundBox, {caption + '\n' + room, caption, usage}});
  }
  for (int i = 0; i < nesting_.RunShapes.ShapeCount(); ++i) Shapes.push_back(PictureOf(i));
  Refresh();
}

void NestingPicture::ShowShape(int shape, bool emphasized) {
  PreviewShape& picture = Shapes[FirstShape() + shape];
  picture = PictureOf(shape);
  if (emphasized)
    for (PreviewPath& path : picture.Path) path.Pen.width = 4;
  Refresh(FirstShape() + shape);
}

PreviewShape NestingPicture::PictureOf(int index) const {
  const TZelkOneShape& shape = nesting_.RunShapes.Shape[index];
  const std::optional<Movement> movement = MovementOf(nesting_, index);
  const bool container = nesting_.job.IsContainer(index);
  const bool takesPart = nesting_.job.ShapeOptions[index].ProcessShape;
  const bool leftOut = markLeftOut_ && takesPart && !movement;
  PreviewShape picture{.Selectable = !container};
  bool isArea = !container && takesPart;
  for (const TZelkOnePath& path : shape.Curve.Path) {
    PreviewPen pen{leftOut ? kLeftOut : PreviewColor(path.Color)};
    pen.width = container ? 3 : nesting_.layout.Place[index].placedManually || leftOut ? 2 : 1;
    PreviewPath& drawn = picture.Path.emplace_back(PathForPreview(path, pen));
    if (movement)
      for (TNodeSimple& node : drawn.Nodes) node = (*movement)(node);
    isArea = isArea && path.Closed();
  }
  if (isArea) picture.Fill = Tint(picture.Path.front().Pen.color, shape.Color.Fill >= 0);
  return picture;
}

// Below each sheet, in letters that can be read at any zoom.
void NestingPicture::WriteCaptions(QPainter& painter) const {
  painter.setPen(Qt::black);
  for (const SheetText& caption : captions_) {
    const QPointF corner = ToPixel({caption.sheet.Left, caption.sheet.Bottom});
    const QSizeF room(caption.sheet.Width() * Koeff(), RoomBelow);
    for (const QString& text : caption.texts) {
      if (painter.fontMetrics().size(0, text).width() > room.width()) continue;
      painter.drawText(QRectF(corner + QPointF(0, 2), room), 0, text);
      break;
    }
  }
}

void NestingPicture::Drag(TNodeSimple mouse) {
  Layout& layout = nesting_.layout;
  const int shape = Grabbed();
  TNestPlacedShape& place = layout.Place[shape];
  if (dragged_ < 0) {
    dragged_ = shape;
    BeginDrag(nesting_, shape, pressed_);
    lastPlace_ = place;
  }
  const auto sheet =
      std::find_if(layout.Sheets.begin(), layout.Sheets.end(),
                   [&](const TBlockSingle& one) { return PointInRect(mouse, one.BoundBox); });
  if (sheet != layout.Sheets.end()) {
    const TNodeSimple cell = mouse - TNodeSimple{sheet->BoundBox.Left, sheet->BoundBox.Bottom};
    const DropResult drop =
        DropShapeAt(nesting_.job, layout, shape, static_cast<int>(sheet - layout.Sheets.begin()),
                    static_cast<int>(Round(cell.X)), static_cast<int>(Round(cell.Y)));
    if (drop.Found)
      lastPlace_ = place;
    else
      place = lastPlace_;
  }
  if (place.placed) ShowShape(shape);
}

void NestingPicture::Drop() {
  EndDrag(nesting_, std::exchange(dragged_, -1));
  ShowLayout(markLeftOut_);
  OnDropped();
}

}  // namespace nesting
