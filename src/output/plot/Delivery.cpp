#include "output/plot/Delivery.h"

#include <stdexcept>

#include "base/Message.h"
#include "base/Paths.h"
#include "base/Random.h"
#include "base/SafeFile.h"
#include "base/System.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "output/plot/Hpgl.h"

namespace output {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kSenderSettings = "C:/Zelk/ini/COM.ini";

fs::path PlotFile() { return fs::absolute(ProductPath(kOutputFile)); }

void StartSender(const TParameters& parameters) {
  const Sender sender = parameters.UseZELKCOM;
  if (sender > Sender::kZelkCom20) Refuse("The plotter's settings name an unknown sender program.");
  const fs::path program =
      ProductPath(sender == Sender::kZelkCom10 ? "C:/Zelk/ZelkCom10.exe" : "C:/Zelk/ZelkCom20.exe");
  if (!fs::exists(program)) {
    throw std::runtime_error(TranslateText("The sender program is missing:") + " " +
                             program.string());
  }
  std::vector<std::string> arguments{PlotFile().string()};
  if (!parameters.ContourCutJobNumber.empty()) arguments.push_back(parameters.ContourCutJobNumber);
  System().startProgram(fs::absolute(program), arguments);
}

// An old plot file makes room without a question, but a slip may name a drawing.
bool MayReplace(const fs::path& file) {
  std::error_code unknown;
  if (!fs::exists(file, unknown) || SameName(file.extension().string(), ".plt")) return true;
  const std::string question = TranslateText("A file of this name exists. Replace it?");
  return ShowMessage(MessageKind::kQuestion, question, Buttons::kYesNo) == Answer::kYes;
}

bool WriteToChosenFile(std::string_view bytes) {
  const auto answer = AskText(TranslateText("File name"), PlotFile().string());
  if (!answer) return false;
  const fs::path target = ProductPath(*answer);
  std::error_code unknown;
  if (!fs::is_directory(target.parent_path(), unknown)) Refuse("No Such Directory!");
  if (!target.has_filename() || fs::is_directory(target, unknown)) Refuse("Wrong FileName!");
  if (!MayReplace(target)) return false;
  try {
    WriteFileSafely(target, bytes);
  } catch (const std::runtime_error&) {
    Refuse("Error copying file");
  }
  return true;
}

void Spool(const std::string& printer, std::string_view bytes) {
  try {
    System().printRaw(printer, "ZelkJob ", bytes);
  } catch (const std::runtime_error& refusal) {
    std::string reason = refusal.what();
    const std::vector<std::string> printers = System().printerNames();
    if (std::ranges::find(printers, printer) == printers.end()) {
      reason = "\r" + TranslateText("Wrong plotter name.");
    }
    throw std::runtime_error(TranslateText("WinAPI error!") + " " + reason);
  }
}

void SendCommand(const TParameters& parameters, std::string_view text) {
  WritePLTFile(text);
  if (parameters.UseZELKCOM != Sender::kNone || !parameters.SaveToFile) {
    SendPLTToPlotter(parameters, text);
  }
}

void WriteSenderSettings(const TParameters& parameters) {
  IniFile file = IniFile::Read(ProductPath(kSenderSettings));
  const auto set = [&](const char* key, std::string_view value) {
    file.Set("ZelkCom", key, value);
  };
  const auto inPlotterUnits = [](double millimetres, double percent) {
    return std::to_string(Trunc(millimetres * percent / 100 * kPlotterUnitsInMillimetre));
  };
  set("HPGLIN", parameters.HPGL.IN_);
  set("HPGLPU", parameters.HPGL.PU);
  set("HPGLPD", parameters.HPGL.PD);
  set("HPGLTERM", parameters.HPGL.TERM);
  set("HPGLDEV", parameters.HPGL.DEV);
  set("HPGLEND", parameters.HPGL.END_);
  set("HPDLCC", parameters.ContourCutJobNumber);  // by which the sender knows them to be this job's
  set("RotateAxis", parameters.RotateAxis ? "1" : "0");
  set("CarriageDX", inPlotterUnits(parameters.CarriageDX, parameters.ScaleFactorX));
  set("CarriageDY", inPlotterUnits(parameters.CarriageDY, parameters.ScaleFactorY));
  file.Write();
}

}  // namespace

void WritePLTFile(std::string_view bytes) { WriteFileSafely(PlotFile(), bytes, /*keep=*/false); }

bool SendPLTToPlotter(const TParameters& parameters, std::string_view bytes) {
  if (parameters.UseZELKCOM != Sender::kNone) {
    StartSender(parameters);
  } else if (parameters.SaveToFile) {
    return WriteToChosenFile(bytes);
  } else {
    Spool(parameters.PrinterName, bytes);
  }
  return true;
}

void SendRollDown(const TParameters& parameters, int distance, bool rolledDown) {
  SendCommand(parameters, RollDownText(parameters, distance, !rolledDown));
}

void SendMediaCheck(const TParameters& parameters, JobUnits width, JobUnits height) {
  SendCommand(parameters, MediaCheckText(parameters, width, height));
}

void SendPlotterToPoint(const TParameters& parameters, TNodeSimple point) {
  const std::string text = MoveToPointText(parameters, point);
  WritePLTFile(text);
  SendPLTToPlotter(parameters, text);
}

void BeginContourCut(TParameters& parameters) {
  constexpr int kJobNumbers = 1'000'000'000;
  parameters.ContourCutJobNumber = std::to_string(1 + Random(kJobNumbers));
  parameters.UseZELKCOM = Sender::kZelkCom20;
  parameters.SaveToFile = false;
  parameters.OneComandPerCurve = false;
  parameters.CheckMedia = false;
  parameters.CropMark = CropMarks::kNone;
  WriteSenderSettings(parameters);
}

}  // namespace output
