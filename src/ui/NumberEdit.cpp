#include "ui/NumberEdit.h"

#include <QClipboard>
#include <QRegularExpression>
#include <QStyleOptionSpinBox>
#include <QWheelEvent>

#include "base/ErrorLog.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Rounding.h"
#include "base/Translate.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/UnattendedStep.h"

namespace {

constexpr std::string_view kWholeNumber = "Type a whole number, in digits only.";

bool IsNumText(const QString& text, bool wholeNumber) {
  const QChar separator = DecimalSeparator();
  for (qsizetype i = 0; i < text.size(); ++i) {
    const QChar c = text[i];
    const bool digit = c >= '0' && c <= '9';
    const bool sign = c == '-' && i == 0;
    const bool point = !wholeNumber && c == separator && text.indexOf(separator) == i;
    if (!digit && !sign && !point) return false;
  }
  return !text.isEmpty() && text != "-";
}

// An Arabic comma parts decimals only between digits, and words elsewhere.
QString PastedInOurDigits(QString text) {
  static const QRegularExpression betweenWords(QStringLiteral("(?<!\\d)\u060C|\u060C(?!\\d)"),
                                               QRegularExpression::UseUnicodePropertiesOption);
  return FromUtf8(InOurDigits(text.replace(betweenWords, ";").toStdString()));
}

// The number in a pasted text, such as "85 mm" or a cell of a table, or nothing where its digits
// belong to several. A space may part thousands.
std::optional<QString> OneNumberIn(const QString& text) {
  static const QRegularExpression pattern(
      QStringLiteral("^\\D*?([-\u2212]?)\\s*((\\d{1,3}([ \u00A0\u2009\u202F]\\d{3})+|\\d*)"
                     "([.,]\\d*)?)\\D*$"));
  const auto match = pattern.match(text);
  if (!match.hasMatch()) return std::nullopt;
  QString number = match.captured(2);
  number.removeIf([](QChar c) { return c.isSpace(); });
  return match.capturedLength(1) > 0 ? '-' + number : number;
}

// A letter, or a full stop, of another script. The point's key writes one on such keyboards.
bool IsOfOtherScript(QChar sign) {
  static const QRegularExpression other(
      QStringLiteral("[^\\x{0}-\\x{36F}\\x{1E00}-\\x{2BFF}\\pS\\pZ]|\\x{2024}"));
  return QString(sign).contains(other);
}

// Whether the signs after a number lead to another one, as in 3/4, 4'6, 4 ft 6 and 1m50. Any other
// single letter between digits is a slip, and a space parts thousands.
bool LeadsToAnotherNumber(const QString& signs) {
  static const QRegularExpression leads(QStringLiteral("[-+*/:'xm×’′]|[ \\pL]\\pL"));
  return signs.toLower().contains(leads) || std::ranges::any_of(signs, IsOfOtherScript);
}

}  // namespace

// The edit inside: lets only keys pass that belong to a number.
class TZelkSpinEdit::Line : public QLineEdit {
 public:
  explicit Line(TZelkSpinEdit& number) : QLineEdit(&number), number_(number) {
    const auto forget = [this] { passedOver_.clear(); };
    connect(this, &QLineEdit::textChanged, this, forget);
    connect(this, &QLineEdit::cursorPositionChanged, this, forget);
    connect(this, &QLineEdit::selectionChanged, this, forget);
  }

  void EndTyping() {
    typedPoint_ = DecimalSeparator();
    refused_ = false;
    passedOver_.clear();
  }

