// The variables window stays beside the drawing: the table's columns and the shapes that they fill
// on the left, and the options, which can be folded away, on the right.
#include "base/CatalogFile.h"
#include "base/IniFile.h"
#include "base/Paths.h"
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "host/IVGDocument.h"
#include "ui/PresetList.h"
#include "ui/RowTable.h"
#include "ui/Settings.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"
#include "variable/merge/CodePagesView.h"
#include "variable/merge/TextJobs.h"
#include "variable/table/TableForm.h"
#include "variable/table/TableView.h"

namespace variable {

namespace {

constexpr const char* VariableConfigFile = "TVariable/Config.ini";
constexpr const char* VariablePresetsFile = "TVariable/VariablePresets.ini";
constexpr Range kSpace{0, 1000};
constexpr int kPicture = 32;

std::filesystem::path KeptTableFile() { return ProductPath("C:/Zelk/temp/temp.txt"); }

void AddBox(TZelkOneCurve& sample, const TRectDbl& box, bool filled) {
  sample.AddPathRectangle({box.Left, box.Bottom}, {box.Right, box.Top});
  if (filled) sample.Path.back().Color.Fill = 0;
}

// Four of nine cells are filled.
TZelkOneCurve SampleOfDirection(int direction) {
  const PageGrid grid{{}, {2, 2}, {1, 1}, 3, 3};
  TZelkOneCurve sample;
  for (int index = 0; index < 9; ++index) {
    AddBox(sample, grid.Cell(index, static_cast<LayoutDirection>(direction)), index < 4);
  }
  return sample;
}

TZelkOneCurve SampleOfOrigin(int origin) {
  const TRectDbl page{0, 59, 59, 0};
  const LayoutSettings settings{.origin = static_cast<LayoutOrigin>(origin),
                                .margins = {5, 5, 5, 5}};
  TZelkOneCurve sample;
  AddBox(sample, page, false);
  AddBox(sample, GridOf(page, 1, {24, 24}, settings).Cell(0, 0), true);
  return sample;
}

TZelkOneCurve SampleOfMarks(int kind) {
  const PageGrid grid{{}, {14, 14}, {8, 8}};
  TZelkOneCurve sample =
      CropMarksOf(grid, grid.Cell(0, 0), {.kind = static_cast<CropMarksKind>(kind)});
  AddBox(sample, grid.Cell(0, 0), true);
  return sample;
}

}  // namespace

class TVariable2014Fm : public TForm {
 public:
  TVariable2014Fm() : TForm("Variables", {.keepsPlace = true, .enterApplies = false}) {
    Rows left = Column();
    AddColumns(left.Group("Current base"));
    Rows data = left.Group("Data").Tiles(2);
    data.Button("ButtonEditBase", "Edit database", [this] { EditBase(); });
    data.Button("ButtonOpenBase", "Open database", [this] { OpenBase(); });
    AddJobs(left);

    Rows right = Column();
    QWidget* Panel2 = right;
    ShowWhen(Panel2, [this] { return !VariablesCompact; });
    const Rows text = AddTextReplacing(right.Group("Text replacement property", "TextReplacingGB"));
    PageControl1 = right.Pages("PageControl1");
    PageControl1->setUsesScrollButtons(false);
    AddLayout(Page(PageControl1, "Page layout"));
    codePages_ = new CodePages(*this, PageControl1, settings_);
    AddCollection(Page(PageControl1, "Collection"));
    Page(PageControl1, "Parameters")
        .Group("Fit objects to container")
        .Choice("FitImageCB", "Images", {"Fit longest edge", "Fit width and height", "As is"},
                &settings_.imageFit);
    AddPresets(right.Group("Preset and units"), {text, PageControl1});
  }

  // Every start begins anew, but with the table as the user has left it.
  void Launch() {
    if (!isVisible() && !unsaved_) LoadKeptTable();
    RebuildColumnList();
    VariablesCompact = true;
    PageControl1->setCurrentIndex(0);
    PageControl2->setCurrentIndex(0);
    ApplyRules();
    ShowBeside();
  }

  void ValuesChanged() override { codePages_->RefreshCodePreviews(); }

  void done(int result) override {
    if (unsaved_) KeepTable();  // All changes were kept, and another desk may have made some since.
    TForm::done(result);
  }

