#include "shell/Tools.h"

#include "costing/catalog/Options.h"

namespace costing {

void StartPerimeter(int subIndex);         // PerimeterForm.cpp
void StartArea(int subIndex);              // AreaForm.cpp
void StartTimeCalculator(int subIndex);    // CuttingTimeForm.cpp
void StartVolumeCalculator(int subIndex);  // VolumeForm.cpp
void StartCatalogCostCalculator();         // catalog/CatalogCostForm.cpp

namespace older {
void StartPriceListCostCalculator();  // older/PriceListCostForm.cpp
}

static void StartCostCalculator(int) {
  if (ReadCostOptions().startNewFunction) return StartCatalogCostCalculator();
  older::StartPriceListCostCalculator();
}

static const ToolList tools{{2, StartPerimeter},      {3, StartArea},
                            {4, StartCostCalculator}, {5, StartTimeCalculator},
                            {9, StartCostCalculator}, {55, StartVolumeCalculator}};

}  // namespace costing
