// A picture of a blank with dimension arrows, each of which belongs to a control of the window. The
// arrows of the control in which the user types stand out, those of a disabled one are grey.
#pragma once

#include <QWidget>
#include <string_view>
#include <vector>

#include "cassette/window/Drawings.h"

namespace cassette {

inline constexpr QColor kDimensionColor(30, 110, 220);

class DimensionView : public QWidget {
 public:
  explicit DimensionView(DimensionDrawing drawing);

  // The control moves onto the picture, next to its arrows. The hint tells its meaning in words.
  void Take(QWidget* control, std::string_view hint = {});
  // The control stays in its row, and the picture repeats its caption where it has room for it.
  void Link(QWidget* control, std::string_view caption = {});

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override { return sizeHint(); }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  struct Entry {
    Dimension dimension;
    QWidget* control;
    QString caption;
  };

  double Scale() const;  // pixels in a millimetre; the picture grows with the letters
  QTransform ToPixels() const;
  void PaintBlank(QPainter& painter, const TZelkShapes& shapes) const;
  void PaintDimension(QPainter& painter, const Entry& entry) const;

  DimensionDrawing drawing_;
  std::vector<Entry> entries_;
};

}  // namespace cassette
