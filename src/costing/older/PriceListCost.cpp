#include "costing/older/PriceListCost.h"

#include "base/HostError.h"
#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"

namespace costing::older {

namespace {

constexpr int kCostCalculator = 4;

void ReadColor(const IVGShape& shape, TCostItemData& item) {
  try {
    const VGFillType fill = shape.Fill().Type();
    if (fill != VGFillType::Uniform && fill != VGFillType::None) return;
    const IVGColor color =
        fill == VGFillType::Uniform ? shape.Fill().Color() : shape.Outline().Color();
    item.Name = color.Name();
    item.Color = color.Packed();
  } catch (const HostError&) {
    // No price depends on the colour, and the row shows that it has none.
  }
}

double LengthOf(const IVGShape& shape) {
  double length = 0;
  for (const IVGShape& part : IVGShapeRange({shape}).AllShapes()) {
    if (part.Type() != VGShapeType::Curve) continue;
    for (const IVGSubPath& path : part.Curve().SubPaths()) length += path.Length();
  }
  return length;
}

double BoxArea(const TCostItemData& item, CostUnits units) {
  return ToOutputUnit(item.Width, units) * ToOutputUnit(item.Height, units);
}

double MaterialSize(const TCostItemData& item, const CostParameters& parameters) {
  const double size = parameters.material == MaterialMeasure::kRunning
                          ? ToOutputUnit(item.Height, parameters.units)
                          : BoxArea(item, parameters.units);
  return std::max(parameters.minHeight, size + parameters.heightIncrement);
}

double ServiceSize(const TCostItemData& item, const CostParameters& parameters) {
  if (parameters.service == ServiceType::kArea) return BoxArea(item, parameters.units);
  return ToOutputUnit(item.Length.value_or(0), parameters.units);
}

// The blank before the "=" belongs to the name, but easily comes or goes when a price is typed.
std::optional<double> PriceIn(const std::vector<PriceEntry>& entries, const std::string& name) {
  const auto entry = std::ranges::find_if(
      entries, [&](const PriceEntry& one) { return SameName(Trim(one.name), Trim(name)); });
  if (entry == entries.end()) return {};
  return entry->price.value_or(0);
}

}  // namespace

TCostData CollectCostData(bool measurePerimeters) {
  const DocumentJob job(UndoName(kCostCalculator), {.takeBack = true});
  BringSelectionToOpenPage();
  if (measurePerimeters && ConvertSelectionToCurves(false) < 0) Refuse(texts::kNotConverted);
  TCostData data{ActiveDocument().FileName(), {}};
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    const TRectDbl box = shape.Box();
    TCostItemData item{.Width = box.Width(), .Height = box.Height()};
    ReadColor(shape, item);
    if (measurePerimeters) item.Length = LengthOf(shape);
    data.Item.push_back(std::move(item));
  }
  SortByName(data.Item, &TCostItemData::Name);
  return data;
}

void AssignDefaults(std::vector<TCostItemData>& items, const std::vector<PriceEntry>& materials,
                    const std::vector<PriceEntry>& services) {
  for (TCostItemData& item : items) {
    if (!materials.empty()) {
      item.MaterialName = materials[0].name;
      item.MaterialPrice = materials[0].price.value_or(0);
    }
    if (!services.empty()) {
      item.ServiceName = services[0].name;
      item.ServicePrice = services[0].price.value_or(0);
    }
  }
}

void FollowPrice(const std::string& name, double& price, const std::vector<PriceEntry>& before,
                 const std::vector<PriceEntry>& now) {
  if (price == PriceIn(before, name).value_or(0)) price = PriceIn(now, name).value_or(price);
}

CostTable LayoutCostTable(const TCostData& data, const CostParameters& parameters) {
  const double markWidth = parameters.markWidth / ToOutputUnit(1, parameters.units);
  CostTable table;
  table.units = parameters.units;
  double materialSizes = 0, serviceSizes = 0;
  for (const TCostItemData& item : data.Item) {
    const double material = MaterialSize(item, parameters), service = ServiceSize(item, parameters);
    table.Add({.name = item.Name,
               .color = item.Color,
               .marked = !Fits(item.Width, markWidth),
               .materialSize = AmountText(material),
               .materialName = item.MaterialName,
               .materialCost = material * item.MaterialPrice,
               .serviceSize = AmountText(service),
               .serviceName = item.ServiceName,
               .serviceCost = service * item.ServicePrice});
    materialSizes += material;
    serviceSizes += service;
  }
  table.totals.materialSize = AmountText(materialSizes);
  table.totals.serviceSize = AmountText(serviceSizes);
  return table;
}

}  // namespace costing::older
