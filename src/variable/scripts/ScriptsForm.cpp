// The window of the scripts: a preview, and beside it the chosen script's values or its text.
#include "base/IniFile.h"
#include "base/TextFile.h"
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "bridge/WriteShapes.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/Preview.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/UnattendedStep.h"
#include "ui/ValueGrid.h"
#include "variable/Lines.h"
#include "variable/ReplaceAll.h"
#include "variable/scripts/Script.h"
#include "variable/scripts/ScriptFiles.h"

namespace variable {

constexpr std::string_view kConfigFile = "C:/Zelk/Zelk/ini/TScripts/Config.ini";

class TScriptsFm2022 : public TForm {
 public:
  TScriptsFm2022()
      : TForm("Scripts", {.saveOn = SaveOn::kNever, .keepsPlace = true, .size = {1000, 696}}) {
    PCC = Column().Fill("PCC", new TZelkPreviewImage);
    Rows right = Column();
    static_cast<QWidget*>(right)->setMinimumWidth(Scaled(350));
    AddScriptList(right.Row());
    PageControl1 = right.Pages("PageControl1");
    AddValues(right.Page(PageControl1, "Parameters"));
    AddText(right.Page(PageControl1, "Script"));
    ecUnits = right.Group("Options").Units("ecUnits", {"mm", "M", "inch", "CM"}, 2);
    Action("ButtonApply", "Apply", [this] { Apply(); });
    Buttons(OK, Close.Named("ButtonCancel"));
  }

  void Loaded() override {
    ListScripts({});
    preset_CB->setCurrentIndex(std::min(0, preset_CB->count() - 1));
    Settings(kLoad);
    // A fault in the script is told over the open window, in which it can be mended.
    QMetaObject::invokeMethod(
        this, [this] { Guarded([this] { OpenChosen(); }); }, Qt::QueuedConnection);
  }

  void done(int result) override {
    bool leaves = result == Accepted;
    if (!leaves) Guarded([&] { leaves = MayLeaveScript(); });
    if (!leaves) return;
    LeaveTable();
    TForm::done(result);
  }

  bool Confirm() override {
    if (!Apply()) return false;
    if (ScriptShapes.Shape.empty()) {
      Refuse(ByTable() ? "No line of the table has all its values and a count."
                       : "The script draws nothing.");
    }
    const TZelkShapes drawn = ScriptShapes;  // A text that gets its first file is read anew.
    if (!MayLeaveScript()) return false;
    CreateShapeInDocument(drawn);
    return true;
  }

  void Settings(SettingsAction action) {
    SaveLoadFormSettings(*ecUnits, action, kConfigFile);
    SaveLoadFormSettings(*preset_CB, action, kConfigFile);
  }

 private:
  void AddScriptList(Rows row) {
    preset_CB = row.Choice("preset_CB", "Script", {});
    preset_CB->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    On(preset_CB, [this] { LeaveForChosen(); });
    auto* menu = new PopupMenu(*this);
    menu->Item("ProfileAdd", "Add", [this] {
      if (MayLeaveScript()) AddScript(kSampleScript);
    });
    menu->Item("ProfileDelete", "Delete", [this] { DeleteScript(); });
    row.PictureButton("ButtonOptions", "Options", Picture("Options"),
                      [menu] { menu->OpenAtMouse(); });
  }

  void AddValues(Rows page) {
    PageControl2 = page.Pages("PageControl2");
    ValueListEditor1 = page.Page(PageControl2, "Value")
                           .Fill("ValueListEditor1", new ValueGrid(*this, "Parameter", "Value"));
    Rows table = page.Page(PageControl2, "Table");
    ValueMemoCaption1 = table.Status("ValueMemoCaption1");
    ValueMemo1 = table.Memo("ValueMemo1", {}, &table_, {.code = true});
    On(ValueMemo1, [this] { tableIsTyped_ = !UnattendedStep::SetsValue(); });
  }

