/*
 * Builds the controls of a form in grids with captions on the left and controls on the right, and
 * ties them to the tool's variables. Place puts a control into a new row, beside others in one
 * row, or among tiles. A Begin then sets the first value, keeps the variable up to date and
 * returns the work that shows it anew, which Bind collects in the form. Rows is a light handle:
 * Row returns a copy that fills one line of the same grid, while Group, Column, Page and Tiles
 * return handles to grids of their own.
 */
#include "ui/Rows.h"

#include <QGroupBox>
#include <cassert>

#include "ui/Form.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

constexpr int kButtonPicture = 24;  // pixels at 100 percent

// What belongs to a control is grey and hidden with it.
class Companion : public QObject {
 public:
  // The object belongs to `part` and dies with it, and Qt then drops the event filter. Callers can
  // therefore create one with `new` and keep no pointer. Only later changes are passed on, not the
  // state the control has now.
  Companion(QWidget* part, QWidget* control) : QObject(part), part_(part) {
    control->installEventFilter(this);
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    const auto type = event->type();
    const auto* control = static_cast<const QWidget*>(object);
    if (type == QEvent::EnabledChange) part_->setEnabled(control->isEnabled());
    // Asks isHidden() rather than isVisible(): a control on a closed page is invisible without
    // being hidden, and its part must not be hidden for that.
    if (type == QEvent::ShowToParent || type == QEvent::HideToParent)
      part_->setVisible(!control->isHidden());
    // The control still has to handle the event itself.
    return false;
  }

 private:
  QWidget* part_;
};

class RowCaption : public QLabel {
 public:
  RowCaption(std::string_view text, QWidget* control) : QLabel(Caption(text)) {
    // A key in the caption would lead nowhere beside what only shows something.
    if (!qobject_cast<QLabel*>(control))
      setBuddy(control);
    else
      setText(Translated(text));
    new Companion(this, control);
  }

  // The underlined letter parts the text, which then takes a little more room than Qt measures.
  QSize sizeHint() const override {
    return QLabel::sizeHint() + QSize(fontMetrics().height() / 8, 0);
  }
  QSize minimumSizeHint() const override { return sizeHint(); }
};

class MemoEdit : public QPlainTextEdit {
 public:
  explicit MemoEdit(MemoLook look) : lines_(look.lines) {
    // In a memo for code, Tab types a tab; in others it moves to the next control.
    setTabChangesFocus(!look.code);
    if (!look.code) return;
    setFont(FixedWidthFont());
    setLineWrapMode(NoWrap);
  }

  // Sized to show the given number of lines: 4 lines at a font height of 15 take 4 * 16 = 64
  // pixels, plus the frame and the document margin on both sides.
  QSize sizeHint() const override {
    const int frame = 2 * (frameWidth() + static_cast<int>(document()->documentMargin()));
    return {Scaled(200), lines_ * (fontMetrics().height() + 1) + frame};
  }
  QSize minimumSizeHint() const override { return sizeHint(); }

 private:
  int lines_;
};

// An empty QGridLayout already reports one row, so without the test the first control would land
// in row 1 below a blank one.
int NextRow(const QGridLayout& grid) { return grid.count() == 0 ? 0 : grid.rowCount(); }

bool KeepsWidth(const QWidget* control) {
  return control->sizePolicy().horizontalPolicy() == QSizePolicy::Fixed;
}

QToolButton* WithPicture(const QIcon& picture) {
  auto* button = new QToolButton;
  button->setIcon(picture);
  button->setIconSize({Scaled(kButtonPicture), Scaled(kButtonPicture)});
  return button;
}

// Each Begin lets a control keep the tool's variable up to date from its first value on. It returns
// the work that shows the variable anew, which is empty where there is no variable.
using ShowVariable = std::function<void()>;

// The Begin functions connect their signals before they call this, so a change that `set` causes
// already reaches `keep`.
template <class Value, class Set>
ShowVariable BeginWith(const FirstValue<Value>& start, Set set) {
  set(start.value);
  if (!start.read) return {};
  // Copies `read`, because `start` is gone by the time the form runs this.
  return [set, read = start.read] { set(read()); };
}

