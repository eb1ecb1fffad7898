#include "bridge/Selection.h"

#include <map>

#include "base/ExchangeFile.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/Cmx.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Stacking.h"
#include "curves/ModelData.h"

int ConvertedShapeCount = 0;
int UnconvertedShapeCount = 0;

namespace {

std::string StepName(std::string_view work) {
  return std::string(ProductCaption) + " " + TranslateText(work);
}

// A group with one member would hide that shape from the tools that want a curve.
void DissolveSingleGroups(const IVGShapeRange& shapes) {
  for (IVGShape shape : shapes) {
    while (shape.Type() == VGShapeType::Group && shape.Members().Count() == 1) {
      shape = shape.Ungroup().Shape(1);
    }
  }
}

bool IsCurveOrGroup(const IVGShape& shape) {
  const VGShapeType type = shape.Type();
  return type == VGShapeType::Curve || type == VGShapeType::Group;
}

// A picture stays a picture but counts as converted, because the tools read its frame. A shape that
// shows nothing, such as a text of blanks, may stay as it is.
int ConvertAll(const IVGShapeRange& shapes) {
  int converted = 0;
  for (const IVGShape& shape : shapes) {
    if (IsCurveOrGroup(shape)) continue;
    try {
      if (shape.Type() != VGShapeType::Bitmap) shape.ConvertToCurves();
      ++converted;
    } catch (const HostError&) {
      if (shape.DisplayCurve().SubPaths().Count() > 0) throw;
    }
  }
  return converted;
}

TShapeColor StyleOf(const IVGShape& shape) {
  const FillStyle fill = shape.Fill().Style();
  const OutlineStyle outline = shape.Outline().Style();
  TShapeColor style;
  style.Width = outline.width;
  style.Layer = shape.Layer().Index();
  if (fill.type == VGFillType::Uniform) {
    style.Fill = fill.color.Packed();
    style.FillName = fill.color.Name();
  }
  if (outline.type == VGOutlineType::Plain) {
    style.Outline = outline.color.Packed();
    style.OutlineName = outline.color.Name();
  }
  return style;
}

class NotConverted : public HostError {
  using HostError::HostError;
};

// Sets the two counts as a conversion would, and changes nothing.
int CountInPlaceOfConverting() {
  ConvertedShapeCount = UnconvertedShapeCount = 0;
  for (const IVGShape& shape : ActiveDocument().Selection().AllShapes()) {
    if (!IsCurveOrGroup(shape)) ++ConvertedShapeCount;
    if (shape.Type() == VGShapeType::Bitmap) ++UnconvertedShapeCount;
  }
  return ConvertedShapeCount;
}

// The conversion is taken back at the end, unless there was one and it is to stay. Inside another
// job it could not be taken back, so there the shapes are read by their outlines as they are shown.
// Shapes of other pages are never converted, but read by their outlines too.
void ReadShapes(TZelkShapes& shapes, bool leaveConverted, ReadPages pages) {
  const bool ownStep = !DocumentJob::IsOpen();
  DocumentJob job(leaveConverted ? StepName("Convert to curves") : UndoName(),
                  {.redraw = leaveConverted, .takeBack = ownStep && !leaveConverted});
  const int converted =
      ownStep || leaveConverted ? ConvertSelectionToCurves(false) : CountInPlaceOfConverting();
  if (converted < 0) throw NotConverted("");
  if (converted == 0 && ownStep) job.TakeBack();
  const IVGDocument document = ActiveDocument();
  shapes.FileName = document.FileName();
  shapes.ActivePageSize = document.ActivePage().Box();
  for (const IVGShape& source :
       pages == ReadPages::kAll ? document.SelectionOnAllPages() : document.Selection()) {
    TZelkOneShape shape;
    shape.OriginalPointer = source.Id();
    shape.OriginalPointerPosition = source.Box().Centre();
    shape.Name = source.Name();
    shape.Curve = CreateCurveFromShape(source, shapes.OnlyBounds);
    shape.Color = shape.Curve.Color;
    shapes.AddShape(std::move(shape));
  }
}

// Returns false without a message when exporting or reading the file fails, so that the caller can
// read the shapes directly instead.
bool ReadThroughCmx(TZelkShapes& shapes, ReadPages pages) {
  CmxReport report;
  try {
    const ExchangeFile file(ProductPath("C:\\Zelk\\temp\\temp.cmx"));
    {
      const bool ownStep = !DocumentJob::IsOpen();
      const DocumentJob job(StepName("Export CMX"), {.redraw = false, .takeBack = ownStep});
      if (ownStep && pages == ReadPages::kAll) BringSelectionToOpenPage();
      if ((ownStep ? ConvertSelectionToCurves(false) : CountInPlaceOfConverting()) < 0)
        return false;
      ActiveDocument().ExportSelection(file.Path(), VGFilter::Cmx);
    }
    report = AddShapesFromCmx(ReadWholeFile(file.Path()), shapes);
  } catch (const std::exception&) {
    report.damaged = true;
  }
  if (report.damaged || shapes.Shape.empty()) {
    shapes.Shape.clear();
    return false;
  }
  if (UnconvertedShapeCount > 0) {
    ShowError(TranslateText("Could not convert to curves shapes:") + " " +
              std::to_string(UnconvertedShapeCount));
  }
  if (report.clipRegions > 0) {
    ShowError(TranslateText("Found shapes with clipped regions:") + " " +
              std::to_string(report.clipRegions) + "\r" + TranslateText("Result may have errors!"));
  }
  return true;
}

// Finds the member whose colours stand for a whole group: the one at the back, but for a live
// contour round the others.
IVGShape ColorGiver(IVGShape shape) {
  while (shape.Type() == VGShapeType::Group) {
    const IVGShapeRange members = shape.Members();
    shape = members.Shape(members.Count() - (shape.HasEffect() ? 1 : 0));
  }
  return shape;
}

}  // namespace

