#include "output/plot/Plot.h"

#include <cmath>
#include <functional>
#include <stdexcept>

#include "base/Clock.h"
#include "base/Csv.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/TextFile.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "output/plot/Bands.h"
#include "output/plot/Delivery.h"
#include "output/plot/Hpgl.h"
#include "output/plot/JobCurves.h"

namespace output {

namespace {

// Where the bar stands after the steps of a run.
constexpr double kFlattened = 0.3, kSimplified = 0.6, kPlaced = 0.8, kPrepared = 0.95;

// Goes over the curves while the bar moves from one place to another. False when stopped.
bool ForEachCurve(PlotRun& run, Progress& progress, double from, double to, auto work) {
  const double step = (to - from) / static_cast<double>(run.PlotOrder.size());
  for (TCMXOneRecord& record : run.PlotOrder) {
    work(record);
    if (!progress.Step(from += step)) return false;
  }
  return true;
}

// By how many millimetres the curves may stray in the drawing. What is cut larger must be truer.
double Tolerance(const PlotRun& run) {
  const JobTransform& transform = run.PlotJobTransform;
  const double percent = std::max({transform.WidthScale, transform.HeightScale, 100.0});
  return CurveQualityVal(run.PlotParameters.CurveQualityCombo) / (percent / 100);
}

// The thinning strays too: by half the square of the tolerance. At the low qualities that is more
// than the plotter's resolution, so there the flattening leaves room for it.
double FlatteningTolerance(double tolerance) {
  return tolerance - std::max(tolerance * tolerance / 2 - InMillimetres(kPlotterUnit), 0.0);
}

// Curves that reach beyond the selection were not handed over rightly.
void CheckSize(const TCMXRect& job, const TCMXRect& selection) {
  constexpr JobUnits kSlack = 5 * kMillimetre;
  if (job.Width() > selection.Width() + kSlack || job.Height() > selection.Height() + kSlack) {
    throw std::runtime_error(BadExportText() + "\r" + TranslateText(texts::kUnableToProceed));
  }
}

bool TakeCurves(const PlotJob& job, PlotRun& run, int depth, Progress& progress) {
  run.PlotOrder = PrepareJobOrder(job);
  const double square = std::pow(FlatteningTolerance(Tolerance(run)), 2);
  const auto flatten = [&](TCMXOneRecord& record) {
    FlattenJobCurves({&record, 1}, depth, square);
  };
  if (!ForEachCurve(run, progress, 0, kFlattened, flatten)) return false;
  run.PlotJobBox = {};
  MeasureJobBox(run);
  CheckSize(run.PlotJobBox, job.PlotSelectionRect);
  return true;
}

void PlaceCurves(PlotRun& run) {
  ScaleJob(run);
  UpdatePointRects(run.PlotOrder);
  SortPlotOrder(run);
  run.PlotJobBox = {0, 0, 0, 0};
  MeasureJobBox(run);
  PositionJob(run);
}

// One file a month and plotter. Names of network printers hold what no file name can.
std::filesystem::path LogFile(const LocalTime& now, std::string printer) {
  const auto isBarred = [](unsigned char c) {
    return c < ' ' || std::string_view("\\/:*?\"<>|").find(c) != std::string_view::npos;
  };
  std::ranges::replace_if(printer, isBarred, '_');
  const std::string month = (now.month < 10 ? "0" : "") + std::to_string(now.month);
  return ProductPath(kLogFolder) /
         (std::to_string(now.year) + "_" + month + "_[" + printer + "].csv");
}

// A log that can't be written stops nothing: the job is cut already.
void AppendToLog(const PlotJob& job, const PlotRun& run, double cutLength) {
  const LocalTime now = Now();
  const std::filesystem::path file = LogFile(now, run.PlotParameters.PrinterName);
  std::string document = job.fileName;
  std::ranges::replace(document, ';', ':');
  const std::string color = job.PlotColorName.empty() ? "---" : AsPlainText(job.PlotColorName);
  const std::string cells[] = {DateText(now) + "  " + TimeText(now), AsPlainText(document),
                               GeneralText(cutLength), GeneralText(run.PlotJobArea), color};
  std::error_code ignored;
  std::filesystem::create_directories(file.parent_path(), ignored);
  std::string text = CsvLine(cells) + "\r\n";
  if (!std::filesystem::exists(file, ignored)) {
    text.insert(0, "Date and Time; File name; Length (mm);Area(m2);Color;\r\n");
  }
  AppendText(file, text);
}

bool Agreed(std::string_view question) {
  return ShowMessage(MessageKind::kError, TranslateText(question), Buttons::kYesNo) == Answer::kYes;
}

// The carriage goes round all that the job needs of the media, and the user watches.
bool MediaIsEnough(const PlotJob& job, const TParameters& parameters,
                   const JobTransform& transform) {
  const TCMXRect box = EnabledBox(job.PlotColorOrder);
  const JobUnits width = Trunc(static_cast<double>(box.Width()) * transform.WidthScale / 100);
  const JobUnits height = Trunc(static_cast<double>(box.Height()) * transform.HeightScale / 100);
  SendMediaCheck(parameters, width + transform.OffsetX, height + transform.OffsetY);
  return Agreed("Continue?");
}

constexpr JobUnits kMarkSide = 10 * kMillimetre, kMarkSlack = kMillimetre / 10;

// Whether marks of 10 mm and of that kind lie in the lower left and the upper right corner of the
// box. Marks whose colour is not ticked don't count: the contours would be moved into their corner.
bool HasMarksIn(const TCMXRect& corners, const PlotJob& job, auto isOfKind) {
  const std::vector<int> records = EnabledRecords(job.PlotColorOrder);
  const auto hasMarkAt = [&](JobUnits x, JobUnits y) {
    return std::ranges::any_of(records, [&](int record) {
      const TCMXRect& box = job.PlotRecords[record].PointRect;
      return std::abs(box.Width() - kMarkSide) < kMarkSlack &&
             std::abs(box.Height() - kMarkSide) < kMarkSlack &&
             std::abs(box.Left + box.Right - 2 * x) < 2 * kMarkSlack &&
             std::abs(box.Bottom + box.Top - 2 * y) < 2 * kMarkSlack &&
             isOfKind(job.PlotRecords[record]);
    });
  };
  return hasMarkAt(corners.Left + kMarkSide / 2, corners.Bottom + kMarkSide / 2) &&
         hasMarkAt(corners.Right - kMarkSide / 2, corners.Top - kMarkSide / 2);
}

bool HasCropMarks(const PlotJob& job) {
  return HasMarksIn(EnabledBox(job.PlotColorOrder), job, [](const TCMXOneRecord&) { return true; });
}

// The crop marks called "Roland" have an angle of 10 mm outside each circle. The cutter reads the
// circles, so the job must end there: measured from the angles, every cut would be 10 mm off.
PlotJob WithoutAngles(PlotJob job) {
  const auto isOpen = [](const TCMXOneRecord& path) { return path.Node[0] != path.Node.back(); };
  const TCMXRect all = EnabledBox(job.PlotColorOrder);
  const TCMXRect circles{all.Left + kMarkSide, all.Right - kMarkSide, all.Bottom + kMarkSide,
                         all.Top - kMarkSide};
  if (!HasMarksIn(all, job, isOpen) || !HasMarksIn(circles, job, std::not_fn(isOpen))) return job;
  for (TCMXColorOneRec& color : job.PlotColorOrder) {
    std::erase_if(color.Shape, [&](int record) {
      const TCMXRect& box = job.PlotRecords[record].PointRect;
      return std::max({circles.Left - box.Left, box.Right - circles.Right,
                       circles.Bottom - box.Bottom, box.Top - circles.Top}) > kMarkSlack;
    });
    color.Rect = {};
    for (const int record : color.Shape) color.Rect.Grow(job.PlotRecords[record].PointRect);
  }
  return job;
}

// The cutter measures the marks itself, in its own axes and words.
void SuitRolandGx(TParameters& parameters) {
  constexpr double kBackToMarks = -0.1;  // takes away the margin that every job gets
  parameters.RotateAxis = false;
  parameters.HPGL = {.IN_ = "IN;EC0;", .END_ = "!PG;!PG-20;", .DEV = ","};
  parameters.OneComandPerCurve = false;
  parameters.CarriageDX = parameters.CarriageDY = kBackToMarks;
  parameters.ScaleFactorX = parameters.ScaleFactorY = 100;
}

}  // namespace

bool CutJob(const PlotJob& job, TParameters parameters, const JobTransform& transform,
            Progress& progress) {
  if (std::ranges::none_of(job.PlotColorOrder, &TCMXColorOneRec::Enable)) {
    Refuse("Select a color to cut.");
  }
  parameters.CarriageDX = parameters.CarriageDY = 0;  // only the sender program has a use for them
  if (parameters.CheckMedia && !MediaIsEnough(job, parameters, transform)) return false;
  if (parameters.CropMark == CropMarks::kRolandGx) {
    SuitRolandGx(parameters);
    if (!HasCropMarks(job) && !Agreed("Cannot find cropmarks! Continue?")) return false;
    return RunPlotJob(WithoutAngles(job), {std::move(parameters), transform}, progress);
  }
  return RunPlotJob(job, {std::move(parameters), transform}, progress);
}

bool RunPlotJob(const PlotJob& job, PlotRun run, Progress& progress) {
  constexpr int kDepth = 15;
  if (!TakeCurves(job, run, kDepth, progress)) return false;
  const double square = std::pow(Tolerance(run), 2);
  const auto simplify = [&](TCMXOneRecord& record) { SimplifyJobCurve(record.Point, square); };
  if (!ForEachCurve(run, progress, kFlattened, kSimplified, simplify)) return false;
  PlaceCurves(run);
  if (!progress.Step(kPlaced)) return false;
  ChooseStartPoints(run);
  AddOvercut(run);
  if (!progress.Step(kPrepared)) return false;
  const PlotText text = JobText(run);
  if (!progress.Step(1)) return false;

  WritePLTFile(text.bytes);
  if (!SendPLTToPlotter(run.PlotParameters, text.bytes)) return false;
  if (run.PlotParameters.WriteLOGS) AppendToLog(job, run, text.PlotCutLength);
  return true;
}

std::vector<Travel> KnifeWay(const PlotJob& job, PlotRun run, Progress& progress) {
  constexpr int kDepth = 1;  // only the ends of the curves are shown
  if (!TakeCurves(job, run, kDepth, progress)) return {};
  PlaceCurves(run);
  std::vector<Travel> way;
  TCMXPoint knife;
  for (const TCMXOneRecord& record : run.PlotOrder) {
    way.push_back({knife, record.Point.front()});
    knife = record.Point.back();
  }
  return way;
}

std::string BadExportText() {
  return TranslateLines({"Error CMX export.", texts::kUngroupAndConvert});
}

}  // namespace output
