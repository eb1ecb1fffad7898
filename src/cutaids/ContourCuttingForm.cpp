// The window that lays out a print-and-cut sheet. It stays open while the user selects its shapes.
#include "bridge/HostState.h"
#include "bridge/OwnStep.h"
#include "cutaids/ContourCutting.h"
#include "cutaids/CropMarkRowsForm.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace cutaids {

class TContourCutting2014Fm : public TForm {
 public:
  TContourCutting2014Fm()
      : TForm("Create contour cutting", {.keepsPlace = true, .enterApplies = false}) {
    auto* pages = Pages("PageControl1");
    Rows layout = Page(pages, "Shapes and layout");
    AddSources(layout.Group("Source shapes"));
    AddSheet(layout.Group("Sheet parameters"));
    Rows marks = Page(pages, "Cropmark type").Group("Cropmark parameters");
    auto* method = marks.Choice("VMethod", "Type", kCropMethodNames, &job_.Marks.method);
    auto* width = AddCropMarkRows(*this, marks, method, job_.Marks, "V");
    marks.Units("ecUnits", {"mm", "M", "inch", "cm"}, 1)->Extra({width}, 2);
    Note("Before processing, assign image and contour shapes.");
    Note(
        "If contour shape is not assigned, Zelk will take bounding box of image as contour "
        "(rectangle sticker).");
    auto* undo = Action("ButtonUndo", {}, [this] { lastRun_.TakeBack(); });
    undo->setIcon(Picture("Undo"));
    undo->setToolTip(Translated("Undo"));
    Action("ButtonApply", "Apply", [this] { Apply(); });
  }

  void Restart() {
    lastRun_ = {};
    Clear();
  }

 private:
  void AddSources(Rows rows) {
    ButtonImageAssign =
        rows.Button("ButtonImageAssign", "Image: assign", {}, [this] { Assign(job_.ImageShape); });
    ButtonContourAssign = rows.Button("ButtonContourAssign", "Contour: assign", {},
                                      [this] { Assign(job_.ContourShape); });
    rows.Button("ButtonClear", "Clear", Picture("Delete"), [this] { Clear(); });
    ShowAssignment();
  }

  void AddSheet(Rows rows) {
    auto* width = rows.Length("VBlockWidth", "Block width", &job_.BlockWidth, {50, 10000});
    auto* height = rows.Length("VBlockHeight", "Block height", &job_.BlockHeight, {50, 10000});
    auto* cells = rows.Check("VBlockUseCells", "Set columns and rows count", &job_.UseCells);
    auto* across = rows.Whole("VBlockColCount", "Column count", &job_.Columns, {1, 1000});
    auto* down = rows.Whole("VBlockRowCount", "Row count", &job_.Rows, {1, 1000});
    auto* fill = rows.Check("VBlockFill", "Fill block", &job_.FillBlock);
    auto* copies = rows.Whole("VBlockCopyCount", "Copy count", &job_.CopyCount, {1, 10000});
    rows.Length("VBlockDistance", "Gap between copies", &job_.CopyGap, {0, 10000});
    EnableWhen({width, height}, cells, false);
    EnableWhen({across, down}, cells);
    EnableWhen(copies, fill, false);
  }

  void ShowAssignment() {
    const char* const tick = "<path class='new' stroke-width='4' d='M5 17l8 8L27 7'/>";
    const char* const image = "<path d='M4 6h24v20H4zM4 23l8-9 6 7 4-4 6 6'/>";
    const char* const contour = "<circle cx='16' cy='16' r='12' stroke-dasharray='4 4'/>";
    ButtonImageAssign->setIcon(Sketch(job_.ImageShape ? tick : image));
    ButtonContourAssign->setIcon(Sketch(job_.ContourShape ? tick : contour));
  }

  void Assign(IVGShape& shape) {
    if (!RequireSelection()) return;
    sheet_ = {};
    shape = GroupSelection();
    ShowAssignment();
  }

  void Clear() {
    sheet_ = {};
    job_.ImageShape = job_.ContourShape = {};
    ShowAssignment();
  }

  // The sheet has replaced the assigned shapes, and gives way to the next one.
  bool TakeSheetBack() {
    return IsOnOpenPage(sheet_) && (lastRun_.TakeBack() || TakeShapesBack(sheet_, job_));
  }

  void Apply() {
    if (!HasItsShapes(job_) && !TakeSheetBack()) {
      Clear();
      Refuse("Assign shapes first.");
    }
    lastRun_ = {};
    RunInWaitForm({.title = "Create contour cutting", .bar = true, .stop = "Stop"},
                  [this](Progress& progress) { sheet_ = LayoutContourCutting(job_, progress); });
    lastRun_.Remember();
  }

  TContourCuttingJob job_;
  StickerSheet sheet_;  // of the last run
  OwnStep lastRun_;
  QToolButton *ButtonImageAssign, *ButtonContourAssign;
};

void StartContourCutting(int) { OpenKept<TContourCutting2014Fm>().Restart(); }

}  // namespace cutaids
