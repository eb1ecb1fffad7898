// The window in which the user draws slice lines across the selection.
#include <QPainter>
#include <deque>

#include "base/Translate.h"
#include "bridge/HostState.h"
#include "cleanup/slice/ManualSlice.h"
#include "cleanup/slice/Slice.h"
#include "curves/ModelData.h"
#include "ui/Form.h"
#include "ui/Labels.h"
#include "ui/LoadSelection.h"
#include "ui/Preview.h"

namespace cleanup {

// Lets the user cut a working copy of the pieces on a preview. The mouse callbacks build line_,
// Cut applies it to SliceShapes, and PutInsideSlicePreview shows the result. The document gets the
// pieces only when Confirm writes them, so undo, reset and cancel work on this window's own lists.
class TSliceManualFm : public TForm {
 public:
  explicit TSliceManualFm(SlicePieces pieces)
      : TForm("Slice", {.size = {900, 650}}), SliceInitialShapes(std::move(pieces)) {
    PreviewImage = Column().Fill("PreviewImage", new TZelkPreviewImage);
    SliceHint = CaptionOver(PreviewImage, "SliceHint", Qt::AlignTop, Qt::yellow);
    auto options = Column().Group("Options");
    options.Length("Overlap", "Overlap", &SliceOverlap, {-100, 100});
    options.Radio("SliceLinesAnyDirection", "Any direction lines", true);
    options.Radio("SliceLinesHorizontalOrVertical", "Horizontal or vertical", &alongAxes_);
    options.Check("LeaveOriginal", "Leave original", &leavesOriginal_);
    options.Units("ecUnits", {"mm", "M", "inch"}, 2);
    auto* undo = Action("Button5", "UnDo", [this] { Undo(); });
    PressOften(undo);
    EnableWhen(undo, [this] { return !SliceUndoShapes.empty(); });
    Action("Button2", "Reset", [this] { Reset(); });
    Buttons(OK.Named("Button1", "Apply"));

    // A press without Ctrl leaves line_ empty, and Follow and the release handler then do nothing,
    // so a plain drag can't cut.
    PreviewImage->OnPress = [this](const PreviewMouse& mouse) {
      line_.reset();
      if (mouse.modifiers & Qt::ControlModifier) line_ = SliceLine{mouse.point, mouse.point};
    };
    PreviewImage->OnMove = [this](const PreviewMouse& mouse) { Follow(mouse); };
    PreviewImage->OnRelease = [this](const PreviewMouse& mouse) {
      Follow(mouse);
      // line_ is emptied before the cut, so the overlay no longer draws a band for a line that is
      // already used.
      const auto line = std::exchange(line_, std::nullopt);
      if (line) Cut(*line);
    };
    PreviewImage->SetOverlay([this](QPainter& painter) { DrawBand(painter); });
    PreviewImage->OnCancel = [this] {
      line_.reset();
      PreviewImage->update();
    };
  }

  void Loaded() override {
    SliceHint->Show(TranslateText(kHowTo));
    Reset();
  }

  bool Confirm() override {
    WritePieces(SliceShapes, leavesOriginal_);
    return true;
  }

  void done(int result) override {
    // Compares the pieces themselves, so a user who has undone every cut isn't asked. If the user
    // declines, the window stays open.
    const bool loses = result != Accepted && SliceShapes != SliceInitialShapes;
    if (!loses || AgreesToLoseResult()) TForm::done(result);
  }

 private:
  static constexpr std::string_view kHowTo =
      "Use mouse to move preview. And Ctrl+Mouse click to create slice line.";
  static constexpr std::size_t kUndoSteps = 3;

  void Follow(const PreviewMouse& mouse) {
    if (!line_) return;
    line_->end = mouse.point;
    const TNodeSimple way = line_->end - line_->start;
    // The longer direction wins, and a tie counts as horizontal. A drag from (0, 0) to (30, 10)
    // ends at (30, 0). The end is taken afresh from the mouse each time, so the line can still
    // flip during the drag.
    if (alongAxes_ && std::abs(way.X) < std::abs(way.Y))
      line_->end.X = line_->start.X;
    else if (alongAxes_)
      line_->end.Y = line_->start.Y;
    PreviewImage->update();
  }