  // A text that no keys could have written was pasted. It counts as if it had been typed.
  void TakePasted() {
    const QString pasted = PastedInOurDigits(text());
    const auto number = OneNumberIn(pasted);
    const bool point = number && (number->contains('.') || number->contains(','));
    if (LooksGrouped(number.value_or(pasted).toStdString())) {
      RefuseNumber(kNoThousands);
    } else if (!number || (point && number_.WholeNumber)) {
      RefuseNumber(OneNumber());
    } else if (std::ranges::none_of(*number, [](QChar c) { return c.isDigit(); })) {
      number_.SetValue(number_.value_);
      number_.Refused();
    } else {
      selectAll();
      return insert(QString(*number).replace(',', '.').replace('.', DecimalSeparator()));
    }
    selectAll();
    refused_ = false;  // for the number that is typed next
  }

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    const QString typed = FromUtf8(InOurDigits(event->text().toStdString()));
    const auto commands = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    const bool writes = !typed.isEmpty() && typed[0].isPrint() && !(event->modifiers() & commands);
    if (!writes) {
      refused_ = false;
      const bool undo = event->matches(QKeySequence::Undo);
      const bool redo = event->matches(QKeySequence::Redo);
      // What has replaced the typed text, such as a limit, has no undo of its own.
      if (undo && !isUndoAvailable() && isModified()) return number_.TakeBack();
      // The drawing's steps are undone where no typing is.
      if ((undo && !isUndoAvailable()) || (redo && !isRedoAvailable())) return event->ignore();
      QLineEdit::keyPressEvent(event);
      if (undo || redo) selectAll();  // The next digits are a new number.
      if (undo && !isModified()) Q_EMIT number_.TakenBack();
      return;
    }
    if (refused_) return;
    const int from = hasSelectedText() ? selectionStart() : cursorPosition();
    const QString behind = text().mid(from + selectedText().size());
    // No point may just vanish, which would make 12.5 a 125: key pads have either kind.
    const bool point = typed == "." || typed == ",";
    const QChar key = point ? QChar(DecimalSeparator()) : typed[0];
    if (isReadOnly()) return number_.Refused();
    if (point && number_.WholeNumber) return RefuseNumber(kWholeNumber);
    const bool moves = typed[0] == typedPoint_ && behind.contains(key) && !behind.startsWith('-');
    if (point && (moves || behind.startsWith(key))) {
      typedPoint_ = typed[0];
      return MovePoint(from, behind);
    }
    if (!AcceptsKey(key)) {
      const bool bothPoints = point && typed[0] != typedPoint_;
      if (bothPoints) return RefuseNumber(kNoThousands);
      const bool fraction = key.decompositionTag() == QChar::Fraction;
      return fraction && FollowsDigit() ? RefuseNumber(OneNumber()) : PassOver(key);
    }
    // Such signs also lie beside the point's key, so a point after them puts a slip right.
    if (key.isDigit() && LeadsToAnotherNumber(passedOver_)) return RefuseNumber(OneNumber());
    if (point) typedPoint_ = typed[0];
    insert(key);
    if (LooksGrouped(QString(text()).replace(DecimalSeparator(), typedPoint_).toStdString()))
      RefuseNumber(kNoThousands);
  }

  // What an input method writes, such as a digit of full width, counts like a key, and a whole word
  // as if it had been pasted.
  void inputMethodEvent(QInputMethodEvent* event) override {
    const QString written = event->commitString();
    if (written.size() != 1) return QLineEdit::inputMethodEvent(event);
    event->setCommitString({}, event->replacementStart(), event->replacementLength());
    QLineEdit::inputMethodEvent(event);
    QKeyEvent key(QEvent::KeyPress, 0, Qt::NoModifier, written);
    keyPressEvent(&key);
  }

  // Else only the digits on one side of the point are marked, and 12 typed over 5.00 makes 5.12.
  void mouseDoubleClickEvent(QMouseEvent* event) override {
    QLineEdit::mouseDoubleClickEvent(event);
    if (event->button() == Qt::LeftButton) MarkWhole();
  }

  // For Qt it is no double click when the mouse has moved by some pixels.
  void mousePressEvent(QMouseEvent* event) override {
    QLineEdit::mousePressEvent(event);
    if (event->button() != Qt::LeftButton) return;
    const quint64 before = std::exchange(pressed_, event->timestamp());
    const QPointF moved = event->position() - std::exchange(pressedAt_, event->position());
    const auto quick = static_cast<quint64>(QApplication::doubleClickInterval());
    const bool near = std::abs(moved.x()) < fontMetrics().height();
    if (before > 0 && pressed_ - before < quick && near) MarkWhole();
  }

  void mouseMoveEvent(QMouseEvent* event) override {  // A hand that shakes would mark less.
    if (!markedWhole_) QLineEdit::mouseMoveEvent(event);
  }

  void mouseReleaseEvent(QMouseEvent* event) override {
    markedWhole_ = false;
    if (event->button() != Qt::MiddleButton) return QLineEdit::mouseReleaseEvent(event);
    // It pastes what is marked elsewhere, and nobody aims between two digits.
    const QString marked = QGuiApplication::clipboard()->text(QClipboard::Selection);
    if (isReadOnly() || marked.isEmpty()) return;
    selectAll();
    insert(marked);
  }

 private:
  void MarkWhole() {
    selectAll();
    markedWhole_ = true;
  }

  // A point typed before the number's own takes its place, and the next digits replace those behind
  // it: .5 typed into 50|.00 makes 50.5.
  void MovePoint(int from, QString behind) {
    setSelection(from, static_cast<int>(text().size()));
    insert(DecimalSeparator() + behind.remove(DecimalSeparator()));
    setSelection(from + 1, static_cast<int>(behind.size()));
  }

  // It happens at the key and not when the field is left, which a click on OK also does.
  void RefuseNumber(std::string_view reason) {
    number_.TakeBack();
    refused_ = true;
    ShowError(TranslateText(reason));
    selectAll();  // not before: the field loses its selection to the message
  }

  std::string_view OneNumber() const {
    return number_.WholeNumber ? kWholeNumber
                               : "Type one decimal number, such as 0.75, without other signs.";
  }

  void PassOver(QChar key) {
    if ((FollowsDigit() && key != DecimalSeparator()) || IsOfOtherScript(key)) passedOver_ += key;
    number_.Refused();
  }

  bool FollowsDigit() const {
    const int place = hasSelectedText() ? selectionStart() : cursorPosition();
    return place > (text().startsWith('-') ? 1 : 0);
  }

  bool AcceptsKey(QChar key) const {
    if (key >= '0' && key <= '9') return true;
    if (key == '-' && FollowsDigit()) return false;
    const bool known = key == '-' || key == DecimalSeparator();
    const int from = std::max(selectionStart(), 0);
    return known && !text().remove(from, selectedText().size()).contains(key);
  }

  TZelkSpinEdit& number_;
  QChar typedPoint_ = DecimalSeparator();  // the key that wrote the separator
  bool refused_ = false;                   // the rest of this number is passed over
  QString passedOver_;                     // signs that were typed behind the digits in vain
  bool markedWhole_ = false;               // by a double click that still goes on
  quint64 pressed_ = 0;                    // when the mouse was, in milliseconds
  QPointF pressedAt_;
};

