#include "variable/table/TableForm.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "base/Translate.h"
#include "base/Utf8.h"
#include "ui/Form.h"
#include "ui/PopupMenu.h"
#include "ui/ToolIcon.h"
#include "variable/table/TableView.h"

namespace variable {

namespace {

constexpr std::string_view kImportNote =
    "Note: you can import TAB or \";\" delimited TXT and CSV files";

struct TypeButton {
  const char* name;
  const char* caption;
  int type;
};
constexpr TypeButton kTypeButtons[] = {{"ColumnAssignStringButton", "String", ColTypeString},
                                       {"ColumnAssignImageButton", "Image", ColTypeImage},
                                       {"ColumnAssignQRButton", "QRCode", ColTypeQRCode},
                                       {"ColumnAssignDataMatrix", "DataMatrix", ColTypeDataMatrix},
                                       {"ColumnAssignBarCodeButton", "Barcode", ColTypeBarcode},
                                       {"ColumnAssignURLButton", "URL", ColTypeURL},
                                       {"ColumnAssignLinkButton", "Link", ColTypeLinkFlag}};

// A column of five cells, in which those that get a number are filled.
TZelkOneCurve SampleOfCells(int item) {
  constexpr std::pair<int, int> kNumbered[] = {{0, 4}, {0, 2}, {2, 4}, {2, 2}};
  TZelkOneCurve sample;
  for (int row = 0; row < 5; ++row) {
    sample.AddPathRectangle({0, -3.0 * row}, {9, -3.0 * row - 2});
    if (row >= kNumbered[item].first && row <= kNumbered[item].second) {
      sample.Path.back().Color.Fill = 0;
    }
  }
  return sample;
}

bool Agreed(const std::string& question) {
  return ShowMessage(MessageKind::kQuestion, question, Buttons::kYesNo) == Answer::kYes;
}

std::string AskColumnName(std::string_view proposal) {
  return AskText(TranslateText("Enter column name"), proposal).value_or("");
}

}  // namespace

class TVariable2014BaseFm : public TForm {
 public:
  TVariable2014BaseFm(TVariableBase& table, TVariableBase& filed)
      : TForm("Variables", {.saveOn = SaveOn::kNever, .size = {810, 700}, .enterApplies = false}),
        EditorTable(table),
        filed_(filed) {
    Rows left = Column();
    const Rows tools = left.Tiles(5);
    StringGrid1 = left.Fill("StringGrid1", new TableView(table));
    AddCommands(tools);
    Rows right = Column();
    AddFiles(right.Group("Base"));
    AddTypes(right.Group("Column type").Tiles(2));
    AddGenerator(right.Group("Cell numbers generator"));
    AddReplace(right.Group("Replace text"));
    StatusBar1 = left.Status("StatusBar1");
    StatusBar1->setMinimumHeight(2 * fontMetrics().lineSpacing());
    Explain(StringGrid1,
            "Note: to edit cell press Enter, or enter new value (old value will be deleted)...");
    Buttons(OK.Named("CloseButton", "Close"));
    StringGrid1->setFocus();
  }

  void done(int result) override {
    StringGrid1->FinishEditing();
    TForm::done(result);
  }

