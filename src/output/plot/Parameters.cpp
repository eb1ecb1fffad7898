#include "output/plot/Parameters.h"

#include <algorithm>
#include <stdexcept>

#include "base/IniFields.h"
#include "base/Paths.h"
#include "base/Rounding.h"
#include "base/Translate.h"

namespace output {

static void ForFields(PlotterSettings& plotter, const auto& visit) {
  visit("KnifeOffset", plotter.KnifeOffset);
  visit("MediaWidth", plotter.MediaWidth);
  visit("MediaHeight", plotter.MediaHeight);
  visit("MediaHeightAuto", plotter.MediaHeightAuto);
  visit("ScaleFactorX", plotter.ScaleFactorX);
  visit("ScaleFactorY", plotter.ScaleFactorY);
  visit("ScaleFactorLock", plotter.ScaleFactorLock);
  visit("RotateAxis", plotter.RotateAxis);
  visit("UseZELKCOM", plotter.UseZELKCOM);
  visit("RollDownStep", plotter.RollDownStep);
  visit("CarDX", plotter.CarriageDX);
  visit("CarDY", plotter.CarriageDY);
  visit("HPGLIN", plotter.HPGL.IN_);
  visit("HPGLPU", plotter.HPGL.PU);
  visit("HPGLPD", plotter.HPGL.PD);
  visit("HPGLTERM", plotter.HPGL.TERM);
  visit("HPGLDEV", plotter.HPGL.DEV);
  visit("HPGLEND", plotter.HPGL.END_);
  visit("OneComandPerCurve", plotter.OneComandPerCurve);
  visit("WriteEndOnRollDown", plotter.WriteEndOnRollDown);
}

static void ForFields(ProfileSettings& profile, const auto& visit) {
  visit("CurveQualityCombo", profile.CurveQualityCombo);
  visit("SortCombo", profile.SortCombo);
  visit("SortBlockHeight", profile.SortBlockHeight);
  visit("ChangeFirstPointCombo", profile.ChangeFirstPointCombo);
  visit("ChangeFirstPointAngleCombo", profile.ChangeFirstPointAngleCombo);
  visit("CloseCurve", profile.CloseCurve);
  visit("CloseCurveVal", profile.CloseCurveVal);
  visit("CheckMedia", profile.CheckMedia);
  visit("DrawDots", profile.DrawDots);
  visit("MarkPlot", profile.MarkPlot);
  visit("RollDown", profile.RollDown);
  visit("RollDownVal", profile.RollDownValue);
  visit("Mirror", profile.Mirror);
  visit("CropMarkCB", profile.CropMark);
}

namespace {

// Lengths that were typed in inches are no whole millimetres.
double Whole(double millimetres) { return static_cast<double>(Round(millimetres)); }

template <class Item>
void LimitItem(Item& item, Item last) {
  item = std::clamp(item, Item{}, last);
}

PlotterSettings Limited(PlotterSettings plotter) {
  if (plotter.HPGL.DEV.empty()) plotter.HPGL.DEV = " ";
  if (plotter.HPGL.TERM.empty()) plotter.HPGL.TERM = " ";
  plotter.MediaWidth = Whole(plotter.MediaWidth);
  plotter.MediaHeight = Whole(plotter.MediaHeight);
  plotter.RollDownStep = Whole(plotter.RollDownStep);
  plotter.KnifeOffset = std::clamp(plotter.KnifeOffset, 0.0, kMostKnifeOffset);
  if (plotter.ScaleFactorLock) plotter.ScaleFactorY = plotter.ScaleFactorX;
  plotter.ScaleFactorX = std::clamp(plotter.ScaleFactorX, kLeastScaleFactor, kMostScaleFactor);
  plotter.ScaleFactorY = std::clamp(plotter.ScaleFactorY, kLeastScaleFactor, kMostScaleFactor);
  plotter.UseZELKCOM = std::max(plotter.UseZELKCOM, Sender::kNone);
  return plotter;
}

ProfileSettings Limited(ProfileSettings profile) {
  LimitItem(profile.CurveQualityCombo, CurveQuality::kDraft);
  LimitItem(profile.ChangeFirstPointCombo, FirstPoint::kByDistance);
  LimitItem(profile.ChangeFirstPointAngleCombo, FirstAngle::k90);
  LimitItem(profile.SortCombo, Sorting::kOptimizedBlock);
  profile.SortBlockHeight = std::max(profile.SortBlockHeight, 1.0);
  profile.RollDownValue = std::max(profile.RollDownValue, 0.0);
  return profile;
}

}  // namespace

// A crash of the machine leaves files full of zeros. Taken for empty ones, they would silently
// turn the axes and drop the knife offset.
IniFile ReadPlotIni(std::string_view file) {
  const std::filesystem::path path = ProductPath(file);
  if (std::filesystem::exists(path) && ReadTextFile(path).text.find('\0') != std::string::npos) {
    throw std::runtime_error(TranslateText("The settings file is damaged:") + " " + path.string());
  }
  return IniFile::Read(path);
}

std::vector<std::string> ReadIniSections(std::string_view file) {
  return ReadPlotIni(file).Sections();
}

TParameters LoadPlotParameters(std::string_view plotter, std::string_view profile) {
  if (plotter.empty()) plotter = " ";
  if (profile.empty()) profile = " ";
  const IniFile plotters = ReadPlotIni(kPlottersFile), profiles = ReadPlotIni(kProfilesFile);
  TParameters parameters;
  parameters.PrinterName = plotter;
  parameters.ProfileName = profile;
  parameters.PlotterSettings::operator=(Limited(ReadFields<PlotterSettings>(plotters, plotter)));
  parameters.ProfileSettings::operator=(Limited(ReadFields<ProfileSettings>(profiles, profile)));
  ReadField(plotters, plotter, "SaveToFile", parameters.SaveToFile);
  return parameters;
}

PlotterSettings ReadPlotter(std::string_view plotter) {
  return ReadFields<PlotterSettings>(ReadPlotIni(kPlottersFile), plotter);
}

void SavePlotter(std::string_view plotter, const PlotterSettings& settings) {
  IniFile file = ReadPlotIni(kPlottersFile);
  SetFields(file, plotter, settings);
  file.Write();
}

void ReadPlotterModel(std::string_view model, PlotterSettings& settings) {
  const IniFile file = ReadPlotIni(kModelsFile);
  const PlotterSettings usual;
  const auto read = [&](const char* key, auto value) {
    ReadField(file, model, key, value);
    return value;
  };
  settings.HPGL = {.IN_ = read("IN", usual.HPGL.IN_),
                   .PU = read("PU", usual.HPGL.PU),
                   .PD = read("PD", usual.HPGL.PD),
                   .END_ = read("END", usual.HPGL.END_),
                   .DEV = read("DEV", usual.HPGL.DEV),
                   .TERM = read("TERM", usual.HPGL.TERM)};
  settings.RotateAxis = read("ROTATE_AXIS", usual.RotateAxis);
  settings.OneComandPerCurve = read("OCPC", usual.OneComandPerCurve);
  settings.WriteEndOnRollDown = read("WriteEnd", usual.WriteEndOnRollDown);
}

void SaveProfile(std::string_view profile, const ProfileSettings& settings) {
  IniFile file = ReadPlotIni(kProfilesFile);
  SetFields(file, profile, settings);
  file.Write();
}

std::string DescribeProfile(ProfileSettings settings) {
  settings = Limited(settings);
  std::string text;
  const auto add = [&](bool holds, std::string_view what, std::optional<double> length = {}) {
    if (!holds) return;
    text += TranslateText(what);
    if (length) text += " " + GeneralText(CutToDecimals(*length, 2));
    text += "; ";
  };
  add(settings.ChangeFirstPointCombo == FirstPoint::kByAngle, "First point by angle");
  add(settings.ChangeFirstPointCombo == FirstPoint::kByDistance, "First point by dist.");
  add(settings.SortCombo == Sorting::kBlock, "Sorting", settings.SortBlockHeight);
  add(settings.SortCombo == Sorting::kOptimizedBlock, "Sorting opt.", settings.SortBlockHeight);
  add(settings.CheckMedia, "Check before cutting");
  add(settings.DrawDots, "Draw dots");
  add(settings.RollDown, "Roll down", settings.RollDownValue);
  if (settings.MarkPlot) text += TranslateText("Mark");
  add(settings.CloseCurve, "Close", settings.CloseCurveVal);
  return text;
}

CommonPlotSettings ReadCommonPlotSettings() {
  const IniFile file = ReadPlotIni(kCommonFile);
  CommonPlotSettings settings;
  ReadField(file, "Units", "UnitM_1", settings.UnitM_1);
  ReadField(file, "Logs", "WriteLOGS", settings.WriteLOGS);
  ReadField(file, "ShowDuplicates", "ShowDuplicates", settings.ShowDuplicates);
  return settings;
}

void SaveCommonPlotSettings(const CommonPlotSettings& settings) {
  IniFile file = ReadPlotIni(kCommonFile);
  file.Set("Units", "UnitM_1", FieldText(settings.UnitM_1));
  file.Set("Logs", "WriteLOGS", FieldText(settings.WriteLOGS));
  file.Set("ShowDuplicates", "ShowDuplicates", FieldText(settings.ShowDuplicates));
  file.Write();
}

}  // namespace output
