// The search panel. It is made once, and also works hidden, for the tool's direct commands.
#include <QTabWidget>

#include "base/IniFile.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "cleanup/search/Search.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/WaitForm.h"

namespace cleanup {

class TSearch2015Fm : public TForm {
 public:
  TSearch2015Fm() : TForm("Search", {.keepsPlace = true}) {
    Group("Search shapes").Button("ButtonImageAssign", "Set master-shape", [this] { SetMaster(); });
    PageControl1 = Pages("PageControl1");
    auto quick = Page(PageControl1, "Quick");
    AddQuickSearch(quick, "Button1", "Search same fill", SearchMode::kSameFill);
    AddQuickSearch(quick, "Button2", "Search same outline", SearchMode::kSameOutline);
    AddQuickSearch(quick, "Button3", "Search same size", SearchMode::kSameSize);
    AddQuickSearch(quick, "Button4", "Search inside", SearchMode::kInside);
    AddCriteria(Page(PageControl1, "Adv."));
    AddSizeRange(Page(PageControl1, "Size"));
    Buttons(Close);
    PageControl1->setCurrentIndex(ReadSetting(SettingsFileOf(*this), "Main", "PageControl", 0));
  }

  void DisableQuickSearchButtons() {
    masterJustSet_ = false;
    ApplyRules();
  }

  void SetMaster() {
    DisableQuickSearchButtons();
    if (!RequireSelection({.most = 1, .text = texts::kSelectOneShape})) return;
    master_ = SearchMaster::OfSelectedShape();
    masterJustSet_ = true;
    ApplyRules();
  }

  void SearchWithWaitWindow(SearchMode mode) {
    if (mode == SearchMode::kInside && !std::exchange(InsideNoteShown, true)) {
      ShowMessage(MessageKind::kWarning,
                  TranslateText("Note: this function will search ONLY simple curves inside "
                                "container. Ungroup and convert to curves all shapes that can be "
                                "found inside container before processing."));
    }
    const bool canSearch = GetHostState().HasDocument && master_.Allows(mode);
    const auto search = [&](Progress& bar) { RunSearch(mode, master_, criteria_, bar); };
    const bool searched = RunStoppable("Search", search) && canSearch;
    found_ = searched ? ActiveDocument().SelectionOnAllPages().Ids() : std::vector<ShapeId>();
  }

  void done(int result) override {
    IniWriteInteger(SettingsFileOf(*this), "Main", "PageControl", PageControl1->currentIndex());
    TForm::done(result);
  }

 protected:
  // Right after a search, Delete is meant for what was found.
  void keyPressEvent(QKeyEvent* event) override {
    const bool deletes = event->key() == Qt::Key_Delete && GetHostState().SelectionCount > 0 &&
                         ActiveDocument().SelectionOnAllPages().Ids() == found_;
    if (!deletes) return TForm::keyPressEvent(event);
    Guarded([] {
      const DocumentJob job("Delete");
      ActiveDocument().Selection().Delete();
    });
  }

 private:
  void AddQuickSearch(Rows& page, const char* name, const char* caption, SearchMode mode) {
    EnableWhen(page.Button(name, caption, [=, this] { SearchWithWaitWindow(mode); }),
               [=, this] { return masterJustSet_ && master_.Allows(mode); });
  }

  void AddCriteria(Rows page) {
    auto ticks = page.Tiles(2);
    ticks.Check("FFillColor", "Fill color", &criteria_.UseFillColor);
    ticks.Check("FOutlineColor", "Outline color", &criteria_.UseOutlineColor);
    ticks.Check("FOutlineWidth", "Outline width", &criteria_.UseOutlineWidth);
    ticks.Check("FShapeType", "Shape type", &criteria_.UseShapeType);
    ticks.Check("FShapeSize", "Shape size", &criteria_.UseShapeSize);
    ticks.Check("FCurveNodeCount", "Curve node count", &criteria_.UseCurveNodeCount);
    ticks.Check("FCurvePathCount", "Curve path count", &criteria_.UseCurvePathCount);
    ticks.Check("FInsideGroups", "Inside groups", &criteria_.UseInsideGroups);
    ticks.Check("FActiveLayerOnly", "Active layer only", &criteria_.UseActiveLayerOnly);
    page.Button("Button5", "Advanced search", [this] { StartAdvancedSearch(); });
  }

  void AddSizeRange(Rows page) {
    page.Length("MinW", "Min width", &criteria_.RangeMinWidth, {0, 10000});
    page.Length("MaxW", "Max width", &criteria_.RangeMaxWidth, {0, 10000});
    page.Length("MinH", "Min height", &criteria_.RangeMinHeight, {0, 10000});
    page.Length("MaxH", "Max height", &criteria_.RangeMaxHeight, {0, 10000});
    page.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    page.Button("Button6", "Search by size",
                [this] { SearchWithWaitWindow(SearchMode::kSizeRange); });
  }

  // A shape that is selected alone becomes the master.
  void StartAdvancedSearch() {
    if (GetHostState().SelectionCount == 1) SetMaster();
    if (master_.Type())
      SearchWithWaitWindow(SearchMode::kAdvanced);
    else
      Warn("Set master-shape first.");
  }

  SearchMaster master_;
  SearchCriteria criteria_;
  std::vector<ShapeId> found_;
  bool masterJustSet_ = false;
  bool InsideNoteShown = false;
  QTabWidget* PageControl1;
};

// -1 shows the panel, 0 sets the master, and 1 to 5 start the first five searches.
void StartSearchPanel(int action) {
  auto* panel = FindForm<TSearch2015Fm>();
  if (!panel) {
    panel = new TSearch2015Fm;
    panel->Load();
  }
  panel->DisableQuickSearchButtons();
  if (action == -1) panel->ShowBeside();
  if (action == 0) panel->SetMaster();
  if (action >= 1 && action <= 5) panel->SearchWithWaitWindow(static_cast<SearchMode>(action - 1));
}

}  // namespace cleanup
