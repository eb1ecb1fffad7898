#include "lighting/led/Commands.h"

#include <algorithm>
#include <functional>
#include <map>

#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "lighting/led/Placement.h"

namespace lighting {

namespace {

void SelectFrom(const IVGShapeRange& shapes, const std::function<bool(const IVGShape&)>& isWanted) {
  IVGShapeRange found;
  for (const IVGShape& shape : shapes) {
    if (isWanted(shape)) found.Add(shape);
  }
  if (found.Count() > 0) found.Select();
}

std::vector<IVGShape> LEDsAmong(const IVGShapeRange& shapes) {
  std::vector<IVGShape> leds;
  for (const IVGShape& shape : shapes) {
    if (IsLEDName(shape.Name())) leds.push_back(shape);
  }
  return leds;
}

}  // namespace

void SelectAllLEDs() {
  if (!GetHostState().HasDocument) return;
  SelectFrom(ActiveDocument().SelectableShapes(),
             [](const IVGShape& shape) { return IsLEDName(shape.Name()); });
}

void SelectSameLEDs() {
  if (!RequireSelection({.kind = MessageKind::kWarning, .most = 1, .text = texts::kSelectOneShape}))
    return;
  const std::string name = ActiveDocument().Selection().Shape(1).Name();
  if (IsLEDName(name))
    SelectFrom(ActiveDocument().SelectableShapes(),
               [&](const IVGShape& shape) { return shape.Name() == name; });
  else
    Warn("Select LED in document.");
}

void SelectLEDsUnderShapes(const TLedList& catalog, bool underOutline) {
  TZelkShapes shapes;
  if (!GetHostState().HasSelection || !ReadSelection(shapes)) return;
  std::vector<TRectDbl> boxes;
  for (const TZelkOneShape& shape : shapes.Shape) boxes.push_back(shape.BoundBox());
  const DocumentJob job(UndoName(kLedTool));
  SelectFrom(ActiveDocument().ActivePage().SelectableShapes(), [&](const IVGShape& led) {
    const int index = LEDIndexFromShapeName(catalog, led.Name());
    if (index < 0) return false;
    const double reach = std::max(catalog.Item[index].Width, catalog.Item[index].Height) / 2;
    const TNodeSimple centre = led.Box().Centre();
    for (std::size_t i = 0; i < boxes.size(); ++i) {
      if (!PointInRect(centre, Widened(boxes[i], reach))) continue;
      const TZelkOneCurve& curve = shapes.Shape[i].Curve;
      if (underOutline ? curve.DistanceToPoint(centre) < reach : curve.IsPointInsideCurve(centre))
        return true;
    }
    return false;
  });
}

void FixLEDIntersections(double distance) {
  if (GetHostState().SelectionCount < 2) return;
  const DocumentJob job(UndoName(kLedTool));
  const std::vector<IVGShape> leds = LEDsAmong(ActiveDocument().Selection());
  std::vector<Disc> discs;
  for (const IVGShape& led : leds) {
    const TRectDbl box = led.Box();
    discs.push_back({box.Centre(), std::max(box.Width(), box.Height()) / 2});
  }
  const std::vector<bool> stays = DiscsThatStay(discs, distance);
  IVGShapeRange crowded;
  for (std::size_t i = 0; i < leds.size(); ++i) {
    if (!stays[i]) crowded.Add(leds[i]);
  }
  if (crowded.Count() > 0) crowded.Delete();
}

std::vector<TListData> CollectLEDCostList(const TLedList& catalog) {
  std::map<int, int> counts;
  if (GetHostState().HasDocument) {
    for (const IVGShape& led : LEDsAmong(ActiveDocument().SelectionOnAllPages()))
      ++counts[LEDIDFromShapeName(led.Name())];
  }
  std::vector<TListData> rows;
  for (const auto& [id, count] : counts) {
    const int index = LEDIndexOfID(catalog, id);
    const TSingleLED entry = index < 0 ? TSingleLED() : catalog.Item[index];
    rows.push_back({id, count, entry.Price, index, entry.Power});
  }
  return rows;
}

LEDTotals TotalsOf(const std::vector<TListData>& rows, double markUpPercent) {
  LEDTotals totals;
  for (const TListData& row : rows) {
    totals.count += row.Count;
    totals.power += row.Power * row.Count;
    totals.cost += row.Price * row.Count * (markUpPercent + 100) / 100;
  }
  return totals;
}

}  // namespace lighting
