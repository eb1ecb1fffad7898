#include "costing/table/CostTableForm.h"

#include <QHeaderView>
#include <QScreen>

#include "base/SafeFile.h"
#include "base/System.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace costing {

namespace {

// These are pixels at 100 percent.
constexpr int kWidestName = 180, kCellMargins = 14, kSwatchRoom = 22, kRoomBesideRows = 200;

PriceChoice AddChoice(Rows row, const std::string& name, std::string_view caption) {
  auto* list = row.Choice((name + "Name").c_str(), caption, {});
  list->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
  list->setMinimumContentsLength(16);
  return {list, row.Number((name + "Price").c_str(), {}, 1.0, {0, 1e6}, 4)};
}

}  // namespace

void PriceChoice::Show(const std::vector<std::string>& names, int chosen, double shownPrice) const {
  name->clear();
  for (const std::string& one : names) name->addItem(FromUtf8(one));
  name->setCurrentIndex(chosen);
  price->SetValue(shownPrice);
}

CostTableForm::CostTableForm(std::string_view title)
    : TForm(title, {.saveOn = SaveOn::kByHand, .keepsPlace = true}) {
  layout()->setSizeConstraint(QLayout::SetFixedSize);
  ListBox1 = Fill("ListBox1", new RowTable(*this));
  ListBox1->Show([this] { return static_cast<int>(table_.LineCount()); },
                 [this](int line) { return RowAt(static_cast<std::size_t>(line)); });
  UnitsLabel = Add("UnitsLabel", {}, new TextLabel);
  OutdatedLabel = Add("OutdatedLabel", {}, new TextLabel);
  OutdatedLabel->setStyleSheet("color: " + WarningColor().name());
  ShowWhen(OutdatedLabel, [this] { return !OutdatedLabel->text().isEmpty(); });
  ButtonAdd = Action("ButtonAdd", "Add", [this] { AddSelection(); });
  SpeedButton1 = Action("SpeedButton1", "Options", [this] { ShowOptions(); });
  SpeedButton1->setIcon(Picture("Options"));
  Buttons(Close);
  AddPricePanel();
  AddMenu();
}

void CostTableForm::AddPricePanel() {
  PricePanel = new EditorPanel(*this, "PricePanel", ListBox1);
  material_ = AddChoice(PricePanel->Row(), "PriceMaterial", "Material");
  service_ = AddChoice(PricePanel->Row(), "PriceService", "Service");
  auto* ok = PricePanel->AddOK("ButtonOKPrice", [this] { TakePrices(edited_); });
  PricePanel->Blocks(SpeedButton1);
  ListBox1->OnOpen = [this, ok](int row) {
    if (row >= std::ssize(table_.rows)) return;
    edited_ = static_cast<std::size_t>(row);
    ShowPrices(edited_);
    PricePanel->Open();
    ok->setFocus();
  };
}

void CostTableForm::AddMenu() {
  PopupMenu* menu = ListBox1->Menu();
  menu->setObjectName("PopupMenu1");
  QAction* copy = menu->Item("Copyfilenametoclipboard1", "Copy filename to clipboard",
                             [this] { System().setClipboard(FileName()); });
  menu->Item("SaveAs", "Save as...", [this] { SaveAs(); });
  menu->OnOpening([this, copy] { copy->setEnabled(!FileName().empty()); });
}

void CostTableForm::ShowTable(CostTable table) {
  const int selected = ListBox1->Selected().value_or(-1);
  table_ = std::move(table);
  std::vector<TableColumn> columns;
  for (const std::size_t column : ShownColumns(table_.switches))
    columns.push_back(FittedColumn(column));
  ListBox1->SetColumns(std::move(columns));
  const int room = screen()->availableSize().height() - Scaled(kRoomBesideRows);
  ListBox1->SetHeight(1, room / ListBox1->verticalHeader()->defaultSectionSize());
  ListBox1->Select(selected);
  UnitsLabel->Show(TranslateText("Units") + ": " +
                   TranslateText(table_.units == CostUnits::kMetres ? "M" : "inch"));
}

