#include "output/plot/PlotSelection.h"

#include "base/ExchangeFile.h"
#include "base/Message.h"
#include "base/Paths.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "output/plot/JobCurves.h"
#include "output/plot/JobReader.h"
#include "output/plot/Plot.h"

namespace output {

namespace {

constexpr std::string_view kExchangeFile = "C:/Zelk/temp/temp.cmx";
constexpr double kConverted = 0.25, kMeasured = 0.5, kExported = 0.75;  // places of the bar

// The selection becomes one group, so that its fill can be asked for as a whole.
IVGShape ConvertPlotSelectionToCurves() {
  const IVGShape group = ActiveDocument().Selection().Group();
  group.ConvertToCurves();
  return group;
}

void MeasureSelection(const IVGShape& group, PlotJob& job) {
  for (const IVGShape& shape : group.Members().AllShapes()) {
    const VGShapeType type = shape.Type();
    if (type == VGShapeType::Curve) {
      job.PlotPathCount += static_cast<int>(shape.Curve().Data()->paths.size());
    } else if (type != VGShapeType::Group) {
      ++job.PlotLostShapeCount;
    }
  }
  const FillStyle fill = group.Fill().Style();
  if (fill.type == VGFillType::Uniform) job.PlotColorName = fill.color.Name();
  job.fileName = ActiveDocument().FileName();

  const TRectDbl box = group.Box(), page = ActiveDocument().Pages()(1).Box();
  const auto rounded = [](double millimetres) { return Round(millimetres * kMillimetre); };
  job.PlotSelectionRect.Grow(
      TCMXPoint{rounded(box.Left - page.Left), rounded(box.Bottom - page.Bottom)});
  job.PlotSelectionRect.Grow(
      TCMXPoint{rounded(box.Right - page.Left), rounded(box.Top - page.Bottom)});
  job.PlotMarkRect.Grow(TCMXPoint::At({box.Left, box.Bottom}));
  job.PlotMarkRect.Grow(TCMXPoint::At({box.Right, box.Top}));
}

// The same curves in the same order as the export has them: back to front, and no picture's frame.
TCMXRecords ReadDirectly(const IVGShape& group) {
  TZelkShapes shapes;
  for (const IVGShape& shape : group.Members().AllShapes()) {
    if (shape.Type() == VGShapeType::Curve) AddShapeFromCDR(shapes, shape);
  }
  std::ranges::reverse(shapes.Shape);
  return RecordsOf(shapes);
}

bool Export(const std::filesystem::path& file) {
  try {
    ActiveDocument().ExportSelection(file, VGFilter::Cmx);
    return true;
  } catch (const HostError& error) {
    ShowError(TranslateText("Error CXM export.") + "\r" + error.what());
    return false;
  }
}

bool ReadRecords(PlotJob& job, Progress& progress) {
  const DocumentJob reading(UndoName(), {.redraw = false, .takeBack = true});
  const IVGShape group = ConvertPlotSelectionToCurves();
  if (!progress.Step(kConverted)) return false;
  MeasureSelection(group, job);
  if (!progress.Step(kMeasured)) return false;
  const ExchangeFile file(ProductPath(kExchangeFile));
  if (!Export(file.Path())) {
    job.PlotRecords = ReadDirectly(group);
  } else if (!LoadCMXFile(file.Path(), job.PlotRecords)) {
    ShowMessage(MessageKind::kWarning, BadExportText());
    return false;
  }
  return progress.Step(kExported);
}

void TellWhatIsLost(const PlotJob& job) {
  const std::string lost = TranslateText("Lost shapes:");
  if (job.PlotLostShapeCount > 0) ShowError(lost + std::to_string(job.PlotLostShapeCount));
  if (const auto missing = job.PlotPathCount - std::ssize(job.PlotRecords); missing != 0) {
    ShowError(lost + " (" + std::to_string(missing) + ")\r" +
              TranslateText("Put selection on page"));
  }
}

void OutlineInRed(const IVGShape& shape) {
  constexpr double kWidth = 5;
  shape.Outline().SetColor(IVGColor::Rgb(255, 0, 0));
  shape.Outline().SetWidth(kWidth);
}

}  // namespace

std::optional<PlotJob> ReadPlotJob(bool showDuplicates, Progress& progress) {
  PlotJob job;
  if (!ReadRecords(job, progress)) return std::nullopt;
  const bool duplicates = PrepareForDisplay(job, showDuplicates);
  if (!progress.Step(1)) return std::nullopt;
  if (duplicates) ShowError(TranslateText("Found duplicates!"));
  TellWhatIsLost(job);
  if (job.PlotRecords.empty()) return std::nullopt;
  return job;
}

void MarkPlottedArea(const PlotJob& job) {
  constexpr double kTransparency = 10;  // percent
  const TCMXRect& box = job.PlotMarkRect;
  const double left = InMillimetres(box.Left), right = InMillimetres(box.Right);
  const double bottom = InMillimetres(box.Bottom), top = InMillimetres(box.Top);
  const DocumentJob marking;
  const IVGLayer layer = ActiveDocument().ActiveLayer();

  const IVGShape veil = layer.CreateRectangle(left, top, right, bottom);
  veil.Fill().SetColor(IVGColor::Rgb(255, 255, 255));
  veil.SetTransparency(kTransparency);
  OutlineInRed(veil);

  TZelkOneCurve diagonals;
  diagonals.AddPathLine({left, bottom}, {right, top});
  diagonals.AddPathLine({left, top}, {right, bottom});
  const IVGShape cross = layer.CreateCurve(CurveOf(diagonals));
  OutlineInRed(cross);

  const IVGShapeRange mark(std::vector{veil, cross});
  mark.Select();
  mark.Group();
}

}  // namespace output
