#include "ui/ColorField.h"

#include "base/Message.h"
#include "ui/QtValues.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace {

QString NameOf(int color) { return color < 0 ? "none" : ColorOf(color).name(); }

QIcon Patch(int color, QSize size, bool round) {
  const int width = size.width() - 1, height = size.height() - 1;
  QString patch = QString("<rect x='0.5' y='0.5' width='%1' height='%2' rx='%3' fill='%4'/>")
                      .arg(width)
                      .arg(height)
                      .arg(round ? width / 2.0 : 0)
                      .arg(NameOf(color));
  if (color < 0) patch += QString("<path d='M%1 1L1 %2'/>").arg(width).arg(height);
  return Sketch("<g stroke-width='1'>" + patch.toStdString() + "</g>", size);
}

constexpr QSize kFieldPatch(40, 16);  // pixels at 100 percent

}  // namespace

QIcon Swatch(int color, bool round) { return Patch(color, {16, 16}, round); }

ColorField::ColorField() {
  setIconSize({Scaled(kFieldPatch.width()), Scaled(kFieldPatch.height())});
  connect(this, &QToolButton::clicked, this, [this] {
    if (const auto chosen = AskColor(std::max(value_, 0))) SetValue(*chosen);
  });
  Show();
}

void ColorField::SetValue(int color) {
  if (std::exchange(value_, color) == color) return;
  Show();
  Q_EMIT ValueChanged(color);
}

void ColorField::Show() {
  setIcon(Patch(value_, kFieldPatch, false));
  setToolTip(value_ < 0 ? Translated("None") : NameOf(value_));
}
