/*
 * Puts a table view over rows that are fetched through two callbacks, one for their number and one
 * for a single row. Show hands the callbacks to the inner Model, and Refresh compares the number
 * with the one last announced to the view. Ticks and edits run from the view into setData, on to
 * the handler and back through Refresh. A selection, a double click and Enter reach their handlers
 * through Tell, which passes the selected row.
 */
#include "ui/RowTable.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

constexpr QColor kMarkedGround(255, 110, 110);  // a red on which black can be read

}  // namespace

class RowTable::Model : public QAbstractTableModel {
 public:
  explicit Model(RowTable& table) : QAbstractTableModel(&table), table_(table) {}

  // Has a default because the constructor already refreshes, before Show is called. `rowAt` needs
  // none, as Row calls it only for rows below count().
  std::function<int()> count = [] { return 0; };
  std::function<TableRow(int)> rowAt;

  const TableColumn& Column(int column) const { return columns_[static_cast<std::size_t>(column)]; }

  void SetColumns(std::vector<TableColumn> columns) {
    beginResetModel();
    columns_ = std::move(columns);
    endResetModel();
  }

  // The kept row is dropped in any case, since its content may have changed. The model is reset
  // only if the number differs, because a reset clears the selection: with 5 rows before and
  // after, it stays and the view is merely repainted.
  void Refresh() {
    lastAsked_ = -1;
    if (count() != rows_) {
      beginResetModel();
      rows_ = count();
      endResetModel();
    }
    table_.viewport()->update();
  }

  int rowCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : rows_;
  }
  int columnCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : static_cast<int>(columns_.size());
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    if (orientation != Qt::Horizontal || section < 0 || section >= columnCount()) return {};
    if (role == Qt::TextAlignmentRole) return AlignmentOf(section);
    return role == Qt::DisplayRole ? Translated(Column(section).title) : QVariant();
  }

  QVariant data(const QModelIndex& index, int role) const override {
    if (!index.isValid()) return {};
    // This refers to the one kept row and holds until another row is asked for. IsCut below leads
    // back into data(), but for the same row.
    const TableRow& row = Row(index.row());
    const auto column = static_cast<std::size_t>(index.column());
    const TableCell cell = column < row.cells.size() ? row.cells[column] : "";
    if (role == Qt::DisplayRole || role == Qt::EditRole) return FromUtf8(cell.text);
    if (role == Qt::ToolTipRole && IsCut(index)) return FromUtf8(cell.text);
    if (role == Qt::TextAlignmentRole) return AlignmentOf(index.column());
    if (role == Qt::DecorationRole && column == 0 && !row.picture.isNull()) return row.picture;
    if (role == Qt::CheckStateRole && column == 0 && row.tick)
      return static_cast<int>(*row.tick ? Qt::Checked : Qt::Unchecked);
    if (role == Qt::BackgroundRole && row.marked) return kMarkedGround;
    // The ground is fixed, so the text must be too: a dark palette would put light letters on it.
    if (role == Qt::ForegroundRole && row.marked) return QColor(Qt::black);
    if (role != Qt::FontRole || !(row.bold || cell.bold)) return {};
    // Only the weight is set, so the view takes family and size from its own font.
    QFont bold;
    bold.setBold(true);
    return bold;
  }

  // A cell can be changed only while the matching handler is set. setData checks these flags first
  // and so never calls an empty handler.
  Qt::ItemFlags flags(const QModelIndex& index) const override {
    Qt::ItemFlags flags = QAbstractTableModel::flags(index);
    if (!index.isValid()) return flags;
    flags.setFlag(Qt::ItemIsEditable, table_.OnEdit && Column(index.column()).kind == kEditable);
    flags.setFlag(Qt::ItemIsUserCheckable, table_.OnTick && index.column() == 0);
    return flags;
  }

  bool setData(const QModelIndex& index, const QVariant& value, int role) override {
    const bool ticks = role == Qt::CheckStateRole;
    if (!flags(index).testFlag(ticks ? Qt::ItemIsUserCheckable : Qt::ItemIsEditable)) return false;
    // A message of the handler takes the focus from the cell, which then would be set once more.
    if (setting_ || value == data(index, role)) return false;
    setting_ = true;
    Guarded([&] {
      if (ticks)
        table_.OnTick(index.row(), value.toInt() == Qt::Checked);
      else
        table_.OnEdit(index.row(), index.column(), value.toString().toStdString());
    });
    setting_ = false;
    // Runs whatever the handler did with the value, so that the cell shows what the data now
    // holds, not what was typed.
    table_.Refresh();
    table_.form_.FollowValues();
    return true;
  }

 private:
  // A view asks many times for each cell of a row. The data may have shrunk since the last Refresh.
  const TableRow& Row(int row) const {
    // A row at or past count() becomes an empty TableRow, so `rowAt` needs no check of its own.
    if (row != lastAsked_) last_ = row < count() ? rowAt(row) : TableRow{};
    lastAsked_ = row;
    return last_;
  }

  bool IsCut(const QModelIndex& index) const {
    return table_.sizeHintForIndex(index).width() > table_.columnWidth(index.column());
  }

  int AlignmentOf(int column) const {
    return (Qt::AlignVCenter | (Column(column).kind == kNumbers ? Qt::AlignRight : Qt::AlignLeft))
        .toInt();
  }

  RowTable& table_;
  std::vector<TableColumn> columns_;
  // The number last announced to the view. It may differ from count() until the next Refresh, as
  // Qt wants such changes announced by a reset.
  int rows_ = 0;
  bool setting_ = false;
  // -1 matches no row, so the next request fetches anew.
  mutable int lastAsked_ = -1;
  mutable TableRow last_;
};

