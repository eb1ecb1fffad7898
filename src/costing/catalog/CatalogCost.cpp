#include "costing/catalog/CatalogCost.h"

#include "base/Parallel.h"
#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "costing/NetArea.h"
#include "model/BoxTree.h"

namespace costing {

namespace {

constexpr double kSameNode = 0.01, kSameLength = 0.01, kSameBox = 4 * kSameNode;

bool Chooses(int color, ColorSource source, const TShapeColor& shape) {
  return (source == ColorSource::kFill && shape.Fill == color) ||
         (source == ColorSource::kOutline && shape.Outline == color);
}

void ChooseEntries(TShapeColor& shape, const TCatalog& catalog) {
  for (int i = 0; i < std::ssize(catalog.FMaterials); ++i) {
    const TMaterial& material = catalog.GetMaterial(i);
    if (Chooses(material.mColor, material.mTakeColorFrom, shape)) shape.mIndex = i;
  }
  for (int i = 0; i < std::ssize(catalog.FServices); ++i) {
    const TService& service = catalog.GetService(i);
    if (Chooses(service.sColor, service.sTakeColorFrom, shape)) shape.sIndex = i;
  }
  shape.mPrice = catalog.GetMaterial(shape.mIndex).mPrice;
  shape.sPrice = catalog.GetService(shape.sIndex).sPrice;
}

bool GoesByFill(const TShapeColor& shape, const TCatalog& catalog) {
  return catalog.GetMaterial(shape.mIndex).mTakeColorFrom == ColorSource::kFill;
}

const std::string& ColorName(const TShapeColor& shape, const TCatalog& catalog) {
  return GoesByFill(shape, catalog) ? shape.FillName : shape.OutlineName;
}

bool Coincide(const TZelkOnePath& a, const TZelkOnePath& b) {
  const TRectDbl &one = a.BoundBox(), &other = b.BoundBox();
  const double apart = std::abs(one.Left - other.Left) + std::abs(one.Top - other.Top) +
                       std::abs(one.Right - other.Right) + std::abs(one.Bottom - other.Bottom);
  if (apart >= kSameBox || std::abs(a.Length() - b.Length()) >= kSameLength) return false;
  return std::equal(a.Segment.begin(), a.Segment.end(), b.Segment.begin(), b.Segment.end(),
                    [](const TZelkOneSegment& first, const TZelkOneSegment& second) {
                      return Distance(first.StartNode, second.StartNode) <= kSameNode;
                    });
}

double GetBlockWidth(const TZelkOneShape& shape, const TMaterial& material) {
  return std::max(material.mMinimumSize.W, shape.Width() + material.mAddToEachDim.W);
}

double GetBlockHeight(const TZelkOneShape& shape, const TMaterial& material) {
  return std::max(material.mMinimumSize.H, shape.Height() + material.mAddToEachDim.H);
}

bool Exceeds(double size, double limit) { return limit > 0 && !Fits(size, limit); }

bool IsTooLarge(const TZelkOneShape& shape, const TMaterial& material) {
  return Exceeds(GetBlockWidth(shape, material), material.mMarkIfBigger.W) ||
         Exceeds(GetBlockHeight(shape, material), material.mMarkIfBigger.H);
}

std::string BlockText(const TZelkOneShape& shape, const TMaterial& material, CostUnits units) {
  const double width = ToOutputUnit(GetBlockWidth(shape, material), units);
  const double height = ToOutputUnit(GetBlockHeight(shape, material), units);
  if (material.mCalculateAs == MaterialMeasure::kRunning) return AmountText(height);
  return AmountText(width * height) + " (" + AmountText(width) + "x" + AmountText(height) + ")";
}

double GetMaterialCost(const TZelkOneShape& shape, const TMaterial& material, CostUnits units) {
  double quantity = ToOutputUnit(GetBlockHeight(shape, material), units);
  if (material.mCalculateAs != MaterialMeasure::kRunning)
    quantity *= ToOutputUnit(GetBlockWidth(shape, material), units);
  return quantity * shape.Color.mPrice;
}

double GetServiceValue(const TZelkOneShape& shape, const TService& service, CostUnits units) {
  switch (service.sCalculateAs) {
    case ServiceMeasure::kBoundbox:
      return ToOutputUnit(shape.Width() + service.sAddToEachDim.W, units) *
             ToOutputUnit(shape.Height() + service.sAddToEachDim.H, units);
    case ServiceMeasure::kArea:
      return ToOutputUnit(ToOutputUnit(shape.Color.sArea, units), units);
    case ServiceMeasure::kPerimeter:
      return ToOutputUnit(shape.Color.sPerimeter, units);
  }
  return 0;
}

bool TookTime(const TZelkOneShape& shape, const TService& service, double quantity) {
  return service.sTakeTime && shape.Color.sTimePrice > quantity * shape.Color.sPrice;
}

double GetServiceCost(const TZelkOneShape& shape, const TService& service, double quantity) {
  const double work =
      TookTime(shape, service, quantity) ? shape.Color.sTimePrice : quantity * shape.Color.sPrice;
  return work + shape.Curve.PathCount() * std::max(service.sEachPathCost, 0.0);
}

double AreaOfMembers(const IVGShape& group) {
  TZelkShapes members;
  for (const IVGShape& part : IVGShapeRange({group}).AllShapes()) {
    if (part.Type() != VGShapeType::Group) AddShapeFromCDR(members, part);
  }
  const ClosedPaths paths = MeasureClosedPaths(members);
  return paths.outer - paths.inner;
}

}  // namespace

bool ReadShapesToPrice(TZelkShapes& shapes) {
  const DocumentJob job(UndoName(), {.redraw = false, .takeBack = true});
  BringSelectionToOpenPage();
  if (!ReadSelection(shapes, ReadMode::kDirect, true)) return false;
  for (TZelkOneShape& shape : shapes.Shape) {
    const IVGShape source(shape.OriginalPointer);
    if (source.Type() == VGShapeType::Group) shape.Color.sArea = AreaOfMembers(source);
  }
  return true;
}

bool AssignCatalog(TZelkShapes& shapes, const TCatalog& catalog, Progress& progress) {
  const CuttingParameters cutting = StoredCuttingParameters();
  const auto assign = [&](int index) {
    TZelkOneShape& shape = shapes.Shape[static_cast<std::size_t>(index)];
    ChooseEntries(shape.Color, catalog);
    MeasureForService(shape, catalog, cutting);
  };
  if (!ForAll(shapes.ShapeCount(), assign, progress)) return false;
  SortByName(shapes.Shape, [&](const TZelkOneShape& shape) -> std::string_view {
    return ColorName(shape.Color, catalog);
  });
  return true;
}

void MeasureForService(TZelkOneShape& shape, const TCatalog& catalog,
                       const CuttingParameters& cutting) {
  TShapeColor& known = shape.Color;
  const TService& service = catalog.GetService(known.sIndex);
  if (service.sCalculateAs == ServiceMeasure::kArea && known.sArea < 0)
    known.sArea = CalculateShapeArea(shape);
  if (service.sCalculateAs == ServiceMeasure::kPerimeter && known.sPerimeter < 0) {
    known.sPerimeter = 0;
    for (const TZelkOnePath& path : shape.Curve.Path) known.sPerimeter += path.Length();
  }
  if (!service.sTakeTime) return;
  if (known.sTime < 0) known.sTime = std::max(EstimateShapeTime(shape, cutting), 0.0);
  known.sTimePrice = CostOfTime(known.sTime, service.sTimeCost);
}

bool HasDuplicates(const TZelkShapes& shapes) {
  std::vector<const TZelkOnePath*> paths;
  std::vector<TRectDbl> corners, shapeBoxes;  // Only paths whose boxes share a corner are compared.
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      const TNodeSimple corner{path.BoundBox().Left, path.BoundBox().Bottom};
      paths.push_back(&path);
      corners.push_back(MakeRect(corner, corner));
    }
    shapeBoxes.resize(paths.size(), shape.BoundBox());
  }
  const ScatteredBoxes near(corners);
  bool found = false;
  for (std::size_t a = 0; a < paths.size() && !found; ++a) {
    near.Visit(corners[a], kSameBox, [&](std::size_t b) {
      if (a < b && RectsOverlap(shapeBoxes[a], shapeBoxes[b]) && Coincide(*paths[a], *paths[b]))
        found = true;
    });
  }
  return found;
}