TZelkSpinEdit::TZelkSpinEdit(QWidget* parent) : QAbstractSpinBox(parent) {
  setLineEdit(new Line(*this));
  lineEdit()->setValidator(nullptr);
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
  connect(lineEdit(), &QLineEdit::textChanged, this, &TZelkSpinEdit::TextChanged);
  Show();
}

int TZelkSpinEdit::ValueInteger() const { return static_cast<int>(Round(value_)); }

void TZelkSpinEdit::SetValue(double value) {
  Take(value);
  beforeTyping_ = value_;
  Show();
}

void TZelkSpinEdit::Take(double value) {
  const double before = std::exchange(value_, Limited(value));
  if (value_ != before) Q_EMIT ValueChanged();
}

void TZelkSpinEdit::SetKoef(double koef) {
  koef_ = koef;
  Show();
}

TZelkSpinEdit* TZelkSpinEdit::OnlyShows() {
  setReadOnly(true);
  setButtonSymbols(NoButtons);
  QPalette flat;
  flat.setColor(QPalette::Base, Qt::transparent);
  setPalette(flat);
  return this;
}

double TZelkSpinEdit::Limited(double value) const {
  return MinValue == MaxValue ? value : std::max(MinValue, std::min(value, MaxValue));
}

QString TZelkSpinEdit::TextOf(double value) const {
  const double shown = value * koef_;
  return WholeNumber ? QString::number(Round(shown)) : FromUtf8(FixedText(shown, Decimal));
}

