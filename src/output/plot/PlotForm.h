// The window of the cut/plot tool: plotter and profile, the job's place on the media, its colours,
// and the button that cuts it. PlotForm.cpp lists its controls, PlotCommandsForm.cpp obeys them.
#pragma once

#include "base/Message.h"
#include "output/plot/ColorListView.h"
#include "output/plot/MediaView.h"
#include "ui/Form.h"

namespace output {

class TZelkPlotFm4 : public TForm {
 public:
  TZelkPlotFm4(PlotJob& job, const CommonPlotSettings& common);

  bool PlotMarkRequested() const { return markRequested_; }  // a job was cut that is to be marked

  void ValuesChanged() override;
  void done(int result) override;

 protected:
  void showEvent(QShowEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void MainPage(Rows page);
  void LayoutPage(Rows page);
  void PrepressPage(Rows page);
  void OptionsPage(Rows page);
  void PreviewPanel(Rows panel);
  void BottomRow();
  void ShowPreview(bool shown);

  // The job's place and size.
  MediaSheet Sheet() const;
  void Align();
  bool IsAligned() const;  // False: its place was typed or dragged, and stays.
  void KeepAligned();
  TNodeSimple Position() const { return {layout_.PositionDX, layout_.PositionDY}; }
  void DragJob(TNodeSimple way);
  void FollowScale(const TZelkSpinEdit* scale, const TZelkSpinEdit* typedSize = nullptr);
  void FollowSize(const TZelkSpinEdit* size);
  void ShowSizes(const TZelkSpinEdit* typed = nullptr);  // that one is left alone
  void KeepLimit(const TZelkSpinEdit* scale, bool limited);
  bool AgreesToSize();

  // Plotters and profiles.
  void SetupPlotWindow();
  void ChooseStoredPlotter();
  TParameters Parameters() const;  // the plotter's as they are stored, the others of the window
  bool PlotterChosen();            // False: the user goes on with the former one.
  bool ProfileChosen();
  bool AgreesToLeaveProfile(::Buttons buttons = ::Buttons::kYesNoCancel);
  void LoadProfile();
  void ListProfiles();
  void AddProfile();
  void KeepAddedProfile() const;
  void DeleteProfile();
  void EditPlotterParameters();
  void StoreProfile();
  void StoreChoices() const;

  // Commands.
  void RollDown(std::optional<double> millimetres);  // none: back to the origin
  void OfferToSendTo(TNodeSimple point);
  std::vector<Travel> FindKnifeWay();
  void ShowKnifeWay();
  void Plot(bool contourCut);
  bool ObeyKey(const QObject* control, const QKeyEvent& key);

  PlotJob& job_;
  CommonPlotSettings common_;
  PlotterSettings plotter_;
  int shownPlotter_ = -1;  // its place in the list
  ProfileSettings profile_;
  std::pair<std::string, ProfileSettings> storedProfile_;  // as the file held it last
  std::vector<std::string> addedProfiles_;                 // in this window
  bool fileStandsIn_ = false;                              // for the last plotter, which is missing
  JobLayout layout_;
  Alignment alignment_ = Alignment::kRightBottom;
  std::optional<TNodeSimple> alignedAt_;  // the place that Align has given to `alignedBox_`
  TCMXRect alignedBox_;
  std::pair<JobLayout, Alignment> beforeDrag_;
  bool scaleLock_ = true;
  std::vector<const TZelkSpinEdit*> limitedScales_;  // What was typed lies beyond their limits.
  double rollDownValue_ = 0;
  bool closeAfterPrint_ = true;
  TNodeSimple sendHerePoint_;  // in the plotter's axes
  bool rolledDown_ = false;
  bool markRequested_ = false;

  QComboBox* plotters_ = nullptr;
  QComboBox* profiles_ = nullptr;
  TextLabel* description_ = nullptr;
  QCheckBox* saveToFile_ = nullptr;
  TZelkSpinEdit* distance_ = nullptr;
  TZelkSpinEdit* positionX_ = nullptr;
  TZelkSpinEdit* positionY_ = nullptr;
  TZelkSpinEdit* width_ = nullptr;
  TZelkSpinEdit* height_ = nullptr;
  TZelkSpinEdit* widthScale_ = nullptr;
  TZelkSpinEdit* heightScale_ = nullptr;
  ColorListView* colors_ = nullptr;
  QWidget* prepress_ = nullptr;
  UnitList* units_ = nullptr;
  QWidget* previewPanel_ = nullptr;
  MediaView* preview_ = nullptr;
  PopupMenu* previewMenu_ = nullptr;
  QAction* sendHere_ = nullptr;
  TextLabel* error_ = nullptr;
  QPushButton* close_ = nullptr;  // stops a run, too
};

}  // namespace output