// Sizes are summed only where all rows have the same measure.
CostTable BuildCostTable(const TZelkShapes& shapes, const TCatalog& catalog, CostUnits units) {
  CostTable table;
  table.units = units;
  double heights = 0, serviceValues = 0;
  bool allRunning = true, oneMeasure = true;
  for (const TZelkOneShape& shape : shapes.Shape) {
    const TShapeColor& color = shape.Color;
    const TMaterial& material = catalog.GetMaterial(color.mIndex);
    const TService& service = catalog.GetService(color.sIndex);
    const double serviceValue = GetServiceValue(shape, service, units);
    table.Add({.name = ColorName(color, catalog),
               .color = GoesByFill(color, catalog) ? color.Fill : color.Outline,
               .marked = IsTooLarge(shape, material),
               .materialSize = BlockText(shape, material, units),
               .materialName = material.mName,
               .materialCost = GetMaterialCost(shape, material, units),
               .serviceSize = AmountText(serviceValue),
               .serviceName = service.sName,
               .serviceCost = GetServiceCost(shape, service, serviceValue),
               .tookTime = TookTime(shape, service, serviceValue)});
    heights += GetBlockHeight(shape, material);
    serviceValues += serviceValue;
    allRunning &= material.mCalculateAs == MaterialMeasure::kRunning;
    oneMeasure &=
        service.sCalculateAs == catalog.GetService(shapes.Shape[0].Color.sIndex).sCalculateAs;
  }
  if (allRunning && heights > 0)
    table.totals.materialSize = AmountText(ToOutputUnit(heights, units));
  if (oneMeasure && serviceValues > 0) table.totals.serviceSize = AmountText(serviceValues);
  return table;
}

}  // namespace costing