// What was marked stays so, and typing goes on at the same digit: the window may just have been
// moved, or another one looked at. A number that takes the place of what was typed is marked.
void TZelkSpinEdit::Show() {
  QLineEdit& line = *lineEdit();
  const auto typed = ReadText();
  const bool replaced = line.isModified() && (!typed || Limited(*typed) != *typed);
  const bool all = line.hasSelectedText() && line.selectedText() == line.text();
  const int place = line.hasSelectedText() ? line.selectionStart() : line.cursorPosition();
  const auto marked = static_cast<int>(line.selectedText().size());
  showing_ = true;
  line.setText(TextOf(Limited(value_)));
  showing_ = false;
  if (all || replaced)
    line.selectAll();
  else
    line.setSelection(std::min(place, static_cast<int>(line.text().size())), marked);
}

std::optional<double> TZelkSpinEdit::ReadText() const {
  const std::string text = lineEdit()->text().toStdString();
  if (!WholeNumber) {
    const auto number = ReadNumber(text);
    return number ? std::optional(*number / koef_) : std::nullopt;
  }
  const auto number = ReadInteger(text);
  return number ? std::optional(static_cast<double>(Round(*number / koef_))) : std::nullopt;
}

void TZelkSpinEdit::TextChanged() {
  if (correcting_) return;
  const QString text = lineEdit()->text();
  if (!showing_ && IsNumText(text, WholeNumber)) {
    TakeTypedValue();
    TellTyped();
  } else if (!showing_ && !text.isEmpty() && text != "-") {
    return static_cast<Line*>(lineEdit())->TakePasted();
  }
  Q_EMIT Changed();
}

void TZelkSpinEdit::TellTyped() {
  if (!UnattendedStep::SetsValue()) Q_EMIT Typed();
}

// A number that further digits can't bring back into the range is replaced at once. One that is
// still too small stays as typed: its next digits may follow.
void TZelkSpinEdit::TakeTypedValue() {
  const auto typed = ReadText();
  if (!typed) return CannotRead();
  Take(*typed);
  const bool tooFar = *typed < 0 && value_ < 0 ? value_ > *typed : *typed > value_;
  const bool wrongSign = (MinValue > 0 && *typed < 0) || (MaxValue < 0 && *typed > 0);
  if (!tooFar && !wrongSign) return;
  correcting_ = true;
  lineEdit()->setText(TextOf(value_));
  correcting_ = false;
  lineEdit()->setModified(true);  // Escape still takes it back.
}

void TZelkSpinEdit::stepBy(int steps) {
  if (isReadOnly()) return Refused();
  SetValue(value_ + steps * Increment);
  selectAll();
  TellTyped();
}

bool TZelkSpinEdit::Typing() const { return lineEdit()->isModified(); }

void TZelkSpinEdit::TakeBack() {
  SetValue(beforeTyping_);
  selectAll();
  Q_EMIT TakenBack();
}

void TZelkSpinEdit::Refused() { QApplication::beep(); }

void TZelkSpinEdit::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Up) return stepBy(1);
  if (event->key() == Qt::Key_Down) return stepBy(-1);
  // The first Escape takes back what was typed, as in a table. Only the next one closes the window.
  const bool dragging = QApplication::mouseButtons() != Qt::NoButton;
  if (event->key() == Qt::Key_Escape && Typing() && !dragging) return TakeBack();
  if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) FinishTyping();
  QAbstractSpinBox::keyPressEvent(event);
}

