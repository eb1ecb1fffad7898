// The mass and price of parts cut from a sheet, and the user's list of densities.
#pragma once

#include <string>
#include <vector>

namespace costing {

enum class MassUnit { kGram, kKilogram, kTon };

struct SheetMaterial {
  double thickness = 1;  // millimetres
  double density = 0;    // kg/m3
  double cost = 1;
  MassUnit costPer = MassUnit::kGram;
};
// The area is in square millimetres.
double MassOf(double area, const SheetMaterial& material, MassUnit unit);
double PriceOf(double area, const SheetMaterial& material);

struct MaterialDensity {
  std::string name;
  double density = 0;
};
// A missing file is an empty list. Both throw std::runtime_error with a sentence for the user.
std::vector<MaterialDensity> ReadDensities();
// Rows without a name are left out, and of those with the same name the first is kept.
void WriteDensities(const std::vector<MaterialDensity>& materials);

}  // namespace costing