// `set` calls `keep` even when the field emits nothing. If the variable holds 150 and the field
// stays at 100, the variable becomes 100 and the two agree again.
template <class Value>
ShowVariable Begin(TZelkSpinEdit* edit, const FirstValue<Value>& start) {
  const auto keep = [edit, keep = start.keep] {
    keep(static_cast<Value>(std::is_integral_v<Value> ? edit->ValueInteger() : edit->Value()));
  };
  QObject::connect(edit, &TZelkSpinEdit::ValueChanged, edit, keep);
  return BeginWith(start, [edit, keep](Value value) {
    edit->SetValue(value);
    keep();  // a value beyond the range may have left the field as it was
  });
}

// toggled() comes only with a change, so a first value of false on a new button writes nothing
// back.
ShowVariable Begin(QAbstractButton* button, const FirstValue<bool>& on) {
  QObject::connect(button, &QAbstractButton::toggled, button, on.keep);
  return BeginWith(on, [button](bool value) { button->setChecked(value); });
}

// The variable never gets "no item", which a list also has while it is filled anew.
ShowVariable Begin(QComboBox* list, const std::vector<std::string>& items,
                   const FirstValue<int>& chosen) {
  for (const std::string& item : items) list->addItem(Translated(item));
  // Connected after the items are in: the first item added to an empty list becomes the current
  // one and would write 0 over the variable.
  QObject::connect(list, &QComboBox::currentIndexChanged, list, [keep = chosen.keep](int item) {
    if (item >= 0) keep(item);
  });
  SetNoItem(list, chosen.value);
  return BeginWith(chosen, [list](int item) { list->setCurrentIndex(item); });
}

}  // namespace

Rows::Rows(TForm& form, QWidget* widget) : form_(&form), widget_(widget) {
  grid_ = new QGridLayout(widget);
  // The name marks a grid that has a column of captions; Tiles removes it again.
  grid_->setObjectName(kRowsName);
  grid_->setColumnStretch(1, 1);
}

Rows Rows::Group(std::string_view caption, const char* name) {
  auto* box = new QGroupBox(Caption(caption));
  // The box shows its caption itself, so none is passed on and the box spans both columns.
  Place(name, {}, box);
  return {*form_, box};
}

// Successive calls stand side by side: the second finds the QHBoxLayout of the first in the last
// row and adds to it. A control placed in between starts a new band below. The layout of a Row is
// not mistaken for one, as it lies in grid column 1.
Rows Rows::Column() {
  auto* item = grid_->itemAtPosition(grid_->rowCount() - 1, 0);
  auto* columns = item ? qobject_cast<QHBoxLayout*>(item->layout()) : nullptr;
  if (!columns) {
    const int row = NextRow(*grid_);
    columns = new QHBoxLayout;
    grid_->addLayout(columns, row, 0, 1, 2);
    grid_->setRowStretch(row, 1);
  }
  auto* column = new QWidget;
  columns->addWidget(column);
  form_->columns_.push_back(column);
  Rows rows(*form_, column);
  // The grid around it already has margins; more would indent the column against the other rows.
  rows.grid_->setContentsMargins({});
  return rows;
}

// The copy shares the grid but remembers its row and layout, so controls added to it line up
// there. The original handle goes on below.
Rows Rows::Row(std::string_view caption) {
  Rows row = *this;
  row.row_ = NextRow(*grid_);
  row.beside_ = new QHBoxLayout;
  if (!caption.empty()) grid_->addWidget(new QLabel(Translated(caption)), row.row_, 0);
  // Added while still empty, which claims the row: NextRow then gives a later one to whatever
  // comes next.
  grid_->addLayout(row.beside_, row.row_, 1);
  return row;
}

Rows Rows::Tiles(int columns) {
  Rows tiles(*form_, Add("", {}, new QWidget));
  tiles.grid_->setObjectName("");  // it has no column of captions to line up
  tiles.grid_->setContentsMargins({});
  // Undoes the stretch set by the constructor, as PlaceTile decides by the tiles themselves which
  // columns widen.
  tiles.grid_->setColumnStretch(1, 0);
  tiles.tiles_ = columns;
  return tiles;
}

QTabWidget* Rows::Pages(const char* name) {
  auto* pages = new QTabWidget;
  Place(name, {}, pages);
  grid_->setRowStretch(grid_->rowCount() - 1, 1);
  return pages;
}

Rows Rows::Page(QTabWidget* pages, std::string_view caption, const char* name) {
  auto* page = new QWidget;
  page->setObjectName(name);
  pages->addTab(page, Caption(caption));
  return {*form_, page};
}

