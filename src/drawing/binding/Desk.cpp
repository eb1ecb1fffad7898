#include "drawing/binding/Desk.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "base/SafeFile.h"
#include "base/Units.h"
#include "base/Utf8.h"
#include "curves/CurveMeasure.h"
#include "drawing/Drawing.h"
#include "drawing/Paint.h"
#include "drawing/binding/HostWindow.h"
#include "drawing/files/Files.h"

namespace {

// Lists the shapes of the active page that have an outline and lie in no container, back to front.
std::vector<ShapeId> VisibleShapes(const Drawing& drawing) {
  std::vector<ShapeId> shapes;
  for (const PaintedShape& shape : PaintingOrder(drawing, drawing.ActivePage())) {
    if (shape.clips.empty()) shapes.push_back(shape.id);
  }
  return shapes;
}

// Pages are saved in 300 dpi, or less where the picture would get too large to view or to send.
double PictureScale(const TRectDbl& page) {
  constexpr double kFinest = 300 / kInch;
  constexpr double kLongestSide = 4096;
  return std::min(kFinest, kLongestSide / std::max(page.Width(), page.Height()));
}

}  // namespace

void desk::New(double width, double height) {
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, height, width, 0}));
}

std::string desk::Open(const std::filesystem::path& file) {
  const std::string bytes = ReadFileToOpen(file);
  ReadDrawing read = ReadDrawingBytes(bytes, absolute(file).parent_path());
  read.drawing->ForgetSteps();  // reading the file can't be undone
  read.drawing->file = KnownFile(file, bytes);
  ReplaceDrawing(std::move(read.drawing));
  return read.leftOut;
}

void desk::Save(const std::filesystem::path& file) {
  Drawing& drawing = OpenDrawing();
  const std::string ending = file.extension().string();
  if (SameName(ending, ".svg")) {
    const std::string bytes = WriteSvg(drawing);
    WriteFileSafely(file, bytes);
    drawing.file = KnownFile(file, bytes);
    drawing.savedChange = drawing.NewestChange();
  } else if (SameName(ending, ".cmx")) {
    WriteFileSafely(file, WriteCmx(drawing, VisibleShapes(drawing)));
  } else if (SameName(ending, ".png")) {
    const ShapeId page = drawing.ActivePage();
    WriteFileSafely(file, WritePng(drawing, page, PictureScale(drawing.State(page).page)));
  } else {
    throw HostError("Drawings are saved as .svg, .cmx or .png.");
  }
}

bool desk::MaySaveOver(const std::filesystem::path& file) {
  std::error_code error;
  return SameName(file.extension().string(), ".svg") && !IsChangedByOthers(file) &&
         (IsSavedDrawing(file) || !std::filesystem::exists(file, error));
}

bool desk::IsChangedByOthers(const std::filesystem::path& file) {
  const KnownFile& own = OpenDrawing().file;
  return file == own.Path() && own.HasChanged();
}

void desk::Close() { ReplaceDrawing(nullptr); }

bool desk::Unsaved() {
  const Drawing* drawing = FindDrawing();
  return drawing && (drawing->InChangedGroup() || drawing->NewestChange() != drawing->savedChange);
}

bool desk::Undo() { return OpenDrawing().UndoChange(); }
bool desk::Redo() { return OpenDrawing().RedoChange(); }

namespace {

std::optional<std::string> NameOf(const Drawing::StepInfo* step) {
  if (!step) return std::nullopt;
  return step->name;
}

}  // namespace

std::optional<std::string> desk::UndoStep() { return NameOf(OpenDrawing().ChangeToUndo()); }
std::optional<std::string> desk::RedoStep() { return NameOf(OpenDrawing().ChangeToRedo()); }

std::vector<PaintedShape> desk::PaintingOrder(const IVGPage& page) {
  return ::PaintingOrder(OpenDrawing(), page.Id());
}

std::uint64_t desk::Revision() { return OpenDrawing().Revision(); }

std::optional<std::vector<ShapeId>> desk::ChangedSince(std::uint64_t revision) {
  return OpenDrawing().ChangedSince(revision);
}

// A click on an outline or a fill picks that shape. Anywhere else it picks the smallest unfilled
// shape round the point, so that a frame round the whole drawing doesn't catch every click.
IVGShape desk::ShapeAt(TNodeSimple point, double tolerance) {
  const Drawing& drawing = OpenDrawing();
  ShapeId smallest = kNoShape;
  double smallestArea = 0;
  for (const ShapeId shape : drawing.Selectable(drawing.ActivePage())) {
    for (const ShapeId id : drawing.WithMembers(shape)) {
      const ObjectState& state = drawing.State(id);
      if (!state.curve) continue;
      const TRectDbl box = drawing.BoxOf(id);
      if (!RectsOverlap(box, {point.X, point.Y, point.X, point.Y}, tolerance)) continue;
      const VGPlace place = PlaceOf(*state.curve, point, tolerance);
      const bool filled = state.fill.type != VGFillType::None || state.type == VGShapeType::Bitmap;
      if (place == VGPlace::OnEdge || (place == VGPlace::Inside && filled)) return IVGShape(shape);
      const double area = box.Width() * box.Height();
      if (place == VGPlace::Inside && (smallest == kNoShape || area < smallestArea)) {
        smallest = shape;
        smallestArea = area;
      }
    }
  }
  return IVGShape(smallest);
}

IVGShapeRange desk::ShapesInside(const TRectDbl& frame) {
  const Drawing& drawing = OpenDrawing();
  IVGShapeRange shapes;
  for (const ShapeId shape : drawing.Selectable(drawing.ActivePage())) {
    const TRectDbl box = drawing.BoxOf(shape);
    const bool inside = box.Left >= frame.Left && box.Right <= frame.Right &&
                        box.Bottom >= frame.Bottom && box.Top <= frame.Top;
    if (inside) shapes.Add(IVGShape(shape));
  }
  return shapes;
}

void desk::SelectNodes(const IVGShape& curve, const std::vector<int>& nodes) {
  CurveData data = *curve.Curve().Data();
  const std::unordered_set<int> selected(nodes.begin(), nodes.end());
  int number = 0;
  for (CurvePath& path : data.paths) {
    for (CurveNode& node : path.nodes) node.selected = selected.contains(++number);
  }
  OpenDrawing().SetCurveQuietly(curve.Id(), std::make_shared<CurveData>(std::move(data)));
}

void desk::SelectText(const IVGShape& text, VGTextRange range) {
  OpenDrawing().textMark = {text.Id(), text.Text(), range};
}

void desk::SetGuidelines(std::vector<VGGuideline> guidelines) {
  const Operation operation("Guidelines");
  Drawing& drawing = OpenDrawing();
  for (const VGGuideline& guideline : guidelines)
    RequireWithinReach(TNodeSimple{guideline.position, 0});
  if (drawing.State(drawing.Root()).guidelines == guidelines) return;
  drawing.Change(drawing.Root()).guidelines = std::move(guidelines);
}

void desk::AddGuideline(VGGuideline guideline) {
  std::vector<VGGuideline> guidelines = OpenDrawing().State(OpenDrawing().Root()).guidelines;
  if (std::ranges::count(guidelines, guideline) == 0) guidelines.push_back(guideline);
  SetGuidelines(std::move(guidelines));
}

void desk::SetHooks(Hooks hooks) { TheHostWindow().hooks = std::move(hooks); }