  void DrawBand(QPainter& painter) const {
    if (!line_) return;
    QPolygonF band;
    // With an overlap of zero the four corners fall together in pairs, and the band shows as the
    // bare line.
    for (const TNodeSimple corner : MakeBandAroundLine(*line_, SliceOverlap))
      band << PreviewImage->ToPixel(corner);
    painter.setPen(Qt::black);
    painter.setBrush(Qt::NoBrush);
    painter.drawPolygon(band);
  }

  void Cut(SliceLine line) {
    SlicePieces before = SliceShapes;
    // Only a zero overlap cuts exactly along the line, which can fail as a whole and then shows
    // the message.
    if (SliceOverlap != 0) {
      CutShapesByBand(SliceShapes, line, SliceOverlap);
    } else {
      const bool cut = CutShapesAlongLine(SliceShapes, line);
      SliceHint->Show(TranslateText(cut ? kHowTo : texts::kCannotProcess));
    }
    if (SliceShapes == before) return;  // nothing to undo, nor to lose
    // The fourth cut drops the oldest state, so from then on only Reset leads back to the initial
    // pieces.
    if (SliceUndoShapes.size() == kUndoSteps) SliceUndoShapes.pop_front();
    SliceUndoShapes.push_back(std::move(before));
    PutInsideSlicePreview();
    ApplyRules();
  }

  void Undo() {
    // Needs a stored state, since back() on an empty deque is undefined. The rule on the button
    // asks for one.
    SliceShapes = std::move(SliceUndoShapes.back());
    SliceUndoShapes.pop_back();
    PutInsideSlicePreview();
  }

  void Reset() {
    // SliceShapes is empty until Loaded calls this for the first time.
    SliceShapes = SliceInitialShapes;
    SliceUndoShapes.clear();
    PutInsideSlicePreview();
    PreviewImage->Fit();
  }

  // Outer paths are blue and holes red.
  void PutInsideSlicePreview() {
    PreviewImage->Shapes.clear();
    for (const CurveData& piece : SliceShapes) {
      PreviewShape& shown = PreviewImage->Shapes.emplace_back();
      for (const CurvePath& path : piece.paths) {
        // The colour follows the sign of the area, so it relies on holes running against their
        // outer path.
        const TZelkOnePath outline = ModelOf(path);
        shown.Path.push_back(
            PathForPreview(outline, {outline.Area() > 0 ? Rgb{0, 0, 255} : Rgb{255, 0, 0}}));
      }
    }
    PreviewImage->Refresh();
  }

  const SlicePieces SliceInitialShapes;
  SlicePieces SliceShapes;
  std::deque<SlicePieces> SliceUndoShapes;
  std::optional<SliceLine> line_;  // while the user draws it
  double SliceOverlap = 0;
  bool alongAxes_ = false, leavesOriginal_ = true;
  TZelkPreviewImage* PreviewImage;
  TextLabel* SliceHint;
};

void StartManualSlice() {
  const auto isPicture = [](const IVGShape& shape) { return shape.Type() == VGShapeType::Bitmap; };
  if (std::ranges::any_of(ActiveDocument().Selection().AllShapes(), isPicture))
    return ShowError(TranslateText(kNoPictures));
  TZelkShapes shapes;
  if (!LoadSelectionWithWaitWindow(shapes, true)) return;
  // An open path has no inside to divide, so one is enough to refuse the whole selection.
  if (!AllPathsClosed(shapes)) return ShowError(TranslateText(texts::kPathsMustBeClosed));
  SlicePieces pieces = SeparateOuterAndHoles(shapes);
  if (!pieces.empty()) TSliceManualFm(std::move(pieces)).Run();
}

}  // namespace cleanup
