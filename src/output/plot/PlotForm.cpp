#include "output/plot/PlotForm.h"

#include <QScreen>

#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "output/plot/Delivery.h"
#include "output/plot/PlotSelection.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace output {

namespace {

constexpr Range kJobScale{10, 200};     // percent
constexpr double kPlotterStep = 0.025;  // No plotter cuts a smaller difference.

bool ShowsDuplicates(const PlotJob& job) {
  return std::ranges::any_of(EnabledRecords(job.PlotColorOrder),
                             [&](int record) { return job.PlotRecords[record].SbpIsDuplicate; });
}

void CutSelection() {
  const CommonPlotSettings common = ReadCommonPlotSettings();
  std::optional<PlotJob> job;
  RunInWaitForm({.bar = true, .stop = "Cancel"},
                [&](Progress& progress) { job = ReadPlotJob(common.ShowDuplicates, progress); });
  if (!job) return;
  TZelkPlotFm4 window(*job, common);
  window.Run();
  if (window.PlotMarkRequested()) MarkPlottedArea(*job);
}

}  // namespace

TZelkPlotFm4::TZelkPlotFm4(PlotJob& job, const CommonPlotSettings& common)
    : TForm("Cut/plot", {.saveOn = SaveOn::kNever}),
      job_(job),
      common_(common),
      rollDownValue_(InMillimetres(job.PlotSelectionRect.Height())) {
  Rows left = Column();
  QTabWidget* pages = left.Pages("PageControl1");
  MainPage(left.Page(pages, "Main", "PCMain"));
  LayoutPage(left.Page(pages, "Layout", "PCLayout"));
  colors_ = new ColorListView(*this, job, [this] { ShowSizes(); });
  left.Page(pages, "Color", "PCColor").Fill("ListColor", colors_);
  PrepressPage(left.Page(pages, "Prepress", "PCPrepress"));
  OptionsPage(left.Page(pages, "Options"));
  left.Check("CloseAfterPrint", "Close after cutting", &closeAfterPrint_);
  PreviewPanel(Column());
  BottomRow();
  SetupPlotWindow();
}

void TZelkPlotFm4::MainPage(Rows page) {
  Rows plotter = page.Group("Plotter");
  Rows machine = plotter.Row();
  plotters_ = machine.Choice("PrinterName", "Plotter", {});
  machine.Button("ButtonPrinterParameters", "Parameters", [this] { EditPlotterParameters(); });
  Rows profile = plotter.Row();
  profiles_ = profile.Choice("ProfileName", "Profile", {});
  profile.PictureButton("ButtonProfileAdd", "Add", Picture("Add"), [this] { AddProfile(); });
  profile.PictureButton("ButtonProfileDelete", "Delete", Picture("Delete"),
                        [this] { DeleteProfile(); });
  description_ = plotter.Status("profD");
  saveToFile_ = plotter.Check("SaveToFile", "Print to file");
  On(plotters_, [this] {
    if (PlotterChosen()) fileStandsIn_ = false;
  });
  On(profiles_, [this] { ProfileChosen(); });
  EnableWhen(saveToFile_, [this] { return plotters_->currentIndex() + 1 < plotters_->count(); });

  Rows commands = page.Group("Commands").Row();
  distance_ = commands.Length("RollDownValue", "Distance", &rollDownValue_, {0, 25000});
  commands.Button("ButtonRollDown", "Roll down", [this] { RollDown(rollDownValue_); })
      ->setToolTip("R");
  commands.Button("ButtonGoToOrigin", "Go to origin", [this] { RollDown(std::nullopt); })
      ->setToolTip("Z");
}

void TZelkPlotFm4::LayoutPage(Rows page) {
  QComboBox* align = page.Choice(
      "AlignCB", "Align",
      {"left bottom", "right-bottom", "center", "left top", "right top", "no", "center bottom"},
      &alignment_);
  On(align, [this] { Align(); });

  Rows transform = page.Group("Transform");
  positionX_ = transform.Length("PositionDX", "Position DX", &layout_.PositionDX, {0, 2000});
  positionY_ = transform.Length("PositionDY", "Position DY", &layout_.PositionDY, {0, 20000});
  Rows across = transform.Row();
  width_ = across.Length("SizeW", "Width", 0.0);
  widthScale_ = across.Number("SizeWScale", "%", &layout_.SizeWScale, kJobScale);
  Rows along = transform.Row();
  height_ = along.Length("SizeH", "Height", 0.0);
  heightScale_ = along.Number("SizeHScale", "%", &layout_.SizeHScale, kJobScale);
  QCheckBox* lock = transform.Check("SizeScaleLock", "lock", &scaleLock_);
  transform.Whole("PassC", "Pass count", &layout_.PassC, {1, 10});

  for (const TZelkSpinEdit* scale : {widthScale_, heightScale_}) {
    connect(scale->findChild<QLineEdit*>(), &QLineEdit::textEdited, this, [=, this](auto& typed) {
      const double percent = ReadNumber(typed.toStdString()).value_or(kJobScale.least);
      KeepLimit(scale, percent < kJobScale.least || percent > kJobScale.most);
    });
  }
  On({widthScale_, lock}, [this] { FollowScale(widthScale_); });
  On(heightScale_, [this] { FollowScale(heightScale_); });
  for (TZelkSpinEdit* size : {width_, height_}) {
    On(size, [=, this] { FollowSize(size); });
    // A size beyond the limits of the scale must not stay in its field.
    connect(size, &TZelkSpinEdit::editingFinished, this, [this] { ShowSizes(); });
  }
}