// The mode of the handle decides: tiles come first, then a Row, else a new row of the grid. There,
// a control without a caption spans both columns.
void Rows::Place(const char* name, std::string_view caption, QWidget* control) {
  control->setObjectName(name);
  // A tile has no cell for a caption, and PlaceTile relies on each tile being exactly one item of
  // the grid.
  assert(tiles_ == 0 || caption.empty());
  if (tiles_ > 0) return PlaceTile(control);
  QWidget* left = caption.empty() ? nullptr : new RowCaption(caption, control);
  if (beside_) return PlaceBeside(left, control);
  const int row = NextRow(*grid_);
  if (left) grid_->addWidget(left, row, 0);
  grid_->addWidget(control, row, left ? 1 : 0, 1, left ? 1 : 2);
}

// The first caption or tick of the row stands in the column of the captions.
void Rows::PlaceBeside(QWidget* left, QWidget* control) {
  const bool first = !grid_->itemAtPosition(row_, 0);
  const bool tick = qobject_cast<QCheckBox*>(control) || qobject_cast<QRadioButton*>(control);
  // A tick box brings its own text, so it can stand in for the caption and line up with those
  // above.
  if (first && tick && !left) return grid_->addWidget(control, row_, 0);
  if (left && first) grid_->addWidget(left, row_, 0);
  if (left && !first) beside_->addWidget(left);
  // Controls of a fixed width keep it; the others share the rest of the row.
  beside_->addWidget(control, KeepsWidth(control) ? 0 : 1);
}

// Tiles share the width; those of a fixed size keep together on the left.
void Rows::PlaceTile(QWidget* control) {
  // The number of tiles so far gives the cell: with 3 columns, the fifth tile finds 4 and goes to
  // row 4 / 3 = 1, column 4 % 3 = 1.
  const int column = grid_->count() % tiles_;
  grid_->addWidget(control, grid_->count() / tiles_, column);
  if (!KeepsWidth(control)) grid_->setColumnStretch(column, 1);
  // If the first column does not stretch, the empty column behind the last one takes the spare
  // width, which would otherwise spread the tiles apart.
  if (grid_->columnStretch(0) == 0) grid_->setColumnStretch(tiles_, 1);
}

// A control started from a plain value has no work to repeat. Leaving it out matters, since
// calling an empty std::function throws.
void Rows::Bind(std::function<void()> showVariable) {
  if (showVariable) form_->variables_.push_back(std::move(showVariable));
}

// The height goes to the row that is last at this moment, so call it after adding what is to grow.
// Horizontally, the whole widget claims a share beside its neighbours.
void Rows::TakeRoom() {
  grid_->setRowStretch(grid_->rowCount() - 1, 1);
  QSizePolicy wide = widget_->sizePolicy();
  wide.setHorizontalStretch(1);
  widget_->setSizePolicy(wide);
}

// Binds nothing yet. Begin sets the first value and reads it back at once, so callers must first
// finish what affects the reading, such as WholeNumber.
TZelkSpinEdit* Rows::AddNumber(const char* name, std::string_view caption, Range range) {
  auto* edit = new TZelkSpinEdit;
  edit->MinValue = range.least;
  edit->MaxValue = range.most;
  edit->Increment = range.step;
  Place(name, caption, edit);
  return edit;
}

TZelkSpinEdit* Rows::Length(const char* name, std::string_view caption,
                            FirstValue<double> millimetres, Range range) {
  auto* edit = AddNumber(name, caption, range);
  edit->EnableConvert = true;
  Bind(Begin(edit, millimetres));
  return edit;
}

TZelkSpinEdit* Rows::Number(const char* name, std::string_view caption, FirstValue<double> value,
                            Range range, int decimals) {
  auto* edit = AddNumber(name, caption, range);
  edit->Decimal = decimals;
  Bind(Begin(edit, value));
  return edit;
}

TZelkSpinEdit* Rows::Whole(const char* name, std::string_view caption, FirstValue<int> value,
                           Range range) {
  auto* edit = AddNumber(name, caption, range);
  edit->WholeNumber = true;
  Bind(Begin(edit, value));
  return edit;
}

QCheckBox* Rows::Check(const char* name, std::string_view caption, FirstValue<bool> on) {
  auto* box = Add(name, {}, new QCheckBox(Caption(caption)));
  Bind(Begin(box, on));
  return box;
}

QRadioButton* Rows::Radio(const char* name, std::string_view caption, FirstValue<bool> on) {
  auto* button = Add(name, {}, new QRadioButton(Caption(caption)));
  Bind(Begin(button, on));
  return button;
}

