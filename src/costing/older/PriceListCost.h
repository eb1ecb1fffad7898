// The price-list edition of the cost calculator: it asks the drawing itself for the sizes of the
// shapes, and measures all of them in the same way.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "costing/PriceList.h"
#include "costing/table/CostTable.h"

namespace costing::older {

struct TCostItemData {  // millimetres
  int Color = 0xFFFFFF;
  std::string Name = "---";  // of the colour
  double Width = 0;
  double Height = 0;
  std::optional<double> Length = {};  // of all paths, when perimeters were measured
  std::string MaterialName = "Material";
  double MaterialPrice = 0;
  std::string ServiceName = "Service";
  double ServicePrice = 0;
};

struct TCostData {
  std::string FileName;
  std::vector<TCostItemData> Item;
};

// The selected shapes, sorted by name. The drawing stays as it was; a failure is thrown.
TCostData CollectCostData(bool measurePerimeters);

// Gives the items the first entry of each list that has one.
void AssignDefaults(std::vector<TCostItemData>& items, const std::vector<PriceEntry>& materials,
                    const std::vector<PriceEntry>& services);

// An item follows its entry to a new price, unless it was given a price of its own.
void FollowPrice(const std::string& name, double& price, const std::vector<PriceEntry>& before,
                 const std::vector<PriceEntry>& now);

enum class ServiceType { kArea, kPerimeter };  // The area is that of the shape's box.

struct CostParameters {
  ServiceType service = ServiceType::kArea;
  MaterialMeasure material = MaterialMeasure::kRunning;
  CostUnits units = CostUnits::kMetres;
  double markWidth = 10000;  // These three are in the chosen unit.
  double minHeight = 0;
  double heightIncrement = 0;
};
CostTable LayoutCostTable(const TCostData& data, const CostParameters& parameters);

}  // namespace costing::older