 private:
  void AddColumns(Rows group) {
    ColumnList = group.Fill("ColumnList", new RowTable(*this, {{"Column", 170}, {"", 30}}));
    ColumnList->Show([this] { return static_cast<int>(AssignedShapes.size()); },
                     [this](int column) -> TableRow {
                       const bool assigned = static_cast<bool>(AssignedShapes[column].shape);
                       return {{VariableTable.GetColName(column), assigned ? "✓" : ""},
                               TypeIcon(VariableTable.GetColType(column))};
                     });
    group.Button("ButtonAssignShape", "Assign shape", [this] { AssignShape(); });
    StatusBar1 = group.Status("StatusBar1");
    group.Whole("AssignCopyCount", "Copy count", &settings_.CopyCount, {1, 1000});
  }

  void AddJobs(Rows column) {
    Rows row = column.Tiles(5);
    row.PictureButton("ButtonPageNumbering", "Page numbering",
                      Sketch("<path d='M7 3H25V29H7Z'/><path class='new' d='M13 14l4 -3v12'/>"),
                      NumberPagesJob);
    row.PictureButton("ButtonFindAndReplace", "Find and replace",
                      Sketch("<circle cx='13' cy='13' r='10'/><path d='M20 20L29 29'/>"
                             "<path class='new' d='M9 18L13 7L17 18M10 15h6'/>"),
                      FindAndReplaceJob);
    PressOften(row.PictureButton("ButtonUndo", "Undo", Picture("Undo"), [] {
      if (GetHostState().HasDocument) ActiveDocument().Undo();
    }));
    row.Button("ButtonApply", "Apply", [this] { Merge(); });
    row.PictureButton("ButtonResizeForm", "Show or hide the options", Picture("Options"),
                      [this] { VariablesCompact = !VariablesCompact; });
  }

  Rows AddTextReplacing(Rows group) {
    auto* on = group.Check("TextReplaceVEnabled", "Replace shapes with text",
                           &settings_.ReplaceShapesWithText);
    auto* kind = group.Choice("TextReplaceVType", "Text type",
                              {"Artistic text", "Paragraph text", "Paragraph text (adjust height)"},
                              &settings_.textKind);
    auto* fit = group.Choice("TextReplaceVArtisticType", "Fit artistic text",
                             {"Do not fit (centered)", "Fit longest edge", "Fit width",
                              "Fit height", "Fit width and height", "Fit width if wider",
                              "Fit height if higher", "Fit width and height if bigger"},
                             &settings_.ArtisticTextFit);
    EnableWhen({kind, fit}, on);
    EnableWhen(fit, kind, {static_cast<int>(TextKind::kArtistic)});
    return group;
  }

  void AddLayout(Rows page) {
    LayoutSettings& layout = settings_.layout;
    Rows lists = page.Tiles(2);
    lists.Choice("PageLayoutDirection", {.picture = kPicture, .sample = SampleOfDirection},
                 {"Left -> Right", "Right -> Left", "Top -> Bottom", "Bottom -> Top"},
                 &layout.direction);
    lists.Choice("PageLayoutOrigin", {.picture = kPicture, .sample = SampleOfOrigin},
                 {"Left-top", "Center-top", "Right-top", "Center", "Left-bottom", "Center-bottom",
                  "Right-bottom"},
                 &layout.origin);
    PageControl2 = page.Pages("PageControl2");
    Rows margins = Page(PageControl2, "Margins");
    AddLeader(margins.Row(), "MarginsLeft", "Left", &layout.margins.Left);
    AddLocked(margins.Row(), "MarginsRight", "Right", &layout.margins.Right,
              "MarginsLockHorizontal", &locks_.right);
    AddLeader(margins.Row(), "MarginsTop", "Top", &layout.margins.Top);
    AddLocked(margins.Row(), "MarginsBottom", "Bottom", &layout.margins.Bottom,
              "MarginsLockVertical", &locks_.bottom);
    margins.Check("MarginsMirror", "Mirror margins", &layout.mirrorMargins);
    Rows gaps = Page(PageControl2, "Gaps");
    AddLeader(gaps.Row(), "GapHorizontal", "Horizontal", &layout.gaps.X);
    AddLocked(gaps.Row(), "GapVertical", "Vertical", &layout.gaps.Y, "GapLock", &locks_.gap);
    AddCropMarks(Page(PageControl2, "Cropmarks"), layout.marks);
  }