void CostTableForm::ShowOutdated(std::string_view reason) {
  OutdatedLabel->Show(reason.empty() ? "" : TranslateLines({reason, kRestartHint}));
  ApplyRules();
}

TableRow CostTableForm::RowAt(std::size_t line) const {
  const auto cells = table_.Cells(line);
  const CostRow& row = line < table_.rows.size() ? table_.rows[line] : table_.totals;
  TableRow shown{.bold = line > table_.rows.size(), .marked = row.marked};
  if (row.color) shown.picture = Swatch(*row.color);
  for (const std::size_t column : ShownColumns(table_.switches)) {
    const bool byTime = row.tookTime && column == kServiceCostColumn;
    shown.cells.emplace_back(cells[column] + (byTime ? " t" : ""), byTime);
  }
  return shown;
}

// A figure is never cut off. No cost is longer than its total, so only the other texts are
// searched.
TableColumn CostTableForm::FittedColumn(std::size_t column) const {
  constexpr std::array<std::string CostRow::*, kCostColumns.size()> kTextOf{
      nullptr, &CostRow::name,        &CostRow::materialSize, &CostRow::materialName,
      nullptr, &CostRow::serviceSize, &CostRow::serviceName};
  std::string longest = column == 0 ? std::to_string(table_.rows.size())
                                    : table_.Cells(table_.LineCount() - 1)[column];
  if (column == kServiceCostColumn) longest += " t";
  for (const CostRow& row : table_.rows) {
    if (const auto text = kTextOf[column]; text && (row.*text).size() > longest.size())
      longest = row.*text;
  }
  QFont bold = font();
  bold.setBold(true);
  const CostColumn& kind = kCostColumns[column];
  const QFontMetrics letters(kind.isName ? font() : bold);
  int width = std::max(letters.horizontalAdvance(FromUtf8(longest)),
                       letters.horizontalAdvance(Translated(kind.header)));
  width = width * 100 / ForLetters(100, *this) + kCellMargins + (column == 0 ? kSwatchRoom : 0);
  if (kind.isName) width = std::min(width, kWidestName);
  return {kind.header, std::max(width, kind.width), kind.isName ? kTexts : kNumbers};
}

void CostTableForm::SaveAs() {
  const auto file = AskSave(
      "SaveDialog1", {.filter = "CSV files (*.csv)|*.csv", .anyEnding = true, .onlyLetters = true});
  if (!file || file->empty()) return;
  try {
    WriteFileSafely(*file, CsvOf(table_));
  } catch (const std::runtime_error&) {
    Refuse("Wrong file name!");
  }
}

// New rows must not push the totals and the buttons below the screen.
void CostTableForm::resizeEvent(QResizeEvent* event) {
  TForm::resizeEvent(event);
  const QRect room = screen()->availableGeometry();
  const int below = frameGeometry().bottom() - room.bottom();
  if (isVisible() && below > 0) move(x(), std::max(room.top(), y() - below));
}

void AddColumnSwitches(Rows rows, ColumnSwitches& switches, std::string_view sizeCaption) {
  rows.Check("ShowColumn1", "Name (from CorelDRAW palette)", &switches[1])->setEnabled(false);
  rows.Check("ShowColumn2", sizeCaption, &switches[2]);
  rows.Check("ShowColumn3", "Sheet name and cost", &switches[3]);
  rows.Check("ShowColumn4", "Sheet price", &switches[4]);
  rows.Check("ShowColumn5", "Service value", &switches[5]);
  rows.Check("ShowColumn6", "Service name and price", &switches[6]);
  rows.Check("ShowColumn7", "Service price", &switches[7]);
  rows.Check("ShowColumn8", "Block common price", &switches[8]);
}

}  // namespace costing
