/*
 * Copies the selection into a model of segments, has it flattened to points and then fitted with
 * arcs and lines, and writes the result as DXF or HPGL text. The stages must run in this order,
 * because each reads what the one before left in the model: Seg, then Pline, then ArcLine. A stage
 * returns false when the user stops it, and the export then ends before the file is touched.
 */
#include "output/export/DxfExport.h"

#include <ranges>

#include "base/Message.h"
#include "base/Parallel.h"
#include "base/SafeFile.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/Stacking.h"
#include "model/Flatten.h"
#include "output/export/ArcFit.h"
#include "output/export/Writers.h"

namespace output {

namespace {

// Reading takes the bar from 0.1 to 0.4, where flattening and fitting carry on.
constexpr BarStretch kReading{0.1, 0.4};

// A shape without a plain outline gets 0, but its paths are exported all the same.
int OutlineColorOf(const IVGShape& shape) {
  const OutlineStyle outline = shape.Outline().Style();
  if (outline.type != VGOutlineType::Plain) return 0;
  return outline.color.Packed();
}

TSubPath ReadPath(const CurvePath& source, int color, const ExportSettings& settings) {
  // Converting before the curves are flattened lets the later stages compare lengths with
  // tolerances in the same unit.
  const auto inUnit = [&](TNodeSimple point) {
    return TNodeSimple{settings.InUnit(point.X), settings.InUnit(point.Y)};
  };
  TSubPath path{.Seg = {}, .Closed = source.closed, .Color = color};
  for (int i = 0; i < source.SegmentCount(); ++i) {
    Bezier segment = SegmentOf(source, i);
    // The simulation passes on every segment with its handles, and with both at the middle a cubic
    // is still the straight line.
    if (segment.line) segment.control1 = segment.control2 = Midpoint(segment.start, segment.end);
    path.Seg.push_back({inUnit(segment.start), inUnit(segment.control1), inUnit(segment.control2),
                        inUnit(segment.end), !segment.line});
  }
  return path;
}

TShape ReadShape(const IVGShape& source, const ExportSettings& settings) {
  TShape shape{source.Layer().Name(), {}};
  const IVGShapeRange parts = IVGShapeRange({source}).AllShapes();
  for (const IVGShape& part : parts | std::views::reverse) {
    if (part.Type() != VGShapeType::Curve) continue;
    const int color = OutlineColorOf(part);
    const CurveRef curve = part.Curve().Data();
    for (const CurvePath& path : curve->paths) shape.Sbp.push_back(ReadPath(path, color, settings));
  }
  return shape;
}

bool ReadDxfSelection(TData& model, const ExportSettings& settings, Progress& progress) {
  // The conversion to curves changes the document, so the job takes it back at the end; the model
  // holds copies and outlasts that.
  const DocumentJob job(UndoName(), {.redraw = false, .takeBack = true});
  if (ConvertSelectionToCurves(false) < 0) Refuse(texts::kNotConverted);
  // From back to front is the cutting order of an optimized route.
  const std::vector<IVGShape> selection = BackToFront(ActiveDocument().Selection());
  for (const IVGShape& shape : selection) {
    // With four shapes selected, the third starts at 2/4, which is 0.25 on the bar. An empty
    // selection never gets to this division.
    const double done = static_cast<double>(model.Shape.size()) / std::ssize(selection);
    if (!progress.Step(kReading.At(done))) return false;
    model.Shape.push_back(ReadShape(shape, settings));
  }
  return true;
}

void WarnOfBitmaps() {
  const auto isBitmap = [](const IVGShape& shape) { return shape.Type() == VGShapeType::Bitmap; };
  if (std::ranges::none_of(ActiveDocument().Selection().AllShapes(), isBitmap)) return;
  ShowMessage(MessageKind::kWarning,
              TranslateText("Bitmaps have no outlines, so they are missing from the file."));
}

}  // namespace

std::optional<TData> ExportSelection(const std::filesystem::path& file,
                                     const ExportSettings& settings, Progress& progress) {
  TData model;
  if (!ReadDxfSelection(model, settings, progress)) return std::nullopt;
  if (!FlattenDxfCurves(model, settings, progress)) return std::nullopt;
  if (!FitDxfArcs(model, settings, progress)) return std::nullopt;
  const bool hpgl = settings.DxfFormat == ExportFormat::kHpgl;
  WriteFileSafely(file, hpgl ? HpglText(model) : DxfText(model, settings));
  WarnOfBitmaps();
  return model;
}

}  // namespace output