  // An empty place beside the field makes it as wide as the one below, which has a lock there.
  static void AddLeader(Rows row, const char* name, std::string_view caption, double* value) {
    row.Length(name, caption, value, kSpace);
    row.Add("", {}, new QWidget);
  }

  void AddLocked(Rows row, const char* name, std::string_view caption, double* value,
                 const char* lockName, bool* locked) {
    QWidget* field = row.Length(name, caption, value, kSpace);
    EnableWhen(field, row.Check(lockName, "Lock", locked), false);
  }

  static void AddCropMarks(Rows page, LayoutCropMarks& marks) {
    page.Check("CropMarksEnable", "Create cropmarks", &marks.create);
    page.Choice("CropMarksType", {.picture = kPicture, .sample = SampleOfMarks},
                {"Type #1", "Type #2"}, &marks.kind);
    page.Length("CropMarksLength", "Length", &marks.length, {1, 1000});
    page.Length("CropMarksOutlineWidth", "Outline width", &marks.outlineWidth, {0.001, 1000, 0.1});
    page.Length("CropMarksIside", "Inside", &marks.inside, kSpace);
  }

  void AddCollection(Rows page) {
    CollectionListView = page.Fill("CollectionListView", new RowTable(*this));
    CollectionListView->Show(images_, [](const CollectedImage& image) -> TableRow {
      return {.cells = {image.file.filename().string()}, .tick = image.ticked};
    });
    CollectionListView->OnTick = [this](int row, bool ticked) { images_[row].ticked = ticked; };
    CollectionListView->Menu()->Item("Selectall1", "Select all", [this] { TickImages(true); });
    CollectionListView->Menu()->Item("Clearselection1", "Clear selection",
                                     [this] { TickImages(false); });
    Rows row = page.Tiles(3);
    row.Button("ButtonAddImage", "Add images", [this] { AddImages(); });
    row.Choice("CollectionFileNames", std::string_view(),
               {"Do not add file name", "Add short file name", "Add full file name"}, &fileNames_);
    row.Button("ButtonCreateBaseFromImages", "Create database", [this] {
      if (images_.empty() || (typed_ && !AgreesToReplaceTyped())) return;
      VariableTable = TableOfImages(images_, fileNames_);
      TableReplaced();
    });
  }

  void AddPresets(Rows group, const Controls& held) {
    group
        .Presets("PresetCB", {.file = VariablePresetsFile,
                              .chosen = VariableConfigFile,
                              .section = "Preset",
                              .key = "PresetCB",
                              .nameIfDeleted = "New",
                              .proposal = " (New)",
                              .save = "",
                              .rename = "",
                              .names = {.add = "ButtonPresetAdd", .remove = "ButtonPresetDelete"}})
        ->Hold(held);
    group.Units("ecUnits", {"mm", "inch", "cm"}, 3)
        ->StoredIn(SettingsFile(VariableConfigFile), "Preset");
  }

  // A file that can't be read is set aside, or the empty table would be written over it.
  void LoadKeptTable() {
    std::string why;
    kept_ = KeptTime();
    const bool loaded = VariableTable.LoadFromFile(KeptTableFile(), &why);
    typed_ = VariableTable.ColCount() > 0 && KeptIsTyped(false);
    if (loaded) return;
    const std::filesystem::path aside = KeptTableFile() += ".damaged";
    std::filesystem::rename(KeptTableFile(), aside);
    ShowMessage(MessageKind::kWarning,
                TranslateText("Error opening file!") + "\r" + why + "\r" + aside.string());
  }

  // An older version did not tell. Its table goes without a question, but stays as a copy.
  static bool KeptIsTyped(bool otherwise) {
    return ReadSetting(SettingsFile(VariableConfigFile), "Table", "Typed", otherwise) != 0;
  }

  static std::filesystem::file_time_type KeptTime() {
    std::error_code missing;
    return std::filesystem::last_write_time(KeptTableFile(), missing);
  }

  // What another desk has typed meanwhile stays as a copy too.
  void KeepTable() {
    unsaved_ = true;
    Guarded([this] {
      if (KeptTime() != kept_ && std::filesystem::exists(KeptTableFile()) && KeptIsTyped(true))
        KeepCopy(KeptTableFile());
      unsaved_ = !SaveTable(VariableTable, KeptTableFile());
    });
    if (unsaved_) return;
    kept_ = KeptTime();
    IniWriteInteger(SettingsFile(VariableConfigFile), "Table", "Typed", typed_);
  }

