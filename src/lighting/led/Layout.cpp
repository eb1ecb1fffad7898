#include "lighting/led/Layout.h"

#include <algorithm>

#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "curves/CurveMeasure.h"
#include "model/Color.h"

namespace lighting {

namespace {

constexpr double kSmallestLED = 0.1;  // mm

void SetSize(TFilterLEDs& filter, double width, double height) {
  filter.LEDWidth = std::max(width, kSmallestLED);
  filter.LEDHeight = std::max(height, kSmallestLED);
}

// There is none when the shape was never set, or has been deleted since.
std::optional<CurveData> OutlineOf(const IVGShape& shape) {
  try {
    return *shape.DisplayCurve().Data();
  } catch (const HostError&) {
    return std::nullopt;
  }
}

DocumentJob Reading() {
  return DocumentJob(UndoName(kLedTool), {.batch = false, .redraw = false, .takeBack = true});
}

// The picture has ten pixels a millimetre, but no more than a thousand along a side.
Pixels ExportSelectionBitmap(const TRectDbl& box) {
  const double scale = std::min(10.0, 1000 / std::max(box.Width(), box.Height()));
  const auto pixels = [&](double length) { return std::max<int>(Trunc(length * scale, 1e-9), 1); };
  return PixelsOfSelection(pixels(box.Width()), pixels(box.Height()));
}

int DiodesIn(int count) { return std::clamp(count, 0, kMostDiodesInLine); }

int DiodesDrawn(const TFilterLEDs& filter) {
  const bool drawn = filter.UseDiode && filter.DrawDiodes && filter.Entry.type_ == kRectangleModule;
  return drawn ? DiodesIn(filter.Entry.Cn) * DiodesIn(filter.Entry.Rn) : 0;
}

IVGShape Painted(const IVGShape& part, int packed) {
  part.Fill().SetColor(IVGColor::FromPacked(packed));
  part.Outline().SetWidth(0.1);
  return part;
}

IVGShape CreateDiode(TNodeSimple centre, const TSingleLED& entry, int color) {
  const double radius = std::max(entry.Diameter, kSmallestLED) / 2;
  return Painted(ActiveDocument().ActiveLayer().CreateEllipse(centre.X, centre.Y, radius), color);
}

IVGShape CreateModule(const TOneLED& led, const TFilterLEDs& filter) {
  const double width = filter.LEDWidth, height = filter.LEDHeight;
  const TNodeSimple corner = led.Centre - TNodeSimple{width / 2, height / 2};
  const IVGShape body = Painted(ActiveDocument().ActiveLayer().CreateRectangle(
                                    corner.X, corner.Y, corner.X + width, corner.Y + height),
                                kWhiteLED);
  if (!filter.DrawDiodes) return body;
  IVGShapeRange parts({body});
  const int columns = DiodesIn(filter.Entry.Cn), rows = DiodesIn(filter.Entry.Rn);
  for (int i = 1; i <= rows; ++i) {
    for (int j = 1; j <= columns; ++j) {
      const TNodeSimple place{j * width / (columns + 1), i * height / (rows + 1)};
      parts.Add(CreateDiode(corner + place, filter.Entry, led.CustomColor));
    }
  }
  return parts.Group();
}

IVGShape CreateLEDShape(const TOneLED& led, const TFilterLEDs& filter) {
  if (!filter.UseDiode) {
    const IVGShape copy = filter.DiodeShape.Duplicate();
    const IVGDocument document;
    if (copy.Layer().Page() != document.ActivePage()) copy.MoveToLayer(document.ActiveLayer());
    copy.SetPosition(led.Centre.X, led.Centre.Y);
    copy.Rotate(led.Angle - copy.Rotation(), led.Centre);
    return copy;
  }
  const bool isSingle = filter.Entry.type_ == kSingleDiode;
  const IVGShape shape =
      isSingle ? CreateDiode(led.Centre, filter.Entry, led.CustomColor) : CreateModule(led, filter);
  shape.SetName(LEDShapeName(filter.Entry.ID));
  if (!isSingle) shape.SetRotation(led.Angle);
  return shape;
}

// A letter may be called "LED-letter", so only a name as this tool writes it counts.
bool IsPartOfLED(IVGShape shape) {
  const auto isLED = [](const std::string& name) {
    const int id = LEDIDFromShapeName(name);
    return id >= 0 && name == LEDShapeName(id);
  };
  while (shape && !isLED(shape.Name())) shape = shape.ParentGroup();
  return static_cast<bool>(shape);
}

}  // namespace

std::vector<IVGShape> SelectedLetterShapes() {
  std::vector<IVGShape> letters;
  for (const IVGShape& shape : ActiveDocument().Selection().AllShapes()) {
    if (shape.Type() != VGShapeType::Group) letters.push_back(shape);
  }
  return letters;
}

IVGShapeRange WithoutLEDs(const IVGShapeRange& shapes) {
  IVGShapeRange letters;
  bool hasLEDs = false;
  for (const IVGShape& shape : shapes.AllShapes()) {
    if (IsPartOfLED(shape))
      hasLEDs = true;
    else if (shape.Type() != VGShapeType::Group)
      letters.Add(shape);
  }
  return hasLEDs && letters.Count() > 0 ? letters : shapes;
}

Letters SelectedLetters() {
  Letters letters;
  for (const IVGShape& letter : SelectedLetterShapes())
    letters.push_back(*letter.DisplayCurve().Data());
  return letters;
}

void ChooseModule(TFilterLEDs& filter, const TSingleLED& entry) {
  filter.UseDiode = true;
  filter.Entry = entry;
  if (entry.type_ == kRectangleModule)
    SetSize(filter, entry.Width, entry.Height);
  else if (entry.type_ == kSingleDiode)
    SetSize(filter, entry.Diameter, entry.Diameter);
  else
    Refuse(texts::kBadParameters);
}

bool ChooseCustomShape(TFilterLEDs& filter, const IVGShape& shape) {
  const auto outline = OutlineOf(shape);
  if (!outline) return false;
  filter.UseDiode = false;
  filter.DiodeShape = shape;
  const TRectDbl box = BoxOf(*outline);
  SetSize(filter, box.Width(), box.Height());
  return true;
}

void SetMasterShape(IVGShape& masterShape) {
  masterShape = {};
  if (GetHostState().SelectionCount == 1) {
    const IVGShape shape = ActiveDocument().Selection().Shape(1);
    if (shape.Type() == VGShapeType::Curve && shape.Curve().SubPaths().Count() == 1)
      masterShape = shape;
  }
  if (!masterShape) Warn("Select shape with one path.");
}

bool ReadMaster(FillSettings& fill, const IVGShape& masterShape) {
  if (fill.FillShapeMethod == FillPattern::kMasterShape) {
    const auto outline = OutlineOf(masterShape);
    if (!outline) {
      Warn("Set master-shape first.");
      return false;
    }
    fill.MasterShape = *outline;
  }
  if (!fill.FillUseRotationCenter) Warn("Set master-shape position.");
  const DocumentJob job = Reading();
  const IVGShapeRange selection = ActiveDocument().Selection();
  const std::optional<TNodeSimple> point =
      fill.FillUseRotationCenter ? selection.RotationCentre() : ActiveDocument().WaitForClick();
  if (!point) return false;
  fill.MasterPoint = *point;
  const bool inside = PointInRect(*point, selection.Box());
  if (!inside) Warn("Set master-shape position INSIDE shape area.");
  return inside;
}

int SampleBitmapColor(const Pixels& picture, const TRectDbl& sampleBox, TNodeSimple at) {
  constexpr double kSize = 2;  // mm
  const double across = picture.Width() / std::max(sampleBox.Width(), 1.0);
  const double up = picture.Height() / std::max(sampleBox.Height(), 1.0);
  // A point on the lower or the right edge would lie just outside the picture.
  const int column =
      std::clamp<int>(Trunc((at.X - sampleBox.Left) * across), 0, picture.Width() - 1);
  const int row = std::clamp<int>(picture.Height() - Trunc((at.Y - sampleBox.Bottom) * up), 0,
                                  picture.Height() - 1);
  const int reach = static_cast<int>(Trunc(kSize * across)) / 4;
  Rgb sum;
  int count = 0;
  for (int y = std::max(row - reach, 0); y <= std::min(row + reach, picture.Height() - 1); ++y) {
    for (int x = std::max(column - reach, 0); x <= std::min(column + reach, picture.Width() - 1);
         ++x, ++count) {
      const Rgb color = UnpackColor(picture.At(x, y));
      sum = {sum.red + color.red, sum.green + color.green, sum.blue + color.blue};
    }
  }
  return PackColor({sum.red / count, sum.green / count, sum.blue / count});
}

void AssignLEDColors(TOneLEDArr& placed, const TFilterLEDs& filter, bool isFill) {
  for (TOneLED& led : placed)
    led.CustomColor = filter.UseDiode ? ColorOfLED(filter.Entry) : kWhiteLED;
  if (filter.UseDiodeColor || !isFill) return;
  try {
    const DocumentJob job = Reading();
    const TRectDbl box = ActiveDocument().Selection().Box();
    const Pixels picture = ExportSelectionBitmap(box);
    for (TOneLED& led : placed) led.CustomColor = SampleBitmapColor(picture, box, led.Centre);
  } catch (const std::runtime_error&) {
    Warn("The colors of the shapes cannot be read. The LEDs keep their own color.");
  }
}

void WriteLEDsToDocument(const TOneLEDArr& placed, const TFilterLEDs& filter, Progress& progress,
                         const IVGShapeRange& replaced) {
  constexpr double kMostShapes = 1e6;
  RefuseTooMany(placed.size() * (DiodesDrawn(filter) + 1.0), kMostShapes);
  DocumentJob job(UndoName(kLedTool), {.referencePoint = VGReferencePoint::Centre});
  IVGShapeRange written;
  for (const TOneLED& led : placed) {
    if (!progress.Step(static_cast<double>(written.Count()) / placed.size())) return job.TakeBack();
    written.Add(CreateLEDShape(led, filter));
  }
  written.Select();
  replaced.Delete();
}

}  // namespace lighting