QComboBox* Rows::Choice(const char* name, std::string_view caption,
                        const std::vector<std::string>& items, FirstValue<int> chosen) {
  auto* list = Add(name, caption, new QComboBox);
  Bind(Begin(list, items, chosen));
  return list;
}

ItemList* Rows::Choice(const char* name, ItemLook look, const std::vector<std::string>& items,
                       FirstValue<int> chosen) {
  auto* list = Add(name, {}, new ItemList(std::move(look)));
  Bind(Begin(list, items, chosen));
  return list;
}

PresetList* Rows::Presets(const char* name, PresetOptions options) {
  auto* menu = new QToolButton;
  menu->setText("...");
  // Has to come before `options` is moved into the list.
  menu->setObjectName(options.names.button);
  auto* list = new PresetList(*form_, std::move(options));
  menu->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
  form_->On(menu, [=] { list->Menu()->popup(menu->mapToGlobal(QPoint(0, menu->height()))); });
  // A wrapper holds list and button, so that both count as one control in the grid. It stays
  // unnamed, and the list gets `name` below.
  auto* both = Add("", {}, new QWidget);
  auto* row = new QHBoxLayout(both);
  row->setContentsMargins({});
  row->addWidget(list);
  row->addWidget(menu);
  list->setObjectName(name);
  // The form remembers one list: another call replaces the pointer.
  form_->presets_ = list;
  return list;
}

QLineEdit* Rows::Text(const char* name, std::string_view caption, std::string_view text) {
  return Add(name, caption, new QLineEdit(FromUtf8(text)));
}

// The control keeps the pointer, so the string must stay in place as long as the control and the
// form use it.
QLineEdit* Rows::Text(const char* name, std::string_view caption, std::string* variable) {
  auto* edit = Text(name, caption, *variable);
  QObject::connect(edit, &QLineEdit::textChanged, edit,
                   [variable](const QString& text) { *variable = text.toStdString(); });
  Bind([edit, variable] {
    // setText() moves the cursor to the end, so text that already matches is left alone while the
    // user types.
    if (edit->text() != FromUtf8(*variable)) edit->setText(FromUtf8(*variable));
  });
  return edit;
}

QPlainTextEdit* Rows::Memo(const char* name, std::string_view caption, std::string* variable,
                           MemoLook look) {
  auto* memo = Add(name, caption, new MemoEdit(look));
  // Filled before the signal is connected, so this first text is not written back.
  memo->setPlainText(FromUtf8(*variable));
  grid_->setRowStretch(grid_->rowCount() - 1, 1);
  QObject::connect(memo, &QPlainTextEdit::textChanged, memo,
                   [memo, variable] { *variable = memo->toPlainText().toStdString(); });
  Bind([memo, variable] {
    if (memo->toPlainText() != FromUtf8(*variable)) memo->setPlainText(FromUtf8(*variable));
  });
  return memo;
}

// Only the number field is bound to the variable; the slider mirrors it. Dragging to 40 sets the
// field, whose signal sets the slider to 40 again, where QSlider emits nothing and the circle
// ends.
QSlider* Rows::Slider(const char* name, std::string_view caption, FirstValue<int> position,
                      Range range, const char* numberName) {
  Rows row = beside_ ? *this : Row();
  auto* slider = row.Add(name, caption, new QSlider(Qt::Horizontal));
  slider->setRange(static_cast<int>(range.least), static_cast<int>(range.most));
  slider->setMinimumWidth(Scaled(120));
  auto* number = row.Whole(numberName, {}, std::move(position), range);
  number->setFixedWidth(Scaled(64));
  new Companion(number, slider);
  // The field already holds its first value, but the connections follow below, so the slider is
  // brought level by hand.
  slider->setValue(number->ValueInteger());
  QObject::connect(number, &TZelkSpinEdit::ValueChanged, slider,
                   [=] { slider->setValue(number->ValueInteger()); });
  QObject::connect(slider, &QSlider::valueChanged, number, [number](int now) {
    if (now != number->ValueInteger()) number->SetValue(now);  // else the user is typing there
  });
  return slider;
}

ColorField* Rows::Color(const char* name, std::string_view caption, FirstValue<int> color) {
  auto* field = Add(name, caption, new ColorField);
  QObject::connect(field, &ColorField::ValueChanged, field, color.keep);
  Bind(BeginWith(color, [field](int value) { field->SetValue(value); }));
  return field;
}