  void AddText(Rows page) {
    QPlainTextEdit* memo = page.Memo("Memo1", {}, &script_, {.code = true});
    QPalette blue;
    blue.setColor(QPalette::Text, palette().color(QPalette::Link));
    memo->setPalette(blue);
    Rows buttons = page.Tiles(3);
    buttons.Button("ButtonTryScript", "Try", [this] { Try(); });
    buttons.Button("ButtonGenerateScript", "Generate", [this] { Generate(); });
    buttons.Button("ButtonSaveScript", "Save", [this] { Save(); });
  }

  void ListScripts(const std::filesystem::path& chosen) {
    ScriptFiles = LoadScriptList();
    preset_CB->clear();
    for (const TScript& script : ScriptFiles) preset_CB->addItem(FromUtf8(script.Name));
    ChooseInList(chosen);
  }

  // Or else the last one.
  void ChooseInList(const std::filesystem::path& file) {
    const auto found = std::ranges::find(ScriptFiles, file, &TScript::FileName);
    preset_CB->setCurrentIndex(
        std::min(static_cast<int>(found - ScriptFiles.begin()), preset_CB->count() - 1));
  }

  bool IsChanged() const { return LinesOf(script_) != LinesOf(stored_); }

  // Asks whether to save a changed text. False: the user goes on with it.
  bool MayLeaveScript() {
    return !IsChanged() || AgreesToLeave(Name(), [this] { Save(); });
  }

  void LeaveForChosen() {
    const auto chosen = ScriptFiles[static_cast<std::size_t>(preset_CB->currentIndex())].FileName;
    const bool leaves = MayLeaveScript();
    ChooseInList(leaves ? chosen : file_);
    if (leaves) OpenChosen();
  }

  // The sample stands in where there is no script, or where its file can't be read.
  void OpenChosen() {
    LeaveTable();
    file_.clear();
    script_ = kSampleScript;
    if (preset_CB->currentIndex() >= 0) {
      Guarded([this] {
        const auto& file =
            ScriptFiles[static_cast<std::size_t>(preset_CB->currentIndex())].FileName;
        script_ = ReadTextFile(file).text;
        file_ = file;
      });
    }
    ComeBackToTable();
    ShowVariables();  // The memo writes some signs in its own way.
    stored_ = inFile_ = script_;
    storedTable_ = table_;
    Try();
  }

  void AddScript(std::string_view script) {
    const std::filesystem::path file = NewScriptFile();
    if (std::filesystem::exists(file)) return;
    SaveScript(file, script);
    if (file_.empty()) {  // The table goes with the text that gets its first file.
      file_ = file;
      storedTable_.reset();
    }
    ListScripts(file);
    OpenChosen();
  }

  void DeleteScript() {
    if (file_.empty() || !AgreesToDelete(Name()) || !std::filesystem::remove(file_)) return;
    ListScripts({});
    OpenChosen();
  }

  void Save() { file_.empty() ? AddScript(script_) : KeepScript(); }

  // Each script has a table of its own.
  std::string TableSection() const { return "Table " + file_.filename().string(); }

  // Another desk may have stored one since, which stays where nothing was typed here.
  void LeaveTable() const {
    if (tableIsTyped_ && table_ != storedTable_)
      IniWriteString(kConfigFile, TableSection(), "Lines", ReplaceAll(table_, "\n", "\\n"));
  }

  void ComeBackToTable() {
    table_.clear();
    Guarded([this] {
      table_ = ReplaceAll(IniReadString(kConfigFile, TableSection(), "Lines", ""), "\\n", "\n");
    });
    tableIsTyped_ = !table_.empty();
  }

