#include "nesting/session/Result.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Translate.h"
#include "base/Units.h"
#include "bridge/DocumentJob.h"
#include "bridge/LoneGroups.h"
#include "nesting/raster/Sheets.h"

namespace nesting {

namespace {

double AreaOf(const TRectDbl& box) { return box.Width() * box.Height(); }
double AreaOf(const TZelkOneShape& shape) {  // holes count against it
  double area = 0;
  for (const TZelkOnePath& path : shape.Curve.Path) area += path.Area();
  return area;
}

std::string Percent(double share) { return FixedText(share * 100, 0) + " %"; }

// The shapes that should have a place and have none.
std::vector<int> LeftOut(const Nesting& nesting) {
  std::vector<int> shapes;
  for (int i = 0; i < nesting.Count(); ++i) {
    if (!nesting.layout.Place[i].placed && nesting.job.ShapeOptions[i].ProcessShape)
      shapes.push_back(i);
  }
  return shapes;
}

IVGShape InDrawing(const TZelkOneShape& read) {
  return WithLoneGroups(IVGShape(read.OriginalPointer));
}

struct WrittenSheet {
  IVGShapeRange shapes;
  std::optional<IVGShape> outline;
  TRectDbl box;
};

WrittenSheet WriteSheet(const Nesting& nesting, int sheet) {
  WrittenSheet written{{}, {}, nesting.layout.Sheets[sheet].BoundBox};
  for (const int i : ShapesOn(nesting, sheet)) {
    const Movement movement = *MovementOf(nesting, i);
    const IVGShape shape = InDrawing(nesting.RunShapes.Shape[i]);
    shape.Rotate(Degrees(movement.turn), movement.centre);
    shape.Move(movement.way.X, movement.way.Y);
    written.shapes.Add(shape);
  }
  if (nesting.job.NestParams.Media_Outline && written.shapes.Count() > 0)
    written.outline = DrawSheetOutline(written.box);
  return written;
}

IVGShapeRange AllOn(const std::vector<WrittenSheet>& sheets) {
  IVGShapeRange all;
  for (const WrittenSheet& sheet : sheets) {
    all.Add(sheet.shapes);
    if (sheet.outline) all.Add(*sheet.outline);
  }
  return all;
}

// The sheets stay upright: the degrees are quarters of a turn.
void Turn(std::vector<WrittenSheet>& sheets, double degrees) {
  const IVGShapeRange all = AllOn(sheets);
  if (all.Count() == 0) return;
  const TNodeSimple centre = all.Box().Centre();
  const auto turned = [&](double x, double y) {
    return RotatePoint(centre, {x, y}, Radians(degrees));
  };
  all.Rotate(degrees);
  for (WrittenSheet& sheet : sheets) {
    const auto [left, top, right, bottom] = sheet.box;
    sheet.box = MakeRect(turned(left, bottom), turned(right, top));
  }
}

// The shortest way on which `box` gets clear of `fixed`, at the distance.
TNodeSimple WayAside(const TRectDbl& box, const TRectDbl& fixed, double distance) {
  const TNodeSimple ways[] = {{fixed.Left - distance - box.Right, 0},
                              {fixed.Right + distance - box.Left, 0},
                              {0, fixed.Bottom - distance - box.Top},
                              {0, fixed.Top + distance - box.Bottom}};
  return std::ranges::min(ways, {}, [](TNodeSimple way) { return Distance({}, way); });
}

// Shapes without a place stay where they are. When a sheet lies over one, all sheets move aside,
// unless the user wants them on the page.
void KeepClearOfLeftOut(const Nesting& nesting, const std::vector<WrittenSheet>& sheets) {
  constexpr double kTouching = 0.001;  // mm
  if (nesting.job.NestParams.IsOnPage()) return;
  std::vector<TRectDbl> leftOut;
  for (int i = 0; i < nesting.Count(); ++i)
    if (!nesting.layout.Place[i].placed)
      leftOut.push_back(InDrawing(nesting.RunShapes.Shape[i]).Box());
  TRectDbl all = TRectDbl::Empty(), fixed = TRectDbl::Empty();
  bool covered = false;
  for (const TRectDbl& shape : leftOut) fixed.Grow(shape);
  for (const WrittenSheet& sheet : sheets) {
    if (sheet.shapes.Count() == 0) continue;
    all.Grow(sheet.box);
    for (const TRectDbl& shape : leftOut)
      covered = covered || RectsOverlap(sheet.box, shape, -kTouching);
  }
  if (!covered) return;
  const TNodeSimple way = WayAside(all, fixed, nesting.job.NestParams.Orientation_Dis);
  AllOn(sheets).Move(way.X, way.Y);
}

IVGShapeRange GroupSheets(const std::vector<WrittenSheet>& sheets) {
  IVGShapeRange groups;
  for (const WrittenSheet& sheet : sheets) {
    if (sheet.shapes.Count() > 1)
      groups.Add(sheet.shapes.Group());
    else
      groups.Add(sheet.shapes);
    if (sheet.outline) groups.Add(*sheet.outline);
  }
  return groups;
}

}  // namespace

std::vector<int> ShapesOn(const Nesting& nesting, int sheet) {
  std::vector<int> shapes;
  for (int i = 0; i < nesting.Count(); ++i) {
    const TNestPlacedShape& place = nesting.layout.Place[i];
    if (place.placed && place.sheetNo == sheet) shapes.push_back(i);
  }
  return shapes;
}

std::optional<Movement> MovementOf(const Nesting& nesting, int shape) {
  const TNestPlacedShape& place = nesting.layout.Place[shape];
  if (!place.placed) return std::nullopt;
  const TRectDbl& sheet = nesting.layout.Sheets[place.sheetNo].BoundBox;
  const TNodeSimple centre = nesting.RunShapes.Shape[shape].OriginalPointerPosition;
  const TNodeSimple target{sheet.Left + place.RealX, sheet.Bottom + place.RealY};
  return Movement{centre, place.a + nesting.job.NestShapes[shape]->OptimalAngle, target - centre};
}

void ArrangeSheets(Nesting& nesting) {
  ArrangeSheets(nesting.job, nesting.RunShapes.ActivePageSize, nesting.layout.Sheets);
}

double UsedShare(const Nesting& nesting, int sheet) {
  double whole = AreaOf(nesting.layout.Sheets[sheet].BoundBox), covered = 0;
  for (const int i : ShapesOn(nesting, sheet)) {
    if (nesting.job.IsContainer(i))
      whole = AreaOf(nesting.RunShapes.Shape[i]);  // whatever is drawn on it takes room
    else
      covered += nesting.CoveredAreas[i];
  }
  return whole > 0 ? covered / whole : 0;
}

std::string UsageText(const Nesting& nesting, int sheet) {
  return Percent(UsedShare(nesting, sheet));
}

std::string TimeText(const Nesting& nesting) {
  return TranslateText("Time:") + " " + FixedText(nesting.LastRunTime / 1000.0, 2) + " s.";
}

std::string RoomText(const Nesting& nesting, int sheet) {
  double width = 0, height = 0;
  for (const int i : ShapesOn(nesting, sheet)) {
    if (nesting.job.IsContainer(i)) continue;
    const TNestPlacedShape& place = nesting.layout.Place[i];
    const TNestRectInt& reach = nesting.job.NestShapes[i]->AnglesSRR[place.AngC].Rect;
    width = std::max(width, 1.0 * place.RealX + reach.Right);
    height = std::max(height, 1.0 * place.RealY + reach.Top);
  }
  if (width == 0) return {};
  constexpr UnitFormat kUnits[] = {{1, 0, "mm"}, {1000, 3, "M"}, {kInch, 2, "inch"}, {10, 1, "CM"}};
  const UnitFormat& unit = kUnits[nesting.job.NestParams.Units];
  return unit.Number(width) + " x " + unit.Number(height) + " " + unit.name + "    " +
         Percent(width * height / AreaOf(nesting.layout.Sheets[sheet].BoundBox));
}

std::string CountsText(const Nesting& nesting) {
  int sheets = 0, shapes = 0;
  for (int sheet = 0; sheet < static_cast<int>(nesting.layout.Sheets.size()); ++sheet) {
    const std::vector<int> placed = ShapesOn(nesting, sheet);
    const auto nested = std::count_if(placed.begin(), placed.end(),
                                      [&](int i) { return !nesting.job.IsContainer(i); });
    shapes += static_cast<int>(nested);
    sheets += nested > 0;
  }
  return TranslateText("Sheet count:") + " " + std::to_string(sheets) + "     " +
         TranslateText("Shapes nested:") + " " + std::to_string(shapes);
}

std::string LeftOutText(const Nesting& nesting) {
  std::vector<std::string> names;
  for (const int i : LeftOut(nesting)) names.push_back(nesting.RunShapes.Shape[i].Name);
  return LeftOutText(names);
}

std::string LeftOutText(const std::vector<std::string>& names) {
  if (names.empty()) return {};
  std::string text =
      TranslateText("Shapes does not fit sheet size:") + " " + std::to_string(names.size()) + " !";
  constexpr int kMostNames = 12;
  int told = 0;
  for (const std::string& name : names) {
    if (name.empty()) continue;
    if (told == kMostNames) return text + ", ...";
    text += (told++ == 0 ? "     " : ", ") + name;
  }
  return text;
}

IVGShape DrawSheetOutline(const TRectDbl& sheet) {
  const IVGShape outline = ActiveDocument().ActiveLayer().CreateRectangle(
      sheet.Left, sheet.Top, sheet.Right, sheet.Bottom);
  outline.Outline().SetWidth(0.01);
  outline.Outline().SetColor(IVGColor::Rgb(255, 0, 0));
  return outline;
}

void WriteNestingResult(const Nesting& nesting) {
  const DocumentJob job(UndoName(), {.referencePoint = VGReferencePoint::Centre});
  const TNestParameters& parameters = nesting.job.NestParams;
  IVGShapeRange selection = ActiveDocument().Selection();
  std::vector<WrittenSheet> sheets;
  for (int i = 0; i < static_cast<int>(nesting.layout.Sheets.size()); ++i)
    sheets.push_back(WriteSheet(nesting, i));
  if (parameters.Horizontal_Nesting != 0)
    Turn(sheets, parameters.Horizontal_Nesting == 1 ? -90 : 180);
  KeepClearOfLeftOut(nesting, sheets);
  if (parameters.Group_Each_Block) {
    selection = GroupSheets(sheets);
    for (int i = 0; i < nesting.Count(); ++i)
      if (!nesting.layout.Place[i].placed) selection.Add(InDrawing(nesting.RunShapes.Shape[i]));
  }
  selection.Select();
}

}  // namespace nesting