TZelkSpinEdit* Rows::ColorNumber(const char* name, std::string_view caption,
                                 FirstValue<int> color) {
  Rows row = beside_ ? *this : Row();
  auto* number = row.Whole(name, caption, std::move(color));
  // Gets the plain number, not the variable, so that only the number field writes to it. For "Pen"
  // the swatch is named "PenImage"; the temporary string lasts until the end of the statement.
  auto* swatch = row.Color((std::string(name) + "Image").c_str(), {}, number->ValueInteger());
  SetStored(swatch, false);
  new Companion(swatch, number);
  QObject::connect(number, &TZelkSpinEdit::ValueChanged, swatch,
                   [=] { swatch->SetValue(number->ValueInteger()); });
  QObject::connect(swatch, &ColorField::ValueChanged, number, [number](int now) {
    if (now != number->ValueInteger()) number->SetValue(now);  // else the user is typing there
  });
  return number;
}

UnitList* Rows::Units(const char* name, const std::vector<std::string>& items,
                      UnitDecimals decimals) {
  return Add(name, "Units", new UnitList(items, std::move(decimals)));
}

QPushButton* Rows::Button(const char* name, std::string_view caption, std::function<void()> press) {
  auto* button = Add(name, {}, new QPushButton(Caption(caption)));
  // Otherwise Enter in a dialog could press this button while it has the focus or comes next.
  button->setAutoDefault(false);
  form_->OnPress(button, caption, std::move(press));
  return button;
}

QToolButton* Rows::Button(const char* name, std::string_view caption, const QIcon& picture,
                          std::function<void()> press) {
  QToolButton* button = WithPicture(picture);
  button->setText(Caption(caption));
  button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
  // A QToolButton has a fixed width by default. With Minimum it may widen, so KeepsWidth is false
  // and such tiles share the width.
  button->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Fixed);
  form_->On(button, std::move(press));
  return Add(name, {}, button);
}

QToolButton* Rows::PictureButton(const char* name, std::string_view hint, const QIcon& picture,
                                 std::function<void()> press) {
  QToolButton* button = WithPicture(picture);
  button->setToolTip(Translated(hint));
  // The button shows no text, so screen readers get the hint as its name.
  button->setAccessibleName(button->toolTip());
  form_->On(button, std::move(press));
  return Add(name, {}, button);
}

QToolButton* Rows::Toggle(const char* name, std::string_view hint, const QIcon& picture,
                          FirstValue<bool> down) {
  // The press itself does nothing; the new state reaches the variable through toggled(), which
  // Begin connects.
  QToolButton* button = PictureButton(name, hint, picture, [] {});
  // Must precede Begin, since setChecked() has no effect on a button that is not checkable.
  button->setCheckable(true);
  // Two thirds bring the picture from 24 to 16 pixels at 100 percent.
  if (beside_) button->setIconSize(button->iconSize() * 2 / 3);  // as high as the field beside it
  Bind(Begin(button, down));
  return button;
}

void Rows::Separator() {
  // Shape and shadow are different enums; the int avoids mixing them in one operation.
  Add("", {}, new QFrame)->setFrameStyle(int{QFrame::HLine} | QFrame::Sunken);
}

QLabel* Rows::Note(std::string_view text) {
  auto* note = Add("", {}, new QLabel(Translated(text)));
  note->setWordWrap(true);
  return note;
}

TextLabel* Rows::Figure(const char* name, std::string_view caption) {
  auto* figure = new TextLabel;
  // Only the weight is set, so family and size still come from the parent.
  QFont bold;
  bold.setBold(true);
  figure->setFont(bold);
  figure->setTextInteractionFlags(Qt::TextSelectableByMouse);
  return Add(name, caption, figure);
}

TextLabel* Rows::Status(const char* name) {
  auto* status = new TextLabel;
  status->setWordWrap(true);
  return Add(name, {}, status);
}

Illustration* Rows::Image(const char* name, const QIcon& picture, QSize size) {
  return Add(name, {}, new Illustration(picture, size));
}

QProgressBar* Rows::Bar(const char* name) {
  // The form keeps this pointer to reach the bar later; a second bar would take the place of the
  // first there.
  form_->bar_ = Add(name, {}, new QProgressBar);
  form_->bar_->setTextVisible(false);
  form_->bar_->setFixedHeight(Scaled(8));  // not to be taken for a field
  return form_->bar_;
}
