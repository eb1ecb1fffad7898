#include "ui/Rows.h"

#include <QGroupBox>
#include <QToolButton>

#include "ui/Form.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

// A caption is grey and hidden with its control.
class RowCaption : public QLabel {
 public:
  RowCaption(std::string_view text, QWidget* control) : QLabel(Caption(text)) {
    setBuddy(control);
    control->installEventFilter(this);
  }

  // The underlined letter parts the text, which then takes a little more room than Qt measures.
  QSize sizeHint() const override {
    return QLabel::sizeHint() + QSize(fontMetrics().height() / 8, 0);
  }
  QSize minimumSizeHint() const override { return sizeHint(); }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    const auto type = event->type();
    if (type == QEvent::EnabledChange) setEnabled(buddy()->isEnabled());
    if (type == QEvent::ShowToParent || type == QEvent::HideToParent)
      setVisible(!buddy()->isHidden());
    return QLabel::eventFilter(object, event);
  }
};

int NextRow(const QGridLayout& grid) { return grid.count() == 0 ? 0 : grid.rowCount(); }

// A control keeps the tool's variable up to date from its first value on.
template <class Value>
void Begin(TZelkSpinEdit* edit, const FirstValue<Value>& start) {
  QObject::connect(edit, &TZelkSpinEdit::ValueChanged, edit, [edit, keep = start.keep] {
    keep(static_cast<Value>(std::is_integral_v<Value> ? edit->ValueInteger() : edit->Value()));
  });
  edit->SetValue(start.value);
}

void Begin(QAbstractButton* button, const FirstValue<bool>& on) {
  QObject::connect(button, &QAbstractButton::toggled, button, on.keep);
  button->setChecked(on.value);
}

void Begin(QComboBox* list, const std::vector<std::string>& items, const FirstValue<int>& chosen) {
  for (const std::string& item : items) list->addItem(Translated(item));
  QObject::connect(list, &QComboBox::currentIndexChanged, list, chosen.keep);
  list->setCurrentIndex(chosen.value);
}

}  // namespace

Rows::Rows(TForm& form, QWidget* widget) : form_(&form), widget_(widget) {
  grid_ = new QGridLayout(widget);
  grid_->setObjectName(kRowsName);
  grid_->setColumnStretch(1, 1);
}

Rows Rows::Group(std::string_view caption, const char* name) {
  auto* box = new QGroupBox(Caption(caption));
  Place(name, {}, box);
  return {*form_, box};
}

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
  rows.grid_->setContentsMargins({});
  return rows;
}

Rows Rows::Row(std::string_view caption) {
  Rows row = *this;
  row.row_ = NextRow(*grid_);
  row.beside_ = new QHBoxLayout;
  if (!caption.empty()) grid_->addWidget(new QLabel(Translated(caption)), row.row_, 0);
  grid_->addLayout(row.beside_, row.row_, 1);
  return row;
}

QTabWidget* Rows::Pages(const char* name) {
  auto* pages = new QTabWidget;
  Place(name, {}, pages);
  grid_->setRowStretch(grid_->rowCount() - 1, 1);
  return pages;
}

Rows Rows::Page(QTabWidget* pages, std::string_view caption) {
  auto* page = new QWidget;
  pages->addTab(page, Caption(caption));
  return {*form_, page};
}

void Rows::Place(const char* name, std::string_view caption, QWidget* control) {
  control->setObjectName(name);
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
  if (first && tick && !left) return grid_->addWidget(control, row_, 0);
  if (left && first) grid_->addWidget(left, row_, 0);
  if (left && !first) beside_->addWidget(left);
  beside_->addWidget(control, 1);
}

void Rows::TakeRoom() {
  grid_->setRowStretch(grid_->rowCount() - 1, 1);
  QSizePolicy wide = widget_->sizePolicy();
  wide.setHorizontalStretch(1);
  widget_->setSizePolicy(wide);
}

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
  Begin(edit, millimetres);
  return edit;
}

TZelkSpinEdit* Rows::Number(const char* name, std::string_view caption, FirstValue<double> value,
                            Range range, int decimals) {
  auto* edit = AddNumber(name, caption, range);
  edit->Decimal = decimals;
  Begin(edit, value);
  return edit;
}

TZelkSpinEdit* Rows::Whole(const char* name, std::string_view caption, FirstValue<int> value,
                           Range range) {
  auto* edit = AddNumber(name, caption, range);
  edit->WholeNumber = true;
  Begin(edit, value);
  return edit;
}

QCheckBox* Rows::Check(const char* name, std::string_view caption, FirstValue<bool> on) {
  auto* box = Add(name, {}, new QCheckBox(Caption(caption)));
  Begin(box, on);
  return box;
}

QRadioButton* Rows::Radio(const char* name, std::string_view caption, FirstValue<bool> on) {
  auto* button = Add(name, {}, new QRadioButton(Caption(caption)));
  Begin(button, on);
  return button;
}

QComboBox* Rows::Choice(const char* name, std::string_view caption,
                        const std::vector<std::string>& items, FirstValue<int> chosen) {
  auto* list = Add(name, caption, new QComboBox);
  Begin(list, items, chosen);
  return list;
}

ItemList* Rows::Choice(const char* name, ItemLook look, const std::vector<std::string>& items,
                       FirstValue<int> chosen) {
  auto* list = Add(name, {}, new ItemList(std::move(look)));
  Begin(list, items, chosen);
  return list;
}

PresetList* Rows::Presets(const char* name, PresetOptions options) {
  auto* list = new PresetList(*form_, std::move(options));
  auto* menu = new QToolButton;
  menu->setText("...");
  menu->setObjectName("ButtonProfilePopUp");
  menu->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
  form_->On(menu, [=] { list->Menu()->popup(menu->mapToGlobal(QPoint(0, menu->height()))); });
  auto* both = Add("", {}, new QWidget);
  auto* row = new QHBoxLayout(both);
  row->setContentsMargins({});
  row->addWidget(list);
  row->addWidget(menu);
  list->setObjectName(name);
  form_->presets_ = list;
  return list;
}

QLineEdit* Rows::Text(const char* name, std::string_view caption, std::string_view text) {
  return Add(name, caption, new QLineEdit(FromUtf8(text)));
}

QLineEdit* Rows::Text(const char* name, std::string_view caption, std::string* variable) {
  auto* edit = Text(name, caption, *variable);
  QObject::connect(edit, &QLineEdit::textChanged, edit,
                   [variable](const QString& text) { *variable = text.toStdString(); });
  return edit;
}

UnitList* Rows::Units(const char* name, const std::vector<std::string>& items,
                      UnitDecimals decimals) {
  return Add(name, "Units", new UnitList(items, std::move(decimals)));
}

QPushButton* Rows::Button(const char* name, std::string_view caption, std::function<void()> press) {
  auto* button = Add(name, {}, new QPushButton(Caption(caption)));
  button->setAutoDefault(false);
  form_->On(button, std::move(press));
  return button;
}

QLabel* Rows::Note(std::string_view text) {
  auto* note = Add("", {}, new QLabel(Translated(text)));
  note->setWordWrap(true);
  return note;
}

QProgressBar* Rows::Bar(const char* name) {
  form_->bar_ = Add(name, {}, new QProgressBar);
  form_->bar_->setTextVisible(false);
  form_->bar_->setFixedHeight(Scaled(8));  // not to be taken for a field
  return form_->bar_;
}
