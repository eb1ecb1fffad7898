// A colour as a button: pressed, it asks for another one. Rows::Color and Rows::ColorNumber make
// it.
#pragma once

#include <QToolButton>

// A framed patch of a packed colour, for rows of lists and tables. Below 0, it is crossed out.
QIcon Swatch(int color, bool round = false);

class ColorField : public QToolButton {
  Q_OBJECT
 public:
  ColorField();

  int Value() const { return value_; }  // red + 256 green + 65536 blue; -1: none
  void SetValue(int color);

 Q_SIGNALS:
  void ValueChanged(int color);

 private:
  void Show();

  int value_ = 0;
};