// Scrolling over a window must not change what will be cut.
void TZelkSpinEdit::wheelEvent(QWheelEvent* event) { event->ignore(); }

int TZelkSpinEdit::ArrowAt(QPoint point) const {
  QStyleOptionSpinBox option;
  initStyleOption(&option);
  const auto part = style()->hitTestComplexControl(QStyle::CC_SpinBox, &option, point, this);
  return part == QStyle::SC_SpinBoxUp ? 1 : part == QStyle::SC_SpinBoxDown ? -1 : 0;
}

void TZelkSpinEdit::mousePressEvent(QMouseEvent* event) {
  QAbstractSpinBox::mousePressEvent(event);  // makes the first step
  mouse_ = event->position().toPoint();
  pressedArrow_ = event->button() == Qt::LeftButton ? ArrowAt(mouse_) : 0;
  if (pressedArrow_) repeat_.start(400, this);
}

void TZelkSpinEdit::mouseMoveEvent(QMouseEvent* event) {
  mouse_ = event->position().toPoint();
  QAbstractSpinBox::mouseMoveEvent(event);
}

void TZelkSpinEdit::mouseReleaseEvent(QMouseEvent* event) {
  repeat_.stop();
  QAbstractSpinBox::mouseReleaseEvent(event);
}

// Held arrows repeat at this field's pace. The base class has timers of its own: they are passed
// over.
void TZelkSpinEdit::timerEvent(QTimerEvent* event) {
  if (event->timerId() != repeat_.timerId()) return;
  repeat_.start(100, this);
  if (ArrowAt(mouse_) == pressedArrow_) stepBy(pressedArrow_);
}

void TZelkSpinEdit::focusInEvent(QFocusEvent* event) {
  QAbstractSpinBox::focusInEvent(event);
  const auto reason = event->reason();
  if (reason == Qt::ShortcutFocusReason || reason == Qt::OtherFocusReason) selectAll();
}

void TZelkSpinEdit::TakeTyped() {
  if (!Typing()) return;
  FinishTyping();
  selectAll();
  Q_EMIT editingFinished();
}

void TZelkSpinEdit::focusOutEvent(QFocusEvent* event) {
  repeat_.stop();  // The release may go to the window that has opened.
  const double before = beforeTyping_;
  const bool typed = Typing();
  FinishTyping();
  if (event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason) {
    beforeTyping_ = before;  // Typing goes on afterwards, and Escape may still take it back.
    lineEdit()->setModified(typed);
  }
  QAbstractSpinBox::focusOutEvent(event);
}

// What the user typed counts as it is shown, with its decimals. A field that was only passed keeps
// its exact value: in inches each pass would change it a little. So does a limit.
void TZelkSpinEdit::FinishTyping() {
  static_cast<Line*>(lineEdit())->EndTyping();
  const bool typed = Typing();
  SetValue(value_);  // the limits may have moved
  if (!typed || WholeNumber || value_ == MinValue || value_ == MaxValue) return;
  const double shown = ReadText().value_or(value_);
  if (std::abs(shown - value_) <= 1e-12 * std::abs(value_)) return;
  Take(shown);
  beforeTyping_ = value_;
  Q_EMIT Changed();
}

QSize TZelkSpinEdit::sizeHint() const {
  ensurePolished();
  QStyleOptionSpinBox option;
  initStyleOption(&option);
  const int width = fontMetrics().horizontalAdvance(QString(10, '0'));
  return style()->sizeFromContents(QStyle::CT_SpinBox, &option,
                                   {width, lineEdit()->sizeHint().height()}, this);
}

TZelkNumericEdit::TZelkNumericEdit(QWidget* parent) : TZelkSpinEdit(parent) {
  setButtonSymbols(NoButtons);
  SetStored(this, false);
  WholeNumber = true;
  SetValue(0);
}

void TZelkNumericEdit::CannotRead() {
  WriteErrorLog(std::string("Crash TZelkNumericEdit.Change in  ") + metaObject()->className());
}