void TZelkPlotFm4::PrepressPage(Rows page) {
  prepress_ = page;
  Rows prepress = page.Group("Prepress");
  prepress.Choice("CurveQualityCombo", "Curve quality", {"high", "good", "normal", "bad", "draft"},
                  &profile_.CurveQualityCombo);
  Rows sorting = prepress.Row();
  sorting.Choice("SortCombo", "Sorting", {"no", "block", "block with optimization"},
                 &profile_.SortCombo);
  sorting.Length("SortBlockHeight", {}, &profile_.SortBlockHeight, {1, 1000});
  Rows start = prepress.Row();
  start.Choice("ChangeFirstPointCombo", "First point",
               {"do not change", "change by angle", "change by distance"},
               &profile_.ChangeFirstPointCombo);
  start.Choice("ChangeFirstPointAngleCombo", "", {"Auto", "0", "90"},
               &profile_.ChangeFirstPointAngleCombo);
  Rows close = prepress.Row();
  auto* closes = close.Check("CloseCurve", "Close", &profile_.CloseCurve);
  ChooseWhenTyped(close.Length("CloseCurveVal", {}, &profile_.CloseCurveVal, {0, 5, 0.1}), closes);

  Rows output = page.Group("Output");
  output.Check("CheckMedia", "Check before cut", &profile_.CheckMedia);
  output.Check("DrawDots", "Draw dots", &profile_.DrawDots);
  output.Check("MarkPlot", "Mark plotted", &profile_.MarkPlot);
  Rows roll = output.Row();
  auto* rolls = roll.Check("RollDown", "Roll down", &profile_.RollDown);
  ChooseWhenTyped(roll.Length("RollDownVal", {}, &profile_.RollDownValue, {0, 1000}), rolls);
  output.Check("Mirror", "Mirror", &profile_.Mirror);
  output.Choice("CropMarkCB", "Contour cutting", {"No", "Roland GX"}, &profile_.CropMark);
}

void TZelkPlotFm4::OptionsPage(Rows page) {
  constexpr int kDecimals = 2;
  units_ = page.Units("epUnits", {"mm", "M", "inch", "cm"}, kDecimals);
  units_->Extra({distance_}, -kDecimals);  // The roll is fed by whole millimetres.
  units_->setCurrentIndex(std::clamp(common_.UnitM_1, 0, units_->count() - 1));
  page.Check("WriteLOGS", "Write logs (c:\\Zelk\\logs)", &common_.WriteLOGS)
      ->setToolTip(FromUtf8(ProductPath(kLogFolder).string()));
  page.Check("ShowDuplicates", "Show duplicates (restart function)", &common_.ShowDuplicates);
}

void TZelkPlotFm4::PreviewPanel(Rows panel) {
  previewPanel_ = panel;
  previewPanel_->setObjectName("GBPreview");
  preview_ = panel.Fill("PreviewSheet", new MediaView(job_));
  preview_->OnDragBegin = [this] { beforeDrag_ = {layout_, alignment_}; };
  preview_->OnDrag = [this](TNodeSimple way) { DragJob(way); };
  preview_->OnMenu = [this](TNodeSimple point) { OfferToSendTo(point); };
  previewMenu_ = new PopupMenu(*this);
  sendHere_ = previewMenu_->Item("MenuItemSendPlotterToPoint", "Send here",
                                 [this] { SendPlotterToPoint(Parameters(), sendHerePoint_); });
}

void TZelkPlotFm4::BottomRow() {
  error_ = Status("ErrorLabel");
  error_->setStyleSheet("font-weight: bold; color: " + WarningColor().name());
  Bar("ProgressBar1");
  Action("ButtonPrintPreview", "Preview", [this] { ShowPreview(previewPanel_->isHidden()); });
  Action("DrawHH", "Knife way", [this] { ShowKnifeWay(); });
  QPushButton* enlarge =
      Action("SpeedButton1", {}, [this] { ShowEnlargedPreview(job_, Sheet(), FindKnifeWay()); });
  enlarge->setIcon(
      Sketch("<circle cx='13' cy='13' r='9'/><path d='M20 20l8 8'/>"
             "<path class='new' d='M9 13h8M13 9v8'/>"));
  enlarge->setToolTip(Translated("Enlarged preview"));

  auto* menu = new PopupMenu(*this);
  menu->Item("ContourCutStart", "Contour cutting with manual positioning", [this] { Plot(true); });
  auto* plot = new QToolButton;
  plot->setObjectName("ButtonPLOT");
  plot->setText(Caption("Cut/Plot"));
  plot->setMenu(menu);
  plot->setPopupMode(QToolButton::MenuButtonPopup);
  plot->setFocusPolicy(Qt::StrongFocus);  // a number that is being typed is finished first
  plot->setMinimumSize(Scaled(130), enlarge->sizeHint().height());
  On(plot, [this] { Plot(false); });
  findChild<QDialogButtonBox*>()->addButton(plot, QDialogButtonBox::ActionRole);
  close_ = AddButton(Close);
}

