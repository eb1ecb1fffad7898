#include "variable/table/TableView.h"

#include <QHeaderView>
#include <QStyledItemDelegate>
#include <map>

#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace variable {

namespace {

constexpr QColor kTeal(0, 128, 128);
constexpr int kIconSide = 16;  // pixels at 100 percent

std::string SketchOfKind(int kind) {
  switch (kind) {
    case ColTypeString:
      return "<path stroke-width='3' d='M7 10V6H25V10M16 6V26M12 26H20'/>";
    case ColTypeImage:
      return "<path d='M3 6H29V26H3ZM3 23L12 14L19 21L23 17L29 23'/><circle cx='22' cy='11' "
             "r='1'/>";
    case ColTypeQRCode:
      return "<path stroke-width='3' d='M5 5h8v8h-8zM19 5h8v8h-8zM5 19h8v8h-8zM19 19h2v2M27 "
             "19v2M21 27h6v-2'/>";
    case ColTypeBarcode:
      return "<path d='M3 6V26M7 6V26M9 6V26M15 6V26M19 6V26M25 6V26M27 6V26M29 6V26'/>";
    case ColTypeURL:
      return "<circle cx='16' cy='16' r='12'/><ellipse cx='16' cy='16' rx='5' ry='12'/>"
             "<path d='M4 16H28'/>";
    case ColTypeDataMatrix:
      return "<path stroke-width='4' stroke-linecap='butt' d='M6 4V26H28M12 6h4M20 6h4M24 10h4M24 "
             "18h4M8 14h12M16 18h4M12 22h4'/>";
    default:
      return {};
  }
}

// The type stands at the end of the cell, so that the texts line up with their column's name.
class IconOnTheRight : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

 protected:
  void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
    QStyledItemDelegate::initStyleOption(option, index);
    option->decorationPosition = QStyleOptionViewItem::Right;
  }
};

}  // namespace

QIcon TypeIcon(int type) {
  constexpr const char* kLink =
      "<g stroke-width='4'><path class='new' d='M17 29L29 17M20 17H29V26'/></g>";
  return Sketch(SketchOfKind(KindOf(type)) + (IsLinked(type) ? kLink : ""));
}

class TableView::Model : public QAbstractTableModel {
 public:
  explicit Model(TableView& view) : QAbstractTableModel(&view), view_(view), table_(view.table_) {}

  // Columns and rows come and go at the end, so the cursor and the widths stay as they are.
  void FollowSize() {
    const int rows = table_.RowCount(), columns = table_.ColCount();
    if (rows != rows_) {
      const bool grows = rows > rows_;
      grows ? beginInsertRows({}, rows_, rows - 1) : beginRemoveRows({}, rows, rows_ - 1);
      rows_ = rows;
      grows ? endInsertRows() : endRemoveRows();
    }
    if (columns != columns_) {
      const bool grows = columns > columns_;
      grows ? beginInsertColumns({}, columns_, columns - 1)
            : beginRemoveColumns({}, columns, columns_ - 1);
      columns_ = columns;
      grows ? endInsertColumns() : endRemoveColumns();
    }
  }

  int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : rows_; }
  int columnCount(const QModelIndex& parent) const override {
    return parent.isValid() ? 0 : columns_;
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    if (role != Qt::DisplayRole) return {};
    return FromUtf8(orientation == Qt::Horizontal ? table_.GetColName(section)
                                                  : table_.GetRowName(section));
  }

  QVariant data(const QModelIndex& index, int role) const override {
    const int type = table_.GetColType(index.column());
    if (role == Qt::DecorationRole) return IconOf(type);
    if (role != Qt::DisplayRole && role != Qt::EditRole && role != Qt::ForegroundRole) return {};
    const std::string cell = table_.GetCell(index.column(), index.row());
    const bool found = role != Qt::EditRole && KindOf(type) == ColTypeImage && Exists(cell);
    if (role == Qt::ForegroundRole) return found ? QVariant(kTeal) : QVariant();
    return FromUtf8(found ? std::filesystem::path(cell).filename().string() : cell);
  }

  Qt::ItemFlags flags(const QModelIndex& index) const override {
    return QAbstractTableModel::flags(index) | Qt::ItemIsEditable;
  }

  bool setData(const QModelIndex& index, const QVariant& value, int) override {
    table_.SetCell(index.column(), index.row(), value.toString().toStdString());
    Q_EMIT dataChanged(index, index);
    view_.OfferEmptyRow();
    return true;
  }

 private:
  // Drawing an icon and asking for a file are too slow for every cell at every painting.
  const QPixmap& IconOf(int type) const {
    QPixmap& icon = icons_[type];
    if (icon.isNull()) icon = TypeIcon(type).pixmap(Scaled(kIconSide));
    return icon;
  }

  bool Exists(const std::string& file) const {
    const auto [known, isNew] = files_.try_emplace(file);
    std::error_code unknown;
    if (isNew) known->second = std::filesystem::is_regular_file(file, unknown);
    return known->second;
  }

  TableView& view_;
  TVariableBase& table_;
  int rows_ = 0, columns_ = 0;
  mutable std::map<int, QPixmap> icons_;
  mutable std::map<std::string, bool> files_;
};

TableView::TableView(TVariableBase& table) : table_(table), model_(new Model(*this)) {
  setModel(model_);
  setItemDelegate(new IconOnTheRight(this));
  setSelectionMode(ContiguousSelection);
  setWordWrap(false);
  horizontalHeader()->setDefaultSectionSize(Scaled(120));
  horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
  // To highlight a column's name, Qt would ask every row whether it is selected.
  horizontalHeader()->setHighlightSections(false);
  verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
  verticalHeader()->setDefaultSectionSize(Scaled(22));
  RefreshTableGrid();
}

void TableView::RefreshTableGrid() {
  model_->FollowSize();
  if (!currentIndex().isValid()) setCurrentIndex(model_->index(0, 0));
  if (!Block()) selectionModel()->select(currentIndex(), QItemSelectionModel::Select);
  OfferEmptyRow();
  for (QAbstractItemView* part :
       std::initializer_list<QAbstractItemView*>{this, horizontalHeader(), verticalHeader()}) {
    part->viewport()->update();
  }
}

std::optional<CellBlock> TableView::Block() const {
  std::optional<CellBlock> block;
  for (const QItemSelectionRange& range : selectionModel()->selection()) {
    const CellBlock part{range.left(), range.top(), range.right(), range.bottom()};
    const CellBlock all = block.value_or(part);
    block = {std::min(all.left, part.left), std::min(all.top, part.top),
             std::max(all.right, part.right), std::max(all.bottom, part.bottom)};
  }
  return block;
}

void TableView::OfferEmptyRow() {
  const int last = table_.RowCount() - 1;
  const bool inStep = model_->rowCount({}) == table_.RowCount();  // It is not while rows go.
  if (!inStep || currentIndex().row() != last || table_.RowIsEmpty(last)) return;
  table_.AddRow();
  model_->FollowSize();
}

void TableView::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
  QTableView::currentChanged(current, previous);
  if (model_->columnCount({}) == table_.ColCount()) OfferEmptyRow();
}

void TableView::keyPressEvent(QKeyEvent* event) {
  const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (enter && state() != EditingState && currentIndex().isValid()) return edit(currentIndex());
  QTableView::keyPressEvent(event);
}

}  // namespace variable