RowTable::RowTable(TForm& form, std::vector<TableColumn> columns)
    : form_(form), model_(new Model(*this)) {
  // This also creates the selection model, which Selected and Select use. SetColumns below ends in
  // a Refresh, so it has to come later. The table owns the model as its QObject parent.
  setModel(model_);
  setSelectionBehavior(SelectRows);
  setSelectionMode(SingleSelection);
  // Tab moves on to the next control of the form instead of the next cell.
  setTabKeyNavigation(false);
  setWordWrap(false);
  setIconSize({Scaled(16), Scaled(16)});
  horizontalHeader()->setHighlightSections(false);
  horizontalHeader()->setSectionsClickable(false);
  verticalHeader()->hide();
  SetLines(1);
  SetColumns(std::move(columns));
  connect(this, &QTableView::doubleClicked, this, [this] { Tell(OnOpen); });
}

void RowTable::Show(std::function<int()> count, std::function<TableRow(int row)> rowAt) {
  model_->count = std::move(count);
  model_->rowAt = std::move(rowAt);
  Refresh();
}

// The model goes first, because the size hint reads its number of rows and the rules may depend on
// what is selected.
void RowTable::Refresh() {
  model_->Refresh();
  updateGeometry();
  form_.ApplyRules();
}

std::optional<int> RowTable::Selected() const {
  const QItemSelection selection = selectionModel()->selection();
  // Checks the live number, since the data may have shrunk since the last Refresh: with row 4
  // selected and 4 items left, the answer is none.
  if (selection.isEmpty() || selection.first().top() >= model_->count()) return std::nullopt;
  return selection.first().top();
}

// reset() emits no signal. The old highlight therefore has to be repainted by hand, and the rules
// are applied here if no new row follows; otherwise selectionChanged does it.
void RowTable::Select(int row) {
  selectionModel()->reset();  // so that choosing the same row again is told too
  viewport()->update();
  if (model_->hasIndex(row, 0))
    setCurrentIndex(model_->index(row, 0));
  else
    form_.ApplyRules();
}

void RowTable::SetColumns(std::vector<TableColumn> columns) {
  // Taken before the columns are moved into the model. Of equally wide ones the first stretches.
  const auto widest = std::ranges::max_element(columns, {}, &TableColumn::width) - columns.begin();
  const bool titled =
      std::ranges::any_of(columns, [](const auto& one) { return !one.title.empty(); });
  setShowGrid(titled);
  horizontalHeader()->setVisible(titled);
  model_->SetColumns(std::move(columns));
  for (int column = 0; column < model_->columnCount(); ++column) {
    horizontalHeader()->setSectionResizeMode(
        column, column == widest ? QHeaderView::Stretch : QHeaderView::Interactive);
    setColumnWidth(column, ForLetters(model_->Column(column).width, form_));
  }
  Refresh();
}

void RowTable::SetHeight(int leastRows, int mostRows) {
  leastRows_ = leastRows;
  // std::clamp in sizeHint needs ordered limits: SetHeight(10, 5) becomes 10 to 10.
  mostRows_ = std::max(leastRows, mostRows);
  updateGeometry();
}

void RowTable::SetLines(int lines) {
  const int height = lines * form_.fontMetrics().lineSpacing() + Scaled(6);
  verticalHeader()->setMinimumSectionSize(height);
  verticalHeader()->setDefaultSectionSize(height);
}

PopupMenu* RowTable::Menu() {
  // Made on first request, so `menu_` stays null in a table without a menu, which the key and
  // mouse handlers check.
  if (!menu_) menu_ = new PopupMenu(form_);
  return menu_;
}

// With limits of 3 and 8, one row gives the height of 3, while 20 rows give the height of 8 and
// add the width of a scroll bar.
QSize RowTable::sizeHint() const {
  const int rows = model_->rowCount();
  QSize size(2 * frameWidth(), 2 * frameWidth());
  for (int column = 0; column < model_->columnCount(); ++column)
    size.rwidth() += ForLetters(model_->Column(column).width, form_);
  if (rows > mostRows_) size.rwidth() += verticalScrollBar()->sizeHint().width();
  size.rheight() +=
      std::clamp(rows, leastRows_, mostRows_) * verticalHeader()->defaultSectionSize();
  // Asks isHidden(), as isVisible() is also false before the form is shown.
  if (!horizontalHeader()->isHidden()) size.rheight() += horizontalHeader()->sizeHint().height();
  return size;
}

void RowTable::Tell(const std::function<void(int)>& handler) {
  const auto row = Selected();
  if (handler && row) Guarded([&] { handler(*row); });
}

// When a row is merely deselected, Tell finds none and stays silent, but the rules are still
// applied.
void RowTable::selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) {
  QTableView::selectionChanged(selected, deselected);
  Tell(OnSelect);
  form_.ApplyRules();
}

void RowTable::keyPressEvent(QKeyEvent* event) {
  const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  // While a cell is edited, Enter belongs to its editor.
  if (enter && OnOpen && state() != EditingState) return Tell(OnOpen);
  if (event->key() == Qt::Key_Menu && menu_) return menu_->popup(mapToGlobal(rect().center()));
  QTableView::keyPressEvent(event);
}

void RowTable::mousePressEvent(QMouseEvent* event) {
  // The base class goes first, so that the menu opens on the row it has just selected.
  QTableView::mousePressEvent(event);
  if (event->button() == Qt::RightButton && menu_) menu_->popup(event->globalPosition().toPoint());
}
