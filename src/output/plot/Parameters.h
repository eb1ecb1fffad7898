// What steers a plot run, and the files that keep it: a section for each plotter (how to talk to
// it), a section for each profile (how to prepare a job), and three switches of the window. Lengths
// are in millimetres. A file that is damaged, or can't be read or written, throws
// std::runtime_error with a sentence for the user.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/IniFile.h"

namespace output {

inline constexpr std::string_view kCommonFile = "C:/Zelk/Zelk/ini/TPlot/confR4.ini";
inline constexpr std::string_view kModelsFile = "C:/Zelk/Zelk/ini/TPlot/ZELKPLOT_manuf.ini";
inline constexpr std::string_view kProfilesFile = "C:/Zelk/Zelk/ini/TPlot/ZELKPLOTPROFILESR4.ini";
inline constexpr std::string_view kPlottersFile = "C:/Zelk/Zelk/ini/TPlot/ZELKPLOTR4.ini";
inline constexpr std::string_view kOutputFile = "C:/Zelk/temp/temp.plt";
inline constexpr std::string_view kLogFolder = "C:/Zelk/logs";

inline constexpr std::string_view kFilePlotter = "FILE";  // stands for output to a file

// The plotter's words.
struct THPGL {
  std::string IN_ = "IN;";
  std::string PU = "PU";
  std::string PD = "PD";
  std::string END_ = {};
  std::string DEV = {};  // between two numbers
  std::string TERM = ";";
};

enum class Sender { kNone, kZelkCom10, kZelkCom20 };

inline constexpr double kMostKnifeOffset = 1;
inline constexpr double kLeastScaleFactor = 50, kMostScaleFactor = 200;

struct PlotterSettings {
  THPGL HPGL;
  double MediaWidth = 1000;
  double MediaHeight = 1000;
  bool MediaHeightAuto = false;  // the length follows the job
  double KnifeOffset = 0;        // by which the tip of a drag knife trails behind its axis
  double CarriageDX = 0;         // of the laser pointer
  double CarriageDY = 0;
  double ScaleFactorX = 100;  // percent; corrects a plotter that cuts too long or too short
  double ScaleFactorY = 100;
  bool ScaleFactorLock = true;
  bool RotateAxis = true;  // the plotter's x runs along the roll, and its origin is on the right
  Sender UseZELKCOM = Sender::kNone;
  double RollDownStep = 0;  // 0: in one move
  bool WriteEndOnRollDown = false;
  bool OneComandPerCurve = false;
};

enum class CurveQuality { kHigh, kGood, kNormal, kBad, kDraft };
enum class FirstPoint { kUnchanged, kByAngle, kByDistance };
enum class FirstAngle { kAuto, k0, k90 };
enum class Sorting { kNone, kBlock, kOptimizedBlock };
enum class CropMarks { kNone, kRolandGx };

struct ProfileSettings {
  CurveQuality CurveQualityCombo = CurveQuality::kGood;
  FirstPoint ChangeFirstPointCombo = FirstPoint::kUnchanged;
  FirstAngle ChangeFirstPointAngleCombo = FirstAngle::kAuto;
  Sorting SortCombo = Sorting::kNone;
  double SortBlockHeight = 100;
  bool CloseCurve = false;  // closed curves are cut beyond their start
  double CloseCurveVal = 0;
  bool CheckMedia = false;
  bool RollDown = false;
  double RollDownValue = 0;  // beyond the end of the job
  bool DrawDots = false;
  bool MarkPlot = false;
  CropMarks CropMark = CropMarks::kNone;
  bool Mirror = false;

  friend bool operator==(const ProfileSettings&, const ProfileSettings&) = default;
};

struct TParameters : PlotterSettings, ProfileSettings {
  std::string PrinterName;
  std::string ProfileName;
  bool SaveToFile = false;
  bool WriteLOGS = false;
  std::string ContourCutJobNumber;  // only in a run with manual positioning
};

struct CommonPlotSettings {
  int UnitM_1 = 0;
  bool WriteLOGS = false;
  bool ShowDuplicates = false;
};

IniFile ReadPlotIni(std::string_view file);
std::vector<std::string> ReadIniSections(std::string_view file);

// What the files lack has its default; what lies beyond its limits is brought within them.
TParameters LoadPlotParameters(std::string_view plotter, std::string_view profile);

PlotterSettings ReadPlotter(std::string_view plotter);  // as it was typed, without limits
void SavePlotter(std::string_view plotter, const PlotterSettings& settings);
void ReadPlotterModel(std::string_view model, PlotterSettings& settings);  // its words and switches

void SaveProfile(std::string_view profile, const ProfileSettings& settings);
std::string DescribeProfile(ProfileSettings settings);

CommonPlotSettings ReadCommonPlotSettings();
void SaveCommonPlotSettings(const CommonPlotSettings& settings);

}  // namespace output
