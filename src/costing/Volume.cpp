#include "costing/Volume.h"

#include "base/IniFile.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/Utf8.h"

namespace costing {

namespace {

constexpr std::string_view kSection = "MaterialDensity";

IniFile DensityFile() {
  return IniFile::Read(
      ProductPath("C:/Zelk/Zelk/ini/TCAD2018VolumeCalculatorFm/MaterialDensityCB.ini"));
}

}  // namespace

double MassOf(double area, const SheetMaterial& material, MassUnit unit) {
  const double kilograms = area * material.thickness / 1e9 * material.density;
  if (unit == MassUnit::kGram) return kilograms * 1000;
  return unit == MassUnit::kTon ? kilograms / 1000 : kilograms;
}

double PriceOf(double area, const SheetMaterial& material) {
  return MassOf(area, material, material.costPer) * material.cost;
}

std::vector<MaterialDensity> ReadDensities() {
  std::vector<MaterialDensity> materials;
  for (const auto& [name, density] : DensityFile().Entries(kSection))
    materials.push_back({name, ReadNumber(density).value_or(0)});
  return materials;
}

void WriteDensities(const std::vector<MaterialDensity>& materials) {
  IniFile file = DensityFile();
  file.Erase(kSection);
  for (const MaterialDensity& material : materials) {
    const std::string_view name = Trim(material.name);
    if (name.empty() || file.Get(kSection, name)) continue;
    if (name.find_first_of("=\r\n") != name.npos || name.find_first_of(";[") == 0)
      Refuse("This name can't be used.");
    file.Set(kSection, name, GeneralText(material.density));
  }
  file.Write();
}

}  // namespace costing
