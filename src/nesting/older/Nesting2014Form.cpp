// The window of the older generation of nesting. Its settings take effect with the next Apply.
#include <QWheelEvent>
#include <cmath>

#include "base/Translate.h"
#include "bridge/HostState.h"
#include "nesting/older/Nesting2014View.h"
#include "nesting/session/NestingForm.h"

namespace nesting::older {

class TNesting2014Fm : public NestingForm {
 public:
  explicit TNesting2014Fm(Nesting2014& nesting);

  void ValuesChanged() override;

 private:
  void BlockSize();
  void wheelEvent(QWheelEvent* event) override;

  void Nest(Progress& progress, const std::function<void()>& afterRun) override {
    ApplyNesting2014(records_, progress, afterRun);
  }
  void ShowOriginal() override;
  void ShowResult(int index) override;
  void ShowState() override;
  UserClickArr& Choices() override { return records_.UserAttr; }
  void ContainerChosen(int shape) override;
  int SelectedLast() const override { return records_.selectedLast; }

  Nesting2014& records_;
  bool blocksSize_ = true;
  TextLabel* ZeroDistanceNotice;
};

TNesting2014Fm::TNesting2014Fm(Nesting2014& nesting)
    : NestingForm(nesting, {.size = {1000, 700}}), records_(nesting) {
  Rows left = Column();
  ZeroDistanceNotice = AddNotice(left, "ZeroDistanceNotice", {255, 208, 208});
  AddPicture(left, "PreviewImage", new ResultPicture(*this, nesting));

  Rows settings = Column();
  QTabWidget* pages = AddPresetsAndMain(settings, {.replaces = false, .submenu = "Profile"});
  Rows page = settings.Page(pages, "Layout");
  Rows layout = page.Group("Layout");
  AddSheetOrder(layout, {});
  layout.Check("BlockWindowsSize", "Block window size", &blocksSize_);
  AddOutput(layout);
  AddExactDistance(page);

  AddOptionItems(*preset_CB->Menu()->Menu("Additional"), "TakeColorFrom");
  AddShapeItemsAndButtons(true);
  ShowLayout();
}

void TNesting2014Fm::ValuesChanged() {
  BlockSize();
  FollowContainerBox();
}

// A window that the user was allowed to resize stays so until it is opened again.
void TNesting2014Fm::BlockSize() {
  if (!blocksSize_) {
    setMinimumSize(0, 0);
    setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  } else if (!isVisible()) {
    setFixedSize(size().expandedTo(layout()->totalMinimumSize()));
  }
}

// The wheel zooms the picture wherever the mouse is.
void TNesting2014Fm::wheelEvent(QWheelEvent* event) {
  const double notches = event->angleDelta().y() / double{QWheelEvent::DefaultDeltasPerStep};
  picture_->Zoom(std::pow(picture_->ZoomStep, notches), picture_->rect().center());
}

void TNesting2014Fm::ContainerChosen(int shape) {
  KeepOneContainer(records_, shape);
  ShowLayout();
}

void TNesting2014Fm::ShowOriginal() {
  TakeOffSheets(nesting_);
  picture_->Fit();
  ShowLayout();
}

void TNesting2014Fm::ShowResult(int index) {
  nesting::ShowResult(nesting_, index);
  for (int i = 0; i < nesting_.Count(); ++i)
    LeaveOut(nesting_, i, !records_.UserAttr[i].ProcessShape);
  picture_->Fit();
  ShowLayout();
}

void TNesting2014Fm::ShowState() {
  const bool applied = nesting_.Applied;
  StatusText->Show(applied ? TimeText(nesting_) : "");
  const std::string notice =
      TranslateText("You are using experimental ZERO-distance feature! Check result before apply.");
  ZeroDistanceNotice->Show(applied && nesting_.job.NestParams.ExactDistance() ? notice : "");
  ButtonShowOriginal->setVisible(applied);
  for (QToolButton* button : {ButtonPrev, ButtonBest, ButtonNext, ButtonClear})
    button->setVisible(nesting_.NestingResults.Results.size() > 1);
}

void StartNesting2014(int subIndex) {
  if (!ShowsMessages() && !GetHostState().HasSelection) return;
  TZelkShapes shapes;
  if (!RequireSelection({.kind = MessageKind::kWarning}) || !LoadSelectionToNest(shapes, 0)) return;
  Nesting2014 nesting = LoadNestRecords2014(std::move(shapes));
  TNesting2014Fm(nesting).Start(subIndex);
}

}  // namespace nesting::older
