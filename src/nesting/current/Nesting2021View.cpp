#include "nesting/current/Nesting2021View.h"

#include "base/Rounding.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace nesting {

namespace {

constexpr Rgb kFrame{231, 116, 113};
constexpr Rgb kSheet{253, 248, 241};
constexpr Rgb kLeftOut{216, 32, 32};

PreviewShape FrameOf(const TBlockSingle& sheet) {
  return {.Path = {PathForPreview(TZelkOnePath::CreatePathRectangle(sheet.BoundBox), {kFrame})},
          .Fill = kSheet};
}

}  // namespace

DragPicture::DragPicture(TForm& form, Nesting& nesting) : NestingPicture(nesting), form_(form) {
  SetOverlay([this](QPainter& painter) { WriteCaptions(painter); });
  OnPress = [this](const PreviewMouse& mouse) {
    if (form_.Busy()) LetGo();
    pressed_ = mouse.point;
  };
  OnMove = [this](const PreviewMouse& mouse) {
    if (SelectedShape() >= 0 && Moved()) Drag(mouse.point);
  };
  OnRelease = [this](const PreviewMouse&) {
    if (held_) Drop();
  };
  OnCancel = [this] {
    if (!held_) return;
    PutBack(nesting_, *std::exchange(held_, {}));
    ShowLayout();
  };
  OnClick = [this](const PreviewMouse& mouse) {
    if (mouse.button != Qt::RightButton || form_.Busy()) return;
    PreviewHit hit = ShapeAt(mouse.point, 5, true);
    if (!hit) hit = ShapeAt(mouse.point, 5);  // a container, or a sheet
    if (hit.shape >= FirstShape()) OnMenu(hit.shape - FirstShape());
  };
}

std::vector<PreviewShape> DragPicture::MakeSheets() {
  RoomBelow = 3 * fontMetrics().height();
  std::vector<PreviewShape> frames;
  captions_.clear();
  for (int i = 0; i < std::ssize(nesting_.layout.Sheets); ++i) {
    const TBlockSingle& sheet = nesting_.layout.Sheets[i];
    frames.push_back(FrameOf(sheet));
    const QString usage = FromUtf8(UsageText(nesting_, i));
    const QString caption = Translated("Usage") + ' ' + usage + ".  " + Translated("Sheet") + ' ' +
                            QString::number(i + 1);
    const QString room = FromUtf8(RoomText(nesting_, i));
    captions_.push_back({sheet.BoundBox, {caption + '\n' + room, caption, usage}});
  }
  return frames;
}

PreviewShape DragPicture::PictureOf(int shape, bool emphasized) const {
  const std::optional<Movement> movement = MovementOf(nesting_, shape);
  const UserClick& options = nesting_.job.ShapeOptions[shape];
  const bool leftOut = nesting_.Applied && options.ProcessShape && !movement;
  int width = nesting_.layout.Place[shape].placedManually || leftOut ? 2 : 1;
  if (options.UseShapeAsContainer) width = 3;
  if (emphasized) width = 4;
  PreviewShape picture = Drawn(shape, options, movement, [&](const TZelkOnePath& path) {
    return PreviewPen{leftOut ? kLeftOut : PreviewColor(path.Color), width};
  });
  picture.Selectable = !options.UseShapeAsContainer;
  return picture;
}

// A caption stands below each sheet, in letters that can be read at any zoom.
void DragPicture::WriteCaptions(QPainter& painter) const {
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

void DragPicture::Drag(TNodeSimple mouse) {
  Layout& layout = nesting_.layout;
  const int shape = Grabbed();
  TNestPlacedShape& place = layout.Place[shape];
  if (!held_) {
    held_ = BeginDrag(nesting_, shape, pressed_);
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

void DragPicture::Drop() {
  const bool moved = EndDrag(nesting_, *std::exchange(held_, {}));
  ShowLayout();
  if (moved) OnDropped();
}

}  // namespace nesting
