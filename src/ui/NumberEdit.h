// The field for every number in a tool window. It holds millimetres and shows them in the unit that
// the window's unit list chose.
#pragma once

#include <QAbstractSpinBox>
#include <QBasicTimer>
#include <optional>

class TZelkSpinEdit : public QAbstractSpinBox {
  Q_OBJECT
 public:
  explicit TZelkSpinEdit(QWidget* parent = nullptr);

  double Value() const { return value_; }
  int ValueInteger() const;     // halves go to the even neighbour
  void SetValue(double value);  // limited to the range
  void SetKoef(double koef);    // shows the same value times another factor
  void TakeTyped();             // ends the typing as Enter does, and undo no longer takes it back
  bool Typing() const;          // Escape would take back what was typed.
  TZelkSpinEdit* OnlyShows();   // a result, which can be copied but not changed

  // A change to these shows in the field only after the next SetValue.
  double MinValue = 0;  // equal limits: no limit
  double MaxValue = 0;
  double Increment = 1;  // of arrows and arrow keys: millimetres, whatever the unit shown
  int Decimal = 2;
  bool WholeNumber = false;
  bool EnableConvert = false;  // follows the window's unit list

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override { return sizeHint(); }
  void stepBy(int steps) override;

 Q_SIGNALS:
  void ValueChanged();  // before the text shows it
  void Changed();       // after every change of the text, also by code or for another unit
  void Typed();         // A person has changed it, by keys, arrows or the clipboard.
  void TakenBack();     // The former number stands there again, by Escape or undo.

 protected:
  virtual void CannotRead() {}  // a typed text that looks like a number, but is none
  virtual void Refused();       // a key that can't be taken, a step in a read-only field

  StepEnabled stepEnabled() const override { return StepUpEnabled | StepDownEnabled; }
  void keyPressEvent(QKeyEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void timerEvent(QTimerEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  class Line;
  double Limited(double value) const;
  QString TextOf(double value) const;
  std::optional<double> ReadText() const;  // in millimetres
  void Take(double value);                 // within the range
  void Show();
  void TextChanged();
  void TakeTypedValue();
  void FinishTyping();
  void TakeBack();
  void TellTyped();
  int ArrowAt(QPoint point) const;  // 1 up, -1 down, 0 none

  double value_ = 0;
  double beforeTyping_ = 0;
  double koef_ = 1;
  bool showing_ = false;     // the text is written by code
  bool correcting_ = false;  // a typed number beyond the range is being replaced
  QBasicTimer repeat_;       // runs while an arrow is held
  int pressedArrow_ = 0;
  QPoint mouse_;
};

// The plainer field for prices and percentages: no arrows, no beeps, whole numbers unless told
// otherwise. What it can't read goes to the error log. Not stored with the window's settings.
class TZelkNumericEdit : public TZelkSpinEdit {
  Q_OBJECT
 public:
  explicit TZelkNumericEdit(QWidget* parent = nullptr);
  void stepBy(int) override {}

 protected:
  void CannotRead() override;
  void Refused() override {}
};