void BringSelectionToOpenPage() {
  const IVGDocument document = ActiveDocument();
  const IVGShapeRange here = document.Selection(), all = document.SelectionOnAllPages();
  if (all.Count() == here.Count()) return;
  std::map<ShapeId, IVGShapeRange> others;
  for (const IVGShape& shape : all) {
    const IVGPage page = shape.Layer().Page();
    if (page != document.ActivePage()) others[page.Id()].Add(shape);
  }
  double right = here.Count() > 0 ? here.Box().Right : 0;
  for (const auto& [page, shapes] : others) {
    const TRectDbl box = shapes.Box();
    shapes.Move(right - box.Left, 0);
    for (const IVGShape& shape : shapes) shape.MoveToLayer(document.ActiveLayer());
    right += box.Width();
  }
}

int ConvertSelectionToCurves(bool withCommandGroup) {
  ConvertedShapeCount = -1;
  UnconvertedShapeCount = 0;
  if (!GetHostState().HasSelection) return ConvertedShapeCount;
  try {
    std::optional<DocumentJob> job;
    if (withCommandGroup) job.emplace(StepName("Convert to curves"));
    DissolveSingleGroups(ActiveDocument().Selection());
    const IVGShapeRange all = ActiveDocument().Selection().AllShapes();
    const int converted = ConvertAll(all);
    for (const IVGShape& shape : all) UnconvertedShapeCount += IsCurveOrGroup(shape) ? 0 : 1;
    ConvertedShapeCount = converted;
  } catch (const HostError&) {
  }
  return ConvertedShapeCount;
}

bool ReadSelection(TZelkShapes& shapes, ReadMode mode, bool leaveConverted, ReadPages pages) {
  shapes.Shape.clear();
  if (!RequireSelection()) return false;
  if (mode == ReadMode::kThroughCmx && ReadThroughCmx(shapes, pages)) return true;
  std::string failure;
  try {
    ReadShapes(shapes, leaveConverted, pages);
    return true;
  } catch (const NotConverted&) {
    failure = TranslateText(texts::kNotConverted);
  } catch (const std::runtime_error&) {
    failure = TranslateLines({texts::kCannotProcess, texts::kTryToChange});
  }
  shapes.Shape.clear();
  ShowError(failure);
  return false;
}

TZelkOneCurve CreateCurveFromShape(const IVGShape& shape, bool onlyBounds) {
  TZelkOneCurve curve;
  const IVGShape colorGiver = ColorGiver(shape);
  int solids = 0;
  for (const IVGShape& part : IVGShapeRange({shape}).AllShapes()) {
    if (part.Type() == VGShapeType::Group) continue;
    const int solid = IsSolid(part) ? ++solids : 0;
    const IVGCurve outline = part.Type() == VGShapeType::Curve ? part.Curve() : part.DisplayCurve();
    const TShapeColor color = StyleOf(part);
    if (part == colorGiver) curve.Color = color;
    for (const CurvePath& source : outline.Data()->paths) {
      TZelkOnePath path = ModelOf(source, onlyBounds);
      path.Name = part.Name();
      path.Color = color;
      path.Solid = solid;
      curve.AddPath(std::move(path));
    }
  }
  if (!curve.HasPath()) {  // Tools rely on every curve having a path, so it gets a dot.
    const TNodeSimple centre = shape.Box().Centre();
    curve.AddPath(TZelkOnePath::CreatePathFromTwoPoints(centre, centre));
  }
  curve.TypePaths();
  return curve;
}

TZelkOnePath CreatePathFromSbp(const IVGSubPath& path, bool onlyBounds) {
  const CurveRef curve = path.Curve().Data();
  return ModelOf(curve->paths[static_cast<std::size_t>(path.Index() - 1)], onlyBounds);
}

void AddShapeFromCDR(TZelkShapes& shapes, const IVGShape& shape) {
  TZelkOneShape read;
  read.OriginalPointer = shape.Id();
  read.Curve = CreateCurveFromShape(shape, shapes.OnlyBounds);
  read.Color = read.Curve.Color;
  shapes.AddShape(std::move(read));
}

std::optional<SelectionExtent> SelectionSize() {
  if (!GetHostState().HasSelection) return std::nullopt;
  const DocumentJob inMillimetres(UndoName(),
                                  {.redraw = false, .takeBack = !DocumentJob::IsOpen()});
  const TRectDbl box = ActiveDocument().Selection().Box();
  return SelectionExtent{box.Width(), box.Height()};
}

std::vector<IVGShape> CurvesOfSelection() {
  std::vector<IVGShape> curves;
  for (const IVGShape& shape : ActiveDocument().Selection().AllShapes()) {
    if (shape.Type() == VGShapeType::Curve) curves.push_back(shape);
  }
  return curves;
}