void TZelkPlotFm4::ShowPreview(bool shown) {
  if (shown != previewPanel_->isHidden()) return;
  previewPanel_->setVisible(shown);
  QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);  // renews the size hint
  resize(sizeHint().boundedTo(screen()->availableSize()).width(), height());
}

void TZelkPlotFm4::ValuesChanged() {
  colors_->FillColorList(units_->Unit());
  description_->Show(DescribeProfile(profile_));
  error_->Show(ShowsDuplicates(job_) ? TranslateText("Found duplicates!") : "");
  preview_->DrawMediaPreview(Sheet());
}

MediaSheet TZelkPlotFm4::Sheet() const {
  return {plotter_, layout_, profile_.Mirror, EnabledBox(job_.PlotColorOrder)};
}

void TZelkPlotFm4::Align() {
  alignedBox_ = {};
  alignedAt_ = Position();
  KeepAligned();
  ShowVariables();
}

bool TZelkPlotFm4::IsAligned() const {
  return alignment_ != Alignment::kNone && alignedAt_ == Position();
}

// After a change of the job's scale or of the media. The colours of a job may be cut one after the
// other, so those that were ticked before keep their room. Only the place is shown anew: a person
// may be typing into another field.
void TZelkPlotFm4::KeepAligned() {
  if (!IsAligned()) return;
  alignedBox_.Grow(EnabledBox(job_.PlotColorOrder));
  const JobLayout aligned = Aligned(layout_, alignment_, alignedBox_, plotter_);
  Filling([&] {
    positionX_->SetValue(aligned.PositionDX);
    positionY_->SetValue(aligned.PositionDY);
  });
  alignedAt_ = Position();
}

void TZelkPlotFm4::DragJob(TNodeSimple way) {
  const JobLayout& before = beforeDrag_.first;
  layout_.PositionDX = std::nearbyint(before.PositionDX) + (plotter_.RotateAxis ? -way.X : way.X);
  layout_.PositionDY = std::nearbyint(before.PositionDY) + way.Y;
  alignment_ = Alignment::kNone;
  ShowVariables();
}

void TZelkPlotFm4::FollowScale(const TZelkSpinEdit* scale, const TZelkSpinEdit* typedSize) {
  TZelkSpinEdit* other = scale == widthScale_ ? heightScale_ : widthScale_;
  if (scaleLock_) Filling([=] { other->SetValue(scale->Value()); });
  KeepAligned();
  ShowSizes(typedSize);
}

// A field also reports a change when only its unit is new; a line has no width to scale.
void TZelkPlotFm4::FollowSize(const TZelkSpinEdit* size) {
  const TCMXRect box = EnabledBox(job_.PlotColorOrder);
  const double whole = InMillimetres(size == width_ ? box.Width() : box.Height());
  TZelkSpinEdit* scale = size == width_ ? widthScale_ : heightScale_;
  if (whole == 0 || size->Value() == whole * scale->Value() / 100) return;
  Filling([=] { scale->SetValue(size->Value() / whole * 100); });
  KeepLimit(scale, std::abs(size->Value() - whole * scale->Value() / 100) > kPlotterStep);
  FollowScale(scale, size);
}

void TZelkPlotFm4::KeepLimit(const TZelkSpinEdit* scale, bool limited) {
  if (scaleLock_) limitedScales_.clear();
  std::erase(limitedScales_, scale);
  if (limited) limitedScales_.push_back(scale);
}

void TZelkPlotFm4::ShowSizes(const TZelkSpinEdit* typed) {
  const TCMXRect box = EnabledBox(job_.PlotColorOrder);
  Filling([&] {
    if (typed != width_) width_->SetValue(InMillimetres(box.Width()) * layout_.SizeWScale / 100);
    if (typed != height_) height_->SetValue(InMillimetres(box.Height()) * layout_.SizeHScale / 100);
  });
  FollowValues();
}

// The field was put right when it was left, which a click on "Cut/Plot" also does.
bool TZelkPlotFm4::AgreesToSize() {
  const auto isLimit = [](const TZelkSpinEdit* scale) {
    return scale->Value() == kJobScale.least || scale->Value() == kJobScale.most;
  };
  if (std::ranges::none_of(std::exchange(limitedScales_, {}), isLimit)) return true;
  const QString size = width_->text() + " x " + height_->text() + " " + units_->currentText();
  const std::string question =
      TranslateText("A job can be cut at 10 to 200 % of its size. Cut it at") + " " +
      size.toStdString() + "?";
  return AskPerson(question, Buttons::kYesNo, Answer::kYes) == Answer::kYes;
}

void StartCutPlotTool(int) {
  if (RequireSelection()) Guarded(CutSelection);
}

}  // namespace output