  void RebuildColumnList() {
    AssignedShapes.assign(VariableTable.ColCount(), {});
    ColumnList->Refresh();
    StatusBar1->Show(TranslateText("Rows:") + " " + std::to_string(VariableTable.RowCount()));
  }

  void TableReplaced() {
    typed_ = false;
    kept_ = {};  // Another desk may still show the former table, so that one stays as a copy too.
    RebuildColumnList();
    KeepTable();
  }

  void EditBase() {
    const TVariableBase before = VariableTable;
    TVariableBase filed = typed_ ? TVariableBase() : before;
    EditVariableTable(VariableTable, filed);
    RebuildColumnList();
    const bool wasTyped = std::exchange(typed_, IsTyped(VariableTable, filed));
    if (unsaved_ || VariableTable != before || typed_ != wasTyped) KeepTable();
  }

  void OpenBase() {
    const std::vector<std::string> files = AskOpen("OpenDialog1", {.filter = kTableFilter});
    if (!files.empty() && OpenTable(VariableTable, typed_, files.front())) TableReplaced();
  }

  void AddImages() {
    for (const std::string& file :
         AskOpen("OpenDialog2", {.filter = kImageFilter, .several = true})) {
      images_.push_back({file});
    }
    CollectionListView->Refresh();
  }

  void TickImages(bool ticked) {
    for (CollectedImage& image : images_) image.ticked = ticked;
    CollectionListView->Refresh();
  }

  void AssignShape() {
    const auto column = ColumnList->Selected();
    if (!column) {
      Warn("Select column from list");
      return;
    }
    if (!RequireSelection({MessageKind::kWarning, 1, 1, texts::kSelectOneShape})) return;
    const IVGShape shape = ActiveDocument().Selection().Shape(1);
    const auto former = std::ranges::find(AssignedShapes, shape, &Assignment::shape);
    if (former != AssignedShapes.end()) {
      const std::string question = TranslateText("Already assigned! Re-assign?");
      if (ShowMessage(MessageKind::kQuestion, question, Buttons::kYesNo) != Answer::kYes) return;
      *former = {};
    }
    const bool isText = shape.Type() == VGShapeType::Text;
    AssignedShapes[*column] = {shape, isText ? shape.TextSelection() : std::nullopt,
                               isText ? shape.Text() : ""};
    ColumnList->Refresh();
  }

  MergeSettings CopyVariableSettings() const {
    MergeSettings settings = settings_;
    LayoutSettings& layout = settings.layout;
    if (locks_.right) layout.margins.Right = layout.margins.Left;
    if (locks_.bottom) layout.margins.Bottom = layout.margins.Top;
    if (locks_.gap) layout.gaps.Y = layout.gaps.X;
    return settings;
  }

  void Merge() {
    const std::int64_t labels = std::int64_t{VariableTable.RowCount()} * settings_.CopyCount;
    if (!RequireTemplate(VariableTable, AssignedShapes) || !AgreesToCount(labels)) return;
    std::string report;
    RunInWaitForm({.bar = true, .stop = "Stop."}, [&](Progress& progress) {
      report =
          MergeVariableData(VariableTable, AssignedShapes, CopyVariableSettings(), made_, progress);
    });
    if (!report.empty()) ShowMessage(MessageKind::kWarning, report);
  }

  TVariableBase VariableTable;
  bool typed_ = false;                     // The table is in no file of the user's.
  std::filesystem::file_time_type kept_;   // when this desk's table was kept
  bool unsaved_ = false;                   // The table's file could not be written.
  std::vector<Assignment> AssignedShapes;  // one for each column
  MadeLabels made_;
  MergeSettings settings_;
  struct {
    bool right = false, bottom = false, gap = false;
  } locks_;
  std::vector<CollectedImage> images_;
  FileNames fileNames_ = FileNames::kNone;
  bool VariablesCompact = true;

  RowTable* ColumnList;
  TextLabel* StatusBar1;
  QTabWidget* PageControl1;
  QTabWidget* PageControl2;
  CodePages* codePages_;
  RowTable* CollectionListView;
};

void StartVariables(int) {
  auto* form = FindForm<TVariable2014Fm>();
  (form ? form : new TVariable2014Fm)->Launch();
}

}  // namespace variable