  void ReadOptions(bool keepTable = false) {
    options_ = ParseScriptOptions(script_);
    std::vector<NamedValue> rows;
    std::string names, line;
    QList<qreal> tabs;  // They put each value below its name.
    for (const TOption& option : options_) {
      rows.push_back({option.Caption, option.Value});
      names += option.Name + "     ";
      tabs << ValueMemoCaption1->fontMetrics().horizontalAdvance(FromUtf8(names));
      line += option.Value + "\t";
    }
    QTextOption look = ValueMemo1->document()->defaultTextOption();
    look.setTabArray(tabs);
    ValueMemo1->document()->setDefaultTextOption(look);
    if (!keepTable && !tableIsTyped_) table_ = line + "1";
    ValueListEditor1->SetValues(std::move(rows));
    ValueMemoCaption1->Show(names + TranslateText("Count"));
    ShowVariables();
  }

  // Options that were changed in the text take the place of the values that were typed.
  ScriptOptions TypedOptions() {
    if (ParseScriptOptions(script_) != options_) ReadOptions(ByTable());
    ScriptOptions typed = options_;
    const std::vector<NamedValue>& rows = ValueListEditor1->Values();
    for (std::size_t i = 0; i < typed.size(); ++i) typed[i].Value = WithPoints(rows[i].value);
    return typed;
  }

  std::string Name() const { return ScriptName(script_, file_.filename().string()); }
  bool ByTable() const { return PageControl2->currentIndex() == 1; }

  void FillPreviewImage(TZelkShapes shapes) {
    ScriptShapes = std::move(shapes);
    PCC->Show(ScriptShapes);
  }

  void Try() {
    PageControl2->setCurrentIndex(0);
    ReadOptions();
    FillPreviewImage(BuildScriptShapes(script_, options_, ecUnits->Unit()));
  }

  void KeepScript() {
    if (file_.empty()) return;
    if (LinesOf(script_) != LinesOf(inFile_)) SaveScript(file_, script_);
    stored_ = inFile_ = script_;
  }

  // Where something is wrong, the text is kept all the same, but with its former values.
  bool Apply() {
    const ScriptOptions typed = TypedOptions();
    const std::string rewritten = RewrittenScript(script_, Name(), typed);
    KeepScript();
    if (ByTable() && !UnattendedStep::PressesButton()) RequirePlainValues(table_, typed.size());
    auto shapes = ByTable() ? BuildScriptTable(rewritten, typed, table_, ecUnits->Unit())
                            : BuildScriptShapes(rewritten, typed, ecUnits->Unit());
    if (!IsChanged()) stored_ = rewritten;
    script_ = rewritten;
    options_ = ParseScriptOptions(script_);
    ShowVariables();
    KeepScript();
    if (shapes) FillPreviewImage(std::move(*shapes));
    return shapes.has_value();
  }

  // The next Apply stores what is generated in place of the chosen script.
  bool MayReplaceScript() const {
    return LinesOf(stored_) == LinesOf(kSampleScript) || AgreesToReplace(Name());
  }

  void Generate() {
    PageControl2->setCurrentIndex(0);
    TZelkShapes selected;
    if (!RequireSelection() || !MayReplaceScript() || !LoadSelectionWithWaitWindow(selected))
      return;
    script_ = ScriptOfShapes(selected, Name(), TypedOptions(), ecUnits->Unit());
    Try();
  }

  std::vector<TScript> ScriptFiles;
  std::filesystem::path file_;   // It is empty while the text has no file.
  std::string script_, stored_;  // the text, and what need not be asked about
  std::string inFile_;           // Another desk may have changed it since.
  ScriptOptions options_;        // as the text had them when the values were last shown
  std::string table_;
  std::optional<std::string> storedTable_;  // what the settings have for this script
  bool tableIsTyped_ = false;               // Steps without a person type nothing that must stay.
  TZelkShapes ScriptShapes;

  TZelkPreviewImage* PCC;
  QComboBox* preset_CB;
  QTabWidget* PageControl1;
  QTabWidget* PageControl2;
  ValueGrid* ValueListEditor1;
  TextLabel* ValueMemoCaption1;
  QPlainTextEdit* ValueMemo1;
  UnitList* ecUnits;
};

void StartScripts(int) {
  if (!RequireDocument()) return;
  TScriptsFm2022 form;
  form.Run();
  form.Settings(kSave);
}

}  // namespace variable
