// What the cut/plot window keeps of plotters and profiles, and what it sends to the plotter.
#include <QKeyEvent>

#include "base/System.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "output/plot/Delivery.h"
#include "output/plot/PlotForm.h"
#include "output/plot/PlotterForm.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/UnattendedStep.h"

namespace output {

namespace {

std::string ChosenName(const QComboBox* list) { return list->currentText().toStdString(); }

// Names in settings files are found in any letter case.
void ChooseIfListed(QComboBox* list, std::string_view name) {
  const int index = list->findText(FromUtf8(name), Qt::MatchFixedString);
  if (index >= 0) list->setCurrentIndex(index);
}

}  // namespace

void TZelkPlotFm4::SetupPlotWindow() {
  for (const std::string& name : System().printerNames()) plotters_->addItem(FromUtf8(name));
  plotters_->addItem(FromUtf8(kFilePlotter));
  ChooseStoredPlotter();
  previewPanel_->setHidden(ReadSetting(kPlottersFile, "COMMON", "ShowPreview", 1) == 0);
  ListProfiles();
  profiles_->setCurrentIndex(profiles_->count() - 1);
  PlotterChosen();
  ShowSizes();
  for (QWidget* control : findChildren<QWidget*>()) control->installEventFilter(this);
  installEventFilter(this);
}

void TZelkPlotFm4::showEvent(QShowEvent* event) {
  plotters_->setFocus();
  TForm::showEvent(event);
}

// Printers come and go, so only older settings go by the place in the list. Without its printer a
// job goes to a file, which is asked for, and not to another machine. The printer is remembered.
void TZelkPlotFm4::ChooseStoredPlotter() {
  const std::string name = IniReadString(kPlottersFile, "COMMON", "SelectedName", "");
  const int place = ReadSetting(kPlottersFile, "COMMON", "Selected", 0);
  const int file = plotters_->count() - 1;
  const int found = name == kFilePlotter ? file : plotters_->findText(FromUtf8(name));
  if (name.empty()) {
    plotters_->setCurrentIndex(place >= 0 && place <= file ? place : 0);
  } else {
    fileStandsIn_ = found < 0;
    plotters_->setCurrentIndex(fileStandsIn_ ? file : found);
  }
}

// The search for duplicates asks for a new start, so its tick must outlast the window.
void TZelkPlotFm4::done(int result) {
  if (!Busy()) {
    bool agreed = false;
    Guarded([&] { agreed = AgreesToLeaveProfile(); });
    if (!agreed) return;
    StoreChoices();
    IniWriteInteger(kCommonFile, "ShowDuplicates", "ShowDuplicates", common_.ShowDuplicates);
  }
  TForm::done(result);
}

// Another window may have changed the stored profile since.
TParameters TZelkPlotFm4::Parameters() const {
  TParameters parameters = LoadPlotParameters(ChosenName(plotters_), ChosenName(profiles_));
  parameters.ProfileSettings::operator=(profile_);
  parameters.SaveToFile = saveToFile_->isChecked();
  parameters.WriteLOGS = common_.WriteLOGS;
  return parameters;
}

// Whoever only looks at the lists keeps what the window holds. Steps mean a choice to load its
// values.
bool TZelkPlotFm4::PlotterChosen() {
  if (plotters_->currentIndex() == shownPlotter_ && !UnattendedStep::SetsValue()) return true;
  KeepAddedProfile();
  const std::string plotter = ChosenName(plotters_);
  const TParameters stored = LoadPlotParameters(plotter, {});
  ChooseIfListed(profiles_, IniReadString(kPlottersFile, plotter, "ProfileName", ""));
  if (!ProfileChosen()) {
    plotters_->setCurrentIndex(shownPlotter_);
    return false;
  }
  shownPlotter_ = plotters_->currentIndex();
  rolledDown_ = false;
  plotter_ = stored;
  KeepAligned();
  saveToFile_->setChecked(stored.SaveToFile || shownPlotter_ + 1 == plotters_->count());
  FollowValues();
  return true;
}

bool TZelkPlotFm4::ProfileChosen() {
  if (ChosenName(profiles_) == storedProfile_.first && !UnattendedStep::SetsValue()) return true;
  if (AgreesToLeaveProfile()) {
    LoadProfile();
    return true;
  }
  ChooseIfListed(profiles_, storedProfile_.first);
  return false;
}

bool TZelkPlotFm4::AgreesToLeaveProfile(::Buttons buttons) {
  const auto& [name, stored] = storedProfile_;
  if (profile_ == stored) return true;
  const auto save = [&] {
    SaveProfile(name, profile_);
    const std::string plotter = plotters_->itemText(shownPlotter_).toStdString();
    IniWriteString(kPlottersFile, plotter, "ProfileName", name);  // It opens with it next time.
  };
  return AgreesToLeave(name, save, "Save the changes to the profile", buttons);
}

void TZelkPlotFm4::LoadProfile() {
  const std::string name = ChosenName(profiles_);
  Filling([&] { SaveLoadFormSettings(*prepress_, kLoad, kProfilesFile, name); });
  storedProfile_ = {name, profile_};
  FollowValues();
}

void TZelkPlotFm4::ListProfiles() {
  std::vector<std::string> names = ReadIniSections(kProfilesFile);
  if (names.empty()) names = {"New Profile"};
  profiles_->clear();
  for (const std::string& name : names) profiles_->addItem(FromUtf8(name));
}

// Enter leaves the former profile alone, as in a list of presets.
void TZelkPlotFm4::AddProfile() {
  const auto name = AskPresetName(*profiles_, {});
  if (!name) return;
  const bool isStored = !ReadIniSections(kProfilesFile).empty();
  const auto buttons = isStored ? ::Buttons::kNoYesCancel : ::Buttons::kYesNoCancel;
  if (!SameName(*name, storedProfile_.first) && !AgreesToLeaveProfile(buttons)) return;
  SaveProfile(*name, profile_);
  ListProfiles();
  ChooseIfListed(profiles_, *name);
  storedProfile_ = {ChosenName(profiles_), profile_};
  addedProfiles_.push_back(storedProfile_.first);
}

// The first profile is loaded at once, or the next cut would store the deleted values in it.
void TZelkPlotFm4::DeleteProfile() {
  if (profiles_->count() <= 1 || !AgreesToDelete(ChosenName(profiles_))) return;
  IniFile file = ReadPlotIni(kProfilesFile);
  file.Erase(ChosenName(profiles_));
  file.Write();
  ListProfiles();
  LoadProfile();
}

void TZelkPlotFm4::EditPlotterParameters() {
  if (!EditPlotter(ChosenName(plotters_), units_->Unit())) return;
  plotter_ = Parameters();
  if (IsAligned()) {
    KeepAligned();
  } else {
    alignment_ = plotter_.RotateAxis ? Alignment::kRightBottom : Alignment::kLeftBottom;
    alignedAt_.reset();
  }
  ShowVariables();
}

void TZelkPlotFm4::StoreProfile() {
  common_.UnitM_1 = units_->currentIndex();
  SaveCommonPlotSettings(common_);
  SaveProfile(ChosenName(profiles_), profile_);
  storedProfile_.second = profile_;
}

// A plotter opens with the profile that it last cut with, or that was added for it since.
void TZelkPlotFm4::KeepAddedProfile() const {
  const std::string profile = ChosenName(profiles_);
  if (std::ranges::find(addedProfiles_, profile) == addedProfiles_.end()) return;
  const std::string plotter = plotters_->itemText(shownPlotter_).toStdString();
  IniWriteString(kPlottersFile, plotter, "ProfileName", profile);
}

void TZelkPlotFm4::StoreChoices() const {
  KeepAddedProfile();
  if (!fileStandsIn_) {
    IniWriteInteger(kPlottersFile, "COMMON", "Selected", plotters_->currentIndex());
    IniWriteString(kPlottersFile, "COMMON", "SelectedName", ChosenName(plotters_));
  }
  IniWriteInteger(kPlottersFile, "COMMON", "ShowPreview", !previewPanel_->isHidden());
}

void TZelkPlotFm4::RollDown(std::optional<double> millimetres) {
  constexpr double kSlack = 1e-6;  // 0.7 m are 700 mm, not 699
  SendRollDown(Parameters(), static_cast<int>(Trunc(millimetres.value_or(0), kSlack)), rolledDown_);
  rolledDown_ = millimetres.has_value();
}

void TZelkPlotFm4::OfferToSendTo(TNodeSimple point) {
  sendHerePoint_ = Sheet().ToPlotter(point);
  sendHere_->setText(
      Caption("Send") +
      QString(" (%1,%2)mm").arg(Round(sendHerePoint_.X)).arg(Round(sendHerePoint_.Y)));
  previewMenu_->OpenAtMouse();
}

std::vector<Travel> TZelkPlotFm4::FindKnifeWay() {
  StoreProfile();
  const PlotRun run{Parameters(), TransformOf(layout_, profile_)};
  std::vector<Travel> way;
  RunBusy([&](Progress& progress) { way = KnifeWay(job_, run, progress); }, close_);
  return way;
}

void TZelkPlotFm4::ShowKnifeWay() {
  ShowPreview(true);
  preview_->DrawKnifeWay(FindKnifeWay());
}

// The window stays open unless the job was handed over: its layout would be lost.
void TZelkPlotFm4::Plot(bool contourCut) {
  if (!AgreesToSize()) return;
  const std::string plotter = ChosenName(plotters_);
  StoreProfile();
  IniWriteString(kPlottersFile, plotter, "ProfileName", ChosenName(profiles_));
  IniWriteInteger(kPlottersFile, plotter, "SaveToFile", saveToFile_->isChecked());
  StoreChoices();

  TParameters parameters = Parameters();
  if (contourCut) BeginContourCut(parameters);
  const JobTransform transform = TransformOf(layout_, profile_);
  bool cut = false;
  RunBusy([&](Progress& progress) { cut = CutJob(job_, parameters, transform, progress); }, close_);
  if (!cut) return;
  markRequested_ = markRequested_ || parameters.MarkPlot;
  if (closeAfterPrint_) accept();
}

bool TZelkPlotFm4::eventFilter(QObject* object, QEvent* event) {
  const bool key = event->type() == QEvent::KeyPress && !Busy();
  if (key && static_cast<QWidget*>(object)->window() == this) {
    bool taken = true;
    Guarded([&] { taken = ObeyKey(object, *static_cast<QKeyEvent*>(event)); });
    if (taken) return true;
  }
  return TForm::eventFilter(object, event);
}

// R rolls down and Z goes back, wherever the focus is and also on a Russian keyboard. Enter cuts,
// but only in the list of plotters: elsewhere it just ends a number.
bool TZelkPlotFm4::ObeyKey(const QObject* control, const QKeyEvent& key) {
  constexpr int kRussianR = u'К', kRussianZ = u'Я';
  if (key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)) return false;
  const auto isOneOf = [&](std::initializer_list<int> keys) {
    return std::ranges::find(keys, key.key()) != keys.end() && !key.isAutoRepeat();
  };
  if (isOneOf({Qt::Key_R, kRussianR, Qt::Key_F3})) {
    RollDown(rollDownValue_);
  } else if (isOneOf({Qt::Key_Z, kRussianZ, Qt::Key_F11})) {
    RollDown(std::nullopt);
  } else if (control == plotters_ && isOneOf({Qt::Key_Return, Qt::Key_Enter})) {
    Plot(false);
  } else if (key.key() == Qt::Key_Escape && preview_->EndDrag()) {
    std::tie(layout_, alignment_) = beforeDrag_;
    ShowVariables();
  } else {  // a letter must not choose another plotter
    return control == plotters_ && !key.text().isEmpty() && key.text()[0].isPrint();
  }
  return true;
}

}  // namespace output