 protected:
  // Enter and Escape end the typing in a cell. They must neither close the window nor press Apply.
  void keyPressEvent(QKeyEvent*) override {}

  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() == QEvent::Enter && notes_.contains(object)) {
      StatusBar1->Show(TranslateText(notes_[object]));
    }
    return TForm::eventFilter(object, event);
  }

 private:
  void Explain(QWidget* control, std::string_view note) {
    notes_[control] = note;
    control->installEventFilter(this);
  }

  std::function<void()> Editing(std::function<void()> edit) {
    return [this, edit] {
      StringGrid1->FinishEditing();
      edit();
      StringGrid1->RefreshTableGrid();
    };
  }

  // The edit needs selected cells.
  std::function<void()> EditingBlock(std::function<void(const CellBlock&)> edit) {
    return Editing([this, edit] {
      if (const auto block = StringGrid1->Block()) edit(*block);
    });
  }

  // Each command is a button over the grid and an item of its menu.
  void AddCommands(Rows tools) {
    auto* menu = new PopupMenu(*this);
    const auto add = [&](PopupMenu* to, const std::string& name, std::string_view caption,
                         const QIcon& picture, const std::function<void()>& edit) {
      const auto command = [this, edit] {
        edit();
        StringGrid1->setFocus();  // What is typed next is meant for a cell.
      };
      tools.PictureButton((name + "Button").c_str(), caption, picture, command);
      return to->Item(name.c_str(), caption, command);
    };
    const auto column = [](const std::string& mark) {
      return Sketch("<path d='M4 4h10v24h-10zM4 12h10M4 20h10'/><path class='new' d='" + mark +
                    "'/>");
    };
    PopupMenu* columns = menu->Menu("Column");
    add(columns, "Addcolumn1", "Add column", column("M19 16h10M24 11v10"),
        Editing([this] { AddColumn(); }));
    QAction* rename = add(columns, "Renamecolumn1", "Rename column",
                          column("M19 22L24 9L29 22M21 18h6"), Editing([this] { RenameColumn(); }));
    QAction* remove = add(columns, "Deletecolumn1", "Delete column", column("M20 12l8 8m0 -8l-8 8"),
                          Editing([this] { DeleteColumn(); }));
    add(menu->Menu("Row"), "Deleterow1", "Delete row",
        Sketch("<path d='M4 4h24v10h-24zM12 4v10M20 4v10'/>"
               "<path class='new' d='M12 20l8 8m0 -8l-8 8'/>"),
        EditingBlock([this](const CellBlock& block) { DeleteRows(block); }));
    menu->insertAction(columns->menuAction(),
                       add(menu, "Assignimage1", "Assign image", TypeIcon(ColTypeImage),
                           EditingBlock([this](const CellBlock& block) { AssignImage(block); })));
    menu->OnOpening([=, this] {
      for (QAction* item : {rename, remove}) item->setEnabled(CurrentColumn() >= 0);
    });
    StringGrid1->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(StringGrid1, &QWidget::customContextMenuRequested, menu, &PopupMenu::OpenAtMouse);
  }

  void AddFiles(Rows group) {
    Rows buttons = group.Tiles(2);
    Explain(buttons.Button("BaseLoadButton", "Load database", Editing([this] { LoadBase(); })),
            kImportNote);
    Explain(buttons.Button("BaseSaveButton", "Save database", Editing([this] { SaveBase(); })),
            "Note: base will be saved in TAB delimited TXT file");
    group.Note(kImportNote);
  }

  void AddTypes(Rows tiles) {
    for (const TypeButton& button : kTypeButtons) {
      tiles.Button(button.name, button.caption, TypeIcon(button.type),
                   EditingBlock([this, type = button.type](const CellBlock& block) {
                     SetColumnTypes(EditorTable, block, type);
                   }));
    }
  }

  void AddGenerator(Rows group) {
    auto* cells =
        group.Choice("GeneratorCB", {.picture = 32, .sample = SampleOfCells},
                     {"All cells", "From start to cell", "From cell to end", "Only selected cells"},
                     &generator_.cells);
    group.Number("GeneratorStart", "Start value", &generator_.start);
    group.Number("GeneratorIncrement", "Increment", &generator_.increment);
    EnableWhen(group.Whole("GeneratorQuantity", "Quantity", &generator_.quantity, {0, 1'000'000}),
               cells, {static_cast<int>(NumberedCells::kToEnd)});
    group.Text("GeneratorPrefix", "Prefix", &generator_.prefix);
    group.Text("GeneratorSuffix", "Suffix", &generator_.suffix);
    group.Button("GeneratorApplyButton", "Apply", EditingBlock([this](const CellBlock& block) {
                   GenerateNumbers(EditorTable, block, generator_, generated_);
                 }));
  }

  void AddReplace(Rows group) {
    group.Text("ReplaceFind", "Find", &find_);
    group.Text("ReplaceRepalceWith", "Replace", &replacement_);
    group.Button("ReplaceButton", "Replace",
                 Editing([this] { ReplaceInCells(EditorTable, find_, replacement_); }));
  }

  int CurrentColumn() const { return StringGrid1->currentIndex().column(); }  // -1: none

  void AddColumn() {
    const std::string name = AskColumnName("New Column");
    if (name.empty()) return;
    EditorTable.AddCol(name);
    if (EditorTable.RowCount() == 0) EditorTable.AddRow();
    MarkLastColumn();
  }

  // What is typed next is meant for the new column, but an empty table is filled from its first
  // one.
  void MarkLastColumn() {
    const auto isEmpty = [this](int row) { return EditorTable.RowIsEmpty(row); };
    if (std::ranges::all_of(std::views::iota(0, EditorTable.RowCount()), isEmpty)) return;
    StringGrid1->RefreshTableGrid();
    const QModelIndex marked = StringGrid1->currentIndex();
    // In the empty row at the end, a text would become a label of its own.
    const bool isBelow = marked.row() == EditorTable.RowCount() - 1 && isEmpty(marked.row());
    const int row = isBelow ? 0 : marked.row();
    StringGrid1->setCurrentIndex(marked.sibling(row, EditorTable.ColCount() - 1));
  }

  void RenameColumn() {
    if (CurrentColumn() < 0) return;
    const std::string name = AskColumnName(EditorTable.GetColName(CurrentColumn()));
    if (!name.empty()) EditorTable.SetColName(CurrentColumn(), name);
  }

  void DeleteColumn() {
    const int column = CurrentColumn();
    if (column >= 0 &&
        Agreed(TranslateText("Delete column \"") + EditorTable.GetColName(column) + "\"?")) {
      EditorTable.RemoveCol(column);
    }
  }

  std::string TitleOf(int row) const {  // its number and its first text
    for (int column = 0; column < EditorTable.ColCount(); ++column) {
      const std::string cell = EditorTable.GetCell(column, row);
      if (!cell.empty()) return EditorTable.GetRowName(row) + " \"" + cell + '"';
    }
    return EditorTable.GetRowName(row);
  }

  void DeleteRows(const CellBlock& block) {
    // After Enter the cursor stands a row below the text that was typed.
    std::string rows = TitleOf(block.top);
    if (block.bottom > block.top) rows += " - " + TitleOf(block.bottom);
    if (!Agreed(TranslateText("Delete row") + " " + rows + "?")) return;
    EditorTable.RemoveRow(block.top, block.bottom - block.top + 1);
  }

  void AssignImage(const CellBlock& block) {
    const std::vector<std::string> files = AskOpenFiles({.filter = kImageFilter});
    if (files.empty() || !std::filesystem::exists(files.front())) return;
    for (int column = block.left; column <= block.right; ++column) {
      for (int row = block.top; row <= block.bottom; ++row) {
        EditorTable.SetCell(column, row, files.front());
      }
    }
  }

  void LoadBase() {
    const std::vector<std::string> files = AskOpenFiles({.filter = kTableFilter});
    if (files.empty()) return;
    folder_ = std::filesystem::path(files.front()).parent_path().string();
    if (OpenTable(EditorTable, IsTyped(EditorTable, filed_), files.front())) filed_ = EditorTable;
  }

  void SaveBase() {
    std::filesystem::path file =
        AskSaveFile({.filter = "TXT|*.txt", .folder = folder_}).value_or("");
    if (file.empty()) return;
    if (!SameName(file.extension().string(), ".txt")) {
      file += ".txt";  // Only steps without a person leave it out.
      if (std::filesystem::exists(file) && !AgreesToReplace(file.filename().string())) return;
    }
    if (SaveTable(EditorTable, file)) filed_ = EditorTable;
  }

  TVariableBase& EditorTable;
  TVariableBase& filed_;
  Generator generator_;
  GeneratedCells generated_;
  std::string find_, replacement_;
  std::string folder_;  // of the table that was loaded last
  std::map<QObject*, std::string_view> notes_;

  TableView* StringGrid1;
  TextLabel* StatusBar1;
};

void EditVariableTable(TVariableBase& table, TVariableBase& filed) {
  // Without a row there is no cell to type into.
  if (table.ColCount() > 0 && table.RowCount() == 0) table.AddRow();
  TVariable2014BaseFm{table, filed}.Run();
  const int last = table.RowCount() - 1;
  if (table.RowIsEmpty(last)) table.RemoveRow(last);
}

}  // namespace variable
